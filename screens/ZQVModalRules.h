#pragma once
#include "screens/EntryModal.h"

/// The rules of the service, shown over the lobby in place of ZQVModalRegister. The context is that form's draft, which
/// it gets back afterwards.
class ZQVModalRules : public EntryModal {
public:
    void onAwake() override;
    void onBackPress() override { goOn("ZQVModalRegister", context()); }

    engine::WeakRef<engine::Text> TitleLabel, WebViewLabel, infoBackLabel;
};
