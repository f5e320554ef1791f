/*
 * Registers two scenes that show a caption and one message: ZQSError takes the message from its
 * context, ZQSNotAvailable has a fixed one.
 */
#include "screens/ZQSError.h"

#include "engine/Class.h"
#include "ui/Errors.h"
#include "ui/Labels.h"

static const auto error =
    engine::Class<ZQSError>("ZQSError").base<ZQVSceneBase>().field("errorText", &ZQSError::errorText);
static const auto notAvailable = engine::Class<ZQSNotAvailable>("ZQSNotAvailable")
                                     .base<ZQVSceneBase>()
                                     .field("errorText", &ZQSNotAvailable::errorText);

void ZQSError::OnZQSceneCreate() {
    setCaption(localizable("enter.titleError"));
    // The leading :: is needed, as the member errorText hides the function of that name.
    errorText->setText(::errorText(context()));
}

void ZQSNotAvailable::OnZQSceneCreate() {
    setCaption(localizable("enter.titleNotAvailable"));
    setTexts({{errorText, "enter.notAvailable"}});
}
