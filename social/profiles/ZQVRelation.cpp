/*
 * Shows how a player stands to the logged-on one by activating the matching sign and switching off
 * the others. Being ignored takes precedence over any relation.
 */
#include "social/profiles/ZQVRelation.h"

#include "engine/Class.h"
#include "models/ZQMUser.h"

static const auto declaration = engine::Class<ZQVRelation>("ZQVRelation")
                                    .base<ZQVObject>()
                                    .optional("m_relationNobody", &ZQVRelation::m_relationNobody)
                                    .inSomeTemplate("m_relationSelf", &ZQVRelation::m_relationSelf)
                                    .inSomeTemplate("m_relationFriend", &ZQVRelation::m_relationFriend)
                                    .inSomeTemplate("m_relationNeutral", &ZQVRelation::m_relationNeutral)
                                    .inSomeTemplate("m_relationEnemy", &ZQVRelation::m_relationEnemy)
                                    .inSomeTemplate("m_relationIgnore", &ZQVRelation::m_relationIgnore)
                                    .operation("onPress", &ZQVRelation::onPress);

void ZQVRelation::setRelation(std::int32_t relation, bool ignore) {
    // Templates may lack signs, so null ones are skipped.
    const auto show = [](engine::Object* sign, bool shown) {
        if (sign) sign->setActive(shown);
    };
    // Every sign is set on each call, so none stays lit from an earlier relation. With `ignore`
    // set, a friend shows just the ignore sign; without it, a relation that matches none of the
    // constants leaves all signs off.
    show(m_relationNobody, !ignore && relation == ZQMUser::relationNobody);
    show(m_relationSelf, !ignore && relation == ZQMUser::relationMe);
    show(m_relationNeutral, !ignore && relation == ZQMUser::relationNeutral);
    show(m_relationFriend, !ignore && relation == ZQMUser::relationFriend);
    show(m_relationEnemy, !ignore && relation == ZQMUser::relationEnemy);
    show(m_relationIgnore, ignore);
}
