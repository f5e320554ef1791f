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

/// A slot machine on screen, whichever it is: its rules come from its description, its look from its template. Makes
/// its parts, takes the player's stake, and drives a spin and what follows it by events.
class ZQWSlot : public ZQVObject {
public:
    using Button = engine::WeakRef<Common::ZQGameButton>;
    using Toggles = std::vector<engine::WeakRef<engine::Toggle>>;
    using Sprites = std::vector<engine::SpritePtr>;

    /// Called by the game's view, which has just made it.
    void initTemplate(ZQ::Game::Slots::ZQVSlotTemplate& slotTemplate);
    void onStart() override;
    void onCreate() override;
    void onRetire() override;

    // Pictures, by the symbols' numbers; none for one that isn't there.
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
    /// Spins that are sent without being shown, for development.
    static bool isBotSpin() { return m_isAutoplay && m_isBot; }
    bool isSpinOrStopping() const;
    void balanceFromServerShowIfRise();

    // The stake.
    void onBetPlus();
    void onBetMinus();
    void onBetMax();
    void onLinesPlus();
    void onLinesMinus();
    void info();
    /// The player has read the pay table: what waited for him begins. False when there was none.
    bool closeSheet();
    void exit();

    // A spin (ZQWSlot.spin.cpp).
    void spin() { spin("bet"); }
    void spin(const char* action);
    void freespin();
    void stop();
    /// What was won beside the spins, by its event.
    void startBonus();
    void startMatch3Bonus();
    void autoplay();
    bool balanceLessBet();
    void buttonsSet();

    // Games beside it (ZQWSlot.games.cpp).
    void gamble();
    /// The one that goes on at the next visit, 0 for none: what it has won, or what was put on a double-up, is not
    /// among the player's chips.
    std::int32_t waitingGame() const;
    /// Some are left for the next visit, whatever comes of the one that spins now.
    bool hasFreeGames() const;

    static inline bool m_isBot = false, m_isAutoplay = false;

    Button m_btnSpin, m_btnStop, m_btnBetMinus, m_btnBetPlus, m_btnBetMax, m_btnInfo, m_btnLinesMinus, m_btnLinesPlus,
        m_btnGamble;
    engine::WeakRef<engine::Toggle> m_toggleAutospin;
    engine::WeakRef<engine::Text> m_txtBetLine, m_txtBet, m_txtBetMax, m_txtLines, m_txtLinesLeft, m_txtLinesRight,
        m_txtVariantBet, m_txtLevelBet, m_txtBalance;
    /// What holds the player's buttons.
    engine::WeakRef<engine::Object> m_panel;
    std::vector<engine::WeakRef<ZQVObject>> m_reels;
    Sprites m_symbols, m_symbolsDouble, m_symbolsExpanding, m_symbolsShadow, m_symbolsSmall;
    /// One for each coin, and for each group of lines.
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
    /// By what the player himself begins.
    void infoGiveUp();
    /// Nothing begins by itself below a pay table that somebody reads: then this does as soon as he closes it.
    bool waitsForReader(void (ZQWSlot::*next)());
    void makeBalance();
    template <class T>
    T* made(engine::Value context = {});

    // A spin.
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
    /// After each spin: a free one, or the next with "Auto".
    void goOn();
    /// Goes on with the free rounds that are offered; false when there are none.
    bool nextFreespin(float pause);
    void playReelStop(std::int32_t reel);
    void stopping();
    void timeOver();
    void betMinus();
    void winPlus();

    // Games beside it.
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
    float held_ = 0;  // seconds of the bot's gesture
    std::optional<int> lobbyFrameRate_;
    bool offered_ = false;               // once
    std::int32_t game_ = 0;              // beside the spins
    std::string asked_;                  // the last move, until the offer that follows it
    bool made_ = false;                  // the server has told what came of it
    void (ZQWSlot::*next_)() = nullptr;  // once the pay table is closed
    /// Whether he wants the highest bet, which takes much of what he has. His yes holds until he spins with his own.
    engine::WeakRef<ZQVModalYesNo> question_;
    bool wantsHighest_ = false;
    bool leaves_ = false;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQWSlot;
