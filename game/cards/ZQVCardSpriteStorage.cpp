/*
 * Declares the storage and its fields to the engine by name, and makes a created storage the one
 * that current() returns. Code that needs a card view fetches the storage there and clones a
 * template from it, as ZQVCardTrump::trump() does with CardTrumpPrefab. That works only after
 * create() has run.
 */
#include "game/cards/ZQVCardSpriteStorage.h"

#include "engine/Class.h"
#include "game/cards/ZQVCardDeck.h"
#include "game/cards/ZQVCardFieldActive.h"
#include "game/cards/ZQVCardHandActive.h"
#include "game/cards/ZQVCardTrump.h"

// Each string is paired by hand with a member pointer. The compiler doesn't check that the two
// agree, so a renamed or added member needs its line here changed as well.
static const auto declaration = engine::Class<ZQVCardSpriteStorage>("ZQ::Game::Common::Card::ZQVCardSpriteStorage")
                                    .base<ZQModule>()
                                    .field("cardBG", &ZQVCardSpriteStorage::cardBG)
                                    .field("CardPrefab", &ZQVCardSpriteStorage::CardPrefab)
                                    .field("DeckPrefab", &ZQVCardSpriteStorage::DeckPrefab)
                                    .field("TrashPrefab", &ZQVCardSpriteStorage::TrashPrefab)
                                    .field("HandLinePrefab", &ZQVCardSpriteStorage::HandLinePrefab)
                                    .field("HandFanPrefab", &ZQVCardSpriteStorage::HandFanPrefab)
                                    .field("HandColumnPrefab", &ZQVCardSpriteStorage::HandColumnPrefab)
                                    .field("HandActivePrefab", &ZQVCardSpriteStorage::HandActivePrefab)
                                    .field("HandActiveClickPrefab", &ZQVCardSpriteStorage::HandActiveClickPrefab)
                                    .field("HandColumnActivePrefab", &ZQVCardSpriteStorage::HandColumnActivePrefab)
                                    .field("FieldPrefab", &ZQVCardSpriteStorage::FieldPrefab)
                                    .field("FieldRoundPrefab", &ZQVCardSpriteStorage::FieldRoundPrefab)
                                    .field("FieldActivePrefab", &ZQVCardSpriteStorage::FieldActivePrefab)
                                    .field("FieldActiveClickPrefab", &ZQVCardSpriteStorage::FieldActiveClickPrefab)
                                    .field("TrickPrefab", &ZQVCardSpriteStorage::TrickPrefab)
                                    .field("CardTrumpPrefab", &ZQVCardSpriteStorage::CardTrumpPrefab);

void ZQVCardSpriteStorage::create() {
    ZQModule::create();
    // Set without a test for an earlier storage: if a second one is created, it takes the first
    // one's place for all later calls of current().
    m_current = this;
}
