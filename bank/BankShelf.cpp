#include "bank/BankShelf.h"

#include <algorithm>

#include "app/ZQApplication.h"
#include "bank/ZQBank.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "services/ZQTracker.h"
#include "ui/Notice.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<BankShelf>("BankShelf")
                                    .base<ZQVObject>()
                                    .somewhere("buyPrefab", &BankShelf::buyPrefab)
                                    .somewhere("externalPrefab", &BankShelf::externalPrefab)
                                    .somewhere("statusPrefab", &BankShelf::statusPrefab)
                                    .somewhere("externalStatusPrefab", &BankShelf::externalStatusPrefab)
                                    .somewhere("exchangePrefab", &BankShelf::exchangePrefab)
                                    .somewhere("freeBonusPrefab", &BankShelf::freeBonusPrefab)
                                    .somewhere("freeDailyPrefab", &BankShelf::freeDailyPrefab)
                                    .somewhere("freePrefab", &BankShelf::freePrefab)
                                    .somewhere("freeVideoPrefab", &BankShelf::freeVideoPrefab)
                                    .somewhere("ratePrefab", &BankShelf::ratePrefab)
                                    .somewhere("wallPrefab", &BankShelf::wallPrefab)
                                    .somewhere("progressPrefab", &BankShelf::progressPrefab)
                                    .somewhere("progress2Prefab", &BankShelf::progress2Prefab)
                                    .somewhere("actionPrefab", &BankShelf::actionPrefab)
                                    .somewhere("bonusPrefab", &BankShelf::bonusPrefab)
                                    .field("ItemsPlace", &BankShelf::ItemsPlace)
                                    .operation("onBuyPress", &BankShelf::onBuyPress);

static std::int64_t rank(const ZQMBuy& offer) {
    switch (offer.m_type) {
        case ZQMBuy::FreeDaily: return -1;
        case ZQMBuy::Progress: return 0;
        case ZQMBuy::FreeVideo: return 550;
        default: return std::int64_t{offer.m_type} * 100 + offer.m_order;
    }
}

static ZQBank& bank() {
    return *ZQApplication::app()->bank();
}

void BankShelf::open(ZQVLayout* layout) {
    layout_ = layout;
    ZQApplication::app()->tracker()->trackEvent("bank", "bank_enter", "", 0);
    eventSign(ZQBank::eventLoaded, &BankShelf::onBankLoad);
    eventSign(ZQBank::eventSlow, &BankShelf::onBankSlow);
    eventSign(ZQBank::eventBought, &BankShelf::onBankGetPointsOk);
    eventSign(ZQBank::eventFinished, &BankShelf::onBankBuyFinished);
    load();
}

void BankShelf::close() {
    eventUnsignAll();
    waiting_.end();
}

void BankShelf::load() {
    waiting_.begin([] { bank().getStore(); }, ItemsPlace->children().empty() ? layout_.get() : nullptr);
}

/// A list that is only fetched anew may fail: the offers are there, and what was just said of a purchase stays.
void BankShelf::onBankLoad(ZQEvent& e) {
    const bool told = std::exchange(told_, true);
    if (e.isError() && told && !ItemsPlace->children().empty()) return waiting_.end();
    if (e.isError()) {
        waiting_.fail();
        // Back from the error's scene the bank would ask and fail again, and the player never get away.
        auto* scene = layout_ ? layout_->m_scene.get() : nullptr;
        if (scene && !scene->isInView()) scene->removeFromNavigator();
        return;
    }
    waiting_.end();
    if (const auto* offers = e.m_data.as<Offers>()) showOffers(*offers);
}

/// At a table the hand goes on: its player isn't held behind a veil, and the offers show when they come.
void BankShelf::onBankSlow(ZQEvent&) {
    if (!layout_) waiting_.end();
}

void BankShelf::showOffers(const Offers& offers) {
    const auto old = ItemsPlace->children();
    for (engine::Object* cell : old) cell->destroyNow();
    auto sorted = offers.m_buys;
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return rank(*a) < rank(*b); });
    for (const auto& offer : sorted) {
        if (offer->m_id() == 10007) continue;
        ZQVBankCell* kind = offers.m_older ? templateOfOlder(*offer) : templateOf(*offer);
        auto* cell = kind ? kind->instantiate<ZQVBankCell>(ItemsPlace) : nullptr;
        if (!cell) continue;
        cell->onCellPressDelegate = [shelf = engine::Ref(this),
                                     older = offers.m_older](const std::shared_ptr<ZQMBuy>& pressed) {
            if (shelf && pressed->m_available) older ? shelf->pressOlder(pressed) : shelf->press(pressed);
        };
        cell->setModel(offer);
    }
}

ZQVBankCell* BankShelf::templateOf(const ZQMBuy& offer) const {
    switch (offer.m_type) {
        case ZQMBuy::FreeTimer: return freePrefab;
        case ZQMBuy::FreeRegistration:
        case ZQMBuy::FreePersonal: return freeBonusPrefab;
        case ZQMBuy::Rate: return ratePrefab;
        case ZQMBuy::Wall: return wallPrefab;
        case ZQMBuy::Points: return offer.isStore() ? buyPrefab : externalPrefab;
        case ZQMBuy::Status: return offer.isStore() ? statusPrefab : externalStatusPrefab;
        case ZQMBuy::Progress: return offer.m_theme == "pill" ? progress2Prefab : progressPrefab;
        case ZQMBuy::Exchange: return exchangePrefab;
        case ZQMBuy::FreeDaily: return freeDailyPrefab;
        case ZQMBuy::FreeVideo: return freeVideoPrefab;
        default: return nullptr;
    }
}

ZQVBankCell* BankShelf::templateOfOlder(const ZQMBuy& offer) const {
    const std::int32_t id = offer.m_id();
    if (id == 10003) return ratePrefab;
    if (id == 10004 || id == 10006) return wallPrefab;
    const auto gives = [&](const char* what) { return offer.m_info->attrInt(what) > 0; };
    switch (offer.m_type) {
        case 1:
        case 8:
        case 9:
        case 10:
        case 11: return freePrefab;
        case ZQMBuy::OlderBonus: return freeBonusPrefab;
        case ZQMBuy::OlderExternal: return externalPrefab;
        default: return gives("discount") ? actionPrefab : gives("bonus") ? bonusPrefab : buyPrefab;
    }
}

void BankShelf::press(const std::shared_ptr<ZQMBuy>& offer) {
    selected_ = offer;
    if (offer->isStore())
        bank().buyFeature(offer->m_productId);
    else
        bank().createFeature(offer->m_productId, offer->m_group, offer->m_type == ZQMBuy::Rate);
}

void BankShelf::pressOlder(const std::shared_ptr<ZQMBuy>& offer) {
    selected_ = offer;
    switch (offer->m_type) {
        case 2:
        case ZQMBuy::OlderConsumable: bank().buyFeature(offer->m_productId); break;
        case ZQMBuy::OlderExternal: bank().offerFeature(offer->m_productId); break;
        default: bank().getFeature(offer->m_productId);
    }
    if (offer->m_productId == ZQMBuy::olderRating) bank().openReview();
}

void BankShelf::onBuyPress() {
    if (selected_ && selected_->m_type == ZQMBuy::OlderExternal) bank().offerFeature(selected_->m_productId);
}

/// Of another offer than the one pressed here nothing is said: the new list shows it.
void BankShelf::onBankGetPointsOk(ZQEvent& e) {
    if (selected_ && selected_->m_productId == e.m_info.as<std::string>(std::string())) {
        const auto offer = std::exchange(selected_, nullptr);
        const bool exchange = offer->m_type == ZQMBuy::Exchange, lost = e.m_error == ZQBank::noAnswer;
        const bool notice = exchange || offer->m_type == ZQMBuy::Points || offer->m_type == ZQMBuy::Status ||
                            (lost && offer->m_price > 0);
        told_ = notice || e.isOk();
        if (notice)
            showNotice(exchange ? "bank.modalExchangeTitle" : "bank.modalBuyTitle",
                       lost                              ? "bank.modalDescrNoAnswer"
                       : e.m_error == ZQBank::othersOpen ? "bank.modalDescrOthers"
                       : e.isError()                     ? "bank.modalDescrFail"
                                                         : "bank.modalDescrSuccess");
    }
    load();
}

/// With a product when its payment has to be approved first, or the host that credits it doesn't answer. "Done!"
/// follows.
void BankShelf::onBankBuyFinished(ZQEvent& e) {
    if (selected_ && selected_->m_productId == e.m_info.as<std::string>(std::string()))
        showNotice("bank.modalBuyTitle", "bank.modalDescrLater");
    load();
}
