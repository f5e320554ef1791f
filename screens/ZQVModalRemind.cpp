/*
 * Prepares the form for a forgotten password, and returns to the login when the scheduled event
 * comes.
 */
#include "screens/ZQVModalRemind.h"

const engine::Class<ZQVModalRemind> ZQVModalRemind::description =
    describe<ZQVModalRemind>("ZQVModalRemind")
        .field("TitleLabel", &ZQVModalRemind::TitleLabel)
        .field("infoBackLabel", &ZQVModalRemind::infoBackLabel);

void ZQVModalRemind::onAwake() {
    setTexts({{TitleLabel, "enter.titleHello"}, {infoBackLabel, "enter.back"}});
    begin();
}

void ZQVModalRemind::onSchedule(ZQEvent&) {
    // Stopped first, so that it can't fire again after the modal is left.
    eventUnschedule(eventCloseMe());
    onBackPress();
}
