/*
 * Fills the update notice with its texts and, on a press, opens the address that the application
 * gives for the new version. An empty address is allowed: the notice then appears without its
 * button.
 */
#include "screens/ZQSUpdate.h"

#include "app/ZQApplication.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Platform.h"
#include "ui/Labels.h"

static const auto declaration = engine::Class<ZQSUpdate>("ZQSUpdate")
                                    .base<ZQVSceneBase>()
                                    .field("captionLabel", &ZQSUpdate::captionLabel)
                                    .field("contextLabel", &ZQSUpdate::contextLabel)
                                    .field("footerLabel", &ZQSUpdate::footerLabel)
                                    .field("updateButtonLine1Label", &ZQSUpdate::updateButtonLine1Label)
                                    .inSomeTemplate("updateButtonLine2Label", &ZQSUpdate::updateButtonLine2Label)
                                    .field("closeButton", &ZQSUpdate::closeButton)
                                    .operation("onButtonDown", &ZQSUpdate::onButtonDown);

void ZQSUpdate::OnZQSceneCreate() {
    setCaption(localizable("enter.titleUpdate"));
    setTexts({{captionLabel, "update.caption"},
              {contextLabel, "update.context"},
              {footerLabel, "update.footer"},
              {updateButtonLine1Label, "update.button_line_1"},
              {updateButtonLine2Label, "update.button_line_2"}});
    // With an address everything stays as the scene has it. Without one openUpdateUrl has nothing
    // to open, so closeButton and the second line of text are hidden.
    if (!ZQApplication::app()->projectUpdateUrl().empty()) return;
    closeButton->object().setActive(false);
    // This label exists only in some templates, hence the check that the others do without.
    if (updateButtonLine2Label) updateButtonLine2Label->object().setActive(false);
}

// Asks the application again instead of relying on what OnZQSceneCreate saw.
void ZQSUpdate::openUpdateUrl() {
    const std::string& url = ZQApplication::app()->projectUpdateUrl();
    if (!url.empty()) engine::openAddress(url);
}
