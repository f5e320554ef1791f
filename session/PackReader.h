#pragma once
#include <string_view>

namespace ZQ::Modules::Session {

enum class PackCut { Wait, Pack, Broken };
/// Takes the first whole pack off the front of what a connection brought. A pack tells its length in bytes at its
/// beginning; zero bytes stand between packs. Nothing is taken while it is incomplete or when it is none.
PackCut cutPack(std::string_view& stream, std::string_view& pack);

}  // namespace ZQ::Modules::Session
