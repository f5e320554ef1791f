#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ZQ::Game::Match3 {

/// Reads the lists that the script scrambles with a key made of the running game and its player.
class ZQMCachedColors {
public:
    ZQMCachedColors() = delete;

    /// At least so many characters; those that are no digits count as 0.
    static std::string getCryptKey(std::size_t count);
    static std::vector<std::int32_t> decryptFromArray(const std::vector<std::int32_t>& list);
    /// Numbers divided by commas.
    static std::vector<std::int32_t> decryptFromString(std::string_view text);
    /// A digit for each entry.
    static std::vector<std::int32_t> decryptFromDigits(std::string_view text);

    static inline std::int32_t m_userId = 0;
    static inline std::string m_logId;
};

/// Works out from which three places in the list of colours a move may refill the board. The script does the same, so
/// every number here is a single-precision one, and the sums go in this order.
class ZQMCalcIndex {
public:
    ZQMCalcIndex();

    static void userIdSet(std::int32_t userId);
    static void logIdSet(std::string_view logId);

    /// By the four digits of the swapped cells, and the number of the move.
    std::array<std::int32_t, 3> calcIndex(std::int32_t swap, std::int32_t step);

private:
    static inline std::int32_t m_userIdPart = -1, m_logIdPart = -1;

    // Weights and divisors; x7, x8 and x10 remember the last call's swap, move and mix.
    float x1, x2, x3, x4, x5, x6, x7, x8, x9, x10;
};

}  // namespace ZQ::Game::Match3
