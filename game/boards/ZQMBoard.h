#pragma once
#include <map>

#include "game/boards/ZQMBoardMove.h"
#include "game/table/Names.h"

namespace ZQ::Game::Common::Board {

/// The board of a game like checkers or backgammon, without its rules. For each turn the game adds the paths that
/// pieces may take. The player chooses a piece and one cell after the other, and the chosen steps are played one by
/// one.
///
/// A path is a text, its cells joined by commas: "12" begins on cell 12, and "12,16" has gone on to 16.
class ZQMBoard : public ZQMGameObject {
public:
    explicit ZQMBoard(std::int32_t length = 0) : m_length(length) {}
    using ZQMGameObject::create;
    /// From now on the steps are played. A destroyed board can be created again.
    bool create() override;
    void destroy() override;
    /// Removes all pieces and paths.
    void clean();

    ZQMBoardCellPtr cell(std::int32_t i) const;
    /// The top piece of a cell.
    ZQMShashkaPtr shashka(std::int32_t i) const;
    ZQMShashkaPtr addShashka(std::int32_t i, const ZQMShashkaPtr& shashka);
    ZQMShashkaPtr delShashka(std::int32_t i);
    ZQMShashkaPtr moveShashka(std::int32_t fi, std::int32_t ti);
    bool moveShashka(const ZQMShashkaPtr& shashka, std::int32_t fi, std::int32_t ti);

    // Add paths for this turn: from `begin` a piece may go on to `end`, and captures what stands on `del`; -1 stands
    // for `end`. The game can give each an id.
    void pathAdd(const std::string& begin, std::int32_t end) { add(begin, end); }
    void pathAddWithId(const std::string& begin, std::int32_t end, std::int32_t pathIds);
    void pathWithDelAdd(const std::string& begin, std::int32_t end, std::int32_t del);
    void pathWithDelAddWithId(const std::string& begin, std::int32_t end, std::int32_t pathIds, std::int32_t del);

    /// Lets the player choose among the pieces that have a path.
    void activateShashkas();
    void deActivateShashkasExcept(const ZQMShashkaPtr& shashka);
    /// Called when the player has chosen the piece on cell `frm`.
    void stepNextShashka(std::int32_t frm);
    /// Called when the player has chosen the next cell of the piece's path.
    void stepNextCell(std::int32_t to);
    /// The player gave the piece up before its first step.
    void dropPath();
    /// Ends the turn; its steps are still played. Don't call it from a hook of a step, since that step isn't queued
    /// yet.
    void stepComplete();

    // Hooks for the game. onStepEnd() is called when a step was chosen, onPathEnd() at the end of a path,
    // onShashkaDel() for what a step captures, and doOnTheEndOfMoves() when all steps have been played. If paths have
    // ids, the variants with an id are called instead.
    virtual void onStepEnd(std::int32_t from, std::int32_t to) {}
    virtual void onStepEndWithId(std::int32_t from, std::int32_t to, std::int32_t pathId) {}
    virtual void onPathEnd(const std::string& path) {}
    virtual void onPathEndWithId(const std::string& path, std::int32_t pathId) {}
    virtual void onShashkaDel(const std::string& path);
    virtual void doOnTheEndOfMoves(ZQEvent& event) {}

    IZQVBoard* m_view() const { return view_; }
    void m_view(IZQVBoard* view);
    /// The side that the board is played from, a ZQMShashka::Color.
    std::int32_t m_color() const { return color_; }
    void m_color(std::int32_t color);
    bool isWhite() const { return color_ == ZQMShashka::White; }
    bool isBlack() const { return color_ == ZQMShashka::Black; }

    using Cells = std::vector<std::int32_t>;
    /// Whether a step captures before the piece moves, or after.
    bool m_delBeforeMove = true;
    engine::WeakRef<ZQMGame> m_model;
    /// Created by the game: cell i stands at position i.
    std::vector<ZQMBoardCellPtr> m_cells;
    std::int32_t m_length;
    /// The chosen piece, and its path so far.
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
