#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace ZQ::Match3 {

class Match3Model;

/// The multiplier of the match that goes off, from 1 to 5, as a bar with marks at the whole numbers. Visible only
/// during a move.
class ZQVMatch3Progress : public ZQVObject {
public:
    void onCreate() override;
    void hideProgress();

    engine::WeakRef<engine::Object> m_scaler;
    /// The marks for 2, 3 and so on.
    std::vector<engine::WeakRef<ZQVObject>> m_multies;

private:
    void onAnimCombStart(ZQEvent& e);
    void onHide(ZQEvent& e) { hideProgress(); }
    void animTo(float multi);
};

/// The points won so far, on the way to what the player needs. A cursor shows them on a bar that ends at twice that
/// number. Used by the stand-alone game and by double-ups.
class ZQVMatch3ProgressWin : public ZQVObject {
public:
    void onCreate() override;
    /// reset() begins a new game, pointsSet() continues one with its points.
    void reset();
    void pointsSet();

    engine::WeakRef<engine::Text> m_txtPoints, m_txtGoal;
    engine::WeakRef<engine::Object> m_cursor;
    /// Shown once the player has what they need.
    engine::WeakRef<engine::Object> m_animCursor, m_animBack;
    /// Grey until the player has what they need.
    std::vector<engine::WeakRef<engine::Image>> m_backs;

private:
    void onAnimCombStart(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);
    void onTitleShowEnd(ZQEvent& e) { reset(); }
    void showPoints();

    engine::WeakRef<Match3Model> m_model;
    double m_points = 0;
    engine::Vec2 m_cursorAnchorMin{0}, m_cursorAnchorMax{0};
};

}  // namespace ZQ::Match3
