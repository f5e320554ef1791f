#pragma once
#include "game/boards/ZQMShashka.h"
#include "game/boards/ZQVBoardPart.h"

namespace ZQ::Game::Common::Board {

/// A piece on screen.
class ZQVShashka : public ZQVBoardPart<IZQVShashka, ZQMShashka> {
public:
    /// Creates a piece on the table's board. Null if the table has none.
    static ZQVShashka* shashka(const engine::Template<ZQVShashka>& prefab, ZQVGame& game);

    void onStart() override;
    void onStepBegin() override {}
    void onStepGo() override {}
    void performMove(Listener onMoveEnd, engine::Object& newParent, float x, float y, float duration,
                     float delay) override;
    void onStepEnd() override {}
    void update() override;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQVShashka;
