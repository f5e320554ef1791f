/*
 * Measures the world's frame for a screen of 2,000 objects, once with nothing changing and once
 * with a new layout each time, and the cloning of a tree of 100 objects. The screens are clones of
 * a template that table() writes as XML and reads.
 */
#include <benchmark/benchmark.h>

#include "engine/Layout.h"
#include "engine/Template.h"
#include "engine/World.h"

using namespace engine;

namespace {

/// A column of rows of pictures and texts, `rows` × 40 objects in all.
Object* table(int rows) {
    std::string xml = R"(<object name="Table" anchor="bottomLeft" place="0 0 1152 2048"><ColumnLayout spacing="2"/>)";
    for (int row = 0; row < rows; ++row) {
        xml += R"(<object name="row"><RowLayout spacing="1" expandWidth="true"/>)";
        // Starts at 1 because the row counts too: 39 cells and their row make 40 objects.
        for (int cell = 1; cell < 40; ++cell)
            xml += R"(<object name="cell"><LayoutElement preferred="20 30"/></object>)";
        xml += "</object>";
    }
    return templates::read(xml + "</object>", "Table");
}

void frameOfAnIdleScreen(benchmark::State& state) {
    Object* screen = table(50)->clone();
    // Lets the first layout settle before the timing starts.
    for (int i = 0; i < 3; ++i) world().frame(0.016f);
    for (auto _ : state) world().frame(0.016f);
    screen->destroyNow();
}
BENCHMARK(frameOfAnIdleScreen)->Unit(benchmark::kMicrosecond);

void frameThatLaysOutAScreenAnew(benchmark::State& state) {
    Object* screen = table(50)->clone();
    for (int i = 0; i < 3; ++i) world().frame(0.016f);
    float width = 1152;
    for (auto _ : state) {
        // The width swaps between 1152 and 1048, so no frame finds the layout of the one before
        // still valid.
        screen->transform().setWidth(width = 2200 - width);
        world().frame(0.016f);
    }
    screen->destroyNow();
}
BENCHMARK(frameThatLaysOutAScreenAnew)->Unit(benchmark::kMicrosecond);

void cloneOfAHundredObjects(benchmark::State& state) {
    const Object* source = table(3)->children()[0];  // 40 objects each
    Object* hundred = Object::make("hundred", &world().templates());
    // Two rows of 40 and the parent make 81 objects; 19 single cells then raise the children from
    // 2 to 21 and the total to 100.
    for (int i = 0; i < 2; ++i) source->clone(hundred);
    while (hundred->children().size() < 21) source->children()[0]->clone(hundred);
    // Each pass counts as 50 iterations, so the result is the time of one clone, and the timer is
    // paused only once per 50.
    while (state.KeepRunningBatch(50)) {
        Object* copies[50];
        for (Object*& copy : copies) copy = hundred->clone();
        state.PauseTiming();
        for (Object* copy : copies) copy->destroy();
        world().frame(0.016f);
        state.ResumeTiming();
    }
}
BENCHMARK(cloneOfAHundredObjects)->Unit(benchmark::kMicrosecond);

}  // namespace
