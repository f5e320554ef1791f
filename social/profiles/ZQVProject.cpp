/*
 * Shows the badge of a project on an image, or a substitute sprite for a project without one.
 * setUser() derives the project from a user and calls the virtual setProject(), so it serves the
 * variant with the larger background as well. In both, the background is active only behind a real
 * badge.
 */
#include "social/profiles/ZQVProject.h"

#include "app/ZQConfig.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Platform.h"
#include "models/ZQMUser.h"
#include "services/ZQVSpriteStorage.h"

static const auto project = engine::Class<ZQVProject>("ZQVProject")
                                .base<ZQVObject>()
                                .inSomeTemplate("m_tex", &ZQVProject::m_tex)
                                .inSomeTemplate("m_back", &ZQVProject::m_back);
static const auto projectBG =
    engine::Class<ZQVProjectBG>("ZQVProjectBG").base<ZQVProject>().field("BG", &ZQVProjectBG::BG);

engine::SpritePtr ZQVProject::badge(std::int32_t pid) {
    return ZQVSpriteStorage::getSprite("projects", ZQConfig::projectIconByProjectId(pid));
}

engine::SpritePtr ZQVProject::noBadge() {
    return ZQVSpriteStorage::getSprite("unknown", "ui_project_icon_none");
}

void ZQVProject::setProject(std::int32_t pid) {
    if (!m_tex) return;
    const auto known = badge(pid);
    m_tex->setOverrideSprite(known ? known : noBadge());
    if (m_back) m_back->object().setActive(known != nullptr);
}

/// Computers run the projects of phones, and the server only tells a user's project. So the own player, whose device
/// the client knows, gets no phone's badge on a computer.
void ZQVProject::setUser(const ZQMUser& user) {
    const std::int32_t project = user.m_projectAuth();
    const bool phone = ZQConfig::projectIsAnd(project) || ZQConfig::projectIsIos(project);
    const bool here = user.isMe() && engine::deviceInfo().kind == engine::DeviceInfo::Kind::Desktop;
    // Both conditions are needed: on a computer, other users with a phone's project keep their
    // badge, and so does the own player with a project that isn't a phone's.
    setProject(phone && here ? 0 : project);
}

void ZQVProjectBG::setProject(std::int32_t pid) {
    if (!m_tex) return;
    const auto known = badge(pid);
    const auto shown = known ? known : noBadge();
    // With neither sprite, the image and BG stay as they were, whereas the base class would pass
    // the null on to the image.
    if (!shown) return;
    m_tex->setOverrideSprite(shown);
    if (BG) BG->setActive(known != nullptr);
}
