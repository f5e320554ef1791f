/*
 * Builds the bars and the wait view of a layout and controls when a wait covers the scene's
 * content. waitShow and waitHide start and end a wait, while sceneOpen, sceneLeave and sceneClose
 * tell whether the scene is standing or moving. The flags waits_, leaves_ and filled_ connect the
 * two: while the scene leaves, changes to the cover are put off until stand catches up on them.
 * Calls for captions and buttons are passed on to the bars.
 */
#include "ui/ZQVLayoutNavbar.h"

#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Graphic.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "ui/ScaledFill.h"
#include "ui/ZQVNavBarBase.h"

namespace ZQ::Modules::Navigator {

static const auto statusbar = engine::Class<ZQVStatusBar>("ZQ::Modules::Navigator::ZQVStatusBar").base<ZQVObject>();
static const auto wait = engine::Class<ZQVWait>("ZQ::Modules::Navigator::ZQVWait")
                             .base<ZQVObject>()
                             .field("errorText", &ZQVWait::errorText)
                             .field("percentText", &ZQVWait::percentText)
                             .field("m_progressLoading", &ZQVWait::m_progressLoading)
                             .field("m_progressUnpacking", &ZQVWait::m_progressUnpacking);
static const auto navbar = engine::Class<ZQVLayoutNavbar>("ZQ::Modules::Navigator::ZQVLayoutNavbar")
                               .base<ZQVLayout>()
                               .field("navbarPlace", &ZQVLayoutNavbar::navbarPlace)
                               .optional("m_statusbarPlace", &ZQVLayoutNavbar::m_statusbarPlace)
                               .inSomeTemplate("m_waitPlace", &ZQVLayoutNavbar::m_waitPlace)
                               .field("navbarType", &ZQVLayoutNavbar::navbarType)
                               .optional("navbarTypeAlt", &ZQVLayoutNavbar::navbarTypeAlt)
                               .optional("m_statusbarType", &ZQVLayoutNavbar::m_statusbarType)
                               .inSomeTemplate("m_waitType", &ZQVLayoutNavbar::m_waitType);
static const auto toolbar = engine::Class<ZQVLayoutNavbarToolbar>("ZQ::Modules::Navigator::ZQVLayoutNavbarToolbar")
                                .base<ZQVLayoutNavbar>()
                                .field("toolbarPlace", &ZQVLayoutNavbarToolbar::toolbarPlace)
                                .field("toolbarType", &ZQVLayoutNavbarToolbar::toolbarType)
                                .optional("toolbarTypeAlt", &ZQVLayoutNavbarToolbar::toolbarTypeAlt);
static const auto section = engine::Class<ZQVListSection>("ZQ::Modules::Navigator::ZQVListSection")
                                .base<ZQVObject>()
                                .field("subItemsPlace", &ZQVListSection::subItemsPlace)
                                .field("Caption", &ZQVListSection::Caption);

/// Bars have to keep clear of cut-outs that are larger than this.
static constexpr float cutout = 10;

template <class T>
static engine::WeakRef<T> make(ZQVObject* type, engine::Object* place) {
    // Gives null if the template or the place is missing, which is why bars and wait view are
    // checked before use.
    return type && place ? type->instantiate<T>(place) : nullptr;
}

void ZQVLayoutNavbar::engineEnabled() {
    ZQVLayout::engineEnabled();
    // Fits the layout at once, so that it needn't wait for the first update to get its size.
    engineUpdate();
}

void ZQVLayoutNavbar::engineUpdate() {
    fillScaled(transform(), ZQVRoot::barSceneScale());
}

void ZQVLayoutNavbar::onConstruct() {
    const auto* root = ZQVRoot::current();
    // The limit itself doesn't count: a cut-out of 10 keeps the normal bar, one of 11 takes the
    // alternative.
    const bool cut = root && (root->horizontalCutout > cutout || root->verticalCutout > cutout);
    navBar = make<ZQVNavBarBase>(cut && navbarTypeAlt ? navbarTypeAlt : navbarType, navbarPlace);
    m_statusBar = make<ZQVStatusBar>(m_statusbarType, m_statusbarPlace);
    m_waitView = make<ZQVWait>(m_waitType, m_waitPlace);
    // Puts a new wait view into its resting state, with the content shown and the wait place
    // inactive.
    waitHide();
}

void ZQVLayoutNavbar::sceneOpen() {
    stand();
    filled_ = true;
    if (navBar) navBar->sceneOpen();
}

void ZQVLayoutNavbar::sceneClose() {
    // a wait covers the content now: so the next one covers it at once, too
    if (waits_ && !mainContentPlace->active()) filled_ = false;
    stand();
    if (navBar) navBar->sceneClose();
}

/// If a wait covers the content when the scene is left, it stays covered until the scene is gone. That also holds if
/// the wait ended in this very frame: its answer may be what leads to the next scene.
void ZQVLayoutNavbar::sceneLeave() {
    leaves_ = true;
    // If waitHide uncovered the content in frame 200, leaving in frame 200 covers it again, while
    // leaving in frame 201 doesn't. A match also proves that there is a wait view, since waitHide
    // sets the frame only then.
    if (uncovered_ != engine::world().frameNumber()) return;
    cover(true);
    m_waitPlace->setActive(true);
}

void ZQVLayoutNavbar::stand() {
    // Acts once for each leave, and clears the flag first because waitHide would otherwise return
    // early.
    if (!std::exchange(leaves_, false)) return;
    waits_ ? cover(true) : waitHide();
}

/// Blocks touches at once, but replaces the content only a moment later: most waits are over before that.
void ZQVLayoutNavbar::waitShow(const std::string& label) {
    if (!m_waitView) return;
    m_waitView->m_label = label;
    // Makes the view's next update rewrite its texts with the new label instead of sitting out the
    // interval.
    m_waitView->lastTime = 0;
    // A second call during a wait changes only the label; the scheduled cover keeps its time.
    if (std::exchange(waits_, true)) return;
    m_waitPlace->setActive(true);
    if (!filled_) return cover(true);  // the scene hasn't filled it yet
    eventSign(uniqueEvent("cover"), &ZQVLayoutNavbar::onCover);
    eventSchedule(uniqueEvent("cover"), 1, 300, 300);
}

void ZQVLayoutNavbar::waitHide() {
    if (!m_waitView) return;
    waits_ = false;
    // Stands before the check of leaves_, so that a cover still pending can't come after the wait
    // has ended.
    eventUnschedule(uniqueEvent("cover"));
    if (leaves_) return;
    // Has to be read before cover(false) makes the content active. A wait that never covered
    // anything leaves the frame untouched.
    if (!mainContentPlace->active()) uncovered_ = engine::world().frameNumber();
    cover(false);
    m_waitPlace->setActive(false);
}

void ZQVLayoutNavbar::onCover(ZQEvent&) {
    if (!leaves_) cover(true);
}

// Needs a wait view, so callers make sure that there is one. At alpha 0 the view is invisible, but
// its place can stay active and block touches.
void ZQVLayoutNavbar::cover(bool covered) {
    mainContentPlace->setActive(!covered);
    if (auto* group = m_waitView->get<engine::CanvasGroup>()) group->setAlpha(covered ? 1.f : 0.f);
}

bool ZQVLayoutNavbar::isWait() {
    return waits_;
}

void ZQVLayoutNavbar::setCaption(const std::string& text) {
    if (navBar) navBar->setCaption(text);
}

void ZQVLayoutNavbar::barButton(Button button, Change change) {
    if (navBar) navBar->barButton(button, change);
}

void ZQVLayoutNavbarToolbar::onConstruct() {
    ZQVLayoutNavbar::onConstruct();
    const auto* root = ZQVRoot::current();
    // Only the vertical cut-out matters here: with 12 horizontally and 0 vertically, the
    // navigation bar takes its alternative and the tool bar doesn't.
    const bool cut = root && root->verticalCutout > cutout;
    toolBar = make<ZQVToolBarBase>(cut && toolbarTypeAlt ? toolbarTypeAlt : toolbarType, toolbarPlace);
}

void ZQVLayoutNavbarToolbar::sceneOpen() {
    // The navigation bar is opened first, as the tool bar is then given it.
    ZQVLayoutNavbar::sceneOpen();
    if (toolBar) toolBar->sceneOpen(navBar);
}

void ZQVLayoutNavbarToolbar::barButton(Button button, Change change) {
    ZQVLayoutNavbar::barButton(button, change);
    // The tool bar's bank button can be disabled, but only the navigation bar's can be enabled again.
    if (toolBar && button == Bank && change == Disable) toolBar->barButton(button, change);
}

void ZQVWait::engineUpdate() {
    const std::int64_t now = ZQCommon::now();
    // Limits the rewriting: after an update at 10000, one at 10400 returns here and one at 10500
    // goes on.
    if (now - lastTime < 500) return;
    lastTime = now;
    m_progressLoading->setActive(false);
    m_progressUnpacking->setActive(true);
    errorText->setText(localizable(m_label, "Content is unpacking, wait please..."));
    percentText->setText("");
}

void ZQVListSection::setCaption(const std::string& text) {
    Caption->setText(text);
}

}  // namespace ZQ::Modules::Navigator
