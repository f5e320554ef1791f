#pragma once
#include "engine/Image.h"
#include "services/ZQModule.h"
#include "ui/ZQVObject.h"

/// What a table's views find in their game's module.
class TableModule : public ZQModule {
public:
    /// A picture of the felt with its pattern, "Art", and the light on it, "Lamp".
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
    /// The scene's own background isn't seen any more, and three layers of a whole screen are dear without a graphics
    /// card.
    void coverScene(bool covered);

    engine::WeakRef<engine::Image> felt_;
};
