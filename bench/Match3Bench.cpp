#include <benchmark/benchmark.h>

#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Painter.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "match3/ZQMMatch3Model.h"
#include "match3/ZQVMatch3Cell.h"
#include "ui/ZQVTweenBase.h"

using namespace ZQ::Game::Match3;

namespace {

/// The worst move goes on matching until the limit. The model plays each move four times, to choose which pieces fall
/// in.
void theWorstCascade(benchmark::State& state) {
    ZQMMatch3Model model;
    model.initBaseParam(7, 7, 4, 5);
    const ZQMMatch3Board board(
        7, 7, "1,1,2,1,3,4,3;3,4,3,4,1,2,4;2,4,2,4,2,4,2;4,2,4,2,4,2,4;2,4,2,4,2,4,2;4,2,4,2,4,2,4;2,4,2,4,2,4,2");
    for (auto _ : state) {
        model.initParam(1, 5, 0, board, {1}, {2});
        model.playerSwap({3, 0, 2, 0});
    }
}
BENCHMARK(theWorstCascade)->Unit(benchmark::kMillisecond);

/// All that the processor does for a frame while every piece of the game's board is on its way, without the pixels.
void frameOfAFullBoardInMotion(benchmark::State& state) {
    engine::Screen::open({"benchmark", 1152, 2048, true});
    if (!engine::templates::find("Match3Window")) engine::templates::scan();
    auto* canvas = engine::Object::make("canvas");
    canvas->add<engine::Canvas>();
    auto* field = engine::templates::find("Match3Window")->clone(canvas)->find("Field");
    engine::world().frame(0.016f);
    const float size = field->transform().width() / 7;
    std::vector<ZQVMatch3Cell*> cells;
    for (int i = 0; i < 49; ++i) {
        auto* cell = engine::templates::find("Match3Cell")->clone(field);
        cell->transform().setSize({size, size});
        cells.push_back(cell->get<ZQVMatch3Cell>());
        cells.back()->setContent({i % 4 + 1, i % 3});
        cells.back()->moveTo(size * static_cast<float>(i % 7 - 3), size * static_cast<float>(i / 7 - 3));
    }
    engine::world().frame(0.016f);
    engine::Painter painter;
    painter.paint(1152, 2048);  // loads the textures
    int frames = 0;
    for (auto _ : state) {
        if (frames++ % 25 == 0)
            for (auto* cell : cells)
                cell->moveTo(cell->x(), cell->y() + (frames % 50 == 1 ? size : -size), 0.4f, 0,
                             ZQVTweenMethod::EaseInOut);
        engine::world().frame(0.016f);
        painter.paint(1152, 2048);
    }
    canvas->destroyNow();
}
BENCHMARK(frameOfAFullBoardInMotion)->Unit(benchmark::kMicrosecond);

}  // namespace
