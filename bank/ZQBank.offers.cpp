// ZQBank's lists of offers, and what the platform's store says about their products.
#include <algorithm>
#include <cmath>

#include "app/ZQApplication.h"
#include "bank/ZQBank.h"
#include "bank/ZQStoreObserver.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "services/ZQHttpData.h"
#include "services/ZQTracker.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Bank {

namespace {

// Translates the group name the server sends into the group an offer is filed under, its type, and
// whether it can be had before anything else is known. readOffer() works out `available` anew for
// FreeTimer, FreeDaily, Points and Status; for the other types the value here stands.
struct Kind {
    std::string_view sent, group;
    std::int32_t type;
    bool available;
};
// A name that isn't listed here makes readOffer() return null, and the offer is dropped.
// "free.video" goes to its own group, so it doesn't compete in best() with the "free" offers, of
// which only one is shown.
constexpr Kind kinds[] = {
    {"free.timer", "free", ZQMBuy::FreeTimer, false},
    {"free.registration", "free", ZQMBuy::FreeRegistration, true},
    {"free.personal", "free", ZQMBuy::FreePersonal, false},
    {"social.rate", "social", ZQMBuy::Rate, true},
    {"social.wall", "social", ZQMBuy::Wall, true},
    {"points", "points", ZQMBuy::Points, false},
    {"status", "status", ZQMBuy::Status, false},
    {"exchange", "exchange", ZQMBuy::Exchange, true},
    {"free.progress", "free", ZQMBuy::FreeDaily, false},
    {"free.video", "video", ZQMBuy::FreeVideo, false},
};

std::string decoded(const ZQData& node, std::string_view path) {
    return ZQCommon::urlDecode(node.attr(path).value_or(""));
}

// The entry "default" has no number for a key and is skipped. Without steps the offer's map stays
// as it is.
void readSteps(const ZQDataPtr& steps, ZQMBuy& offer) {
    if (!steps) return;
    for (const auto& step : steps->m_nodes)
        if (step->attr("id") != "default") offer.m_steps[step->attrInt("id")] = step->attr("label").value_or("");
}

bool isStoreSystem(std::string id) {
    // The copy is lowered so that any spelling matches. The lambda takes an unsigned char because
    // std::tolower is undefined for negative values other than EOF.
    std::transform(id.begin(), id.end(), id.begin(), [](unsigned char c) { return std::tolower(c); });
    return id.find("itunes") != std::string::npos || id.find("google") != std::string::npos;
}

/// Of several free offers the player sees the best: one to be had now, then the largest.
std::shared_ptr<ZQMBuy> best(const ZQBank::Group* group) {
    // Availability outweighs size: 100 chips to be had now win over 500 that are not. Of equal
    // offers the earlier one stays. An absent or empty group gives null.
    std::shared_ptr<ZQMBuy> chosen;
    if (group)
        for (const auto& [id, offer] : *group)
            if (!chosen ||
                (offer->m_available != chosen->m_available ? offer->m_available : offer->m_amount > chosen->m_amount))
                chosen = offer;
    return chosen;
}

}  // namespace

/// Reads the fields that offers of the older and of the newer list share.
static std::shared_ptr<ZQMBuy> commonOf(const ZQDataPtr& node) {
    auto offer = std::make_shared<ZQMBuy>(node->attrInt("id"));
    const auto text = [&](const char* name) { return node->attr(name).value_or(""); };
    offer->m_group = text("group");
    offer->m_order = node->attrInt("order");
    offer->m_icon = text("icon");
    offer->m_productId = text("product_id");
    offer->m_title = decoded(*node, "title");
    // The price comes in hundredths: 499 becomes 4.99.
    offer->m_price = node->attrDouble("price") / 100;
    offer->m_currency = text("currency");
    offer->m_amountStatus = text("status");
    offer->m_amountStatusPeriod = node->attrInt("period");
    offer->m_amountStatusPoints = node->attrInt("period_points");
    offer->m_profit = node->attrLong("profit");
    // The amount sent includes the profit: 1200 with a profit of 200 leaves 1000 here. A negative
    // profit would raise the amount, so it counts as 0.
    offer->m_amount = node->attrLong("amount") - std::max<std::int64_t>(0, offer->m_profit);
    offer->m_availableCount = node->attrInt("available");
    offer->m_begin = node->attrInt("date_begin");
    offer->m_end = node->attrInt("date_end");
    offer->m_info = node->node("info");
    // isDue() and the readers of both lists use m_info without a check, so it must never stay
    // null.
    if (!offer->m_info) offer->m_info = zqData("info");
    // The server sends the seconds left, and now() counts milliseconds: 90 becomes a moment 90,000
    // ms ahead. As a fixed moment it can be compared again at a later change of balance, without a
    // new list.
    offer->m_due = ZQCommon::now() + offer->m_info->attrLong("next_buy") * 1000;
    return offer;
}

/// Whether free chips can be had now: for a player who has few, when their time has come.
static bool isDue(const ZQMBuy& offer) {
    // The balance must be below the limit, not at it: with a min_balance of 500, a player with 499
    // gets the chips and one with 500 doesn't.
    return !offer.m_isTaken && offer.m_due <= ZQCommon::now() &&
           ZQApplication::app()->session()->balance() < offer.m_info->attrLong("min_balance");
}

std::shared_ptr<ZQMBuy> ZQBank::readOffer(const ZQDataPtr& node) {
    auto offer = commonOf(node);
    const ZQData& info = *offer->m_info;
    offer->m_progress = info.attrInt("progress");
    offer->m_amountBonus = info.attrInt("bonus");
    offer->m_progressLabel = info.attr("bonus_label").value_or("");

    // Progress is told by the node's name and must leave here, since the table of kinds doesn't
    // have it and the search below would return null.
    if (node->isName("progress")) {
        offer->m_id(node->attrInt("bonus_id"));
        offer->m_type = ZQMBuy::Progress;
        // The fixed product puts progress under one key in m_storeItems, so a second such node
        // would replace the first.
        offer->m_group = offer->m_productId = "progress";
        if (offer->m_id() == 57) offer->m_theme = "pill";
        offer->m_total = node->attrInt("total");
        offer->m_current = node->attrInt("current");
        offer->m_lifetime = node->attrInt("lifetime_left");
        offer->m_title = decoded(info, "title");
        offer->m_description = decoded(info, "desc");
        readSteps(node->node("steps"), *offer);
        return offer;
    }

    if (const auto systems = node->node("systems"))
        for (const auto& system : systems->m_nodes) {
            const std::string id = system->attr("id").value_or("");
            offer->m_systems.emplace_back(id, system->attr("bonus").value_or(""));
            // If several systems belong to a platform's store, the last one becomes the default.
            if (isStoreSystem(id)) offer->m_defaultSystem = id;
        }
    // Searches by the name as sent, so this has to come before m_group is overwritten with the
    // group from the table.
    const auto* kind = std::find_if(std::begin(kinds), std::end(kinds),
                                    [&](const Kind& known) { return known.sent == offer->m_group; });
    if (kind == std::end(kinds)) return nullptr;
    offer->m_group = kind->group;
    offer->m_type = kind->type;
    offer->m_available = kind->available;
    if (offer->m_type == ZQMBuy::FreeTimer) {
        offer->m_available = isDue(*offer);
    } else if (offer->m_type == ZQMBuy::FreeDaily) {
        // Unlike the timer's chips, these depend on the time alone and not on the balance.
        offer->m_available = info.attrLong("next_buy") == 0;
        offer->m_order = node->attrInt("progress.order");
        offer->m_total = node->attrInt("progress.total");
        offer->m_current = node->attrInt("progress.current");
        readSteps(node->node("progress.steps"), *offer);
    } else if (offer->m_type == ZQMBuy::Points || offer->m_type == ZQMBuy::Status) {
        // What the platform's store sells stays unavailable until onReceiveProductDataCvs() finds
        // it among the store's products. What is paid elsewhere can be had at once.
        offer->m_available = !offer->isStore();
    }
    return offer;
}

std::string ZQBank::reviewFile() const {
    const auto* app = ZQApplication::app();
    // Version and player are both part of the path, so the mark holds for one player in one
    // version of the client.
    return fmt::format("userData{}/{}/review", app->version(), app->session()->id());
}

/// Whether the player has known the client for a while and has not rated it yet.
bool ZQBank::isReviewWanted(const ZQMBuy& offer) {
    // The address is kept whatever the result, even if the offer is then left out of the list.
    m_urlReview = decoded(*offer.m_info, "url");
    logMsg("ZQBank review " + secrets::hideAddress(m_urlReview));
    ZQFileString mark;
    // A file that can't be loaded, or that holds anything but "1", counts as not reviewed.
    const bool reviewed = mark.load(reviewFile()) && mark.contentString() == "1";
    return !reviewed && ZQApplication::app()->launchCount() > 7;
}

void ZQBank::newList(std::initializer_list<const char*> groups) {
    m_storeItems.clear();
    // Creates the groups even if they stay empty. raiseList() tells the older list from the newer
    // by whether "Frees" exists, so this must not depend on there being a free offer.
    for (const char* group : groups) m_storeItems[group];
}

void ZQBank::onGetItemIdsCvs(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    // Only the answer to the latest request counts. onSessionClose() clears listRequest_, so a
    // list asked for in an ended session isn't taken for the next player's.
    if (!http || http->requestData() != listRequest_) return;
    listRequest_ = nullptr;
    logMsg("ZQBank onGetStoreItems");
    const auto answer = answerOf(e);
    if (!answer || answer->isName("error")) {
        logMsg("ZQBank onGetStoreItems error");
        // The store is started from requestProductData(), which this failure doesn't reach.
        // Purchases from an earlier run would stay unfinished, so resume() is to ask for the list
        // again in a minute.
        if (!remembered().empty()) checkInAMinute();
        eventSend(eventLoaded, {}, 1);
        return;
    }
    newList({"progress", "free", "video", "social", "points", "status", "exchange"});
    std::vector<std::string> ids;
    for (const auto& node : answer->m_nodes) {
        const auto offer = readOffer(node);
        if (!offer || (offer->m_type == ZQMBuy::Rate && !isReviewWanted(*offer))) continue;
        // Only products of the platform's store are asked for there; other points and statuses
        // keep what the server sent.
        if ((offer->m_type == ZQMBuy::Points || offer->m_type == ZQMBuy::Status) && offer->isStore())
            ids.push_back(offer->m_productId);
        m_storeItems[offer->m_group][offer->m_productId] = offer;
    }
    // Comes after the loop because, without store products, it shows the list before it returns,
    // and the groups must be full by then.
    requestProductData(std::move(ids));
}

void ZQBank::onGetItemIds(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    const auto answer = http && e.isOk() ? http->responseData() : nullptr;
    if (!answer) return void(eventSend(eventLoaded, {}, 1));
    newList({"Consumables", "Frees", "Externals"});
    std::vector<std::string> ids;
    for (const auto& node : answer->m_nodes) {
        const auto offer = commonOf(node);
        const ZQData& info = *offer->m_info;
        // The older list shows whole prices: 499 was read as 4.99 and becomes 4.
        offer->m_price = std::floor(offer->m_price);
        offer->m_type = node->attrInt("type");
        offer->m_available = true;
        const std::string id = std::to_string(offer->m_id());
        switch (offer->m_type) {
            // This type also carries the offer to rate the client, told by its product. A rating
            // that isn't wanted leaves the switch unstored, while a timer that isn't due is stored
            // as unavailable.
            case ZQMBuy::OlderTimer:
                if (offer->m_productId != ZQMBuy::olderRating)
                    offer->m_available = isDue(*offer);
                else if (!isReviewWanted(*offer))
                    break;
                [[fallthrough]];
            case ZQMBuy::OlderBonus: m_storeItems["Frees"][id] = offer; break;
            // Offers for a wall post only supply an address here and don't appear in the list.
            case ZQMBuy::OlderWallFB: m_urlWallFB = decoded(info, "url"); break;
            case ZQMBuy::OlderWallVK: m_urlWallVK = decoded(info, "url"); break;
            case ZQMBuy::OlderExternal: m_storeItems["Externals"][offer->m_productId] = offer; break;
            case ZQMBuy::OlderConsumable:
                offer->m_available = false;
                // Keyed by product, since the store's answer is matched by product; the free
                // offers above are keyed by their own id.
                m_storeItems["Consumables"][offer->m_productId] = offer;
                ids.push_back(offer->m_productId);
                break;
            default: break;
        }
    }
    logMsg(fmt::format("ZQBank onGetItemsList from {} allItemIds={}", secrets::hideAddress(m_pathGetItemsList),
                       ids.size()));
    requestProductData(std::move(ids));
}

/// Shows the list once the store has said what it knows of these products.
void ZQBank::requestProductData(std::vector<std::string> ids) {
    // Decided before the remembered products are added: they need the store, but the player's list
    // must not wait for them.
    listWaits_ = !ids.empty();
    if (!listWaits_) {
        logMsg("NO IAPs");
        raiseList(Shelf::WithoutStore);
    }
    // Products that were paid in an earlier run may not be on offer any more.
    for (const auto& id : remembered())
        if (std::find(ids.begin(), ids.end(), id) == ids.end()) ids.push_back(id);
    // After ten seconds onSlow() shows the list without what the store sells. listWaits_ stays set
    // then, so a later answer still brings the full list.
    if (listWaits_) hurry();
    // For remembered products alone the store is started only if it isn't running yet. With a list
    // that waits it is started each time, as that list needs its answer.
    if (listWaits_ || (!ids.empty() && !m_storeObserver->isInitialized())) m_storeObserver->start(ids);
}

void ZQBank::onReceiveProductDataCvs(ZQEvent&) {
    const ZQStoreObserver& store = *m_storeObserver;
    logMsg(fmt::format("ZQBank store products: {}", store.m_products.size()));
    // When no list waits, as when the store was started only for remembered products, there is
    // nothing to fill in or show again.
    if (!std::exchange(listWaits_, false)) return;
    for (const std::string& id : store.m_products)
        for (const char* group : {"points", "status", "Consumables"}) {
            // Looks in the groups of both lists. find() is used because operator[] would add the
            // groups of the other one.
            const auto* items = m_storeItems.find(group);
            if (const auto* found = items ? items->find(id) : nullptr) {
                ZQMBuy& offer = **found;
                // The store's texts and prices replace the server's. Each product in m_products
                // must have an entry in these four maps, or at() throws.
                offer.m_title = store.m_productTitles.at(id);
                offer.m_description = store.m_descriptions.at(id);
                offer.m_price = store.m_prices.at(id);
                offer.m_currency = store.m_currencies.at(id);
                offer.m_available = true;
            }
        }
    raiseList(Shelf::WithStore);
}

void ZQBank::onErrorProductDataCvs(ZQEvent& e) {
    if (!std::exchange(listWaits_, false)) return;
    // Support gets a mail only if the store gave a reason; the list is shown either way.
    if (const auto* reason = e.m_data.as<std::string>(); reason && !reason->empty()) {
        const auto me = ZQMUser::zqMe();
        ZQApplication::app()->tracker()->sendMailToSupport(me ? me->m_nick() : "", "", "", "Bank not initialized",
                                                           *reason, "", nullptr);
    }
    logMsg("NO IAPs");
    raiseList(Shelf::StoreFailed);
}

/// A player who has taken free chips may have enough for now, and wants to know when the next ones come.
void ZQBank::onBalanceUpdate(ZQEvent&) {
    const auto* free = m_storeItems.find("free");
    // The older list has no group "free", so it is never raised from here.
    if (!free || listRequest_ || listWaits_) return;  // the new list will be chosen from with this balance
    for (const auto& [id, offer] : *free)
        if (offer->m_type == ZQMBuy::FreeTimer) offer->m_available = isDue(*offer);
    // Compares the offers themselves, so the screens get a new list only when another one becomes
    // the best. If a timer's 500 chips are no longer due, an available registration offer of 200
    // takes their place. shelf_ repeats the kind of list shown before.
    if (best(free) != free_) raiseList(shelf_);
}

void ZQBank::raiseList(Shelf shelf) {
    shelf_ = shelf;
    free_ = best(m_storeItems.find("free"));
    // The list is new each time, but its offers are those in m_storeItems, so a later change to
    // one also shows in lists already sent.
    const auto offers = std::make_shared<Offers>();
    const auto add = [&](const std::shared_ptr<ZQMBuy>& offer) {
        if (offer) offers->m_buys.push_back(offer);
    };
    const auto addAll = [&](const char* group, bool onlyAvailable) {
        for (const auto& [id, offer] : m_storeItems[group])
            if (!onlyAvailable || offer->m_available) add(offer);
    };
    if (m_storeItems.contains("Frees")) {
        offers->m_older = true;
        addAll("Frees", false);
        // Consumables need the store's word, and external offers appear only if the list had
        // nothing to ask the store for. After a failure neither is shown.
        if (shelf == Shelf::WithStore) addAll("Consumables", true);
        if (shelf == Shelf::WithoutStore) addAll("Externals", false);
        eventSend(eventLoaded, offers);
        return;
    }
    std::shared_ptr<ZQMBuy> progress;
    // Keeps the offer while adding it, since the points below refer to it; without one they get
    // null.
    for (const auto& [id, offer] : m_storeItems["progress"]) add(progress = offer);
    add(free_);
    add(best(m_storeItems.find("social")));
    if (shelf != Shelf::StoreFailed) {
        for (const auto& [id, offer] : m_storeItems["points"]) offer->m_progressModel = progress;
        // With the store's answer, points it didn't name are left out. Without a store all of them
        // are paid elsewhere, and none needs to be filtered.
        addAll("points", shelf == Shelf::WithStore);
        addAll("status", false);  // the player also sees what the store doesn't know
    }
    addAll("exchange", false);
    // A failed store hides points, statuses and videos, whoever sells them; progress, the best
    // free and social offers and the exchange remain.
    if (shelf != Shelf::StoreFailed) addAll("video", false);
    eventSend(eventLoaded, offers);
}

}  // namespace ZQ::Modules::Bank
