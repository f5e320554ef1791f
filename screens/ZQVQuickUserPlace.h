#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

class ZQVRating;
class ZQVUser;

/// The sign of a seat. It shows whether the player there is ignored, an enemy or a friend of the logged-on one, else
/// their status; or that the seat is free. A template may lack any of these looks.
class ZQVQuickMan : public ZQVObject {
public:
    void turnOff() { showOnly(nullptr); }
    void setRelation(std::int32_t relation, bool ignore, std::int32_t status);
    void setExiter() { showOnly(m_exiter); }
    void setFree() { showOnly(m_free); }
    void setPlus() { showOnly(m_plus); }

    engine::WeakRef<engine::Object> m_place, m_free, m_exiter, m_plus, m_friend, m_neutral, m_enemy, m_ignore, m_vip,
        m_club, m_gold, m_platinum;

private:
    void showOnly(const engine::Object* look);
};

/// A seat of a table in a room's list: its sign, and the face and rating of whoever sits there.
class ZQVQuickUserPlace : public ZQVObject {
public:
    using ZQVObject::onAwake;
    void onAwake() override;
    void setUser(const std::shared_ptr<ZQMUser>& user, std::int32_t gameId);
    void setExiter() { setSign(&ZQVQuickMan::setExiter); }
    void setFree() { setSign(&ZQVQuickMan::setFree); }
    void setPlus() { setSign(&ZQVQuickMan::setPlus); }
    void setEmpty() { setSign(nullptr); }

    engine::WeakRef<ZQVQuickMan> m_man;
    engine::WeakRef<engine::Object> m_manPlace;
    engine::Template<ZQVObject> m_manPrefab;
    engine::WeakRef<ZQVRating> m_rating;
    engine::WeakRef<engine::Object> m_ratingPlace;
    engine::Template<ZQVObject> m_ratingPrefab;
    engine::WeakRef<ZQVUser> m_face;

private:
    void setSign(void (ZQVQuickMan::*sign)());
    void leave();
    void onUser(ZQEvent& e);
    void fill();

    std::shared_ptr<ZQMUser> user_;
    std::int32_t gameId_ = 0;
};
