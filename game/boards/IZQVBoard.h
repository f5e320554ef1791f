#pragma once
#include <vector>

#include "engine/WeakRef.h"
#include "ui/ZQVObject.h"

namespace ZQ::Game::Common::Board {

class ZQMBoard;
class ZQMBoardCell;
class ZQMShashka;

/// A piece on screen. A step tells it to begin, to go, and, when it has reached its cell, that it is there.
class IZQVShashka {
public:
    virtual ~IZQVShashka() = default;

    virtual ZQMShashka* m_model() const = 0;
    virtual void m_model(ZQMShashka* model) = 0;
    virtual void onStepBegin() = 0;
    virtual void onStepGo() = 0;
    /// Glides to a place below its new parent, in seconds, and tells when it is there.
    virtual void performMove(ZQVObject::Listener onMoveEnd, engine::Object& newParent, float x, float y, float duration,
                             float delay) = 0;
    virtual void onStepEnd() = 0;
    virtual void update() = 0;
};

class IZQVBoardCell {
public:
    using Shashkas = std::vector<engine::WeakRef<IZQVShashka>>;
    virtual ~IZQVBoardCell() = default;

    /// What pieces stand below.
    virtual engine::Object& transform() const = 0;
    virtual ZQMBoardCell* m_model() const = 0;
    virtual void m_model(ZQMBoardCell* model) = 0;
    /// The pieces on it. The game puts the first ones there, steps keep the list; a captured piece stays in it.
    virtual Shashkas& m_shashkas() = 0;
    virtual void update() = 0;
    /// Where the piece that was last put there stands, in the cell's own coordinates.
    virtual engine::Vec3 shashkaRect() = 0;
    virtual float x() const = 0;
    virtual float y() const = 0;
};

class IZQVBoard {
public:
    virtual ~IZQVBoard() = default;

    virtual ZQMBoard* m_model() const = 0;
    virtual void m_model(ZQMBoard* model) = 0;
    virtual void update() = 0;
    /// Shown from the other side.
    virtual void m_rotate(bool rotate) = 0;
    virtual bool m_rotate() const = 0;
};

/// Gives a model another view, or none; the one before lets go of it.
template <class View, class Model>
void changeView(engine::WeakRef<View>& slot, View* view, const Model* model) {
    const engine::WeakRef<View> before = std::exchange(slot, view);
    if (!before || before->m_model() != model) return;
    before->m_model(nullptr);
    if (before) before->update();
}

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::IZQVBoard;
using ZQ::Game::Common::Board::IZQVBoardCell;
using ZQ::Game::Common::Board::IZQVShashka;
