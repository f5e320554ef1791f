#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Common {

/// The one application object. It creates, opens, updates, pauses, resumes and ends every service, and knows the
/// device, the build and the last player. Everybody reaches it by app().
class ZQApplication : public ZQObjectUpdate {
public:
    // Events that it sends.
    static constexpr const char* eventOpen = "/event/application/open";
    static constexpr const char* eventSleep = "/event/application/sleep";
    static constexpr const char* eventWake = "/event/application/wake";
    static constexpr const char* eventScreen = "/event/application/screen";

    ZQApplication();
    ~ZQApplication() override;

    /// Creates the application object of a build target. Null if there is one already, or if the name is empty.
    static ZQApplication* appCreate(const std::string& targetName);
    static void appDestroy();
    static ZQApplication* app() { return s_application; }
    static ZQVRoot* root() { return s_root; }
    /// Whether the log writes and hands out anything.
    static bool isLogs() { return s_logs == 1; }
    static void setLogs(bool on) { s_logs = on ? 1 : 2; }

    bool open();
    bool close();
    bool isOpen() const;
    bool isClose() const { return !isOpen(); }
    bool isActive() const { return m_active; }
    void wake();
    void sleep();
    /// While sleep is disabled, pausing the process changes nothing.
    void sleepEnable() { m_sleepDisable = false; }
    void sleepDisable() { m_sleepDisable = true; }
    void lockBackButton() { m_lockBackButton = true; }
    void unlockBackButton() { m_lockBackButton = false; }
    bool isBackButtonLock() const { return m_lockBackButton; }

    ZQEventManager* manager() const { return m_manager.get(); }
    ZQAssetStorage* assets() const { return m_assets.get(); }
    ZQWebBridge* webBridge() const { return m_webBridge; }
    ZQLocalizator* localizator() const { return m_localizator.get(); }
    ZQGameCenter* gameCenter() const { return m_gameCenter.get(); }
    ZQSocial* social() const { return m_social.get(); }
    ZQTracker* tracker() const { return m_tracker.get(); }
    /// Null until the root view has set it, right after open().
    ISounds* sounds() const { return m_sounds; }
    void setSounds(ISounds* sounds);

    bool onCreate() override;
    void onDestroy() override;
    bool onStart() override;
    void onStop() override;
    void onUpdate(std::int64_t now) override;

    virtual void onEscape(bool buttonHardBackPress, bool buttonHardBackDoublePress) {}
    virtual void onWake() {}
    virtual void onSleep() {}
    virtual void readUser() {}
    virtual void saveUser() {}
    virtual bool option() { return m_option; }
    virtual void setOption(bool on) { m_option = on; }
    virtual ZQStorage* storage() const = 0;
    virtual ZQContact* contact() const = 0;
    virtual ZQSession* session() const = 0;
    virtual ZQBank* bank() const = 0;
    virtual ZQNews* news() const = 0;
    virtual ZQVNavigator* navigator() const = 0;
    virtual ZQVModalManager* modalmanager() const = 0;

    // The build and the platform.
    bool isEditor() const { return false; }
    bool isEmulator() const;
    bool isWeb() const;
    bool isTest() const;
    const std::string& platform() const { return m_platform; }
    bool platformIsAndroid() const { return m_platform == "and"; }
    bool platformIsIos() const { return m_platform == "ios"; }
    bool platformIsMac() const { return m_platform == "osx"; }
    bool platformIsWeb() const { return m_platform == "web"; }
    bool platformIsWindows() const { return m_platform == "win"; }
    const std::string& version() const { return m_version; }
    const std::string& projectName() const { return m_projectName; }
    const std::string& projectId() const { return m_projectId; }
    const std::string& partner() const { return m_partner; }
    const std::string& friend_() const { return m_friend; }
    const std::string& projectUpdateUrl() const { return m_projectUpdateUrl; }
    void projectUpdateUrl(std::string url) { m_projectUpdateUrl = std::move(url); }
    std::string companyPrefix() const;
    std::string targetName() const;
    std::string language() const;
    std::string languageSystem() const;
    std::string languageDefault() const;
    std::string locale() const;
    std::int32_t launchCount() const { return m_launchCount; }

    // The screen, as the root view measured it.
    int type() const;
    bool isPhone() const;
    bool isPad() const;
    bool isPc() const;
    bool isMobile() const { return !isPc(); }
    int orientation() const;
    bool isUniversal() const;
    bool isPortrait() const;
    bool isLandscape() const;
    float scale() const;
    bool isLD() const;
    bool isSD() const;
    bool isHD() const;
    int screen() const;
    bool isOrdinary() const;
    bool isLong() const;
    bool isWide() const;
    float width() const;
    float height() const;
    int dpi() const;

    // The device, and where the server's locator has found it to be.
    const std::string& device() const { return m_device; }
    const std::string& os() const { return m_os; }
    const std::string& cpu() const { return m_cpu; }
    const std::string& gpu() const { return m_gpu; }
    const std::string& unique() const { return m_unique; }
    /// The device code: it alone logs a quick account on, so it is never logged in full.
    const std::string& code() const { return m_code; }
    const std::string& hash() const { return m_hash; }
    std::string gcId() const;
    const std::string& localIP() const { return m_localIp; }
    const std::string& localCountry() const { return m_localCountry; }
    const std::string& localCity() const { return m_localCity; }
    const std::string& localLanguage() const { return m_localLanguage; }
    void localIP(std::string text) { m_localIp = std::move(text); }
    void localCountry(std::string text) { m_localCountry = std::move(text); }
    void localCity(std::string text) { m_localCity = std::move(text); }
    void localLanguage(std::string text) { m_localLanguage = std::move(text); }
    std::string local() const;
    std::string system(bool encode) const;
    std::string description() const;

    // Resource paths for the kind of device.
    std::string getPathToAtlas();
    std::string getPathToAtlas2();
    std::string getPathToAtlas3();
    std::string getPathToNardiAtlas();
    std::string getPathToRusDeckAtlas();
    std::string getPathToGameAtlas();
    std::string getPathToBgAtlas();
    std::string getPathToSliceAtlas();
    std::string getPathToImg(const std::string& name);
    std::string getPathToUniImg(const std::string& name);
    std::string getPathToProjectsImg(const std::string& name);
    std::string getPathToFlag(const std::string& name);
    std::string getPathToPrefab(const std::string& name);
    void loadPathParts();

    /// Small text files in the data folder.
    std::optional<std::string> readString(const std::string& path) const;
    bool writeString(const std::string& path, const std::string& text) const;

    // The account that logged on last. Its password is in protected storage. If the client is killed while another
    // account takes its place, the next start remembers one of the two or nobody, but never a mixture.
    bool isLast() const;
    bool isLast(std::int32_t uid) const { return isLast() && uid == m_lastId; }
    bool lastLoad();
    bool lastSave();
    void lastClear();
    void lastIdLoad();
    void lastLoginLoad();
    void lastPasswordLoad();
    void lastNickLoad();
    void lastAvatarLoad();
    void lastImageLoad();
    void lastDateLoad();
    bool lastIdSave();
    bool lastLoginSave();
    void lastPasswordSave();
    bool lastNickSave();
    bool lastAvatarSave();
    void lastImageSave();
    bool lastDateSave();
    std::int32_t lastId() const { return m_lastId; }
    void lastId(std::int32_t id) { m_lastId = id; }
    const std::string& lastLogin() const { return m_lastLogin; }
    void lastLogin(std::string text) { m_lastLogin = std::move(text); }
    const std::string& lastPassword() const { return m_lastPassword; }
    void lastPassword(std::string text) { m_lastPassword = std::move(text); }
    const std::string& lastNick() const { return m_lastNick; }
    void lastNick(std::string text) { m_lastNick = std::move(text); }
    const std::string& lastAvatar() const { return m_lastAvatar; }
    void lastAvatar(std::string text) { m_lastAvatar = std::move(text); }
    const std::optional<std::string>& lastDate() const { return m_lastDate; }
    void lastDate(std::string text) { m_lastDate = std::move(text); }
    /// Null unless it has an image.
    std::shared_ptr<ZQImage> lastImage() const;
    void lastImage(std::shared_ptr<ZQImage> image) { m_lastImage = std::move(image); }
    void lastImageSave(const std::shared_ptr<ZQImage>& image);

    /// Whether the account may be offered at the next start. This is stored on the device.
    bool remember() const;
    void setRemember(bool on);
    bool sound();
    void setSound(bool on);
    bool isSocial() const { return m_isSocial; }
    void setSocial() { m_isSocial = true; }

    static inline ZQApplication* s_application = nullptr;
    static inline engine::WeakRef<ZQVRoot> s_root;
    static inline int s_logs = 1;

    bool m_sleepDisable = false, m_active = false, m_lockBackButton = false;
    std::int64_t m_timeButtonHardBackPress = 0, m_timeButtonHardBackDoublePress = 0;
    std::string m_localIp, m_localCountry, m_localCity, m_localLanguage;
    std::string m_friend, m_device, m_os, m_cpu, m_gpu, m_unique, m_code, m_projectName, m_projectId,
        m_projectUpdateUrl;
    std::string m_partner, m_platform, m_version, m_hash;
    std::int32_t m_launchCount = 0;
    bool m_sound = true, m_option = true, m_isSocial = false;
    std::int32_t m_lastId = 0;
    std::string m_lastLogin, m_lastPassword, m_lastNick, m_lastAvatar;
    std::optional<std::string> m_lastDate;
    std::shared_ptr<ZQImage> m_lastImage;

protected:
    /// Makes the object of an application class, by its full name.
    static ZQApplication* make(const std::string& className);

    std::shared_ptr<ZQStateMachine2> m_state;
    std::shared_ptr<ZQApplicationUpdator> m_updator;
    std::shared_ptr<ZQEventManager> m_manager;
    std::shared_ptr<ZQAssetStorage> m_assets;
    engine::WeakRef<ZQWebBridge> m_webBridge;
    std::shared_ptr<ZQLocalizator> m_localizator;
    std::shared_ptr<ZQGameCenter> m_gameCenter;
    std::shared_ptr<ZQSocial> m_social;
    std::shared_ptr<ZQTracker> m_tracker;
    engine::WeakRef<ISounds> m_sounds;

private:
    struct Step;
    static const Step steps[];
    void initMachine();
    void onEventStep(ZQEvent& e);
    void finishStep(const char* condition, const ZQEvent& e);
    void initAssetStorage();
    void initLocalizator();
    void initGameCenterStep();
    void onGameCenterAuth(ZQEvent& e);
    void onEventAssetStorage(ZQEvent& e);
    void onEventLocalizator(ZQEvent& e);
    void onEventOpenBegin(ZQEvent& e);
    void onEventOpenEnd(ZQEvent& e);
    void onOpenAgain(ZQEvent& e);
    void onEventCloseBegin(ZQEvent& e);
    void onEventCloseEnd(ZQEvent& e);
    void escape(ZQEvent& e);
    std::string atlasPath(const char* name);
    /// Finds out the device, the build and the device's code. False for a target without a project.
    bool identify();
};

}  // namespace ZQ::Common

using ZQ::Common::ZQApplication;
