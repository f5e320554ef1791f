#include <benchmark/benchmark.h>

#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Painter.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/World.h"

using namespace engine;

namespace {

/// Buttons in rows of four. Each is a sliced image with an icon, which may be masked, and a text.
Object* buttons(int count, bool masked) {
    Screen::open({"benchmark", 1152, 2048, true});
    Object* canvas = Object::make("canvas");
    canvas->add<Canvas>();
    for (int i = 0; i < count; ++i) {
        Object* button = Object::make("button", canvas);
        button->transform().setAnchors({0, 0}, {0, 0});
        button->transform().setAnchoredPosition(
            {150.f + 280.f * static_cast<float>(i % 4), 100.f + 190.f * static_cast<float>(i / 4 % 10)});
        button->transform().setSizeDelta({260, 180});
        auto* back = button->add<Image>();
        back->setSprite(sprites::find("kit/button"));
        Object* shape = Object::make("shape", button);
        shape->transform().setSizeDelta({120, 120});
        if (masked) shape->add<SoftMask>()->setSprite(sprites::find("kit/disc"));
        Object* icon = Object::make("icon", shape);
        icon->transform().setSizeDelta({120, 120});
        icon->add<Image>()->setSprite(sprites::find("kit/panel"));
        Object::make("text", button)->add<Text>()->setText("Играть");
    }
    world().frame(0.016f);
    return canvas;
}

/// All that the processor does for a drawn frame. A still screen never needs it.
void paintingFiveHundredButtons(benchmark::State& state) {
    Object* screen = buttons(500, true);
    Painter painter;
    for (auto _ : state) painter.paint(1152, 2048);
    state.counters["runs"] = static_cast<double>(painter.runs().size());
    screen->destroyNow();
}
BENCHMARK(paintingFiveHundredButtons)->Unit(benchmark::kMicrosecond);

/// Includes the pixels, which are also the processor's work if there is no graphics card.
void pictureOfFortyButtons(benchmark::State& state) {
    Object* screen = buttons(40, state.range(0) != 0);
    Object* back = Object::make("back", screen);
    back->toBack();
    back->transform().setSizeDelta({4000, 4000});
    auto* felt = back->add<Image>();
    for (auto _ : state) {
        felt->setColor(felt->color() == Color{} ? Color{0, 0, 0, 1} : Color{});  // all pixels change
        benchmark::DoNotOptimize(Screen::picture());
    }
    screen->destroyNow();
}
BENCHMARK(pictureOfFortyButtons)
    ->ArgName("masked")
    ->Arg(0)
    ->Arg(1)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

/// From the file to the graphics card. This happens once for each texture with sprites.
void loadingThePictureOfASprite(benchmark::State& state) {
    Screen::open({"benchmark", 1152, 2048, true});
    for (auto _ : state) {
        sprites::scan();
        sprites::find("kit/panel")->texture->handle();
    }
}
BENCHMARK(loadingThePictureOfASprite)->Unit(benchmark::kMillisecond);

}  // namespace
