#pragma once
#include <map>

#include "core/Names.h"
#include "ui/ZQVObject.h"

namespace ZQ::Common {

/// The connection to a web page that hosts the client: the start values that the page gives, and what the client asks
/// of it. This client has no such page. So calls do nothing, answers are empty or false, and the values keep their
/// defaults.
class ZQWebBridge : public ZQVObject {
public:
    using Text = const std::string&;
    using Answer = std::optional<std::string>;

    static ZQWebBridge* webBridge() { return s_webBridge; }

    bool isWeb() const { return false; }
    bool isLoaded() const { return false; }
    bool isLogsEnabled() const { return m_logs; }
    bool isLogsDisabled() const { return !m_logs; }
    bool isRelease() const { return m_release; }
    bool isTest() const { return !m_release; }
    bool isDevicePhone() const { return m_device == "phone"; }
    bool isDevicePad() const { return m_device == "pad"; }
    bool isDeviceDesktop() const { return m_device == "desktop"; }
    bool isDeviceUnknown() const { return !isDevicePhone() && !isDevicePad() && !isDeviceDesktop(); }
    bool isOrientationLandscape() const { return m_orientation == "landscape"; }
    bool isOrientationPortrait() const { return m_orientation == "portrait"; }
    bool isOrientationUnknown() const { return !isOrientationLandscape() && !isOrientationPortrait(); }
    Answer themeColor() const { return target("themeColor"); }
    Answer themeArt() const { return target("themeArt"); }
    Answer themeGradient() const { return target("themeGradient"); }

    // Calls to the page.
    void jsCall(Text context) {}
    void jsLogMsg(Text data, Text color = {}) {}
    void jsLogWrn(Text data, Text color = {}) {}
    void jsLogErr(Text data, Text color = {}) {}
    Answer jsTargetShow(Text parent, Text target, Text context);
    Answer jsTargetLoad();
    bool jsTargetInfo() { return false; }
    bool jsWindowOpen(Text path, Text caption, Text captionForward, Text captionBack) { return false; }
    Answer jsModalCreate(Text url, bool onlyModal) { return {}; }
    Answer jsModalUrl(Text guid) { return {}; }
    bool jsModalDestroy(Text guid) { return false; }
    bool jsLogonVK(Text context) { return false; }
    bool jsLogonFB(Text context) { return false; }
    bool jsLogonOK(Text context) { return false; }
    bool jsLogonRB(Text context) { return false; }
    bool jsLogonSocial(Text method, Text context) { return false; }
    bool jsRegisterUser(std::int32_t uid, Text key, Text type) { return false; }
    bool jsLogonUser(std::int32_t uid, Text key, Text type) { return false; }
    bool jsFileOpen(Text context) { return false; }
    bool jsFileOpenImage(Text name, Text evname, int dimension) { return false; }
    bool jsFileOpenText(Text name, Text evname, int length) { return false; }
    void jsTrackInstall(Text eventData) {}
    void jsTrackRemove(Text eventData) {}
    void jsTrackEvent(Text eventCategory, Text eventAction, Text eventInfo, std::int64_t error) {}
    void jsTrackBuy(Text eventCategory, Text eventAction, Text transID, Text name, Text purchase, Text currency,
                    Text cash, Text amount, std::int64_t error) {}
    void jsTrackException(Text exceptionDescription, bool isFatal) {}

    // Calls from the page and the session. The client ends after both shutdownSession() and shutdownNavigation().
    void shutdownSession() { m_shutdownSession = true; }
    void shutdownNavigation() { m_shutdownNavigation = true; }
    void callOnFileUpload(const std::string& path) { run(LoadImage(path)); }
    engine::Routine LoadImage(std::string url);
    void test(const std::string& url);

    void onStart() override;
    void onCreate() override;

    static inline engine::WeakRef<ZQWebBridge> s_webBridge;
    static inline std::string m_guid, m_targetName, m_targetPath, m_parentName, m_parentPath, m_projectId,
        m_projectName, m_projectContext, m_code, m_partner;
    static inline std::string m_callJS, m_sceneName, m_sceneContext, m_language, m_global, m_tracker, m_trackerGA,
        m_path;
    static inline bool m_release = false, m_logs = true;
    static inline std::string m_device = "unknown", m_orientation = "unknown";

    std::string m_target;
    bool m_targetCreated = false, m_targetLoaded = false;
    std::map<std::string, std::string> m_targetContext;
    bool m_shutdownSession = false, m_shutdownNavigation = false;

protected:
    void engineUpdate() override;

private:
    Answer target(const char* key) const;
};

}  // namespace ZQ::Common
