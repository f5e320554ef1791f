#include "screens/ZQSError.h"

#include "engine/Class.h"
#include "screens/Labels.h"

static const auto error =
    engine::Class<ZQSError>("ZQSError").base<ZQVSceneBase>().field("errorText", &ZQSError::errorText);
static const auto notAvailable = engine::Class<ZQSNotAvailable>("ZQSNotAvailable")
                                     .base<ZQVSceneBase>()
                                     .field("errorText", &ZQSNotAvailable::errorText);

void ZQSError::OnZQSceneCreate() {
    setCaption(localizable("enter.titleError"));
    std::string key = "errors.errorNone", name;
    if (const auto* text = context().as<std::string>()) {
        key = name = *text;
    } else if (const auto* code = context().as<std::int64_t>()) {
        name = std::to_string(*code);
        key = "errors.error" + name;
    }
    // Support can tell more from the code than the player.
    errorText->setText(localizable(key, fmt::format("{} ({})", localizable("errors.error"), name)));
}

void ZQSNotAvailable::OnZQSceneCreate() {
    setCaption(localizable("enter.titleNotAvailable"));
    write({{errorText, "enter.notAvailable"}});
}
