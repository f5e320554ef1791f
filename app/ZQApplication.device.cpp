/*
 * Finds out what the client runs on and as: identify() describes the device and the build target,
 * and settles the code that a guest's account depends on. onStart() calls it before the services
 * start, and its results stay in members that system(), description(), isEmulator() and
 * companyPrefix() read later. Other questions are passed on to s_root or ZQLocalizator. Paths to
 * atlases, images and prefabs are put together from the kind of device and, for prefabs, its
 * shape.
 */
#include <openssl/evp.h>

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "engine/Platform.h"
#include "services/ZQFile.h"
#include "services/ZQGameCenter.h"
#include "services/ZQWebBridge.h"

namespace ZQ::Common {
namespace {

/// The MD5 hash of a text, in which each non-ASCII character counts as "?": thirty-two upper-case digits in groups of
/// 8, 4, 4, 4 and 12.
std::string digest(std::string_view text) {
    std::string bytes;
    // In UTF-8 the bytes after the first of a character have the form 10xxxxxx, and those are
    // skipped, so a two-byte letter gives one question mark. The char has to be unsigned for c <
    // 128 to tell ASCII from the rest.
    for (const unsigned char c : text)
        if ((c & 0xC0) != 0x80) bytes += c < 128 ? static_cast<char>(c) : '?';
    unsigned char hash[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), hash, &size, EVP_md5(), nullptr);
    std::string result;
    for (unsigned i = 0; i < size; ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) result += '-';
        result += fmt::format("{:02X}", hash[i]);
    }
    return result;
}

}  // namespace

bool ZQApplication::identify() {
    const auto& machine = engine::deviceInfo();
    const std::string target = targetName();

    m_friend.clear();
    // These descriptions go into m_hash, which becomes the code of a device that has no other.
    // Changing even a bracket in one of the formats changes the hash.
    m_device = fmt::format("[{}].[{}].[{}]", machine.kind == engine::DeviceInfo::Kind::Phone ? "Handheld" : "Desktop",
                           machine.model, machine.name);
    m_os = fmt::format("[{}].[{}]", machine.family, machine.system);
    m_cpu = fmt::format("[{}].[{} CORES].[{} GHZ].[{} MB]", machine.processor, machine.cores, machine.megahertz,
                        machine.memory);
    // Zero stands for unknown and leaves its place empty, so an unknown memory size is written as
    // "[ MB]".
    const auto known = [](int number) { return number ? std::to_string(number) : ""; };
    m_gpu = fmt::format("[{}].[OpenGL].[{}].[{}].[{}].[{} MB]", machine.graphics, known(machine.graphicsId),
                        machine.graphicsMaker, known(machine.graphicsMakerId), known(machine.graphicsMemory));
    m_version = ZQConfig::versionByTarget(target);
    m_projectName = ZQConfig::projectNameByTarget(target);
    m_projectId = ZQConfig::projectIdByTarget(target);
    m_code.clear();
    m_partner.clear();
    if (m_projectName.empty() || m_projectId.empty()) {
        logErr("invalid project name or project id");
        return false;
    }
    // A desktop has no app store. The locator may name an address for updates.
    m_projectUpdateUrl = machine.kind == engine::DeviceInfo::Kind::Phone
                             ? "market://details?id=" + ZQConfig::bundleIdByTarget(target)
                             : "";
    // The servers know all desktops by this code, whatever their operating system.
    m_platform = "win";

    constexpr std::size_t tooShort = 15;
    // Keeps a file that exists but can't be read now. It may be readable at the next start, and a guest's account
    // depends on it.
    const auto keep = [this](const char* path, const std::string& text) {
        if (readString(path) || !ZQFile::isExist(path)) writeString(path, text);
    };
    // A missing file and an unreadable one both give an empty text here; keep() tells them apart
    // when it comes to saving.
    m_unique = readString("device/unique").value_or("");
    if (m_unique.size() <= tooShort) {
        m_unique.clear();
        // Six random words joined by dashes make 36 characters and 5 dashes, well above the limit,
        // so the next start accepts the text.
        for (const int length : {8, 4, 4, 4, 12, 4})
            m_unique += (m_unique.empty() ? "" : "-") + ZQCommon::getRndWordSecure(length);
        keep("device/unique", m_unique);
    }
    m_code = readString("device/code").value_or("");
    // With a damaged code every logon would fail. Without one the same code is made again, and a guest keeps their
    // account.
    const bool damaged = std::any_of(m_code.begin(), m_code.end(), [](char c) { return c < ' ' || c > '~'; });
    if (damaged || m_code.size() <= tooShort) {
        // The device's own id is the first replacement. It may be empty or too short, and the step
        // after m_hash then replaces it in turn.
        m_code = machine.id;
        if (!m_code.empty()) keep("device/code", m_code);
    }
    // Needs m_code as it is before the hash may take its place. If the id has 3 characters,
    // m_unique goes into the hash instead, and the result, 32 digits and 4 dashes, is long enough
    // to be the code. The system language is part of the text, so m_hash changes with it, while a
    // saved code stays.
    m_hash = digest(fmt::format("[{}].[{}].[{}].{}.{}.{}.{}", m_code.size() > tooShort ? m_code : m_unique, m_platform,
                                languageSystem(), m_device, m_os, m_cpu, m_gpu));
    if (m_code.size() <= tooShort) {
        m_code = m_hash;
        keep("device/code", m_code);
    }

    const char* kind = isPhone() ? "phone" : isPad() ? "pad" : isPc() ? "pc" : "unknown";
    const char* turned = isUniversal() ? "universal" : isPortrait() ? "portrait" : isLandscape() ? "landscape" : "";
    const char* quality = isLD() ? "lo" : isSD() ? "sd" : isHD() ? "hd" : "";
    const char* shape = isLong() ? "long" : isWide() ? "wide" : "ordinary";
    // The code alone logs a quick account on. So the log, which is sent in reports, shows only its beginning.
    logMsg(fmt::format(
               "about application\ntarget: {}\nversion: {}\nproject: {}/{}\ncode: {}...\npartner: {}\ndevice: {}\nos: "
               "{}\ncpu: {}\ngpu: {}\nlanguage: {}/{}\nplatform: {}\norientation: {}\nquality: {}\nscreen: {} {}x{} "
               "dpi {}",
               target, m_version, m_projectName, m_projectId, m_code.substr(0, 4), m_partner, m_device, m_os, m_cpu,
               m_gpu, languageSystem(), languageDefault(), kind, turned, quality, shape, width(), height(), dpi()),
           "blue");
    return true;
}

// Looks through the texts from identify(), which writes Desktop for each device that is no phone.
// Before that call they are empty, and the answer is no.
bool ZQApplication::isEmulator() const {
    return m_device.find("Desktop") != std::string::npos || m_os.find("OS X") != std::string::npos ||
           m_os.find("Windows") != std::string::npos;
}
bool ZQApplication::isWeb() const {
    return m_webBridge && m_webBridge->isWeb();
}
// isWeb() is false without a bridge, so m_webBridge is used only when it is there.
bool ZQApplication::isTest() const {
    return !isWeb() || m_webBridge->isTest();
}

std::string ZQApplication::companyPrefix() const {
    return m_projectId == "46" ? "house.boards" : m_projectId == "47" ? "house.nardi" : "house.games";
}
std::string ZQApplication::targetName() const {
    return s_root ? s_root->m_targetName : "";
}
std::string ZQApplication::language() const {
    return ZQLocalizator::language();
}
std::string ZQApplication::languageSystem() const {
    return ZQLocalizator::languageSystem();
}
std::string ZQApplication::languageDefault() const {
    return ZQLocalizator::languageDefault();
}
std::string ZQApplication::locale() const {
    return ZQLocalizator::locale();
}

// s_root is null after onDestroy(). The functions from here to dpi() then answer 0 or false, which
// means neither phone nor pad nor pc; scale() answers 1, so a size multiplied by it stays the
// same.
int ZQApplication::type() const {
    return s_root ? s_root->type() : 0;
}
bool ZQApplication::isPhone() const {
    return s_root && s_root->isPhone();
}
bool ZQApplication::isPad() const {
    return s_root && s_root->isPad();
}
bool ZQApplication::isPc() const {
    return s_root && s_root->isPc();
}
int ZQApplication::orientation() const {
    return s_root ? s_root->orientation() : 0;
}
bool ZQApplication::isUniversal() const {
    return s_root && s_root->isUniversal();
}
bool ZQApplication::isPortrait() const {
    return s_root && s_root->isPortrait();
}
bool ZQApplication::isLandscape() const {
    return s_root && s_root->isLandscape();
}
float ZQApplication::scale() const {
    return s_root ? s_root->scale() : 1;
}
bool ZQApplication::isLD() const {
    return s_root && s_root->isLD();
}
bool ZQApplication::isSD() const {
    return s_root && s_root->isSD();
}
bool ZQApplication::isHD() const {
    return s_root && s_root->isHD();
}
int ZQApplication::screen() const {
    return s_root ? s_root->screen() : 0;
}
bool ZQApplication::isOrdinary() const {
    return s_root && s_root->isOrdinary();
}
bool ZQApplication::isLong() const {
    return s_root && s_root->isLong();
}
bool ZQApplication::isWide() const {
    return s_root && s_root->isWide();
}
float ZQApplication::width() const {
    return s_root ? s_root->widthLogical() : 0;
}
float ZQApplication::height() const {
    return s_root ? s_root->heightLogical() : 0;
}
int ZQApplication::dpi() const {
    return s_root ? static_cast<int>(s_root->dpi()) : 0;
}

std::string ZQApplication::gcId() const {
    return m_gameCenter && m_gameCenter->isInit() ? m_gameCenter->playerId() : "";
}

std::string ZQApplication::local() const {
    return fmt::format("[{}].[{}].[{}].[{}]", m_localIp, m_localCountry, m_localCity, m_localLanguage);
}

// The order and the brackets are the format, and empty fields keep their place. The text holds the
// whole m_code, which identify() shortens for the log, so it should stay out of the log.
std::string ZQApplication::system(bool encode) const {
    const std::string text =
        fmt::format("[{},{}].[{},{}].[{}].[{}].[{},{}/{},{}].[{}].[{}].[{}].[{}].[{}x{},{}]", m_projectName,
                    m_projectId, targetName(), m_version, m_code, m_partner, m_platform, languageSystem(),
                    languageDefault(), locale(), m_device, m_os, m_cpu, m_gpu, width(), height(), dpi());
    return encode ? ZQCommon::urlEncode(text) : text;
}

std::string ZQApplication::description() const {
    return fmt::format(
        "project: [{}({})].[target '{}'].[ver {}]\nplatform: [{}].[language '{}/{}']\nscreen: [{}x{}].[dpi "
        "{}]\ndevice: "
        "{}\nsystem: {}\ncpu: {}\ngpu: {}\n",
        m_projectName, m_projectId, targetName(), m_version, m_platform, languageSystem(), languageDefault(), width(),
        height(), dpi(), m_device, m_os, m_cpu, m_gpu);
}

namespace {
// Parts of resource paths for the kind of device. They are set once for the process.
std::string part1 = "phone", part2 = "sd", part3;
bool partsReady = false;
}  // namespace

// Settles the parts at the first call, pad or not, and later calls return at once. So the root
// must be there before the first path is asked for: without it isPad() is false, and the phone's
// folders stay for the whole run.
void ZQApplication::loadPathParts() {
    if (std::exchange(partsReady, true) || !isPad()) return;
    part1 = "tablet";
    part3 = "_tab";
}

// For "common" a phone gets Skins/phone/sd/atlas/common_sd_atlas and a pad
// Skins/tablet/sd/atlas/common_sd_atlas_tab.
std::string ZQApplication::atlasPath(const char* name) {
    loadPathParts();
    return fmt::format("Skins/{}/{}/atlas/{}_{}_atlas{}", part1, part2, name, part2, part3);
}
std::string ZQApplication::getPathToAtlas() {
    return atlasPath("common");
}
std::string ZQApplication::getPathToAtlas2() {
    return atlasPath("common2");
}
std::string ZQApplication::getPathToAtlas3() {
    return atlasPath("common3");
}
std::string ZQApplication::getPathToNardiAtlas() {
    return atlasPath("nardi");
}
std::string ZQApplication::getPathToRusDeckAtlas() {
    return atlasPath("rus_deck");
}
std::string ZQApplication::getPathToGameAtlas() {
    return atlasPath("game");
}
std::string ZQApplication::getPathToSliceAtlas() {
    return atlasPath("common_slice");
}
// Has a format of its own because part2 stands before "bg" here: common_sd_bg_atlas, where
// atlasPath() would give common_bg_sd_atlas.
std::string ZQApplication::getPathToBgAtlas() {
    loadPathParts();
    return fmt::format("Skins/{}/{}/atlas/common_{}_bg_atlas{}", part1, part2, part2, part3);
}
std::string ZQApplication::getPathToImg(const std::string& name) {
    loadPathParts();
    return fmt::format("Skins/{}/{}/img/{}", part1, part2, name);
}
// The same folder serves each kind of device, so the parts aren't needed.
std::string ZQApplication::getPathToUniImg(const std::string& name) {
    return "Skins/tablet/sd/img/" + name;
}
std::string ZQApplication::getPathToProjectsImg(const std::string& name) {
    return getPathToImg("projects/" + name);
}
std::string ZQApplication::getPathToFlag(const std::string& name) {
    return getPathToImg("flags/" + name);
}
// Asks for the shape at each call, unlike the parts above. What isn't long counts as wide, but a
// pc uses the long phone prefabs whatever its shape, and an unknown kind gets a path without such
// folders.
std::string ZQApplication::getPathToPrefab(const std::string& name) {
    const char* shape = isLong() ? "long/" : "wide/";
    if (isPhone()) return fmt::format("Prefab/phone/{}{}", shape, name);
    if (isPad()) return fmt::format("Prefab/tablet/{}{}", shape, name);
    if (isPc()) return "Prefab/phone/long/" + name;
    return "Prefab/" + name;
}

// Gives no value if the file can't be loaded, which is not the same as an empty text; keep() in
// identify() depends on that difference.
std::optional<std::string> ZQApplication::readString(const std::string& path) const {
    ZQFileString file;
    return file.load(path) ? file.contentString() : std::nullopt;
}

bool ZQApplication::writeString(const std::string& path, const std::string& text) const {
    ZQFileString file;
    file.contentStringSet(text);
    return file.save(path);
}

}  // namespace ZQ::Common
