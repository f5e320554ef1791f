#pragma once
#include "ui/ZQVScrollCell.h"

class KeepsakeIcon;
class ZQVLoader;
class ZQVUser;
namespace engine {
class Button;
class Text;
}  // namespace engine
namespace ZQ::Models {
class OwnedKeepsake;
}

/// A gift or an award that a player owns: what it is, the words that came with it, and until when they have it. It asks
/// for its details itself, and shows a loader until they come. If they don't, it shows what was known of the item: a
/// talk keeps gifts that their owner has thrown away.
class KeepsakeCell : public ZQVScrollCell {
public:
    /// Does nothing if the cell has this item already.
    void setItem(engine::Value item) override;
    /// Asks the player first. Then the list that holds the cell throws the item away.
    void askDelete();

    engine::WeakRef<engine::Text> nameLabel, textLabel, dateTitleLabel, dateLabel;
    engine::WeakRef<KeepsakeIcon> icon;
    engine::WeakRef<ZQVLoader> loader;
    engine::WeakRef<engine::Button> buttonDelete;

protected:
    /// The giver's words, or a text in their place.
    virtual std::string words(const ZQ::Models::OwnedKeepsake& owned) const = 0;
    /// texts() is the group of the texts' keys, "gifts" or "awards"; till() the key of the caption before the last day.
    virtual std::string texts() const = 0;
    virtual std::string till() const = 0;
    virtual void fillForm();
    virtual void showForm(bool known);

    std::shared_ptr<ZQ::Models::OwnedKeepsake> owned_;

private:
    void onDataUpdate(ZQEvent& e);
};

class ZQVUserGiftCell : public KeepsakeCell {
public:
    /// The giver.
    engine::WeakRef<ZQVUser> user;

protected:
    std::string words(const ZQ::Models::OwnedKeepsake& owned) const override;
    std::string texts() const override { return "gifts"; }
    std::string till() const override { return "gifts.till"; }
    void fillForm() override;
    void showForm(bool known) override;
};

class ZQVUserAwardCell : public KeepsakeCell {
protected:
    std::string words(const ZQ::Models::OwnedKeepsake& owned) const override;
    std::string texts() const override { return "awards"; }
    std::string till() const override { return "awards.award_till"; }
};
