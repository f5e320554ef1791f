/*
 * Holds one template for each kind of card view and hands itself out through a static reference,
 * so that code without a link to the scene can create cards, hands, fields and decks. create()
 * sets that reference, and current() reads it.
 */
#pragma once
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "services/ZQModule.h"

namespace ZQ::Game::Common::Card {

// Forward declarations are enough for the template members and keep this header from pulling in
// all card views. Code that clones a template includes the header of that class itself.
class ZQVCard;
class ZQVCardDeck;
class ZQVCardHandFan;
class ZQVCardHandColumn;
class ZQVCardHandActive;
class ZQVCardHandActiveClick;
class ZQVCardHandColumnActive;
class ZQVCardHandLine;
class ZQVCardField;
class ZQVCardFieldRound;
class ZQVCardFieldActive;
class ZQVCardFieldActiveClick;
class ZQVCardTrick;
class ZQVCardTrump;
class ZQVCardTrash;

/// The templates for card tables, and the sprite that replaces missing ones.
class ZQVCardSpriteStorage : public ZQModule {
public:
    // Null before the first create(). ZQVCardTrump::trump() uses the result untested, so a storage
    // must exist before a trump is made.
    static ZQVCardSpriteStorage* current() { return m_current; }
    void create() override;

    engine::SpritePtr cardBG;
    engine::Template<ZQVCard> CardPrefab;
    engine::Template<ZQVCardDeck> DeckPrefab;
    engine::Template<ZQVCardTrash> TrashPrefab;
    engine::Template<ZQVCardHandLine> HandLinePrefab;
    engine::Template<ZQVCardHandFan> HandFanPrefab;
    engine::Template<ZQVCardHandColumn> HandColumnPrefab;
    engine::Template<ZQVCardHandActive> HandActivePrefab;
    engine::Template<ZQVCardHandActiveClick> HandActiveClickPrefab;
    engine::Template<ZQVCardHandColumnActive> HandColumnActivePrefab;
    engine::Template<ZQVCardField> FieldPrefab;
    engine::Template<ZQVCardFieldRound> FieldRoundPrefab;
    engine::Template<ZQVCardFieldActive> FieldActivePrefab;
    engine::Template<ZQVCardFieldActiveClick> FieldActiveClickPrefab;
    engine::Template<ZQVCardTrick> TrickPrefab;
    engine::Template<ZQVCardTrump> CardTrumpPrefab;

    static inline engine::WeakRef<ZQVCardSpriteStorage> m_current;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardSpriteStorage;
