#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Game::Roulette {
class ZQMRoulette;
}

namespace ZQ::Game::Roulette::Content {

/// The chips on one place of the felt: the other players' in their colours, and on top the player's own, split into
/// coins. After the spin they multiply and fly to their owners, or go to the club.
///
/// Flying chips belong to the last round. Once they have landed, the pile shows what lies there now.
class ChipStack : public ZQVObject {
public:
    void initStack(ZQMRoulette& model, std::int32_t posId);
    void setValueMy(std::int32_t multi);
    void setValueOther(std::int32_t multi);
    void setValueAll(std::int32_t multi);
    std::int64_t getValueMy() const { return m_valueMy; }
    void clear();
    /// Shows what lies there now, unless the last round is still being shown.
    void redraw();
    /// Redraws the pile after a bet: that player's chip drops on it.
    void bet();
    /// Marks the number that has won.
    void placeMaker();
    void destroyMarker();
    /// Pays the winners. Returns all units that lie here.
    std::int64_t multiplyAndWinToPlayers(std::int32_t multiplier, std::int32_t index);
    void flyToCasino();

    std::int64_t m_valueMy = 0;

private:
    /// The chips of one seat, which fly together.
    struct Layer {
        engine::WeakRef<ZQVObject> view;
        std::vector<engine::WeakRef<engine::Object>> chips;
        std::int64_t units = 0;
    };
    using Layers = std::vector<Layer>;

    std::size_t seatMy() const;
    void clear(Layer& layer);
    void chip(Layer& layer, const engine::Object* prefab, std::int64_t units, bool told);
    void restack();
    void fly(Layer& layer, engine::Vec2 to, float duration, float delay);
    void landed(std::size_t layer);
    void multiplyStakes();
    void flyToMy();
    void flyToOther();
    void onStakesDel(ZQEvent& e);
    void onStakesDelAll(ZQEvent& e) { redraw(); }
    void onShowWinEnd(ZQEvent& e) { redraw(); }

    engine::WeakRef<ZQMRoulette> m_model;
    std::int32_t m_posId = 0, m_multiplier = 1, m_indexWin = 0;
    engine::WeakRef<engine::Object> m_marker;
    Layers layers_;
    std::size_t flying_ = 0;
    bool hideBet_ = false;
};

}  // namespace ZQ::Game::Roulette::Content
