/*
 * Looks up a sprite by country number, first under the key "c" plus the number and then under
 * "flag_" plus the number, and overrides the image with it.
 */
#include "social/profiles/ZQVFlag.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "services/ZQVSpriteStorage.h"

static const auto description =
    engine::Class<ZQVFlag>("ZQVFlag").base<ZQVObject>().field("m_mainFlag", &ZQVFlag::m_mainFlag);

void ZQVFlag::setFlag(std::int32_t number) {
    if (!m_mainFlag) return;
    auto flag = ZQVSpriteStorage::getSprite("flag", fmt::format("c{}", number));
    if (!flag) flag = ZQVSpriteStorage::getSprite("flag", fmt::format("flag_{}", number));
    m_mainFlag->setOverrideSprite(std::move(flag));
}
