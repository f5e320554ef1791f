/*
 * Measures the frames of a card table: the longest one while 52 cards are dealt, and an ordinary
 * one after they have landed. Both benchmarks build a Table, which sets up events, a canvas, a
 * game, four hands and a full deck, and then drive it through frame(), where events are updated
 * before the world.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "core/ZQEventManager.h"
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "game/cards/ZQMCardDeck.h"
#include "game/cards/ZQVCardDeck.h"
#include "game/cards/ZQVCardHandLine.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"

using namespace engine;

namespace {

/// A deck of 52 and four hands that lie open.
struct Table {
    Table() {
        if (!templates::find("ZQVCardSpriteStorage")) templates::scan();
        ZQVCardSpriteStorage::m_current = templates::find("ZQVCardSpriteStorage")->get<ZQVCardSpriteStorage>();
        events.create();
        canvas = Object::make("canvas");
        canvas->add<Canvas>();
        Object* object = Object::make("table", canvas);
        auto* game = object->add<ZQVGame>();
        game->m_gameLayer = object;
        // Places stand 200 apart, from y = -400 to 400. The first four get hands; Place4 stays
        // free for the deck, which is given that name below.
        for (int i = 0; i <= 4; ++i) {
            Object* place = Object::make(fmt::format("Place{}", i), object);
            place->transform().setSize({800, 182});
            place->transform().setPosition({0, 200 * i - 400, 0});
            Object::make("card", place)->transform().setSize({130, 182});
            if (i < 4) ZQVCardHandLine::hand(hands[i], *game, *place, nullptr, true);
        }
        ZQVCardDeck::deck(deck, *game, "Place4");
        deck->fillFromArray(deck->m_deck);
        frame();
    }
    ~Table() {
        canvas->destroyNow();
        // Runs while the event manager still exists, since members are destroyed only after this
        // body.
        frame();
    }
    void deal() {
        // The hands take turns, so each gets 13 cards. back() is read anew for every card and
        // relies on move() taking the last one out of the deck.
        for (std::size_t card = 0; card < 52; ++card) deck->m_cards.back()->move(hands[card % 4]);
    }
    void frame() {
        events.update();
        world().frame(0.016f);
    }

    ZQ::Common::Events::ZQEventManager events;
    Object* canvas;
    const std::shared_ptr<ZQMCardDeck> deck = ZQMCardDeck::deck(52);
    const std::shared_ptr<ZQMCardHand> hands[4] = {ZQMCardHand::hand(), ZQMCardHand::hand(), ZQMCardHand::hand(),
                                                   ZQMCardHand::hand()};
};

/// All cards are dealt within one frame and fly for 0.7 s. The time is that of the longest of these frames, which is
/// what a player may feel.
void longestFrameOfDealing52Cards(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    for (auto _ : state) {
        Table table;
        std::chrono::duration<double> longest{};
        // 45 frames of 0.016 s make 0.72 s, just enough to cover the whole flight. The deal itself
        // counts towards the first frame.
        for (int i = 0; i < 45; ++i) {
            const auto before = Clock::now();
            if (i == 0) table.deal();
            table.frame();
            longest = std::max<std::chrono::duration<double>>(longest, Clock::now() - before);
        }
        // Only this time is reported, so building the table and the shorter frames don't count.
        state.SetIterationTime(longest.count());
    }
}
BENCHMARK(longestFrameOfDealing52Cards)->UseManualTime()->Iterations(50)->Unit(benchmark::kMillisecond);

void frameOfACardTableAtRest(benchmark::State& state) {
    Table table;
    table.deal();
    // 1.6 s of frames let every card land before the timing starts.
    for (int i = 0; i < 100; ++i) table.frame();
    for (auto _ : state) table.frame();
}
BENCHMARK(frameOfACardTableAtRest)->Unit(benchmark::kMicrosecond);

}  // namespace
