#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Match3 {

class Match3Window;

/// Shows what each match is worth: a number rises from it in the colour of its pieces. Also shows what a chest held.
class ZQVMatch3Score : public ZQVObject {
public:
    void onCreate() override;

    /// The object that is copied for each number. It contains the text.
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
