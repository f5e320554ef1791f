#pragma once
#include <vector>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"
#include "engine/Class.h"
#include "ui/ZQVModal.h"

class ZQVDatePicker;
class ZQVPicker2Buttons;
class ZQVPicker4Buttons;
class ZQVSinglePicker;

namespace ZQ::Modules::Modal {

/// Owns the open modals, oldest first, and the wait screen. While there is any, the application's back button is
/// locked. Modals are made from the template that has their class's name.
class ZQVModalManager : public ZQObjectUpdate {
public:
    explicit ZQVModalManager(engine::Object* place) : modalPlace(place) {}
    /// The application's manager; null without an application.
    static ZQVModalManager* manager();

    engine::Object* modalPrefabByName(const std::string& className) const;
    /// Creates a modal without showing it anywhere. Null if the template is no modal.
    ZQVModal* modalLoad(engine::Object* prefab, engine::Value context);

    // With `unique`, an open modal of the same kind is returned instead of a new one. With `show`, the modal is brought
    // to the front. Null if there is no such template.
    ZQVModal* modalCreate(engine::Object* prefab, engine::Value context = {}, bool unique = true, bool show = false);
    template <class T>
    T* modalCreate(engine::Value context = {}, bool unique = true, bool show = false) {
        return dynamic_cast<T*>(modalCreate(prefabOf(engine::classOf<T>()), std::move(context), unique, show));
    }
    ZQVModal* modalShow(engine::Object* prefab, engine::Value context, bool unique) {
        return modalCreate(prefab, std::move(context), unique, true);
    }
    ZQVModal* modalShow(const std::string& className, engine::Value context, bool unique) {
        return modalCreate(modalPrefabByName(className), std::move(context), unique, true);
    }
    template <class T>
    T* modalShow(engine::Value context = {}, bool unique = true) {
        T* open = unique ? modalGet<T>() : nullptr;
        if (open) modalShow(open);
        return open ? open : modalCreate<T>(std::move(context), unique, true);
    }
    bool modalShow(ZQVModal* modal);

    /// The topmost of that class or one derived from it.
    template <class T>
    T* modalGet() const {
        for (auto modal = m_modals.rbegin(); modal != m_modals.rend(); ++modal)
            if (auto* found = dynamic_cast<T*>(modal->get())) return found;
        return nullptr;
    }
    ZQVModal* modalGet(const engine::Object* prefab) const;
    ZQVModal* modalGet(const ZQVModal* modal) const;
    ZQVModal* modalGet(std::string_view className) const;
    ZQVModal* modalGet(int i) const;
    template <class T>
    bool isModal() const {
        return modalGet<T>() != nullptr;
    }
    bool isModal(const ZQVModal* modal) const { return modalGet(modal) != nullptr; }
    bool isModal(std::string_view className) const { return modalGet(className) != nullptr; }
    int modalCount() const { return static_cast<int>(m_modals.size()); }

    // All return how many modals stay open.
    template <class T>
    int modalHide(bool all) {
        const auto listed = m_modals;
        for (auto modal = listed.rbegin(); modal != listed.rend(); ++modal) {
            if (!dynamic_cast<T*>(modal->get())) continue;
            modalHide(*modal);
            if (!all) break;
        }
        return modalCount();
    }
    int modalHide(std::string_view className);
    int modalHide(ZQVModal* modal);
    int modalHideAll();

    /// Updates the wait screen, of which there is one at most. It says what the session is doing, else what the latest
    /// view waits for. Views wait with ui/Waiting.h, and the view that began a wait ends it. `above` brings the screen
    /// in front of everything that is open.
    void showWait(bool above);
    bool isModalWaitShow() const { return m_modalWait; }

    static ZQVPicker2Buttons* Button2PickerShow(std::function<void()> h1, std::function<void()> h2);
    static ZQVPicker4Buttons* Button4PickerShow(std::function<void()> h1, std::function<void()> h2,
                                                std::function<void()> h3, std::function<void()> h4);

    // For the choice, connect to the picker's onSelectItem. Null if there is no such template.
    static ZQVSinglePicker* StringPickerShow(const std::string& name,
                                             const std::vector<std::pair<std::string, std::string>>& items);
    /// `none` is the text for no country, if that isn't "Not given". `likely` is a country that also stands right below
    /// that text, so that nobody has to turn the wheel past a hundred others; 0 for none.
    static ZQVSinglePicker* countryPickerShow(const std::string& none = {}, std::int32_t likely = 0);
    static ZQVSinglePicker* genderPickerShow();
    static ZQVSinglePicker* genderWithUnknownPickerShow();
    static ZQVSinglePicker* languagesPickerShow();
    static ZQVDatePicker* DataPickerShow();

    void modalEnable() { pause(); }
    void modalDisable() { resume(); }

    bool onCreate() override;
    void onDestroy() override;
    void onUpdate(std::int64_t now) override { showWait(false); }

    /// Removes a modal that has retired, whatever ended it.
    void remove(const ZQVModal* modal);

    engine::WeakRef<engine::Object> modalPlace;
    std::vector<engine::WeakRef<ZQVModal>> m_modals;
    engine::WeakRef<ZQVModalWait> m_modalWait;

private:
    engine::Object* prefabOf(const engine::ClassInfo& kind) const;
    void end(ZQVModal* modal);
    void lock() const;
    void waitForSession(std::string className, std::string label);
    void onSessionBusy(ZQEvent& e);
    void onSessionReady(ZQEvent& e);
    void onSessionReconnect(ZQEvent& e);
    void onSessionClose(ZQEvent& e);
    void onConnectionChange(ZQEvent& e);

    /// `sessionWait_`: the class of the wait screen that the session asks for; empty for none. `sessionLabel_`: the key
    /// of its text.
    std::string sessionWait_, sessionLabel_;
};

}  // namespace ZQ::Modules::Modal

using ZQ::Modules::Modal::ZQVModalManager;
