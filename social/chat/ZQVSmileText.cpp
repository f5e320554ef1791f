/*
 * Turns the smileys in a player's text into animated pictures. setText() drops carriage returns,
 * rewrites alternate spellings to the table's signs, puts one code point beyond Unicode's range
 * for each sign, then swaps that for a wide space and remembers its place. draw() asks the text
 * field where those characters ended up and paints the current pictures there, while
 * engineUpdate() moves the pictures on with time. first() uses the same conversion to find where a
 * text can be cut.
 */
#include "social/chat/ZQVSmileText.h"

#include <fmt/format.h>

#include <numeric>

#include "core/Utf16.h"
#include "engine/Class.h"
#include "engine/Painter.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "engine/World.h"

static const auto declaration = engine::Class<ZQVSmileText>("ZQVSmileText")
                                    .base<engine::Graphic>()
                                    .inSomeTemplate("m_textField", &ZQVSmileText::m_textField);

namespace {

constexpr int picturesPerSecond = 24;
constexpr char32_t gap = U'\u2003';

/// A smiley: its characters, the sheet with its pictures, and the order in which they are shown. "36*10 37-42" is
/// picture 36 ten times, then pictures 37 to 42.
struct Sign {
    const char *sign, *sheet, *pictures;
};
// Each sign has exactly three characters: isSign() and the step in spellOut() count on it. An
// entry's index is the sign's number everywhere below.
constexpr Sign table[] = {
    {":-)", "smiles_1", "0*5 1-34 35*10"},
    {":-(", "smiles_1", "36*10 37-42 43*34 44-49 50*23 51-63 64*27 65-71 36*14"},
    {";-)", "smiles_1", "72*10 73-76 77*6 78-85 86*12"},
    {":-P", "smiles_1", "108*10 109-138 139*10"},
    {"(y)", "smiles_1", "144*8 145-176"},
    {"(l)", "smiles_2", "0-59"},
    {"|-(", "smiles_1", "180*9 181-190 191*30 192-202 203*30"},
    {":-[", "smiles_1", "216*5 217-223 224*32 225-241 216*9"},
    {"(c)", "smiles_2", "60-99"},
    {"(e)", "smiles_1", "242-263 264*20 265-287"},
    {"(F)", "smiles_1", "288-347"},
    {"=X=", "smiles_1", "360-395"},
    {"(h)", "smiles_1", "396-419"},
    {":-*", "smiles_1", "420-467"},
    {"=))", "smiles_1", "468-517"},
    {"(n)", "smiles_1", "522-571"},
    {"-:|", "smiles_1", "576*7 577-584 585*9 586-593 594*6 595-603 604*3"},
    {"(p)", "smiles_2", "100-149"},
    {":-D", "smiles_1", "612-681"},
    {":-x", "smiles_1", "684-733"},
    {"|-)", "smiles_1", "756*12 757-791"},
    {"(s)", "smiles_1", "792-816"},
    {":~(", "smiles_1", "828-897"},
    {":-|", "smiles_1", "900*4 901-908 909*17 910-920 921*30"},
    {":-0", "smiles_1", "936*6 937-948 949*16 950-960 961*5"},
    {"~br", "smiles_1", "972-1079"},
    {"(r)", "smiles_1", "1080-1129"},
    {"~pz", "smiles_2", "160-209"},
    {"~cf", "smiles_2", "210-259"},
    {"~cl", "smiles_1", "1152-1186 1187*15"},
    {"(q)", "smiles_2", "260-279"},
    {"(b)", "smiles_1", "1188-1237"},
    {"~bl", "smiles_2", "280*20 281-339"},
    {"~ab", "smiles_2", "340*20 341-399"},
    {"~pk", "smiles_3", "0-48 49*17 50-67 68*14 69"},
    {"~gp", "smiles_3", "80*20 81-118 119*9"},
    {"($)", "smiles_1", "1260"},
};

/// Other ways to write some of them, in the order in which they are looked for.
constexpr std::pair<const char*, const char*> alternates[] = {
    {":)", ":-)"},    {"-)", ":-)"},   {":(", ":-("}, {"-(", ":-("},  {";)", ";-)"},   {":O", ":-0"},
    {":|", ":-|"},    {":D", ":-D"},   {"<3", "(h)"}, {":[", ":-["},  {"*no*", "(n)"}, {"*yes*", "(y)"},
    {"(yes)", "(y)"}, {"(no)", "(n)"}, {":x", ":-x"}, {"<~3", "(h)"}, {":*(", ":~("}};

// Parses the picture order on first use and keeps the list, one element for each frame. "0*5 1-34
// 35*10" gives 5 + 34 + 10 = 49 elements. An entry must yield at least one, or engineUpdate()
// would divide by zero.
const std::vector<engine::SpritePtr>& pictures(std::size_t sign) {
    static std::array<std::vector<engine::SpritePtr>, std::size(table)> all;
    auto& list = all[sign];
    if (!list.empty()) return list;
    const char* at = table[sign].pictures;
    while (*at) {
        char* end = nullptr;
        const long from = std::strtol(at, &end, 10);
        // After a lone number this may read the next item's number, but then count is 1 and it
        // goes unused.
        const long more = *end ? std::strtol(end + 1, nullptr, 10) : 0;
        const bool range = *end == '-';
        for (long i = 0, count = range ? more - from + 1 : *end == '*' ? more : 1; i < count; ++i)
            list.push_back(engine::sprites::find(fmt::format("{}/{}", table[sign].sheet, from + (range ? i : 0))));
        while (*end && *end != ' ') ++end;
        at = *end ? end + 1 : end;
    }
    return list;
}

/// A player's text on its way to what is shown.
struct Shown {
    explicit Shown(std::string_view written) : text(engine::toCharacters(written)), begins(text.size() + 1) {
        std::iota(begins.begin(), begins.end(), 0);
    }
    // The new characters all take the place where the first replaced one began. In "a:-)b", whose
    // begins are 0 1 2 3 4 5, putting one character for the smiley leaves 0 1 4 5.
    void replace(std::size_t at, std::size_t length, std::u32string_view by) {
        text.replace(at, length, by);
        const int begin = begins[at];
        const auto first = begins.begin() + static_cast<std::ptrdiff_t>(at);
        begins.insert(begins.erase(first, first + static_cast<std::ptrdiff_t>(length)), by.size(), begin);
    }

    // Must stay declared before begins, which takes its size from it in the constructor.
    std::u32string text;
    std::vector<int> begins;  // the place where each character begins in the player's text, and last that text's length
};

bool isSign(std::u32string_view text) {
    const auto& signs = ZQVSmileText::signs();
    return std::find(signs.begin(), signs.end(), engine::toUtf8(text)) != signs.end();
}

void spellOut(Shown& shown) {
    for (const auto& [written, sign] : alternates) {
        const std::u32string alternate = engine::toCharacters(written);
        // The step passes the three-character sign just written. The test that starts one
        // character earlier keeps "-)" from being replaced within ":-)", which the pass for ":)"
        // may itself have made.
        for (std::size_t at = 0; (at = shown.text.find(alternate, at)) != std::u32string::npos; at += 3)
            if (at == 0 || !isSign(std::u32string_view(shown.text).substr(at - 1, 3)))
                shown.replace(at, alternate.size(), engine::toCharacters(sign));
    }
}

constexpr char32_t smileys = 0x110000;  // no text has characters from here on: they stand for the signs

// Carriage returns go first, so that one within a smiley doesn't hide it. Signs are then taken in
// table order, which settles overlaps: ":-(y)" becomes the ":-(" smiley and "y)".
Shown withSmileys(const std::string& text) {
    Shown shown(text);
    for (std::size_t at; (at = shown.text.find(U'\r')) != std::u32string::npos;) shown.replace(at, 1, U"");
    spellOut(shown);
    for (std::size_t sign = 0; sign < std::size(table); ++sign) {
        const std::u32string written = engine::toCharacters(table[sign].sign);
        for (std::size_t at = 0; (at = shown.text.find(written, at)) != std::u32string::npos; ++at)
            shown.replace(at, written.size(), std::u32string(1, smileys + static_cast<char32_t>(sign)));
    }
    return shown;
}

}  // namespace

const std::vector<std::string>& ZQVSmileText::signs() {
    static const std::vector<std::string> signs = [] {
        std::vector<std::string> list;
        for (const Sign& entry : table) list.emplace_back(entry.sign);
        return list;
    }();
    return signs;
}

std::string ZQVSmileText::first(const std::string& text, std::size_t count) {
    const std::u32string cut = engine::toCharacters(utf16::first(text, count));
    std::vector<int> begins = withSmileys(text).begins;
    begins.front() = 0;  // carriage returns, which aren't shown, may stand before the first shown character
    // The last begin at or before the cut is where the text must end. "ab:-)" has the begins 0 1 2
    // 5, so cut to four it gives "ab". As the first begin is 0, stepping back stays within the
    // vector.
    const auto end = std::upper_bound(begins.begin(), begins.end(), static_cast<int>(cut.size())) - 1;
    return engine::toUtf8(cut.substr(0, static_cast<std::size_t>(*end)));
}

std::vector<int> ZQVSmileText::setText(const std::string& text) {
    m_text = text;
    Shown shown = withSmileys(text);
    smiles_.clear();
    for (std::size_t i = 0; i < shown.text.size(); ++i) {
        if (shown.text[i] < smileys) continue;
        // With the 49 elements of ":-)", a still smiley shows element 49 * 2 / 5 = 19, which is
        // picture 15.
        const std::size_t sign = shown.text[i] - smileys;
        // The wink begins and ends as a smile. Two fifths of the way through, each smiley shows what it means.
        smiles_.push_back({i, sign, m_still ? static_cast<int>(pictures(sign).size() * 2 / 5) : 0});
        // One character for one keeps the places in smiles_ and shown.begins valid.
        shown.text[i] = gap;
    }
    time_ = 0;
    if (m_textField) {
        m_textField->tags = false;
        m_textField->setText(engine::toUtf8(shown.text));
    }
    changed();
    return shown.begins;
}

void ZQVSmileText::draw(engine::Painter& painter) {
    if (!m_textField || smiles_.empty()) return;
    const auto places = m_textField->characterPlaces();
    // For a line height of 25 a side is 20.5 and the gap 20, so the picture's x is 0.25 less than
    // the gap's and its y 2.25 more.
    const float line = m_textField->lineHeight(), side = line * 0.82f;
    for (const Smile& smile : smiles_) {
        const auto& sprite = pictures(smile.sign)[static_cast<std::size_t>(smile.picture)];
        if (!sprite || smile.place + 1 >= places.size()) continue;
        const engine::Vec2 at = places[smile.place];
        // A gap is as wide as the text's size, and a line is a quarter higher.
        painter.sprite(*sprite, {at.x + (line / 1.25f - side) / 2, at.y + (line - side) / 2, side, side}, color());
    }
}

void ZQVSmileText::engineUpdate() {
    if (smiles_.empty() || m_still) return;
    time_ += engine::world().realDelta();
    bool moved = false;
    for (Smile& smile : smiles_) {
        const auto count = static_cast<std::int64_t>(pictures(smile.sign).size());
        // 2.5 seconds are 60 frames, which in a list of 49 is element 11.
        const int now = static_cast<int>(static_cast<std::int64_t>(time_ * picturesPerSecond) % count);
        // Compares sprites, not indexes, so a picture held for several frames causes no redraw.
        moved |= pictures(smile.sign)[static_cast<std::size_t>(now)] !=
                 pictures(smile.sign)[static_cast<std::size_t>(smile.picture)];
        smile.picture = now;
    }
    if (moved && !culled()) changed();
}
