/*
 * Checks the text table of the localizator, the look-ups that rest on it, and the helpers that
 * format money, times, dates and mail addresses. The localizator is created first and then reads
 * its table in init(), which reports the outcome in an event that the fixture collects. Until
 * then, and again after destroy(), text() answers with the caller's default. The Display tests
 * need no localizator, so they cover just the forms made of digits and fixed letters.
 */
#include "core/ZQLocalizator.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "ui/ZQVDatePicker.h"

namespace {

struct Localizator : testing::Test {
    struct Told : ZQObject {
        void on(ZQEvent& e) { errors.push_back(e.m_error); }
        std::vector<std::int64_t> errors;
    } told;
    ZQEventManager manager;

    Localizator() {
        // The device's language is shared by the tests and one of them changes it, so each starts
        // from "en" again.
        engine::deviceInfo().language = "en";
        told.eventSign(ZQLocalizator::eventInit, &Told::on);
    }
};

TEST_F(Localizator, AnswersInTheDevicesLanguageOnceItsTableIsRead) {
    engine::deviceInfo().language = "uk";
    EXPECT_EQ(ZQCommon::countryById(1), "");  // too early: the empty answer isn't kept
    ZQLocalizator texts;
    ASSERT_TRUE(texts.create());
    EXPECT_EQ(ZQLocalizator::locale(), "ru_ru");
    EXPECT_EQ(ZQLocalizator::text("gender.g1", "none"), "none");
    EXPECT_TRUE(texts.init());
    EXPECT_EQ(told.errors, std::vector<std::int64_t>{0});
    EXPECT_EQ(ZQLocalizator::text("gender.g1"), "Мужской");
    EXPECT_EQ(ZQLocalizator::text("gender.none", "default"), "default");
    EXPECT_EQ(engine::Text::localize("month.m1"), "Январь");
    EXPECT_EQ(ZQCommon::countryById(1), "Афганистан");
    // An id outside the table falls back to the entry with id 0.
    EXPECT_EQ(ZQCommon::countryById(500), ZQCommon::countryById(0));
    EXPECT_EQ(ZQCommon::genderById(9), "Не указан");
    EXPECT_EQ(ZQCommon::countries().size(), 194u);
    // Sorted by their names in this language: the United States (185, "США") come after Suriname (166, "Суринам").
    EXPECT_EQ(ZQCommon::countries().front().first, "0");
    EXPECT_EQ(ZQCommon::countryAt(ZQCommon::countryPlace(166) + 1), 185);
    EXPECT_EQ(ZQCommon::countryAt(-1), 0);
    EXPECT_EQ(ZQCommon::MonthById("12"), "Декабрь");
    EXPECT_EQ(ZQCommon::MonthById("0"), "");
    EXPECT_EQ(ZQVDatePicker::dayName("1", "5", "1998"), "5 января 1998");
    EXPECT_EQ(ZQCommon::timeFormatted(1500, true), "Суперблиц");

    ZQLocalizator second;
    EXPECT_FALSE(second.create());
    texts.destroy();
    EXPECT_EQ(ZQLocalizator::text("gender.g1", "none"), "none");
}

TEST_F(Localizator, TellsWhyItHasNoTexts) {
    ZQLocalizator texts;
    texts.create();
    ZQLocalizator::languageDefault("deu");
    EXPECT_EQ(ZQLocalizator::languageDefault(), "en");
    ZQLocalizator::languageDefault("de");
    EXPECT_TRUE(texts.init());
    texts.m_dlc = true;
    EXPECT_TRUE(texts.init());
    engine::resources::setFolder("nowhere");
    EXPECT_FALSE(texts.init());
    texts.m_dlc = false;
    EXPECT_FALSE(texts.init());
    // One code for each init() above, in order. The first two calls return true although their
    // events carry errorLocalizator, so the return value alone doesn't tell that texts were read.
    // With the folder gone, both calls return false and report 1.
    EXPECT_EQ(told.errors, (std::vector<std::int64_t>{ZQError::errorLocalizator, ZQError::errorLocalizator, 1, 1}));
    EXPECT_EQ(ZQLocalizator::text("gender.g1", "none"), "none");
}

TEST_F(Localizator, HasATextForEveryErrorThatPlayersAreShown) {
    ZQLocalizator texts;
    texts.create();
    texts.init();
    for (const auto& [first, last] : {std::pair(10'001, 20'008), std::pair(9'001'001, 9'002'032)})
        for (int code = first; code <= last; ++code) {
            const std::string text = ZQLocalizator::text(fmt::format("errors.error{}", code));
            // Both ranges have gaps: a code that knownError() denies may lack a text. The code is
            // printed because the loop doesn't stop at a failure.
            EXPECT_TRUE(!ZQError::knownError(code) || !text.empty()) << code;
        }
}

TEST(Display, MoneyAndTimes) {
    // INT64_MIN is among the cases because its positive counterpart doesn't fit in 64 bits, so a
    // formatter can't just negate the amount and go on.
    const struct {
        std::int64_t money;
        const char *whole, *poker, *two, *three, *four;
    } cases[] = {
        {-1, "offline", "-1", "-0.01", "-0.01", "-0.01"},
        {0, "0", "0", "0.00", "0.00", "0.00"},
        {1'001, "1K0", "1001", "10.01", "10.01", "10.01"},
        {1'500, "1K5", "1500", "15.00", "15.00", "15.00"},
        {12'345, "12K3", "12.3K", "123", "123.45", "123.45"},
        {123'456, "123K5", "123K", "1,234", "1,234.56", "1,234.56"},
        {-123'456, "-123456", "-123456", "-1,234", "-1,234.56", "-1,234.56"},
        {999'999, "1000K0", "999K", "9,999", "9,999.99", "9,999.99"},
        {1'234'567, "1M2", "1.2M", "12,345", "12,345", "12.3K"},
        {1'999'999, "2M0", "1.9M", "19,999", "19,999", "19.9K"},
        {12'000'000, "12M", "12M", "120,000", "120,000", "120.0K"},
        {99'999'999, "100M0", "99M", "999,999", "999,999", "999.9K"},
        {123'456'789, "123M5", "123M", "1,234,567", "1,234,567", "1.2M"},
        {1'234'567'890, "1234M6", "1234M", "12M345", "12M345", "12.3M"},
        {123'456'789'012, "123456M8", "123456M", "1,234M", "1,234M", "1.2MM"},
        {INT64_MIN, "-9223372036854775808", "-9223372036854775808", "-92233720,368M", "-92233720,368M",
         "-92233720.3MM"},
    };
    for (const auto& c : cases) {
        // This form rounds to its last digit where the next one cuts off: 1,999,999 gives "2M0"
        // here but "1.9M" there. -1 isn't an amount here but stands for "offline".
        EXPECT_EQ(ZQCommon::moneyFormatted(c.money), c.whole);
        EXPECT_EQ(ZQCommon::moneyFormattedPokerShort(c.money), c.poker);
        EXPECT_EQ(ZQCommon::moneyFormatted2(c.money), c.two);
        // The amount is in hundredths, so 123,456 reads "1,234.56". From 1,000,000 on the
        // hundredths are dropped; the variant below changes to "12.3K" at that same point.
        EXPECT_EQ(ZQCommon::moneyFormatted3(c.money), c.three);
        EXPECT_EQ(ZQCommon::moneyFormatted4(c.money), c.four);
    }
    EXPECT_EQ(ZQCommon::timeFormatted(1500, false), "25:00");
    EXPECT_EQ(ZQCommon::timeFormatted(3599, false), "59:59");
    // Hours aren't turned into days, and with the flag set a time without a name still gets
    // digits, unlike the 1500 s in the test above.
    EXPECT_EQ(ZQCommon::timeFormatted(360'000, true), "100:00:00");
}

TEST(Display, BirthdaysAlsoWhenCutShort) {
    EXPECT_EQ(ZQCommon::getDate("99", "1", "31"), "0099-01-31");
    EXPECT_EQ(ZQCommon::getMonthFromDate("2000-01-05") + "/" + ZQCommon::getDayFromDate("2000-01-05"), "1/5");
    // The parts joined are "20", "1" and an empty day: a date cut short yields what is there and
    // doesn't fail.
    EXPECT_EQ(ZQCommon::getYearFromDate("20") + ZQCommon::getMonthFromDate("2000-1") + ZQCommon::getDayFromDate(""),
              "201");
}

TEST(Display, MailAddresses) {
    for (const char* good :
         {"a.b+c@mail.example.ru", "A_1@x.COM", "a@1.2.3.4", "почта@почта.рф", "anna@example.online"})
        EXPECT_TRUE(ZQCommon::checkEmail(good)) << good;
    for (const char* bad : {"", "a", "a@b", "a@b.c", "a b@c.de", ".a@b.de", "a..b@c.de", "a@b..de", "a@b.de.",
                            "a@b@c.de", "@b.de", "a@1.2.3.4444", "a@1.2.3.4.5", "a@b.d1"})
        EXPECT_FALSE(ZQCommon::checkEmail(bad)) << bad;
    // A long text without an @ has to be answered too; a matcher that recurses for each character
    // could run out of stack here.
    EXPECT_FALSE(ZQCommon::checkEmail(std::string(1'000'000, 'a')));
}

}  // namespace
