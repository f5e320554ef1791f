/*
 * Declares the scene for a forgotten password: a RemindForm over EntryScene that adds its own
 * scene hooks, waits through m_waiting and passes the info press on to onInfoButtonPress.
 */
#pragma once
#include "screens/EntryScene.h"
#include "screens/RemindForm.h"
#include "ui/Waiting.h"

/// Sends a forgotten password.
class ZQSRemind : public RemindForm<EntryScene> {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneClose() override;
    void onInfoPress() { onInfoButtonPress(); }
    void onSchedule(ZQEvent& e) override;

    engine::WeakRef<engine::Text> aboutText, resultText2;

protected:
    void onAccepted() override;
    void end(const char* key) override;

private:
    Waiting m_waiting{*this};
    static const engine::Class<ZQSRemind> description;
};
