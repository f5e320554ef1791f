#pragma once
#include <vector>

#include "engine/Template.h"
#include "social/profiles/PlayerPage.h"
#include "ui/Waiting.h"
#include "ui/ZQVScrollCell.h"

class GiversList;
class KeepsakeIcon;
class ZQVDropdown;
class ZQVLoader;
class ZQVSelectableGroup;
class ZQVUser;
class ZQVUserGiftList;
namespace engine {
class Button;
class Text;
class TextInput;
}  // namespace engine
namespace ZQ::Models {
class ZQMGift;
}

/// A gift that can be bought: its picture, and what it costs for how long.
class ZQVPresentCell : public ZQVScrollCell {
public:
    void setItem(engine::Value item) override;
    void onTouch();

    engine::WeakRef<engine::Text> nameLabel, giftPrice, giftPeriod;
    engine::WeakRef<KeepsakeIcon> icon;
    engine::WeakRef<ZQVLoader> loader;

private:
    void onDataUpdate(ZQEvent& e);
    void showForm(bool known);
    std::shared_ptr<ZQ::Models::ZQMGift> m_gift;
};

/// The shop of gifts for one player: the catalogue, and for the chosen gift a form with its time and a note.
class ZQVUserPresentList : public PlayerPage {
public:
    void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) override;
    void setGiftToBuy(std::shared_ptr<ZQ::Models::ZQMGift> gift);
    /// Called when another time was chosen.
    void onPriceChange(std::int32_t) { showPrice(); }
    void onBuyTouch();
    void onCancelTouch() { showForm(false); }
    bool isWritten() const override;

    /// The player who gets the gift.
    engine::WeakRef<ZQVUser> userView;
    engine::WeakRef<engine::Object> ListView, BuyView, GiftCellPlace;
    engine::Template<ZQVScrollCellHolder> GiftCellHolderPrefab;
    engine::Template<ZQVPresentCell> GiftCellPrefab;
    engine::WeakRef<KeepsakeIcon> m_GiftIcon;
    engine::WeakRef<engine::Text> presentNameLabel, presentPriceLabel;
    engine::WeakRef<ZQVDropdown> presentPeriodDropdown;
    engine::WeakRef<engine::TextInput> presentText;
    engine::WeakRef<engine::Button> buyButton;
    /// The result of the last purchase.
    engine::WeakRef<engine::Text> doneLabel;

protected:
    /// Offers the times that the gift is sold for, its usual one chosen.
    virtual void offerTimes();
    /// How many units of time are chosen; 0 for none.
    virtual std::int32_t units() const;
    std::int64_t price(std::int32_t units) const;

    std::shared_ptr<ZQMUser> m_user;
    std::shared_ptr<ZQ::Models::ZQMGift> m_selectedGift;

private:
    void showForm(bool form);
    void showPrice();
    void onPresentList(ZQEvent& e);
    void onBalance(ZQEvent& e) { showPrice(); }
    void onGift(ZQEvent& e);
    void findOut();

    std::vector<std::int32_t> m_presentPeriod;
    Waiting m_waiting{*this}, m_buying{*this};
};

/// The shop beside the gifts that the player has got so far, and who gave them. Times are a few buttons.
class ZQVUserGiftPresent : public ZQVUserPresentList {
public:
    void onAwake() override;
    void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) override;
    void onPeriodChange(bool chosen) {
        if (chosen) onPriceChange(0);
    }
    void presentsTabPress() { pressTab(presentsTab, presentsSelection); }
    void giftsTabPress() { pressTab(giftsTab, giftsSelection); }
    void shopTabPress() { pressTab(shopTab, shopSelection); }

    engine::WeakRef<engine::Object> presentsTab, giftsTab, shopTab, presentsSelection, giftsSelection, shopSelection;
    engine::WeakRef<ZQVUserGiftList> m_received;
    engine::WeakRef<GiversList> m_givers;
    /// The titles of the summary's columns.
    engine::WeakRef<engine::Text> giftStatTitle, giftStatFrom;
    /// The buttons for the times. Their values are numbers of the gift's units of time.
    engine::WeakRef<ZQVSelectableGroup> presentTimes;

protected:
    void offerTimes() override;
    std::int32_t units() const override;

private:
    void pressTab(const engine::Object* page, const engine::Object* mark);
    void showTab(const engine::Object* page, const engine::Object* mark);
};
