/*
 * Picks how opaque and how saturated a panel shows the theme's colour, by taking the first row of
 * a table whose flag is set, and hands the result to setBack().
 */
#include "ui/ZQVPanel.h"

#include "engine/Class.h"
#include "ui/Theme.h"

static const auto declaration = engine::Class<ZQVPanel>("ZQVPanel")
                                    .base<LayeredView>()
                                    .field("m_isOverlay", &ZQVPanel::m_isOverlay)
                                    .field("m_isSelection", &ZQVPanel::m_isSelection)
                                    .field("m_isTitle", &ZQVPanel::m_isTitle)
                                    .field("m_isLobby", &ZQVPanel::m_isLobby)
                                    .field("m_isButton", &ZQVPanel::m_isButton)
                                    .field("m_isSolid", &ZQVPanel::m_isSolid)
                                    .field("m_isCell", &ZQVPanel::m_isCell);

void ZQVPanel::takeTheme() {
    // The order of the rows decides between several flags: with m_isLobby and m_isTitle both set,
    // the lobby's values are used. The table is built on each call, so a changed flag counts from
    // the next call on.
    const struct {
        bool kind;
        float alpha, saturation;
    } kinds[] = {{m_isOverlay, Theme::uiThemePanelOverlayAlpha, Theme::uiThemePanelOverlaySaturation},
                 {m_isLobby, Theme::uiThemePanelLobbyAlpha, Theme::uiThemePanelLobbySaturation},
                 {m_isSelection, Theme::uiThemePanelSelectionAlpha, Theme::uiThemePanelSelectionSaturation},
                 {m_isTitle, Theme::uiThemePanelTitleAlpha, Theme::uiThemePanelTitleSaturation},
                 {m_isButton, Theme::uiThemeButtonNormalAlpha, Theme::uiThemeButtonNormalSaturation},
                 {m_isCell, Theme::uiThemeCellSimpleAlpha, 1},
                 {m_isSolid, 1, 1},
                 {true, Theme::uiThemePanelSimpleAlpha, Theme::uiThemePanelSimpleSaturation}};
    // The last row is true for every panel, so the search always finds one and the result needs no
    // check against the end.
    const auto& own = *std::find_if(std::begin(kinds), std::end(kinds), [](const auto& kind) { return kind.kind; });
    // The highlight is the same for all kinds.
    m_lightAlpha = Theme::uiThemePanelHighlightAlpha;
    m_lightSaturation = Theme::uiThemePanelHighlightSaturation;
    setBack(Theme::themeColorSprite(), own.alpha, own.saturation);
}
