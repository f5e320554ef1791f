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

/// The gifts or awards that a player has been given, a row each. Those from ignored players are left out.
class KeepsakeList : public PlayerPage {
public:
    using Owned = std::vector<std::shared_ptr<ZQ::Models::OwnedKeepsake>>;

    void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) override;
    void throwAway(const std::shared_ptr<ZQ::Models::OwnedKeepsake>& owned);
    void onStart() override { reloadData(); }
    /// Fills the list anew in the next update, since a row turned out to be from an ignored player.
    void leaveOut();

    engine::WeakRef<engine::Object> place_;
    /// emptyLabel tells why there are no rows, totalLabel how many there are.
    engine::WeakRef<engine::Text> emptyLabel, totalLabel;
    engine::Template<ZQVScrollCellHolder> holder;
    /// The rows take these templates in turn.
    std::vector<engine::Template<KeepsakeCell>> cells;
    std::shared_ptr<ZQMUser> m_user;

protected:
    /// Nothing until the list has come.
    virtual std::optional<Owned> owned() const = 0;
    virtual std::string eventList() const = 0;
    virtual void query() = 0;
    /// Called when the own player sees the list: its items are no news any more.
    virtual void seen() = 0;
    virtual std::string emptyText() const = 0;
    virtual std::string word() const = 0;

private:
    void clear();
    void reloadData();
    void onList(ZQEvent& e);
    /// A player may be ignored from now on, or no longer.
    void onContact(ZQEvent& e);

    Waiting m_waiting{*this}, m_deleting{*this};
};

class ZQVUserGiftList : public KeepsakeList {
public:
    /// Opens the shop, for a gift to the player whose list this is.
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
