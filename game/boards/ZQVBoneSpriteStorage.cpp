/*
 * Registers the store of domino templates with the engine and makes the store created last the
 * current one. The hand factories fetch their prefabs through current(), so create() must have run
 * before a hand is made.
 */
#include "game/boards/ZQVBoneSpriteStorage.h"

#include "engine/Class.h"
#include "game/boards/ZQVBoneDeck.h"
#include "game/boards/ZQVBoneField.h"
#include "game/boards/ZQVBoneHandActive.h"

static const auto declaration = engine::Class<ZQVBoneSpriteStorage>("ZQ::Game::Common::Bone::ZQVBoneSpriteStorage")
                                    .base<ZQModule>()
                                    .field("boneBG", &ZQVBoneSpriteStorage::boneBG)
                                    .field("BonePrefab", &ZQVBoneSpriteStorage::BonePrefab)
                                    .field("DeckPrefab", &ZQVBoneSpriteStorage::DeckPrefab)
                                    .field("FieldPrefab", &ZQVBoneSpriteStorage::FieldPrefab)
                                    .field("HandFanPrefab", &ZQVBoneSpriteStorage::HandFanPrefab)
                                    .field("HandLinePrefab", &ZQVBoneSpriteStorage::HandLinePrefab)
                                    .field("HandActivePrefab", &ZQVBoneSpriteStorage::HandActivePrefab)
                                    .field("HandActiveClickPrefab", &ZQVBoneSpriteStorage::HandActiveClickPrefab)
                                    .field("m_turnByClick", &ZQVBoneSpriteStorage::m_turnByClick);

void ZQVBoneSpriteStorage::create() {
    ZQModule::create();
    // Set only after the base class has finished its own creation. A second store replaces the
    // first here, and hands made from then on use its prefabs.
    m_current = this;
}
