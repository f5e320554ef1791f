#pragma once
#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/Names.h"

/// Operations on lists of cards and of bones: pieces in order, with gaps that keep a place free.
namespace ZQ::Game::Common::pieces {

template <class Piece>
using List = std::vector<std::shared_ptr<Piece>>;

/// The numbers of the pieces, joined by commas.
template <class Piece>
std::string toString(const List<Piece>& list) {
    std::string text;
    for (const auto& piece : list)
        if (!piece->m_gap) text += (text.empty() ? "" : ",") + std::to_string(piece->m_id());
    return text;
}

template <class Piece>
std::int32_t countNoGap(const List<Piece>& list) {
    return static_cast<std::int32_t>(
        std::count_if(list.begin(), list.end(), [](const auto& piece) { return !piece->m_gap; }));
}

/// Returns -1 if the piece isn't in the list.
template <class Piece>
std::int32_t position(const List<Piece>& list, const std::shared_ptr<Piece>& piece) {
    const auto found = std::find(list.begin(), list.end(), piece);
    return found == list.end() ? -1 : static_cast<std::int32_t>(found - list.begin());
}

template <class Piece>
std::shared_ptr<Piece> find(const List<Piece>& list, std::int32_t id) {
    for (const auto& piece : list)
        if (!piece->m_gap && piece->m_id() == id) return piece;
    return nullptr;
}

template <class Piece>
void remove(List<Piece>& list, const std::shared_ptr<Piece>& piece) {
    const auto found = std::find(list.begin(), list.end(), piece);
    if (found != list.end()) list.erase(found);
}

/// Replaces what lies at `pos`. A position beyond the end is reached with gaps.
template <class Piece>
void put(List<Piece>& list, const std::shared_ptr<Piece>& piece, std::int32_t pos) {
    if (pos < 0) return;
    const auto at = static_cast<std::size_t>(pos);
    while (list.size() <= at) list.push_back(Piece::gap());
    list[at] = piece;
}

using Numbers = std::vector<std::int32_t>;
template <class Piece>
Numbers numbers(const List<Piece>& list) {
    Numbers ids;
    for (const auto& piece : list) ids.push_back(piece->m_id());
    return ids;
}

// The order of a set is sent as the attributes c0, c1 … of an element. If an entry is missing or is no position in the
// set, these functions log it and return nothing.

/// A "ShuffleDeck" element with the set's numbers. `order` lists their positions, joined by commas; if it is empty, the
/// order is random.
ZQDataPtr shuffle(const Numbers& set, const std::string& order);
/// The set's numbers at the positions that the element lists.
std::optional<Numbers> deal(const Numbers& set, const ZQData& order);
/// The element's first `count` entries as texts.
std::optional<std::vector<std::string>> entries(const ZQData& order, std::size_t count);

}  // namespace ZQ::Game::Common::pieces
