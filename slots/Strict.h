#pragma once
#include <charconv>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/ZQCommon.h"
#include "core/ZQData.h"

/// Reads data that must be there and in the right form, and throws std::invalid_argument otherwise. For the machines'
/// descriptions, whose reader catches it.
namespace ZQ::Slot::Slots::strict {

inline std::string text(const ZQData& data, std::string_view attribute) {
    auto value = data.attrStr(attribute);
    if (!value) throw std::invalid_argument("'" + data.name() + "' without '" + std::string(attribute) + "'");
    return *std::move(value);
}

inline std::int32_t number(std::string_view text) {
    const std::size_t from = text.find_first_not_of(' '), to = text.find_last_not_of(' ');
    std::int32_t value = 0;
    const std::string_view digits = from == std::string_view::npos ? text : text.substr(from, to - from + 1);
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (digits.empty() || error != std::errc() || end != digits.data() + digits.size())
        throw std::invalid_argument("no number: '" + std::string(text) + "'");
    return value;
}

/// Reads "1,2,3". There must be at least one number.
inline std::vector<std::int32_t> numbers(std::string_view text, std::string_view separator = ",") {
    std::vector<std::int32_t> values;
    for (const std::string& item : ZQCommon::stringToArray(text, separator)) values.push_back(number(item));
    if (values.empty()) throw std::invalid_argument("an empty list");
    return values;
}

inline const ZQData& child(const ZQData& data, std::string_view name, ZQDataPtr& kept) {
    kept = data.node(name);
    if (!kept) throw std::invalid_argument("no '" + std::string(name) + "'");
    return *kept;
}

}  // namespace ZQ::Slot::Slots::strict
