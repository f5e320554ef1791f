#pragma once
#include <vector>

#include "engine/Template.h"
#include "social/profiles/PlayerPage.h"
#include "ui/Waiting.h"
#include "ui/ZQVScrollCell.h"

class KeepsakeCell;
namespace engine {
class Text;
}
namespace ZQ::Models {
class OwnedKeepsake;
}

/// The gifts or awards that somebody has been given, a row each. What comes from players one ignores is left out.
class KeepsakeList : public PlayerPage {
public:
    using Owned = std::vector<std::shared_ptr<ZQ::Models::OwnedKeepsake>>;

    void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) override;
    void throwAway(const std::shared_ptr<ZQ::Models::OwnedKeepsake>& owned);
    void onStart() override { reloadData(); }
    /// One of the rows came from somebody whom the player ignores.
    void leaveOut();

    engine::WeakRef<engine::Object> place_;
    /// What is said when there is nothing, and how many there are.
    engine::WeakRef<engine::Text> emptyLabel, totalLabel;
    engine::Template<ZQVScrollCellHolder> holder;
    /// Taken in turn.
    std::vector<engine::Template<KeepsakeCell>> cells;
    std::shared_ptr<ZQMUser> m_user;

protected:
    /// None until the list has come.
    virtual std::optional<Owned> owned() const = 0;
    virtual std::string eventList() const = 0;
    virtual void query() = 0;
    /// The own player has them before their eyes: they are no news any more.
    virtual void seen() = 0;
    virtual std::string emptyText() const = 0;
    virtual std::string word() const = 0;

private:
    void reloadData();
    void onList(ZQEvent& e);
    /// Somebody may be ignored from now on, or no longer.
    void onContact(ZQEvent& e);

    Waiting m_waiting{*this}, m_deleting{*this};
};

class ZQVUserGiftList : public KeepsakeList {
public:
    /// To the shop, for a gift to the one whose list this is.
    void onGiftBuyPress();

protected:
    std::optional<Owned> owned() const override;
    std::string eventList() const override;
    void query() override;
    void seen() override;
    std::string emptyText() const override { return "gifts.titleNoPresents"; }
    std::string word() const override { return "gift"; }
};

class ZQVUserAwardList : public KeepsakeList {
protected:
    std::optional<Owned> owned() const override;
    std::string eventList() const override;
    void query() override;
    void seen() override;
    std::string emptyText() const override { return "awards.titleNoAwards"; }
    std::string word() const override { return "award"; }
};

/// "Total: 21 gifts", with the word's form for the number.
std::string totalText(std::int32_t number, const std::string& word);
