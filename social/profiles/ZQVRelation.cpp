#include "social/profiles/ZQVRelation.h"

#include "engine/Class.h"
#include "models/ZQMUser.h"

static const auto declaration = engine::Class<ZQVRelation>("ZQVRelation")
                                    .base<ZQVObject>()
                                    .maybe("m_relationNobody", &ZQVRelation::m_relationNobody)
                                    .somewhere("m_relationSelf", &ZQVRelation::m_relationSelf)
                                    .somewhere("m_relationFriend", &ZQVRelation::m_relationFriend)
                                    .somewhere("m_relationNeutral", &ZQVRelation::m_relationNeutral)
                                    .somewhere("m_relationEnemy", &ZQVRelation::m_relationEnemy)
                                    .somewhere("m_relationIgnore", &ZQVRelation::m_relationIgnore)
                                    .operation("onPress", &ZQVRelation::onPress);

void ZQVRelation::setRelation(std::int32_t relation, bool ignore) {
    const auto show = [](engine::Object* sign, bool shown) {
        if (sign) sign->setActive(shown);
    };
    show(m_relationNobody, !ignore && relation == ZQMUser::relationNobody);
    show(m_relationSelf, !ignore && relation == ZQMUser::relationMe);
    show(m_relationNeutral, !ignore && relation == ZQMUser::relationNeutral);
    show(m_relationFriend, !ignore && relation == ZQMUser::relationFriend);
    show(m_relationEnemy, !ignore && relation == ZQMUser::relationEnemy);
    show(m_relationIgnore, ignore);
}
