/*
 * Writes times, chip amounts and dates as texts for players, finds translated names by id, and
 * checks the form of email addresses. The money functions numbered 2 to 4 take hundredths of a
 * chip: split() parts the sign from the size, and grouped() or a shorter form writes the whole
 * chips. Names come from four static tables, filled from ZQLocalizator on request and kept once
 * its texts are loaded. Each lookup of a name by id goes through Table::name(), which is told what
 * to use for an unknown id.
 */
#include <fmt/format.h>

#include <algorithm>

#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "engine/Utf8.h"

namespace ZQ::Common {
namespace {

using Amount = std::uint64_t;

/// Returns the sign and the size of an amount. The size is unsigned, since the smallest number has no positive
/// counterpart.
std::pair<std::string, Amount> split(std::int64_t money) {
    // Subtracting from zero wraps around in 64 bits, so -5 gives 5 and the smallest number gives
    // 2^63 without overflow.
    return money < 0 ? std::pair("-", Amount(0) - static_cast<Amount>(money))
                     : std::pair("", static_cast<Amount>(money));
}

/// Writes an amount in tenths of a unit, with the unit's letter as decimal sign: 1M5.
std::string lettered(Amount money, Amount unit, char letter) {
    if (money % unit == 0) return fmt::format("{}{}", money / unit, letter);
    // Adding half a tenth rounds to the nearest tenth: 1'960 in K gives (1'960 + 50) / 100 = 20
    // tenths, written as 2K0.
    const Amount tenths = (money + unit / 20) / (unit / 10);
    return fmt::format("{}{}{}", tenths / 10, letter, tenths % 10);
}

/// Below 10 million: whole chips with commas. Above: the shorter forms.
std::string grouped(Amount chips) {
    if (chips < 1'000) return fmt::format("{}", chips);
    if (chips < 1'000'000) return fmt::format("{},{:03}", chips / 1'000, chips % 1'000);
    if (chips < 10'000'000)
        return fmt::format("{},{:03},{:03}", chips / 1'000'000, chips / 1'000 % 1'000, chips % 1'000);
    // The rest is cut off, not rounded: 12'345'678 gives 12M345, and in the next form
    // 1'234'567'890 gives 1,234M.
    if (chips < 1'000'000'000) return fmt::format("{}M{:03}", chips / 1'000'000, chips / 1'000 % 1'000);
    return fmt::format("{},{:03}M", chips / 1'000'000'000, chips / 1'000'000 % 1'000);
}

/// Returns the key that names are sorted by: it ignores capitals and accents.
std::u32string alphabetical(std::string_view name) {
    constexpr std::string_view withoutMarks = "aaaaaaaceeeeiiiidnooooo/ouuuuypy";  // U+00E0 to U+00FF
    std::u32string key = engine::toCharacters(name);
    for (char32_t& c : key) {
        // Capitals are changed first, because withoutMarks only covers the small letters: Ö
        // becomes ö by adding 0x20, then o from place 22.
        if ((c >= U'A' && c <= U'Z') || (c >= U'À' && c <= U'Þ') || (c >= U'А' && c <= U'Я')) c += 0x20;
        if (c >= U'à' && c <= U'ÿ') c = static_cast<unsigned char>(withoutMarks[c - U'à']);
        if (c == U'ё') c = U'е';
    }
    return key;
}

// Keeps the names for the ids first to last, with text keys such as country.c0. The list that
// get() returns a reference to is refilled in place when it is made again.
struct Table {
    const char* prefix;
    int first, last;
    bool sorted = false;  // by name, except the first entry
    ZQCommon::Names names = {};

    const ZQCommon::Names& get() {
        if (!names.empty() && complete) return names;
        names.clear();
        for (int id = first; id <= last; ++id)
            names.emplace_back(std::to_string(id), ZQLocalizator::text(prefix + std::to_string(id)));
        // Until the texts are loaded, the table is made again with each call.
        complete = ZQLocalizator::isLoaded();
        // Leaves the entry of the first id in place, so that index 0 still stands for it. Names
        // with equal keys stay in the order of their ids.
        if (sorted)
            std::ranges::stable_sort(names.begin() + 1, names.end(), {},
                                     [](const auto& entry) { return alphabetical(entry.second); });
        return names;
    }

    std::string name(std::string_view id, std::size_t otherwise) {
        for (const auto& [key, name] : get())
            if (key == id) return name;
        // get() has just filled names, so the index can be checked against it. An index past the
        // end, such as npos, gives an empty text.
        return otherwise < names.size() ? names[otherwise].second : std::string();
    }

    bool complete = false;
};

Table countryTable{"country.c", 0, 193, true}, genderTable{"gender.g", 0, 3}, languageTable{"language.l", 0, 4},
    monthTable{"month.m", 1, 12};

/// Whether the character may stand in a word of an email address. Letters beyond ASCII are allowed.
bool isWord(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || (c & 0x80);
}

template <class Is>
bool all(std::string_view text, Is is) {
    return std::all_of(text.begin(), text.end(), is);
}

}  // namespace

std::string ZQCommon::timeFormatted(std::int32_t seconds, bool brk) {
    if (brk && seconds == 1500) return ZQLocalizator::text("shashki.convention.game_speed_superblitz");
    const std::int32_t hours = seconds / 3600, minutes = seconds / 60 % 60;
    return hours ? fmt::format("{:02}:{:02}:{:02}", hours, minutes, seconds % 60)
                 : fmt::format("{:02}:{:02}", minutes, seconds % 60);
}

std::string ZQCommon::moneyFormatted(std::int64_t money) {
    // Must come before the next test, which would write -1 as a number. Other negative amounts are
    // written there in full.
    if (money == -1) return "offline";
    if (money < 1'000) return std::to_string(money);
    return money < 1'000'000 ? lettered(money, 1'000, 'K') : lettered(money, 1'000'000, 'M');
}

// Below 100 chips the hundredths are shown, above that they are cut off: 1'234 gives 12.34, and
// 1'234'567 gives 12,345.
std::string ZQCommon::moneyFormatted2(std::int64_t money) {
    const auto [sign, m] = split(money);
    return m < 10'000 ? fmt::format("{}{}.{:02}", sign, m / 100, m % 100) : sign + grouped(m / 100);
}

std::string ZQCommon::moneyFormatted3(std::int64_t money) {
    const auto [sign, m] = split(money);
    return m < 1'000'000 ? fmt::format("{}{}.{:02}", sign, grouped(m / 100), m % 100) : sign + grouped(m / 100);
}

std::string ZQCommon::moneyFormatted4(std::int64_t money) {
    const auto [sign, m] = split(money);
    const Amount chips = m / 100;
    if (chips < 10'000) return moneyFormatted3(money);
    // Writes one decimal and cuts off the rest: 12'345 chips give 12.3K, and 999'999 give 999.9K.
    const auto shortened = [&, sign = sign](Amount unit, const char* letters) {
        return fmt::format("{}{}.{}{}", sign, chips / unit, chips / (unit / 10) % 10, letters);
    };
    if (chips < 1'000'000) return shortened(1'000, "K");
    return chips < 1'000'000'000 ? shortened(1'000'000, "M") : shortened(1'000'000'000, "MM");
}

std::string ZQCommon::moneyFormattedPokerShort(std::int64_t money) {
    // From 1'000 to 9'999 only whole thousands are shortened: 2'000 gives 2K, but 2'500 stays
    // 2500. Negative amounts stay in full.
    if (money < 1'000 || (money < 10'000 && money % 1'000 != 0)) return std::to_string(money);
    const bool millions = money >= 1'000'000;
    const std::int64_t unit = millions ? 1'000'000 : 1'000;
    // The decimal is only worked out below 100K or 10M, and a zero is left out: 12'500 gives
    // 12.5K, 12'000 gives 12K and 250'500 gives 250K.
    const std::int64_t tenth = money < (millions ? 10'000'000 : 100'000) ? money / (unit / 10) % 10 : 0;
    return fmt::format("{}{}{}", money / unit, tenth ? fmt::format(".{}", tenth) : "", millions ? 'M' : 'K');
}

std::string ZQCommon::moneyGrouped(std::int64_t money) {
    const std::string_view separator = ZQLocalizator::isLanguage("ru") ? "\u00A0" : ",";
    std::string text = std::to_string(money);
    const std::size_t first = money < 0 ? 1 : 0;
    // Goes from the end to the front, so that an insertion doesn't move the places still to come:
    // 1234567 is cut at 4, then at 1. Counting from behind the minus sign leaves -123 whole.
    for (std::size_t at = text.size(); at > first + 3;) text.insert(at -= 3, separator);
    return text;
}

const ZQCommon::Names& ZQCommon::countries() {
    return countryTable.get();
}
const ZQCommon::Names& ZQCommon::genders() {
    return genderTable.get();
}
const ZQCommon::Names& ZQCommon::languages() {
    return languageTable.get();
}
const ZQCommon::Names& ZQCommon::months() {
    return monthTable.get();
}

std::string ZQCommon::countryById(std::int32_t cid) {
    return countryTable.name(std::to_string(cid), 0);
}
std::int32_t ZQCommon::countryPlace(std::int32_t cid) {
    const auto& names = countries();
    const auto found = std::ranges::find(names, std::to_string(cid), &Names::value_type::first);
    return found == names.end() ? 0 : static_cast<std::int32_t>(found - names.begin());
}
std::int32_t ZQCommon::countryAt(std::int32_t place) {
    const auto& names = countries();
    const bool any = place >= 0 && place < static_cast<std::int32_t>(names.size());
    return any ? stringToInt(names[static_cast<std::size_t>(place)].first) : 0;
}
// An unknown id gives the entry with id 3, whereas genderWithUnknownById() falls back on id 0.
std::string ZQCommon::genderById(std::int32_t gid) {
    return genderTable.name(std::to_string(gid), 3);
}
std::string ZQCommon::genderWithUnknownById(std::string_view i) {
    return genderTable.name(i, 0);
}
std::string ZQCommon::languageById(std::int32_t lid) {
    return languageTable.name(std::to_string(lid), 0);
}
// The id must have no leading zero, as getMonthFromDate() returns it. An unknown one gives an
// empty text.
std::string ZQCommon::MonthById(std::string_view i) {
    return monthTable.name(i, std::string::npos);
}

std::string ZQCommon::getDate(std::string_view year, std::string_view month, std::string_view day) {
    return fmt::format("{:0>4}-{:0>2}-{:0>2}", year, month, day);
}

std::string ZQCommon::getYearFromDate(std::string_view date) {
    return std::string(date.substr(0, 4));
}

static std::string numberAt(std::string_view date, std::size_t place) {
    // substr() throws if the place lies past the end, so a date that is too short gives an empty
    // text instead.
    std::string_view number = date.size() > place ? date.substr(place, 2) : std::string_view();
    if (number.size() == 2 && number[0] == '0') number.remove_prefix(1);
    return std::string(number);
}

std::string ZQCommon::getMonthFromDate(std::string_view date) {
    return numberAt(date, 5);
}
std::string ZQCommon::getDayFromDate(std::string_view date) {
    return numberAt(date, 8);
}

bool ZQCommon::checkEmail(std::string_view email) {
    if (email.ends_with('\n')) email.remove_suffix(1);
    const std::size_t at = email.find('@');
    if (at == std::string_view::npos) return false;
    // Empty pieces come from a dot at either end, or from two dots in a row.
    const auto pieces = [](std::string_view text) {
        std::vector<std::string_view> pieces;
        for (std::size_t dot; (dot = text.find('.')) != std::string_view::npos; text.remove_prefix(dot + 1))
            pieces.push_back(text.substr(0, dot));
        pieces.push_back(text);
        return pieces;
    };
    const auto local = pieces(email.substr(0, at)), domain = pieces(email.substr(at + 1));
    const auto filled = [](std::string_view piece) { return !piece.empty(); };
    if (!all_of(local.begin(), local.end(), filled) || !all_of(domain.begin(), domain.end(), filled)) return false;
    const auto isLocal = [](char c) {
        return isWord(c) || std::string_view("!#$%&'*+-/=?^_`{|}~.").find(c) != std::string_view::npos;
    };
    const auto isLabel = [](char c) { return isWord(c) || c == '-' || c == '.'; };
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    const auto isLetter = [&](char c) { return isWord(c) && !isDigit(c) && c != '_'; };
    if (!all(email.substr(0, at), isLocal) || !all(email.substr(at + 1), isLabel)) return false;
    // Four groups of one to three digits are accepted as a domain on their own, since the test of
    // the last piece below refuses digits.
    const auto isGroup = [&](std::string_view piece) { return piece.size() <= 3 && all(piece, isDigit); };
    if (domain.size() == 4 && std::all_of(domain.begin(), domain.end(), isGroup)) return true;
    const std::string_view top = domain.back();
    // Needs a dot in the domain and a last piece of at least two bytes, without digits,
    // underscores or hyphens.
    return domain.size() >= 2 && top.size() >= 2 && all(top, isLetter);
}

}  // namespace ZQ::Common
