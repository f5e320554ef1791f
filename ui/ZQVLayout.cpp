/*
 * Ties a layout to its scene and sets the canvas to the layout's reference size. construct stores
 * the scene and then lets the derived class build its parts in onConstruct; onAwake passes the
 * event on if a scene is known by then.
 */
#include "ui/ZQVLayout.h"

#include "app/ZQVRoot.h"
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "ui/ZQVSceneBase.h"

namespace ZQ::Modules::Navigator {

static const auto layout = engine::Class<ZQVLayout>("ZQ::Modules::Navigator::ZQVLayout")
                               .base<ZQVObject>()
                               .field("mainContentPlace", &ZQVLayout::mainContentPlace)
                               .field("m_widthReferenceDefault", &ZQVLayout::m_widthReferenceDefault)
                               .field("m_heightReferenceDefault", &ZQVLayout::m_heightReferenceDefault);
static const auto clear = engine::Class<ZQVLayoutClear>("ZQ::Modules::Navigator::ZQVLayoutClear").base<ZQVLayout>();

void ZQVLayout::onAwake() {
    if (m_scene) m_scene->onAwake(*this);
}

void ZQVLayout::construct(ZQVSceneBase& scene) {
    // Set before onConstruct, so that overrides can already use m_scene.
    m_scene = &scene;
    logMsg(fmt::format("construct '{}' {}", scene.object().name(), uniqueId()));
    onConstruct();
}

/// Not stored, since the window may have been turned while another scene covered this one.
float ZQVLayout::widthReference() {
    const auto* root = ZQVRoot::current();
    // A template value of 1080 is returned as it is; 0 gives the root's width, or stays 0 if there
    // is no root.
    return m_widthReferenceDefault == 0 && root ? root->widthReferenceDefault() : m_widthReferenceDefault;
}
float ZQVLayout::heightReference() {
    const auto* root = ZQVRoot::current();
    return m_heightReferenceDefault == 0 && root ? root->heightReferenceDefault() : m_heightReferenceDefault;
}

void ZQVLayout::engineEnabled() {
    // Runs at each enabling, so a layout that comes back replaces the reference size that another
    // one has set.
    if (const auto* root = ZQVRoot::current(); root && root->scaler())
        root->scaler()->setReference({widthReference(), heightReference()});
}

}  // namespace ZQ::Modules::Navigator
