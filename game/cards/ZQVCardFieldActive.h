/*
 * Adds touch handling to the field of cards by wrapping it in TouchPile, with one class for
 * flicking and dragging and another for taps. Both share play() for the set-up and the
 * placeCards() override.
 */
#pragma once
#include "game/cards/ZQVCardField.h"
#include "game/table/PieceTouch.h"

namespace ZQ::Game::Common::Card {

/// A field whose cards the player flicks, or drags to another place of it.
class ZQVCardFieldActive : public TouchPile<ZQVCardField> {
public:
    static ZQVCardFieldActive* fieldA(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game,
                                      const std::string& name, std::int32_t resizeType = 0, const Props& props = {});

protected:
    // Reached from show(), so the touch state is dropped when the layout really starts, after the
    // delay, and not already when displayCards() is called.
    void placeCards(const Pieces& pieces) override {
        touch().forget();
        ZQVCardField::placeCards(pieces);
    }
    // Takes ownership of `touch`. Properties must have been applied before.
    void play(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
              std::int32_t resizeType, std::unique_ptr<PieceTouch> touch);
};

/// A field that is played by taps.
class ZQVCardFieldActiveClick : public ZQVCardFieldActive {
public:
    static ZQVCardFieldActiveClick* fieldA(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game,
                                           const std::string& name, std::int32_t resizeType = 0,
                                           const Props& props = {});
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardFieldActive;
using ZQ::Game::Common::Card::ZQVCardFieldActiveClick;
