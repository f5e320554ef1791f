/*
 * Checks how written smiley signs are displayed. Each case sets a raw text on a staged
 * ZQVSmileText, then reads the linked text field, where an em space keeps the place of a smiley.
 * The helper turns those spaces into "#", so that expected results are readable, and checks on the
 * way the offsets that setText returns.
 */
#include "social/chat/ZQVSmileText.h"

#include "engine/Text.h"
#include "tests/support/Stage.h"

namespace {

struct Smileys : Stage {
    /// Returns how `text` is shown, with "#" for each smiley.
    std::string shown(const std::string& text) {
        const std::vector<int> begins = smiles->setText(text);
        // One offset belongs to each character place, the end included: "a:-)b" is shown as three
        // characters and gives four offsets, the last being 5.
        EXPECT_EQ(begins.size(), smiles->m_textField->characterPlaces().size()) << text;
        EXPECT_TRUE(std::is_sorted(begins.begin(), begins.end())) << text;
        EXPECT_EQ(begins.back(), static_cast<int>(text.size())) << text;
        std::string shown = smiles->m_textField->text();
        // An em space takes three bytes in UTF-8, hence the length 3.
        for (std::size_t at; (at = shown.find("\u2003")) != std::string::npos;) shown.replace(at, 3, "#");
        return shown;
    }
    ZQVSmileText* smiles = put(R"(<Text/><ZQVSmileText m_textField="."/>)")->get<ZQVSmileText>();
};

TEST_F(Smileys, StandBesideTheText) {
    const std::pair<const char*, const char*> cases[] = {
        {"hi :) there", "hi # there"},
        {"|-)", "#"},  // contains another smiley at its end
        {"-) (yes)*yes*<3<~3", "# ####"},
        {"~br~pz($)", "###"},
        {":-):-):-(", "###"},
        {"<b>bold</b> <sprite=icons/bug> <color=#FF0000>", "<b>bold</b> <sprite=icons/bug> <color=#FF0000>"},
        {"a\r\nb", "a\nb"},
        {":-<3:|-)|-(yes)", "#h):-#|-#"},  // where they overlap, the rest of a sign stays
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(shown(text), expected) << text;
    EXPECT_FALSE(smiles->m_textField->tags);
    for (const std::string& sign : ZQVSmileText::signs()) EXPECT_EQ(shown(sign), "#") << sign;
    shown("a:-)b");
    EXPECT_EQ(smiles->m_textField->characterPlaces().size(), 4u);
    EXPECT_EQ(ZQVSmileText::first("\r\r\rabc", 2), "") << "nothing of it is seen";
}

}  // namespace
