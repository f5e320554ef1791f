/*
 * Turns an error value into text and chooses where the player sees it. showError() decides between
 * a modal and the error scene, and hands over to showErrorScene() when no modal is open.
 */
#include "ui/Errors.h"

#include "core/ZQLocalizator.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalError.h"
#include "ui/ZQVModalManager.h"

// The number 17 looks up "errors.error17", while a string is itself the key. A value that is
// neither has an empty name and gets the general text.
std::string errorText(const engine::Value& why) {
    const auto* code = why.as<std::int64_t>();
    const std::string name = code ? std::to_string(*code) : why.as<std::string>(std::string());
    if (name.empty()) return ZQLocalizator::text("errors.errorNone");
    // An error without a text of its own shows its code or key: that helps support.
    return ZQLocalizator::text(code ? "errors.error" + name : name,
                               fmt::format("{} ({})", ZQLocalizator::text("errors.error"), name));
}

void showError(const engine::Value& why) {
    auto* modals = ZQVModalManager::manager();
    modals && modals->modalCount() > 0 ? void(modals->modalShow<ZQVModalError>(why)) : showErrorScene(why);
}

void showErrorScene(const engine::Value& why) {
    constexpr const char* scene = "ZQSError";
    auto* navigator = ZQNavigatorBase::navigator();
    // With no scene to go on from, the error is dropped. The check must also come before back(),
    // which needs a non-empty list.
    if (!navigator || navigator->sceneCount() == 0) return;
    const auto* top = navigator->m_layouts.back().get();
    if (!top || top->object().name() != scene) navigator->gotoScene(scene, why);
}
