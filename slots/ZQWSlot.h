#pragma once
#include <optional>

#include "core/ZQData.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "ui/ZQVObject.h"

namespace ZQ::Game::Slots {
class ZQVSlotTemplate;
}
namespace ZQ::Slot::Bonus {
class ZQMSlotBonusExpandingFreezing;
}
namespace ZQ::Slot::Common {
class ZQGameButton;
}
class ZQVModalYesNo;

namespace ZQ::Slot::Slots {

class IMatch3Round;
class ZQMSlotModel;
class ZQVSlotAnims;
class ZQVSlotBalance;
class ZQVSlotFreegame;
class ZQVSlotHero;
class ZQVSlotLines;
class ZQVSlotPopup;
class ZQVSlotSounds;
class ZQVSlotState;

/// A slot machine on screen. Its rules come from its description, its look from its template. It creates its parts,
/// takes the player's bet, and drives a spin and what follows it by events.
class ZQWSlot : public ZQVObject {
public:
    using Button = engine::WeakRef<Common::ZQGameButton>;
    using Toggles = std::vector<engine::WeakRef<engine::Toggle>>;
    using Sprites = std::vector<engine::SpritePtr>;

    /// Called by the game's view, which has just created the machine.
    void initTemplate(ZQ::Game::Slots::ZQVSlotTemplate& slotTemplate);
    void onStart() override;
    void onCreate() override;
    void onRetire() override;

    // The images of symbols, by the symbols' numbers; null if there is none.
    engine::SpritePtr symbol(std::int32_t id) const { return in(m_symbols, id); }
    engine::SpritePtr symbolDouble(std::int32_t id) const { return in(m_symbolsDouble, id); }
    engine::SpritePtr symbolExpanding(std::int32_t id) const;
    engine::SpritePtr symbolShadow(std::int32_t id) const { return in(m_symbolsShadow, id); }
    engine::SpritePtr symbolSmall(std::int32_t id) const;
    bool isSymbolsDouble() const { return !m_symbolsDouble.empty(); }
    const engine::Color& materialSpriteReels() const { return m_materialSpriteReels; }
    const engine::Color& materialSpriteTint() const { return m_materialSpriteTint; }

    void linesShow(bool b);
    void linesHide() { linesShow(false); }
    bool isAutoplay() const { return m_isAutoplay; }
    /// Whether spins are sent without being shown, for development.
    static bool isBotSpin() { return m_isAutoplay && m_isBot; }
    bool isSpinOrStopping() const;
    void balanceFromServerShowIfRise();

    // The bet and the pay table.
    void onBetPlus();
    void onBetMinus();
    void onBetMax();
    void onLinesPlus();
    void onLinesMinus();
    void info();
    /// Closes the pay table, and begins what has waited for that. False if it wasn't open.
    bool closeSheet();
    void exit();

    // A spin (ZQWSlot.spin.cpp).
    void spin() { spin("bet"); }
    /// Called when the player presses "Spin". If the result of free games or the sum of a great win is still to be
    /// seen, that press doesn't spin (ZQVSlotAnims::skip).
    void pressSpin();
    void spin(const char* action);
    void freespin();
    void stop();
    /// Begin a bonus game that a spin has won, by sending the game's event. startWonGame() chooses which.
    void startBonus();
    void startMatch3Bonus();
    void startWonGame();
    void autoplay();
    bool balanceLessBet();
    void buttonsSet();
    /// Tells the engine that "Spin" now does something else, so that a press that was already on its way doesn't count.
    void renewSpin();

    // Games beside the spins (ZQWSlot.games.cpp).
    void gamble();
    /// The game that the next visit would continue; 0 if there is none. Its win, or the bet of a double-up, isn't in
    /// the player's balance.
    std::int32_t waitingGame() const;
    /// Whether free games are left for the next visit, apart from the one that is being played.
    bool hasFreeGames() const;

    static inline bool m_isBot = false, m_isAutoplay = false;

    Button m_btnSpin, m_btnStop, m_btnBetMinus, m_btnBetPlus, m_btnBetMax, m_btnInfo, m_btnLinesMinus, m_btnLinesPlus,
        m_btnGamble;
    engine::WeakRef<engine::Toggle> m_toggleAutospin;
    engine::WeakRef<engine::Text> m_txtBetLine, m_txtBet, m_txtBetMax, m_txtLines, m_txtLinesLeft, m_txtLinesRight,
        m_txtVariantBet, m_txtLevelBet, m_txtBalance;
    /// The panel with the player's buttons.
    engine::WeakRef<engine::Object> m_panel;
    std::vector<engine::WeakRef<ZQVObject>> m_reels;
    Sprites m_symbols, m_symbolsDouble, m_symbolsExpanding, m_symbolsShadow, m_symbolsSmall;
    /// One toggle for each coin, and for each group of lines.
    Toggles m_togglesBet, m_togglesLines;
    engine::Color m_materialSpriteReels, m_materialSpriteTint{0.45f, 0.45f, 0.45f, 1};
    engine::WeakRef<ZQVObject> m_match3, m_match3Bonus, m_match3Gamble;
    float m_spinTime = 2;

    std::shared_ptr<ZQMSlotModel> m_modelSlot;
    engine::WeakRef<ZQVSlotSounds> m_sounds;
    engine::WeakRef<ZQVSlotState> m_state;
    engine::WeakRef<ZQVSlotAnims> m_anims;
    engine::WeakRef<ZQVSlotLines> m_lines;
    engine::WeakRef<ZQVSlotPopup> m_popup;
    engine::WeakRef<ZQVSlotFreegame> m_freegames;
    engine::WeakRef<ZQVObject> m_paytable;
    engine::WeakRef<ZQVSlotHero> m_hero;
    engine::WeakRef<ZQVSlotBalance> m_animBalance;
    std::shared_ptr<Bonus::ZQMSlotBonusExpandingFreezing> m_bonusExpandingFreezing;
    std::int32_t m_reelStopCount = 0, m_spins = 0, m_contextBonusId = 0;

protected:
    void engineUpdate() override;

private:
    static engine::SpritePtr in(const Sprites& sprites, std::int32_t id) {
        return id >= 1 && id <= std::ssize(sprites) ? sprites[static_cast<std::size_t>(id - 1)] : nullptr;
    }
    static void enable(const Button& button, bool b);
    static void enable(engine::Toggle* toggle, bool b);
    void takePictures();
    void takeGame(engine::Component& found);
    void botGesture();
    void toggleBetEnable(bool b);
    void toggleLinestEnable(bool b);
    void toggleBetAndLinesEnable(bool b);
    void stakeEnable(bool b);
    void betCheck();
    void lineCheck();
    void toggleBetChanged(bool on);
    void toggleLiensChanged(bool on);
    void showStake();
    void highest(bool b);
    void askForHighest(std::int64_t chips);
    void onBetChange();
    void onLinesChange();
    void infoShow();
    void infoHide();
    /// Closes the pay table because something else begins. What has waited for the player to close it is dropped.
    void infoGiveUp();
    /// Nothing begins by itself while the player reads the pay table, or looks at the sum of a great win. Returns true
    /// then, and calls `next` later.
    bool waitsForPlayer(void (ZQWSlot::*next)());
    void makeBalance();
    template <class T>
    T* made(engine::Value context = {});

    // A spin (ZQWSlot.spin.cpp).
    void onTurnOfferEnd(ZQEvent& e);
    void onFirstTurnOfferEnd();
    void onSpinStart(ZQEvent& e);
    void onPlayReelSpin(ZQEvent& e);
    void onSpinResult(ZQEvent& e);
    void onReelStop(ZQEvent& e);
    void onSpinStop(ZQEvent& e);
    void onAnimPassive(ZQEvent& e);
    void autoplayOff();
    bool balanceLess(std::int64_t bet);
    /// After each spin: begins the next free game, or the next spin with "Auto".
    void goOn();
    /// Begins the next free game after a pause. False if none is offered.
    bool nextFreespin(float pause);
    void playReelStop(std::int32_t reel);
    void stopping();
    void timeOver();
    void betMinus();
    void winPlus();

    // Games beside the spins (ZQWSlot.games.cpp).
    void onContext(ZQEvent& e);
    void onTurnError(ZQEvent& e);
    void onTurnSend(ZQEvent& e);
    void onTurnRecv(ZQEvent&) { made_ = true; }
    void onBonusStart(ZQEvent& e);
    void onMatch3BonusStart(ZQEvent& e);
    void onBonusOrGambleEnd(ZQEvent& e);
    void beginGame(std::int32_t id);
    void sendStart(std::int32_t id);
    std::int32_t offeredGamble() const;
    IMatch3Round* match3(std::int32_t id) const;

    engine::WeakRef<ZQ::Game::Slots::ZQVSlotTemplate> m_slotTemplate;
    std::vector<engine::WeakRef<ZQVObject>> m_games;
    float held_ = 0;  // seconds that the bot's gesture has lasted
    std::optional<int> lobbyFrameRate_;
    bool offered_ = false;               // whether the first offer has come
    std::int32_t game_ = 0;              // the game beside the spins that is on; 0 if there is none
    std::string asked_;                  // the last move, until the offer that follows it
    bool made_ = false;                  // whether the server has reported what came of that move
    void (ZQWSlot::*next_)() = nullptr;  // what begins once the player has closed the pay table
    /// The question whether the player wants the highest bet, which comes if it takes much of what they have; and
    /// whether they said yes. That holds until they spin with their own bet.
    engine::WeakRef<ZQVModalYesNo> question_;
    bool wantsHighest_ = false;
    bool leaves_ = false;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQWSlot;
