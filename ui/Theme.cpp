/*
 * Keeps the chosen theme in static names, checks each new name against a fixed list and hands out
 * the matching sprites. Colour and art are announced by an event and saved under a shared path,
 * and for a given player also under that player's own path. Restoring reads the names back through
 * the same check. Without an application the setters still change the names in memory, but nothing
 * is sent or saved.
 */
#include "ui/Theme.h"

#include "app/ZQApplication.h"
#include "services/ZQVSpriteStorage.h"

std::vector<std::string> Theme::g_baseColors = {
    "ui_theme_color_default", "ui_theme_color_ocean",  "ui_theme_color_night", "ui_theme_color_violet",
    "ui_theme_color_wine",    "ui_theme_color_walnut", "ui_theme_color_olive", "ui_theme_color_slate"};
std::vector<std::string> Theme::g_baseArts = {"ui_theme_art_1", "ui_theme_art_2", "ui_theme_art_3", "ui_theme_art_4",
                                              "ui_theme_art_5"};
std::vector<std::string> Theme::g_baseGradients = {"ui_theme_gradient_1", "ui_theme_gradient_2", "ui_theme_gradient_3",
                                                   "ui_theme_gradient_4"};

namespace {
// The result refers to an argument, which may be a temporary made from a literal, so callers must
// copy it within the same expression.
const std::string& allowed(const std::vector<std::string>& names, const std::string& name,
                           const std::string& otherwise) {
    return std::find(names.begin(), names.end(), name) != names.end() ? name : otherwise;
}
void announceTheme(const char* path, const std::string& name) {
    auto* app = ZQApplication::app();
    if (!app) return;
    // Callers store the new name before this, so listeners that ask for the sprite already get the
    // new one.
    app->eventSend(Theme::eventThemeChange, app);
    app->writeString(path, name);
}
void keepForUser(std::int32_t id, const char* what, const std::string& name) {
    // For player 7 and "themeColor" the path is "userData/user7/themeColor".
    if (auto* app = ZQApplication::app()) app->writeString(fmt::format("userData/user{}/{}", id, what), name);
}
void restoreFrom(const std::string& folder) {
    auto* app = ZQApplication::app();
    if (!app) return;
    const auto read = [&](const char* what, std::string& name, const auto& names, const char* otherwise) {
        // std::exchange returns the old name, and the comparison then sees the new one: true means
        // the name has changed. A missing entry reads as empty and so becomes the default.
        return std::exchange(name, allowed(names, app->readString(folder + what).value_or(""), otherwise)) != name;
    };
    // Both names are read before the test below. Calling read() inside the || would skip the art
    // whenever the colour had changed.
    const bool color = read("themeColor", Theme::g_baseColor, Theme::g_baseColors, Theme::uiThemeColorDefault);
    const bool art = read("themeArt", Theme::g_baseArt, Theme::g_baseArts, Theme::uiThemeArtDefault);
    if (color || art) app->eventSend(Theme::eventThemeChange, app);
}
std::shared_ptr<const engine::Sprite> themeSprite(const std::string& name, const char* otherwise) {
    // The name is empty until a theme has been set or restored.
    return ZQVSpriteStorage::getSprite("theme", name.empty() ? otherwise : name);
}
}  // namespace

void Theme::setTheme(const std::string& color, const std::string& art) {
    setThemeColor(color);
    setThemeArt(art);
}

void Theme::setThemeColor(const std::string& color) {
    g_baseColor = allowed(g_baseColors, color, uiThemeColorDefault);
    announceTheme("userData/themeColor", g_baseColor);
}

void Theme::setThemeArt(const std::string& art) {
    g_baseArt = allowed(g_baseArts, art, uiThemeArtDefault);
    announceTheme("userData/themeArt", g_baseArt);
}

void Theme::setThemeGradient(const std::string& gradient) {
    // Unlike colour and art, the gradient is neither announced nor saved.
    g_baseGradient = allowed(g_baseGradients, gradient, uiThemeGradientDefault);
}

void Theme::setThemeColorForUser(const std::string& color, std::int32_t userId) {
    setThemeColor(color);
    // Saves the checked name, not the argument, so an unknown colour is stored as the default.
    keepForUser(userId, "themeColor", g_baseColor);
}

void Theme::setThemeArtForUser(const std::string& art, std::int32_t userId) {
    setThemeArt(art);
    keepForUser(userId, "themeArt", g_baseArt);
}

void Theme::setThemeGradientForUser(const std::string& gradient, std::int32_t) {
    setThemeGradient(gradient);
}

void Theme::restore() {
    restoreFrom("userData/");
}

void Theme::restoreForUser(std::int32_t userId) {
    restoreFrom(fmt::format("userData/user{}/", userId));
    auto* app = ZQApplication::app();
    if (!app) return;
    // The next start begins with this player's theme.
    app->writeString("userData/themeColor", g_baseColor);
    // Written directly, since restoreFrom() has already sent the event if anything changed.
    app->writeString("userData/themeArt", g_baseArt);
}

std::shared_ptr<const engine::Sprite> Theme::themeColorSprite() {
    return themeSprite(g_baseColor, uiThemeColorDefault);
}
std::shared_ptr<const engine::Sprite> Theme::themeArtSprite() {
    return themeSprite(g_baseArt, uiThemeArtDefault);
}
std::shared_ptr<const engine::Sprite> Theme::themeBackSprite() {
    return themeSprite(g_baseGradient, uiThemeGradientDefault);
}
