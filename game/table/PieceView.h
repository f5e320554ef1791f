#pragma once
#include <functional>
#include <map>

#include "game/table/ZQMGameObject.h"
#include "game/table/ZQVActiveObject.h"

namespace ZQ::Game::Common::Place {
class ZQVGamePlace;
}

namespace ZQ::Game::Common {

class ZQVGame;

/// What lies in piles on a table: a card, a bone.
class PieceView : public ZQVActiveObject {
public:
    /// What it shows; none for a free place.
    virtual std::shared_ptr<ZQMActiveObject> piece() const = 0;
    /// Where that lies.
    virtual std::shared_ptr<ZQMGameObject> pile() const = 0;
    /// Model and view no longer know each other.
    virtual void unlink() = 0;
    void destroy();
    /// Lies there, and isn't just setting off elsewhere.
    bool liesAt(engine::Vec2 target) const;
    /// At once, or over its own time: the size of a place.
    void fit(engine::Vec2 size, bool animated);

    /// Has reached its place; stays where it is.
    bool placed = false, freezed = false;
    /// Seconds of its way from one place to the next.
    float m_animationDuration = 0.7f;
};

/// Base of all views of piles: how pieces come, go and change their looks, also after a delay.
class PileView : public ZQVActiveObject {
public:
    using Pieces = std::vector<PieceView*>;
    /// Settings by their names, as templates give them; those that a pile does not know count for nothing.
    using Props = std::map<std::string, std::int32_t>;

    /// In their order, none for a gap; and where one may go now.
    virtual Pieces pieces() const = 0;
    virtual Pieces places() const { return {}; }
    virtual void clearPlaces() {}
    /// A place as large as a piece, where they come from.
    virtual engine::Object& slot() const = 0;
    engine::Vec2 pieceSize() const;

    /// The place of this name on the table, which has a "card" as large as a piece. Who names none is told so in the
    /// log, and plays on in the middle.
    static engine::Object& spot(ZQVGame& game, const std::string& name);

    /// Where the pile lies.
    engine::WeakRef<engine::Object> m_view;
    /// Nothing takes time.
    bool m_immediate = false;

protected:
    void apply(const Props& props);
    /// After so many seconds, also while the table is covered; at once without a delay.
    void later(float delay, std::function<void()> step);
    /// As large as a piece of this pile, at its slot.
    void lodge(PieceView& piece);
    /// Gone, with its link to the model.
    void remove(PieceView& piece);
    /// Fades away where it is or on its way, and is removed. Nobody sees that on a covered table: it goes at once.
    void fade(PieceView& piece);
    /// The same on its way to the slot.
    void swallow(PieceView& piece);
    /// Where the player's picture is, when the seat says so.
    void gatherAround(const Place::ZQVGamePlace& player);
    /// Fanned around a player's picture; `spread` tells how close many of them lie.
    void fan(const Pieces& pieces, Place::ZQVGamePlace* player, float spread);

    using Property = void (*)(PieceView&, bool);
    /// Of every piece without a list; of a list's pieces: with `modify` all others get the opposite.
    template <class List>
    void change(Property property, const List* chosen, bool on, bool modify, float delay) {
        // A copy, since a set is used up by its move.
        const Chosen copy = chosen ? Chosen(chosen->begin(), chosen->end()) : Chosen();
        later(delay, [=, this, all = !chosen] { change(property, all, copy, on, modify); });
    }

private:
    using Chosen = std::vector<std::shared_ptr<ZQMActiveObject>>;
    void change(Property property, bool all, const Chosen& chosen, bool on, bool modify);
    void onLater(ZQEvent& e);

    std::map<std::string, std::function<void()>> steps_;
};

/// A list of views as the plain pieces that all piles know.
template <class View>
PileView::Pieces plain(const std::vector<engine::WeakRef<View>>& views) {
    return {views.begin(), views.end()};
}

}  // namespace ZQ::Game::Common
