#pragma once
#include <string>

#include "core/Names.h"
#include "engine/Component.h"

namespace engine {
class CanvasScaler;
class Text;
}  // namespace engine

namespace ZQ::Common {

/// The root view, on the canvas of the client's first scene. It measures the screen and sizes the interface for the
/// build target. It creates the application object and updates it in every frame, and passes on pause, resume and the
/// back key.
class ZQVRoot : public engine::Component {
public:
    enum ZQTType { ZQTTypeUnknown, ZQTTypePhone, ZQTTypePad, ZQTTypePc };
    enum ZQTScreen { ZQTScreenUnknown, ZQTScreenOrdinary, ZQTScreenWide, ZQTScreenLong };
    enum ZQTOrientation {
        ZQTOrientationUnknown,
        ZQTOrientationUniversal,
        ZQTOrientationLandscape,
        ZQTOrientationPortrait
    };
    static constexpr float ZQTScaleUnknown = 1, ZQTWidthUnknown = 0, ZQTHeightUnknown = 0;

    /// Null before start() and after stop().
    static ZQVRoot* current() { return m_current; }

    void start();
    void stop();
    engine::Routine rotate();
    void onCreateTouch();
    void onDestroyTouch();
    void onRotateTouch();
    /// `layout` is 0 for automatic, 1 for pad landscape, 2 for phone landscape, 3 for phone portrait.
    void onRotateTouch(int layout);
    void onDetectSafeArea();
    static void showCutouts();
    static void hideCutouts();
    void blockSceneTouch(bool block);
    void WriteDebug(const std::string& text);
    /// Called when the process goes to the background, or comes back.
    void paused(bool pause);

    engine::CanvasScaler* scaler() const { return m_scaler; }
    float widthReferenceDefault() const { return m_widthReferenceDefault; }
    float heightReferenceDefault() const { return m_heightReferenceDefault; }
    ZQTType type() const { return m_type; }
    bool isPhone() const { return m_type == ZQTTypePhone; }
    bool isPad() const { return m_type == ZQTTypePad; }
    bool isPc() const { return m_type == ZQTTypePc; }
    ZQTScreen screen() const { return m_screen; }
    bool isOrdinary() const { return m_screen == ZQTScreenOrdinary; }
    bool isWide() const { return m_screen == ZQTScreenWide; }
    bool isLong() const { return m_screen == ZQTScreenLong; }
    ZQTOrientation orientation() const { return m_orientation; }
    bool isUniversal() const { return m_orientation == ZQTOrientationUniversal; }
    bool isLandscape() const { return m_orientation == ZQTOrientationLandscape; }
    bool isPortrait() const { return m_orientation == ZQTOrientationPortrait; }
    float scale() const { return m_scale; }
    bool isLD() const { return m_scale <= 1; }
    bool isSD() const { return m_scale > 1 && m_scale <= 2; }
    bool isHD() const { return m_scale > 2; }
    /// How large scenes with bars are drawn, compared with games: less than 1 in large windows, which then show more.
    static float barSceneScale();
    float dpi() const;
    int width() const;
    int height() const;
    float widthLogical() const { return static_cast<float>(width()) / m_scale; }
    float heightLogical() const { return static_cast<float>(height()) / m_scale; }

    ZQTType m_type = ZQTTypeUnknown;
    ZQTScreen m_screen = ZQTScreenUnknown;
    ZQTOrientation m_orientation = ZQTOrientationUnknown;
    engine::WeakRef<engine::CanvasScaler> m_scaler;
    float m_widthReferenceDefault = 0, m_heightReferenceDefault = 0;
    std::string m_targetName;
    bool m_rotation = false;
    int m_rotationLayout = 0;
    bool m_testCutout = false;
    engine::WeakRef<engine::Object> Sounds;
    engine::WeakRef<ISounds> m_sounds;
    engine::WeakRef<engine::Object> NavigatorPlace, ModalPlace, MainWindow, BlockInterface;
    /// Holds ModalPlace and CallPlace, and is drawn as large as the scene in view.
    engine::WeakRef<engine::Object> OverScenes;
    /// For messages over everything that is open.
    engine::WeakRef<engine::Object> CallPlace;
    /// Shown beside the display's cut-outs, where the interface doesn't reach.
    engine::WeakRef<engine::Object> Cutouts;
    float verticalCutout = 0, horizontalCutout = 0;
    float m_scale = 1;
    int startPixelDragThreshold = 10;
    /// For testers: these show what WriteDebug() gets, and ZQCommon::m_log while m_logScreen is on.
    engine::WeakRef<engine::Text> DebugTextField, LogLabel;
    static inline bool m_touchToStart = false;

protected:
    void engineAwake() override;
    void engineUpdate() override;
    void engineLateUpdate() override;
    void engineDestroyed() override;

private:
    ZQTType measureType() const;
    ZQTOrientation measureOrientation() const;
    void measureShape();
    void sizeCanvas();
    static inline engine::WeakRef<ZQVRoot> m_current;
};

}  // namespace ZQ::Common
