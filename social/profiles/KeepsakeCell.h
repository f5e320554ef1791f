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

/// A gift or an award that somebody owns: what it is, the words that came with it, and until when. It asks for its
/// details itself, and shows a loader until they come.
class KeepsakeCell : public ZQVScrollCell {
public:
    /// The same one again changes nothing.
    void setItem(engine::Value item) override;
    /// Asks first. The list that holds the cell then throws it away.
    void askDelete();

    engine::WeakRef<engine::Text> nameLabel, textLabel, dateTitleLabel, dateLabel;
    engine::WeakRef<KeepsakeIcon> icon;
    engine::WeakRef<ZQVLoader> loader;
    engine::WeakRef<engine::Button> buttonDelete;

protected:
    /// The words of the giver, or what stands for them.
    virtual std::string words(const ZQ::Models::OwnedKeepsake& owned) const = 0;
    /// "gifts" or "awards", and in it the key of the caption before the last day.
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
