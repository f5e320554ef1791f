#pragma once
#include "ui/ZQVObject.h"

/// The relation of a player to the logged-on one: a friend, an enemy, somebody ignored.
class ZQVRelation : public ZQVObject {
public:
    /// Raised when a mark is pressed, with the mark as data.
    static constexpr const char* eventRelationPress = "event/user/relation/press";

    /// A relation of -1 shows nothing.
    void setRelation(std::int32_t relation, bool ignore);
    void onPress() { eventSend(eventRelationPress, this); }

    engine::WeakRef<engine::Object> m_relationNobody, m_relationSelf, m_relationFriend, m_relationNeutral,
        m_relationEnemy, m_relationIgnore;
};
