/*
 * Takes a test from the lobby to a slot machine and plays the match-3 rounds that may open over
 * it. Movement goes through written steps and simulated frames, as a player's would. `enter` has
 * to come first; `match3` then looks for a round below the machine, and `play` makes one move in
 * it per call.
 */
#include "tests/support/Machines.h"

#include <gtest/gtest.h>

#include "app/ZQApplication.h"
#include "engine/Object.h"
#include "engine/Steps.h"
#include "localserver/Hosted.h"
#include "screens/ZQVNavigator.h"
#include "slots/ZQWSlot.h"
#include "slots/match3/ZQWMatch3.h"
#include "tests/support/Finger.h"
#include "tests/support/House.h"
#include "ui/ZQVSceneBase.h"

std::vector<std::string> machines::all() {
    std::vector<std::string> handles;
    for (const auto& [handle, rules] : localserver::Hosted::games())
        if (handle.starts_with("slots_") && handle != "slots_d3avozivo")  // that one is the match-3 game
            handles.push_back(handle);
    return handles;
}

std::string machines::enter(House& house, const std::string& handle) {
    // Steps return the text of a failure, so anything but "" ends the attempt with an empty name.
    // Waiting for the tile doesn't prove that a finger can reach it, which is checked next.
    if (house.steps("wait ZQSLobby 20\ntap slots\nwait ZQSCategory\ngone ZQSLobby\nwait " + handle) != "") return {};
    // The last tiles lie below the edge of the screen.
    if (!house.until([&] { return !finger::reached(engine::Steps::find(handle)).empty(); }, 2))
        house.steps("drag slots_gusar 0 900");
    if (house.steps("tap " + handle + "\nwait btnSpin 20\ngone ZQSCategory\nready btnSpin") != "") return {};
    // The category has gone by now, so the last scene in the stack is the machine's.
    const auto* machine = ZQApplication::app()->navigator()->LastSceneInStack()->object().find<ZQWSlot>();
    return machine ? machine->object().name() : "";
}

ZQ::Slot::Match3::ZQWMatch3* machines::match3(const ZQWSlot* machine) {
    auto* round = machine ? machine->object().find<ZQ::Slot::Match3::ZQWMatch3>() : nullptr;
    // A round that exists but is hidden, by itself or through a parent, counts as none.
    return round && round->object().activeInTree() ? round : nullptr;
}

void machines::play(House& house, const ZQ::Slot::Match3::ZQWMatch3& round) {
    const auto swap = round.model()->state().isWait() ? round.model()->possibleMoves(true) : std::nullopt;
    // Time passes when the round is busy or has no move, so a caller that loops gets on.
    if (!swap) return house.run(0.5);
    const auto [fx, fy, sx, sy] = *swap;
    // A cell is 90 units wide, and rows count against the drag's vertical axis. From 2,3 to 3,3
    // the drag is "90 0", and from 2,3 to 2,4 it is "0 -90".
    EXPECT_EQ(house.steps(fmt::format("drag Cell_{}_{} {} {}", fx, fy, (sx - fx) * 90, (fy - sy) * 90)), "");
}
