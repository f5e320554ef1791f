/*
 * Keeps the account that logged on last from one run of the client to the next: small text files
 * for the id, login, nick, avatar and date, the credential store for the password, and an image
 * file for the picture. lastLoad fills the members and drops an incomplete account; lastSave
 * writes them back, or wipes everything if they are incomplete. The stored id works as the switch:
 * it is zeroed before another player's data is written and set again at the very end. The remember
 * flag and the sound setting are handled here too.
 */
#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"
#include "services/ZQFile.h"
#include "services/ZQImage.h"

namespace ZQ::Common {
namespace {
constexpr const char* pathPassword = "userData/password";
constexpr const char* pathImage = "userData/avatar.png";
constexpr const char* pathRemember = "userData/remember";

/// The name under which the protected entry holds the password. A locked key ring can't be changed, so the entry may
/// still hold an earlier player's.
std::string ownerKey(std::int32_t id) {
    return fmt::format("user{}", id);
}
}  // namespace

// The date only has to be set, so an empty one passes, whereas an empty login, password, nick or
// avatar does not.
bool ZQApplication::isLast() const {
    return m_lastId >= 1 && !m_lastLogin.empty() && !m_lastPassword.empty() && !m_lastNick.empty() &&
           !m_lastAvatar.empty() && m_lastDate;
}

bool ZQApplication::lastLoad() {
    // The id goes first because lastPasswordLoad looks the password up by m_lastId.
    lastIdLoad();
    lastLoginLoad();
    lastPasswordLoad();
    lastNickLoad();
    lastAvatarLoad();
    lastImageLoad();
    lastDateLoad();
    if (isLast()) return true;
    // A password that cannot be read just now may be readable at the next start: the account stays stored.
    const bool keep = engine::credentials::load(pathPassword).answer == engine::credentials::Answer::Unreadable;
    m_lastId = 0;
    m_lastLogin = m_lastPassword = m_lastNick = m_lastAvatar = "";
    m_lastDate.reset();
    // With the id now 0, lastSave takes its lastClear branch, which wipes the files and the
    // protected entry as well.
    if (!keep) lastSave();
    return false;
}

bool ZQApplication::lastSave() {
    if (!isLast()) {
        lastClear();
        return false;
    }
    // A missing file gives an empty optional, which differs from every id and so counts as a
    // change of player.
    if (readString("userData/uid") != std::to_string(m_lastId)) {
        // No id is stored until the end. If something can't be written, or the client is killed in here, the next start
        // remembers nobody rather than a mixture of two players.
        writeString("userData/uid", "0");
        m_lastImage = nullptr;  // the previous player's
        lastImageSave();
    }
    lastPasswordSave();
    // The chain stops at the first failed write, so after a change of player the id file keeps its
    // "0".
    if (lastLoginSave() && lastNickSave() && lastAvatarSave() && lastDateSave()) lastIdSave();
    return true;
}

void ZQApplication::lastClear() {
    m_lastId = 0;
    m_lastLogin = m_lastPassword = m_lastNick = m_lastAvatar = "";
    m_lastDate = "";
    m_lastImage = nullptr;
    // The id is zeroed before the rest, so if the client is killed halfway the next start finds
    // nobody.
    lastIdSave();
    lastLoginSave();
    lastPasswordSave();
    lastNickSave();
    lastAvatarSave();
    lastImageSave();
    lastDateSave();
}

void ZQApplication::lastIdLoad() {
    if (const auto text = readString("userData/uid")) m_lastId = ZQCommon::stringToInt(*text);
}
void ZQApplication::lastLoginLoad() {
    m_lastLogin = readString("userData/login").value_or(m_lastLogin);
}
void ZQApplication::lastPasswordLoad() {
    const auto entry = engine::credentials::load(pathPassword);
    const auto stored = entry.answer == engine::credentials::Answer::Found ? zqDataFromString(entry.value) : nullptr;
    // If the entry holds "user7" while m_lastId is 9, the lookup gives an empty password, and
    // isLast then refuses the account.
    m_lastPassword = stored ? stored->attr(ownerKey(m_lastId)).value_or("") : "";
}
void ZQApplication::lastNickLoad() {
    m_lastNick = readString("userData/nick").value_or(m_lastNick);
}
void ZQApplication::lastAvatarLoad() {
    m_lastAvatar = readString("userData/avatar").value_or(m_lastAvatar);
}
void ZQApplication::lastImageLoad() {
    ZQFileImage file;
    if (!file.load(pathImage) || !file.contentImage()) return;
    // An existing ZQImage is refilled rather than replaced, so whoever shares the object sees the
    // new picture.
    if (!m_lastImage) m_lastImage = std::make_shared<ZQImage>();
    m_lastImage->m_image = file.contentImage();
}
void ZQApplication::lastDateLoad() {
    if (auto text = readString("userData/date")) m_lastDate = std::move(text);
}

bool ZQApplication::lastIdSave() {
    m_lastId = std::max(m_lastId, 0);
    return writeString("userData/uid", std::to_string(m_lastId));
}
bool ZQApplication::lastLoginSave() {
    return writeString("userData/login", m_lastLogin);
}
void ZQApplication::lastPasswordSave() {
    if (m_lastPassword.empty()) return void(engine::credentials::remove(pathPassword));
    // The entry is built afresh each time, so a successful save leaves no other player's password
    // in it.
    const ZQDataPtr password = zqData("passwords");
    password->attrAdd(ownerKey(m_lastId), m_lastPassword);
    engine::credentials::save(pathPassword, password->toString());
}
bool ZQApplication::lastNickSave() {
    return writeString("userData/nick", m_lastNick);
}
bool ZQApplication::lastAvatarSave() {
    return writeString("userData/avatar", m_lastAvatar);
}
void ZQApplication::lastImageSave() {
    ZQFileImage file;
    if (const auto image = lastImage()) {
        file.contentImageSet(image->m_image);
        file.save(pathImage);
    } else {
        file.remove(pathImage);
    }
}
bool ZQApplication::lastDateSave() {
    if (!m_lastDate) m_lastDate = "";
    return writeString("userData/date", *m_lastDate);
}

std::shared_ptr<ZQImage> ZQApplication::lastImage() const {
    return m_lastImage && m_lastImage->m_image ? m_lastImage : nullptr;
}

void ZQApplication::lastImageSave(const std::shared_ptr<ZQImage>& image) {
    if (!isLast() || !image || !image->m_image) return;
    ZQFileImage file;
    file.contentImageSet(image->m_image);
    if (file.save(pathImage)) lastImageLoad();
}

bool ZQApplication::remember() const {
    // A missing file is not equal to "0", so the account is remembered until setRemember(false)
    // has been stored.
    return readString(pathRemember) != "0";
}
void ZQApplication::setRemember(bool on) {
    writeString(pathRemember, on ? "1" : "0");
}

bool ZQApplication::sound() {
    readUser();
    return m_sound;
}

void ZQApplication::setSound(bool on) {
    m_sound = on;
    saveUser();
}

}  // namespace ZQ::Common
