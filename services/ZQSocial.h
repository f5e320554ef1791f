#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/Services.h"

namespace ZQ::Common {

/// Signs the player in at a social network. The session then logs on with the network's token. Each sign-in at Facebook
/// or VK ends with that network's event; its error is 0 for success.
class ZQSocial : public ZQObject {
public:
    using Token = engine::SocialNetwork::Token;
    static constexpr const char* eventSocialAuth = "/event/social/auth";
    static constexpr const char* eventSocialAuthFB = "/event/social/auth/fb";
    static constexpr const char* eventSocialAuthVK = "/event/social/auth/vk";
    static constexpr const char* eventSocialAuthOK = "/event/social/auth/ok";

    /// Whether a project has social logins.
    static bool isAvailable(const std::string& name);
    bool initSocial();
    void authFB();
    void authVK();
    void authOK();

    std::string tokenFB() const { return FBToken ? FBToken->text : ""; }
    std::string idFB() const { return FBToken ? FBToken->userId : ""; }
    std::string tokenVK() const { return vkToken ? vkToken->text : ""; }
    std::string idVK() const { return vkToken ? vkToken->userId : ""; }
    std::string tokenOK() const { return {}; }
    std::string idOK() const { return {}; }
    bool isAuthFB() const;
    bool isAuthVK() const;
    bool isAuthOK() const { return false; }

    void exit();
    void exitFB();
    void exitVK();
    void exitOK() {}
    // These post nothing.
    void shareFB() {}
    void shareVK();
    void shareOK() {}
    void resetSocial() { m_isGlobalAuth = false; }

    static inline std::vector<std::string> FBScope;
    static inline std::optional<Token> FBToken, vkToken;
    /// Whether the next VK login asks for the player's consent again.
    bool m_vkRevoke = false;
    /// Whether a VK sign-in waits for its result.
    bool m_isGlobalAuth = false;

private:
    bool isAvailable() const;
    void notify(const char* event, std::int64_t error);
    void loginVK();
    void vkSdkLoggedIn();
    void onVkAnswered(bool in);
    void onFacebookStarted();
    void onFacebookAnswered(bool in);
    void onFacebookCovers(bool covers);
};

}  // namespace ZQ::Common
