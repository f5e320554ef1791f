/*
 * Fills the text from the context once, at creation; the button and the back key both close
 * through onClosePress().
 */
#include "ui/ZQVModalError.h"

#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "ui/Errors.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<ZQVModalError>("ZQVModalError")
                                    .base<ZQVModal>()
                                    .field("errorText", &ZQVModalError::errorText)
                                    .operation("onClosePress", &ZQVModalError::onClosePress);

void ZQVModalError::onCreate() {
    // The field has the function's name, hence the :: to reach the free function.
    errorText->setText(::errorText(context()));
}

void ZQVModalError::onClosePress() {
    engine::input().blockAfterAnswer();
    if (auto* manager = m_modalManager.get()) manager->modalHide(this);
}
