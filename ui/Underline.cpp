/*
 * Creates a child image once at the start and fits it to the text in each late update, so the line
 * follows changes of text and colour. Without a text no line is made, and updates return early.
 */
#include "ui/Underline.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"

static const auto declaration =
    engine::Class<Underline>("Underline").field("underlineStart", &Underline::underlineStart);

void Underline::engineStart() {
    text = get<engine::Text>();
    if (!text) return;
    lineGameObject = engine::Object::make("Underline", &object());
    lineGameObject->transform().setAnchors(transform().pivot(), transform().pivot());
    lineImage = lineGameObject->add<engine::Image>();
    lineImage->touchable = false;
}

void Underline::engineLateUpdate() {
    if (!lineGameObject) return;
    const auto places = text->characterPlaces();
    // The index of the last place. Five places give 4, so a start from 0 to 3 draws a line; an
    // empty list gives -1 and hides it.
    underlineEnd = static_cast<int>(places.size()) - 1;
    const bool any = underlineStart >= 0 && underlineStart < underlineEnd;
    lineGameObject->setActive(any);
    if (!any) return;
    const engine::Vec2 from = places[static_cast<std::size_t>(underlineStart)], to = places.back();
    lineImage->setColor(text->color());
    // Centred between both ends: x from 10 to 50 gives centre 30 and width 40.
    lineGameObject->transform().setAnchoredPosition({(from.x + to.x) / 2, from.y});
    lineGameObject->transform().setSize({std::abs(from.x - to.x), text->lineHeight() / 10});
}
