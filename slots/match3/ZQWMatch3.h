#pragma once
#include "match3/Match3Window.h"
#include "slots/IMatch3Round.h"
#include "slots/match3/ZQMMatch3Model.h"

namespace engine {
class Text;
}
namespace ZQ::Match3 {
class ZQVMatch3Boosters;
class ZQVMatch3PayTable;
class ZQVMatch3Progress;
class ZQVMatch3ProgressWin;
class ZQVMatch3Score;
class ZQVMatch3Title;
}  // namespace ZQ::Match3
namespace ZQ::Slot::Slots {
class ZQWSlot;
}

namespace ZQ::Slot::Match3 {

/// The match-3 round over a machine. It is hidden until the server has said how the round is played, and again once the
/// machine has received the result.
class ZQWMatch3 : public Match3Window, public Slots::IMatch3Round {
public:
    void onAwake() override { clear(); }
    void onCreate() override;
    void onRetire() override;

    // Called by the machine.
    void initMatch3(std::int32_t type, const std::vector<std::int32_t>& numbers = {}) override;
    void resumeMatch3(std::int32_t type, const ZQDataPtr& info) override;
    std::int32_t boosterCount(std::int32_t id) const override { return m_model->boosterCount(id); }

    Match3Model* model() const override { return m_model.get(); }
    const ZQMMatch3Model& round() const { return *m_model; }
    bool isBoosterOpen(std::int32_t id) const override;
    /// Returns "1K" or "2M".
    std::string moneyShort(double value) const override;

    /// The round is on screen. The data is the window.
    static constexpr const char* eInitWindowEnd = "/event/match3/window/init/end";
    /// The win of a round of either kind, sent before the machine receives it.
    static constexpr const char* eResult = "/event/match3/result";

    engine::WeakRef<engine::Text> m_txtPoints, m_txtSteps;
    engine::WeakRef<ZQVMatch3Score> m_score;
    engine::WeakRef<ZQVMatch3Title> m_animTitle;
    engine::WeakRef<ZQVMatch3Progress> m_progress;
    engine::WeakRef<ZQVMatch3ProgressWin> m_progressDouble;
    engine::WeakRef<ZQVMatch3PayTable> m_payTable;
    engine::WeakRef<ZQVMatch3Boosters> m_boosters;
    /// The object that lies behind the window during a round.
    engine::WeakRef<engine::Object> m_back;

private:
    void onMatch3InitEnd(ZQEvent& e);
    void onBonusTurnOffer(ZQEvent& e);
    void onModelSwap(ZQEvent& e) { pointsShow(); }
    void onAnimCombStart(ZQEvent& e);
    void onStepChange(ZQEvent& e);
    void onAnimChestEnd(ZQEvent& e);
    void onModelInsteadStepsResult(ZQEvent& e) { m_stepInstead = 0; }
    void onAnimInsteadStepsBomb(ZQEvent& e);
    void onAnimInsteadStepsBombEnd(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);

    void pointsShow();
    void stepChange();
    void clear();
    void exit();

    std::shared_ptr<ZQMMatch3Model> m_model;
    engine::WeakRef<Slots::ZQWSlot> m_slot;
    /// The win so far. It grows with each match that is shown, and takes the server's value after each move. The
    /// machine receives it at the end.
    std::int64_t m_points = 0;
    std::int32_t m_stepInstead = 0;
};

/// Shows what a round has won, over its last board.
class ZQVMatch3Popup : public ZQVObject {
public:
    void onStart() override;

    engine::WeakRef<engine::Text> m_txt1, m_txt2, m_txt3;
    engine::WeakRef<engine::Object> m_backWin, m_backLose;

private:
    void onAnimTurnEnd(ZQEvent& e);
    void winShow();
    void hidePopup() { hide(); }

    engine::WeakRef<ZQWMatch3> m_match3;
};

}  // namespace ZQ::Slot::Match3
