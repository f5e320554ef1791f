/*
 * Reads the clock, formats time stamps and runs the log. An entry made by logAdd() goes into the
 * archive at once; if m_logQueue is set, it also waits there until logFlush() hands it to the
 * console and the panel. logHistory() reads back the archive only. Queue and archive have a lock
 * each, and no function holds both at the same time. While ZQApplication::isLogs() is false,
 * nothing is logged.
 */
#include <cstdio>
#include <ctime>

#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "engine/Clock.h"

namespace ZQ::Common {
namespace {

/// Milliseconds between the year 1 and 1970.
constexpr std::int64_t epoch = 62'135'596'800'000;

/// Formats a time stamp as UTC, or as the local clock showed it at that moment (with the daylight saving time of then).
std::string format(std::int64_t milliseconds, const char* pattern, bool local) {
    const std::time_t seconds = (milliseconds - epoch) / 1000;
    std::tm time{};
    local ? localtime_r(&seconds, &time) : gmtime_r(&seconds, &time);
    char text[64];
    // strftime() returns the length of the text, or 0 if it doesn't fit, which gives an empty
    // string.
    return {text, std::strftime(text, sizeof text, pattern, &time)};
}

/// Writes an entry to the developer's console.
void console(const std::string& entry) {
    std::fwrite(entry.data(), 1, entry.size(), stdout);
    std::fputc('\n', stdout);
}

/// In colour only the header and the first line of the text are kept.
std::string colored(const std::string& entry, std::string_view color) {
    const std::size_t header = entry.find('\n'), line = entry.find('\n', header + 1);
    return fmt::format("<color={0}>{1}</color>\n<color={0}>{2}</color>", color, entry.substr(0, header),
                       entry.substr(header + 1, line - header - 1));
}

}  // namespace

std::int64_t ZQCommon::now() {
    return epoch + engine::Clock::startedAt() +
           std::chrono::duration_cast<std::chrono::milliseconds>(engine::Clock::elapsed()).count();
}

std::int64_t ZQCommon::nowUtc() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return epoch + std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

std::string ZQCommon::nowUtcDateTime() {
    return format(nowUtc(), "%A, %d %B %Y %H:%M:%S", false);
}

std::string ZQCommon::nowDateTime() {
    return format(nowUtc(), "%Y-%m-%d", true);
}

std::string ZQCommon::timeFromMilliseconds(std::int64_t time) {
    return format(time, "%H:%M:%S", true);
}

void ZQCommon::log(std::string_view name, std::string_view data, std::string_view color) {
    if (ZQApplication::isLogs()) logAdd(name, data, color);
}

void ZQCommon::logAdd(std::string_view name, std::string_view data, std::string_view color) {
    if (!ZQApplication::isLogs()) return;
    // secrets::hide() runs once here, so that the queue, the console and the archive all get its
    // result.
    std::string entry = secrets::hide(fmt::format("[{}]: {}\n{}\n\n", nowUtcDateTime(), name, data));
    // While entries are queued, logFlush() writes them to the console, without their colour.
    if (m_logQueue) {
        const std::lock_guard lock(m_logQueueLock);
        m_logQueue->push_back(entry);
    } else if (m_logConsole) {
        console(color.empty() ? entry : colored(entry, color));
    }
    const std::lock_guard lock(m_logLock);
    m_logArchive.push_back(std::move(entry));
    while (m_logMax > 0 && m_logArchive.size() > static_cast<std::size_t>(m_logMax)) m_logArchive.pop_front();
}

void ZQCommon::logFlush() {
    if (!ZQApplication::isLogs() || !m_logQueue) return;
    std::deque<std::string> entries;
    {
        const std::lock_guard lock(m_logQueueLock);
        // Entries that m_logPanel adds during the flush land in the emptied queue and wait for the
        // next one.
        entries.swap(*m_logQueue);
    }
    // No lock is held here, since m_logPanel may write to the log itself.
    for (std::string& entry : entries) {
        entry += '\n';
        if (m_logConsole) console(entry);
        if (m_logScreen && m_logPanel) m_logPanel(entry);
    }
}

std::string ZQCommon::logHistory(std::int32_t maxCount, std::int32_t maxSize) {
    if (!ZQApplication::isLogs()) return {};
    log(fmt::format("logHistory requested: last {} lines, or last {} bytes", maxCount, maxSize));
    std::string result;
    std::size_t size = 0, count = 0;
    {
        const std::lock_guard lock(m_logLock);
        const std::size_t kept = m_logArchive.size();
        const auto wanted = static_cast<std::size_t>(std::max(maxCount, 0));
        // A count of 0, or more than there is, takes the whole archive; with 10 entries and 3
        // wanted it begins at index 7.
        for (std::size_t i = wanted >= 1 && wanted <= kept ? kept - wanted : 0; i < kept; ++i) {
            // The size counts UTF-16 units at two bytes each. The test comes before the entry is
            // added, so the last one may go past maxSize.
            if (maxSize >= 1 && size * 2 > static_cast<std::size_t>(maxSize)) break;
            result += m_logArchive[i];
            size += utf16::length(m_logArchive[i]);
            ++count;
        }
    }
    // Must stay outside the block, since logAdd() takes m_logLock too and one thread can't lock a
    // std::mutex twice.
    log(fmt::format("logHistory ready: last {} lines, {} bytes prepared", count, size));
    return result.empty() ? "empty log" : result;
}

}  // namespace ZQ::Common
