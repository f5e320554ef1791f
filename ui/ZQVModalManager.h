#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace engine {
class Object;
}
class ZQVModal;

namespace ZQ::Modules::Modal {

/// The open modals and wait screens.
class ZQVModalManager : public ZQObjectUpdate {
public:
    explicit ZQVModalManager(engine::Object* place) : m_place(place) {}
    bool isModalWaitShow() const { return false; }
    int modalCount() const { return 0; }
    ZQVModal* modalGet(int index) const { return nullptr; }

    engine::Ref<engine::Object> m_place;
};

}  // namespace ZQ::Modules::Modal
