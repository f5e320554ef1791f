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
    /// With a fresh list; it waits in the layout, or over everything.
    void open(ZQVLayout* layout);
    void close();
    /// What was pressed last and is paid elsewhere, once more.
    void onBuyPress();

    /// Chips for money by the platform's store and by others, statuses likewise; and so on, as the kinds of cells.
    engine::Template<ZQVBankCell> buyPrefab, externalPrefab, statusPrefab, externalStatusPrefab, exchangePrefab,
        freeBonusPrefab, freeDailyPrefab, freePrefab, freeVideoPrefab, ratePrefab, wallPrefab, progressPrefab,
        progress2Prefab;
    /// Of the older list: chips at a lower price, and with more for it.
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
    /// The player knows how it ended.
    bool told_ = true;
    Waiting waiting_{*this};
};
