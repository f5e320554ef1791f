#pragma once
#include "engine/Template.h"
#include "game/boards/ZQMBone.h"
#include "game/table/PieceView.h"

namespace engine {
class Image;
}

namespace ZQ::Game::Common::Bone {

/// A bone on the table: its back, or the two halves of its face. At 0 degrees the first half is the upper one.
class ZQVBone : public PieceView, public IZQVBone {
public:
    using Prefab = engine::Template<ZQVBone>;

    /// Creates a bone at the table, face down. Null without a template.
    static ZQVBone* bone(const Prefab& prefab, ZQVGame& game);
    static ZQVBone* bone(const Prefab& prefab, ZQVGame& game, const ZQMBonePtr& model);

    void onStart() override;
    bool disclosed() const override { return m_disclosed; }
    void disclosed(bool back) override;
    bool templated() const override { return m_templated; }
    void templated(bool place) override;
    const ZQMBonePtr& m_model() const override { return model_; }
    void m_model(const ZQMBonePtr& model) override { model_ = model; }
    // Show and hide frames around the bone, one at a time.
    void highlightedBlue(bool on) { frame(m_highlightedBlue, on, ShineBlue); }
    void highlightedRed(bool on) { frame(m_highlightedRed, on, ShineRed); }
    void highlightedGreen(bool on) { frame(m_highlightedGreen, on, ShineGreen); }
    void shadowed(bool on);
    /// Shows the model's face. At 0, and without a model, shows the back.
    void setBone(std::int32_t index);
    // Show only a frame, for a free place.
    void setYellow() { onlyFrame(PlaceYellow); }
    void setWhite() { onlyFrame(PlaceWhite); }

    engine::Image* lockImage() const { return Lock; }
    void move(IZQVBoneCollection* from, IZQVBoneCollection* to, std::int32_t position, float delay) override;
    void clear() override { PieceView::clear(); }
    void destroy() override { PieceView::destroy(); }

    std::shared_ptr<ZQMActiveObject> piece() const override;
    std::shared_ptr<ZQMGameObject> pile() const override;
    void unlink() override;

    engine::WeakRef<engine::Image> ShineBlue, ShineRed, ShineGreen, Shade, PlaceYellow, PlaceWhite, BoneUp, BoneDown,
        Art, ArtColor, Disable, Lock;
    engine::WeakRef<engine::Object> MainView;
    /// Free for use by the game.
    bool inverted = false;

    bool m_highlightedBlue = false, m_highlightedRed = false, m_highlightedGreen = false;
    bool m_shadowed = false, m_templated = false, m_disclosed = false;

private:
    void frame(bool& state, bool on, engine::Image* shown);
    void onlyFrame(engine::Image* place);

    ZQMBonePtr model_;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBone;
