/*
 * Works on a control's state backgrounds as a group, and connects controls to the theme event. A
 * null state or layer is skipped or read as empty, so callers needn't check what a template
 * contains.
 */
#include "ui/Themed.h"

#include "core/ZQEventManager.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/Theme.h"

void prepareStates(const StateBackgrounds& states, const engine::Color* textColor, bool tinted, float alpha) {
    for (const auto& [view, grey] : states) {
        if (!view) continue;
        textColor ? view->awakeState(*textColor) : view->awakeState();
        if (tinted) view->setBack(Theme::themeColorSprite(), alpha, grey);
    }
}

void showState(const StateBackgrounds& states, ZQVImageBackground* shown) {
    // The shown background is left out of the loop, so it isn't hidden and shown again. With null,
    // all are hidden.
    for (const auto& state : states)
        if (state.view && state.view != shown) state.view->hide();
    if (shown) shown->show();
}

std::string textOf(const ZQVImageBackground* state) {
    return state && state->m_text ? state->m_text->text() : std::string();
}

void setTextOf(const ZQVImageBackground* state, const std::string& text) {
    if (state && state->m_text) state->m_text->setText(text);
}

engine::SpritePtr iconOf(const ZQVImageBackground* state) {
    return state && state->m_icon ? state->m_icon->overrideSprite() : nullptr;
}

void showIcon(engine::Image& image, engine::SpritePtr icon) {
    image.setOverrideSprite(std::move(icon));
    // Only activates: without any sprite to show, the object stays as it was.
    if (image.shownSprite()) image.object().setActive(true);
}

void setIconOf(const ZQVImageBackground* state, engine::SpritePtr icon) {
    if (state && state->m_icon) showIcon(*state->m_icon, std::move(icon));
}

void followTheme(engine::Tracked& control, ZQAction onTheme) {
    // Signed under the control's address, which leaveTheme() passes again to end it.
    if (auto* manager = ZQEventManager::manager()) manager->eventSign(&control, Theme::eventThemeChange, onTheme);
}

void leaveTheme(engine::Tracked& control) {
    if (auto* manager = ZQEventManager::manager()) manager->eventUnsignAll(&control);
}
