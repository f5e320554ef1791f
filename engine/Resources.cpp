/*
 * Finds resources by a path without extension, first among the files under `root`, then in packs
 * held in memory. A path such as "pack:name" asks one pack, a plain one asks them all. No lock
 * guards `root` or the packs, so setFolder() and add() must not run while other threads read.
 */
#include "engine/Resources.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace engine::resources {
namespace fs = std::filesystem;
namespace {
/// The folder of the resources. The build puts it beside the folder of its programs.
std::string besidePrograms() {
    std::error_code none;
    // /opt/game/bin/client gives /opt/game/resources. If the link can't be read, the empty path
    // leaves "resources", relative to the working directory.
    return (fs::read_symlink("/proc/self/exe", none).parent_path().parent_path() / "resources").string();
}
// Textures are still read by threads of their own when the process ends. So this and the packs are never destroyed.
std::string& root = *new std::string(besidePrograms());

bool leadsOut(std::string_view path) {
    const fs::path parts(path);
    // Joining an absolute path to `root` would replace `root`, and a ".." could climb above it.
    return parts.is_absolute() || std::find(parts.begin(), parts.end(), "..") != parts.end() ||
           path.find('\0') != std::string_view::npos;
}

std::map<std::string, Files, std::less<>>& allPacks() {
    // Built at the first call, so that static initialisers elsewhere can already add packs.
    static auto& packs = *new std::map<std::string, Files, std::less<>>;
    return packs;
}

/// The file on the disk for a path without extension; none if there is no such file.
std::optional<fs::path> onDisk(std::string_view path) {
    if (path.empty() || leadsOut(path)) return std::nullopt;
    const fs::path wanted = fs::path(root) / path;
    std::error_code none;
    // The stem lacks only the last extension: "ui/title" finds title.png, but title.en.png needs
    // "ui/title.en". A missing folder gives an empty loop, not an exception.
    for (const auto& entry : fs::directory_iterator(wanted.parent_path(), none))
        if (entry.path().stem() == wanted.filename() && entry.is_regular_file(none)) return entry.path();
    return std::nullopt;
}

// Without a colon the packs are searched in the order of their names, and the first match wins.
// The pointer stays valid because no pack is ever removed or replaced.
const Files::mapped_type* packed(std::string_view path) {
    const std::size_t colon = path.find(':');
    for (const auto& [pack, files] : allPacks()) {
        if (colon != std::string_view::npos && path.substr(0, colon) != pack) continue;
        const auto found = files.find(colon == std::string_view::npos ? path : path.substr(colon + 1));
        if (found != files.end()) return &found->second;
    }
    return nullptr;
}
}  // namespace

void setFolder(std::string path) {
    root = std::move(path);
}

const std::string& folder() {
    return root;
}

std::optional<std::string> read(std::string_view path) {
    if (const auto found = onDisk(path)) {
        std::ifstream file(*found, std::ios::binary);
        std::ostringstream text;
        text << file.rdbuf();
        if (file) return std::move(text).str();
    }
    // Also reached when a file on the disk was found but couldn't be read.
    const auto* file = packed(path);
    return file ? (*file)() : std::nullopt;
}

std::vector<std::string> list(std::string_view path) {
    std::vector<std::string> paths;
    if (leadsOut(path)) return paths;
    if (const std::size_t colon = path.find(':'); colon != std::string_view::npos) {
        const auto pack = allPacks().find(path.substr(0, colon));
        if (pack == allPacks().end()) return paths;
        // The slash keeps "base:ui" from matching "uikit/x". For "base:" the prefix is empty, so
        // the whole pack is listed.
        const std::string folder = std::string(path.substr(colon + 1)) + (path.ends_with(':') ? "" : "/");
        for (const auto& [name, file] : pack->second)
            if (name.starts_with(folder)) paths.push_back(inPack(pack->first, name));
        return paths;
    }
    // A plain path lists the disk only, not the packs. The results can be given to read() as they
    // are.
    std::error_code none;
    for (const auto& entry : fs::recursive_directory_iterator(fs::path(root) / path, none))
        if (entry.is_regular_file(none))
            paths.push_back(entry.path().lexically_relative(root).replace_extension().string());
    std::sort(paths.begin(), paths.end());
    return paths;
}

bool has(std::string_view path) {
    return onDisk(path) || packed(path);
}

void add(std::string_view pack, Files files) {
    // If the name is taken, the first pack stays and the new files are dropped.
    allPacks().try_emplace(std::string(pack), std::move(files));
}

void add(std::string_view pack, const std::map<std::string, std::string>& files) {
    Files all;
    // Each function holds its own copy of the text, so the caller's map need not outlive this
    // call.
    for (const auto& [name, text] : files) all.emplace(name, [text] { return text; });
    add(pack, std::move(all));
}

bool hasPack(std::string_view pack) {
    return allPacks().contains(pack);
}

std::vector<std::string> packs() {
    std::vector<std::string> names;
    for (const auto& pack : allPacks()) names.push_back(pack.first);
    return names;
}

std::string inPack(std::string_view pack, std::string_view name) {
    return pack.empty() ? std::string(name) : std::string(pack) + ":" + std::string(name);
}

}  // namespace engine::resources
