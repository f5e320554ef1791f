#pragma once
#include <string>

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/TextInput.h"
#include "screens/LoginFocus.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"

/// A new account, as a scene or as a modal: login and password, then the agreement, then the button.
template <class Base, class Agreement, std::size_t ShortestLogin>
class RegisterForm : public Base {
public:
    /// Updates the form. While login or password can't be used, the agreement is unchecked.
    void checkInputs() {
        const bool filled = isFilled();
        if (!filled) agreeToggle->boolValue(false);
        if constexpr (requires { agreeToggle->setInteractable(filled); })
            agreeToggle->setInteractable(filled);
        else
            agreeToggle->interactable(filled);
        // Any login will do, but only an address brings back a forgotten password.
        std::string login = Login->text();
        login.erase(login.find_last_not_of(' ') + 1);  // phones add a space, which goes when editing ends
        const bool reachable = login.empty() || Password->text().empty() || ZQCommon::checkEmail(login);
        setTexts({{privateLabel, reachable ? "enter.register_private" : "enter.register_unreachable"}});
    }
    void onLoginValueChange(const std::string&) { checkInputs(); }
    /// Moves on to the password: a player who types on after Return means that, and nobody else should read it. A
    /// password that stands there already is selected, so that the new one replaces it.
    void onLoginEndEdit(const std::string&) {
        checkInputs();
        Password->select();
    }
    void onPasswordValueChange(const std::string&) { checkInputs(); }
    void onPasswordEndEdit(const std::string&) { checkInputs(); }
    void onAgreeChange(bool agree) { registerButton->setInteractable(agree && isFilled()); }
    virtual void onRegisterButtonPress() = 0;

    engine::WeakRef<engine::Text> LoginPlaceHolder, PasswordPlaceHolder;
    engine::WeakRef<engine::TextInput> Login, Password;
    engine::WeakRef<engine::Text> privateLabel, agreeLabel, rulesButtonLabel, registerButtonLabel, infoButtonLabel;
    engine::WeakRef<Agreement> agreeToggle;
    engine::WeakRef<engine::Button> registerButton;

protected:
    void engineEnabled() override {
        Base::engineEnabled();
        awaitLogin(*Login);
    }
    void engineUpdate() override { followTab(*Login, *Password); }
    void writeForm() {
        setTexts({{LoginPlaceHolder, "enter.register_login"},
                  {PasswordPlaceHolder, "enter.register_pass"},
                  {agreeLabel, "enter.register_agree"},
                  {rulesButtonLabel, "enter.register_rules"},
                  {registerButtonLabel, "enter.register_register"},
                  {infoButtonLabel, "enter.information"}});
        checkInputs();
        registerButton->setInteractable(false);
    }
    bool isFilled() const { return utf16::length(Login->text()) >= ShortestLogin && !Password->text().empty(); }
    bool enroll() {
        return ZQApplication::app()->session()->registrationVelmaro(Login->text(), Password->text(), std::nullopt);
    }

    template <class T>
    static engine::Class<T> describe(const char* name) {
        return engine::Class<T>(name)
            .template base<Base>()
            .field("LoginPlaceHolder", &T::LoginPlaceHolder)
            .field("PasswordPlaceHolder", &T::PasswordPlaceHolder)
            .field("Login", &T::Login)
            .field("Password", &T::Password)
            .field("privateLabel", &T::privateLabel)
            .field("agreeLabel", &T::agreeLabel)
            .field("rulesButtonLabel", &T::rulesButtonLabel)
            .field("registerButtonLabel", &T::registerButtonLabel)
            .optional("infoButtonLabel", &T::infoButtonLabel)
            .field("agreeToggle", &T::agreeToggle)
            .field("registerButton", &T::registerButton)
            .operation("onLoginValueChange", &T::onLoginValueChange)
            .operation("onLoginEndEdit", &T::onLoginEndEdit)
            .operation("onPasswordValueChange", &T::onPasswordValueChange)
            .operation("onPasswordEndEdit", &T::onPasswordEndEdit)
            .operation("onAgreeChange", &T::onAgreeChange)
            .operation("onRegisterButtonPress", &T::onRegisterButtonPress);
    }
};
