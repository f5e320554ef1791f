/*
 * Closes a modal window, alone or on the way to another one, and makes two button handlers known
 * to the engine by name.
 */
#include "screens/EntryModal.h"

#include "engine/Class.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<EntryModal>("EntryModal")
                                    .base<ZQVModal>()
                                    .operation("onBackPress", &EntryModal::onBackPress)
                                    .operation("onInfoButtonPress", &EntryModal::onInfoButtonPress);

void EntryModal::close() {
    ZQVModalManager::manager()->modalHide(this);
}

// Hides this modal before the named one is shown.
void EntryModal::goOn(const char* modal, engine::Value context) {
    close();
    ZQVModalManager::manager()->modalShow(modal, std::move(context), true);
}
