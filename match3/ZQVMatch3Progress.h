#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace ZQ::Match3 {

class Match3Model;

/// How much the next match of a move is worth: the multiplier, from 1 to 5, as a bar with marks at the whole ones. It
/// is there only during a move.
class ZQVMatch3Progress : public ZQVObject {
public:
    void onCreate() override;
    void hideProgress();

    engine::WeakRef<engine::Object> m_scaler;
    /// For 2, 3 and so on.
    std::vector<engine::WeakRef<ZQVObject>> m_multies;

private:
    void onAnimCombStart(ZQEvent& e);
    void onHide(ZQEvent& e) { hideProgress(); }
    void animTo(float multi);
};

/// The points won so far, on the way to what the player needs: a cursor moves on until there is twice as much. For the
/// game, and for a double-up.
class ZQVMatch3ProgressWin : public ZQVObject {
public:
    void onCreate() override;
    /// Begins to count for a game, or for one that goes on.
    void reset();
    void pointsSet();

    engine::WeakRef<engine::Text> m_txtPoints, m_txtGoal;
    engine::WeakRef<engine::Object> m_cursor;
    /// Shown once the player has what he needs.
    engine::WeakRef<engine::Object> m_animCursor, m_animBack;
    /// Grey until then.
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
