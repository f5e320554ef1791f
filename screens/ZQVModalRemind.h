/*
 * Fits RemindForm into a modal over the lobby, where both going back and the scheduled event lead
 * to ZQVModalLogin.
 */
#pragma once
#include "screens/EntryModal.h"
#include "screens/RemindForm.h"

/// Sends a forgotten password, over the lobby.
class ZQVModalRemind : public RemindForm<EntryModal> {
public:
    void onAwake() override;
    void onBackPress() override { goOn("ZQVModalLogin"); }
    void onSchedule(ZQEvent& e) override;

    engine::WeakRef<engine::Text> TitleLabel, infoBackLabel;

private:
    static const engine::Class<ZQVModalRemind> description;
};
