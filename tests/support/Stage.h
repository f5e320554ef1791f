#pragma once
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Template.h"
#include "tests/support/House.h"

/// A screen of 1000 × 1000 pixels, which are also the templates' units, and a finger.
struct Stage : testing::Test {
    Stage() {
        engine::deviceInfo().width = engine::deviceInfo().height = 1000;
        canvas = engine::Object::make("canvas");
        canvas->add<engine::Canvas>();
    }

    /// Makes a view that fills the screen from a template's text. It has been in view for long enough that presses on
    /// it count.
    engine::Object* put(const std::string& inside) {
        const std::string xml = "<object name=\"View\" fill=\"0 0 0 0\">" + inside + "</object>";
        engine::Object* view = engine::templates::read(xml, "View")->clone(canvas);
        EXPECT_THAT(engine::templates::problems(), testing::IsEmpty());
        house.run(0.5);
        return view;
    }
    static engine::Vec2 middle(const engine::Object* object) { return object->transform().bounds().center(); }
    void tap(engine::Vec2 at) {
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.frame();
    }
    /// Drags by `by` in so many frames. With few of them it flings a list.
    void swipe(engine::Vec2 from, engine::Vec2 by, int frames) {
        engine::input().press(0, from);
        for (int i = 1; i <= frames; ++i) {
            engine::input().move(0, from + by * (static_cast<float>(i) / static_cast<float>(frames)));
            house.frame();
        }
        engine::input().release(0, from + by);
        house.frame();
    }

    House house;
    engine::Object* canvas;
};
