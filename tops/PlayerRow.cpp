/*
 * Fills and colours a row of a list of players. showPlayer() sets the texts and the ring when data
 * arrives, while engineUpdate() takes the colour of name and place from the user's present state,
 * so a player who goes offline turns pale without another showPlayer().
 */
#include "tops/PlayerRow.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "tops/TopLook.h"

static const auto declaration = engine::Class<PlayerRow>("PlayerRow")
                                    .base<ZQVUserCell>()
                                    .field("m_topPlace", &PlayerRow::m_topPlace)
                                    .field("m_rate", &PlayerRow::m_rate)
                                    .inSomeTemplate("ring", &PlayerRow::ring);

void PlayerRow::showPlayer(const std::shared_ptr<ZQMUser>& user, std::int32_t place, std::string value) {
    if (UserView) UserView->setUser(user, false);
    engine::setText(m_topPlace, TopLook::place(place));
    engine::setText(m_rate, std::move(value));
    static constexpr engine::Color metals[] = {
        {0.96f, 0.75f, 0.29f, 1}, {0.8f, 0.85f, 0.87f, 1}, {0.8f, 0.5f, 0.28f, 1}};
    // The ring is for places 1 to 3: place 2 takes metals[1], the silver. Place 0 fails the test
    // and so never becomes index -1.
    const bool isFirst = place >= 1 && place <= std::ssize(metals);
    engine::setActive(ring, isFirst);
    if (ring && isFirst) ring->setColor(metals[place - 1]);
}

void PlayerRow::engineUpdate() {
    const auto* user = UserView ? UserView->m_user.get() : nullptr;
    if (!user) return;
    const engine::Color color = user->isMe() ? engine::Color{0.8078432f, 0.6941177f, 0.3176471f, 1}
                                             : engine::Color{1, 1, 1, user->m_online() ? 0.75f : 0.5f};
    for (engine::Text* text : {UserView->nick(), m_topPlace.get()})
        if (text) text->setColor(color);
}
