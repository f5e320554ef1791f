#pragma once
#include "bank/ZQMBuy.h"
#include "bank/ZQVBankCell.h"
#include "engine/Template.h"
#include "ui/Waiting.h"

namespace engine {
class GridLayout;
}

/// The offers of the bank, on a screen or in a modal: asks for them, shows each in a cell of its kind, takes presses to
/// the bank and says how a purchase ended.
class BankShelf : public ZQVObject {
public:
    /// Loads a fresh list. The wait lies in `layout`, or over everything if it is null.
    void open(ZQVLayout* layout);
    void close();
    /// Orders the offer that was pressed last once more, if it is from the older list and paid outside of the store.
    void onBuyPress();

    /// A template for each kind of offer: chips for money by the platform's store and by others, statuses likewise, and
    /// so on.
    engine::Template<ZQVBankCell> buyPrefab, externalPrefab, statusPrefab, externalStatusPrefab, exchangePrefab,
        freeBonusPrefab, freeDailyPrefab, freePrefab, freeVideoPrefab, ratePrefab, wallPrefab, progressPrefab,
        progress2Prefab;
    /// For the server's older list: chips that come with more of them for the same price, by the offer's "discount" or
    /// its "bonus".
    engine::Template<ZQVBankCell> actionPrefab, bonusPrefab;
    engine::WeakRef<engine::Object> ItemsPlace, m_later;

private:
    void load();
    void showOffers(const Offers& offers);
    ZQVBankCell* templateOf(const ZQMBuy& offer) const;
    ZQVBankCell* templateOfOlder(const ZQMBuy& offer) const;
    void press(const std::shared_ptr<ZQMBuy>& offer);
    void pressOlder(const std::shared_ptr<ZQMBuy>& offer);
    void onBankLoad(ZQEvent& e);
    void onBankSlow(ZQEvent& e);
    void onBankOrderSlow(ZQEvent& e);
    void onBankGetPointsOk(ZQEvent& e);
    void onBankBuyFinished(ZQEvent& e);

    engine::WeakRef<ZQVLayout> layout_;
    /// Whether the player knows how the last purchase ended.
    bool told_ = true;
    Waiting waiting_{*this};
};
