#pragma once
#include "core/Names.h"
#include "social/profiles/RecordRow.h"

class KeepsakeIcon;
namespace ZQ::Models {
class Keepsake;
class ZQMUserAwardStat;
class ZQMUserGiftStat;
}  // namespace ZQ::Models

/// One kind of gift or award, with a picture for each that a player has. Of many, only some pictures are shown, and the
/// number.
class KeepsakePile : public ZQVObject {
public:
    void show(const ZQ::Models::Keepsake* entry, std::int32_t count);
    /// The most room it takes in a row, in pictures.
    std::int32_t room() const { return m_capacity + m_textSize; }

    std::int32_t m_capacity = 3, m_textSize = 1;
    engine::WeakRef<engine::Object> countPlace, icons;
    engine::WeakRef<engine::Text> countLabel;
    engine::Template<KeepsakeIcon> iconPrefab;
};

/// A row of piles, as many as there is room for.
class PileRow : public RecordRow {
public:
    std::int32_t m_capacity = 10;
    engine::WeakRef<engine::Object> piles;
    engine::Template<KeepsakePile> pilePrefab;

protected:
    template <class Elements, class Entry>
    void addPiles(const Elements& elements, Entry entry);
};

/// The awards of one game, or those of the club.
class ZQVAchievesCell : public PileRow {
public:
    void setStat(const std::shared_ptr<ZQ::Models::ZQMUserAwardStat>& stat, std::int32_t row);

    /// The club's own mark.
    engine::WeakRef<engine::Object> m_velmaro;
};

/// The gifts of one giver.
class ZQVGiftStatsCell : public PileRow {
public:
    void setStat(const std::shared_ptr<ZQ::Models::ZQMUserGiftStat>& stat, std::int32_t row);
};
