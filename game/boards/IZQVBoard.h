#pragma once
#include <vector>

#include "engine/WeakRef.h"
#include "ui/ZQVObject.h"

namespace ZQ::Game::Common::Board {

class ZQMBoard;
class ZQMBoardCell;
class ZQMShashka;

/// A piece on screen. A step calls onStepBegin() and onStepGo(), and onStepEnd() once the piece has reached its cell.
class IZQVShashka {
public:
    virtual ~IZQVShashka() = default;

    virtual ZQMShashka* m_model() const = 0;
    virtual void m_model(ZQMShashka* model) = 0;
    virtual void onStepBegin() = 0;
    virtual void onStepGo() = 0;
    /// Glides to a place below its new parent within `duration` seconds, then calls `onMoveEnd`.
    virtual void performMove(ZQVObject::Listener onMoveEnd, engine::Object& newParent, float x, float y, float duration,
                             float delay) = 0;
    virtual void onStepEnd() = 0;
    virtual void update() = 0;
};

class IZQVBoardCell {
public:
    using Shashkas = std::vector<engine::WeakRef<IZQVShashka>>;
    virtual ~IZQVBoardCell() = default;

    /// The object below which the pieces stand.
    virtual engine::Object& transform() const = 0;
    virtual ZQMBoardCell* m_model() const = 0;
    virtual void m_model(ZQMBoardCell* model) = 0;
    /// The pieces on the cell. The game adds the first ones, and steps keep the list up to date. A captured piece stays
    /// in it.
    virtual Shashkas& m_shashkas() = 0;
    virtual void update() = 0;
    /// Where on the cell a newly arrived piece stands, in the cell's coordinates.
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
    /// Whether the board is shown from the other side.
    virtual void m_rotate(bool rotate) = 0;
    virtual bool m_rotate() const = 0;
};

/// Gives a model another view, or none, and takes the model from the old view.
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
