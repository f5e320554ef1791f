#pragma once
#include "engine/Geometry.h"
#include "ui/ZQVSceneBase.h"

namespace engine {
class Image;
}

/// The first scene: a curtain that fades. When it is gone and the application is open, the navigator goes on to where
/// the client begins.
class ZQSAppLoad : public ZQVSceneBase {
public:
    static constexpr const char* eventShowNextScene = "/event/appload/shownextscene";

    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneClose() override;
    /// Opens the next scene once the fade is over and the application is open. Returns true if it did.
    bool showNextScene();
    bool isAnimSpashRun() const { return m_animEnable && !m_animFinished; }
    /// Draws a frame of the fade. Returns true once that is over.
    bool animSpash();
    void onFrame() { animSpash(); }

    engine::WeakRef<engine::Image> Top, Bottom, Left, Right, BG;
    engine::Color TopBottomAlphaStart, SplashAlphaStart, TopBottomAlphaEnd, SplashAlphaEnd;
    float m_animTime = 0;
    bool m_animFinished = false, m_animFinished2 = false, m_animEnable = true;
    /// Whether a fade has ended in this process: later ones are faster.
    static inline bool m_animPassed = false;

protected:
    void engineUpdate() override { onFrame(); }

private:
    void onApplicationOpen(ZQEvent& e);
    void onShowNextScene(ZQEvent& e);
};
