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

/// Base of the games that a machine starts beside its spins: a view of the machine, hidden until its number is called.
/// It gets what the server says of this game alone, sends the player's moves, and hands the machine back once.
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
    /// The machine is being made: the game's own things, before it can begin.
    virtual void prepare() {}
    /// The game begins, new or one that was left: shows an empty board.
    virtual void begin() = 0;
    // What the server says of it; an offer's first() comes after its offered(), once in a game.
    virtual void offered(const ZQData& turn) {}
    virtual void first(const ZQData& turn) {}
    virtual void made(const ZQData& turn) {}
    /// The machine takes over: its sounds, and what was shown beside the view.
    virtual void ended() {}

    /// A move: place 1, the action, and more.
    void send(std::string_view action, std::initializer_list<std::pair<std::string_view, std::string>> more = {});
    /// The player has chosen one of these: they are dark until the answer comes, so that he sees that he was heard.
    void chosen(const Buttons& buttons);
    /// On a "SlotGameWin" over the whole game: the larger, the more it means to him.
    void showWin(engine::Object& sign, std::int64_t win);
    /// The game has shown all it has to show. The machine gets its result as soon as it has an offer of its own since
    /// the last move.
    void finish(std::int64_t win = 0, engine::Value data = {});
    /// It is on, and not through yet.
    bool isPlaying() const { return playing_; }

    Slots::ZQMSlotModel& model() const;
    Slots::ZQVSlotSounds& sounds() const;
    /// A text of the machine's own.
    std::string own(const std::string& key) const { return localizable("slots." + m_handle + "." + key); }
    bool offers(std::string_view action) const { return m_actions.find(action) != std::string::npos; }
    /// "3:200,1:0" as {{3, 200}, {1, 0}}.
    static std::vector<std::vector<std::int32_t>> pairs(const std::optional<std::string>& text);
    static std::vector<std::int32_t> numbers(const std::optional<std::string>& text);

    /// Shows where one can press, a step every so many seconds; 0 for a game that needs none.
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
    bool free_ = false;  // the machine has an offer of its own
};

/// Answers the item of that number, counted from 1; null for one that isn't there, which servers may name too.
template <class T>
T* at(const std::vector<engine::WeakRef<T>>& items, std::int64_t number) {
    return number >= 1 && number <= std::ssize(items) ? items[static_cast<std::size_t>(number - 1)].get() : nullptr;
}

}  // namespace ZQ::Slot::Bonus
