#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace engine {
class Object;
}

namespace ZQ::Modules::Navigator {

/// The stack of scenes.
class ZQVNavigator : public ZQObjectUpdate {
public:
    explicit ZQVNavigator(engine::Object* place) : m_scenePlace(place) {}
    void onHardBackButtonPress() {}
    void onDoubleHardBackButtonPress() {}
    int sceneCount() const { return 0; }

    engine::Ref<engine::Object> m_scenePlace;
};

}  // namespace ZQ::Modules::Navigator
