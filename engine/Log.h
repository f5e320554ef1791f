#pragma once
#include <fmt/format.h>

#include <string>

namespace engine {

/// Sets where the engine's log lines go; null means the console, as at the start.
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
