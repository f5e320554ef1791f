#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

/// Base of the scenes that say why the game stopped. Their context may be a text's key or an error code. The player
/// leaves by the one button, when there is a screen to go back to.
class FatalScene : public ZQVSceneBase {
public:
    void onCloseTouch();

    engine::WeakRef<engine::Text> errorText;
    engine::WeakRef<engine::Button> closeButton;
    engine::WeakRef<engine::Text> closeButtonLabel;

protected:
    void begin(const std::string& caption, const char* close, const std::string& otherwise);
};

/// The end of a session: lost, or ended for one of five reasons, each with its picture.
class ZQSFatal : public FatalScene {
public:
    void OnZQSceneCreate() override;
    /// Shows the text only if a timeout ended the session. Players who lost the connection are led back to their table
    /// automatically, and after the other ends they may not come back here.
    void tellWhatWaits(const std::string& text);

    engine::WeakRef<engine::Object> Ban, Block, Drop, Kill, Timeout;
    engine::WeakRef<engine::Text> waits;
};

/// Says that the server is being worked on.
class ZQSEmergency : public FatalScene {
public:
    void OnZQSceneCreate() override;
};

// Scenes for the five reasons for which the server ends a session.
class ZQSBan : public FatalScene {
public:
    void OnZQSceneCreate() override;
};
class ZQSBlock : public FatalScene {
public:
    void OnZQSceneCreate() override;
};
class ZQSDrop : public FatalScene {
public:
    void OnZQSceneCreate() override;
};
class ZQSKill : public FatalScene {
public:
    void OnZQSceneCreate() override;
};
class ZQSTimeout : public FatalScene {
public:
    void OnZQSceneCreate() override;
};
