#include "engine/Template.h"

#include "core/ZQLocalizator.h"
#include "engine/Action.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "tests/support/House.h"

namespace {

/// Finds actions whose operation no component above the control lists. A press on such a control does nothing.
void collectDead(const engine::Object& object, std::string& dead) {
    for (const engine::Component* component : object.components())
        component->classInfo().eachField([&](const engine::FieldInfo& field) {
            const engine::Action* action = field.action(*component);
            if (action && !action->empty() && !action->receiver(object))
                dead += fmt::format("{}: {}=\"{}\"\n", object.name(), field.name, action->operation);
        });
    for (const engine::Object* child : object.children()) collectDead(*child, dead);
}

/// Finds texts whose style isn't listed, which would look plain, and those whose key isn't, which would be empty.
void collectUnknown(const engine::Object& object, std::string& unknown) {
    for (const engine::Text* text : object.findAll<engine::Text>()) {
        if (!engine::textStyle(text->style()))
            unknown += fmt::format("{}: there is no style '{}'\n", text->object().name(), text->style());
        if (!text->key.empty() && engine::Text::localize(text->key).empty())
            unknown += fmt::format("{}: there is no text '{}'\n", text->object().name(), text->key);
    }
}

/// Finds fields that name a template which lacks the wanted component.
void collectMisled(const engine::Object& object, std::string& misled) {
    for (const engine::Component* component : object.components())
        component->classInfo().eachField([&](const engine::FieldInfo& field) {
            if (field.misled(*component))
                misled += fmt::format("{}: what {} of {} names has no {}\n", object.name(), field.name,
                                      component->classInfo().name(), engine::readableName(field.kind()));
        });
    for (const engine::Object* child : object.children()) collectMisled(*child, misled);
}

/// Takes the fields that must have a value in at least one template, and records whether this object gives them one.
void collectFilled(const engine::Object& object, std::map<const engine::FieldInfo*, bool>& filled) {
    for (const engine::Component* component : object.components())
        component->classInfo().eachField([&](const engine::FieldInfo& field) {
            if (field.need == engine::Need::inSomeTemplate) filled[&field] |= !field.unbound(*component);
        });
    for (const engine::Object* child : object.children()) collectFilled(*child, filled);
}

TEST(Templates, AllTemplatesLoadAndAllControlsCallAnOperation) {
    House house;
    ZQLocalizator texts;
    texts.create();
    ASSERT_TRUE(texts.init());
    int count = 0;
    std::map<const engine::FieldInfo*, bool> filled;
    for (const char* kind : {"scenes", "modals", "games", "parts"})
        for (const std::string& name : engine::templates::names(kind)) {
            const engine::Object* object = engine::templates::find(name);
            EXPECT_TRUE(object) << name;
            if (!object) continue;
            ++count;
            // A part may rely on the view that it will stand in.
            std::string dead;
            if (kind != std::string_view("parts")) collectDead(*object, dead);
            EXPECT_EQ(dead, "") << "in " << name;
            std::string wrong;
            collectUnknown(*object, wrong);
            collectMisled(*object, wrong);
            EXPECT_EQ(wrong, "") << "in " << name;
            collectFilled(*object, filled);
        }
    EXPECT_GT(count, 0);
    for (const auto& [field, anywhere] : filled)
        EXPECT_TRUE(anywhere) << field->name << " of " << engine::codePlace(field->where) << " is in no template";
    EXPECT_THAT(engine::templates::problems(), testing::IsEmpty());
    EXPECT_THAT(engine::ClassInfo::doubled(), testing::IsEmpty());
}

}  // namespace
