/*
 * Finds a country's flag by number in the sprite storage and puts it over the template's image.
 */
#include "ui/ZQVFlag.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "services/ZQVSpriteStorage.h"

static const auto declaration =
    engine::Class<ZQVFlag>("ZQVFlag").base<ZQVObject>().inSomeTemplate("m_mainFlag", &ZQVFlag::m_mainFlag);

engine::SpritePtr ZQVFlag::sprite(std::int32_t number) {
    const auto flag = ZQVSpriteStorage::getSprite("flag", fmt::format("c{}", number));
    // The second name is tried only if the first has no sprite: "c7", then "flag_7".
    return flag ? flag : ZQVSpriteStorage::getSprite("flag", fmt::format("flag_{}", number));
}

void ZQVFlag::setFlag(std::int32_t number) {
    if (m_mainFlag) m_mainFlag->setOverrideSprite(sprite(number));
}
