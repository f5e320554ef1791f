#pragma once
#include "screens/EntryModal.h"

/// The rules of the service, in place of the registration over the lobby.
class ZQVModalRules : public EntryModal {
public:
    void onAwake() override;
    void onBackPress() override { goOn("ZQVModalRegister"); }

    engine::Ref<engine::Text> TitleLabel, WebViewLabel, infoBackLabel;
};
