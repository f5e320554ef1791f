#pragma once
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Value.h"

namespace engine {
struct Color;
}

namespace ZQ::Common {

/// Shared helpers: the clock, the log, codecs, numbers, texts and names.
class ZQCommon {
public:
    ZQCommon() = delete;

    // The clock. Time stamps are milliseconds since the year 1. now() begins at the device's local time and then only
    // counts on, also when the device's clock is changed: every period and time-out is based on it. nowUtc(),
    // nowUtcDateTime() and nowDateTime() read the device's clock.
    static std::int64_t now();
    static std::int64_t nowUtc();
    static std::string nowUtcDateTime();
    static std::string nowDateTime();
    static std::string localDateTime(std::string datetime) { return datetime; }
    /// Returns the local time of day of a nowUtc() time stamp.
    static std::string timeFromMilliseconds(std::int64_t time);

    // The log keeps its newest entries in memory for support reports. Colour names only affect console output. Any
    // thread may write entries.
    static void log(std::string_view data) { log({}, data); }
    static void log(std::string_view name, std::string_view data, std::string_view color = {});
    static void logAdd(std::string_view name, std::string_view data, std::string_view color);
    static void logFlush();
    static std::string logHistory(std::int32_t maxCount = 0, std::int32_t maxSize = 0);
    // Marks for a debugger; they do nothing.
    static void debugMsg(std::string_view color, std::string_view text = {}) {}
    static void debugMsg(const engine::Color& color, std::string_view text = {}) {}

    static inline std::int32_t m_logMax = 800;
    static inline bool m_logConsole = false, m_logScreen = false;
    /// Entries that wait for logFlush(). Not set while entries are written at once.
    static inline std::optional<std::deque<std::string>> m_logQueue;
    static inline std::string m_log = "\n";
    /// Receives flushed entries while m_logScreen is on. Set by the panel that shows them.
    static inline void (*m_logPanel)(const std::string& entry) = nullptr;

    // Free text in attributes is percent-encoded: only ASCII letters and digits stay as they are. Decoding turns "+"
    // into a blank, and "%00" into the digit 0.
    static std::string urlEncode(std::string_view str);
    static std::string urlDecode(std::string_view str);
    static std::int32_t urlCode(std::int32_t high, std::int32_t low);
    /// The standard form, as in web addresses.
    static std::string urlEncodeStd(std::string_view str);
    static std::string urlDecodeStd(std::string_view str);

    // Obfuscation with a key; it protects nothing. xorEncode() and xorDecode() work on bytes. The functions numbered 2
    // and 3 write and read UTF-16 units in hexadecimal; xorDecode3() ignores dashes.
    static std::string xorEncode(std::string_view decode, std::string_view key);
    static std::string xorDecode(std::string_view encode, std::string_view key) { return xorEncode(encode, key); }
    static std::string xorEncode2(std::string_view decode, std::string_view key);
    static std::string xorDecode2(std::string_view encode, std::string_view key);
    static std::string xorEncode3(std::string_view decode, std::string_view key, std::int32_t block);
    static std::string xorDecode3(std::string_view encode, std::string_view key);
    /// Returns the number in an obfuscated, percent-encoded text.
    static std::int64_t balanceDecode(std::string_view enc, std::string_view key);

    // Numbers and flags as text, in the same format for every device language. A text that is no number gives 0; a
    // number out of range gives the nearest possible one.
    static bool stringToBool(std::string_view text);
    static std::int32_t stringToInt(std::string_view text);
    static std::int64_t stringToLong(std::string_view text);
    /// Keeps the number within ±1e15, so that its hundredths fit in 64 bits.
    static double stringToDouble(std::string_view text);
    /// Rounds towards zero and keeps the number in range. Not-a-number gives 0.
    static std::int32_t toInt(double number);
    static std::int64_t toLong(double number);

    // Joining leaves out empty items at the beginning, with their separators. Splitting cuts at every character of
    // `separator`.
    static std::string arrayToString(const std::vector<engine::Value>& list, std::string_view separator);
    static std::string listIntToString(const std::vector<std::int32_t>& list, std::string_view separator);
    static std::string listStringToString(const std::vector<std::string>& list, std::string_view separator);
    static std::vector<std::string> stringToArray(std::string_view str, std::string_view separator);
    static std::vector<std::int32_t> arrayToListInt(const std::vector<std::string>& array);

    // Texts and bytes are both std::string; texts are valid UTF-8.
    static std::string bytesToString(std::string_view bytes);
    static std::string bytesToString(std::string_view bytes, std::int32_t length);
    static std::string stringToBytes(std::string_view text) { return std::string(text); }
    static std::string stringBase64ToBytes(std::string_view text);
    static std::string ToAscii(std::string_view text);
    static std::string fromUtf32ToUtf8(std::string_view text) { return bytesToString(text); }
    static std::string fromUtf7ToUtf8(std::string_view text) { return bytesToString(text); }
    static std::string fromUnicodeToUtf8(std::string_view text) { return bytesToString(text); }
    static std::string fromBigEndianUnicodeToUtf8(std::string_view text) { return bytesToString(text); }

    // Random numbers, from one generator that starts differently in every run.
    static std::int32_t getRnd(std::int32_t seed);
    static std::int32_t getRnd(std::int32_t min, std::int32_t max);
    /// Returns a number from 0 to 1, both included.
    static double getRndFraction();
    static std::string getRndWord(std::int32_t length);
    /// For ids that must be unique across all machines: uses the operating system's secure source.
    static std::string getRndWordSecure(std::int32_t length);
    static void discrete_cdf(std::vector<double>& cdf, const std::vector<double>& probabilities);
    static double inverse_discrete_cdf(double probability, const std::vector<double>& _cdf,
                                       const std::vector<double>& values);
    /// Returns one of the values, each with its probability. The last value takes the rest.
    static double pmf(const std::vector<double>& values, const std::vector<double>& probabilities,
                      std::vector<double>& cdf);
    static double pmf(const std::vector<double>& values, const std::vector<double>& probabilities);

    // Times and money as players see them. moneyFormatted() and moneyFormattedPokerShort() take whole chips, the
    // functions numbered 2 to 4 hundredths of a chip.
    static std::string timeFormatted(std::int32_t seconds, bool brk);
    static std::string moneyFormatted(std::int64_t money);
    static std::string moneyFormatted2(std::int64_t money);
    static std::string moneyFormatted3(std::int64_t money);
    static std::string moneyFormatted4(std::int64_t money);
    static std::string moneyFormattedPokerShort(std::int64_t money);
    /// Whole chips as the slot machines and match-3 write them: "1,234,567", and "1 234 567" in Russian, where a comma
    /// reads as a decimal point.
    static std::string moneyGrouped(std::int64_t money);

    /// Pairs of an id, as text, and a name in the player's language, in the order in which lists show them.
    using Names = std::vector<std::pair<std::string, std::string>>;
    /// The entry for "not given" comes first, then the countries sorted by name.
    static const Names& countries();
    static const Names& genders();
    static const Names& gendersWithUnknown() { return genders(); }
    static const Names& languages();
    static const Names& months();
    static std::string countryById(std::int32_t cid);
    /// Returns a country's position in countries(), for lists that select by position; 0 for an unknown id.
    static std::int32_t countryPlace(std::int32_t cid);
    /// Returns the id of the country at this position in countries(); 0 if there is none.
    static std::int32_t countryAt(std::int32_t place);
    static std::string genderById(std::int32_t gid);
    static std::string genderWithUnknownById(std::string_view i);
    static std::string languageById(std::int32_t lid);
    static std::string MonthById(std::string_view i);

    // Birthdays: "yyyy-MM-dd".
    static std::string getDate(std::string_view year, std::string_view month, std::string_view day);
    static std::string getYearFromDate(std::string_view date);
    static std::string getMonthFromDate(std::string_view date);
    static std::string getDayFromDate(std::string_view date);
    /// Whether a text has the form of an email address.
    static bool checkEmail(std::string_view email);

private:
    static inline std::deque<std::string> m_logArchive;
    static inline std::mutex m_logLock, m_logQueueLock;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQCommon;
