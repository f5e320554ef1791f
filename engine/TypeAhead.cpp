#include "engine/TypeAhead.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/Utf8.h"

namespace engine {

/// The letter in lower case, if it is one of A to Z or А to Я, and without an accent that many keyboards lack: "Turk"
/// begins "Türkiye".
static char32_t plain(char32_t c) {
    constexpr std::u32string_view marked = U"ãéíôüё", bare = U"aeiouе";
    if (const auto at = marked.find(c); at != marked.npos) return bare[at];
    return (c >= U'A' && c <= U'Z') || (c >= U'А' && c <= U'Я') ? c + (U'a' - U'A') : c;
}

bool TypeAhead::grows() {
    const std::string& typed = input().typed();
    if (typed.empty()) return false;
    const Clock::Time now = Clock::elapsed();
    if (now - std::exchange(last_, now) > std::chrono::seconds(1)) letters_.clear();
    letters_ += toCharacters(typed);
    return true;
}

bool TypeAhead::begins(std::string_view text) const {
    const std::u32string whole = toCharacters(text);
    return whole.size() >= letters_.size() && std::equal(letters_.begin(), letters_.end(), whole.begin(),
                                                         [](char32_t a, char32_t b) { return plain(a) == plain(b); });
}

}  // namespace engine
