/*
 * Registers the bank window's fields and operations under their names. Starting it writes the
 * localized title and opens the shelf with no argument object; onNoPress, which the hardware back
 * button also runs, hides it through the modal manager.
 */
#include "bank/ZQVModalBank.h"

#include "bank/BankShelf.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<ZQVModalBank>("ZQVModalBank")
                                    .base<ZQVModal>()
                                    .field("m_title", &ZQVModalBank::m_title)
                                    .field("m_shelf", &ZQVModalBank::m_shelf)
                                    .operation("bankStart", &ZQVModalBank::bankStart)
                                    .operation("onNoPress", &ZQVModalBank::onNoPress);

void ZQVModalBank::bankStart() {
    m_title->setText(localizable("bank.titleBank", "Bank"));
    m_shelf->open(nullptr);
}

void ZQVModalBank::onNoPress() {
    m_modalManager->modalHide<ZQVModalBank>(true);
}
