#pragma once
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZQ::Common {

/// What everybody needs: the clock, the log, codecs, numbers and texts.
class ZQCommon {
public:
    ZQCommon() = delete;

    // The clock. Stamps are milliseconds since the year 1. now() begins at the device's local time and then only counts
    // on, whatever happens to the device's clock: the base of every period and time-out. The others tell the real time.
    static std::int64_t now();
    static std::int64_t nowUtc();
    static std::string nowUtcDateTime();
    static std::string nowDateTime();
    static std::string localDateTime(std::string datetime) { return datetime; }
    /// Local time of day of a nowUtc() stamp.
    static std::string timeFromMilliseconds(std::int64_t time);

    // The log keeps its newest entries in memory for support reports. Colour words only decorate console output.
    static void log(std::string_view data) { log({}, data); }
    static void log(std::string_view name, std::string_view data, std::string_view color = {});
    static void logAdd(std::string_view name, std::string_view data, std::string_view color);
    static void logFlush();
    static std::string logHistory(std::int32_t maxCount = 0, std::int32_t maxSize = 0);

    static inline std::int32_t m_logMax = 800;
    static inline bool m_logConsole = false, m_logScreen = false;
    /// Entries waiting for logFlush(); none while nothing is deferred.
    static inline std::optional<std::deque<std::string>> m_logQueue;
    static inline std::string m_log = "\n";

    // Numbers and flags in texts, in one format whatever the device's language.
    static std::int32_t stringToInt(std::string_view text);

private:
    static inline std::deque<std::string> m_logArchive;
    static inline std::mutex m_logLock;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQCommon;
