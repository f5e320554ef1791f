#pragma once
#include <map>

#include "core/Names.h"
#include "core/ZQData.h"
#include "ui/ZQNavigatorBase.h"

namespace ZQ::Modules::Navigator {

/// The application's navigator: finds the templates of scenes by name, reads the navigator's data file, and leads to
/// where the session, the bars and the back key want the player to be.
class ZQVNavigator : public ZQNavigatorBase {
public:
    using ZQNavigatorBase::ZQNavigatorBase;

    bool onCreate() override;
    bool onStart() override;
    ZQVObject* SceneNomByName(const std::string& name, const engine::Value& context, int method) override;

    /// The data file's tree for this kind of device, and in it the part for this build target.
    const ZQDataPtr& data() const { return m_data; }
    ZQDataPtr targetData() const;
    std::optional<std::string> target(const std::string& name) const;
    std::optional<std::string> targetPath(const std::string& name) const;
    ZQVLayout* gotoDefaultScene();
    /// The name of a scene, or a way that begins at the lobby: "/game".
    void location(const std::string& path);
    void onHardBackButtonPress();
    void onDoubleHardBackButtonPress();

    std::string m_defaultScene;
    ZQDataPtr m_data;
    std::string m_version = "unknown", m_versionShort = "unknown";
    std::map<std::string, std::string> m_targets, m_targetPaths, m_targetLocations;

private:
    bool init();
    void loadData(const ZQDataPtr& tree);
    void waitShow(const std::string& label);
    void waitHide();
    void onSessionTry(ZQEvent& e);
    void onSessionSecret(ZQEvent& e);
    void onSessionCreate(ZQEvent& e);
    void onSessionLogout(ZQEvent& e);
    void onSessionLocation(ZQEvent& e);
    void onSessionEnd(ZQEvent& e);
    void onSceneEvent(ZQEvent& e);
    void onNavigation(ZQEvent& e);
    void onNavbar(ZQEvent& e);
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQVNavigator;
