#include <benchmark/benchmark.h>

#include "core/ZQEventManager.h"
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Painter.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "games/roulette/Wheel.h"
#include "games/roulette/ZQVRoulette.h"

using namespace engine;

namespace {

/// All that the processor does for a frame while the wheel turns above the felt, without the pixels; and the same
/// without what a drawn frame adds. The wheel makes five steps of its track in each, as at a table.
void frameOfTurningWheel(benchmark::State& state) {
    Screen::open({"benchmark", 1152, 2048, true});
    if (!templates::find("RouletteWheel")) templates::scan();
    ZQ::Common::Events::ZQEventManager events;
    events.create();
    Object* canvas = Object::make("canvas");
    canvas->add<Canvas>();
    Object* table = Object::make("table", canvas);
    table->add<ZQ::Game::Roulette::ZQVRoulette>();
    templates::find("RouletteFelt")->clone(table)->transform().setSize({990, 1100});
    auto* wheel = templates::find("RouletteWheel")->clone(table)->get<ZQ::Game::Roulette::Content::Wheel>();
    world().setTimeScale(3);
    const auto frame = [] { world().frame(1 / 30.f); };
    frame();
    Painter painter;
    painter.paint(1152, 2048);  // loads the textures
    for (auto _ : state) {
        if (wheel->rests()) wheel->betStop(17);
        frame();
        if (state.range(0)) painter.paint(1152, 2048);
    }
    world().setTimeScale(1);
    canvas->destroyNow();
    frame();  // destroys the last objects before the event manager
}
BENCHMARK(frameOfTurningWheel)->ArgName("drawn")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
