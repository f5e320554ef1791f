/*
 * Ties a new window to its navigator: it names the object, passes on the context and places it
 * under the navigator's scene place.
 */
#include "ui/ZQWindowBase.h"

#include "engine/Class.h"
#include "ui/ZQNavigatorBase.h"

namespace ZQ::Modules::Navigator {

static const auto declaration = engine::Class<ZQWindowBase>("ZQ::Modules::Navigator::ZQWindowBase").base<ZQVObject>();

bool ZQWindowBase::construct(ZQNavigatorBase& navigator, const std::string& name, engine::Value context) {
    // A set m_navigator marks the window as constructed, so a second call changes nothing.
    if (m_navigator) return false;
    logMsg(fmt::format("WINDOW: construct '{}' {}", name, uniqueId()));
    m_navigator = &navigator;
    object().setName(name);
    this->context(std::move(context));
    object().setParent(navigator.m_scenePlace);
    return true;
}

}  // namespace ZQ::Modules::Navigator
