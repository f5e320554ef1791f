/*
 * Lets the player pick a gift, choose how long it lasts and buy it for the player whose page this
 * is. Each cell loads the details of its gift and, when touched, hands it to setGiftToBuy(), which
 * opens the form in place of the list. The price, the button and the request all take the chosen
 * time from units(), so they can't disagree. ZQVUserGiftPresent adds tabs for received gifts and
 * their givers, and replaces offerTimes() and units() to use buttons instead of a drop-down.
 * m_buying is on from the press until the answer and keeps out a second purchase.
 */
#include "social/profiles/ZQVUserPresentList.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/TextInput.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserGift.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"
#include "social/profiles/KeepsakeIcon.h"
#include "social/profiles/KeepsakeList.h"
#include "social/profiles/KeepsakeStats.h"
#include "social/profiles/ZQVUser.h"
#include "ui/Errors.h"
#include "ui/Labels.h"
#include "ui/Tabs.h"
#include "ui/ZQVDropdown.h"
#include "ui/ZQVSelectable.h"

static const auto presentCell = engine::Class<ZQVPresentCell>("ZQVPresentCell")
                                    .base<ZQVScrollCell>()
                                    .field("nameLabel", &ZQVPresentCell::nameLabel)
                                    .field("giftPrice", &ZQVPresentCell::giftPrice)
                                    .field("giftPeriod", &ZQVPresentCell::giftPeriod)
                                    .field("icon", &ZQVPresentCell::icon)
                                    .field("loader", &ZQVPresentCell::loader)
                                    .operation("onTouch", &ZQVPresentCell::onTouch);
// The drop-down is optional because the offerTimes() and units() of ZQVUserGiftPresent do without
// it. A template for the plain list must have it, as the versions here use it unchecked.
static const auto shop = engine::Class<ZQVUserPresentList>("ZQVUserPresentList")
                             .base<PlayerPage>()
                             .field("userView", &ZQVUserPresentList::userView)
                             .field("ListView", &ZQVUserPresentList::ListView)
                             .field("BuyView", &ZQVUserPresentList::BuyView)
                             .field("GiftCellPlace", &ZQVUserPresentList::GiftCellPlace)
                             .field("GiftCellHolderPrefab", &ZQVUserPresentList::GiftCellHolderPrefab)
                             .field("GiftCellPrefab", &ZQVUserPresentList::GiftCellPrefab)
                             .field("m_GiftIcon", &ZQVUserPresentList::m_GiftIcon)
                             .field("presentNameLabel", &ZQVUserPresentList::presentNameLabel)
                             .field("presentPriceLabel", &ZQVUserPresentList::presentPriceLabel)
                             .optional("presentPeriodDropdown", &ZQVUserPresentList::presentPeriodDropdown)
                             .field("presentText", &ZQVUserPresentList::presentText)
                             .field("buyButton", &ZQVUserPresentList::buyButton)
                             .field("doneLabel", &ZQVUserPresentList::doneLabel)
                             .operation("onPriceChange", &ZQVUserPresentList::onPriceChange)
                             .operation("onBuyTouch", &ZQVUserPresentList::onBuyTouch)
                             .operation("onCancelTouch", &ZQVUserPresentList::onCancelTouch);
static const auto combined = engine::Class<ZQVUserGiftPresent>("ZQVUserGiftPresent")
                                 .base<ZQVUserPresentList>()
                                 .field("presentsTab", &ZQVUserGiftPresent::presentsTab)
                                 .field("giftsTab", &ZQVUserGiftPresent::giftsTab)
                                 .field("shopTab", &ZQVUserGiftPresent::shopTab)
                                 .field("presentsSelection", &ZQVUserGiftPresent::presentsSelection)
                                 .field("giftsSelection", &ZQVUserGiftPresent::giftsSelection)
                                 .field("shopSelection", &ZQVUserGiftPresent::shopSelection)
                                 .field("m_received", &ZQVUserGiftPresent::m_received)
                                 .field("m_givers", &ZQVUserGiftPresent::m_givers)
                                 .optional("giftStatTitle", &ZQVUserGiftPresent::giftStatTitle)
                                 .optional("giftStatFrom", &ZQVUserGiftPresent::giftStatFrom)
                                 .field("presentTimes", &ZQVUserGiftPresent::presentTimes)
                                 .operation("onPeriodChange", &ZQVUserGiftPresent::onPeriodChange)
                                 .operation("presentsTabPress", &ZQVUserGiftPresent::presentsTabPress)
                                 .operation("giftsTabPress", &ZQVUserGiftPresent::giftsTabPress)
                                 .operation("shopTabPress", &ZQVUserGiftPresent::shopTabPress);

// m_unit is in seconds. Seven units of 86400 give "7"; three of 43200 give "1", as the division
// drops the half day. The 64-bit count keeps the product from overflowing.
static std::string days(const ZQMGift& gift, std::int64_t units) {
    return std::to_string(units * gift.m_unit / (24 * 60 * 60));
}

void ZQVPresentCell::setItem(engine::Value item) {
    // Taken out before item is moved on to the base class.
    auto gift = item.share<ZQMGift>();
    ZQVScrollCell::setItem(std::move(item));
    // The same gift again keeps what the cell already shows instead of going back to the loader.
    if (gift == m_gift) return;
    // Otherwise a late answer for the old gift would reveal the form while the new gift's details
    // are still missing.
    if (m_gift) eventUnsign(m_gift->eventInfoName(), &ZQVPresentCell::onDataUpdate);
    m_gift = std::move(gift);
    showForm(false);
    if (!m_gift) return;
    eventSign(m_gift->eventInfoName(), &ZQVPresentCell::onDataUpdate);
    ZQApplication::app()->storage()->giftInfo(m_gift->m_id());
}

void ZQVPresentCell::onDataUpdate(ZQEvent& e) {
    // Leaves the loader and the signature in place, so a later answer can still fill the cell.
    if (e.isError()) return PlayerPage::reportRefusal(*this);
    eventUnsign(m_gift->eventInfoName(), &ZQVPresentCell::onDataUpdate);
    showForm(true);
    icon->show(m_gift.get());
    nameLabel->setText(m_gift->m_name);
    // Prices are kept in hundredths. A unit price of 150 for 3 units makes 450 and shows 4;
    // dividing first would lose the half and show 3.
    giftPrice->setText(ZQCommon::moneyFormatted(std::int64_t{m_gift->m_unitPrice} * m_gift->m_unitDef / 100));
    giftPeriod->setText(localizable("gifts.period_days") + " " + days(*m_gift, m_gift->m_unitDef));
}

// The loader and the details take turns. onTouch() reads the name label's state to learn whether
// the details have come.
void ZQVPresentCell::showForm(bool known) {
    for (const engine::Component* part :
         std::initializer_list<const engine::Component*>{icon, nameLabel, giftPrice, giftPeriod})
        part->object().setActive(known);
    loader->object().setActive(!known);
}

void ZQVPresentCell::onTouch() {
    auto* shop = dynamic_cast<ZQVUserPresentList*>(m_list.get());
    // The form needs the gift's price and its shortest and longest time, so a press does nothing
    // until they are known.
    if (shop && nameLabel->object().active()) shop->setGiftToBuy(m_gift);
}

void ZQVUserPresentList::setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) {
    m_user = std::move(user);
    userView->setUser(m_user, false);
    showForm(false);
    doneLabel->setText("");
    // The list on offer is that of the own player, who pays; m_user only receives the gift.
    const auto me = ZQMUser::zqMe();
    eventSign(me->eventPresentList(), &ZQVUserPresentList::onPresentList);
    eventSign(ZQSession::eventBalanceUpdate, &ZQVUserPresentList::onBalance);
    const auto ask = [id = me->m_id()] { ZQApplication::app()->storage()->presentList(id); };
    if (layout) return m_waiting.begin(ask, layout);
    // Rows from an earlier visit stay until the new list replaces them, so the loading text is
    // needed only when there are none.
    if (GiftCellPlace->children().empty()) showLoadingText(doneLabel);
    ask();
}

void ZQVUserPresentList::onPresentList(ZQEvent& e) {
    if (e.isError()) return fail(m_waiting, doneLabel, e.m_error);
    m_waiting.end();
    if (GiftCellPlace->children().empty()) doneLabel->setText("");  // else it may tell which gift was bought
    while (!GiftCellPlace->children().empty()) GiftCellPlace->children().back()->destroyNow();
    for (const auto& gift : ZQMUser::zqMe()->m_presentList().value_or(ZQMUser::Presents()))
        if (auto* row = ZQVScrollCellHolder::add(*GiftCellHolderPrefab, GiftCellPrefab.get(), *GiftCellPlace, gift))
            row->setList(this);
}

void ZQVUserPresentList::showForm(bool form) {
    ListView->setActive(!form);
    BuyView->setActive(form);
}

// Words left in the form count only while it is open.
bool ZQVUserPresentList::isWritten() const {
    return BuyView->active() && !presentText->text().empty();
}

// The gift must not be null and its details must have come, which ZQVPresentCell::onTouch() sees
// to.
void ZQVUserPresentList::setGiftToBuy(std::shared_ptr<ZQMGift> gift) {
    m_selectedGift = std::move(gift);
    m_GiftIcon->show(m_selectedGift.get());
    presentNameLabel->setText(m_selectedGift->m_name);
    showForm(true);  // before the times: their buttons know of each other once they have been shown
    offerTimes();
    showPrice();
}

void ZQVUserPresentList::offerTimes() {
    m_presentPeriod.clear();
    std::vector<engine::Dropdown::Option> options;
    int usual = 0;
    // A gift for 3 to 30 units, usually 7, gets the options 3, 4, 5, 6, 7, 14 and 30, with
    // position 4 chosen. If the usual count isn't in this list, the first option is chosen.
    for (const std::int32_t count : {1, 2, 3, 4, 5, 6, 7, 14, 30, 60, 90, 120, 182, 365}) {
        if (count < m_selectedGift->m_unitMin || count > m_selectedGift->m_unitMax) continue;
        if (count == m_selectedGift->m_unitDef) usual = static_cast<int>(options.size());
        // Filled in step with options, since units() uses the position in the drop-down as an
        // index here.
        m_presentPeriod.push_back(count);
        options.push_back({localizable("gifts.days") + days(*m_selectedGift, count), {}});
    }
    presentPeriodDropdown->setOptions(std::move(options));
    presentPeriodDropdown->setValue(usual);
    presentPeriodDropdown->showValue();
}

std::int32_t ZQVUserPresentList::units() const {
    // A negative position turns into a huge number and fails the check below like any other bad
    // one. The result is then 0, which showPrice() treats as not for sale.
    const auto chosen = static_cast<std::size_t>(presentPeriodDropdown->value());
    return chosen < m_presentPeriod.size() ? m_presentPeriod[chosen] : 0;
}

// In hundredths, like m_unitPrice; widened before the multiplication so that a dear gift for a
// long time doesn't overflow.
std::int64_t ZQVUserPresentList::price(std::int32_t units) const {
    return std::int64_t{m_selectedGift->m_unitPrice} * units;
}

/// Shows the price. What is written here is what is bought.
void ZQVUserPresentList::showPrice() {
    if (!m_selectedGift) return;
    const std::int32_t count = units();
    // The lower limit is at least 1, so that the 0 from units() is never for sale, even if the
    // gift's own minimum is 0.
    const bool sold = count >= std::max(m_selectedGift->m_unitMin, 1) && count <= m_selectedGift->m_unitMax;
    presentPriceLabel->setText(sold ? std::to_string(price(count) / 100) : "-");
    // Compared in hundredths, not in the rounded number on the label: 7 units at 250 show 17, but
    // the balance must reach 1750.
    const bool rich = ZQApplication::app()->session()->balance() >= price(count);
    buyButton->setInteractable(sold && rich);
    // The text about too little money appears only for a time that is on sale. Otherwise the
    // button is disabled with its usual text.
    engine::setText(buyButton->object().find<engine::Text>(),
                    localizable(sold && !rich ? "gifts.buy_poor" : "gifts.buy"));
}

void ZQVUserPresentList::onBuyTouch() {
    if (!m_selectedGift || m_buying.isWait()) return;
    const auto data = zqData("data");
    data->attrAdd("gift.gift", m_selectedGift->m_id());
    // The period is sent in seconds: 7 units of 86400 make 604800.
    data->attrAdd("gift.period", std::int64_t{units()} * m_selectedGift->m_unit);
    data->attrAdd("gift.user_from", ZQMUser::zqMe()->m_id());
    data->attrAdd("gift.user_to", m_user->m_id());
    data->attrAdd("gift.info", ZQCommon::urlEncode(presentText->text()));
    // Loads the friend's gifts again at the next look, even if this page is closed before the answer.
    m_user->m_update[ZQMUser::dataGiftList] = 0;
    m_user->giftExpire();
    // Only the first function sends the purchase. The second merely looks whether it went through,
    // since sending again could buy the gift twice.
    m_buying.beginOnce(
        [=, this] {
            ZQApplication::app()->session()->sendProxy("/user/gift/buy", data, this, &ZQVUserPresentList::onGift, true);
        },
        [this] { findOut(); });
}

/// The answer was lost. If the gift was bought, it stands in the list.
void ZQVUserPresentList::findOut() {
    showError("gifts.perhaps");
    // onBuyTouch() has already marked the list as out of date.
    m_user->queryGifts();
}

void ZQVUserPresentList::onGift(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    // The call can fail, carry no request, or carry one that was refused. In all three cases the
    // form stays open with its text, so the player can try again.
    if (e.isError() || !request || request->isError()) return m_buying.fail("gifts.refused");
    m_buying.end();
    ZQApplication::app()->session()->balance(true);  // tables show a balance only when it is asked for
    const auto gift = request->msg() ? request->msg()->node("gift") : nullptr;
    // Puts the new gift into the friend's list directly. An answer without the gift is still a
    // success.
    if (gift) m_user->giftAdd(ZQMUserGift::giftFromData(gift), 0, false);
    m_user->giftExpire();
    m_user->queryGiftStat();
    m_user->queryShort();
    // The next gift starts without this one's words, and isWritten() no longer reports unsent
    // text.
    presentText->setText("");
    doneLabel->setText(localizable("gifts.done") + m_selectedGift->m_name);
    // A further press on "Buy" isn't meant for the gift that lies there now.
    engine::input().blockPresses(buyButton->transform().bounds());
    // Comes after the presses are blocked, since the block uses the place of a button that belongs
    // to this form.
    showForm(false);
}

void ZQVUserGiftPresent::onAwake() {
    ZQVUserPresentList::onAwake();
    engine::setText(giftStatTitle, localizable("gifts.titleGift"));
    engine::setText(giftStatFrom, localizable("gifts.titleFrom"));
}

void ZQVUserGiftPresent::setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) {
    // The base class alone gets the layout, so only the shop's request is tied to it; the received
    // gifts load without one.
    ZQVUserPresentList::setUser(user, layout);
    m_received->setUser(user, nullptr);
    m_givers->setUser(user);
    showTab(presentsTab, presentsSelection);
}

void ZQVUserGiftPresent::pressTab(const engine::Object* page, const engine::Object* mark) {
    // Only a press asks again. setUser() goes straight to showTab(), as it has just started the
    // requests itself.
    askAgain(m_user);
    showTab(page, mark);
}

// The buttons and their times are fixed in the template; only their texts depend on the gift. At a
// unit price of 500, the button for 7 shows 5 * 7 = 35. A time outside the gift's limits keeps its
// button, but showPrice() then writes "-" and disables buying.
void ZQVUserGiftPresent::offerTimes() {
    for (int i = 0; i < presentTimes->getSelectableCount(); ++i) {
        auto* time = presentTimes->getSelectable(i);
        const std::int64_t chips = m_selectedGift->m_unitPrice / 100;
        time->text(localizable("gifts.buy_" + time->m_value) + "\n" +
                   ZQCommon::moneyFormattedPokerShort(ZQCommon::stringToLong(time->m_value) * chips));
        // If no button matches the usual time, the earlier selection stays.
        if (time->m_value == std::to_string(m_selectedGift->m_unitDef)) presentTimes->setSelected(i);
    }
}

// Reads the time from the button's value, not its position, so m_presentPeriod isn't needed here.
std::int32_t ZQVUserGiftPresent::units() const {
    return ZQCommon::stringToInt(presentTimes->selectedValue());
}

// The page and its mark must belong to the same tab: each is shown alone among its three, and
// nothing here checks that they match.
void ZQVUserGiftPresent::showTab(const engine::Object* page, const engine::Object* mark) {
    showOnly(page, {presentsTab, giftsTab, shopTab});
    showOnly(mark, {presentsSelection, giftsSelection, shopSelection});
}
