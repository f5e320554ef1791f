/*
 * Holds the current theme as static state that the whole program shares, with the names it may
 * take and the strengths at which parts of the interface show it. Setters replace an unknown name
 * by the default; the sprite getters look the current name up on each call. A view that keeps a
 * sprite must therefore fetch it again after the theme event. Restoring for a player also makes
 * that player's theme the one that restore() finds later.
 */
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {
// A forward declaration is enough here, because the sprites are only passed on through shared
// pointers.
class Sprite;
}

/// The theme that everything is painted in: names of sprites in the collection "theme". An unknown name becomes the
/// default.
class Theme {
public:
    // Sets the colour first and then the art, each with its own event. During the first event the
    // new colour stands beside the old art.
    static void setTheme(const std::string& color, const std::string& art);
    static void setThemeColor(const std::string& color);
    static void setThemeArt(const std::string& art);
    // Changes only the name in memory and sends no event, so views keep the old gradient until
    // they ask for the sprite again.
    static void setThemeGradient(const std::string& gradient);
    // Also changes the current theme and the shared entry, just as setThemeColor() does.
    static void setThemeColorForUser(const std::string& color, std::int32_t userId);
    static void setThemeArtForUser(const std::string& art, std::int32_t userId);
    static void setThemeGradientForUser(const std::string& gradient, std::int32_t userId);
    /// Restores the theme of the last player on this device, or what was chosen since, else the default.
    static void restore();
    /// Restores what this player chose on this device, else the default. Another player's choice doesn't count.
    static void restoreForUser(std::int32_t userId);
    // May be empty before the first set or restore, while themeColorSprite() already uses the
    // default then.
    static const std::string& themeColor() { return g_baseColor; }
    static const std::string& themeArt() { return g_baseArt; }
    static std::shared_ptr<const engine::Sprite> themeColorSprite();
    static std::shared_ptr<const engine::Sprite> themeArtSprite();
    static std::shared_ptr<const engine::Sprite> themeBackSprite();

    // Assigning these directly skips the check against the lists, the event and the saving; use
    // the setters.
    static inline std::string g_baseColor, g_baseArt, g_baseGradient;
    // A saved name that is taken out of its list falls back to the default when it is next
    // restored.
    static std::vector<std::string> g_baseColors, g_baseArts, g_baseGradients;
    // Each default must also stand in its list and name an existing sprite, since it is used
    // without a further check.
    static constexpr const char* uiThemeColorDefault = "ui_theme_color_default";
    static constexpr const char* uiThemeArtDefault = "ui_theme_art_3";
    static constexpr const char* uiThemeGradientDefault = "ui_theme_gradient_3";
    // Sent after the new name is stored. Listeners read the theme from this class, as
    // Themed::onTheme() does, and need nothing from the event itself.
    static constexpr const char* eventThemeChange = "/event/application/theme_change";

    // How strongly each element of the interface takes the theme's sprite: opacity and grey level.
    static constexpr float uiThemeDefaultAlpha = 1.0f, uiThemeDefaultSaturation = 0.7f;
    static constexpr float uiThemePanelSimpleAlpha = 0.15f, uiThemePanelSimpleSaturation = 0.95f;
    static constexpr float uiThemePanelTitleAlpha = 0.45f, uiThemePanelTitleSaturation = 0.95f;
    static constexpr float uiThemePanelOverlayAlpha = 0.15f, uiThemePanelOverlaySaturation = 0.95f;
    static constexpr float uiThemePanelLobbyAlpha = 0.65f, uiThemePanelLobbySaturation = 0.8f;
    static constexpr float uiThemePanelHighlightAlpha = 0.25f, uiThemePanelHighlightSaturation = 0.95f;
    static constexpr float uiThemePanelSelectionAlpha = 0.55f, uiThemePanelSelectionSaturation = 0.85f;
    // Cells have opacities only, so code that paints them has to bring its own grey level.
    static constexpr float uiThemeCellSimpleAlpha = 0.3f, uiThemeCellOverlayAlpha = 0.15f;
    static constexpr float uiThemeCellOHighlightAlpha = 0.4f, uiThemeCellOSelectionAlpha = 0.55f;
    static constexpr float uiThemeLogoAlpha = 1.0f, uiThemeLogoSaturation = 0.6f;
    static constexpr float uiThemeLogoNavbarAlpha = 1.0f, uiThemeLogoNavbarSaturation = 0.8f;
    static constexpr float uiThemeBackgroundAlpha = 1.0f, uiThemeBackgroundSaturation = 0.75f;
    static constexpr float uiThemeBackgroundArtAlpha = 0.85f, uiThemeBackgroundArtSaturation = 0.95f;
    static constexpr float uiThemeBackgroundGradientAlpha = 0.75f, uiThemeBackgroundGradientSaturation = 0.95f;
    static constexpr float uiThemeStatusbarAlpha = 1.0f, uiThemeStatusbarSaturation = 0.55f;
    static constexpr float uiThemeNavbarAlpha = 1.0f, uiThemeNavbarSaturation = 0.55f;
    static constexpr float uiThemeToolbarAlpha = 1.0f, uiThemeToolbarSaturation = 0.55f;
    static constexpr float uiThemeModalAlpha = 1.0f, uiThemeModalSaturation = 0.6f;
    static constexpr float uiThemeModalGradientAlpha = 0.25f, uiThemeModalGradientSaturation = 1.0f;
    // ThemedByPointer::states() uses the same four button greys as literals: 0.7 normal, 0.8
    // highlighted, 1 pressed and 0.55 disabled. A change here doesn't reach it.
    static constexpr float uiThemeButtonNormalAlpha = 1.0f, uiThemeButtonNormalSaturation = 0.7f;
    static constexpr float uiThemeButtonActiveAlpha = 1.0f, uiThemeButtonActiveSaturation = 0.8f;
    static constexpr float uiThemeButtonPressedAlpha = 1.0f, uiThemeButtonPressedSaturation = 1.0f;
    static constexpr float uiThemeButtonDisabledAlpha = 1.0f, uiThemeButtonDisabledSaturation = 0.55f;
    static constexpr float uiThemeSelectableHighlightAlpha = 0.15f, uiThemeSelectableHighlightSaturation = 1.0f;
    static constexpr float uiThemeTextNormalAlpha = 1.0f, uiThemeTextNormalSaturation = 0.7f;
    static constexpr float uiThemeTextActiveAlpha = 1.0f, uiThemeTextActiveSaturation = 0.8f;
    // Pressed text gets darker, from 0.7 to 0.35, while a pressed button gets brighter, from 0.7
    // to 1.
    static constexpr float uiThemeTextPressedAlpha = 1.0f, uiThemeTextPressedSaturation = 0.35f;
    static constexpr float uiThemeTextDisabledAlpha = 1.0f, uiThemeTextDisabledSaturation = 0.55f;
    static constexpr float uiThemeToggleAreaAlpha = 1.0f, uiThemeToggleAreaSaturation = 0.7f;
    static constexpr float uiThemeToggleHandleAlpha = 1.0f, uiThemeToggleHandleSaturation = 0.7f;
    static constexpr float uiThemeToggleLightAlpha = 0.6f, uiThemeToggleLightSaturation = 1.0f;
};
