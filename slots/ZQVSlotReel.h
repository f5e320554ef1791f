#pragma once
#include "engine/Image.h"
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

class ZQMSlotModel;
class ZQWSlot;

/// A column of the machine's window: a ring of cells that turns when a spin starts, and comes to rest with a little
/// bounce on the symbols that the server sent. The ring has two cells more than are visible; a clip hides them.
///
/// It receives all its orders as events, and sends one when it rests.
class ZQVSlotReel : public ZQVObject {
public:
    enum class StateSpin { None, Waitspin, Prespin, Basespin, Filling, Damping, Postspin };

    void onCreate() override;

    std::int32_t m_id = 1;
    /// Its cells, from the top.
    std::vector<engine::WeakRef<engine::Image>> m_slots;
    engine::WeakRef<ZQWSlot> m_slot;
    float m_speed = 1800;  // units a second
    float m_startDelay = 0.08f, m_stoppingDelay = 0.3f;
    StateSpin m_state = StateSpin::None;

protected:
    static constexpr float m_preOtkat = 40, m_postOtkat = 60;

    void engineUpdate() override;
    void engineResized() override;

    // Images of symbols. -1 is a random symbol of the strip.
    virtual engine::SpritePtr spriteCreate(std::int32_t symbol) { return picture(symbol, false); }
    virtual engine::SpritePtr spriteSmallCreate(std::int32_t symbol) { return picture(symbol, true); }
    engine::SpritePtr spriteExpanding();
    engine::SpritePtr picture(std::int32_t symbol, bool small);
    std::int32_t randomSymbol() const;
    virtual void firstPictures();
    /// Called when a cell leaves below and comes in again above: wrap() gives it a random symbol, fill() the final
    /// symbol of `row`, which counts from 1. settled() is called for each row when the reel rests.
    virtual void wrap(std::size_t cell);
    virtual void fill(std::size_t cell, std::int32_t symbol, std::int32_t row);
    virtual void settled(std::size_t cell, std::int32_t symbol, std::int32_t row);
    virtual void prepareNext(std::size_t cell, std::int32_t symbol);
    virtual std::size_t rowsOf(std::size_t cell) const { return 1; }

    const std::vector<std::int32_t>& column() const;
    /// The number of visible cells.
    std::size_t rows() const { return rows_; }
    void showCell(std::size_t cell, const engine::Color& look);
    void showAll(const engine::Color& look);
    const engine::Color& normal() const;
    const engine::Color& tinted() const;
    void makeTintIfLinesAll();

    std::shared_ptr<ZQMSlotModel> m_model;
    engine::SpritePtr m_spriteExpanding;

private:
    void onLinesChange(ZQEvent& e) { makeTintIfLinesAll(); }
    void onSpinStart(ZQEvent& e);
    void onSpinResult(ZQEvent& e) { m_reelStop = column(); }
    void onStopping(ZQEvent& e);
    void onSpinStop(ZQEvent& e) { callLater(&ZQVSlotReel::spinStopAfterDelay, static_cast<float>(m_id) * 0.04f); }
    void onAnimActive(ZQEvent& e);
    void onAnimStart(ZQEvent& e) { showAt(e, false); }
    void onAnimStop(ZQEvent& e) { showAt(e, true); }
    void onAnimPassive(ZQEvent& e);
    void onShowShadow(ZQEvent& e);
    void onShowExpanding(ZQEvent& e);
    void onNormal(ZQEvent& e) { showAll(normal()); }
    void onBonusOrGambleEnd(ZQEvent& e);

    void showAt(ZQEvent& e, bool shown);
    // Delayed calls, not routines: a spin goes on while another scene covers the machine.
    void startSpin();
    void startStopping() { stops_ = true; }
    void expand();
    void addToExpanding(std::size_t row);
    void spinStopAfterDelay();
    void turn(float step);
    void settle();
    void placeCells();

    bool stops_ = false;  // stop as soon as the reel has reached its speed
    std::size_t rows_ = 0;
    std::size_t expanded_ = 0;  // rows that the expanding symbol has filled
    float row_ = 0;             // the height of a row
    std::vector<float> top_;    // of each cell, measured down from the first row
    std::vector<std::int32_t> m_reelStop;
    std::size_t m_indexLast = 0;
    float m_dampingLength = 0, m_dampingPx = 0, m_PreSpinPx = 0;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotReel;
