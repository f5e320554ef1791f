#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ZQ::Game::Match3 {

/// Decrypts the lists that the script on the web host sends. The key is made of the running game's log id and the
/// player's id.
class ZQMCachedColors {
public:
    ZQMCachedColors() = delete;

    /// Returns a key of at least `count` characters. Those that are no digits count as 0.
    static std::string getCryptKey(std::size_t count);
    static std::vector<std::int32_t> decryptFromArray(const std::vector<std::int32_t>& list);
    /// Numbers divided by commas.
    static std::vector<std::int32_t> decryptFromString(std::string_view text);
    /// Reads one digit for each entry.
    static std::vector<std::int32_t> decryptFromDigits(std::string_view text);

    static inline std::int32_t m_userId = 0;
    static inline std::string m_logId;
};

/// Computes the three places in the list of colours from which a move may refill the board. The script computes the
/// same, so the types and the order of the operations must stay as they are.
class ZQMCalcIndex {
public:
    ZQMCalcIndex();

    static void userIdSet(std::int32_t userId);
    static void logIdSet(std::string_view logId);

    /// `swap` is the four coordinates of the swapped cells written as one number, `step` the number of the move, from
    /// 1.
    std::array<std::int32_t, 3> calcIndex(std::int32_t swap, std::int32_t step);

private:
    static inline std::int32_t m_userIdPart = -1, m_logIdPart = -1;

    // Weights and divisors. x8 and x10 remember the last call's move and mix, x7 the first swap of that move.
    float x1, x2, x3, x4, x5, x6, x7, x8, x9, x10;
};

}  // namespace ZQ::Game::Match3
