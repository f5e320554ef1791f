/*
 * Offers three ways on: stay in the lobby, log in, or register. onAwake copies the last player's
 * data from the application and words the buttons by it. The guest button closes the modal and may
 * log on right there, while the other two go through leaveLobby before the next modal opens.
 */
#include "screens/ZQVModalEnter.h"

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"

static const auto declaration = engine::Class<ZQVModalEnter>("ZQVModalEnter")
                                    .base<EntryModal>()
                                    .field("TitleLabel", &ZQVModalEnter::TitleLabel)
                                    .field("guestButton", &ZQVModalEnter::guestButton)
                                    .field("loginButton", &ZQVModalEnter::loginButton)
                                    .field("registerButton", &ZQVModalEnter::registerButton)
                                    .field("guestButtonLabel", &ZQVModalEnter::guestButtonLabel)
                                    .field("loginButtonLabel", &ZQVModalEnter::loginButtonLabel)
                                    .field("registerButtonLabel", &ZQVModalEnter::registerButtonLabel)
                                    .operation("onGuestPress", &ZQVModalEnter::onGuestPress)
                                    .operation("onLoginPress", &ZQVModalEnter::onLoginPress)
                                    .operation("onRegisterPress", &ZQVModalEnter::onRegisterPress);

void ZQVModalEnter::onAwake() {
    const auto* app = ZQApplication::app();
    m_date = app->lastDate();
    m_avatar = app->lastAvatar();
    m_nick = app->lastNick();
    m_login = app->lastLogin();
    m_password = app->lastPassword();
    // The last player is offered by name only if date, avatar, nick and credentials are all there.
    // A guest session rules it out, since onGuestPress then does nothing but close.
    const bool last = m_date && !m_avatar.empty() && !m_nick.empty() && isLastUsable() && !app->session()->isGuest();
    setTexts({{TitleLabel, "enter.titleHello"},
              {guestButtonLabel, last ? "enter.logonLast" : "enter.login_guest"},
              {loginButtonLabel, last ? "enter.last_leave" : "enter.login_logon"},
              {registerButtonLabel, "enter.login_register"}});
    // Has to follow setTexts, which writes the bare greeting: "Hello" and the nick "Ann" become
    // "Hello, Ann".
    if (last && TitleLabel) TitleLabel->setText(TitleLabel->text() + ", " + m_nick);
}

// With a password present, a login of length 3 passes and one of length 2 doesn't.
bool ZQVModalEnter::isLastUsable() const {
    return !m_password.empty() && utf16::length(m_login) >= 3;
}

void ZQVModalEnter::onGuestPress() {
    const auto* app = ZQApplication::app();
    close();
    auto* session = app->session();
    // Someone who is a guest already keeps the session they have.
    if (session->isGuest()) return;
    if (isLastUsable())
        session->logonVelmaro(m_login, m_password);
    else
        session->logonGuest();
}

/// Closes the session, which would refuse what the next modals ask of it, and goes back to ZQSEnter, from where the
/// guest can come back, too.
void ZQVModalEnter::leaveLobby(const char* modal) {
    auto* app = ZQApplication::app();
    // The order counts: first the session, then the scenes, and goOn last, so that the next modal
    // opens over ZQSEnter.
    if (app->session()->isValid()) app->session()->close();
    app->navigator()->scenePopTo({"ZQSEnter"});
    goOn(modal);
}

void ZQVModalEnter::onLoginPress() {
    leaveLobby("ZQVModalLogin");
}

void ZQVModalEnter::onRegisterPress() {
    leaveLobby("ZQVModalRegister");
}
