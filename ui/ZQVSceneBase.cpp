/*
 * Leads a scene through its life, with flags that decide which step may run. construct() builds
 * the layout and hangs the scene into it; once both are awake, onAwake() creates and opens the
 * scene. The show steps first catch up on creating and opening, and the end of hiding leads to
 * closing. Hooks may call back into the navigator or into these steps, so the flags change before
 * most hooks and are tested again after them. The layout is told of opening, leaving and closing
 * alongside the hooks.
 */
#include "ui/ZQVSceneBase.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVPickerBase.h"

namespace ZQ::Modules::Navigator {

static const auto sceneLayout =
    engine::Class<ZQVSceneLayout>("ZQ::Modules::Navigator::ZQVSceneLayout").field("layout", &ZQVSceneLayout::m_layout);
static const auto scene = engine::Class<ZQVSceneBase>("ZQ::Modules::Navigator::ZQVSceneBase")
                              .base<ZQVObject>()
                              .operation("backButtonPress", &ZQVSceneBase::backButtonPress);

/// The template that an object's view chooses for this device; null if there is none.
static const engine::Object* chosen(const engine::Object* prefab) {
    auto* view = prefab ? prefab->get<ZQVObject>() : nullptr;
    return view ? view->getPrefab() : nullptr;
}

// Walks from the view to its template for this device, and from there to the layout's. construct()
// follows the layout reference without null checks, so it needs a template that passes here.
bool ZQVSceneBase::isScene(const ZQVObject* prefab) {
    const engine::Object* scene = chosen(prefab ? &prefab->object() : nullptr);
    const auto* kind = scene && scene->get<ZQVSceneBase>() ? scene->get<ZQVSceneLayout>() : nullptr;
    const engine::Object* layout = kind ? chosen(kind->m_layout) : nullptr;
    return layout && layout->get<ZQVLayout>();
}

/// Called when the scene's view awakes, and when its layout does. The later call finds both awake.
void ZQVSceneBase::onAwake(ZQVObject&) {
    if (!m_layout || !m_layout->isAwake() || !isAwake() || m_created) return;
    ZQSceneCreate();
    ZQSceneOpen();
}

bool ZQVSceneBase::construct(ZQNavigatorBase& navigator, const std::string& name, engine::Value context) {
    // The navigator reference doubles as the mark that construction was done.
    if (m_navigator) return false;
    logMsg(fmt::format("construct '{}' {}", name, uniqueId()));
    m_navigator = &navigator;
    m_created = m_opened = false;
    object().setName(name + " scene");
    this->context(std::move(context));
    m_layout = get<ZQVSceneLayout>()->m_layout->get<ZQVObject>()->instantiate<ZQVLayout>(nullptr);
    m_layout->construct(*this);
    m_layout->object().setName(name);
    m_layout->object().setParent(navigator.m_scenePlace);
    // The scene hangs below its layout, hence ZQSceneDestroy() destroys just the layout's object.
    object().setParent(m_layout->mainContentPlace);
    onConstruct();
    return true;
}

void ZQVSceneBase::step(const char* name) const {
    logMsg(fmt::format("scene {} '{}'", name, object().name()), "blue");
}

bool ZQVSceneBase::onTop() const {
    return !destroyed_ && m_navigator && m_navigator->isLastSceneInStack(this);
}

bool ZQVSceneBase::isInView() const {
    if (destroyed_ || m_hiding || !m_navigator) return false;
    const auto& stack = m_navigator->m_layouts;
    // Compared by layout, since the navigator's stack holds layouts. A scene whose layout is
    // stacked below another one is not in view.
    const auto own = [this](const auto& layout) { return layout.get() == m_layout.get(); };
    return std::none_of(stack.begin(), stack.end(), own) || own(stack.back());  // not stacked yet, or on top
}

void ZQVSceneBase::ZQSceneCreate() {
    if (m_created || destroyed_ || !isAwake()) return;
    eventSign(ZQApplication::eventScreen, &ZQVSceneBase::onScreenEvent);
    m_created = true;
    step("create");
    OnZQSceneCreate();
}

void ZQVSceneBase::ZQSceneOpen() {
    if (!m_created || m_opened) return;
    // Set before the hook, so a hook that leads back here doesn't open the scene a second time.
    m_opened = true;
    step("open");
    // Reset on each opening, so a topic from an earlier one doesn't linger.
    m_help = "Help";
    OnZQSceneOpen();
    // The hook may have closed or destroyed the scene; the layout must not be told of an opening
    // then.
    if (m_opened) m_layout->sceneOpen();
}

void ZQVSceneBase::ZQSceneShowBegin() {
    ZQSceneCreate();
    if (m_hiding) ZQSceneHideEnd();  // shown again before it was gone: it is closed first, and opens like any other
    if (!onTop()) return;
    ZQSceneOpen();
    // Its own open hook may have led to another scene.
    if (!onTop()) return;
    m_showing = true;
    step("show begin");
    OnZQSceneShowBegin();
}

void ZQVSceneBase::ZQSceneShowEnd() {
    ZQSceneCreate();
    // An end without a begin is ignored, for example when ZQSceneShowBegin() gave up because
    // another scene was on top.
    if (!m_showing) return;
    if (onTop()) ZQSceneOpen();
    // Opening runs a hook too, and that hook may have destroyed the scene, which clears m_showing.
    if (!m_showing) return;
    step("show end");
    OnZQSceneShowEnd();
    m_showing = false;
}

void ZQVSceneBase::ZQSceneHideBegin() {
    if (m_hiding) return;
    m_hiding = true;
    // Pickers are modals outside the scene's own layout, so they would stay open over the next
    // scene.
    if (auto* app = ZQApplication::app(); app && app->modalmanager())
        app->modalmanager()->modalHide<ZQVPickerBase>(true);
    step("hide begin");
    m_layout->sceneLeave();
    OnZQSceneHideBegin();
}

void ZQVSceneBase::ZQSceneHideEnd() {
    step("hide end");
    if (!m_hiding) return;
    OnZQSceneHideEnd();
    // A hook that destroyed the scene has cleared the flag, and there is nothing left to close.
    if (!m_hiding) return;
    m_hiding = false;
    ZQSceneClose();
}

void ZQVSceneBase::ZQSceneClose() {
    if (!m_created || !m_opened) return;
    // Cleared first, so that a nested call returns at the check above and the hooks run once per
    // opening.
    m_opened = false;
    step("close");
    m_layout->sceneClose();
    OnZQSceneClose();
}

void ZQVSceneBase::ZQSceneDestroy() {
    // Set even if the scene was never created, so that a late awake can't create it any more.
    destroyed_ = true;
    if (!m_created) return;
    m_created = m_opened = m_showing = m_hiding = false;
    step("destroy");
    OnZQSceneDestroy();
    // Comes after the hook, so whatever the hook itself still schedules or signs is dropped as
    // well.
    eventUnscheduleAll();
    eventUnsignAll();
    m_layout->object().destroy();
}

ZQVSceneBase* ZQVSceneBase::prevScene() const {
    // The scene doesn't pass itself along, so the answer depends on the navigator's stack and not
    // on which scene asks.
    return m_navigator->PrevSceneInStack();
}

void ZQVSceneBase::onScreenEvent(ZQEvent&) {
    const auto* app = ZQApplication::app();
    onScreen(app->width(), app->height());
}

void ZQVSceneBase::onHardBackButtonPress() {
    m_navigator->sceneBack(false);
}
void ZQVSceneBase::onNavbarProfileButtonPress() {
    m_navigator->gotoScene("ZQSProfileMy");
}
void ZQVSceneBase::onNavbarTopButtonPress() {
    m_navigator->gotoScene("ZQSTop");
}
void ZQVSceneBase::onNavbarBackButtonPress() {
    m_navigator->sceneBack(false);
}
void ZQVSceneBase::onNavbarBankButtonPress() {
    m_navigator->gotoScene("ZQSBank");
}
void ZQVSceneBase::onNavbarAwardButtonPress() {
    m_navigator->gotoScene("ZQSUserAward", m_navigator->me());
}
void ZQVSceneBase::onNavbarGiftButtonPress() {
    m_navigator->gotoScene("ZQSUserGift", m_navigator->me());
}
void ZQVSceneBase::onNavbarMessageButtonPress() {
    m_navigator->gotoScene("ZQSCommunication");
}
void ZQVSceneBase::onNavbarInfoButtonPress() {
    m_navigator->gotoScene("ZQSHelpTopic");
}
void ZQVSceneBase::onToolbarBankButtonPress() {
    m_navigator->gotoScene("ZQSBank");
}
void ZQVSceneBase::onToolbarProfileButtonPress() {
    m_navigator->gotoScene("ZQSMiniProfileMy");
}
void ZQVSceneBase::onToolbarInfoButtonPress() {
    m_navigator->gotoScene("ZQSHelpTopic");
}

void ZQVSceneBase::setCaption(const std::string& text) {
    m_layout->setCaption(text);
}

void ZQVSceneBase::barButton(Button button, Change change) {
    m_layout->barButton(button, change);
}

}  // namespace ZQ::Modules::Navigator
