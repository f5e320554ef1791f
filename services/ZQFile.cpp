/*
 * Loads and saves small files inside the data folder. Paths go through resolve(), which turns a
 * relative path into a full one or refuses it. The derived classes wrap read() and write() with a
 * conversion: text, a data tree written as text, or a picture. load() fills the content members
 * and save() writes from them, so content has to be set or loaded before saving.
 */
#include "services/ZQFile.h"

#include <fstream>

#include "core/ZQData.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"

namespace ZQ::Common::File {
namespace fs = std::filesystem;

// Judges the text alone, without asking the disk. "a/b" and "a/b/" pass, while "/a", "a//b" and
// "a/../b" are refused. A zero character is refused because the system would end the path there.
std::optional<fs::path> ZQFile::resolve(std::string_view path) {
    if (path.empty() || path.front() == '/' || path.find('\0') != std::string_view::npos) return std::nullopt;
    std::string_view rest = path.back() == '/' ? path.substr(0, path.size() - 1) : path;
    while (true) {
        const std::size_t end = rest.find('/');
        const std::string_view part = rest.substr(0, end);
        if (part.empty() || part == "." || part == "..") return std::nullopt;
        if (end == std::string_view::npos) break;
        rest.remove_prefix(end + 1);
    }
    return fs::path(engine::deviceInfo().dataFolder) / path;
}

bool ZQFile::isExist(const std::string& path) {
    const auto full = resolve(path);
    // With an error code the check doesn't throw; a failed check counts as no file.
    std::error_code none;
    return full && fs::is_regular_file(*full, none);
}

bool ZQFile::deleteDir(const std::string& path) {
    // A name without a folder would mean the data folder itself, with every setting in it.
    if (path.find('/') == std::string::npos) return true;
    const auto full = resolve(path);
    std::error_code error;
    if (!full || !fs::is_directory(full->parent_path(), error)) return false;
    // The last part of the path is ignored: "cache/a.png" and "cache/" both delete "cache".
    fs::remove_all(full->parent_path(), error);
    return !error;
}

void ZQFile::remove(const std::string& path) {
    std::error_code none;
    if (const auto full = resolve(path); full && fs::is_regular_file(*full, none)) fs::remove(*full, none);
}

std::optional<std::string> ZQFile::read(const std::string& path) {
    const auto full = resolve(path);
    m_path = full ? full->string() : "";
    std::error_code none;
    if (!full || !fs::is_regular_file(*full, none)) return std::nullopt;
    std::ifstream file(*full, std::ios::binary);
    std::string text;
    // gcount() also covers the short last part, for which read() itself fails: 5000 bytes arrive
    // as 4096, then 904, then 0.
    for (char part[4096]; file.read(part, sizeof part), file.gcount() > 0;)
        text.append(part, static_cast<std::size_t>(file.gcount()));
    // Only a read that reached the end counts. An empty file gives an empty text, while a file
    // that can't be opened or breaks off gives no value.
    return file.eof() ? std::optional(std::move(text)) : std::nullopt;
}

bool ZQFile::write(const std::string& path, std::string_view content, bool lasting) {
    const auto full = resolve(path);
    m_path = full ? full->string() : "";
    // resolve() refuses an empty path, so back() is reached only with at least one character.
    if (!full || path.back() == '/') return false;
    return engine::writeFile(*full, content, lasting);
}

bool ZQFile::load(const std::string& path) {
    m_content = read(path);
    return m_content.has_value();
}

bool ZQFile::save(const std::string& path) {
    return write(path, m_content.value_or(""));
}

bool ZQFileString::load(const std::string& path) {
    m_contentStr = read(path);
    // Drops the UTF-8 byte order mark, which isn't part of the text.
    if (m_contentStr && m_contentStr->starts_with("\xEF\xBB\xBF")) m_contentStr->erase(0, 3);
    return m_contentStr.has_value();
}

bool ZQFileString::save(const std::string& path) {
    return write(path, m_contentStr.value_or(""));
}

bool ZQFileData::load(const std::string& path) {
    if (!ZQFileString::load(path)) return false;
    // A new tree each time, so one that was handed out earlier isn't changed by this load.
    m_contentData = zqData();
    m_contentData->fromString(*m_contentStr);
    return true;
}

bool ZQFileData::save(const std::string& path) {
    m_contentStr = m_contentData ? m_contentData->toString() : "";
    return ZQFileString::save(path);
}

void ZQFileImage::setPath(const std::string& path) {
    const auto full = resolve(path);
    m_path = full ? full->string() : "";
    // "a/b.png" gives "png". Without a dot, rfind() gives npos, and adding 1 wraps to 0, so the
    // whole path becomes the format and matches neither kind.
    m_format = m_path.substr(m_path.rfind('.') + 1);
}

void ZQFileImage::remove(const std::string& path) {
    setPath(path);
    ZQFile::remove(path);
}

bool ZQFileImage::load(const std::string& path) {
    setPath(path);
    auto bytes = read(path);
    if (!bytes) return false;
    // The bytes are kept even if decoding fails, although the result is false then.
    m_content = std::move(bytes);
    auto bitmap = engine::Bitmap::decode({reinterpret_cast<const std::uint8_t*>(m_content->data()), m_content->size()});
    m_image = bitmap ? std::make_shared<engine::Texture>(*std::move(bitmap)) : nullptr;
    return m_image != nullptr;
}

bool ZQFileImage::save(const std::string& path) {
    setPath(path);
    // Encodes the picture anew for these two endings. Otherwise the bytes in m_content are written
    // unchanged, and without any the save fails.
    if (m_image && (isPNG() || isJPG())) {
        const auto bytes = isPNG() ? m_image->bitmap().png() : m_image->bitmap().jpeg(75);
        m_content = std::string(bytes.begin(), bytes.end());
    }
    return m_content && write(path, *m_content, false);
}

}  // namespace ZQ::Common::File
