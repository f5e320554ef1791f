#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Match3 {

class Match3Window;

/// What each match is worth, rising from where it went off in the colour that brought it; and what a chest held.
class ZQVMatch3Score : public ZQVObject {
public:
    void onCreate() override;

    /// Copied for each, with the text in it.
    engine::WeakRef<ZQVObject> m_points;

private:
    ZQVObject* bubble(const std::string& text, std::int32_t color, engine::Vec2 cell);
    void onAnimCombStart(ZQEvent& e);
    void onAnimChestScore(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);
    void chestShown();
    void chestScoreDel();

    engine::WeakRef<Match3Window> m_match3;
    engine::WeakRef<ZQVObject> m_chestScore;
};

}  // namespace ZQ::Match3
