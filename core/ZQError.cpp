/*
 * Tells whether an error code lies in one of several fixed ranges, both ends included: 10007 and
 * 10008 are known, 10009 isn't.
 */
#include "core/ZQError.h"

namespace ZQ::Common {

bool ZQError::knownError(std::int64_t error) {
    static constexpr std::pair<std::int64_t, std::int64_t> known[] = {
        {10001, 10001}, {10007, 10008},     {11001, 11016},    {12001, 12003},
        {20001, 20008}, {9001005, 9001005}, {9002032, 9002032}};
    return std::any_of(std::begin(known), std::end(known),
                       [&](auto range) { return range.first <= error && error <= range.second; });
}

}  // namespace ZQ::Common
