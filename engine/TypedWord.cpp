/*
 * Gathers typed characters into a word that starts anew after a pause of more than a second, and
 * checks whether a text begins with that word, whatever the case of the letters.
 */
#include "engine/TypedWord.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/Utf8.h"

namespace engine {

/// Of A to Z and А to Я.
static char32_t small(char32_t c) {
    // One distance serves both alphabets: each has its small letters 32 places behind the
    // capitals.
    return (c >= U'A' && c <= U'Z') || (c >= U'А' && c <= U'Я') ? c + (U'a' - U'A') : c;
}

bool TypedWord::grows() {
    const std::string& typed = input().typed();
    if (typed.empty()) return false;
    const Clock::Time now = Clock::elapsed();
    // The time is renewed whenever something is typed, so the pause counts from the last letters
    // and not from the first.
    if (now - std::exchange(last_, now) > std::chrono::seconds(1)) letters_.clear();
    letters_ += toCharacters(typed);
    return true;
}

bool TypedWord::begins(std::string_view text) const {
    const std::u32string whole = toCharacters(text);
    return whole.size() >= letters_.size() && std::equal(letters_.begin(), letters_.end(), whole.begin(),
                                                         [](char32_t a, char32_t b) { return small(a) == small(b); });
}

}  // namespace engine
