#pragma once
#include <map>

#include "game/boards/ZQMBoardMove.h"
#include "game/table/Names.h"

namespace ZQ::Game::Common::Board {

/// The board of a game like checkers or backgammon, without its rules. For each turn the game says which ways the
/// pieces may take; the player chooses a piece and one cell after the other; what he chose is played step by step.
///
/// A way is a text, its cells joined by commas: "12" begins on cell 12, and "12,16" has gone on to 16.
class ZQMBoard : public ZQMGameObject {
public:
    explicit ZQMBoard(std::int32_t length = 0) : m_length(length) {}
    using ZQMGameObject::create;
    /// From here on its steps are played. A destroyed one can be created again.
    bool create() override;
    void destroy() override;
    /// Without pieces and ways.
    void clean();

    ZQMBoardCellPtr cell(std::int32_t i) const;
    /// The top piece of a cell.
    ZQMShashkaPtr shashka(std::int32_t i) const;
    ZQMShashkaPtr addShashka(std::int32_t i, const ZQMShashkaPtr& shashka);
    ZQMShashkaPtr delShashka(std::int32_t i);
    ZQMShashkaPtr moveShashka(std::int32_t fi, std::int32_t ti);
    bool moveShashka(const ZQMShashkaPtr& shashka, std::int32_t fi, std::int32_t ti);

    // Ways for this turn: from `begin` a piece may go on to `end`, and captures what stands on `del`; -1 is `end`
    // itself. The game can give each an id.
    void pathAdd(const std::string& begin, std::int32_t end) { add(begin, end); }
    void pathAddWithId(const std::string& begin, std::int32_t end, std::int32_t pathIds);
    void pathWithDelAdd(const std::string& begin, std::int32_t end, std::int32_t del);
    void pathWithDelAddWithId(const std::string& begin, std::int32_t end, std::int32_t pathIds, std::int32_t del);

    /// Lets the player choose a piece that has a way.
    void activateShashkas();
    void deActivateShashkasExcept(const ZQMShashkaPtr& shashka);
    /// He chose the piece there; then a cell that it goes to.
    void stepNextShashka(std::int32_t frm);
    void stepNextCell(std::int32_t to);
    /// He gave the piece up before its first step.
    void dropPath();
    /// The turn is over; its steps are still played. Not from within a hook of a step: that one is not queued yet.
    void stepComplete();

    // For the game: a step was chosen, a way is at its end, both with the id of theirs when there are any; what a step
    // captures; everything has been played.
    virtual void onStepEnd(std::int32_t from, std::int32_t to) {}
    virtual void onStepEndWithId(std::int32_t from, std::int32_t to, std::int32_t pathId) {}
    virtual void onPathEnd(const std::string& path) {}
    virtual void onPathEndWithId(const std::string& path, std::int32_t pathId) {}
    virtual void onShashkaDel(const std::string& path);
    virtual void doOnTheEndOfMoves(ZQEvent& event) {}

    IZQVBoard* m_view() const { return view_; }
    void m_view(IZQVBoard* view);
    /// The side it is played from, a ZQMShashka::Color.
    std::int32_t m_color() const { return color_; }
    void m_color(std::int32_t color);
    bool isWhite() const { return color_ == ZQMShashka::White; }
    bool isBlack() const { return color_ == ZQMShashka::Black; }

    using Cells = std::vector<std::int32_t>;
    /// A step captures before the piece moves, or after.
    bool m_delBeforeMove = true;
    engine::WeakRef<ZQMGame> m_model;
    /// Made by the game: cell i stands at position i.
    std::vector<ZQMBoardCellPtr> m_cells;
    std::int32_t m_length;
    /// The chosen piece, and its way so far.
    ZQMShashkaPtr m_shashka;
    Cells m_path;
    std::map<std::string, Cells> m_pathesLibrary;
    std::map<std::string, std::int32_t> m_pathIds, m_dels;
    std::vector<std::shared_ptr<ZQMBoardMove>> m_steps;

private:
    bool add(const std::string& begin, std::int32_t end);
    std::int32_t idOf(const std::string& path, const std::string& step) const;
    const Cells* next() const;
    void eachFirst(const std::function<void(const ZQMShashkaPtr&)>& step) const;
    void light(const Cells& cells, bool active) const;
    void forget();
    void update();
    void onTick(ZQEvent& e);

    engine::WeakRef<IZQVBoard> view_;
    std::int32_t color_ = ZQMShashka::White;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQMBoard;
