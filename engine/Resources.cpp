#include "engine/Resources.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace engine::resources {
namespace fs = std::filesystem;
namespace {
/// The build lays them beside the folder of its programs.
std::string besidePrograms() {
    std::error_code none;
    return (fs::read_symlink("/proc/self/exe", none).parent_path().parent_path() / "resources").string();
}
std::string root = besidePrograms();

bool leadsOut(std::string_view path) {
    const fs::path parts(path);
    return parts.is_absolute() || std::find(parts.begin(), parts.end(), "..") != parts.end() ||
           path.find('\0') != std::string_view::npos;
}
}  // namespace

void setFolder(std::string path) { root = std::move(path); }

const std::string& folder() { return root; }

std::optional<std::string> read(std::string_view path) {
    if (path.empty() || leadsOut(path)) return std::nullopt;
    const fs::path wanted = fs::path(root) / path;
    std::error_code none;
    for (const auto& entry : fs::directory_iterator(wanted.parent_path(), none)) {
        if (entry.path().stem() != wanted.filename() || !entry.is_regular_file(none)) continue;
        std::ifstream file(entry.path(), std::ios::binary);
        std::ostringstream text;
        text << file.rdbuf();
        if (file) return std::move(text).str();
    }
    return std::nullopt;
}

std::vector<std::string> list(std::string_view path) {
    std::vector<std::string> paths;
    if (leadsOut(path)) return paths;
    std::error_code none;
    for (const auto& entry : fs::recursive_directory_iterator(fs::path(root) / path, none))
        if (entry.is_regular_file(none)) paths.push_back(entry.path().lexically_relative(root).replace_extension().string());
    std::sort(paths.begin(), paths.end());
    return paths;
}

}  // namespace engine::resources
