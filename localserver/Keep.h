#pragma once
#include <string>

namespace localserver {

/// Writes a file that outlasts a power cut and that only its owner can read. Returns false if that fails, for want of
/// room for instance; an earlier file of this name then stays whole.
bool keepFile(const std::string& path, const std::string& content);

}  // namespace localserver
