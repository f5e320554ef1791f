#pragma once
#include <string_view>

namespace ZQ::Modules::Session {

enum class PackCut { Wait, Pack, Broken };
/// Moves the first whole pack from the front of `stream` to `pack`, and returns PackCut::Pack. Returns Wait while that
/// pack is incomplete, and Broken if `stream` doesn't begin with one. A pack begins with its length in bytes. Zero
/// bytes between packs are skipped.
PackCut cutPack(std::string_view& stream, std::string_view& pack);

}  // namespace ZQ::Modules::Session
