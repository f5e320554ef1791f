#pragma once
#include "screens/EntryModal.h"

/// The rules of the service, in place of the registration over the lobby, whose draft they keep as their context.
class ZQVModalRules : public EntryModal {
public:
    void onAwake() override;
    void onBackPress() override { goOn("ZQVModalRegister", context()); }

    engine::WeakRef<engine::Text> TitleLabel, WebViewLabel, infoBackLabel;
};
