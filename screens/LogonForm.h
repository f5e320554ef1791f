#pragma once
#include <string>

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/TextInput.h"
#include "screens/LoginFocus.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"

/// Login and password, as a scene or as a modal. The password goes to the session and nowhere else.
template <class Base>
class LogonForm : public Base {
public:
    /// Whether login and password are filled in; enables the button accordingly. A login shorter than any is a typing
    /// error, so the server isn't asked.
    bool ValidateLoginPassword() {
        const bool valid = utf16::length(login->text()) >= 4 && !password->text().empty();
        logonButton->setInteractable(valid);
        return valid;
    }
    void onLoginValueChange(const std::string&) { ValidateLoginPassword(); }
    void onPasswordValueChange(const std::string&) { ValidateLoginPassword(); }
    /// Moves on to the password: a player who types on after Return means that, and nobody else should read it. A
    /// password that stands there already is selected, so that the new one replaces it.
    virtual void onLoginEndEdit(const std::string&) { password->select(); }
    void onPasswordEndEdit(const std::string&) {
        if (ValidateLoginPassword()) onLogonButtonPress();
    }
    virtual void onLogonButtonPress() = 0;

    engine::WeakRef<engine::TextInput> login, password;
    engine::WeakRef<engine::Text> loginPlaceHolder, passwordPlaceHolder, logonButtonLabel, remindButtonLabel,
        infoButtonLabel;
    engine::WeakRef<engine::Button> logonButton;

protected:
    void engineEnabled() override {
        Base::engineEnabled();
        awaitLogin(*login);
    }
    void engineUpdate() override { followTab(*login, *password); }
    void writeForm() {
        setTexts({{loginPlaceHolder, "enter.login_login"},
                  {passwordPlaceHolder, "enter.login_pass"},
                  {logonButtonLabel, "enter.login_logon"},
                  {remindButtonLabel, "enter.login_remind"},
                  {infoButtonLabel, "enter.information"}});
        logonButton->setInteractable(false);
    }
    bool logon() { return ZQApplication::app()->session()->logonVelmaro(login->text(), password->text()); }

    template <class T>
    static engine::Class<T> describe(const char* name) {
        return engine::Class<T>(name)
            .template base<Base>()
            .field("login", &T::login)
            .field("loginPlaceHolder", &T::loginPlaceHolder)
            .field("password", &T::password)
            .field("passwordPlaceHolder", &T::passwordPlaceHolder)
            .field("logonButtonLabel", &T::logonButtonLabel)
            .field("remindButtonLabel", &T::remindButtonLabel)
            .optional("infoButtonLabel", &T::infoButtonLabel)
            .field("logonButton", &T::logonButton)
            .operation("onLoginValueChange", &T::onLoginValueChange)
            .operation("onPasswordValueChange", &T::onPasswordValueChange)
            .operation("onLoginEndEdit", &T::onLoginEndEdit)
            .operation("onPasswordEndEdit", &T::onPasswordEndEdit)
            .operation("onLogonButtonPress", &T::onLogonButtonPress);
    }
};
