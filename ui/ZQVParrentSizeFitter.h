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
    /// So that the height is right in the first frame already.
    void engineResized() override { onFrame(); }
};
