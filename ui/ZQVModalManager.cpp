/*
 * Keeps the open modals in a list and the wait screen beside it, and holds the back button locked
 * while either is there. modalCreate() adds to the list; end() retires a modal, whose onRetire()
 * calls back into remove(), where the last one out unlocks the button. Session events store the
 * wait they need in sessionWait_ and sessionLabel_, and showWait(), run at once for a new wait and
 * again at each update, makes, relabels or ends the screen to match. The static functions open
 * pickers and hand them their items or handlers.
 */
#include "ui/ZQVModalManager.h"

#include <cctype>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "engine/Utf8.h"
#include "services/ZQVPrefabStorage.h"
#include "session/ZQSession.h"
#include "ui/Waiting.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVDatePicker.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVPickerBase.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVSinglePicker.h"

namespace ZQ::Modules::Modal {

ZQVModalManager* ZQVModalManager::manager() {
    const auto* app = ZQApplication::app();
    return app ? app->modalmanager() : nullptr;
}

bool ZQVModalManager::onCreate() {
    start(1, 10);
    // These come before the subscriptions of any view, which may send new requests in its handler.
    for (const char* event :
         {ZQSession::eventDisconnectTry, ZQSession::eventSleep, ZQSession::eventWake, ZQSession::eventReconnect})
        eventSign(event, &ZQVModalManager::onConnectionChange);
    for (const char* event : {ZQSession::eventSleepTry, ZQSession::eventWakeTry, ZQSession::eventDisconnectTry})
        eventSign(event, &ZQVModalManager::onSessionBusy);
    // Opening a session covers the screen only in this mode. The handler that clears the wait is
    // bound in either case; clearing a wait that was never set changes nothing.
    if (ZQNavigatorBase::isWaitModal())
        for (const char* event : {ZQSession::eventCreateTry, ZQSession::eventSecretTry})
            eventSign(event, &ZQVModalManager::onSessionBusy);
    for (const char* event :
         {ZQSession::eventSecret, ZQSession::eventCreate, ZQSession::eventSleep, ZQSession::eventWake,
          ZQSession::eventDisconnect, ZQSession::eventLogout, ZQSession::eventReconnect, ZQSession::eventLost})
        eventSign(event, &ZQVModalManager::onSessionReady);
    eventSign(ZQSession::eventReconnectTry, &ZQVModalManager::onSessionReconnect);
    eventSign(ZQSession::eventClose, &ZQVModalManager::onSessionClose);
    return true;
}

void ZQVModalManager::onDestroy() {
    stop();
    modalHideAll();
    // The wait screen isn't in m_modals, so modalHideAll() doesn't reach it.
    end(m_modalWait);
}

void ZQVModalManager::onConnectionChange(ZQEvent&) {
    Waiting::connectionChanged();
}

void ZQVModalManager::onSessionBusy(ZQEvent&) {
    waitForSession("ZQVWait", "wait.SessionOpen");
}

// Only forgets the session's wait. The screen stays until the next update, when showWait() ends it
// or leaves it to a view that still waits.
void ZQVModalManager::onSessionReady(ZQEvent&) {
    waitForSession("", "");
}

void ZQVModalManager::onSessionReconnect(ZQEvent&) {
    auto* navigator = ZQNavigatorBase::navigator();
    const auto* scene = navigator && navigator->sceneCount() > 0 ? navigator->LastSceneInStack() : nullptr;
    // A layout named "ZQSBank" gives "zqsbank", which contains "bank" and gets the ordinary wait
    // screen. Without a scene the name is empty, and the large screen is used.
    const std::string name = scene ? engine::lowerCase(scene->m_layout->object().name()) : "";
    if (name.find("bank") != std::string::npos)
        waitForSession("ZQVWait", Waiting::oneMoment);
    else
        waitForSession("ZQVWaitLarge", "wait.SessionReconnect");
}

void ZQVModalManager::onSessionClose(ZQEvent&) {
    modalHideAll();
    waitForSession("", "");
}

engine::Object* ZQVModalManager::modalPrefabByName(const std::string& className) const {
    auto* modal = ZQVPrefabStorage::modal(className);
    return modal ? &modal->object() : nullptr;
}

// Templates go by the bare class name: "A::B::C" has its last "::" at 4, so the name from 6 on,
// "C", is looked up.
engine::Object* ZQVModalManager::prefabOf(const engine::ClassInfo& kind) const {
    const std::size_t scope = kind.name().rfind("::");
    return modalPrefabByName(scope == std::string::npos ? kind.name() : kind.name().substr(scope + 2));
}

// Neither lists the modal nor locks the back button; modalCreate() and showWait() do that for what
// they load.
ZQVModal* ZQVModalManager::modalLoad(engine::Object* prefab, engine::Value context) {
    if (!prefab) return nullptr;
    auto* view = prefab->get<ZQVObject>();
    engine::Object* object = view ? view->instantiate() : nullptr;
    auto* modal = object ? object->get<ZQVModal>() : nullptr;
    if (!modal) {
        logErr("modalLoad - cant create not a ZQVModal object");
        if (object) object->destroy();
        return nullptr;
    }
    // Set before create(), so that the modal's own creation code already finds its manager.
    modal->m_modalManager = this;
    modal->create(std::move(context));
    return modal;
}

// When an open modal is reused, `context` is dropped and the modal isn't told of it.
ZQVModal* ZQVModalManager::modalCreate(engine::Object* prefab, engine::Value context, bool unique, bool show) {
    ZQVModal* modal = unique ? modalGet(prefab) : nullptr;
    if (!modal) {
        modal = modalLoad(prefab, std::move(context));
        if (!modal) return nullptr;
        m_modals.push_back(modal);
        lock();
    }
    if (show) modalShow(modal);
    return modal;
}

bool ZQVModalManager::modalShow(ZQVModal* modal) {
    const auto listed =
        std::find_if(m_modals.begin(), m_modals.end(), [&](auto& m) { return modal && m.get() == modal; });
    if (listed == m_modals.end()) return false;
    // The end of the list is the top: showing A in {A, B, C} gives {B, C, A}. The searches from
    // the back in the header rely on this order.
    std::rotate(listed, listed + 1, m_modals.end());
    modal->object().setParent(modalPlace);
    modal->bringToFront();
    return true;
}

// Kinds match if they share the same class record, so a modal of a derived class doesn't count.
// With several matches the oldest is returned.
ZQVModal* ZQVModalManager::modalGet(const engine::Object* prefab) const {
    auto* view = prefab ? prefab->get<ZQVObject>() : nullptr;
    const engine::Object* made = view ? view->getPrefab() : nullptr;
    if (!made) return nullptr;
    for (const auto& modal : m_modals)
        for (const auto* component : made->components())
            if (modal && &component->classInfo() == &modal->classInfo()) return modal;
    return nullptr;
}

// Compares addresses only, and so tells whether a modal is still open. Null is ruled out first, as
// it would equal a reference whose modal is gone.
ZQVModal* ZQVModalManager::modalGet(const ZQVModal* modal) const {
    for (const auto& listed : m_modals)
        if (modal && listed.get() == modal) return listed;
    return nullptr;
}

// Finds the oldest of exactly that class, whereas the template version searches from the top and
// accepts derived classes.
ZQVModal* ZQVModalManager::modalGet(std::string_view className) const {
    for (const auto& modal : m_modals)
        if (modal && modal->className() == className) return modal;
    return nullptr;
}

ZQVModal* ZQVModalManager::modalGet(int i) const {
    return i >= 0 && i < modalCount() ? m_modals[i].get() : nullptr;
}

void ZQVModalManager::lock() const {
    if (auto* app = ZQApplication::app()) app->lockBackButton();
}

void ZQVModalManager::remove(const ZQVModal* modal) {
    // Entries whose modal no longer exists go too, whichever modal was asked for, so a null
    // argument still tidies the list.
    bool removed = std::erase_if(m_modals, [&](const ZQVModal* m) { return !m || m == modal; }) > 0;
    if (modal && m_modalWait.get() == modal) {
        m_modalWait = nullptr;
        removed = true;
    }
    // Unlocks only when this call took out the last one. If a modal closes under a wait screen,
    // the button stays locked until that screen ends as well.
    if (!removed || !m_modals.empty() || m_modalWait) return;
    if (auto* app = ZQApplication::app()) app->unlockBackButton();
}

void ZQVModalManager::end(ZQVModal* modal) {
    if (modal) modal->retire(true);
    remove(modal);  // a modal that was created again after it had retired doesn't call remove() a second time
}

int ZQVModalManager::modalHide(std::string_view className) {
    // A copy, because end() erases from m_modals during the loop. Ending one modal may take others
    // along, hence the null check on each.
    const auto listed = m_modals;
    for (ZQVModal* modal : listed)
        if (modal && modal->className() == className) end(modal);
    return modalCount();
}

int ZQVModalManager::modalHide(ZQVModal* modal) {
    if (modalGet(modal)) end(modal);
    return modalCount();
}

int ZQVModalManager::modalHideAll() {
    const auto listed = m_modals;
    // Newest first. A modal that opens while the others are closing isn't in the copy and stays
    // open, so the result can be above 0.
    for (auto modal = listed.rbegin(); modal != listed.rend(); ++modal) end(*modal);
    return modalCount();
}

void ZQVModalManager::waitForSession(std::string className, std::string label) {
    sessionWait_ = std::move(className);
    sessionLabel_ = std::move(label);
    if (!sessionWait_.empty()) showWait(true);
}

void ZQVModalManager::showWait(bool above) {
    if (!isRun()) return;
    // The session's wait goes before any view's; the views are asked only when the session needs
    // none.
    const auto* waiting = sessionWait_.empty() ? Waiting::latest() : nullptr;
    const std::string className = waiting ? "ZQVWait" : sessionWait_, label = waiting ? waiting->label_ : sessionLabel_;
    // Compares the object's name with the template's, so an instance must keep that name, or it
    // would be replaced at each update. After a reconnect, "ZQVWaitLarge" meets "ZQVWait" if a
    // view still waits, or "" if none does; it ends either way, and only the first case makes a
    // new screen.
    if (m_modalWait && m_modalWait->object().name() != className) end(m_modalWait);
    if (className.empty()) return;
    if (!m_modalWait) {
        // The label travels as the context, from which ZQVModalWait::onStart() sets the text. If
        // this yields no screen, nothing is locked and the next call tries again.
        m_modalWait = dynamic_cast<ZQVModalWait*>(modalLoad(modalPrefabByName(className), label));
        if (!m_modalWait) return;
        lock();
        m_modalWait->object().setParent(modalPlace);
    } else if (m_modalWait->context() != engine::Value(label)) {
        // Stored along with the caption, so that the comparison above holds at the next update and
        // the text isn't set over and over.
        m_modalWait->context(label);
        m_modalWait->caption(label);
    }
    if (above) m_modalWait->bringToFront();
}

ZQVPicker2Buttons* ZQVModalManager::Button2PickerShow(std::function<void()> h1, std::function<void()> h2) {
    // `unique` is false: a picker that is already open keeps its own handlers instead of getting
    // these.
    auto* picker = manager()->modalShow<ZQVPicker2Buttons>({}, false);
    if (!picker) return nullptr;
    picker->onButton1TouchDelegat = std::move(h1);
    picker->onButton2TouchDelegat = std::move(h2);
    return picker;
}

ZQVPicker4Buttons* ZQVModalManager::Button4PickerShow(std::function<void()> h1, std::function<void()> h2,
                                                      std::function<void()> h3, std::function<void()> h4) {
    auto* picker = manager()->modalShow<ZQVPicker4Buttons>({}, false);
    if (!picker) return nullptr;
    picker->onButton1TouchDelegat = std::move(h1);
    picker->onButton2TouchDelegat = std::move(h2);
    picker->onButton3TouchDelegat = std::move(h3);
    picker->onButton4TouchDelegat = std::move(h4);
    return picker;
}

ZQVSinglePicker* ZQVModalManager::StringPickerShow(const std::string& name, const ZQCommon::Names& items) {
    auto* picker = dynamic_cast<ZQVSinglePicker*>(manager()->modalShow(name, {}, false));
    if (picker) picker->setItems(items);
    return picker;
}

ZQVSinglePicker* ZQVModalManager::countryPickerShow(const std::string& none, std::int32_t likely) {
    auto countries = ZQCommon::countries();
    // This changes a copy of the list. The entry with id "0" stands for no country.
    for (auto& [id, name] : countries)
        if (id == "0" && !none.empty()) name = none;
    // Needs at least one entry to insert behind. With `likely` 7, ids 0, 1, 2 become 0, 7, 1, 2;
    // the country also keeps its usual place, so its id occurs twice.
    if (likely) countries.insert(countries.begin() + 1, {std::to_string(likely), ZQCommon::countryById(likely)});
    return StringPickerShow("ZQVPickerCountry", countries);
}

ZQVSinglePicker* ZQVModalManager::genderPickerShow() {
    return StringPickerShow("ZQVPickerString", ZQCommon::genders());
}

ZQVSinglePicker* ZQVModalManager::genderWithUnknownPickerShow() {
    return StringPickerShow("ZQVPickerString", ZQCommon::gendersWithUnknown());
}

ZQVSinglePicker* ZQVModalManager::languagesPickerShow() {
    return StringPickerShow("ZQVPickerString", ZQCommon::languages());
}

ZQVDatePicker* ZQVModalManager::DataPickerShow() {
    return manager()->modalShow<ZQVDatePicker>({}, false);
}

}  // namespace ZQ::Modules::Modal
