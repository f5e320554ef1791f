#pragma once
#include "engine/Image.h"
#include "services/ZQModule.h"
#include "ui/ZQVObject.h"

/// The module of a game with chips, where its table's views find their templates.
class TableModule : public ZQModule {
public:
    /// The image of the felt, with the children "Art" for its pattern and "Lamp" for the light on it.
    engine::Template<engine::Image> m_carpetMaterial;
};

/// The felt of a table, in the colour and with the pattern that the player has chosen.
class ZQVCarpet : public ZQVObject {
public:
    void onStart() override;
    void onRetire() override;
    void paintCarpet();

    engine::Template<TableModule> m_module;

private:
    void onTheme(ZQEvent& e) { paintCarpet(); }
    /// Hides the scene's own background, which can't be seen any more: three layers of a whole screen are slow to draw
    /// without a graphics card.
    void coverScene(bool covered);

    engine::WeakRef<engine::Image> felt_;
};
