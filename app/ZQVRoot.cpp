/*
 * Runs the application's life from the engine's frame callbacks: the root measures the device,
 * fits the canvas to it, creates the application and then updates it once a frame. m_current marks
 * the root that has started, and start(), stop() and the cutout functions depend on it. Type and
 * orientation must be settled before measureShape() and sizeCanvas() run, in that order, because
 * the canvas is chosen by all three. A resized window just repeats the measuring, while rotate()
 * also restarts the application.
 */
#include "app/ZQVRoot.h"

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQEventManager.h"
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Dropdown.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Parts.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "engine/World.h"
#include "services/ZQFile.h"
#include "social/chat/Conversation.h"
#include "ui/ScaledFill.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVSoundPlayer.h"

namespace ZQ::Common {
namespace {

// Ties each quoted name to a member. The two are separate, so renaming a member in the code does
// not change the quoted name.
const engine::Class<ZQVRoot> declaration = engine::Class<ZQVRoot>("ZQ::Common::ZQVRoot")
                                               .field("m_targetName", &ZQVRoot::m_targetName)
                                               .field("m_rotation", &ZQVRoot::m_rotation)
                                               .field("m_testCutout", &ZQVRoot::m_testCutout)
                                               .inSomeTemplate("Sounds", &ZQVRoot::Sounds)
                                               .field("NavigatorPlace", &ZQVRoot::NavigatorPlace)
                                               .field("ModalPlace", &ZQVRoot::ModalPlace)
                                               .field("OverScenes", &ZQVRoot::OverScenes)
                                               .field("CallPlace", &ZQVRoot::CallPlace)
                                               .field("MainWindow", &ZQVRoot::MainWindow)
                                               .field("BlockInterface", &ZQVRoot::BlockInterface)
                                               .field("Cutouts", &ZQVRoot::Cutouts)
                                               .inSomeTemplate("DebugTextField", &ZQVRoot::DebugTextField)
                                               .inSomeTemplate("LogLabel", &ZQVRoot::LogLabel);

void log(const std::string& text) {
    ZQCommon::log("ZQVRoot", text);
}

/// Stores the layout that the player has chosen for their window: "phone" or "pad".
constexpr const char* layoutFile = "device/layout";

// Indexed by m_type in rotate(), so the order must follow the values of ZQTType.
constexpr const char* typeNames[] = {"ZQTTypeUnknown", "ZQTTypePhone", "ZQTTypePad", "ZQTTypePc"};

}  // namespace

float ZQVRoot::dpi() const {
    return engine::deviceInfo().dpi;
}
// Asked anew on each call and not stored, which is how engineUpdate() notices that a window has
// been resized.
int ZQVRoot::width() const {
    return engine::deviceInfo().width;
}
int ZQVRoot::height() const {
    return engine::deviceInfo().height;
}

void ZQVRoot::engineAwake() {
    engine::world().setFrameRate(-1);
    engine::loop().pauseChanged.connect(this, &ZQVRoot::paused);
}

void ZQVRoot::engineUpdate() {
    // Tried again on each frame while start() refuses for want of a screen size, since m_current
    // is still null then. The application gets its first update on the next frame.
    if (!m_touchToStart && !m_current) {
        log("root try to start");
        start();
        log("root started");
        return;
    }
    auto* app = ZQApplication::app();
    // Without an active application the rest of the frame is skipped, including the check of the
    // orientation and the Back key.
    if (!app || !app->isActive() || !app->isCreate()) return;
    // A phone's screen turns when the client asks for it, a window when the player resizes it.
    if (m_orientation != measureOrientation()) {
        // Set before the canvas is sized, which reads it. The type is not measured again, so a
        // phone layout stays one when its window is turned.
        m_orientation = measureOrientation();
        measureShape();
        sizeCanvas();
    }
    engine::setText(LogLabel, ZQCommon::m_logScreen ? ZQCommon::m_log : "");
    app->update();
    if (!engine::input().wentDown(engine::Key::Back)) return;
    auto* focused = engine::input().focused();
    auto* edited = focused ? focused->get<engine::TextInput>() : nullptr;
    // One press does one thing, from the innermost outwards: an open list, the smiles, the text
    // being edited, and last the "escape" event. Without the chain a single press could close a
    // list and reach the handlers of "escape" too.
    if (auto* list = engine::Dropdown::opened())
        list->close();
    else if (Conversation::closeSmilesOnTop())
        return;  // the player goes on writing
    else if (edited && edited->editing())
        engine::input().focus(nullptr);  // ends the editing, and calls the handlers of its end
    else if (auto* manager = ZQEventManager::manager())
        manager->eventSend(this, "escape", {});
}

// Passes the scale of the topmost scene's layout on to OverScenes every frame, so a changed scale
// is followed. The stack is asked for its last scene only when it holds one.
void ZQVRoot::engineLateUpdate() {
    auto* navigator = ZQNavigatorBase::navigator();
    const auto* scene = navigator && navigator->sceneCount() ? navigator->LastSceneInStack() : nullptr;
    if (scene && scene->m_layout && OverScenes)
        fillScaled(OverScenes->transform(), scene->m_layout->transform().scale().x);
}

// A root that is not the current one must leave the running application alone when it goes.
void ZQVRoot::engineDestroyed() {
    if (m_current == this) stop();
}

void ZQVRoot::paused(bool pause) {
    auto* app = ZQApplication::app();
    // The engine can report a pause before the application has been created; there is nothing to
    // put to sleep then.
    if (!app || !app->isCreate()) return;
    if (pause)
        app->sleep();
    else
        app->wake();
}

void ZQVRoot::start() {
    if (m_current) return;
    log("starting...");
    if (width() < 1 && height() < 1) {
        log("start failed - bad conditions to launch");
        return;
    }
    // Set before the application is created. If creating or starting it fails below, m_current
    // stays set and engineUpdate() does not try again on each frame.
    m_current = this;
    m_scaler = get<engine::CanvasScaler>();
    // measureShape() changes this for long and wide screens alone, so the ordinary shape has to be
    // set first.
    m_screen = ZQTScreenOrdinary;
    m_orientation = ZQTOrientationUniversal;
    engine::input().multiTouch = false;
    // Keeps the unscaled threshold: sizeCanvas() multiplies it by the scale, and stop() puts it
    // back.
    startPixelDragThreshold = engine::input().dragThreshold;
    m_type = measureType();
    m_orientation = measureOrientation();
    // A stored choice overrides the measured type. "pad" is accepted in a landscape window only; a
    // missing file or other content leaves the measured type.
    if (ZQFileString chosen; startOptions().keepsWindow() && chosen.load(layoutFile)) {
        if (chosen.contentString() == "phone") m_type = ZQTTypePhone;
        if (chosen.contentString() == "pad" && isLandscape()) m_type = ZQTTypePad;
    }
    measureShape();
    sizeCanvas();
    log("start ok");

    auto* app = ZQApplication::appCreate(m_targetName);
    // The order is create, start, wake, open, and a failure in one of the first two skips the
    // rest, sounds included.
    if (!app || !app->create() || !app->start(1)) return;
    app->wake();
    app->open();
    if (Sounds) {
        auto* player = Sounds->get<ZQVSoundPlayer>();
        m_sounds = player;
        if (player) player->create(m_targetName);
    } else {
        // Without a Sounds object the root carries a plain ZQAbstractSoundPlayer itself, so the
        // application still gets a player.
        m_sounds = object().add<ZQAbstractSoundPlayer>();
    }
    app->setSounds(m_sounds);
}

/// Less than 1 for desktop windows wider than `usual` points: one that is twice as wide has letters only 1.4 times as
/// large. A point is 1/96 inch if the screen's dpi is known.
float ZQVRoot::barSceneScale() {
    constexpr float usual = 1280, pointsPerInch = 96;
    const engine::DeviceInfo& machine = engine::deviceInfo();
    // With dpi 192 the density is 2, so a usable width of 3840 is 1920 points and the result is
    // the root of 1280 / 1920, about 0.82. At 1280 points or fewer it is 1.
    const float density = machine.dpi > 0 ? machine.dpi / pointsPerInch : engine::Screen::density();
    const float points = engine::Canvas::usableWidth() / density;
    return machine.kind == engine::DeviceInfo::Kind::Desktop && points > usual ? std::sqrt(usual / points) : 1;
}

/// Decides by the diagonal in inches. If the density is unknown, a phone counts as a phone, and a desktop as a pad. But
/// an upright window counts as a phone, since a pad would ask for another layout at every start. A desktop has a
/// density only if it was started as another device.
ZQVRoot::ZQTType ZQVRoot::measureType() const {
    const engine::DeviceInfo& machine = engine::deviceInfo();
    const bool upright = !machine.headless && height() > width();
    if (dpi() <= 0) return upright || machine.kind == engine::DeviceInfo::Kind::Phone ? ZQTTypePhone : ZQTTypePad;
    const auto w = static_cast<float>(width()), h = static_cast<float>(height());
    // 1080 x 2400 at 400 dpi has a diagonal of about 2632 pixels or 6.6 inches, a phone. The
    // diagonal is the same either way up, so with a known dpi turning the screen does not change
    // the type.
    return std::sqrt(w * w + h * h) / dpi() >= 6.9f ? ZQTTypePad : ZQTTypePhone;
}

ZQVRoot::ZQTOrientation ZQVRoot::measureOrientation() const {
    // A square window counts as landscape.
    return height() > width() ? ZQTOrientationPortrait : ZQTOrientationLandscape;
}

void ZQVRoot::measureShape() {
    // Converted first, since whole numbers would lose the fraction: 1920 / 1080 must give 1.78,
    // which is wide, and not 1. At 2048 x 1536 the ratio is 1.33, and m_screen keeps its value.
    const auto w = static_cast<float>(width()), h = static_cast<float>(height());
    if (h / w > 1.5f)
        m_screen = ZQTScreenLong;
    else if (w / h > 1.5f)
        m_screen = ZQTScreenWide;
}

void ZQVRoot::sizeCanvas() {
    if (auto* list = engine::Dropdown::opened()) list->close();  // it stays where it was opened
    const bool land = isLandscape();
    if (m_scaler && m_type != ZQTTypeUnknown) {
        const auto size =
            isPhone() ? (land ? ZQConfig::phoneLandByTarget(m_targetName) : ZQConfig::phonePortByTarget(m_targetName))
            : isPad() ? (land ? ZQConfig::padLandByTarget(m_targetName) : ZQConfig::padPortByTarget(m_targetName))
                      : (land ? ZQConfig::pcLandByTarget(m_targetName) : ZQConfig::pcPortByTarget(m_targetName));
        // A scene with units of its own keeps them.
        const engine::Vec2 usual(m_widthReferenceDefault, m_heightReferenceDefault);
        // Zero means that no size has been set yet. Otherwise the scaler is changed only if it
        // still holds what this method set last; a different reference belongs to a scene.
        if (usual == engine::Vec2(0) || m_scaler->reference() == usual)
            m_scaler->setReference({size.width, size.height});
        m_scaler->setMatch(size.match);
        // Stored even if the scene's units were kept, since onDetectSafeArea() converts with these
        // values.
        m_widthReferenceDefault = size.width;
        m_heightReferenceDefault = size.height;
    }
    // The smallest size that may remain after division by the scale: 576 x 1024 upright, 1024 x
    // 576 in landscape, and 320 x 480 for wide screens.
    int minWidth = 576, minHeight = 1024;
    if (m_type != ZQTTypeUnknown && isWide()) {
        minWidth = 320;
        minHeight = 480;
    } else if (m_type != ZQTTypeUnknown && land) {
        std::swap(minWidth, minHeight);
    }
    int scale = 1;
    // Takes the last candidate before the first that makes a side too small. A wide 1920 x 1080
    // passes 2 with 960 x 540 and fails 3, where the height of 360 is below 480, so the scale is
    // 2. A window too small even for 1 keeps 1.
    for (const int candidate : {1, 2, 3, 4, 6, 8}) {
        if (height() / candidate < minHeight || width() / candidate < minWidth) break;
        scale = candidate;
    }
    m_scale = static_cast<float>(scale);
    // Calculated from the stored threshold and not from the current one, which would grow with
    // every call.
    engine::input().dragThreshold = scale * startPixelDragThreshold;
}

// A coroutine, since the new size is measured only after the frame has ended. It sets type and
// orientation as wished, turns the screen, sizes the canvas and restarts the application.
engine::Routine ZQVRoot::rotate() {
    log("rotate...");
    switch (m_rotationLayout) {
        // Steps through the layouts. Where the device measures as a pad, an upright phone layout
        // becomes a phone in landscape, then a pad in landscape, then upright again. Where it
        // measures as a phone, the pad step is left out.
        case 0:
            if (isPortrait()) {
                m_orientation = ZQTOrientationLandscape;
            } else if (isPad() || measureType() == ZQTTypePhone) {
                m_type = ZQTTypePhone;
                m_orientation = ZQTOrientationPortrait;
            } else {
                m_type = ZQTTypePad;
                m_orientation = ZQTOrientationLandscape;
            }
            break;
        case 1:
            m_type = ZQTTypePad;
            m_orientation = ZQTOrientationLandscape;
            break;
        case 2:
            m_type = ZQTTypePhone;
            m_orientation = ZQTOrientationLandscape;
            break;
        case 3:
            m_type = ZQTTypePhone;
            m_orientation = ZQTOrientationPortrait;
            break;
        default: break;
    }
    // start() reads this choice back. The orientation is not stored.
    if (startOptions().keepsWindow()) {
        ZQFileString chosen;
        chosen.contentStringSet(isPhone() ? "phone" : "pad");
        chosen.save(layoutFile);
    }
    engine::Screen::turn(isLandscape());
    co_await engine::endOfFrame();
    // measureShape() reads the device's width and height, so it has to come after the turn and the
    // wait. If the window does not follow the turn, engineUpdate() sets m_orientation back to what
    // it measures.
    measureShape();
    sizeCanvas();
    log("rotate ok");
    engine::logInfo("m_type={}", typeNames[m_type]);
    // The root calls the application's update. This code runs at the end of a frame, and so never inside that update.
    if (auto* app = ZQApplication::app(); app && app->isCreate()) {
        // The application object stays the same, so create() is not repeated.
        app->stop();
        app->start(1);
    }
}

// Undoes start(). Once m_current is null, the next engineUpdate() starts again by itself unless
// m_touchToStart is set.
void ZQVRoot::stop() {
    if (!m_current || !ZQApplication::app()) return;
    log("stoping...");
    ZQApplication::appDestroy();
    m_type = ZQTTypeUnknown;
    m_screen = ZQTScreenUnknown;
    m_orientation = ZQTOrientationUnknown;
    m_scale = 1;
    engine::input().dragThreshold = startPixelDragThreshold;  // the next start scales it again
    m_scaler = nullptr;
    m_current = nullptr;
    log("stoped ok");
}

void ZQVRoot::onCreateTouch() {
    if (!ZQApplication::app()) start();
}

// stop() tests for the application again, so it does no harm if that has gone before the delayed
// call.
void ZQVRoot::onDestroyTouch() {
    // Called later, since the caller may be inside the application's own update.
    if (ZQApplication::app()) callLater(&ZQVRoot::stop, 0);
}

void ZQVRoot::onRotateTouch() {
    if (ZQApplication::app()) run(rotate());
}

// The layout is remembered, so a later onRotateTouch() without an argument uses it again. 1 to 3
// name a fixed layout, 0 steps on, and another number changes neither type nor orientation but
// still restarts the application.
void ZQVRoot::onRotateTouch(int layout) {
    if (!ZQApplication::app()) return;
    m_rotationLayout = layout;
    run(rotate());
}

void ZQVRoot::onDetectSafeArea() {
    const auto& machine = engine::deviceInfo();
    float inset = 0;
    // The shorter side of the last cutout is taken as its depth.
    if (!machine.cutouts.empty()) inset = std::min(machine.cutouts.back().width, machine.cutouts.back().height);
    const engine::Rect& safe = machine.safeArea;
    // With no cutout, or one below 10, the margin of the safe area is converted to canvas units: a
    // margin of 100 beside a safe area 1080 high, with a reference of 1152, gives 100 * 1152 /
    // 1080, about 107. The tests for width and height also prevent a division by zero.
    if (inset < 10 && safe.width > 0 && safe.height > 0)
        inset = std::max(safe.x, safe.y) * std::min(m_widthReferenceDefault, m_heightReferenceDefault) /
                std::min(safe.width, safe.height);
    if (m_testCutout) inset = 100;
    if (inset <= 0) return;
    // In landscape the inset applies to the horizontal axis, upright to the vertical one, and the
    // other stays 0. Opposite sides get the same amount, which keeps the content centred.
    const engine::Vec2 by = isLandscape() ? engine::Vec2(inset, 0) : engine::Vec2(0, inset);
    for (engine::Object* area : {MainWindow.get(), ModalPlace.get(), CallPlace.get()})
        if (area) area->transform().setOffsets(by, -by);
    horizontalCutout = by.x;
    verticalCutout = by.y;
    showCutouts();
}

// Works on the started root, so it does nothing before start() and after stop().
void ZQVRoot::showCutouts() {
    if (m_current && m_current->Cutouts) m_current->Cutouts->setActive(true);
}

void ZQVRoot::hideCutouts() {
    if (m_current && m_current->Cutouts) m_current->Cutouts->setActive(false);
}

// Calls are not counted: one call with false lifts the block, however many asked for it.
void ZQVRoot::blockSceneTouch(bool block) {
    if (BlockInterface) BlockInterface->setActive(block);
}

void ZQVRoot::WriteDebug(const std::string& text) {
    if (!DebugTextField) return;
    std::string all = DebugTextField->text() + text + "\n";
    if (all.size() > 2000) {
        // Sizes are in bytes. Past 2000 about the last 1000 are kept, so the text is not cut again
        // at every line. The start then moves past UTF-8 continuation bytes, since a cut inside a
        // Cyrillic letter, which takes two bytes, would leave invalid text.
        std::size_t from = all.size() - 1000;
        while (from < all.size() && (static_cast<unsigned char>(all[from]) & 0xC0) == 0x80) ++from;
        all.erase(0, from);
    }
    DebugTextField->setText(std::move(all));
}

}  // namespace ZQ::Common
