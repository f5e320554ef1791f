/*
 * Takes an e-mail address, asks the session to send the password there, and shows the outcome.
 * begin() prepares the form and signs up for the session's answer. onRemindPress() starts the
 * request, and either a failed start or the later event leads to end(). That writes the result and
 * schedules a closing event, which reaches the derived class through onSchedule().
 */
#pragma once
#include <string>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"

/// Has the password sent to the account's e-mail address, as a scene or as a modal. It shows how that went for a moment
/// and then leaves by itself.
template <class Base>
class RemindForm : public Base {
public:
    void onEmailValueChange(const std::string& text) { remindButton->setInteractable(ZQCommon::checkEmail(text)); }
    void onEmailEndEdit(const std::string& text) { this->logMsg("onTextEditEnd " + text); }
    void onRemindPress() {
        // Disabled before the request goes out, so that a second press on the unchanged address
        // doesn't send it again.
        remindButton->setInteractable(false);
        // True means only that the request is under way: the result comes later, through
        // onEventRemind(). On false the form ends at once.
        if (ZQApplication::app()->session()->remind(emailText->text()))
            onAccepted();
        else
            end("enter.RemindError");
    }
    void onEventRemind(ZQEvent& e) {
        this->logMsg("Smth hapened " + e.m_name);
        end(e.isOk() ? "enter.RemindResult" : "enter.RemindError");
    }
    virtual void onSchedule(ZQEvent& e) = 0;
    // The id keeps the closing events of different forms apart: a form with id 7 listens to
    // "/event/sremind/close7".
    std::string eventCloseMe() const { return "/event/sremind/close" + std::to_string(this->uniqueId()); }

    engine::WeakRef<engine::Text> emailPlaceHolder;
    engine::WeakRef<engine::TextInput> emailText;
    engine::WeakRef<engine::Text> remindButtonLabel, infoButtonLabel;
    engine::WeakRef<engine::Button> remindButton;
    engine::WeakRef<engine::Text> resultText;

protected:
    virtual void onAccepted() {}
    void begin() {
        setTexts({{emailPlaceHolder, "enter.remind_email"},
                  {remindButtonLabel, "enter.remind_remind"},
                  {infoButtonLabel, "enter.information"}});
        remindButton->setInteractable(false);
        resultText->setText("");
        this->eventSign(ZQSession::eventRemind, &RemindForm::onEventRemind);
    }
    virtual void end(const char* key) {
        setTexts({{resultText, key}});
        // Signed before it is scheduled, so that the handler is in place when the event comes.
        this->eventSign(eventCloseMe(), &RemindForm::onSchedule);
        this->eventSchedule(eventCloseMe(), 1, showFor, showFor);
    }

    // T is the concrete form, so the fields and operations are registered for that class. A layout
    // may do without infoButtonLabel.
    template <class T>
    static engine::Class<T> describe(const char* name) {
        return engine::Class<T>(name)
            .template base<Base>()
            .field("emailPlaceHolder", &T::emailPlaceHolder)
            .field("emailText", &T::emailText)
            .field("remindButtonLabel", &T::remindButtonLabel)
            .optional("infoButtonLabel", &T::infoButtonLabel)
            .field("remindButton", &T::remindButton)
            .field("resultText", &T::resultText)
            .operation("onEmailValueChange", &T::onEmailValueChange)
            .operation("onEmailEndEdit", &T::onEmailEndEdit)
            .operation("onRemindPress", &T::onRemindPress);
    }

private:
    static constexpr std::int64_t showFor = 2500;  // ms
};
