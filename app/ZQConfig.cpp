/*
 * Answers what is fixed for a build target or a project id from constant tables, and looks up the
 * ids given by outside services in a text resource. A target's name is matched in two ways:
 * target() needs the exact name and falls back to `none`, while service() searches the name for a
 * known word, so a longer name can still find its settings. The numeric project ids have lists of
 * their own, which projectIconByProjectId() tries in turn. No state is kept here, so the calls may
 * come in any order.
 */
#include "app/ZQConfig.h"

#include <algorithm>
#include <array>
#include <span>
#include <sstream>

#include "app/ZQApplication.h"
#include "engine/Resources.h"

namespace ZQ::Config {
namespace {

// One row for each build target. The views point at string literals, so a copy of a row stays
// valid for the whole run.
struct Target {
    std::string_view name, application, projectName, projectId, displayName, iconName;
};

// The name is the search key and must be unique, since target() takes the first match. A new row
// with an Android id also needs that id in projectIsAnd(), which does not read this table; without
// it projectIconByProjectId() would not give the Android icon.
constexpr Target targets[] = {
    {"bura", "ZQApplicationBura", "bura_and", "117", "Буркозел", "bura_icon"},
    {"club", "ZQApplicationClub", "club_and", "120", "Velmaro", "club_icon"},
    {"debertz", "ZQApplicationDebertz", "debertz_and", "155", "Деберц", "debertz_icon"},
    {"devatka", "ZQApplicationDevatka", "devatka_and", "152", "Девятка", "devatka_icon"},
    {"domino", "ZQApplicationDomino", "domino_and", "140", "Домино", "domino_icon"},
    {"durak", "ZQApplicationDurak", "durak_and", "51", "Дурак", "durak_icon"},
    {"joker", "ZQApplicationJoker", "joker_and", "158", "Джокер", "joker_icon"},
    {"nardi", "ZQApplicationNardi", "nardi_and", "47", "Нарды", "nardi_icon"},
    {"poker", "ZQApplicationPoker", "poker_and", "141", "Покер", "poker_icon"},
    {"pool", "ZQApplicationPool", "pool_and", "286", "", ""},
    {"pref", "ZQApplicationPref", "pref_and", "77", "Преферанс", "pref_icon"},
    {"pyramid", "ZQApplicationPyramid", "pyramid_and", "292", "", ""},
    {"shahmati", "ZQApplicationShahmati", "shahmati_and", "143", "Шахматы", "shahmati_icon"},
    {"shashki", "ZQApplicationShashki", "shashki_and", "142", "Шашки", "shashki_icon"},
    {"slots", "ZQApplicationSlots", "slots_and", "119", "Слоты", "slots_icon"},
    {"snooker", "ZQApplicationSnooker", "snooker_and", "248", "", ""},
    {"test", "ZQApplicationTest", "test", "50", "Пустышка", ""},
    {"tysacha", "ZQApplicationTysacha", "tysacha_and", "139", "Тысяча", "tysacha_icon"},
};

// The answer for a name that has no row: the test application, and empty text for the rest.
// bundleIdByTarget() recognises it by its empty name.
constexpr Target none{"", "ZQApplicationTest", "", "", "", ""};

// Compares the whole name: "durak" finds its row, "durak2" gets `none`. The reference is to static
// data, so a caller need not copy the row or test for failure.
const Target& target(std::string_view name) {
    const auto* found =
        std::find_if(std::begin(targets), std::end(targets), [&](const Target& t) { return t.name == name; });
    return found == std::end(targets) ? none : *found;
}

// Both ends belong to the range; a single id is written with equal ends.
struct Range {
    int first, last;
};
// The order of the ranges does not matter. {119, 120} accepts 119 and 120, and rejects 118 and
// 121.
bool within(int pid, std::initializer_list<Range> ranges) {
    return std::any_of(ranges.begin(), ranges.end(), [&](const Range& r) { return pid >= r.first && pid <= r.last; });
}

}  // namespace

// An unknown name gives ZQ.Modules.ZQApplicationTest, so the result is never the bare prefix.
std::string ZQConfig::application(std::string_view name) {
    return fmt::format("ZQ.Modules.{}", target(name).application);
}
std::string ZQConfig::startScene(std::string_view) {
    return "ZQSEnter";
}
std::string ZQConfig::projectNameByTarget(std::string_view name) {
    return std::string(target(name).projectName);
}
// The id is text here, while the projectIs functions take a number. For an unknown name the text
// is empty, so a caller that converts it must expect that.
std::string ZQConfig::projectIdByTarget(std::string_view name) {
    return std::string(target(name).projectId);
}
std::string ZQConfig::versionByTarget(std::string_view) {
    return "1.0";
}
std::string ZQConfig::versionCodeByTarget(std::string_view) {
    return "4.01.106500";
}
// Tests the name in the row rather than the argument, so that an unknown name gives an empty id
// and not a prefix with nothing behind it.
std::string ZQConfig::bundleIdByTarget(std::string_view name) {
    return target(name).name.empty() ? "" : fmt::format("house.games.{}", target(name).name);
}
std::string ZQConfig::displayNameByTarget(std::string_view name) {
    return std::string(target(name).displayName);
}
std::string ZQConfig::iconNameByTarget(std::string_view name) {
    return std::string(target(name).iconName);
}

// Holds the ids of all rows in `targets` except "test", whose id 50 is in projectIsRb(). It also
// holds 12, which has no row.
bool ZQConfig::projectIsAnd(int pid) {
    return within(pid, {{12, 12},
                        {47, 47},
                        {51, 51},
                        {77, 77},
                        {117, 117},
                        {119, 120},
                        {139, 143},
                        {152, 152},
                        {155, 155},
                        {158, 158},
                        {248, 248},
                        {286, 286},
                        {292, 292}});
}
bool ZQConfig::projectIsFb(int pid) {
    return within(pid, {{4, 4}, {54, 64}, {67, 67}, {186, 186}, {188, 188}});
}
bool ZQConfig::projectIsOsx(int pid) {
    return within(pid, {{26, 26}, {251, 265}, {288, 288}, {294, 294}});
}
bool ZQConfig::projectIsIos(int pid) {
    return within(pid, {{14, 16},
                        {18, 18},
                        {24, 25},
                        {28, 28},
                        {31, 31},
                        {34, 37},
                        {39, 39},
                        {41, 42},
                        {46, 46},
                        {115, 115},
                        {127, 127},
                        {129, 138},
                        {153, 153},
                        {156, 156},
                        {159, 159},
                        {249, 249},
                        {287, 287},
                        {293, 293}});
}
bool ZQConfig::projectIsMr(int pid) {
    return pid == 19;
}
bool ZQConfig::projectIsOk(int pid) {
    return within(pid, {{20, 20}, {71, 76}, {78, 82}, {85, 86}, {185, 185}});
}
bool ZQConfig::projectIsRb(int pid) {
    return within(pid, {{2, 2}, {45, 45}, {50, 50}, {65, 65}, {70, 70}, {83, 83}, {89, 89}, {91, 91}, {102, 112}});
}
bool ZQConfig::projectIsTw(int pid) {
    return pid == 32;
}
bool ZQConfig::projectIsVk(int pid) {
    return within(pid, {{17, 17}, {49, 49}, {53, 53}, {98, 98}, {174, 184}});
}

namespace {
// Projects that are both for the web and for Windows.
bool isWebAndWin(int pid) {
    // Kept in one place so that both questions get the same ids: 144 is true for projectIsWeb()
    // and for projectIsWin(). No id outside this list is true for two of the projectIs functions.
    return within(
        pid, {{48, 48}, {52, 52}, {118, 118}, {121, 121}, {144, 149}, {151, 151}, {154, 154}, {157, 157}, {160, 160}});
}
}  // namespace

bool ZQConfig::projectIsWeb(int pid) {
    return isWebAndWin(pid) || within(pid, {{1, 1}, {247, 247}, {290, 290}, {296, 296}});
}
bool ZQConfig::projectIsWin(int pid) {
    return isWebAndWin(pid) || within(pid, {{44, 44}, {250, 250}, {291, 291}, {297, 297}});
}

std::string ZQConfig::projectIconByProjectId(int pid) {
    if (projectIsFb(pid)) return "ui_project_icon_fb";
    if (projectIsMr(pid)) return "ui_project_icon_mr";
    if (projectIsOk(pid) || projectIsRb(pid)) return "ui_project_icon_ok";
    if (projectIsTw(pid)) return "ui_project_icon_tw";
    if (projectIsVk(pid)) return "ui_project_icon_vk";
    if (projectIsAnd(pid)) return "ui_project_icon_android";
    if (projectIsIos(pid)) return "ui_project_icon_ios";
    if (projectIsOsx(pid)) return "ui_project_icon_mac";
    // Must stay ahead of the Windows test. An id such as 48 passes both and ends here without an
    // icon, while 44 goes on to the Windows one.
    if (projectIsWeb(pid)) return "";
    if (projectIsWin(pid)) return "ui_project_icon_win";
    return "";
}

namespace {

// The order counts, since service() stops at the first word it finds: a name with both "test" and
// "durak" in it uses the settings of "test".
constexpr std::string_view words[] = {"test",    "club",     "bura",    "debertz", "devatka", "domino",
                                      "durak",   "joker",    "nardi",   "poker",   "pool",    "pref",
                                      "pyramid", "shahmati", "shashki", "slots",   "snooker", "tysacha"};

/// A setting that an external service has given to a build target: "fbID.durak = value" in resources/services.txt. Each
/// new target is entered there by hand. The first of `words` that the target's name contains decides. Lines below the
/// setting that begin with a space belong to the value as they are, each with the line end that the services' own files
/// have.
std::string service(std::string_view setting, std::string_view name, bool smallTargets = false) {
    for (const std::string_view word : words) {
        // Without smallTargets these three words are passed over, so a name that contains no other
        // word gets an empty string, whatever the resource holds.
        if (!smallTargets && (word == "pool" || word == "pyramid" || word == "snooker")) continue;
        if (name.find(word) == std::string_view::npos) continue;
        std::istringstream lines(engine::resources::read("services").value_or(""));
        // The key includes the equals sign, so that "fbID.durak =" does not match a line for a
        // longer word such as "fbID.durak2 =".
        const std::string key = fmt::format("{}.{} =", setting, word);
        // Tells a setting that has not been met from one that is present but empty, which must
        // still collect the lines below it.
        std::optional<std::string> value;
        for (std::string line; std::getline(lines, line);) {
            // getline() leaves the carriage return of a CRLF file in the line. Without this step
            // it would end up in the value.
            if (line.ends_with('\r')) line.pop_back();
            if (value && line.starts_with(' '))
                *value += line + "\r\n";
            else if (value)
                break;
            else if (line.starts_with(key))
                value = line.substr(std::min(key.size() + 1, line.size()));
        }
        // Ends the search even if the setting was not found; later words in the name are not
        // tried.
        return value.value_or("");
    }
    return "";
}

}  // namespace

// Passes smallTargets, as vkID() does, so pool, pyramid and snooker can have this setting. The
// functions below that leave it out give those three an empty string.
std::string ZQConfig::fbID(std::string_view name) {
    return service("fbID", name, true);
}
std::string ZQConfig::fbNAME(std::string_view) {
    return "";
}
std::string ZQConfig::vkID(std::string_view name) {
    return service("vkID", name, true);
}
std::string ZQConfig::okID(std::string_view name) {
    return service("okID", name);
}
std::string ZQConfig::okKey(std::string_view name) {
    return service("okKey", name);
}
std::string ZQConfig::gpgsID(std::string_view name) {
    return service("gpgsID", name);
}
std::string ZQConfig::gpgsAchievements(std::string_view name) {
    return service("gpgsAchievements", name);
}
std::string ZQConfig::inaAppPurchasingKey(std::string_view name) {
    return service("inaAppPurchasingKey", name);
}
std::string ZQConfig::gaTrackKeyAndroid(std::string_view name) {
    return service("gaTrackKeyAndroid", name);
}
std::string ZQConfig::gaTrackKeyIOS(std::string_view name) {
    return service("gaTrackKeyIOS", name);
}
std::string ZQConfig::gaTrackKeyOther(std::string_view name) {
    return service("gaTrackKeyOther", name);
}
std::string ZQConfig::cbAppId(std::string_view name) {
    return service("cbAppId", name);
}
std::string ZQConfig::cbAppSign(std::string_view name) {
    return service("cbAppSign", name);
}

}  // namespace ZQ::Config
