#include "tops/PlayerRow.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "tops/TopLook.h"

static const auto declaration = engine::Class<PlayerRow>("PlayerRow")
                                    .base<ZQVUserCell>()
                                    .field("m_topPlace", &PlayerRow::m_topPlace)
                                    .field("m_rate", &PlayerRow::m_rate);

void PlayerRow::showPlayer(const std::shared_ptr<ZQMUser>& user, std::int32_t place, std::string value) {
    if (UserView) UserView->setUser(user, false);
    engine::write(m_topPlace, TopLook::place(place));
    engine::write(m_rate, std::move(value));
}

void PlayerRow::engineUpdate() {
    const auto* user = UserView ? UserView->m_user.get() : nullptr;
    if (!user) return;
    const engine::Color color = user->isMe() ? engine::Color{0.8078432f, 0.6941177f, 0.3176471f, 1}
                                             : engine::Color{1, 1, 1, user->m_online() ? 0.75f : 0.5f};
    for (engine::Text* text : {UserView->nick(), m_topPlace.get()})
        if (text) text->setColor(color);
}
