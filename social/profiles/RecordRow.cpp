/*
 * Fills what the rows of a profile's tables have in common: number and ground, game, and player.
 * Derived rows call these setters with their data, and each part is optional in the template.
 */
#include "social/profiles/RecordRow.h"

#include "app/ZQConfig.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "services/ZQVSpriteStorage.h"
#include "social/profiles/ZQVUser.h"

static const auto declaration = engine::Class<RecordRow>("RecordRow")
                                    .base<ZQVObject>()
                                    .optional("m_ground", &RecordRow::m_ground)
                                    .optional("m_game", &RecordRow::m_game)
                                    .optional("m_place", &RecordRow::m_place)
                                    .optional("m_name", &RecordRow::m_name)
                                    .optional("m_user", &RecordRow::m_user);

void RecordRow::setRow(std::int32_t row) {
    // Row 1 gets the light ground with an alpha of 0.1, row 2 an invisible one.
    if (m_ground) m_ground->setAlpha(row % 2 ? 0.1f : 0);
    engine::setText(m_place, fmt::format("{}.", row));
}

bool RecordRow::setGame(std::int32_t gameId) {
    const auto icon = ZQVSpriteStorage::getSprite("gameicon", fmt::format("ui_game_icon_small_{}", gameId));
    // Without an icon the picture turns transparent and the name keeps its former text; the caller
    // learns of it by the result.
    if (m_game) {
        m_game->setSprite(icon);
        m_game->setColor({1, 1, 1, icon ? 0.7f : 0});
    }
    if (icon) engine::setText(m_name, localizable("games." + ZQConfig::handle(gameId)));
    return icon != nullptr;
}

void RecordRow::setPlayer(ZQMUser* user) {
    if (m_user) m_user->setUser(user ? user->shared_from_this() : nullptr, false);
}
