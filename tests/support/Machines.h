#pragma once
#include <string>
#include <vector>

class House;
namespace ZQ::Slot::Match3 {
class ZQWMatch3;
}
namespace ZQ::Slot::Slots {
class ZQWSlot;
}

/// The slot machines of the local server, and the way to them.
namespace machines {

/// Returns the handles of all slot machines.
std::vector<std::string> all();
/// Goes from the lobby to a machine and waits until it can be played. Returns the name of its view; empty if a step
/// failed.
std::string enter(House& house, const std::string& handle);

/// The match-3 round over the machine; null if there is none, or no machine.
ZQ::Slot::Match3::ZQWMatch3* match3(const ZQ::Slot::Slots::ZQWSlot* machine);
/// Makes the round's next move, or lets time pass if it doesn't wait for one.
void play(House& house, const ZQ::Slot::Match3::ZQWMatch3& round);

}  // namespace machines
