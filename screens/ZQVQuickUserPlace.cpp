/*
 * Shows one seat of a table as a player, or as a sign such as free or leaving. `setUser` follows
 * the player's events and fills the view again at each of them; `setSign` first lets go of the
 * player through `leave`. The small figure, ZQVQuickMan, holds one object for each look and has at
 * most one of them on at a time.
 */
#include "screens/ZQVQuickUserPlace.h"

#include "engine/Class.h"
#include "models/ZQMUser.h"
#include "social/profiles/ZQVRating.h"
#include "social/profiles/ZQVUser.h"

static const auto man = engine::Class<ZQVQuickMan>("ZQVQuickMan")
                            .base<ZQVObject>()
                            .inSomeTemplate("m_place", &ZQVQuickMan::m_place)
                            .inSomeTemplate("m_free", &ZQVQuickMan::m_free)
                            .inSomeTemplate("m_exiter", &ZQVQuickMan::m_exiter)
                            .inSomeTemplate("m_plus", &ZQVQuickMan::m_plus)
                            .inSomeTemplate("m_friend", &ZQVQuickMan::m_friend)
                            .optional("m_neutral", &ZQVQuickMan::m_neutral)
                            .inSomeTemplate("m_enemy", &ZQVQuickMan::m_enemy)
                            .inSomeTemplate("m_ignore", &ZQVQuickMan::m_ignore)
                            .inSomeTemplate("m_vip", &ZQVQuickMan::m_vip)
                            .inSomeTemplate("m_club", &ZQVQuickMan::m_club)
                            .inSomeTemplate("m_gold", &ZQVQuickMan::m_gold)
                            .inSomeTemplate("m_platinum", &ZQVQuickMan::m_platinum);
static const auto seat = engine::Class<ZQVQuickUserPlace>("ZQVQuickUserPlace")
                             .base<ZQVObject>()
                             .optional("m_man", &ZQVQuickUserPlace::m_man)
                             .inSomeTemplate("m_manPlace", &ZQVQuickUserPlace::m_manPlace)
                             .inSomeTemplate("m_manPrefab", &ZQVQuickUserPlace::m_manPrefab)
                             .optional("m_rating", &ZQVQuickUserPlace::m_rating)
                             .inSomeTemplate("m_ratingPlace", &ZQVQuickUserPlace::m_ratingPlace)
                             .inSomeTemplate("m_ratingPrefab", &ZQVQuickUserPlace::m_ratingPrefab)
                             .field("m_face", &ZQVQuickUserPlace::m_face);

void ZQVQuickMan::showOnly(const engine::Object* look) {
    // Templates may lack some of the looks, so null ones are skipped.
    for (engine::Object* object :
         {m_place.get(), m_free.get(), m_exiter.get(), m_plus.get(), m_friend.get(), m_neutral.get(), m_enemy.get(),
          m_ignore.get(), m_vip.get(), m_club.get(), m_gold.get(), m_platinum.get()})
        if (object) object->setActive(object == look);
}

void ZQVQuickMan::setRelation(std::int32_t relation, bool ignore, std::int32_t status) {
    // The order is the priority, and a row whose object is missing is passed over. A friend with
    // VIP status is shown as a friend, but as a VIP where the template has no `m_friend`. The last
    // row fits everyone.
    const std::pair<bool, engine::Object*> looks[] = {
        {ignore, m_ignore},
        {relation == ZQMUser::relationEnemy, m_enemy},
        {relation == ZQMUser::relationFriend, m_friend},
        {relation == ZQMUser::relationNeutral, m_neutral},
        {status == ZQMUser::statusVip, m_vip},
        {status == ZQMUser::statusClub, m_club},
        {status == ZQMUser::statusGold, m_gold},
        {status == ZQMUser::statusPlatinum, m_platinum},
        {true, m_place},
    };
    for (const auto& [fits, look] : looks)
        if (fits && look) return showOnly(look);
    // Reached only when no fitting look exists, not even `m_place`.
    turnOff();
}

void ZQVQuickUserPlace::onAwake() {
    // A figure or rating already set in the template is kept; otherwise one is made from the
    // prefab, if there is also a place for it.
    if (!m_man && m_manPlace && m_manPrefab) m_man = m_manPrefab->instantiate<ZQVQuickMan>(m_manPlace);
    if (!m_rating && m_ratingPlace && m_ratingPrefab) m_rating = m_ratingPrefab->instantiate<ZQVRating>(m_ratingPlace);
    // Comes last, so that it also reaches the parts just made.
    setEmpty();
}

void ZQVQuickUserPlace::setUser(const std::shared_ptr<ZQMUser>& user, std::int32_t gameId) {
    if (!user) return;
    // Set even for the same player, because `fill` reads the rating for this game.
    gameId_ = gameId;
    if (user_ != user) {
        // Drops the former player's events before the new ones are signed; the other way round,
        // `leave` would remove the new ones as well. For the same player nothing is signed twice,
        // and only the values are filled again.
        leave();
        user_ = user;
        eventSign(user->eventPostUpdate(), &ZQVQuickUserPlace::onUser);
        if (m_man) m_man->show();
        if (m_rating) m_rating->show();
        if (m_face) {
            m_face->show();
            m_face->setUser(user, false);
        }
    }
    fill();
}

void ZQVQuickUserPlace::fill() {
    // Needs a player: `setUser` has just made sure of one, and `onUser` checks.
    if (m_man) m_man->setRelation(user_->m_relation(), user_->m_ignore(), user_->m_status());
    if (m_rating) m_rating->setRating(user_->rateStar(gameId_), user_->rate(gameId_), -1);
}

void ZQVQuickUserPlace::onUser(ZQEvent&) {
    if (user_) fill();
}

void ZQVQuickUserPlace::leave() {
    eventUnsignAll();
    user_ = nullptr;
    if (m_face) {
        m_face->setUser(nullptr, false);
        m_face->hide();
    }
}

void ZQVQuickUserPlace::setSign(void (ZQVQuickMan::*sign)()) {
    // With `user_` now null, the next `setUser` takes the full path and shows the rating and the
    // face again, even for the same player.
    leave();
    if (m_rating) m_rating->hide();
    if (!m_man) return;
    // A null `sign` stands for an empty seat and hides the figure.
    sign ? m_man->show() : m_man->hide();
    if (sign) (m_man.get()->*sign)();
}
