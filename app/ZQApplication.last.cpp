#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"
#include "services/ZQFile.h"
#include "services/ZQImage.h"

namespace ZQ::Common {
namespace {
constexpr const char* pathPassword = "userData/password";
constexpr const char* pathImage = "userData/avatar.png";
}  // namespace

bool ZQApplication::isLast() const {
    return m_lastId >= 1 && !m_lastLogin.empty() && !m_lastPassword.empty() && !m_lastNick.empty() &&
           !m_lastAvatar.empty() && m_lastDate;
}

bool ZQApplication::lastLoad() {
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
    if (!keep) lastSave();
    return false;
}

bool ZQApplication::lastSave() {
    if (!isLast()) {
        lastClear();
        return false;
    }
    lastIdSave();
    lastLoginSave();
    lastPasswordSave();
    lastNickSave();
    lastAvatarSave();
    lastDateSave();
    return true;
}

void ZQApplication::lastClear() {
    m_lastId = 0;
    m_lastLogin = m_lastPassword = m_lastNick = m_lastAvatar = "";
    m_lastDate = "";
    m_lastImage = nullptr;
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
    auto entry = engine::credentials::load(pathPassword);
    if (entry.answer == engine::credentials::Answer::Found) m_lastPassword = std::move(entry.value);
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
    if (!m_lastImage) m_lastImage = std::make_shared<ZQImage>();
    m_lastImage->m_image = file.contentImage();
}
void ZQApplication::lastDateLoad() {
    if (auto text = readString("userData/date")) m_lastDate = std::move(text);
}

void ZQApplication::lastIdSave() {
    m_lastId = std::max(m_lastId, 0);
    writeString("userData/uid", std::to_string(m_lastId));
}
void ZQApplication::lastLoginSave() {
    writeString("userData/login", m_lastLogin);
}
void ZQApplication::lastPasswordSave() {
    if (m_lastPassword.empty())
        engine::credentials::remove(pathPassword);
    else
        engine::credentials::save(pathPassword, m_lastPassword);
}
void ZQApplication::lastNickSave() {
    writeString("userData/nick", m_lastNick);
}
void ZQApplication::lastAvatarSave() {
    writeString("userData/avatar", m_lastAvatar);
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
void ZQApplication::lastDateSave() {
    if (!m_lastDate) m_lastDate = "";
    writeString("userData/date", *m_lastDate);
}

std::shared_ptr<ZQImage> ZQApplication::lastImage() const {
    return m_lastImage && m_lastImage->m_image ? m_lastImage : nullptr;
}

void ZQApplication::lastImageSave(const std::shared_ptr<ZQImage>& image) {
    if (!image || !image->m_image) return;
    ZQFileImage file;
    file.contentImageSet(image->m_image);
    if (file.save(pathImage)) lastImageLoad();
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
