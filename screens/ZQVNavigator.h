#pragma once
#include <map>

#include "core/Names.h"
#include "core/ZQData.h"
#include "ui/Waiting.h"
#include "ui/ZQNavigatorBase.h"

namespace ZQ::Modules::Navigator {

/// The application's navigator: finds the templates of scenes by name, reads the navigator's data file, and leads to
/// where the session, the bars and the back key want the player to be.
class ZQVNavigator : public ZQNavigatorBase {
public:
    using ZQNavigatorBase::ZQNavigatorBase;

    bool onCreate() override;
    bool onStart() override;
    /// Returns the template of a scene. If the client lacks the scene or its game, that is the downloading scene; what
    /// was asked for follows once it is here.
    ZQVObject* SceneNomByName(const std::string& name, const engine::Value& context, int method) override;

    engine::Value me() const override;
    std::string pageParameter() const override;

    /// Takes a data file over and opens the first scene.
    void loadData(const ZQDataPtr& tree);
    /// The data file's tree for this kind of device, and in it the part for this build target.
    const ZQDataPtr& data() const { return m_data; }
    ZQDataPtr targetData() const;
    std::optional<std::string> target(const std::string& name) const;
    std::optional<std::string> targetPath(const std::string& name) const;
    ZQVLayout* gotoDefaultScene();
    /// Leads to where the player can log on again.
    void backToEntry();
    /// Opens a scene by its name, or by a path from the lobby: "/game", "/game/room" or "/game/room/table".
    void location(const std::string& path);
    /// Opens the details of a table, "game.room.table", by way of its room.
    void passToLocation(const std::string& path);
    /// Whether the player is at a table.
    bool isGame() const { return findLayout("ZQSGame"); }
    /// The handle of the game that the topmost room or game scene is about, or nothing.
    std::string isGameRoom() const;
    void onHardBackButtonPress();
    void onDoubleHardBackButtonPress();

    std::string m_defaultScene;
    ZQDataPtr m_data;
    std::string m_version = "unknown", m_versionShort = "unknown";
    std::map<std::string, std::string> m_targets, m_targetPaths, m_targetLocations;

private:
    bool init();
    ZQVObject* fetch(const std::string& name, const engine::Value& context, int method,
                     void (ZQAssetStorage::*download)(const std::string&), const std::string& asset, const char* kind);
    void forgetPending();
    /// Whether a scene can be opened, now or after a download.
    bool canOpen(const std::string& name, const engine::Value& context);
    void backToLobby(bool animated);
    void openRoomSilently(const std::string& path);
    void onSessionTry(ZQEvent& e);
    void onSessionSecret(ZQEvent& e);
    void onSessionCreate(ZQEvent& e);
    void onSessionLogout(ZQEvent& e);
    void onSessionLocation(ZQEvent& e);
    void onSessionEnd(ZQEvent& e);
    void onSessionBalance(ZQEvent& e);
    void onAssetLoad(ZQEvent& e);
    void onSceneEvent(ZQEvent& e);
    void onNavigation(ZQEvent& e);
    void approve(const std::string& received);
    void onNavbar(ZQEvent& e);

    std::string pendingBundle_;
    /// Waits for the session, in the layout that was on top when the wait began.
    Waiting m_waiting{*this};
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQVNavigator;
