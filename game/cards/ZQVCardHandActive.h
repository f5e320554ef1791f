#pragma once
#include "game/cards/ZQVCardHandLine.h"
#include "game/table/PieceTouch.h"

namespace ZQ::Game::Common::Card {

/// The player's own hand: its cards are flicked, dragged, or slid over.
template <class Lanes>
class TouchHand : public TouchPile<Lanes> {
public:
    /// The places that a card may go to now. The game fills the list in setAvailablePlaces().
    ZQVCardCollection::Views m_availCards;
    PileView::Pieces places() const override { return plain(m_availCards); }
    void clearPlaces() override { m_availCards.clear(); }

protected:
    void placeCards(const std::vector<ZQVCard*>& cards) override {
        this->touch().forget();
        Lanes::placeCards(cards);
    }
    void play(const ZQVCardHand::Model& model, ZQVGame& game, const std::string& name, Place::ZQVGamePlace* player,
              std::unique_ptr<PieceTouch> touch) {
        this->m_allowsUserInteraction = true;
        this->m_owner = &game;
        this->listen(std::move(touch));
        this->settleIn(this->spot(game, name), game, player, model);
    }
};

class ZQVCardHandActive : public TouchHand<ZQVCardHandLine> {
public:
    /// Creates the hand at the table's object called `name`.
    static ZQVCardHandActive* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                         const std::string& name, const Props& props = {});
};

class ZQVCardHandColumnActive : public TouchHand<ZQVCardHandColumn> {
public:
    static ZQVCardHandColumnActive* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                               const std::string& name, const Props& props = {});
};
class ZQVCardHandColumnActiveClick : public ZQVCardHandColumnActive {};

/// A hand that is played by taps. It is laid out anew when the screen changes.
class ZQVCardHandActiveClick : public ZQVCardHandActive {
public:
    static ZQVCardHandActiveClick* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                              const std::string& name, const Props& props = {});
    void onScreen(ZQEvent& e) { displayCards(0); }
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardHandActive;
using ZQ::Game::Common::Card::ZQVCardHandActiveClick;
using ZQ::Game::Common::Card::ZQVCardHandColumnActive;
using ZQ::Game::Common::Card::ZQVCardHandColumnActiveClick;
