/*
 * Declares a scene that leaves the chatting to its view, which it makes from a prefab and holds
 * weakly.
 */
#pragma once
#include "engine/Template.h"
#include "ui/ZQVSceneBase.h"

class ZQVChat;

/// The lobby's chat.
class ZQSChat : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneDestroy() override;
    void onWake() override;

    engine::Template<ZQVChat> chatViewPrefab;
    engine::WeakRef<ZQVChat> m_chatView;
};
