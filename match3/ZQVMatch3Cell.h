#pragma once
#include "match3/ZQMMatch3Board.h"
#include "ui/ZQVObject.h"

namespace engine {
class Animator;
}

namespace ZQ::Match3 {

class ZQVMatch3Field;

/// A piece on screen. Its animator has the states "color N", "select N", "bomb N" and "disappear N", and others for
/// lightnings and chests. A clip in which the piece vanishes ends by calling destroy.
class ZQVMatch3Cell : public ZQVObject {
public:
    void onAwake() override;

    void setContent(ZQMMatch3Cell content);
    void setPosition(std::int32_t x, std::int32_t y) {
        m_posX = x;
        m_posY = y;
    }

    /// normal() shows the piece at rest, select() as chosen. `isCursor` marks the first one of a swap.
    void normal();
    void select(bool isCursor);
    /// Shows the piece falling to its place from a little above. The piece itself already lies there and can be moved.
    void fallIn();
    /// Lets the piece vanish. Ice only melts, and its piece stays.
    void disappear();
    void disappear(float delay);
    void destroy();
    void destroyWithDelay(float delay) { callLater(&ZQVMatch3Cell::destroy, delay); }

    /// swapTo() moves the piece to another place of the board. unswapTo() moves it there and back, for a refused swap.
    void swapTo(std::int32_t x, std::int32_t y);
    void unswapTo(std::int32_t x, std::int32_t y);

    Listener onDestroy;
    ZQMMatch3Cell m_content;
    std::int32_t m_posX = 0, m_posY = 0;
    /// The piece that takes its place once it has vanished.
    ZQMMatch3Cell m_next;

    engine::WeakRef<engine::Object> m_cursor, m_line, m_freezing;
    /// Holds the piece's images.
    engine::WeakRef<ZQVObject> m_body;

private:
    void moveToPlace(std::int32_t x, std::int32_t y);
    void reset();
    void featureShow();

    engine::WeakRef<engine::Animator> m_animator;
    engine::WeakRef<ZQVMatch3Field> m_field;
};

/// A line, an explosion or a lightning's bullet: its animation ends by calling destroy.
class ZQVMatch3Effect : public ZQVObject {
public:
    void destroy();

    Listener onDestroy;
};

}  // namespace ZQ::Match3
