#pragma once
#include <vector>

#include "engine/Component.h"
#include "engine/Signal.h"

/// Fits its object's child "SafeArea" to the part of the screen that has no cut-outs. The first instance watches the
/// screen for all of them.
class ZQVSafeArea : public engine::Component {
public:
    static engine::Vec2 GetCanvasSize();
    static engine::Vec2 GetSafeAreaSize();
    void ApplySafeArea();

    /// Whether the screen was in landscape after its last change.
    static bool isLandscape() { return m_isLandscape; }
    static inline engine::Signal<> onOrientationChange, onResolutionChange;

protected:
    void engineAwake() override;
    void engineStart() override { ApplySafeArea(); }
    void engineUpdate() override;
    void engineDestroyed() override;

private:
    static inline std::vector<ZQVSafeArea*> helpers;
    static inline bool m_isLandscape = false;
    engine::WeakRef<engine::Object> safeAreaTransform;
};
