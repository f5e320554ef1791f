#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace ZQ::Match3 {

/// The names of a board's events. "Model" marks what the model reports, "Anim" what the animations report.
struct ZQEM {
    std::string prefix;

    std::string eModelSwap = prefix + "eModelSwap";
    std::string eModelCascadeResultFirst = prefix + "eModelCascadeResultFirst";
    std::string eModelCascadeResult = prefix + "eModelCascadeResult";
    std::string eModelTurnEnd = prefix + "eModelTurnEnd";
    std::string eModelInsteadStepsResult = prefix + "eModelInsteadStepsResult";

    std::string eSwapEnd = prefix + "eSwapEnd";
    std::string eAnimCascadeStart = prefix + "eAnimCascadeStart";
    std::string eAnimCombStart = prefix + "eAnimCombStart";
    std::string eAnimCombScoreEnd = prefix + "eAnimCombScoreEnd";
    // The next three names end with the number of the combination or of the level.
    std::string eAnimLineEnd = prefix + "eAnimLineEnd_";
    std::string eAnimExplosionEnd = prefix + "eAnimExplosionEnd_";
    std::string eAnimCascadeFallEnd = prefix + "eAnimCascadeFallEnd_";
    std::string eAnimLightningEnd = prefix + "eAnimLightningEnd";
    std::string eAnimTurnEnd = prefix + "eAnimTurnEnd";
    std::string eAnimProgressMulti = prefix + "eAnimProgressMulti";
    std::string eAnimProgressMultiEnd = prefix + "eAnimProgressMultiEnd";
    std::string eAnimChestTitle = prefix + "eAnimChestTitle";
    std::string eAnimChestScore = prefix + "eAnimChestScore";
    std::string eAnimChestEnd = prefix + "eAnimChestEnd";
    std::string eAnimInsteadStepsBomb = prefix + "eAnimInsteadStepsBomb";
    std::string eAnimInsteadStepsBombEnd = prefix + "eAnimInsteadStepsBombEnd";
    /// The points have just reached what the player needs.
    std::string eAnimWin = prefix + (prefix == "/event/m3/" ? "eAnimGamewin" : "eAnimDoublewin");
    std::string eAnimWinEnd = prefix + "eAnimDoublewinEnd";

    /// A booster has given more moves. The data is their number.
    static constexpr const char* eStepPlus = "/event/match3/step/plus";
};

/// The differences between the stand-alone game and the round in slot machines.
struct Match3Rules {
    std::int32_t lightningColor;
    /// Whether lines are counted before bombs, and so get the smaller multipliers.
    bool linesFirst;
    /// The points for each ZQMMatch3Combination::TYPE.
    std::array<std::int32_t, 9> SCORES;
    /// The multipliers, by the number of the combination within its move. Points are multiplied by the whole part only.
    std::span<const float> MULTIES;
    /// The text colours of points, by the colour of the pieces that brought them.
    std::span<const char* const> COLORS_BIN;
    /// How the pieces fall out after a game. The fall takes `fallOut` times as long as a piece needs for the board's
    /// whole height during a move. The pieces are destroyed `fallenAfter` seconds after the fall has begun.
    float fallOut, fallenAfter;
    ZQEM events;

    float multiAsFloat(std::int32_t count) const;
    std::int32_t MULTI(std::int32_t count) const { return static_cast<std::int32_t>(multiAsFloat(count)); }

    static const Match3Rules& game();
    static const Match3Rules& round();
};

}  // namespace ZQ::Match3
