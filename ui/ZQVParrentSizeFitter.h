#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class LayoutElement;
}

/// Keeps its minimum height equal to its parent's height.
class ZQVParrentSizeFitter : public ZQVObject {
public:
    void onFrame();

    engine::WeakRef<engine::LayoutElement> m_layoutElement;

protected:
    void engineUpdate() override { onFrame(); }
    /// Already in the first picture.
    void engineResized() override { onFrame(); }
};
