/*
 * Writes the order of a set into an element and reads one back. shuffle stores the set's numbers
 * themselves under c0, c1 and so on, while deal takes such entries as positions in the set. Both
 * check given positions with pick, and one bad entry voids the whole result.
 */
#include "game/table/Pieces.h"

#include <numeric>

#include "core/ZQCommon.h"
#include "core/ZQData.h"

namespace ZQ::Game::Common::pieces {

static std::string name(std::size_t entry) {
    return fmt::format("c{}", entry);
}

// Positions count from 0: the set 7, 8, 9 with "2", "0", "1" gives 9, 7, 8. Texts beyond the size
// of the set are ignored.
static std::optional<Numbers> pick(const Numbers& set, const std::vector<std::string>& positions) {
    Numbers picked;
    for (std::size_t i = 0; i < set.size(); ++i) {
        const std::string text = i < positions.size() ? positions[i] : "";
        const std::int32_t at = ZQCommon::stringToInt(text);
        // Turning the number back into text also refuses a missing entry, "02" and "2x", whatever
        // they were parsed as.
        if (at < 0 || at >= std::ssize(set) || std::to_string(at) != text) {
            ZQCommon::log("pieces", fmt::format("\"{}\" is no position in a set of {}", text, set.size()), "red");
            return std::nullopt;
        }
        picked.push_back(set[static_cast<std::size_t>(at)]);
    }
    return picked;
}

ZQDataPtr shuffle(const Numbers& set, const std::string& order) {
    std::optional<Numbers> picked = set;
    if (!order.empty()) {
        picked = pick(set, ZQCommon::stringToArray(order, ","));
    } else {
        // Works from the end, so a place once filled isn't touched again.
        for (std::size_t i = set.size(); i > 1; --i)
            std::swap((*picked)[i - 1],
                      (*picked)[static_cast<std::size_t>(ZQCommon::getRnd(0, static_cast<std::int32_t>(i) - 1))]);
    }
    if (!picked) return nullptr;
    auto node = std::make_shared<ZQData>("ShuffleDeck");
    for (std::size_t i = 0; i < picked->size(); ++i) node->attrAdd(name(i), (*picked)[i]);
    return node;
}

std::optional<std::vector<std::string>> entries(const ZQData& order, std::size_t count) {
    std::vector<std::string> texts;
    for (std::size_t i = 0; i < count; ++i) {
        const auto text = order.attr(name(i));
        if (!text) {
            ZQCommon::log("pieces", fmt::format("a set of {} comes without {}", count, name(i)), "red");
            return std::nullopt;
        }
        texts.push_back(*text);
    }
    return texts;
}

std::optional<Numbers> deal(const Numbers& set, const ZQData& order) {
    const auto positions = entries(order, set.size());
    // An empty set gives an empty list, which differs from the nullopt of a failure.
    return positions ? pick(set, *positions) : std::nullopt;
}

}  // namespace ZQ::Game::Common::pieces
