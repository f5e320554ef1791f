/*
 * Signs the player in at Facebook or VK and keeps the tokens in static fields, which all ZQSocial
 * objects share. initSocial() connects the handlers and takes over tokens that are still valid.
 * authFB() and authVK() reuse these or open a login, whose answer arrives in onFacebookAnswered()
 * or onVkAnswered(), and notify() sends the result as events. m_isGlobalAuth tells vkSdkLoggedIn()
 * that a VK sign-in still waits for its event.
 */
#include "services/ZQSocial.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "engine/Log.h"
#include "engine/World.h"

using engine::Facebook;
using engine::Vk;

namespace ZQ::Common {
namespace {

// A name matches if it contains one of these anywhere. Case counts: "mydurak2" matches, "Durak"
// doesn't.
constexpr const char* projects[] = {"test",     "club",    "zq",    "cards",   "bridge", "bura",  "debertz",
                                    "devatka",  "domino",  "durak", "joker",   "nardi",  "poker", "pref",
                                    "shahmati", "shashki", "slot",  "snooker", "tysacha"};

/// How many seconds the token is still valid.
std::int64_t validity(const ZQSocial::Token& token) {
    // Token times count seconds from 1970, but nowUtc() counts milliseconds from year 1, so the
    // clock is divided and shifted. A result of 0 or less means expired.
    constexpr std::int64_t year1970 = 62'135'596'800;
    return token.expires - (ZQCommon::nowUtc() / 1000 - year1970);
}

}  // namespace

bool ZQSocial::isAvailable(const std::string& name) {
    return std::any_of(std::begin(projects), std::end(projects),
                       [&](const char* project) { return name.find(project) != std::string::npos; });
}

bool ZQSocial::isAvailable() const {
    const auto* app = ZQApplication::app();
    return app && isAvailable(app->projectName());
}

void ZQSocial::notify(const char* event, std::int64_t error) {
    eventSend(eventSocialAuth, this, error);
    eventSend(event, this, error);
}

// A project without social logins has nothing to set up, so that counts as success. Only an
// unavailable VK gives false, and then Facebook isn't started either.
bool ZQSocial::initSocial() {
    logMsg("initSocial...");
    if (!isAvailable()) {
        logMsg("initSocial failed");
        return true;
    }
    Vk& vk = Vk::get();
    if (!vk.available()) return false;
    vk.answered.connect(this, &ZQSocial::onVkAnswered);
    if (const auto token = vk.loggedIn() ? vk.token() : std::nullopt; token && validity(*token) > 0) vkToken = token;

    FBScope = {"public_profile"};
    Facebook& facebook = Facebook::get();
    // Connected before start(), so that a signal sent during start() isn't missed.
    facebook.started.connect(this, &ZQSocial::onFacebookStarted);
    facebook.coversTheClient.connect(this, &ZQSocial::onFacebookCovers);
    facebook.start();
    if (const auto token = facebook.token(); token && validity(*token) > 0) FBToken = token;
    logMsg("initSocial ok");
    return true;
}

void ZQSocial::onFacebookStarted() {
    Facebook& facebook = Facebook::get();
    facebook.available() ? facebook.reportLaunch() : logMsg("Failed to Initialize the Facebook SDK");
}

void ZQSocial::onFacebookCovers(bool covers) {
    engine::world().setTimeScale(covers ? 0 : 1);
}

bool ZQSocial::isAuthFB() const {
    return FBToken && validity(*FBToken) > 0;
}

bool ZQSocial::isAuthVK() const {
    return vkToken && validity(*vkToken) > 0;
}

void ZQSocial::authFB() {
    if (!isAvailable()) return notify(eventSocialAuthFB, 1);
    m_isGlobalAuth = false;
    if (isAuthFB()) {
        engine::logInfo("Facebook user {}", idFB());
        return notify(eventSocialAuthFB, 0);
    }
    // onFacebookAnswered() judges success by whether FBToken is set, so an old token left here
    // would make a failed login look successful.
    FBToken.reset();
    Facebook::get().answered.connect(this, &ZQSocial::onFacebookAnswered);
    Facebook::get().login(FBScope);
}

void ZQSocial::onFacebookAnswered(bool) {
    // The network says whether the player is logged in now. The result of its own screen doesn't count.
    if (Facebook::get().loggedIn()) FBToken = Facebook::get().token();
    m_isGlobalAuth = false;
    notify(eventSocialAuthFB, FBToken ? 0 : 1);
}

void ZQSocial::authVK() {
    if (!isAvailable()) return notify(eventSocialAuthVK, 1);
    // Set before either branch, because vkSdkLoggedIn() reports success only if it finds the flag
    // set. loginVK() leaves it alone, so it lasts until the answer.
    m_isGlobalAuth = true;
    if (vkToken)
        vkSdkLoggedIn();
    else
        loginVK();
}

void ZQSocial::loginVK() {
    vkToken.reset();
    Vk::get().answered.connect(this, &ZQSocial::onVkAnswered);
    Vk::get().login({}, m_vkRevoke);
}

void ZQSocial::onVkAnswered(bool in) {
    if (in) return vkSdkLoggedIn();
    m_isGlobalAuth = false;
    notify(eventSocialAuthVK, 1);
}

// Handles both a fresh login and a kept token. A kept token with 119 seconds left leads to a new
// login, one with 120 doesn't. std::exchange reads and clears the flag together, so a waiting
// sign-in gets its event once.
void ZQSocial::vkSdkLoggedIn() {
    engine::logInfo("VK LOGGED IN");
    if (!Vk::get().loggedIn()) {
        logMsg("VK LOGGED IN failed");
        vkToken.reset();
        if (std::exchange(m_isGlobalAuth, false)) notify(eventSocialAuthVK, 1);
        return;
    }
    // loginVK() forgets the old token first. Otherwise the new login would find it too old again.
    if (vkToken && validity(*vkToken) < 120) return loginVK();
    vkToken = Vk::get().token();
    m_vkRevoke = false;
    engine::logInfo("VK user {}", idVK());
    if (std::exchange(m_isGlobalAuth, false))
        notify(eventSocialAuthVK, 0);
    else
        shareVK();
}

void ZQSocial::authOK() {
    if (!isAvailable()) return notify(eventSocialAuthOK, 1);
    m_isGlobalAuth = true;
}

void ZQSocial::exit() {
    if (!isAvailable()) return;
    exitFB();
    exitVK();
}

void ZQSocial::exitFB() {
    FBToken.reset();
    if (Facebook::get().loggedIn()) Facebook::get().logout();
}

void ZQSocial::exitVK() {
    vkToken.reset();
    if (Vk::get().loggedIn()) Vk::get().logout();
    // Stays set until a VK login succeeds, even if several attempts fail before that.
    m_vkRevoke = true;
}

void ZQSocial::shareVK() {
    if (isAvailable() && !Vk::get().loggedIn()) m_isGlobalAuth = false;
}

}  // namespace ZQ::Common
