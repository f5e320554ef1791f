#include "ui/ZQVModalManager.h"

#include <cctype>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "services/ZQVPrefabStorage.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVDatePicker.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVNavigator.h"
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
    for (const char* name : {"sleep/try", "wake/try", "disconnect/try"})
        eventSign(fmt::format("/event/session/{}", name), &ZQVModalManager::onSessionBusy);
    if (ZQVNavigator::isWaitModal())
        for (const char* name : {"create/try", "secret/try"})
            eventSign(fmt::format("/event/session/{}", name), &ZQVModalManager::onSessionBusy);
    for (const char* name : {"secret", "create", "sleep", "wake", "disconnect", "logout", "reconnect", "lost"})
        eventSign(fmt::format("/event/session/{}", name), &ZQVModalManager::onSessionReady);
    eventSign("/event/session/reconnect/try", &ZQVModalManager::onSessionReconnect);
    eventSign("/event/session/close", &ZQVModalManager::onSessionClose);
    return true;
}

void ZQVModalManager::onDestroy() {
    stop();
    modalHideAll();
    const auto waits = m_modalsWait;
    for (ZQVModal* modal : waits) end(modal);
}

void ZQVModalManager::onSessionBusy(ZQEvent&) {
    modalWaitShow("wait.SessionOpen");
}

void ZQVModalManager::onSessionReady(ZQEvent&) {
    modalWaitHide();
}

void ZQVModalManager::onSessionReconnect(ZQEvent&) {
    auto* navigator = ZQNavigatorBase::navigator();
    const auto* scene = navigator && navigator->sceneCount() > 0 ? navigator->LastSceneInStack() : nullptr;
    std::string name = scene ? scene->m_layout->object().name() : "";
    for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    if (name.find("bank") != std::string::npos)
        modalWaitShow();
    else
        modalWaitLargeShow("wait.SessionReconnect");
}

void ZQVModalManager::onSessionClose(ZQEvent&) {
    modalHideAll();
    modalWaitHide();
}

engine::Object* ZQVModalManager::modalPrefabByName(const std::string& className) const {
    auto* modal = ZQVPrefabStorage::modal(className);
    return modal ? &modal->object() : nullptr;
}

engine::Object* ZQVModalManager::prefabOf(const engine::ClassInfo& kind) const {
    const std::size_t scope = kind.name().rfind("::");
    return modalPrefabByName(scope == std::string::npos ? kind.name() : kind.name().substr(scope + 2));
}

ZQVModal* ZQVModalManager::modalLoad(engine::Object* prefab, engine::Value context) {
    if (!prefab) return nullptr;
    engine::Object* object = prefab->clone();
    auto* modal = object->get<ZQVModal>();
    if (!modal) {
        logErr("modalLoad - cant create not a ZQVModal object");
        object->destroy();
        return nullptr;
    }
    modal->m_modalManager = this;
    modal->create(std::move(context));
    return modal;
}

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
    if (!modalGet(modal)) return false;
    modal->object().setParent(modalPlace);
    return true;
}

ZQVModal* ZQVModalManager::modalGet(const engine::Object* prefab) const {
    if (!prefab) return nullptr;
    for (const auto& modal : m_modals)
        for (const auto* component : prefab->components())
            if (modal && &component->classInfo() == &modal->classInfo()) return modal;
    return nullptr;
}

ZQVModal* ZQVModalManager::modalGet(const ZQVModal* modal) const {
    for (const auto& listed : m_modals)
        if (modal && listed.get() == modal) return listed;
    return nullptr;
}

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
    const auto isIt = [&](const ZQVModal* listed) { return !listed || listed == modal; };
    const auto removed = std::erase_if(m_modals, isIt) + std::erase_if(m_modalsWait, isIt);
    if (removed == 0 || !m_modals.empty() || !m_modalsWait.empty()) return;
    if (auto* app = ZQApplication::app()) app->unlockBackButton();
}

void ZQVModalManager::end(ZQVModal* modal) {
    if (modal) modal->retire(true);
    remove(modal);  // one that was created again after it had retired does not say so a second time
}

int ZQVModalManager::modalHide(std::string_view className) {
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
    for (auto modal = listed.rbegin(); modal != listed.rend(); ++modal) end(*modal);
    return modalCount();
}

int ZQVModalManager::waitShow(const std::string& className, const std::string& context) {
    const auto count = [&] { return static_cast<int>(m_modalsWait.size()); };
    auto* modal = isRun() ? modalLoad(modalPrefabByName(className), context) : nullptr;
    if (!modal) return count();
    if (!m_modalsWait.empty()) m_modalsWait.back()->object().setActive(false);
    m_modalsWait.push_back(modal);
    lock();
    modal->object().setParent(modalPlace);
    return count();
}

int ZQVModalManager::modalWaitHide(bool force) {
    if (isRun() && !m_modalsWait.empty()) {
        const auto listed = m_modalsWait;
        for (std::size_t i = 0; i < (force ? listed.size() : 1); ++i) end(listed[i]);
        if (!m_modalsWait.empty()) m_modalsWait.front()->object().setActive(true);
    }
    return static_cast<int>(m_modalsWait.size());
}

ZQVPicker2Buttons* ZQVModalManager::Button2PickerShow(std::function<void()> h1, std::function<void()> h2) {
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

ZQVSinglePicker* ZQVModalManager::countryPickerShow() {
    return StringPickerShow("ZQVPickerCountry", ZQCommon::countries());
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
