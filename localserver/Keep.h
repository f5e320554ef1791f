#pragma once
#include <string>

namespace localserver {

/// Keeps something for the next run, also after a power cut, and for its owner alone. False when there is no room: what
/// was kept under this name before is whole then.
bool keepFile(const std::string& path, const std::string& content);

}  // namespace localserver
