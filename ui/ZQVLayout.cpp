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
    if (const auto* root = ZQVRoot::current()) {
        if (m_widthReferenceDefault == 0) m_widthReferenceDefault = root->widthReferenceDefault();
        if (m_heightReferenceDefault == 0) m_heightReferenceDefault = root->heightReferenceDefault();
    }
    if (m_scene) m_scene->onAwake(*this);
}

void ZQVLayout::construct(ZQVSceneBase& scene) {
    m_scene = &scene;
    logMsg(fmt::format("construct '{}' {}", scene.object().name(), uniqueId()));
    onConstruct();
}

void ZQVLayout::engineEnabled() {
    if (const auto* root = ZQVRoot::current(); root && root->scaler())
        root->scaler()->setReference({widthReference(), heightReference()});
}

}  // namespace ZQ::Modules::Navigator
