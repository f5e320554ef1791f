/*
 * Fills the bank's cells from offers and passes a press on to onCellPressDelegate. Each setModel()
 * calls its base first, down to ZQVBankCell, which keeps the offer in m_model for the helpers that
 * read it. External and exchange cells put a question through ask() before the offer goes to the
 * delegate. Cells with a wait build on CountdownCell, which calls showState() at once, on its
 * tick, and on the balance and purchase events. Offer amounts and the balance are in hundredths of
 * a chip and are divided by 100 for showing, while status points and exchange prices are whole
 * chips.
 */
#include "bank/ZQVBankCell.h"

#include <cmath>

#include "app/ZQApplication.h"
#include "bank/ZQBank.h"
#include "core/FilledDigits.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Utf8.h"
#include "services/ZQVSpriteStorage.h"
#include "session/ZQSession.h"
#include "ui/Notice.h"
#include "ui/ZQVModalManager.h"

using engine::setActive;
using engine::setText;

static const auto cell = engine::Class<ZQVBankCell>("ZQVBankCell")
                             .base<ZQVObject>()
                             .optional("m_name", &ZQVBankCell::m_name)
                             .optional("m_amount", &ZQVBankCell::m_amount)
                             .optional("m_prefix", &ZQVBankCell::m_prefix)
                             .optional("m_bonus", &ZQVBankCell::m_bonus)
                             .optional("m_wait", &ZQVBankCell::m_wait)
                             .field("m_usesIconForPts", &ZQVBankCell::m_usesIconForPts)
                             .operation("onPress", &ZQVBankCell::onPress);
static const auto buy = engine::Class<ZQVBankBuyCell>("ZQVBankBuyCell")
                            .base<ZQVBankCell>()
                            .optional("m_low", &ZQVBankBuyCell::m_low)
                            .optional("m_med", &ZQVBankBuyCell::m_med)
                            .optional("m_hi", &ZQVBankBuyCell::m_hi)
                            .optional("m_profitImg", &ZQVBankBuyCell::m_profitImg)
                            .inSomeTemplate("m_progressImg", &ZQVBankBuyCell::m_progressImg)
                            .inSomeTemplate("m_progressSticker", &ZQVBankBuyCell::m_progressSticker)
                            .inSomeTemplate("m_progressSticker2", &ZQVBankBuyCell::m_progressSticker2)
                            .optional("m_price", &ZQVBankBuyCell::m_price)
                            .optional("m_currency", &ZQVBankBuyCell::m_currency)
                            .optional("m_profit", &ZQVBankBuyCell::m_profit)
                            .inSomeTemplate("m_progress", &ZQVBankBuyCell::m_progress);
static const auto external = engine::Class<ZQVBankExternalCell>("ZQVBankExternalCell").base<ZQVBankBuyCell>();
static const auto more = engine::Class<ZQVBankBonusCell>("ZQVBankBonusCell")
                             .base<ZQVBankCell>()
                             .optional("m_price", &ZQVBankBonusCell::m_price)
                             .optional("m_currency", &ZQVBankBonusCell::m_currency)
                             .optional("m_expire", &ZQVBankBonusCell::m_expire)
                             .optional("m_bonusLabel", &ZQVBankBonusCell::m_bonusLabel)
                             .optional("m_bonusTitle", &ZQVBankBonusCell::m_bonusTitle);
static const auto action = engine::Class<ZQVBankActionCell>("ZQVBankActionCell").base<ZQVBankBonusCell>();
static const auto status = engine::Class<ZQVBankStatusCell>("ZQVBankStatusCell")
                               .base<ZQVBankCell>()
                               .optional("m_hi", &ZQVBankStatusCell::m_hi)
                               .inSomeTemplate("m_buy", &ZQVBankStatusCell::m_buy)
                               .optional("m_price", &ZQVBankStatusCell::m_price)
                               .optional("m_currency", &ZQVBankStatusCell::m_currency)
                               .optional("m_period", &ZQVBankStatusCell::m_period)
                               .inSomeTemplate("m_left", &ZQVBankStatusCell::m_left)
                               .inSomeTemplate("m_leftImg", &ZQVBankStatusCell::m_leftImg);
static const auto externalStatus =
    engine::Class<ZQVBankExternalStatusCell>("ZQVBankExternalStatusCell").base<ZQVBankStatusCell>();
static const auto exchange = engine::Class<ZQVBankExchangeCell>("ZQVBankExchangeCell")
                                 .base<ZQVBankStatusCell>()
                                 .operation("onDesc", &ZQVBankExchangeCell::onDesc);
static const auto free_ = engine::Class<ZQVBankFreeCell>("ZQVBankFreeCell")
                              .base<ZQVBankCell>()
                              .optional("m_amountIcon", &ZQVBankFreeCell::m_amountIcon)
                              .optional("m_bonus1", &ZQVBankFreeCell::m_bonus1)
                              .optional("m_wait1", &ZQVBankFreeCell::m_wait1)
                              .optional("m_expire", &ZQVBankFreeCell::m_expire)
                              .optional("m_expirePrefix", &ZQVBankFreeCell::m_expirePrefix)
                              .optional("m_free", &ZQVBankFreeCell::m_free);
// The base named here is ZQVBankCell, because CountdownCell and TrackCell have no declaration of
// their own. The parts that TrackCell::setModel fills are therefore listed by this cell and by
// ZQVBankProgressCell.
static const auto daily = engine::Class<ZQVBankFreeDailyCell>("ZQVBankFreeDailyCell")
                              .base<ZQVBankCell>()
                              .optional("m_amountIcon", &ZQVBankFreeDailyCell::m_amountIcon)
                              .field("m_progressBacks", &ZQVBankFreeDailyCell::m_progressBacks)
                              .field("m_progressTexts", &ZQVBankFreeDailyCell::m_progressTexts)
                              .field("m_progressSteps", &ZQVBankFreeDailyCell::m_progressSteps)
                              .field("m_progressCurrents", &ZQVBankFreeDailyCell::m_progressCurrents);
// m_progressCurrents is not listed for this cell, so its track is drawn from backs, steps and
// texts.
static const auto progress = engine::Class<ZQVBankProgressCell>("ZQVBankProgressCell")
                                 .base<ZQVBankCell>()
                                 .field("m_progressBacks", &ZQVBankProgressCell::m_progressBacks)
                                 .field("m_progressTexts", &ZQVBankProgressCell::m_progressTexts)
                                 .field("m_progressSteps", &ZQVBankProgressCell::m_progressSteps)
                                 .operation("onDesc", &ZQVBankProgressCell::onDesc);
static const auto bonus = engine::Class<ZQVBankFreeBonusCell>("ZQVBankFreeBonusCell")
                              .base<ZQVBankCell>()
                              .optional("m_free", &ZQVBankFreeBonusCell::m_free)
                              .optional("m_amountIcon", &ZQVBankFreeBonusCell::m_amountIcon);
static const auto video = engine::Class<ZQVBankFreeVideoCell>("ZQVBankFreeVideoCell").base<ZQVBankFreeBonusCell>();
static const auto rate = engine::Class<ZQVBankRateCell>("ZQVBankRateCell").base<ZQVBankFreeBonusCell>();
static const auto wall = engine::Class<ZQVBankWallCell>("ZQVBankWallCell")
                             .base<ZQVBankRateCell>()
                             .optional("m_amountImg", &ZQVBankWallCell::m_amountImg);

// Whole prices lose their decimals: 5 gives "5", while 4.99 gives "4.99" and 4.5 gives "4.50".
static std::string moneyText(double price) {
    return price == std::floor(price) ? fmt::format("{:.0f}", price) : fmt::format("{:.2f}", price);
}

/// The number with spaces between its thousands.
static std::string wholeText(std::int64_t number) {
    // The pattern grows with the number, so that short numbers get no room for groups they don't
    // have: 950 takes "##0", 1 234 takes "### ##0" and 1 000 000 takes the longest.
    return filledDigits(number, number > 999'999 ? "## ### ##0" : number > 999 ? "### ##0" : "##0");
}

void ZQVBankCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    // Must be set before a derived setModel() goes on, since chips() is the only text helper that
    // doesn't need m_model; price(), deal(), left() and showState() all read it.
    m_model = offer;
    setText(m_name, offer->m_title);
}

void ZQVBankCell::onPress() {
    if (onCellPressDelegate) onCellPressDelegate(m_model);
}

// Puts a question and hands the offer to the delegate on yes. It calls the delegate directly and
// not onPress(), which the external cells override to ask, so a yes would only bring up the same
// question again. When the modal can't be shown, nothing is bought.
void ZQVBankCell::ask(const std::string& title, const std::string& yes, const std::string& text) {
    auto* question = ZQVModalManager::manager()->modalShow<ZQVModalYesNo>();
    if (!question) return;
    question->setLabes(title, yes, localizable("bank.bankNo", "No"), text);
    // The shelf may have new cells by the time of the answer.
    question->onYesPressDelegate = [press = onCellPressDelegate, offer = m_model] {
        if (press) press(offer);
    };
}

std::string ZQVBankCell::deal(const std::string& brings, const std::string& price) const {
    return fmt::format("{}: {}\n{}", m_model->m_title, brings, price);
}

std::string ZQVBankCell::chips(std::int64_t hundredths, std::string_view pattern) const {
    // The division drops the hundredths: 12 345 is shown as 123. The word for chips is left out
    // where the template has an icon for it.
    return filledDigits(hundredths / 100, pattern) + (m_usesIconForPts ? "" : localizable("bank.bankPoints"));
}

void ZQVBankCell::showAvailable() {
    setActive(m_bonus, m_model->m_available);
    setActive(m_wait, !m_model->m_available);
}

void ZQVBankBuyCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankCell::setModel(offer);
    // The limit is in hundredths: 99 999 999 is just under a million chips, so the wide pattern
    // starts at 1 000 000 chips, where a seventh digit appears. Amount and profit choose their
    // patterns separately.
    const auto pattern = [&](std::int64_t amount) { return amount > 99'999'999 ? "## ### ##0" : smallPattern(); };
    setText(m_price, moneyText(offer->m_price));
    setText(m_currency, offer->m_currency);
    setText(m_amount, chips(offer->m_amount, pattern(offer->m_amount)));
    setText(m_profit, "+ " + filledDigits(offer->m_profit / 100, pattern(offer->m_profit)));
    setActive(m_profit, offer->m_profit > 0);
    setActive(m_profitImg, offer->m_profit > 0);

    const ZQMBuy* track = offer->m_progressModel.get();
    // Steps are numbered from 1 and m_current counts those done, so the label wanted is that of
    // m_current + 1. With the last step done there is no such entry and the progress part stays
    // hidden. This check also protects progressText(), which may read m_progressModel and the step
    // without looking.
    const bool counts = offer->m_amountBonus > 0 && track && track->m_steps.contains(track->m_current + 1);
    setActive(m_progress, counts);
    setActive(m_progressImg, counts);
    if (counts) {
        const std::string label = progressText();
        setText(m_progress, label);
        // Has to come after the profit was switched on above, because it takes the place back for
        // a long label.
        if (takesProfitsPlace(label)) {
            setActive(m_profit, false);
            setActive(m_profitImg, false);
        }
    }
    // The two stickers are alternatives: the track's theme picks one, and neither shows while the
    // offer's m_progress is 0. An offer without a track gets the first.
    const bool pill = track && track->m_theme == "pill";
    setActive(m_progressSticker, offer->m_progress > 0 && !pill);
    setActive(m_progressSticker2, offer->m_progress > 0 && pill);

    // Exactly one of the three pictures is shown. In chips, up to 10 000 is low, from 100 000 is
    // high, and what lies between is medium.
    setActive(m_low, offer->m_amount <= 1'000'000);
    setActive(m_med, offer->m_amount > 1'000'000 && offer->m_amount < 10'000'000);
    setActive(m_hi, offer->m_amount >= 10'000'000);
}

bool ZQVBankBuyCell::takesProfitsPlace(const std::string& label) const {
    // Counts characters and not bytes, since one sign outside ASCII takes several bytes in UTF-8
    // and would look like a long label. A single character leaves the profit visible, "+5" hides
    // it.
    return engine::toCharacters(label).size() > 1;
}

void ZQVBankExternalCell::onPress() {
    // Amount and profit are added before the division, so that their hundredths aren't lost one by
    // one: 150 and 50 make 2 chips, while dividing each first would make 1. The cell itself shows
    // the two apart.
    ask(localizable("bank.modalBuyTitle"), localizable("bank.buy"),
        deal(wholeText((m_model->m_amount + m_model->m_profit) / 100) + localizable("bank.bankPoints"),
             moneyText(m_model->m_price) + " " + m_model->m_currency));
}

std::string ZQVBankExternalCell::progressText() const {
    const ZQMBuy& track = *m_model->m_progressModel;
    // at() throws when the step is missing, so this may be called only after setModel() has found
    // the entry.
    return track.m_steps.at(track.m_current + 1);
}

void ZQVBankBonusCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankCell::setModel(offer);
    setText(m_price, fmt::format("{:.2f}", offer->m_price));
    setText(m_currency, offer->m_currency);
    // gift() gives the name of the attribute that holds the bonus. Without that attribute just the
    // plus sign remains. The offer must have its m_info here, as it is read unchecked.
    setText(m_bonusLabel, "+" + offer->m_info->attr(gift()).value_or(""));
    setText(m_bonusTitle, localizable("bank.bankFree"));
    setText(m_prefix, "");
    setText(m_expire, "");
    setActive(m_wait, false);
    setText(m_amount, chips(offer->m_amount, offer->m_amount > 99'999'999 ? "## ### ##0" : "### ##0"));
}

void ZQVBankStatusCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankCell::setModel(offer);
    if (m_buy) m_buy->setInteractable(offer->m_available);
    // price() is asked instead of the field, because the exchange cell shows its price in chips
    // and not in money.
    setText(m_price, price());
    setText(m_currency, offer->m_currency);
    for (engine::Text* part : {m_price.get(), m_currency.get()})
        if (part) part->setAlpha(offer->m_available ? 1 : 0.5f);
    setText(m_period, std::to_string(offer->m_amountStatusPeriod) + localizable("bank.bankDays"));
    // Status points are whole chips already, so they go to wholeText() undivided, unlike the
    // amounts of other offers.
    setText(m_amount, wholeText(offer->m_amountStatusPoints) +
                          localizable(m_usesIconForPts ? "bank.bankPerDay" : "bank.bankPointsPerDay"));
    const std::int64_t days = offer->m_info->attrLong("days_left");
    setText(m_left, localizable("bank.bankDaysLeft") + std::to_string(days));
    setActive(m_leftImg, days > 0);
    // The sprite's name is put together from picture() and the status in m_amountStatus, so a new
    // status needs a sprite of that name in "bankStatuses".
    if (m_hi)
        m_hi->setSprite(
            ZQ::Modules::Prefab::ZQVSpriteStorage::getSprite("bankStatuses", picture() + offer->m_amountStatus));
}

std::string ZQVBankStatusCell::price() const {
    return moneyText(m_model->m_price);
}

// Describes the status for the question in ask(): its length in days, then its chips per day. The
// words are always used here, even if the cell itself shows an icon.
std::string ZQVBankStatusCell::brings() const {
    return fmt::format("{}{}, {}{}", m_model->m_amountStatusPeriod, localizable("bank.bankDays"),
                       wholeText(m_model->m_amountStatusPoints), localizable("bank.bankPointsPerDay"));
}

void ZQVBankExternalStatusCell::onPress() {
    ask(localizable("bank.modalBuyTitle"), localizable("bank.buy"),
        deal(brings(), price() + " " + m_model->m_currency));
}

std::string ZQVBankExchangeCell::price() const {
    return ZQCommon::moneyFormattedPokerShort(ZQCommon::toLong(m_model->m_price));
}

void ZQVBankExchangeCell::onDesc() {
    // The price is in whole chips and the balance in hundredths, hence the factor: a status for
    // 500 chips needs a balance of at least 50 000. A player with too little gets a notice and is
    // never asked.
    const std::int64_t chips = ZQCommon::toLong(m_model->m_price);
    if (ZQApplication::app()->session()->balance() < chips * 100)
        return void(showNotice("bank.modalExchangeTitle", "bank.bankLowBalance"));
    ask(localizable("bank.modalExchangeTitle"), localizable("bank.bankYes", "Yes"),
        localizable("bank.bankExchange") + "\n" + deal(brings(), wholeText(chips) + localizable("bank.bankPoints")));
}

void CountdownCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankCell::setModel(offer);
    // The tick runs only while there is something to count down. The two events below are signed
    // in either case, because balance and purchases can change the state of a cell that doesn't
    // wait.
    if (left() > 0) {
        const std::string tick = uniqueEvent("left");
        eventSign(tick, &CountdownCell::onTimer);
        eventSchedule(tick, 0, 1000, 1000);
    }
    eventSign(ZQSession::eventBalanceUpdate, &CountdownCell::onTimer);
    eventSign(ZQBank::eventBought, &CountdownCell::onTimer);
    // Comes last, when m_model is set, since showState() of the derived cell reads it. The derived
    // setModel() goes on only after this first drawing.
    showState();
}

// Serves the tick and both events alike. The state is drawn before the tick is stopped, so the
// cell shows its final state at zero. An event may also come here when no tick was ever scheduled.
void CountdownCell::onTimer(ZQEvent&) {
    showState();
    if (left() == 0) eventUnschedule(uniqueEvent("left"));
}

std::int64_t CountdownCell::left() const {
    // Milliseconds are rounded up to seconds, so zero is reached only when the time has really
    // come: 1 ms left gives 1, 1001 ms give 2, and 0 gives 0. A moment in the past, or an m_due of
    // 0, gives 0 as well.
    return std::max<std::int64_t>(0, (m_model->m_due - ZQCommon::now() + 999) / 1000);
}

std::string CountdownCell::leftText() const {
    const std::int64_t seconds = left();
    // Hours are not wrapped into days: 3 725 seconds give "01:02:05" and 90 000 give "25:00:00".
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

void ZQVBankFreeCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    CountdownCell::setModel(offer);
    // Below 10 000 chips the amount has at most four digits and is written without a space.
    setText(m_amount, chips(offer->m_amount, offer->m_amount < 1'000'000 ? "###0" : "## ### ##0"));
    setText(m_free, localizable("bank.bankFree"));
}

void ZQVBankFreeCell::showState() {
    const std::int64_t limit = m_model->m_info->attrLong("min_balance");
    // The reasons against taking it have an order: too high a balance, then taken, then waiting. A
    // taken offer never counts as waiting, as its m_due is not yet that of the next one. A balance
    // equal to the limit is already too high.
    const bool rich = ZQApplication::app()->session()->balance() >= limit, taken = m_model->m_isTaken,
               waits = !taken && left() > 0;
    // Written into the shared offer and not only into the cell, so whoever holds the offer sees
    // the new state too. It is worked out anew on each call, and a balance that falls below the
    // limit can make the offer available again.
    m_model->m_available = !rich && !taken && !waits;
    const std::string state = localizable(rich    ? "bank.bankHighBalance"
                                          : taken ? "bank.taken"
                                          : waits ? "bank.bankTimeLeft"
                                                  : "bank.bankReady");
    // The limit is in hundredths, so 50 000 becomes "500" here and "500.00" in m_expire. Taken and
    // ready offers have nothing to add, and m_expirePrefix then holds the state alone.
    const std::string until = rich ? std::to_string(limit / 100) : waits ? leftText() : "";
    setText(m_prefix, state);
    setText(m_expire, rich ? until + ".00" : until);
    setText(m_expirePrefix, until.empty() ? state : state + " " + until);
    setActive(m_amountIcon, m_model->m_available);
    // Two pairs of parts share the template: a product id with "day" in it uses m_bonus and
    // m_wait, other ids use m_bonus1 and m_wait1. Of the four exactly one is shown, and the unused
    // pair has to be switched off each time.
    const bool day = m_model->m_productId.find("day") != std::string::npos;
    setActive(m_bonus, day && m_model->m_available);
    setActive(m_wait, day && !m_model->m_available);
    setActive(m_bonus1, !day && m_model->m_available);
    setActive(m_wait1, !day && !m_model->m_available);
}

void TrackCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    CountdownCell::setModel(offer);
    // Walks the slots of one kind and skips the empty ones, so a template may leave gaps without
    // shifting the numbers of the rest.
    const auto each = [&](const auto& parts, auto show) {
        for (std::int32_t i = 0; i < static_cast<std::int32_t>(parts.size()); ++i)
            if (parts[static_cast<std::size_t>(i)]) show(*parts[static_cast<std::size_t>(i)], i);
    };
    const std::int32_t current = offer->m_current, total = offer->m_total;
    // Slots count from 0, and those from total on stay dark. With current 2 and total 5, slots 0
    // and 1 show as done, slot 2 carries the mark, and slots 2 to 4 keep their backs.
    each(m_progressBacks, [&](auto& back, int i) { back.object().setActive(i >= current && i < total); });
    each(m_progressSteps, [&](auto& step, int i) { step.object().setActive(i < current && i < total); });
    each(m_progressCurrents, [&](auto& mark, int i) { mark.object().setActive(i == current && i < total); });
    each(m_progressTexts, [&](auto& text, int i) {
        // Labels are keyed from 1, so slot 0 takes the label of step 1. A slot without a label is
        // cleared, which removes the text of an earlier offer.
        const auto label = offer->m_steps.find(i + 1);
        text.setText(i < total && label != offer->m_steps.end() ? label->second : "");
    });
}

void ZQVBankFreeDailyCell::showState() {
    // A taken offer shows no countdown, even if m_due has passed. The result goes into the offer
    // first, because the prefix and showAvailable() below read it from there.
    m_model->m_available = !m_model->m_isTaken && left() == 0;
    setText(m_amount, chips(m_model->m_amount, "## ### ##0"));
    setText(m_prefix, m_model->m_isTaken     ? localizable("bank.taken")
                      : m_model->m_available ? localizable("bank.bankReady")
                                             : localizable("bank.bankTimeLeft") + " " + leftText());
    setActive(m_amountIcon, m_model->m_available);
    showAvailable();
}

void ZQVBankProgressCell::showState() {
    // Full days are cut off and the day begun is added when shown: 90 000 seconds give days 1 and
    // the text says 2. Under one day a text without a number is used.
    const std::int32_t days = m_model->m_lifetime / 86400;
    // Picks the word form that goes with the number shown, which is one higher than days: 2 to 4
    // and 22 to 24 take one form, the others the second.
    const bool few = (days >= 1 && days <= 3) || (days >= 21 && days <= 23);
    setText(m_amount, localizable("bank.bankActionLeft") +
                          (days == 0 ? localizable("bank.bankActionLeft1")
                                     : std::to_string(days + 1) +
                                           localizable(few ? "bank.bankActionLeft2" : "bank.bankActionLeft3")));
}

// Only tells about the offer: no delegate is set, so either button just answers the notice and the
// offer isn't passed on.
void ZQVBankProgressCell::onDesc() {
    if (auto* notice = ZQVModalManager::manager()->modalShow<ZQVModalYesNo>())
        notice->setLabes(m_model->m_title, "OK", "OK", m_model->m_description);
}

void ZQVBankFreeBonusCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankCell::setModel(offer);
    setText(m_amount, chips(offer->m_amount, "0"));
    setText(m_free, localizable("bank.bankFree"));
    // state() gives the key of a text and not the text itself.
    setText(m_prefix, localizable(state()));
    setActive(m_amount, offer->m_amount > 0);
    setActive(m_amountIcon, offer->m_amount > 0);
    showAvailable();
}

// Goes by the amount and not by m_available: the calls after the base overwrite what its
// showAvailable() has set. An offer without chips therefore shows m_wait.
void ZQVBankRateCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankFreeBonusCell::setModel(offer);
    setText(m_amount, chips(offer->m_amount, offer->m_amount < 1'000'000 ? "# ##0" : "## ### ##0"));
    setActive(m_bonus, offer->m_amount > 0);
    setActive(m_wait, offer->m_amount == 0);
}

void ZQVBankWallCell::setModel(const std::shared_ptr<ZQMBuy>& offer) {
    ZQVBankRateCell::setModel(offer);
    setActive(m_amountImg, offer->m_amount > 0);
    // Called once more on purpose of order: ZQVBankRateCell has just set m_bonus and m_wait by the
    // amount, and this cell needs them by availability again.
    showAvailable();
}
