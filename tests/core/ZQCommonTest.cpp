#include "core/ZQCommon.h"

#include <clocale>
#include <set>

#include "core/Utf16.h"

namespace {

TEST(Numbers, AreReadInOneFormatWhateverTheLocale) {
    std::setlocale(LC_ALL, "de_DE.UTF-8");
    const struct {
        const char* text;
        double number;
    } cases[] = {{" -12.7 ", -12.7}, {"1e3", 1000}, {"12,7", 12.7}, {"1,234", 1234},    {"1,234,567.5", 1234567.5},
                 {"1,23", 1.23},     {"+5", 5},     {".5", 0.5},    {"5.", 5},          {"", 0},
                 {"abc", 0},         {"inf", 0},    {"nan", 0},     {"1 2", 0},         {"0x10", 0},
                 {"--5", 0},         {"+-5", 0},    {"1e", 0},      {"1,2345", 1.2345}, {"-", 0}};
    for (const auto& [text, number] : cases) {
        EXPECT_DOUBLE_EQ(ZQCommon::stringToDouble(text), number) << text;
        EXPECT_EQ(ZQCommon::stringToInt(text), static_cast<int>(number)) << text;
    }
    EXPECT_EQ(ZQCommon::stringToInt("3000000000"), INT32_MAX);
    EXPECT_EQ(ZQCommon::stringToInt("-1e300"), INT32_MIN);
    EXPECT_EQ(ZQCommon::stringToDouble("1e300"), 1e15);
    EXPECT_EQ(ZQCommon::stringToDouble("-1e300"), -1e15);
    EXPECT_EQ(ZQCommon::stringToLong(" -9000000000 "), -9'000'000'000);
    EXPECT_EQ(ZQCommon::stringToLong("99999999999999999999"), INT64_MAX);
    EXPECT_EQ(ZQCommon::stringToLong("12.7"), 0);
    EXPECT_EQ(ZQCommon::toLong(std::nan("")), 0);
    EXPECT_EQ(ZQCommon::toLong(9.3e18), INT64_MAX);
    EXPECT_FALSE(ZQCommon::stringToBool("True"));
}

TEST(UrlCode, EncodesUnitByUnitAndDecodesBothForms) {
    EXPECT_EQ(ZQCommon::urlEncode("a b-é€"), "a%20b%2D%C3%A9%E2%82%AC");
    EXPECT_EQ(ZQCommon::urlEncode("😀"), "%ED%A0%BD%ED%B8%80");
    EXPECT_EQ(ZQCommon::urlDecode("%ED%A0%BD%ED%B8%80%F0%9F%98%80"), "😀😀");
    EXPECT_EQ(ZQCommon::urlDecode("%c3%a9+%00"), "é 0");
    for (const char* cut : {"ab%4", "ab%", "ab%C3", "ab%C3%A", "ab%E2%82%A", "ab%F0%9F%98"})
        EXPECT_EQ(ZQCommon::urlDecode(cut), "ab") << cut;
    EXPECT_EQ(ZQCommon::urlDecodeStd(ZQCommon::urlEncodeStd("a b~&é%")), "a b~&é%");
    EXPECT_EQ(ZQCommon::urlEncodeStd("a b~&é"), "a+b~%26%c3%a9");
}

TEST(Scramblers, UndoThemselves) {
    EXPECT_EQ(ZQCommon::xorDecode(ZQCommon::xorEncode("text", "a longer key"), "a longer key"), "text");
    const std::string hex = ZQCommon::xorEncode3("player:1é", "key", 4);
    EXPECT_EQ(hex, ZQCommon::xorEncode2("player:1é", "key"));
    EXPECT_EQ(ZQCommon::xorDecode3(hex.substr(0, 4) + "-" + hex.substr(4), "key"), "player:1é");
    EXPECT_EQ(ZQCommon::xorEncode2("text", ""), "text");
    EXPECT_EQ(ZQCommon::xorDecode2("7", "k"), "");
}

/// The balance as servers encode it. With `zeroAsDigit`, an encoded byte "0" is written as "%00", as some servers do.
std::string scrambled(std::string number, const std::string& key, bool zeroAsDigit) {
    for (std::size_t i = 0; i < std::max(number.size(), key.size()); ++i)
        number[i % number.size()] ^= key[i % key.size()];
    std::string text;
    for (const char c : number) text += fmt::format("%{:02X}", zeroAsDigit && c == '0' ? 0 : c);
    return text;
}

TEST(Balance, IsReadWhateverTheKeyMakesOfItsDigits) {
    for (const char* key : {"7", "0123456789", "a7Zq0K2mXb1928374650", "xy"})
        for (const char* number : {"0", "7", "1234567890", "77777", "1000000"}) {
            EXPECT_EQ(ZQCommon::balanceDecode(scrambled(number, key, false), key), std::stoll(number))
                << key << " " << number;
        }
    EXPECT_EQ(ZQCommon::balanceDecode(scrambled("25", "xyz", true), "xyz"), 25);
}

TEST(Lists, AreJoinedAndSplit) {
    EXPECT_EQ(ZQCommon::listStringToString({"", "a", "", "b"}, ","), "a,,b");
    EXPECT_EQ(ZQCommon::arrayToString({1, "x", 2.5}, "; "), "1; x; 2.5");
    EXPECT_EQ(ZQCommon::stringToArray("a;b,,c", ";,"), (std::vector<std::string>{"a", "b", "", "c"}));
    EXPECT_TRUE(ZQCommon::stringToArray("", ",").empty());
}

TEST(Texts, CutAndCountInUtf16UnitsAndRepairWhatIsNotUtf8) {
    EXPECT_EQ(utf16::length("aé😀"), 4u);
    EXPECT_EQ(utf16::first("a😀b", 2), "a");
    EXPECT_EQ(utf16::first("a😀b", 3), "a😀");
    EXPECT_EQ(ZQCommon::bytesToString("a\xC3"), "a\uFFFD");
    EXPECT_EQ(ZQCommon::bytesToString("\xED\xA0\xBD"), "\uFFFD");
    EXPECT_EQ(ZQCommon::bytesToString("abc", 2), "ab");
    EXPECT_EQ(ZQCommon::bytesToString("abc", -1), "");
    EXPECT_EQ(ZQCommon::ToAscii("é!"), "?!");
    EXPECT_EQ(ZQCommon::stringBase64ToBytes("aGk/Pg=="), "hi?>");
}

TEST(Chance, KeepsItsBounds) {
    std::set<int> drawn;
    for (int i = 0; i < 1000; ++i) drawn.insert(ZQCommon::getRnd(1, 3));
    EXPECT_EQ(drawn, (std::set{1, 2, 3}));
    EXPECT_EQ(ZQCommon::getRnd(7, 3), 3);
    EXPECT_EQ(ZQCommon::getRnd(-2, -5), -2);
    EXPECT_NO_FATAL_FAILURE(ZQCommon::getRnd(INT32_MIN, INT32_MAX));
    EXPECT_EQ(ZQCommon::getRnd(0), 0);
    for (const std::string& word : {ZQCommon::getRndWord(500), ZQCommon::getRndWordSecure(500)}) {
        EXPECT_EQ(word.size(), 500u);
        EXPECT_EQ(word.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXY12345678"), std::string::npos);
    }
    std::map<double, int> counts;
    for (int i = 0; i < 10'000; ++i) ++counts[ZQCommon::pmf({10, 20, 30}, {0.2, 0.3, 0.9})];
    EXPECT_NEAR(counts[10], 2000, 300);
    EXPECT_NEAR(counts[30], 5000, 300);
}

TEST(Times, AreThoseThatClocksShowedThen) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    constexpr std::int64_t noonInJanuary = 63'713'476'800'000, noonInJuly = 63'729'201'600'000;
    EXPECT_EQ(ZQCommon::timeFromMilliseconds(noonInJanuary), "13:00:00");
    EXPECT_EQ(ZQCommon::timeFromMilliseconds(noonInJuly), "14:00:00");
}

TEST(Log, KeepsTheNewestEntriesAndCutsReportsAtTheirSize) {
    for (int i = 0; i < 900; ++i) ZQCommon::log("n", fmt::format("entry {}.\nsecond line", i));
    const std::string all = ZQCommon::logHistory();
    EXPECT_EQ(all.find("entry 100."), std::string::npos);
    EXPECT_NE(all.find("]: n\nentry 101.\nsecond line\n\n"), std::string::npos);
    EXPECT_TRUE(all.ends_with("logHistory requested: last 0 lines, or last 0 bytes\n\n"));
    const std::string some = ZQCommon::logHistory(10, 300);
    EXPECT_NE(some.find("entry 893."), std::string::npos);
    EXPECT_EQ(some.find("entry 899."), std::string::npos);
}

TEST(Log, DeferredEntriesGoToThePanelWhenFlushed) {
    static std::string shown;
    ZQCommon::m_logQueue.emplace();
    ZQCommon::m_logScreen = true;
    ZQCommon::m_logPanel = [](const std::string& entry) { shown += entry; };
    ZQCommon::log("text");
    EXPECT_EQ(shown, "");
    ZQCommon::logFlush();
    EXPECT_TRUE(shown.ends_with("]: \ntext\n\n\n"));
}

}  // namespace
