/*
 * Holds the client's shared models by id or name, and runs the queues of requests that fill them.
 * onCreate() starts the updates and subscribes to the session's events. From then on onUpdate()
 * works through the queues, kind by kind, whenever the session is logged on; requests made earlier
 * simply wait. When a session opens, whatever was sent but not answered goes back into the queues.
 * Lookups never create a model, adding never replaces one, and the functions that create missing
 * models leave that to the model's own class.
 */
#include "models/ZQStorage.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "models/ZQMAward.h"
#include "models/ZQMFindUser.h"
#include "models/ZQMGift.h"
#include "models/ZQMTop.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserPhoto.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Storage {
namespace {

// Returns null for a missing key. It uses find(), because operator[] would add an empty entry for
// each unknown id that somebody looks up.
template <class Model, class Key>
std::shared_ptr<Model> found(const std::unordered_map<Key, std::shared_ptr<Model>>& table, const Key& key) {
    const auto place = table.find(key);
    return place == table.end() ? nullptr : place->second;
}

}  // namespace

ZQStorage::ZQStorage() = default;
ZQStorage::~ZQStorage() = default;

bool ZQStorage::onCreate() {
    logMsg("create...");
    // If the base class fails, start() isn't called at all.
    if (!ZQObjectUpdate::onCreate() || !start(100, 50)) {
        logErr("create failed");
        return false;
    }
    // Subscribed only after everything above has succeeded, so a failed creation leaves no
    // handlers behind.
    eventSign(ZQSession::eventOpen, &ZQStorage::onSessionOpen);
    eventSign(ZQSession::eventBalanceUpdate, &ZQStorage::onBalance);
    logMsg("create ok");
    return true;
}

void ZQStorage::onDestroy() {
    logMsg("destroy...");
    stop();
    // Done before the clearing, since the handlers walk through the queues and models that are
    // emptied below.
    eventUnsignAll();
    users_ = {};
    infos_ = {};
    finds_ = {};
    queueTop_.clear();
    queryTop_.clear();
    // Awards and gifts refer to their recipient through m_userTo(), so the users are cleared after
    // them.
    m_tops.clear();
    m_finds.clear();
    m_photos.clear();
    m_userGifts.clear();
    m_userAwards.clear();
    m_presents.clear();
    m_gifts.clear();
    m_awards.clear();
    m_users.clear();
    ZQObjectUpdate::onDestroy();
    logMsg("destroy ok");
}

bool ZQStorage::onStart() {
    logMsg("start...");
    const bool started = ZQObjectUpdate::onStart();
    logMsg(started ? "start ok" : "start failed");
    return started;
}

void ZQStorage::onStop() {
    logMsg("stop...");
    ZQObjectUpdate::onStop();
    logMsg("stop ok");
}

void ZQStorage::onUpdate(std::int64_t now) {
    if (!m_create || m_destroy) return;
    if (isOpen()) {
        // While a round holds back the four kinds of results below, their requests stay queued and
        // go out in a later tick. The other kinds don't wait for it.
        for (const UserKind kind : {Short, Minimal, Common}) queryUsers(kind);
        // The answers would tell the result of a round that a table still shows.
        if (!ZQApplication::app()->session()->isRoundCounted())
            for (const UserKind kind : {Stat, GameStat, GamePersonal, History}) queryUsers(kind);
        queryEach(Location);
        queryUsers(Personal);
        queryUsers(PhotoList);
        queryFindUser();
        queryInfo(AwardInfo);
        queryUsers(AwardList);
        queryInfo(UserAwardInfo);
        queryUsers(AwardStat);
        queryInfo(GiftInfo);
        queryUsers(GiftList);
        queryInfo(UserGiftInfo);
        queryUsers(GiftStat);
        queryInfo(PhotoInfo);
        queryEach(PresentList);
        queryTopInfo();
    }
    // Outside the check for an open session, so avatars expire offline too. avatarExpire() mustn't
    // add or remove users, as that could invalidate the iterator of this loop.
    for (const auto& [id, user] : m_users)
        if (user->isExpire(ZQMUser::dataAvatarImage, now)) user->avatarExpire();
}

// An active connection isn't enough: the player must be logged on as well. The session may also be
// null here.
bool ZQStorage::isOpen() const {
    const auto* session = ZQApplication::app()->session();
    return session && session->isActive() && session->isLogon();
}

void ZQStorage::onSessionOpen(ZQEvent& e) {
    // After a failed opening the unanswered requests stay where they are, until an opening
    // succeeds.
    if (e.isError()) return;
    // When its connection ends, the session drops unanswered requests without telling anybody. So they are sent again.
    for (auto& asked : users_) asked.askAgain();
    for (auto& infos : infos_) {
        // What was sent goes ahead of what still waits: sent 4, 5 and queue 9 become 4, 5, 9.
        // Clearing `sent` afterwards keeps the next opening from queueing them once more.
        infos.queue.insert(infos.queue.begin(), infos.sent.begin(), infos.sent.end());
        infos.sent.clear();
    }
    // As with users_ above, the queue is rebuilt from the set of all open requests, not appended
    // to, so those that were still waiting aren't doubled. The order of asking is lost: 9 and then
    // 4 come back as 4, 9.
    finds_.askAgain();
    // exchange() empties queryTop_ as it hands over the pairs, so these requests no longer count
    // as sent. Only the name is queued again. A name that was sent with two paths is queued twice.
    for (const auto& [path, name] : std::exchange(queryTop_, {})) queueTop_.push_back(name);
    // The player may have bought gifts on another device, or just as the connection broke. They would buy them again if
    // the gifts were missing here.
    for (const auto& [id, user] : m_users)
        for (const auto kind : {ZQMUser::dataGiftList, ZQMUser::dataGiftStat, ZQMUser::dataGiftCount})
            if (user->isValid(kind)) user->m_update[kind] = 0;
}

/// The list of the richest has to agree with the balance that the bars show, so it is loaded again.
void ZQStorage::onBalance(ZQEvent&) {
    // Uses topFind() because a list that nobody has asked for yet needs no reloading, and top()
    // would create it.
    if (const auto richest = topFind("top_rich")) richest->m_last = 0;
}

std::shared_ptr<ZQMUser> ZQStorage::userFind(std::int32_t id) const {
    return found(m_users, id);
}
std::shared_ptr<ZQMAward> ZQStorage::awardFind(std::int32_t id) const {
    return found(m_awards, id);
}
std::shared_ptr<ZQMGift> ZQStorage::giftFind(std::int32_t id) const {
    return found(m_gifts, id);
}
// Presents have a map of their own, so an id that giftFind() knows may be unknown here, and the
// other way round.
std::shared_ptr<ZQMGift> ZQStorage::presentFind(std::int32_t id) const {
    return found(m_presents, id);
}
std::shared_ptr<ZQMGift> ZQStorage::presentFind(const std::string& id) const {
    return presentFind(ZQCommon::stringToInt(id));
}
std::shared_ptr<ZQMUserAward> ZQStorage::userAwardFind(std::int32_t id) const {
    return found(m_userAwards, id);
}
std::shared_ptr<ZQMUserGift> ZQStorage::userGiftFind(std::int32_t id) const {
    return found(m_userGifts, id);
}
std::shared_ptr<ZQMUserPhoto> ZQStorage::userPhotoFind(std::int32_t id) const {
    return found(m_photos, id);
}
std::shared_ptr<ZQMFindUser> ZQStorage::findFind(const std::string& key) const {
    return found(m_finds, key);
}
std::shared_ptr<ZQMTop> ZQStorage::topFind(const std::string& name) const {
    return found(m_tops, name);
}

// Callers must go on with the returned model, not with their argument: if id 7 already has model
// A, adding B returns A, and B isn't stored. The argument can't be null, since its id is read
// first. The other functions that add work the same way.
std::shared_ptr<ZQMUser> ZQStorage::userAdd(const std::shared_ptr<ZQMUser>& u) {
    return m_users.emplace(u->m_id(), u).first->second;
}
std::shared_ptr<ZQMAward> ZQStorage::awardAdd(const std::shared_ptr<ZQMAward>& a) {
    return m_awards.emplace(a->m_id(), a).first->second;
}
std::shared_ptr<ZQMGift> ZQStorage::giftAdd(const std::shared_ptr<ZQMGift>& g) {
    return m_gifts.emplace(g->m_id(), g).first->second;
}
std::shared_ptr<ZQMUserAward> ZQStorage::userAwardAdd(const std::shared_ptr<ZQMUserAward>& a) {
    return m_userAwards.emplace(a->m_id(), a).first->second;
}
std::shared_ptr<ZQMUserGift> ZQStorage::userGiftAdd(const std::shared_ptr<ZQMUserGift>& g) {
    return m_userGifts.emplace(g->m_id(), g).first->second;
}
std::shared_ptr<ZQMUserPhoto> ZQStorage::userPhotoAdd(const std::shared_ptr<ZQMUserPhoto>& p) {
    return m_photos.emplace(p->m_id(), p).first->second;
}
// The key is read once, when the search is added. If m_key() changed later, the search would still
// be found only under the old key.
std::shared_ptr<ZQMFindUser> ZQStorage::findAdd(const std::shared_ptr<ZQMFindUser>& f) {
    return m_finds.emplace(f->m_key(), f).first->second;
}
std::shared_ptr<ZQMTop> ZQStorage::topAdd(const std::shared_ptr<ZQMTop>& t) {
    return m_tops.emplace(t->name(), t).first->second;
}

std::shared_ptr<ZQMUser> ZQStorage::user(std::int32_t id) {
    return id < 1 ? nullptr : ZQMUser::zqUser(id);
}
std::shared_ptr<ZQMAward> ZQStorage::award(std::int32_t id) {
    return id < 1 ? nullptr : ZQMAward::zqAward(id);
}
std::shared_ptr<ZQMGift> ZQStorage::gift(std::int32_t id) {
    return id < 1 ? nullptr : ZQMGift::zqGift(id);
}
// The user goes along to the model's class, since a bare id doesn't tell whose award it is. The
// same holds for gifts and photos below.
std::shared_ptr<ZQMUserAward> ZQStorage::userAward(std::int32_t id, const std::shared_ptr<ZQMUser>& u) {
    return id < 1 ? nullptr : ZQMUserAward::zqAward(id, u);
}
std::shared_ptr<ZQMUserGift> ZQStorage::userGift(std::int32_t id, const std::shared_ptr<ZQMUser>& u) {
    return id < 1 ? nullptr : ZQMUserGift::zqGift(id, u);
}
std::shared_ptr<ZQMUserPhoto> ZQStorage::userPhoto(std::int32_t id, const std::shared_ptr<ZQMUser>& u) {
    return id < 1 ? nullptr : ZQMUserPhoto::zqPhoto(id, u);
}
std::shared_ptr<ZQMFindUser> ZQStorage::find(const std::string& key) {
    return key.empty() ? nullptr : ZQMFindUser::zqFind(key);
}
std::shared_ptr<ZQMTop> ZQStorage::top(const std::string& name) {
    return ZQMTop::zqTop(name);
}
// Needs a session, which isn't checked here as it is in isOpen(). A session id below 1 gives null
// through user().
std::shared_ptr<ZQMUser> ZQStorage::me() {
    return user(ZQApplication::app()->session()->id());
}

// Does nothing, and sends no event, for an unknown award or one without a recipient.
void ZQStorage::userAwardDel(std::int32_t id) {
    const auto award = userAwardFind(id);
    if (!award || !award->m_userTo()) return;
    // This shared pointer keeps the owner alive through the removal and while the handlers of the
    // event run.
    const auto owner = award->m_userTo()->shared_from_this();
    owner->awardDel(award);
    // Sent after the removal, so that a handler that reads the list no longer finds the award
    // there.
    eventSend(owner->eventAwardList(), owner);
}

// Works like userAwardDel(), with the owner's list of gifts: look up, hold the owner, remove, then
// send the event.
void ZQStorage::userGiftDel(std::int32_t id) {
    const auto gift = userGiftFind(id);
    if (!gift || !gift->m_userTo()) return;
    const auto owner = gift->m_userTo()->shared_from_this();
    owner->giftDel(gift);
    eventSend(owner->eventGiftList(), owner);
}

const std::vector<std::string>& ZQStorage::games() {
    // Built on the first call and kept until the program ends, so the returned reference stays
    // valid even without a ZQStorage. The order isn't strictly alphabetical: "slots_paradise"
    // comes after "slots_treasuryisland", so a binary search would miss entries. Variants of a
    // game, such as those ending in "_offline", are entries of their own.
    static const std::vector<std::string> handles = {
        "bkozel",
        "bkozel2",
        "blackjack_exposure",
        "blackjack_onedeck",
        "blackjack_sixdeck",
        "blackjack_twodeck",
        "bridge",
        "bura",
        "debertz",
        "devatka",
        "dicewars",
        "domino_classical",
        "domino_kozel",
        "domino_osel",
        "durak2_dozavala",
        "durak2_dozavala_offline",
        "durak2_offline",
        "durak2_perevodnoy",
        "durak2_perevodnoy_offline",
        "durak2_podkidnoy",
        "durak2_teams",
        "durak2_teams_offline",
        "durak2_teams_p",
        "durak2_teams_p_offline",
        "go",
        "hearts",
        "joker",
        "kamnozbum",
        "keno_eighty",
        "keno_hundred",
        "krestiki",
        "liar",
        "monopoly",
        "morboi",
        "nardid",
        "nardik",
        "piramida_amer",
        "poddavki",
        "poker_caribbean",
        "poker_russian",
        "poker_texas",
        "poker_threecard",
        "pokers_draw",
        "pokers_draw_tur",
        "pokers_omaha",
        "pokers_stud",
        "pokers_texas",
        "pokers_texas_tur",
        "pool_8",
        "pool_9",
        "preference",
        "renju",
        "reversi",
        "roulette_europe",
        "shahmati",
        "shashki",
        "slots_alaska",
        "slots_argonauts",
        "slots_aztecs",
        "slots_dinosaurus",
        "slots_dragons",
        "slots_fivelines",
        "slots_fruitmachine",
        "slots_fruitomania",
        "slots_mroute",
        "slots_poker",
        "slots_rusbath",
        "slots_stripbar",
        "slots_treasuryfind",
        "slots_treasuryisland",
        "slots_paradise",
        "slots_kingocean",
        "slots_sphinx",
        "slots_snowqueen",
        "slots_gnomes",
        "slots_mystery",
        "slots_gusar",
        "slots_piracyattack",
        "slots_pirates",
        "snooker",
        "thousand",
        "tochki",
        "ugolki",
        "videopoker_deuceswild",
        "videopoker_jacksorbetter",
        "videopoker_jacksorbetterfive",
        "videopoker_jokerpoker",
        "videopoker_tensorbetter",
        "xonix",
        "zmeyka",
    };
    return handles;
}

}  // namespace ZQ::Modules::Storage
