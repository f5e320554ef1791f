#pragma once
#include <fmt/format.h>

#include <string>

namespace engine {

/// Where the engine's own lines go: the console, until somebody sets another place.
void setLog(void (*sink)(const std::string& line, bool error));
void logLine(const std::string& line, bool error);

template <class... Args>
void logInfo(fmt::format_string<Args...> format, Args&&... args) {
    logLine(fmt::format(format, std::forward<Args>(args)...), false);
}
template <class... Args>
void logError(fmt::format_string<Args...> format, Args&&... args) {
    logLine(fmt::format(format, std::forward<Args>(args)...), true);
}

}  // namespace engine
