#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace ZQ::Config {

/// Everything that differs between the build targets, and the catalogue of games: which there are, what the server
/// calls them, and which a target offers. Only tables, no state.
class ZQConfig {
public:
    ZQConfig() = delete;

    struct Size {
        float width, height, match;
    };
    static constexpr Size portrait{1152, 2048, 1}, landscape{2048, 1152, 0};

    static std::string application(std::string_view name);
    static std::string startScene(std::string_view name);
    static std::string projectNameByTarget(std::string_view name);
    static std::string projectIdByTarget(std::string_view name);
    static std::string versionByTarget(std::string_view name);
    static std::string versionCodeByTarget(std::string_view name);
    static std::string bundleIdByTarget(std::string_view name);
    static std::string displayNameByTarget(std::string_view name);
    static std::string iconNameByTarget(std::string_view name);
    /// The canvas' reference size and its weight between width (0) and height (1).
    static Size phonePortByTarget(std::string_view name) { return portrait; }
    static Size phoneLandByTarget(std::string_view name) { return landscape; }
    static Size padPortByTarget(std::string_view name) { return portrait; }
    static Size padLandByTarget(std::string_view name) { return landscape; }
    static Size pcPortByTarget(std::string_view name) { return portrait; }
    static Size pcLandByTarget(std::string_view name) { return landscape; }

    static bool projectIsAnd(int pid);
    static bool projectIsFb(int pid);
    static bool projectIsOsx(int pid);
    static bool projectIsIos(int pid);
    static bool projectIsMr(int pid);
    static bool projectIsOk(int pid);
    static bool projectIsRb(int pid);
    static bool projectIsTw(int pid);
    static bool projectIsVk(int pid);
    static bool projectIsWeb(int pid);
    static bool projectIsWin(int pid);
    static std::string projectIconByProjectId(int pid);

    // Ids and keys that external services give to a target. Whoever builds the target enters them in
    // resources/services.txt.
    static std::string fbID(std::string_view name);
    static std::string fbNAME(std::string_view name);
    static std::string vkID(std::string_view name);
    static std::string okID(std::string_view name);
    static std::string okKey(std::string_view name);
    static std::string gpgsID(std::string_view name);
    static std::string gpgsAchievements(std::string_view name);
    static std::string inaAppPurchasingKey(std::string_view name);
    static std::string gaTrackKeyAndroid(std::string_view name);
    static std::string gaTrackKeyIOS(std::string_view name);
    static std::string gaTrackKeyOther(std::string_view name);
    static std::string cbAppId(std::string_view name);
    static std::string cbAppSign(std::string_view name);

    // Games, by the server's id or by handle.
    static std::int32_t gameId(std::string_view handle);
    static std::string handle(std::int32_t gameId);
    static bool isGameSupportedByTarget(std::int32_t gid, std::string_view target);
    static std::string targetBySupportedGame(std::int32_t gid);
    static bool isImplementedGame(std::string_view name, std::string_view target);
    static bool isIncludedGame(std::string_view name);
    static bool isDrawAvailableGame(std::string_view name);
    static bool isSurrenderAvailableGame(std::string_view name);
    static bool isTunnelGame(std::string_view name);
    static bool isSlotGame(std::string_view name) { return isTunnelGame(name); }
    static bool isCasinoGame(std::string_view name);
    static bool isOfflineGame(std::string_view name) { return false; }
};

}  // namespace ZQ::Config

using ZQ::Config::ZQConfig;
