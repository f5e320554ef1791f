/*
 * Lays the felt over a table and paints it in the current theme, again after each theme change.
 * The felt is a clone of the module's template, and the scene's background is switched off while
 * it is there and on again when the carpet retires.
 */
#include "games/common/ZQVCarpet.h"

#include "engine/Class.h"
#include "screens/ZQVBackground.h"
#include "ui/Theme.h"
#include "ui/ZQVLayout.h"

static const auto module = engine::Class<TableModule>("TableModule")
                               .base<ZQModule>()
                               .field("m_carpetMaterial", &TableModule::m_carpetMaterial);
static const auto carpet =
    engine::Class<ZQVCarpet>("ZQVCarpet").base<ZQVObject>().field("m_module", &ZQVCarpet::m_module);

void ZQVCarpet::onStart() {
    const engine::Object* material = m_module ? m_module->m_carpetMaterial.object() : nullptr;
    // Without a template the scene's background must stay visible, and no theme events are wanted,
    // since paintCarpet() needs the felt.
    if (!material) return;
    felt_ = material->clone(&object())->get<engine::Image>();
    paintCarpet();
    coverScene(true);
    eventSign(Theme::eventThemeChange, &ZQVCarpet::onTheme);
}

void ZQVCarpet::onRetire() {
    coverScene(false);
    ZQVObject::onRetire();
}

void ZQVCarpet::coverScene(bool covered) {
    const auto* layout = object().findAbove<ZQVLayout>();
    if (auto* background = layout ? layout->object().find<ZQVBackground>() : nullptr)
        background->object().setActive(!covered);
}

void ZQVCarpet::paintCarpet() {
    const auto paint = [this](const char* part, const engine::SpritePtr& sprite) {
        // The pattern and the light are optional; a felt without such a child is painted without
        // it.
        if (auto* image = find<engine::Image>(part)) image->setSprite(sprite);
    };
    felt_->setSprite(Theme::themeColorSprite());
    paint("Art", Theme::themeArtSprite());
    paint("Lamp", Theme::themeBackSprite());
}
