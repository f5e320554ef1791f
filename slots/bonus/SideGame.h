#pragma once
#include <initializer_list>
#include <optional>

#include "core/ZQData.h"
#include "engine/Text.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/bonus/Highlight.h"
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {
class ZQMSlotModel;
class ZQWSlot;
}  // namespace ZQ::Slot::Slots

namespace ZQ::Slot::Bonus {

/// Base of the games that a machine starts beside its spins: a view of the machine, hidden until its game's number is
/// called. It receives only this game's messages from the server, sends the player's moves, and gives control back to
/// the machine once.
class SideGame : public ZQVObject {
public:
    void onCreate() override;
    void onRetire() override;

    /// The game's number, ZQMSlotModel::BONUS_… or GAMBLE_…
    std::int32_t m_id = 0;
    std::string m_handle;
    /// The last offer of this game, and the moves that it allows.
    ZQDataPtr m_bonus;
    std::string m_actions;
    engine::WeakRef<Slots::ZQWSlot> m_slot;

protected:
    /// Called while the machine is created. Prepares the game's own objects.
    virtual void prepare() {}
    /// Begins a new game, or one that was left, with an empty board.
    virtual void begin() = 0;
    // Called at the server's messages about this game: offered() at each offer, first() after the first offered() of a
    // game, made() at each move's result.
    virtual void offered(const ZQData& turn) {}
    virtual void first(const ZQData& turn) {}
    virtual void made(const ZQData& turn) {}
    /// Called when the machine takes over. Ends the game's sounds, and hides what was shown beside the view.
    virtual void ended() {}

    /// Sends a move with place 1, the action, and further attributes.
    void send(std::string_view action, std::initializer_list<std::pair<std::string_view, std::string>> more = {});
    /// Disables these buttons after the player has chosen one. They are dark until the answer comes, so that the player
    /// sees a reaction.
    void chosen(const Buttons& buttons);
    /// Shows the win on a "SlotGameWin" over the whole game. It is larger if it means more to the player, and from
    /// winWeight::Feast on there are light and chips behind it.
    void showWin(engine::Object& sign, std::int64_t win);
    /// To be called when the game has shown everything. The machine receives the result as soon as the server has
    /// offered it something of its own since the last move.
    void finish(std::int64_t win = 0, engine::Value data = {});
    /// Whether the game has begun and hasn't ended yet.
    bool isPlaying() const { return playing_; }

    Slots::ZQMSlotModel& model() const;
    Slots::ZQVSlotSounds& sounds() const;
    /// Returns the machine's own text for `key`.
    std::string own(const std::string& key) const { return localizable("slots." + m_handle + "." + key); }
    bool offers(std::string_view action) const { return m_actions.find(action) != std::string::npos; }
    /// Reads "3:200,1:0" as {{3, 200, 0}, {1, 0, 0}}: each entry gets three numbers.
    static std::vector<std::vector<std::int32_t>> pairs(const std::optional<std::string>& text);
    static std::vector<std::int32_t> numbers(const std::optional<std::string>& text);

    /// Outlines where the player can press, and moves on every `flashTime_` seconds. 0 is for a game that needs no
    /// outline.
    Highlight highlight_;
    float flashTime_ = 0;

private:
    void flash();
    void onInit(ZQEvent& e);
    void onOffer(ZQEvent& e);
    void onMake(ZQEvent& e);
    void onTurnOffer(ZQEvent& e);
    void report();

    struct Result {
        std::int64_t win = 0;
        engine::Value data;
    };
    std::optional<Result> result_;
    Buttons dark_;
    bool playing_ = false, first_ = false, shown_ = false;
    bool free_ = false;  // whether the machine has an offer of its own
};

/// Returns the item with a number, from 1. Null if there is none, since servers may name any number.
template <class T>
T* at(const std::vector<engine::WeakRef<T>>& items, std::int64_t number) {
    return number >= 1 && number <= std::ssize(items) ? items[static_cast<std::size_t>(number - 1)].get() : nullptr;
}

}  // namespace ZQ::Slot::Bonus
