#include "ui/ZQVPanel.h"

#include "app/ZQApplicationBase.h"
#include "engine/Class.h"

static const auto description = engine::Class<ZQVPanel>("ZQVPanel")
                                    .base<LayeredView>()
                                    .field("m_isOverlay", &ZQVPanel::m_isOverlay)
                                    .field("m_isSelection", &ZQVPanel::m_isSelection)
                                    .field("m_isTitle", &ZQVPanel::m_isTitle)
                                    .field("m_isLobby", &ZQVPanel::m_isLobby)
                                    .field("m_isButton", &ZQVPanel::m_isButton)
                                    .field("m_isSolid", &ZQVPanel::m_isSolid)
                                    .field("m_isCell", &ZQVPanel::m_isCell);

void ZQVPanel::takeTheme() {
    using App = ZQApplicationBase;
    const struct {
        bool kind;
        float alpha, saturation;
    } kinds[] = {{m_isOverlay, App::uiThemePanelOverlayAlpha, App::uiThemePanelOverlaySaturation},
                 {m_isLobby, App::uiThemePanelLobbyAlpha, App::uiThemePanelLobbySaturation},
                 {m_isSelection, App::uiThemePanelSelectionAlpha, App::uiThemePanelSelectionSaturation},
                 {m_isTitle, App::uiThemePanelTitleAlpha, App::uiThemePanelTitleSaturation},
                 {m_isButton, App::uiThemeButtonNormalAlpha, App::uiThemeButtonNormalSaturation},
                 {m_isCell, App::uiThemeCellSimpleAlpha, 1},
                 {m_isSolid, 1, 1},
                 {true, App::uiThemePanelSimpleAlpha, App::uiThemePanelSimpleSaturation}};
    const auto& own = *std::find_if(std::begin(kinds), std::end(kinds), [](const auto& kind) { return kind.kind; });
    m_lightAlpha = App::uiThemePanelHighlightAlpha;
    m_lightSaturation = App::uiThemePanelHighlightSaturation;
    setBack(App::themeColorSprite(), own.alpha, own.saturation);
}
