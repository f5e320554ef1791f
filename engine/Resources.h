#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::resources {

/// The folder that holds what the client ships; at first the one that the build made for this program.
void setFolder(std::string path);
const std::string& folder();

/// The whole file "path" with any extension, text or bytes alike; none when there is no such file or the path leads out
/// of the folder.
std::optional<std::string> read(std::string_view path);
/// The paths (without extension, seen from the resources' folder) of all files below a folder, sorted.
std::vector<std::string> list(std::string_view path);

}  // namespace engine::resources
