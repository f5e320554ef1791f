#include <benchmark/benchmark.h>

#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Painter.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "slots/ZQVSlotReel.h"
#include "slots/ZQWSlot.h"

using namespace engine;

namespace {

/// All that the processor does for a frame while five reels turn on a machine, without the pixels; and the same without
/// what a drawn frame adds: layout and clipping.
void frameOfTurningReels(benchmark::State& state) {
    Screen::open({"benchmark", 1152, 2048, true});
    if (!templates::find("SlotsGusar")) templates::scan();
    Object* canvas = Object::make("canvas");
    canvas->add<Canvas>();
    Object* machine = templates::find("SlotsGusar")->clone(canvas);
    machine->find<ZQ::Slot::Slots::ZQWSlot>()->setEnabled(false);  // it has no game that it could ask
    const auto reels = machine->findAll<ZQVSlotReel>();
    world().frame(0.016f);
    Painter painter;
    painter.paint(1152, 2048);  // loads the textures
    float down = 0;
    for (auto _ : state) {
        down = down > 200 ? 0 : down + 29;
        for (auto* reel : reels)
            for (std::size_t i = 0; i < reel->m_slots.size(); ++i)
                reel->m_slots[i]->transform().setAnchoredPosition({0, 224.f - 224.f * static_cast<float>(i) - down});
        world().frame(0.016f);
        if (state.range(0)) painter.paint(1152, 2048);
    }
    canvas->destroyNow();
}
BENCHMARK(frameOfTurningReels)->ArgName("drawn")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
