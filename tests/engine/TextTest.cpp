/*
 * Checks how texts are decoded, broken into lines, fitted into a room and measured. The layout
 * tests build a TextLayout and call fit before they look at its lines, fonts or width, and a
 * helper turns the lines into a plain string to compare. The last test asks a Text component where
 * its characters stand, in coordinates around the middle of its box.
 */
#include "engine/Class.h"
#include "engine/Text.h"
#include "engine/TextLayout.h"
#include "engine/Utf8.h"
#include "tests/support/House.h"

namespace {

using engine::Text;
using engine::TextLayout;
using engine::Vec2;

const engine::TextStyle plain;

/// The ASCII characters of the text with "|" between the lines, and "..." where a line is cut.
std::string read(const TextLayout& set) {
    std::string text;
    for (const auto& line : set.lines) {
        // Only a line that follows some text gets a bar, so "n", an empty line and "nn" give
        // "n||nn".
        if (!text.empty()) text += '|';
        for (std::size_t i = line.first; i < line.end; ++i)
            if (set.characters[i].code < 0x80) text += static_cast<char>(set.characters[i].code);
        if (line.cut) text += "...";
    }
    return text;
}

TEST(TextLayoutTest, SetsLinesAsTheRoomAllows) {
    const auto set = [](const char* text, float letters, float lines, Text::Overflow overflow) {
        TextLayout layout(text, plain, true);
        TextLayout measure(std::string(static_cast<std::size_t>(letters), 'n'), plain, true);
        // The room is given in widths of the letter n, so the cases don't depend on the font's
        // measures. With Overflow::None the room of 0 limits nothing.
        measure.fit(Vec2(0), Text::Overflow::None);
        layout.fit({measure.width(), lines * measure.lineHeight()}, overflow);
        return layout;
    };
    // Wrapping heeds only the width: the room is one line high, yet two come out. The space at a
    // break stays at the end of the upper line.
    EXPECT_EQ(read(set("nnn nnn nnn", 7, 1, Text::Overflow::Wrap)), "nnn nnn |nnn");
    EXPECT_EQ(read(set("nnnnnnnnnn", 4, 1, Text::Overflow::Wrap)), "nnnn|nnnn|nn");
    // A line may break behind a hyphen between letters, but a minus sign stays with its number.
    EXPECT_EQ(read(set("nn-nn -50", 4, 1, Text::Overflow::Wrap)), "nn-|nn |-50");
    EXPECT_EQ(read(set("n\n\nnn", 4, 1, Text::Overflow::Wrap)), "n||nn");
    EXPECT_EQ(read(set("nn\u2003nn", 5, 1, Text::Overflow::Wrap)), "nn|nn") << "a gap, as for a smiley";
    EXPECT_EQ(read(set("nnn nnn nnn", 3, 1, Text::Overflow::None)), "nnn nnn nnn");
    EXPECT_EQ(read(set("nnn nnn", 7, 1, Text::Overflow::Cut)), "nnn nnn");
    EXPECT_EQ(read(set("nnn nnn", 6, 1, Text::Overflow::Cut)), "nnn nnn");
    // Seven letters, two spaces and the dots are wider than six letters at full size, so the text
    // is first made smaller and cut only when that isn't enough.
    EXPECT_EQ(read(set("nnn nnn nnn nnn", 6, 1, Text::Overflow::Cut)), "nnn nnn n...");
    const TextLayout shrunk = set("nnn nnn nnn", 7, 1, Text::Overflow::Shrink);
    EXPECT_EQ(read(shrunk), "nnn nnn nnn");
    EXPECT_LT(shrunk.size, plain.size);
    EXPECT_GT(shrunk.size, plain.size / 2);
}

TEST(TextLayoutTest, TagsAreLiveOnlyWhenTheyMayBe) {
    const char* text = "a<b>b</b><color=#FF0000>c</color><sprite=kit/panel><i>";
    TextLayout live(text, plain, true), dead(text, plain, false);
    live.fit(Vec2(0), Text::Overflow::None);
    dead.fit(Vec2(0), Text::Overflow::None);
    // An unknown tag such as <i> stays as text, while the sprite is a character of its own that
    // read leaves out.
    EXPECT_EQ(read(live), "abc<i>");
    EXPECT_EQ(read(dead), text);
    EXPECT_NE(live.characters[1].font, live.font);
    EXPECT_EQ(live.colors.at(0), (engine::Color{1, 0, 0, 1}));
    EXPECT_TRUE(live.characters[3].sprite);
}

TEST(TextLayoutTest, ReadsUtf8AndSurvivesWhatIsNone) {
    EXPECT_EQ(engine::toCharacters("яЖ\xff€\xf0\x9f\x98\x80\xd0"), U"яЖ\xfffd€\x1f600\xfffd");
    // These two bytes are an overlong form of "/", which must not be read as one, so each becomes
    // a replacement character.
    EXPECT_EQ(engine::toCharacters("\xc0\xaf"), U"\xfffd\xfffd");
}

TEST(TextLayoutTest, NamesFromAllOverTheWorldAreRead) {
    TextLayout layout("你好さくら한국★😀🤣🥺🫠", plain, false);
    layout.fit(Vec2(0), Text::Overflow::None);
    // The box for a missing glyph comes from the layout's own font, so a character from another
    // font has a real glyph.
    for (const auto& character : layout.characters) EXPECT_NE(character.font, layout.font) << "a box";
    TextLayout flags("🇩🇪🇫🇷", plain, false);
    flags.fit(Vec2(0), Text::Overflow::None);
    // Flags are shown as their letters: the first symbol is the fourth of its alphabet and becomes
    // D.
    EXPECT_EQ(read(flags), "DEFR");
}

TEST(TextLayoutTest, AMissingGlyphIsDrawnAsABox) {
    const auto width = [](const char* text) {
        TextLayout layout(text, plain, false);
        layout.fit(Vec2(0), Text::Overflow::None);
        for (const auto& character : layout.characters) EXPECT_TRUE(character.font) << text;
        return layout.width();
    };
    const float box = width("\U00050000");
    EXPECT_GT(box, 0);
    EXPECT_NEAR(width("a\U00050000\U00050001b"), width("a") + 2 * box + width("b"), 0.01f);
    EXPECT_NEAR(width("x\u200d\ufe0f\u20e3\U0001f3fd\U000e0067x"), width("xx"), 0.01f)
        << "what only says how others look is nothing";
}

TEST(TextTest, KnowsWhereItsCharactersStand) {
    House house;
    auto* text = engine::Object::make("text")->add<Text>();
    text->transform().setSizeDelta({400, 200});
    text->setText("Привет\nмир");
    text->align = engine::Align::UpperLeft;
    const auto places = text->characterPlaces();
    // Ten characters, the line break among them, have eleven places, as the end of the text has
    // one too.
    ASSERT_EQ(places.size(), 11u);
    // The box reaches from -200 to 200 and from -100 to 100. A place is the lower left of its
    // character, hence one line height below the top.
    EXPECT_EQ(places[0], Vec2(-200, 100 - text->lineHeight()));
    EXPECT_EQ(places[7], Vec2(-200, 100 - 2 * text->lineHeight()));
    EXPECT_NEAR(places[6].x - places[0].x, text->measure({}).x, 0.01f);
    text->setText("");
    text->align = engine::Align::Center;
    // An empty text still has one place, at which a cursor could stand.
    EXPECT_EQ(text->characterPlaces().at(0), Vec2(0, -text->lineHeight() / 2));
    text->setText("word word");
    // 0.7 of the width holds one word but not both, so the text takes two lines.
    const Vec2 one = text->measure({}), two = text->measure(one.x * 0.7f);
    EXPECT_LT(two.x, one.x);
    EXPECT_EQ(two.y, 2 * one.y);
}

}  // namespace
