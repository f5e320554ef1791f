/*
 * Fetches a key's text and fills in its marks pair by pair, in the order given.
 */
#include "core/FilledText.h"

#include "core/ZQLocalizator.h"

std::string ZQ::Common::filledText(std::string_view key, TextMarks marks) {
    std::string text = ZQLocalizator::text(key);
    // The search resumes behind each inserted value, so a value containing its own mark can't loop
    // forever.
    for (const auto& [mark, value] : marks)
        for (std::size_t at = 0; (at = text.find(mark, at)) != std::string::npos; at += value.size())
            text.replace(at, mark.size(), value);
    return text;
}
