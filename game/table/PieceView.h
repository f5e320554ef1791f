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

/// A card or a bone, which lies in piles on a table.
class PieceView : public ZQVActiveObject {
public:
    /// The piece's model. Null for a free place.
    virtual std::shared_ptr<ZQMActiveObject> piece() const = 0;
    /// The pile that the model lies in.
    virtual std::shared_ptr<ZQMGameObject> pile() const = 0;
    /// Separates the model and the view.
    virtual void unlink() = 0;
    void destroy();
    /// Whether the piece lies at `target` and isn't just leaving it.
    bool liesAt(engine::Vec2 target) const;
    /// Scales the piece to the size of a place, at once or within its animation time.
    void fit(engine::Vec2 size, bool animated);

    /// `placed`: whether a layout has put the piece in its place. `freezed`: whether layouts leave it where it is.
    bool placed = false, freezed = false;
    /// How long the piece moves from one place to the next, in seconds.
    float m_animationDuration = 0.7f;
};

/// Base of all views of piles: how pieces come, go and change their looks, also after a delay.
class PileView : public ZQVActiveObject {
public:
    using Pieces = std::vector<PieceView*>;
    /// Settings by their names, as in templates. A pile ignores those that it doesn't know.
    using Props = std::map<std::string, std::int32_t>;

    /// The pieces in their order, null for a gap.
    virtual Pieces pieces() const = 0;
    /// The places that a piece may go to now.
    virtual Pieces places() const { return {}; }
    virtual void clearPlaces() {}
    /// An object as large as a piece, where new pieces appear.
    virtual engine::Object& slot() const = 0;
    engine::Vec2 pieceSize() const;

    /// The table's object called `name`, with a child "card" as large as a piece. If one of them is missing, this is
    /// logged and a default is created.
    static engine::Object& spot(ZQVGame& game, const std::string& name);

    /// The object that the pile lies in.
    engine::WeakRef<engine::Object> m_view;
    /// Whether pieces move without an animation.
    bool m_immediate = false;

protected:
    void apply(const Props& props);
    /// Runs `step` after `delay` seconds, also while the table is covered. Without a delay it runs at once.
    void later(float delay, std::function<void()> step);
    /// Puts the piece at this pile's slot, in the size of the pile's pieces.
    void lodge(PieceView& piece);
    /// Removes the piece and its link to the model.
    void remove(PieceView& piece);
    /// Fades the piece out, also while it moves, then removes it. On a covered table it is removed at once.
    void fade(PieceView& piece);
    /// Fades the piece out on its way to the slot, then removes it.
    void swallow(PieceView& piece);
    /// Moves the pile to the player's picture, if the seat has one.
    void gatherAround(const Place::ZQVGamePlace& player);
    /// Fans the pieces around a player's picture. The larger `spread` is, the closer many of them lie.
    void fan(const Pieces& pieces, Place::ZQVGamePlace* player, float spread);

    using Property = void (*)(PieceView&, bool);
    /// Switches a property of the chosen pieces, or of all if `chosen` is null. With `modify` all other pieces get the
    /// opposite.
    template <class List>
    void change(Property property, const List* chosen, bool on, bool modify, float delay) {
        // A copy, since a set is empty after its move.
        const Chosen copy = chosen ? Chosen(chosen->begin(), chosen->end()) : Chosen();
        later(delay, [=, this, all = !chosen] { change(property, all, copy, on, modify); });
    }

private:
    using Chosen = std::vector<std::shared_ptr<ZQMActiveObject>>;
    void change(Property property, bool all, const Chosen& chosen, bool on, bool modify);
    void onLater(ZQEvent& e);

    std::map<std::string, std::function<void()>> steps_;
};

/// The views of any pile as a list of pieces.
template <class View>
PileView::Pieces plain(const std::vector<engine::WeakRef<View>>& views) {
    return {views.begin(), views.end()};
}

}  // namespace ZQ::Game::Common
