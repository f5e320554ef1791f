#pragma once
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "services/ZQModule.h"

namespace ZQ::Game::Common::Bone {

class ZQVBone;
class ZQVBoneDeck;
class ZQVBoneField;
class ZQVBoneHandActive;
class ZQVBoneHandActiveClick;
class ZQVBoneHandFan;
class ZQVBoneHandLine;

/// The templates for domino tables, and the sprite that replaces a missing half of a bone.
class ZQVBoneSpriteStorage : public ZQModule {
public:
    static ZQVBoneSpriteStorage* current() { return m_current; }
    void create() override;

    engine::SpritePtr boneBG;
    engine::Template<ZQVBone> BonePrefab;
    engine::Template<ZQVBoneDeck> DeckPrefab;
    engine::Template<ZQVBoneField> FieldPrefab;
    engine::Template<ZQVBoneHandFan> HandFanPrefab;
    engine::Template<ZQVBoneHandLine> HandLinePrefab;
    engine::Template<ZQVBoneHandActive> HandActivePrefab;
    engine::Template<ZQVBoneHandActiveClick> HandActiveClickPrefab;
    /// For the game: whether a tap turns a bone.
    bool m_turnByClick = false;

    static inline engine::WeakRef<ZQVBoneSpriteStorage> m_current;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneSpriteStorage;
