/*
 * Fades out the start curtain and then hands over to the navigator. Two things must have happened
 * first, in either order: the fade has ended and the application is open. Both are reported by
 * events that lead to showNextScene(), which checks the two conditions itself and goes on once.
 */
#include "screens/ZQSAppLoad.h"

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Screen.h"
#include "engine/Sprite.h"
#include "engine/World.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"

static const auto declaration = engine::Class<ZQSAppLoad>("ZQSAppLoad")
                                    .base<ZQVSceneBase>()
                                    .field("Top", &ZQSAppLoad::Top)
                                    .field("Bottom", &ZQSAppLoad::Bottom)
                                    .field("Left", &ZQSAppLoad::Left)
                                    .field("Right", &ZQSAppLoad::Right)
                                    .field("BG", &ZQSAppLoad::BG)
                                    .field("m_animEnable", &ZQSAppLoad::m_animEnable);

static engine::Color clear(engine::Color color) {
    color.a = 0;
    return color;
}

static engine::Color between(const engine::Color& from, const engine::Color& to, float at) {
    // The fade's time runs past 1, so it is limited here. At 0.25, an alpha going from 1 to 0
    // becomes 0.75.
    at = std::clamp(at, 0.f, 1.f);
    const auto mix = [at](float a, float b) { return a + (b - a) * at; };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

void ZQSAppLoad::OnZQSceneCreate() {
    // The start colours come from the template. Top stands for the other bars, which copy its
    // colour in animSpash().
    TopBottomAlphaStart = Top->color();
    TopBottomAlphaEnd = clear(TopBottomAlphaStart);
    SplashAlphaStart = BG->color();
    SplashAlphaEnd = clear(SplashAlphaStart);
    if (!engine::Screen::visible()) return;
    // Textures of the next scenes are read during the fade, or these scenes would begin with a standstill.
    for (const char* name : {"icons/back", "lobby/card_shape"})
        if (const auto sprite = engine::sprites::find(name)) sprite->texture->prepare();
}

void ZQSAppLoad::OnZQSceneOpen() {
    eventSign(ZQApplication::eventOpen, &ZQSAppLoad::onApplicationOpen);
    eventSign(eventShowNextScene, &ZQSAppLoad::onShowNextScene);
    // Without the animation, animSpash() returns early and sends nothing, so the event has to come
    // from here.
    if (!m_animEnable) eventDelay(eventShowNextScene, this);
}

void ZQSAppLoad::OnZQSceneClose() {
    eventUnsign(ZQApplication::eventOpen, &ZQSAppLoad::onApplicationOpen);
    eventUnsign(eventShowNextScene, &ZQSAppLoad::onShowNextScene);
}

void ZQSAppLoad::onApplicationOpen(ZQEvent& e) {
    // If the curtain is still fading, this does nothing, and the event at the end of the fade
    // tries again.
    if (e.isOk()) showNextScene();
}

void ZQSAppLoad::onShowNextScene(ZQEvent& e) {
    if (e.isOk()) showNextScene();
}

bool ZQSAppLoad::animSpash() {
    // A long frame must not swallow the fade.
    constexpr float longest = 0.016f, longestAgain = 0.05f;
    if (!isAnimSpashRun() || !m_created) return true;
    const float passed = engine::world().gameDelta();
    // A frame of half a second counts as 0.016, too. From a full alpha, the fade thus takes at
    // least 62 frames, until m_animTime is above 0.98.
    m_animTime += std::min(passed, longest);
    BG->setColor(between(SplashAlphaStart, SplashAlphaEnd, m_animTime));
    Top->setColor(between(TopBottomAlphaStart, TopBottomAlphaEnd, m_animTime));
    if (m_animPassed) {
        // With frames of 0.016 s the time now grows by 0.064 a frame, so 16 frames are enough. The
        // bars vanish at once.
        m_animTime += 3 * std::min(passed, longestAgain);
        Top->setColor(TopBottomAlphaEnd);
    }
    for (engine::Image* bar : {Bottom.get(), Left.get(), Right.get()})
        if (bar) bar->setColor(Top->color());
    m_animFinished = BG->color().a < 0.02f;
    // Sent during the whole fade, but showNextScene() refuses until m_animFinished is set. The
    // event of the last frame is the one that counts.
    eventDelay(eventShowNextScene, this);
    return m_animFinished;
}

bool ZQSAppLoad::showNextScene() {
    // Both events may arrive after the fade. m_animFinished2 keeps the second from navigating
    // again.
    if (isAnimSpashRun() || m_animFinished2) return false;
    auto* app = ZQApplication::app();
    if (!app->isOpen()) {
        logErr("application is not start");
        return false;
    }
    ZQVRoot::current()->onDetectSafeArea();
    // Logs on before the first entry scene asks who was here last; the lobby then opens over it.
    if (startOptions().logon == "guest") app->session()->logonGuest();
    if (!app->navigator()->gotoDefaultScene()) {
        logErr("goto default scene failed");
        return false;
    }
    // Set after success alone, so a failed attempt can be repeated by a later event.
    m_animPassed = m_animFinished2 = true;
    return true;
}
