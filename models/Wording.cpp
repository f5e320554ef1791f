/*
 * Turns a raw value into display words: of normalizes the value and picks a case, then say fills
 * in "=" and looks up keys.
 */
#include "models/Wording.h"

#include <algorithm>

#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"

namespace ZQ::Models {

std::string Wording::of(std::string_view value, std::string_view section) const {
    std::string plain(value);
    if (read == Number) plain = std::to_string(ZQCommon::stringToInt(value));
    if (read == Count) plain = std::to_string(std::max(ZQCommon::stringToInt(value), 0));
    if (read == Sign) plain = ZQCommon::stringToInt(value) < 0 ? "-" : "+";
    if (read == Flag) plain = ZQCommon::stringToBool(value) ? "1" : "0";
    if (read == First) plain = value.substr(0, value.find(','));
    const auto* found = std::find_if(std::begin(cases), std::end(cases), [&](const Case& c) {
        // Unfilled slots of the fixed array have null data; without this check an empty value
        // would fit them.
        return c.value.data() && (c.value == plain || c.value == value);
    });
    return say(found == std::end(cases) ? other : found->text, section, read == Number ? value : plain);
}

std::string Wording::say(std::string_view text, std::string_view section, std::string_view value) {
    // Decided before the value goes in, so that a value with a dot, such as "1.5", can't turn
    // plain words into a key.
    const bool key = text.find_first_of("._") != std::string_view::npos;
    std::string whole(text);
    if (const auto at = whole.find('='); at != std::string::npos) whole.replace(at, 1, value);
    if (!key) return whole;
    return ZQLocalizator::text(text.starts_with('.') ? std::string(section) + whole : whole);
}

}  // namespace ZQ::Models
