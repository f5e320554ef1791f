#include <benchmark/benchmark.h>

#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/ScrollView.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "ui/ZQVSinglePicker.h"

using namespace engine;

namespace {

/// A list of so many rows on a canvas of its own. Each row is created when it is first seen.
struct List {
    explicit List(int rows) {
        if (!templates::find("Holder")) templates::scan();
        canvas = Object::make("canvas");
        canvas->add<Canvas>();
        scroll = templates::find("ScrollView")->clone(canvas)->get<ScrollView>();
        auto* holder = templates::find("Holder")->get<ZQVScrollCellHolder>();
        auto* row = templates::find("PickerRow")->get<ZQVObject>();
        for (int i = 0; i < rows; ++i)
            ZQVScrollCellHolder::add(*holder, row, *scroll->content,
                                     std::make_shared<PickerItem>("", std::to_string(i)));
        for (int i = 0; i < 3; ++i) world().frame(0.016f);
    }
    ~List() { canvas->destroyNow(); }
    Object* canvas;
    ScrollView* scroll;
};

void frameOfAListAtRest(benchmark::State& state) {
    const List list(static_cast<int>(state.range(0)));
    for (auto _ : state) world().frame(0.016f);
}
BENCHMARK(frameOfAListAtRest)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

/// Scrolls by a quarter of a row per frame, so every fourth frame creates a row.
void frameOfAListThatScrolls(benchmark::State& state) {
    const List list(static_cast<int>(state.range(0)));
    Transform& content = list.scroll->content->transform();
    for (auto _ : state) {
        const float y = content.anchoredPosition().y + 34;
        content.setAnchoredPosition({0, y < content.height() - 3000 ? y : 0});
        world().frame(0.016f);
    }
}
BENCHMARK(frameOfAListThatScrolls)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

void fillingAList(benchmark::State& state) {
    for (auto _ : state) List list(static_cast<int>(state.range(0)));
}
BENCHMARK(fillingAList)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
