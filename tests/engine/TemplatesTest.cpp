#include "engine/Template.h"

#include "engine/Action.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "tests/support/House.h"

namespace {

/// Actions of controls that nothing above them lists: a press there would do nothing.
void collectDead(const engine::Object& object, std::string& dead) {
    for (const engine::Component* component : object.components())
        component->classInfo().eachField([&](const engine::FieldInfo& field) {
            const engine::Action* action = field.action(*component);
            if (action && !action->empty() && !action->receiver(object))
                dead += fmt::format("{}: {}=\"{}\"\n", object.name(), field.name, action->operation);
        });
    for (const engine::Object* child : object.children()) collectDead(*child, dead);
}

/// Texts whose style is not listed: they would look plain.
void collectPlain(const engine::Object& object, std::string& plain) {
    for (const engine::Text* text : object.findAll<engine::Text>())
        if (!engine::textStyle(text->style())) plain += text->object().name() + ": " + text->style() + "\n";
}

TEST(Templates, AllOfTheClientsCanBeReadAndTheirControlsCallSomething) {
    House house;
    int count = 0;
    for (const char* kind : {"scenes", "modals", "parts"})
        for (const std::string& name : engine::templates::names(kind)) {
            const engine::Object* object = engine::templates::find(name);
            ASSERT_TRUE(object) << name;
            ++count;
            // A part may rely on whom it will stand below.
            std::string dead;
            if (kind != std::string_view("parts")) collectDead(*object, dead);
            EXPECT_EQ(dead, "") << "in " << name;
            std::string plain;
            collectPlain(*object, plain);
            EXPECT_EQ(plain, "") << "in " << name;
        }
    EXPECT_GT(count, 0);
    EXPECT_THAT(engine::templates::problems(), testing::IsEmpty());
}

}  // namespace
