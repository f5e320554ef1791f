/*
 * Looks up both text keys and passes them to a yes/no modal, with the same caption for its two
 * button labels.
 */
#include "ui/Notice.h"

#include "core/ZQLocalizator.h"
#include "ui/ZQVModalManager.h"

ZQVModalYesNo* showNotice(const char* title, const char* text, const std::string& button) {
    auto* modals = ZQVModalManager::manager();
    auto* notice = modals ? modals->modalShow<ZQVModalYesNo>() : nullptr;
    if (notice) notice->setLabes(ZQLocalizator::text(title), button, button, ZQLocalizator::text(text));
    return notice;
}
