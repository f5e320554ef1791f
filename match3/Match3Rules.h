#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace ZQ::Match3 {

/// The names of a board's events. What the model reports has names with "Model", what the animations report with
/// "Anim".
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
    // These end one combination or level: its number follows.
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
    /// The points first reach what the player needs.
    std::string eAnimWin = prefix + (prefix == "/event/m3/" ? "eAnimGamewin" : "eAnimDoublewin");
    std::string eAnimWinEnd = prefix + "eAnimDoublewinEnd";

    /// A booster gave further moves.
    static constexpr const char* eStepPlus = "/event/match3/step/plus";
};

/// In what the game and the round in slot machines differ on the same board.
struct Match3Rules {
    std::int32_t lightningColor;
    /// Lines count before bombs, and so with the smaller multipliers.
    bool linesFirst;
    /// Points by the type of a combination.
    std::array<std::int32_t, 9> SCORES;
    /// By the number of a combination within its move. Points take the whole part.
    std::span<const float> MULTIES;
    /// Of points, by the colour that brought them.
    std::span<const char* const> COLORS_BIN;
    /// How long the pieces of a game that is over fall, as a part of the time that they would take one by one, and the
    /// seconds after which they are gone.
    float fallOut, fallenAfter;
    ZQEM events;

    float multiAsFloat(std::int32_t count) const;
    std::int32_t MULTI(std::int32_t count) const { return static_cast<std::int32_t>(multiAsFloat(count)); }

    static const Match3Rules& game();
    static const Match3Rules& round();
};

}  // namespace ZQ::Match3
