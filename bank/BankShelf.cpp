#include "bank/BankShelf.h"

#include <algorithm>

#include "app/ZQApplication.h"
#include "bank/ZQBank.h"
#include "bank/ZQVModalBank.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "services/ZQTracker.h"
#include "ui/Notice.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<BankShelf>("BankShelf")
                                    .base<ZQVObject>()
                                    .inSomeTemplate("buyPrefab", &BankShelf::buyPrefab)
                                    .inSomeTemplate("externalPrefab", &BankShelf::externalPrefab)
                                    .inSomeTemplate("statusPrefab", &BankShelf::statusPrefab)
                                    .inSomeTemplate("externalStatusPrefab", &BankShelf::externalStatusPrefab)
                                    .inSomeTemplate("exchangePrefab", &BankShelf::exchangePrefab)
                                    .inSomeTemplate("freeBonusPrefab", &BankShelf::freeBonusPrefab)
                                    .inSomeTemplate("freeDailyPrefab", &BankShelf::freeDailyPrefab)
                                    .inSomeTemplate("freePrefab", &BankShelf::freePrefab)
                                    .inSomeTemplate("freeVideoPrefab", &BankShelf::freeVideoPrefab)
                                    .inSomeTemplate("ratePrefab", &BankShelf::ratePrefab)
                                    .inSomeTemplate("wallPrefab", &BankShelf::wallPrefab)
                                    .inSomeTemplate("progressPrefab", &BankShelf::progressPrefab)
                                    .inSomeTemplate("progress2Prefab", &BankShelf::progress2Prefab)
                                    .inSomeTemplate("actionPrefab", &BankShelf::actionPrefab)
                                    .inSomeTemplate("bonusPrefab", &BankShelf::bonusPrefab)
                                    .field("ItemsPlace", &BankShelf::ItemsPlace)
                                    .field("m_later", &BankShelf::m_later)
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
    eventSign(ZQBank::eventOrderSlow, &BankShelf::onBankOrderSlow);
    eventSign(ZQBank::eventBought, &BankShelf::onBankGetPointsOk);
    eventSign(ZQBank::eventFinished, &BankShelf::onBankBuyFinished);
    load();
}

void BankShelf::close() {
    eventUnsignAll();
    waiting_.end();
}

/// Loads the offers. On a screen, the player can leave meanwhile. Over a table the old offers stay until the new ones
/// come: the hand goes on.
void BankShelf::load() {
    if (!layout_ && !ItemsPlace->children().empty()) return bank().getStore();
    waiting_.begin([] { bank().getStore(); }, layout_);
}

/// Shows the offers, or the error. An error isn't shown if old offers are still there and the player knows how the last
/// purchase ended.
void BankShelf::onBankLoad(ZQEvent& e) {
    const bool told = std::exchange(told_, true);
    if (e.isError() && told && !ItemsPlace->children().empty()) return waiting_.end();
    if (e.isError()) {
        waiting_.fail();
        // Coming back from the error's scene, the bank would ask and fail again, and the player never get away.
        auto* scene = layout_ ? layout_->m_scene.get() : nullptr;
        if (scene && !scene->isInView()) scene->removeFromNavigator();
        // Over a table the modal would stay empty, so it closes.
        auto* modal = object().findAbove<ZQVModalBank>();
        if (modal && ItemsPlace->children().empty()) modal->onNoPress();
        return;
    }
    waiting_.end();
    if (const auto* offers = e.m_data.as<Offers>()) showOffers(*offers);
}

/// At a table the hand goes on, so the wait ends, and the offers show when they come.
void BankShelf::onBankSlow(ZQEvent&) {
    if (layout_) return;
    waiting_.end();
    engine::setActive(m_later.get(), ItemsPlace->children().empty());
}

/// At a table the wait ends, and the player is told that it takes long. On a screen they wait on: else they would read
/// that no answer came, and pay again.
void BankShelf::onBankOrderSlow(ZQEvent&) {
    if (!layout_ && bank().goOn()) showNotice("bank.titleBank", "bank.modalDescrSlow");
}

void BankShelf::showOffers(const Offers& offers) {
    engine::setActive(m_later.get(), false);
    const auto old = ItemsPlace->children();
    for (engine::Object* cell : old) cell->destroyNow();
    auto sorted = offers.m_buys;
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return rank(*a) < rank(*b); });
    for (const auto& offer : sorted) {
        if (offer->m_id() == 10007) continue;
        ZQVBankCell* kind = offers.m_older ? templateOfOlder(*offer) : templateOf(*offer);
        auto* cell = kind ? kind->instantiate<ZQVBankCell>(ItemsPlace) : nullptr;
        if (!cell) continue;
        cell->onCellPressDelegate = [shelf = engine::WeakRef(this),
                                     older = offers.m_older](const std::shared_ptr<ZQMBuy>& pressed) {
            if (shelf && pressed->m_available) older ? shelf->pressOlder(pressed) : shelf->press(pressed);
        };
        cell->setModel(offer);
        cell->object().setContentId(static_cast<std::uint64_t>(offer->m_id()));  // the next shelf may have it, too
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
    bank().m_pressed.push_back(offer);
    if (offer->isStore())
        bank().buyFeature(offer->m_productId);
    else
        bank().createFeature(offer->m_productId, offer->m_group, offer->m_type == ZQMBuy::Rate);
}

void BankShelf::pressOlder(const std::shared_ptr<ZQMBuy>& offer) {
    bank().m_pressed.push_back(offer);
    switch (offer->m_type) {
        case 2:
        case ZQMBuy::OlderConsumable: bank().buyFeature(offer->m_productId); break;
        case ZQMBuy::OlderExternal: bank().offerFeature(offer->m_productId); break;
        default: bank().getFeature(offer->m_productId);
    }
    if (offer->m_productId == ZQMBuy::olderRating) bank().openReview();
}

void BankShelf::onBuyPress() {
    const auto& pressed = bank().m_pressed;
    if (!pressed.empty() && pressed.back()->m_type == ZQMBuy::OlderExternal)
        bank().offerFeature(pressed.back()->m_productId);
}

/// Tells the player how a purchase ended. Nothing is said of an offer that nobody pressed: the new list shows it.
void BankShelf::onBankGetPointsOk(ZQEvent& e) {
    if (const auto offer = bank().takePressed(e.m_info.as<std::string>(std::string()))) {
        const bool exchange = offer->m_type == ZQMBuy::Exchange, lost = e.m_error == ZQBank::noAnswer;
        const bool notice = exchange || offer->m_type == ZQMBuy::Points || offer->m_type == ZQMBuy::Status ||
                            (lost && offer->m_price > 0);
        told_ = notice || e.isOk();
        if (notice) {
            auto* modal = showNotice(exchange ? "bank.modalExchangeTitle" : "bank.modalBuyTitle",
                                     lost                              ? "bank.modalDescrNoAnswer"
                                     : e.m_error == ZQBank::othersOpen ? "bank.modalDescrOthers"
                                     : e.m_error == ZQBank::noBrowser  ? "bank.modalDescrNoBrowser"
                                     : e.isError()                     ? "bank.modalDescrFail"
                                                                       : "bank.modalDescrSuccess");
            // By now the player may have ordered something else, or be asked about it, so this names the offer.
            if (modal) engine::setText(modal->descrLabel, offer->m_title + "\n" + modal->descrLabel->text());
        }
    }
    load();
}

/// The event names a product when its payment has to be approved first, or the payment server doesn't answer. Then the
/// product comes later, and "Done!" follows.
void BankShelf::onBankBuyFinished(ZQEvent& e) {
    const std::string product = e.m_info.as<std::string>(std::string());
    if (std::ranges::any_of(bank().m_pressed, [&](const auto& offer) { return offer->m_productId == product; }))
        showNotice("bank.modalBuyTitle", "bank.modalDescrLater");
    load();
}
