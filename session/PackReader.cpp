#include "session/PackReader.h"

#include <algorithm>
#include <charconv>

namespace ZQ::Modules::Session {

PackCut cutPack(std::string_view& stream, std::string_view& pack) {
    constexpr std::string_view begin = "<pack len=\"", shortest = "<pack len=\"00000022\"/>";
    constexpr std::size_t digits = 8;
    stream.remove_prefix(std::min(stream.find_first_not_of('\0'), stream.size()));
    if (stream.size() < shortest.size()) return PackCut::Wait;
    if (!stream.starts_with(begin)) return PackCut::Broken;
    const char *from = stream.data() + begin.size(), *to = from + digits;
    std::size_t length = 0;
    if (std::from_chars(from, to, length).ptr != to || length < shortest.size()) return PackCut::Broken;
    if (stream.size() < length) return PackCut::Wait;
    pack = stream.substr(0, length);
    stream.remove_prefix(length);
    return PackCut::Pack;
}

}  // namespace ZQ::Modules::Session
