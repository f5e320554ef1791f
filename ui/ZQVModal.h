#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Modal {
class ZQVModalManager;
}

namespace engine {
class Button;
class Image;
class Sprite;
class Text;
}  // namespace engine

/// Base of all views over the scenes: questions, forms, pickers, results. The modal manager creates and ends them.
class ZQVModal : public ZQVObject {
public:
    void onRetire() override;
    /// Called for the back key while this is the top modal.
    virtual void onHardBackButtonPress() {}
    /// Whether it only informs the player. Then whatever opens next ends it, and the back key also goes on to what lies
    /// below.
    virtual bool givesWay() const { return false; }

    engine::WeakRef<ZQ::Modules::Modal::ZQVModalManager> m_modalManager;
};

/// Covers everything while the client waits. Its context is the key of its text.
class ZQVModalWait : public ZQVModal {
public:
    void onAwake() override;
    void onStart() override;
    std::string caption() const;
    void caption(const std::string& key);
    void icon(std::shared_ptr<const engine::Sprite> sprite);

    engine::WeakRef<engine::Text> WaitLabelText, WaitDescription;
    engine::WeakRef<engine::Image> WaitIcon;
};

/// A question. An answer first closes it, and then calls the handler.
class ZQVModalYesNo : public ZQVModal {
public:
    /// If `yes` and `no` are equal, only the "no" button is left.
    void setLabes(const std::string& title, const std::string& yes, const std::string& no, const std::string& descr);
    void onYesPress();
    void onNoPress();
    void onHardBackButtonPress() override { onNoPress(); }

    engine::WeakRef<engine::Object> frame;
    engine::WeakRef<engine::Text> titleLabel, descrLabel;
    engine::WeakRef<engine::Button> yesButton, noButton;
    engine::WeakRef<engine::Text> yesButtonLabel, noButtonLabel;
    engine::WeakRef<engine::Image> sign;
    std::function<void()> onYesPressDelegate, onNoPressDeledate;

private:
    void answer(std::function<void()> listener);
};
