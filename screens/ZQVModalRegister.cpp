#include "screens/ZQVModalRegister.h"

const engine::Class<ZQVModalRegister> ZQVModalRegister::description =
    describe<ZQVModalRegister>("ZQVModalRegister")
        .field("TitleLabel", &ZQVModalRegister::TitleLabel)
        .field("infoBackLabel", &ZQVModalRegister::infoBackLabel)
        .operation("onRulesButtonPress", &ZQVModalRegister::onRulesButtonPress);

void ZQVModalRegister::onAwake() {
    write({{TitleLabel, "enter.titleHello"}, {infoBackLabel, "enter.back"}});
    writeForm();
}

void ZQVModalRegister::onRegisterButtonPress() {
    close();
    enroll();
}
