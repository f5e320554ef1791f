/*
 * Shows the competitions of the game chosen in its own list. The object is both the list and the
 * list's owner: a choice runs through the inherited topOpen() with `select`, which moves the
 * highlight, and returns to topOpen(name), which sets title and picture and gives m_competition a
 * new competition.
 */
#include "tops/ZQVTopCompetition.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "models/ZQStorage.h"
#include "tops/TopLook.h"
#include "tops/ZQVCompetition.h"

static const auto declaration = engine::Class<ZQVTopCompetition>("ZQVTopCompetition")
                                    .base<ZQVTopsList>()
                                    .optional("m_captionUsers", &ZQVTopCompetition::m_captionUsers)
                                    .optional("m_caption2", &ZQVTopCompetition::m_caption2)
                                    .optional("m_image", &ZQVTopCompetition::m_image)
                                    .field("m_competition", &ZQVTopCompetition::m_competition);

void ZQVTopCompetition::onAwake() {
    ZQVTopsList::onAwake();
    engine::setText(m_captionUsers, localizable("top.users_caption", "Best players"));
    engine::setText(m_caption2, localizable("top.top50", "Best players"));
    engine::setActive(m_image, false);
    m_owner = this;
    create();
}

// Unlike the base list, this one puts no overall tops first and keeps casino games whatever the
// flags say.
void ZQVTopCompetition::onCreate() {
    auto handles = ZQStorage::games();
    // Replaced before addGames(), so that the check for implemented games, the title and the
    // sorting all go by the new handle.
    std::replace(handles.begin(), handles.end(), std::string("slots_pirates"), std::string("slots_d3avozivo"));
    addGames(handles);
}

void ZQVTopCompetition::topOpen(const std::string& name) {
    engine::setText(m_captionUsers, TopLook::title(name, name));
    engine::setActive(m_image, true);
    if (const auto icon = m_image ? TopLook::icon(name) : nullptr) m_image->setSprite(icon);
    m_comp = std::make_shared<ZQMCompetition>(name, 15);
    m_competition->createCompetition(m_comp, true);
}
