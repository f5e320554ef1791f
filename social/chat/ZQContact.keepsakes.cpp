// Awards and gifts that come to the own player, and requests to the promotion script, which keeps count of them.
#include "social/chat/ZQContact.h"
#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMAward.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserStat.h"
#include "services/ZQHttpData.h"
#include "session/ZQSession.h"
#include "social/chat/ChatLine.h"
#include "social/chat/ZQContactMessage.h"
#include "ui/ISounds.h"

namespace ZQ::Modules::Chat {

using Models::ZQMUserStat;

// Takes in awards and gifts for the own player, claims awards for wins and levels, and tells the
// promotion script which ones were seen. A push that carries just an id has its record queried
// first, while whole records go straight to userAward() or userGift(); both paths end in
// keepsake(), which builds and raises the message. m_awards and m_gifts remember ids that are
// dealt with, so that nothing is claimed or announced twice from the script's lists.
// m_receiveAward and m_receiveGift hold what is still unseen, and lose an entry when the script's
// answer to an approval comes back.
static constexpr const char *awardIds = "notify.award.ids", *giftIds = "notify.gift.ids";

// False for a stranger too, because user() finds nobody then: what strangers give gets through.
bool ZQContact::isIgnored(std::int32_t uid) const {
    const auto known = user(uid);
    return known && known->m_ignore();
}

// First of two steps: contact.message holds the record's id here, not a text. The handler is
// signed before queryInfo(), so that the answer can't come before somebody listens. An ignored
// giver is turned away here to save the query; keepsake() checks again, as they may be ignored by
// the time the record arrives.
void ZQContact::onUserAward2(ZQEvent& e) {
    const auto data = pushed(e);
    if (!data || isIgnored(data->attrInt("contact.userFrom"))) return;
    const auto record = ZQMUserAward::zqAward(data->attrInt("contact.message"), m_user);
    eventSign(record->eventInfoName(), &ZQContact::onUserAward3);
    record->queryInfo();
}

// Second step, once per query: it unsigns itself first, so that a later query of the same record
// by other code isn't taken for a new award.
void ZQContact::onUserAward3(ZQEvent& e) {
    eventUnsign(e.m_name, &ZQContact::onUserAward3);
    if (auto* record = e.m_data.as<ZQMUserAward>())
        userAward(std::static_pointer_cast<ZQMUserAward>(record->shared_from_this()));
}

void ZQContact::onUserGift2(ZQEvent& e) {
    const auto data = pushed(e);
    if (!data || isIgnored(data->attrInt("contact.userFrom"))) return;
    const auto record = ZQMUserGift::zqGift(data->attrInt("contact.message"), m_user);
    eventSign(record->eventInfoName(), &ZQContact::onUserGift3);
    record->queryInfo();
}

// The counterpart of onUserAward3() for gifts; it too listens for a single answer.
void ZQContact::onUserGift3(ZQEvent& e) {
    eventUnsign(e.m_name, &ZQContact::onUserGift3);
    if (auto* record = e.m_data.as<ZQMUserGift>())
        userGift(std::static_pointer_cast<ZQMUserGift>(record->shared_from_this()));
}

// The common end of userAward() and userGift(); `member` selects the message's field that takes
// the record. Without a giver or an owner nothing is raised, nor for givers who are ignored or are
// the own player. The giver's id serves as the room, so the message belongs to the talk with them.
template <class Record>
void ZQContact::keepsake(const std::shared_ptr<Record>& record, std::int32_t type,
                         std::shared_ptr<Record> ZQContactMessage::*member) {
    if (!record->m_userFrom() || !record->m_userTo()) return;
    const auto giver = record->m_userFrom()->shared_from_this(), owner = record->m_userTo()->shared_from_this();
    if (giver->m_ignore() || giver->isMe()) return;
    const auto message = ZQContactMessage::message(std::to_string(giver->m_id()), type, "", giver, owner,
                                                   line::withoutLanguage(record->m_info), "");
    (*message).*member = record;
    // The marks are set before raise(), so that whoever handles the event already finds the giver
    // marked and the message new.
    giver->m_notify(true);
    message->m_new = 1;
    received(giver);
    raise(message, 0, true);
}

// A repeat is recognised by m_receiveAward, that is, only while the first one is unseen. An id in
// m_awards doesn't stop an award here; it keeps notifyRequest() from announcing it and
// notifyAddAwards() from claiming it.
void ZQContact::userAward(const std::shared_ptr<ZQMUserAward>& award) {
    if (!isOpen() || !m_online || !award || m_receiveAward.contains(award->m_id())) return;
    m_awards.insert(std::to_string(award->m_id()));
    if (award->m_userTo()) award->m_userTo()->awardAdd(award, 0, false);
    keepsake(award, ZQContactMessage::typeUserAward, &ZQContactMessage::m_award);
}

// The insertion both tests for a repeat and notes the gift. It has to stay last in the condition:
// otherwise a gift that arrives while offline would be noted without being shown, and the script's
// list would skip it later.
void ZQContact::userGift(const std::shared_ptr<ZQMUserGift>& gift) {
    if (!isOpen() || !m_online || !gift || !m_gifts.insert(std::to_string(gift->m_id())).second) return;
    if (gift->m_userTo()) gift->m_userTo()->giftAdd(gift, 0, false);
    keepsake(gift, ZQContactMessage::typeUserGift, &ZQContactMessage::m_gift);
}

// This push holds the whole record, so no query is needed. A record that can't be read may be
// null, which userAward() turns away.
void ZQContact::onUserAward(ZQEvent& e) {
    const auto data = pushed(e);
    if (const auto award = data ? data->node("award") : nullptr) userAward(ZQMUserAward::awardFromData(award));
}

void ZQContact::onUserGift(ZQEvent& e) {
    const auto data = pushed(e);
    if (const auto gift = data ? data->node("gift") : nullptr) userGift(ZQMUserGift::giftFromData(gift));
}

// `path` names the attribute for the ids; null means that the command takes none. With a path and
// no ids, nothing is sent and the result is false, so callers may pass an empty list.
bool ZQContact::postPromotion(const char* command, const char* path, const std::vector<std::string>& ids,
                              void (ZQContact::*answered)(ZQEvent&)) {
    if (!m_online || (path && ids.empty())) return false;
    auto* session = ZQApplication::app()->session();
    const auto data = zqData("data");
    data->attrAdd("notify.cm", command);
    data->attrAdd("notify.key", session->key());
    // The ids {"89", "92"} travel as "89,92". approved() later splits the same attribute of the
    // request again.
    if (path) data->attrAdd(path, ZQCommon::listStringToString(ids, ","));
    return session->httpSend(fmt::format("https://{}/promotion.php", ZQSession::getUrlCgi()), data,
                             zqCallback(this, answered));
}

/// The script's answer, null for a failure.
static ZQDataPtr answerOf(const ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    // Three things must hold for an answer: the request went well, it brought data, and the script
    // itself reports no error.
    const auto answer = http && e.isOk() ? http->responseData() : nullptr;
    return answer && answer->error() == 0 ? answer : nullptr;
}

bool ZQContact::notifyRequest() {
    return postPromotion("list_mobile", nullptr, {}, &ZQContact::onNotifyRequestQuery);
}

void ZQContact::onNotifyRequestQuery(ZQEvent& e) {
    logMsg(fmt::format("contacts: notify error= {}", e.m_error));
    const auto answer = answerOf(e);
    // Announces what came while the client was offline, and was not announced (`told`) before.
    const auto announceMissed = [&](const char* path, auto from, const std::set<std::string>& told, auto announce) {
        const auto list = answer ? answer->node(path) : nullptr;
        if (!list) return;
        // `told` is a reference to m_awards or m_gifts, which userAward() and userGift() extend
        // during this loop. A record that is listed twice is therefore announced once.
        for (const auto& node : list->m_nodes)
            if (const auto record = from(node); record && !told.contains(std::to_string(record->m_id())))
                (this->*announce)(record);
    };
    announceMissed("notify.awards", ZQMUserAward::awardFromData, m_awards, &ZQContact::userAward);
    announceMissed("notify.gifts", ZQMUserGift::giftFromData, m_gifts, &ZQContact::userGift);
    // Set after a failed request as well: only the announcements depend on the answer.
    caughtUp_ = true;
}

// Claims everything that the player's total of wins and their level entitle them to, whenever the
// statistics of some game have changed. Ids from earlier claims are included, as notifyAddAwards()
// filters them.
void ZQContact::onUserStat(ZQEvent&) {
    const auto me = ZQMUser::zqMe();
    std::int64_t wins = 0;
    bool changed = false;
    for (const auto& [game, stat] : me->m_statList()) {
        wins += stat->m_win;
        // The flag is cleared in every game's statistics, also after a change was found; a flag
        // left behind would set off another claim next time.
        changed |= std::exchange(stat->m_change, false);
    }
    if (!changed) return;
    constexpr std::pair<std::int32_t, const char*> steps[] = {{1000, "94"}, {500, "91"}, {100, "93"},
                                                              {50, "90"},   {10, "89"},  {3, "92"}};
    constexpr std::int32_t beforeFirstLevel = 132;
    std::vector<std::string> ids;
    // All steps that were reached count, not just the highest: 120 wins give "93", "90", "89" and
    // "92".
    for (const auto& [least, id] : steps)
        if (wins >= least) ids.emplace_back(id);
    // Level 3 gives the ids 133, 134 and 135.
    for (std::int32_t level = 1; level <= me->m_level(); ++level)
        ids.push_back(std::to_string(beforeFirstLevel + level));
    notifyAddAwards(ids);
}

// Drops ids that are in m_awards. If none is left, postPromotion() sends nothing and returns
// false.
bool ZQContact::notifyAddAwards(const std::vector<std::string>& list) {
    std::vector<std::string> ids;
    std::copy_if(list.begin(), list.end(), std::back_inserter(ids),
                 [this](const std::string& id) { return !m_awards.contains(id); });
    return postPromotion("add_award", awardIds, ids, &ZQContact::onNotifyAddAwardsQuery);
}

void ZQContact::onNotifyAddAwardsQuery(ZQEvent& e) {
    logMsg(fmt::format("add awards error= {}", e.m_error));
    const auto answer = isOpen() ? answerOf(e) : nullptr;
    if (!answer) return;
    // "skip" and "add" both enter m_awards, so their ids aren't claimed again in this list's
    // lifetime; just "add" is celebrated.
    for (const char* what : {"skip", "add", "error"}) {
        const std::string ids = answer->attr(fmt::format("notify.awards.{}", what)).value_or("");
        if (ids.empty()) continue;
        logMsg(fmt::format("awards {}='{}' {}", what, ids, ids.size()));
        if (what == std::string_view("error")) continue;  // to be claimed again
        auto list = ZQCommon::stringToArray(ids, ",");
        // Drops entries that don't give a positive number, since the ids are looked up as numbers
        // below.
        std::erase_if(list, [](const std::string& id) { return ZQCommon::stringToInt(id) <= 0; });
        m_awards.insert(list.begin(), list.end());
        if (what != std::string_view("add")) continue;
        ZQMUser::zqMe()->queryAwards();  // the server sends no push for them
        for (const std::string& id : list) {
            // The server knows of a win while the reels still turn.
            constexpr std::int64_t untilSeen = 5000;
            // Each award needs an event name of its own: onWon() unsigns the name it was called
            // with, so under a shared one the first award would silence the rest.
            const std::string seen = uniqueEvent("won" + id);
            eventSign(seen, &ZQContact::onWon);
            // The own player is sender and receiver here. Such a message can't go through
            // keepsake(), which turns away a giver who is the own player, so onWon() announces it
            // directly.
            const auto medal =
                ZQContactMessage::message("", ZQContactMessage::typeUserAward, "", m_user, m_user, "", "");
            medal->m_award = ZQMUserAward::award();
            medal->m_award->m_award = ZQMAward::zqAward(ZQCommon::stringToInt(id));
            eventSchedule(seen, 1, 0, untilSeen, medal);
        }
    }
}

void ZQContact::onWon(ZQEvent& e) {
    eventUnsign(e.m_name, &ZQContact::onWon);
    if (const auto medal = e.m_data.share<ZQContactMessage>()) announce(medal, &ISounds::playAchievement);
}

// The keys are the records' ids, in ascending order: entries 7 and 12 give {"7", "12"}.
static std::vector<std::string> idsOf(const ZQContact::Messages& waiting) {
    std::vector<std::string> ids;
    for (const auto& [id, message] : waiting) ids.push_back(std::to_string(id));
    return ids;
}

// Erases nothing itself. While offline no request goes out, so the marks stay for a later call.
void ZQContact::receiveAwards() {
    notifyApproveAwards();
}
void ZQContact::receiveGifts() {
    notifyApproveGifts();
}
bool ZQContact::notifyApproveAwards() {
    return notifyApproveAwards(idsOf(m_receiveAward));
}
bool ZQContact::notifyApproveGifts() {
    return notifyApproveGifts(idsOf(m_receiveGift));
}
// Awards and gifts share one command; the attribute that holds the ids tells them apart.
bool ZQContact::notifyApproveAwards(const std::vector<std::string>& list) {
    return postPromotion("add_approve_mobile", awardIds, list, &ZQContact::onNotifyApproveAwards);
}
bool ZQContact::notifyApproveGifts(const std::vector<std::string>& list) {
    return postPromotion("add_approve_mobile", giftIds, list, &ZQContact::onNotifyApproveGifts);
}

/// The gifts or awards that the request named count as seen, also when it failed: else their mark would stay.
void ZQContact::approved(const ZQEvent& e, const char* path, Messages& waiting) {
    auto* http = e.m_data.as<ZQHttpData>();
    const auto request = http ? http->requestData() : nullptr;
    if (!request) return;
    // The ids come from the request, not from m_receiveAward or m_receiveGift as they are now. If
    // "7,12" was sent and 15 arrived meanwhile, 15 stays unseen.
    for (const std::string& id : ZQCommon::stringToArray(request->attr(path).value_or(""), ","))
        waiting.erase(ZQCommon::stringToInt(id));
}

void ZQContact::onNotifyApproveAwards(ZQEvent& e) {
    logMsg(fmt::format("aprove awards error={}", e.m_error));
    approved(e, awardIds, m_receiveAward);
}

void ZQContact::onNotifyApproveGifts(ZQEvent& e) {
    logMsg(fmt::format("aprove gifts error={}", e.m_error));
    approved(e, giftIds, m_receiveGift);
}

}  // namespace ZQ::Modules::Chat
