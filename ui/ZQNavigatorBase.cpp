/*
 * Moves the player along a stack of scene layouts, and keeps a simpler stack for windows. open()
 * lets the visible scene leave, then loads, pushes and enters the new one; back() pops the top,
 * lets it leave and enters the one below. For an animated change, leave() and enter() list an
 * animation, and onUpdate() calls its end handler when the time is up. A scene's hooks may
 * navigate in the middle of all this, so top() and m_entered are compared again after them.
 */
#include "ui/ZQNavigatorBase.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQError.h"
#include "engine/Loop.h"
#include "engine/Utf8.h"
#include "engine/World.h"
#include "services/ZQVPrefabStorage.h"
#include "services/ZQWebBridge.h"
#include "ui/ZQVAnimBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQWindowBase.h"

namespace ZQ::Modules::Navigator {

namespace {

/// A scene can be gone before its layout is.
void step(const ZQVLayout& layout, void (ZQVSceneBase::*step)()) {
    if (ZQVSceneBase* scene = layout.m_scene) (scene->*step)();
}

}  // namespace

ZQNavigatorBase::ZQNavigatorBase(engine::Object* scenePlace) : m_scenePlace(scenePlace) {
    if (g_navigator)
        logErr("there is a navigator already");
    else
        g_navigator = this;
    // The loop keeps this function, perhaps for longer than the navigator lives, hence the weak
    // reference.
    engine::loop().inView = [self = engine::WeakRef<ZQNavigatorBase>(this)] { return self ? self->inView() : ""; };
}

ZQNavigatorBase::~ZQNavigatorBase() {
    if (g_navigator == this) g_navigator = nullptr;
}

bool ZQNavigatorBase::onStart() {
    logMsg("navigator start...");
    logMsg("navigator start ok");
    return true;
}

void ZQNavigatorBase::onStop() {
    logMsg("navigator stop...");
    // Also those that are still sliding out, which are no longer on the stack.
    auto layouts = m_layouts;
    // The end handler tells them apart: a covered scene that is still animated has onAnimHideEnd,
    // and is in m_layouts already.
    for (const auto& anim : animations)
        if (anim->onAnimFin == &ZQNavigatorBase::onAnimHideAndDestroyEnd) layouts.push_back(anim->m_layout);
    // Emptied before the scenes are destroyed, so that their hooks find neither a stack nor
    // animations. Scenes that were sliding out go first, then the stack from the top down.
    m_layouts.clear();
    animations.clear();
    for (auto layout = layouts.rbegin(); layout != layouts.rend(); ++layout)
        if (*layout) left(**layout, true);
    windowClose();
    m_windows.clear();
    m_windowContexts.clear();
    logMsg("navigator stop ok");
}

void ZQNavigatorBase::onDestroy() {
    if (g_navigator == this) g_navigator = nullptr;
    logMsg("navigator destroy ok");
}

ZQVLayout* ZQNavigatorBase::invalidStack() const {
    logErr("INVALID LAYOUT STACK");
    return nullptr;
}

ZQVSceneBase* ZQNavigatorBase::LastSceneInStack() {
    if (!top()) invalidStack();
    return top() ? top()->m_scene.get() : nullptr;
}

std::string ZQNavigatorBase::inView() const {
    const auto* modals = ZQVModalManager::manager();
    const int count = modals ? modals->modalCount() : 0;
    const std::string scene = top() ? top()->object().name() : "nothing";
    return count ? fmt::format("{} over {}", modals->modalGet(count - 1)->object().name(), scene) : scene;
}

ZQVSceneBase* ZQNavigatorBase::PrevSceneInStack() const {
    const auto below = m_layouts.size() < 2 ? nullptr : m_layouts[m_layouts.size() - 2].get();
    return below ? below->m_scene.get() : nullptr;
}

bool ZQNavigatorBase::isLastSceneInStack(const ZQVSceneBase* scene) {
    const auto* last = LastSceneInStack();
    return last && (last == scene || !last->isCreated() || !last->isOpened());
}

bool ZQNavigatorBase::isStacked(const ZQVSceneBase* scene) const {
    return std::any_of(m_layouts.begin(), m_layouts.end(),
                       [&](const auto& layout) { return layout && layout->m_scene == scene; });
}

bool ZQNavigatorBase::isLastScene() const {
    // With only the sceneAppLoad screen below, two layouts already count as the end of the way
    // back.
    if (m_layouts.size() < 2) return true;
    const auto* below = m_layouts[m_layouts.size() - 2].get();
    if (!below) return false;
    const std::string& name = below->object().name();
    const auto* known = ZQVPrefabStorage::getInstance();
    return engine::lowerCase(name).find("zqsappload") != std::string::npos ||
           (known && name == known->sceneAppLoad.name());
}

bool ZQNavigatorBase::canPressBack() const {
    const auto* app = ZQApplication::app();
    return noAnimPlaying() && !(app && app->isBackButtonLock());
}

ZQVLayout* ZQNavigatorBase::findLayout(std::string_view name) const {
    const std::string wanted = engine::lowerCase(std::string(name));
    for (auto layout = m_layouts.rbegin(); layout != m_layouts.rend(); ++layout)
        if (*layout && engine::lowerCase((*layout)->object().name()) == wanted) return *layout;
    return nullptr;
}

ZQVLayout* ZQNavigatorBase::gotoScene(const std::string& sceneName, const engine::Value& context) {
    ZQVObject* prefab = SceneNomByName(sceneName, context, way());
    if (m_disableAnimations) return gotoSceneNoAnimInternal(prefab, context);
    // The covered scene gets an animation of the same length, so that its hide ends, and it is
    // switched off, only when the slide is over.
    return gotoSceneInternal(prefab, anim<ZQVAnimFromRightToCenter>, anim<ZQVAnimNoAnim>, AnimDuration, context);
}

ZQVLayout* ZQNavigatorBase::gotoSceneNoAnim(const std::string& sceneName, const engine::Value& context) {
    return gotoSceneNoAnimInternal(SceneNomByName(sceneName, context, Instant), context);
}

ZQVLayout* ZQNavigatorBase::gotoSceneDownloading() {
    return gotoScene("ZQSDownloading");
}

ZQVLayout* ZQNavigatorBase::sceneBack(bool noanim) {
    if (isLastScene()) return backToPage();
    ZQVLayout* layout = noanim || m_disableAnimations
                            ? backSceneNoAnimInternal()
                            : backSceneInternal(anim<ZQVAnimNoAnim>, anim<ZQVAnimFromCenterToRight>, AnimDuration);
    // Scenes that ask for removal are passed over on the way back, each closed at once. The root
    // stays in any case.
    while (m_layouts.size() > 1 && top() && top()->m_scene && top()->m_scene->isNeedsRemove())
        layout = backSceneNoAnimInternal();
    return layout;
}

// Decides what going back means when no scene is left for it. Outside a web page the top scene
// just stays. Inside one, the page is asked to show the target, and a scene is opened for the
// meantime, or an error scene if the request fails. Without a parent nothing is asked.
ZQVLayout* ZQNavigatorBase::backToPage() {
    auto* app = ZQApplication::app();
    if (!app || !app->isWeb()) return top();
    auto* page = app->webBridge();
    const std::string target = page->m_targetContext["target"], parent = page->m_targetContext["parent"];
    if (parent.empty()) return nullptr;
    if (!page->jsTargetShow(target, parent, pageParameter())) {
        gotoScene("ZQSFatal", ZQError::errorTargetShowFailed);
        return nullptr;
    }
    return gotoScene("ZQSDownloadingWeb");
}

// Destroys scenes silently from the top down until the target is on top. With a null target, which
// scenePopToAndPush() passes if no name matches, it goes on to the root.
void ZQNavigatorBase::backTo(const ZQVLayout* target) {
    while (m_layouts.size() > 1 && top() != target) backSceneSilentInternal();
}

void ZQNavigatorBase::scenePopTo(const std::vector<std::string>& a) {
    ZQVLayout* target = nullptr;
    for (auto layout = m_layouts.rbegin(); layout != m_layouts.rend() && !target; ++layout)
        for (const auto& name : a)
            if (*layout && engine::lowerCase((*layout)->object().name()) == engine::lowerCase(name)) target = *layout;
    if (!target || target == top()) return;
    // The visible scene leaves last, and slides out over the others, which are gone by then.
    const auto visible = m_layouts.back();
    // From lobby, table, shop, gift back to table: gift is taken off, shop is destroyed, gift is
    // put back, and sceneBack() slides it away from table.
    m_layouts.pop_back();
    backTo(target);
    m_layouts.push_back(visible);
    sceneBack(false);
}

void ZQNavigatorBase::scenePopToAndPush(const std::vector<std::string>& a, const std::string& b, const engine::Value& c,
                                        const std::string& below, const engine::Value& belowContext) {
    if (m_layouts.size() < 2 || !top()) {
        invalidStack();
        return;
    }
    ZQVLayout* target = nullptr;
    // The order of the names decides, not the height in the stack as in scenePopTo().
    for (const auto& name : a)
        if (!target) target = findLayout(name);
    // If the visible scene is the target, it stays below the new one: else there would be no way back.
    if (target == top()) {
        gotoScene(b, c);
        return;
    }
    const auto visible = m_layouts.back();
    m_layouts.pop_back();
    backTo(target);
    // From lobby, table, shop with the target lobby, and with hall to go below game, the stack
    // becomes lobby, hall, game, shop. Going back then reveals game.
    if (!below.empty()) gotoSceneSilentInternal(SceneNomByName(below, belowContext, Silent), belowContext);
    gotoSceneSilentInternal(SceneNomByName(b, c, Silent), c);
    m_layouts.push_back(visible);
    // The other layouts were created after this one, so it has to be moved in front to slide away
    // over them.
    visible->object().toFront();
    sceneBack(false);
}

ZQVSceneBase* ZQNavigatorBase::loadScene(ZQVObject& prefab, const engine::Value& context) {
    auto* scene = prefab.instantiate<ZQVSceneBase>(nullptr);
    // construct() must leave m_layout set, as open() reads it right after.
    scene->construct(*this, prefab.object().name(), context);
    return scene;
}

ZQVLayout* ZQNavigatorBase::loadSceneLayout(ZQVObject& dsp) {
    return dsp.instantiate<ZQVLayout>(m_scenePlace);
}

ZQVLayout* ZQNavigatorBase::open(ZQVObject* prefab, const engine::Value& context, const Change& change) {
    // A template that is no scene must not close the visible one.
    if (!ZQVSceneBase::isScene(prefab)) return invalidStack();
    // While it leaves, a scene may open another one, or come back from there. Whatever is visible then is covered as
    // well.
    for (const ZQVLayout* covered = nullptr; top() && (top() != covered || m_entered == covered);) {
        // If the hook of the leaving scene opens another one, top() differs from covered and the
        // loop runs again for it. If the hook comes back to the same scene, m_entered equals
        // covered, and that scene has to leave once more.
        covered = top();
        m_entered = nullptr;
        leave(*top(), change, false);
    }
    ZQVLayout* layout = loadScene(*prefab, context)->m_layout;
    // Pushed before enter(), so that the scene's hooks find it on top and can navigate from there.
    m_layouts.push_back(layout);
    if (change.how != Silent)
        enter(*layout, change);
    else if (layout->m_scene)
        // the scene hasn't filled it yet, and it may be seen below the next one
        layout->m_scene->object().setActive(false);
    return layout;
}

ZQVLayout* ZQNavigatorBase::back(const Change& change) {
    if (m_layouts.size() < 2) {
        logErr("scene count < 2");
        return nullptr;
    }
    ZQVLayout* gone = top();
    // Popped before its hooks run, so that a scene opened by them lands on the revealed one, not
    // on the one that goes.
    m_layouts.pop_back();
    ZQVLayout* revealed = top();
    m_entered = nullptr;
    if (gone) leave(*gone, change, true);
    if (!revealed) return invalidStack();
    // While it left, the scene may have opened another one, or shown this one already.
    if (top() != revealed || m_entered == revealed) return top();
    // An animation still running for the revealed layout would otherwise call the scene's hooks
    // when it ends.
    if (change.how == Silent)
        clearSceneFromAnim(*revealed);
    else
        enter(*revealed, change);
    return top();
}

void ZQNavigatorBase::leave(ZQVLayout& layout, const Change& change, bool forever) {
    // Read before clearSceneFromAnim(), which makes the layout jump to the end of its slide. A
    // scene that is half in gives 0.5; it is put back there and slides out from that place.
    const float beside = ZQVAnimSlide::beside(layout);
    clearSceneFromAnim(layout);
    if (change.how == Animated) {
        if (forever) ZQVAnimSlide::put(layout, beside);  // if it was still sliding in, it leaves from there
        // Listed before the hook is called, so that a hook that navigates finds this animation and
        // can end it.
        animate(layout, change.hide(), change.length,
                forever ? &ZQNavigatorBase::onAnimHideAndDestroyEnd : &ZQNavigatorBase::onAnimHideEnd);
        step(layout, &ZQVSceneBase::ZQSceneHideBegin);
        return;
    }
    if (change.how == Instant) {
        step(layout, &ZQVSceneBase::ZQSceneHideBegin);
        step(layout, &ZQVSceneBase::ZQSceneHideEnd);
    }
    left(layout, forever);
}

void ZQNavigatorBase::left(ZQVLayout& layout, bool forever) {
    // A covered layout stays loaded but inactive, so that the player can return to it.
    if (!forever) return layout.object().setActive(false);
    step(layout, &ZQVSceneBase::ZQSceneDestroy);
    layout.object().destroy();
}

void ZQNavigatorBase::enter(ZQVLayout& layout, const Change& change) {
    // Noted before any hook runs, so that an open() or back() further up the call stack learns
    // that this layout was shown.
    m_entered = &layout;
    layout.object().setActive(true);
    // After a silent open() the scene itself is off, so activating the layout isn't enough.
    if (layout.m_scene) layout.m_scene->object().setActive(true);
    // A layout covered a moment ago may still have its hide animation, whose end would switch off
    // the scene that is now shown.
    clearSceneFromAnim(layout);
    ZQVAnimSlide::put(layout, 0);  // it may have left to a side
    if (change.how == Animated) animate(layout, change.show(), change.length, &ZQNavigatorBase::onAnimShowEnd);
    step(layout, &ZQVSceneBase::ZQSceneShowBegin);
    // ZQSceneShowBegin() may have opened another scene. This one has then been left, and must not
    // hear that it is shown.
    if (change.how == Instant && top() == &layout) step(layout, &ZQVSceneBase::ZQSceneShowEnd);
}

void ZQNavigatorBase::animate(ZQVLayout& layout, const AnimPtr& anim, float length, AnimEnd end) {
    anim->m_layout = &layout;
    anim->length = length;
    anim->onAnimFin = end;
    animations.push_back(anim);
    anim->zqStart();
    // Blocks touches at once: a press in this very frame would open a second scene.
    if (auto* root = ZQVRoot::current()) root->blockSceneTouch(true);
}

/// Ends a layout's animations early. They jump to their end, and the scene isn't notified of it.
void ZQNavigatorBase::clearSceneFromAnim(const ZQVLayout& os) {
    // zqStop() runs while the list is being erased from, so it must not add or remove animations.
    std::erase_if(animations, [&](const AnimPtr& anim) {
        if (anim->m_layout.get() != &os) return false;
        anim->zqStop();
        return true;
    });
}

/// Returns false if a hook has ended the animation meanwhile.
bool ZQNavigatorBase::remove(const ZQVAnimBase& anim) {
    return std::erase_if(animations, [&](const AnimPtr& listed) { return listed.get() == &anim; }) > 0;
}

void ZQNavigatorBase::onAnimShowEnd(ZQVAnimBase& anim) {
    // The animation stays listed during the hook, so noAnimPlaying() is still false there.
    if (anim.m_layout) step(*anim.m_layout, &ZQVSceneBase::ZQSceneShowEnd);
    remove(anim);
}

void ZQNavigatorBase::onAnimHideEnd(ZQVAnimBase& anim) {
    if (anim.m_layout) step(*anim.m_layout, &ZQVSceneBase::ZQSceneHideEnd);
    // If the hook has shown this layout again, enter() has removed the animation, and the layout
    // must stay active.
    if (remove(anim) && anim.m_layout) left(*anim.m_layout, false);
}

void ZQNavigatorBase::onAnimHideAndDestroyEnd(ZQVAnimBase& anim) {
    if (anim.m_layout) step(*anim.m_layout, &ZQVSceneBase::ZQSceneHideEnd);
    remove(anim);
    // This layout is off the stack and won't be shown again, so it is destroyed even if a hook has
    // ended the animation.
    if (anim.m_layout) left(*anim.m_layout, true);
}

void ZQNavigatorBase::onUpdate(std::int64_t) {
    // Runs before the animations move, so touches are freed one update after the last of them has
    // ended.
    if (auto* root = ZQVRoot::current()) root->blockSceneTouch(!animations.empty());
    // The entering scene is last in the list, and is notified first.
    const auto running = animations;
    for (auto anim = running.rbegin(); anim != running.rend(); ++anim) {
        // Handlers change the list, so a copy is walked through. What an earlier handler has ended
        // is skipped, and what it has added waits for the next update.
        const bool listed = std::find(animations.begin(), animations.end(), *anim) != animations.end();
        if (listed && (*anim)->zqUpdate(engine::world().realDelta())) (this->*(*anim)->onAnimFin)(**anim);
    }
}

void ZQNavigatorBase::windowPush(const std::string& name, const engine::Value& context) {
    windowPush(windowByName(name, context), context);
}

void ZQNavigatorBase::windowPush(ZQWindowBase* prefab, const engine::Value& context) {
    if (!prefab) {
        invalidStack();
        return;
    }
    // The covered window is destroyed, but its template and context stay, and windowPop() builds
    // it anew from them.
    windowClose();
    m_windows.push_back(prefab);
    if (!context.empty()) m_windowContexts[prefab->object().name()] = context;
    windowOpen();
}

void ZQNavigatorBase::windowPop() {
    if (m_windows.size() < 2) return;
    windowClose();
    m_windowContexts.erase(m_windows.back()->object().name());
    m_windows.pop_back();
    windowOpen();
}

void ZQNavigatorBase::windowPopTo(const std::string& name, const engine::Value& context) {
    const auto isWanted = [&](const ZQWindowBase* prefab) {
        return engine::lowerCase(prefab->object().name()) == engine::lowerCase(name);
    };
    // The top window doesn't count as a match. As one is known to lie below, the loop ends before
    // the list is empty: from menu, shop, gift to menu it drops gift and shop.
    if (m_windows.size() < 2 || std::none_of(m_windows.begin(), m_windows.end() - 1, isWanted)) return;
    windowClose();
    do {
        m_windowContexts.erase(m_windows.back()->object().name());
        m_windows.pop_back();
    } while (!isWanted(m_windows.back()));
    if (!context.empty()) m_windowContexts[m_windows.back()->object().name()] = context;
    windowOpen();
}

ZQWindowBase* ZQNavigatorBase::loadWindow(ZQWindowBase* prefab, const engine::Value& context) {
    if (!prefab) return nullptr;
    auto* window = prefab->instantiate<ZQWindowBase>(nullptr);
    if (window) window->construct(*this, prefab->object().name(), context);
    return window;
}

void ZQNavigatorBase::windowOpen() {
    ZQWindowBase* prefab = m_windows.back();
    const auto context = m_windowContexts.find(prefab->object().name());
    m_currentWindow = loadWindow(prefab, context == m_windowContexts.end() ? engine::Value() : context->second);
    // Tested before each step, since the step before may have closed the window.
    if (m_currentWindow) m_currentWindow->create(m_currentWindow->context());
    if (m_currentWindow) m_currentWindow->showBegin();
    if (m_currentWindow) m_currentWindow->showEnd();
}

void ZQNavigatorBase::windowClose() {
    // Cleared first, so that a hook that closes the window again finds none.
    const auto window = std::exchange(m_currentWindow, nullptr);
    if (!window) return;
    window->hideBegin();
    window->hideEnd();
    window->destroy();
    window->object().destroy();
}

}  // namespace ZQ::Modules::Navigator
