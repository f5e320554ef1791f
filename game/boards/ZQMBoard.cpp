/*
 * Keeps a turn in two parts: the path being chosen, and the steps being played. The game fills the
 * path library, activateShashkas() marks the pieces that begin a path, then stepNextShashka() and
 * stepNextCell() grow m_path cell by cell, each time looking up the joined path in the library.
 * Every chosen step goes into m_steps, which onTick() plays in order. stepComplete() clears only
 * the first part, so queued steps outlive the choice.
 */
#include "game/boards/ZQMBoard.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "game/table/ZQMGame.h"

namespace ZQ::Game::Common::Board {

namespace {
template <class Cells>
std::string joined(const Cells& cells, std::string_view separator) {
    return fmt::format("{}", fmt::join(cells, separator));
}
std::string stepKey(const std::string& begin, std::int32_t end) {
    return fmt::format("{},{}", begin, end);
}
}  // namespace

bool ZQMBoard::create() {
    m_path.clear();
    eventUnsignAll();
    const std::string tick = uniqueEvent("nardi_board");
    eventSign(tick, &ZQMBoard::onTick);
    eventSchedule(tick, 0, 100, 0);
    return onCreate();
}

void ZQMBoard::destroy() {
    eventUnsignAll();
    eventUnscheduleAll();
    for (const auto& cell : std::vector(m_cells))
        if (cell->m_board() == this) cell->destroy();
    m_model = nullptr;
    m_cells.clear();
    forget();
    onDestroy();
    m_view(nullptr);
}

void ZQMBoard::clean() {
    for (const auto& cell : std::vector(m_cells))
        if (cell->m_board() == this) cell->clean();
    forget();
    update();
}

void ZQMBoard::forget() {
    stepComplete();
    m_steps.clear();
}

void ZQMBoard::stepComplete() {
    m_path.clear();
    m_dels.clear();
    m_pathesLibrary.clear();
    m_pathIds.clear();
    m_shashka = nullptr;
}

void ZQMBoard::update() {
    if (view_) view_->update();
}

void ZQMBoard::m_view(IZQVBoard* view) {
    if (view == view_.get()) return;
    changeView(view_, view, this);
    update();
}

void ZQMBoard::m_color(std::int32_t color) {
    if (color == color_) return;
    color_ = color;
    update();
}

ZQMBoardCellPtr ZQMBoard::cell(std::int32_t i) const {
    // A negative number turns into a huge one here, so the one size test refuses it too: cell(-1)
    // is null.
    const auto at = static_cast<std::size_t>(i);
    return at < m_cells.size() ? m_cells[at] : nullptr;
}

ZQMShashkaPtr ZQMBoard::shashka(std::int32_t i) const {
    const auto cell = this->cell(i);
    return cell ? cell->shashka() : nullptr;
}

ZQMShashkaPtr ZQMBoard::addShashka(std::int32_t i, const ZQMShashkaPtr& shashka) {
    if (const auto cell = this->cell(i)) cell->addShashka(shashka);
    return shashka;
}

ZQMShashkaPtr ZQMBoard::delShashka(std::int32_t i) {
    auto top = shashka(i);
    if (top) cell(i)->delShashka(top);
    return top;
}

ZQMShashkaPtr ZQMBoard::moveShashka(std::int32_t fi, std::int32_t ti) {
    const auto top = shashka(fi);
    return moveShashka(top, fi, ti) ? top : nullptr;
}

bool ZQMBoard::moveShashka(const ZQMShashkaPtr& shashka, std::int32_t fi, std::int32_t ti) {
    const auto from = cell(fi), to = cell(ti);
    if (!from || !to || !from->isShashka(shashka)) return false;
    to->addShashka(shashka);
    return true;
}

bool ZQMBoard::add(const std::string& begin, std::int32_t end) {
    Cells& ends = m_pathesLibrary[begin];
    const bool added = std::find(ends.begin(), ends.end(), end) == ends.end();
    if (added) ends.push_back(end);
    logMsg(fmt::format("<color=green><b>pathAdd {}</b></color> begin = {} end = {} ends = {}", className(), begin, end,
                       joined(ends, ";")));
    return added;
}

void ZQMBoard::pathAddWithId(const std::string& begin, std::int32_t end, std::int32_t pathIds) {
    // A path added twice keeps its first id, because add() returns true only for a new end.
    if (add(begin, end)) m_pathIds[stepKey(begin, end)] = pathIds;
}

void ZQMBoard::pathWithDelAdd(const std::string& begin, std::int32_t end, std::int32_t del) {
    add(begin, end);
    // The key is the whole path with its new cell: begin "12", end 16 and del -1 store 16 under
    // "12,16", where onShashkaDel() looks it up.
    m_dels[stepKey(begin, end)] = del == -1 ? end : del;
}

void ZQMBoard::pathWithDelAddWithId(const std::string& begin, std::int32_t end, std::int32_t pathIds,
                                    std::int32_t del) {
    // The id must come first. pathWithDelAdd() adds the path too, and pathAddWithId() would then
    // take it for a known one and drop the id.
    pathAddWithId(begin, end, pathIds);
    pathWithDelAdd(begin, end, del);
}

void ZQMBoard::eachFirst(const std::function<void(const ZQMShashkaPtr&)>& step) const {
    // Only a text without a comma is a beginning: "12" is taken, "12,16" isn't. Beginnings on an
    // empty or missing cell are skipped, so `step` isn't called with null.
    for (const auto& [path, ends] : m_pathesLibrary)
        if (const auto top = path.find(',') == std::string::npos ? shashka(ZQCommon::stringToInt(path)) : nullptr)
            step(top);
}

void ZQMBoard::activateShashkas() {
    logMsg(fmt::format("<color=red><b>activateShashkas-{}</b></color>", m_pathesLibrary.size()));
    eachFirst([](const auto& first) { first->m_active(true); });
}

void ZQMBoard::deActivateShashkasExcept(const ZQMShashkaPtr& shashka) {
    logMsg("<color=red><b>deActivateShashkasExcept</b></color>");
    eachFirst([&](const auto& first) {
        if (first != shashka) first->m_active(false);
    });
}

/// The cells that the chosen path may go on to. Null at its end.
const ZQMBoard::Cells* ZQMBoard::next() const {
    const auto found = m_pathesLibrary.find(joined(m_path, ","));
    return found == m_pathesLibrary.end() ? nullptr : &found->second;
}

void ZQMBoard::light(const Cells& cells, bool active) const {
    for (const std::int32_t number : cells)
        if (const auto cell = this->cell(number)) cell->m_active(active);
}

void ZQMBoard::stepNextShashka(std::int32_t frm) {
    logMsg("<color=red><b>stepNextShashka</b></color>");
    const auto found = m_pathesLibrary.find(std::to_string(frm));
    // stepNextCell() leaves m_path filled at the end of a path, so no other piece can be chosen
    // until something clears it, as stepComplete() does.
    if (!m_path.empty() || found == m_pathesLibrary.end()) return;
    const Cells ends = found->second;
    logMsg(fmt::format("<color=green><b>stepNextShashka {}</b></color> ends = {}", className(), joined(ends, ";")));
    if (ends.empty()) return;
    m_path.push_back(frm);
    m_shashka = shashka(frm);
    if (m_shashka) m_shashka->m_select(true);
    logMsg("<color=red><b>NextShashka2</b></color>");
    light(ends, true);
    deActivateShashkasExcept(m_shashka);
}

void ZQMBoard::stepNextCell(std::int32_t to) {
    const Cells* offered = m_path.empty() ? nullptr : next();
    if (!offered || std::find(offered->begin(), offered->end(), to) == offered->end()) return;
    const Cells ends = *offered;
    const std::int32_t from = m_path.back();
    m_path.push_back(to);
    const std::string path = joined(m_path, ",");
    deActivateShashkasExcept(nullptr);
    light(ends, false);
    // The hook runs before next() is asked again, so paths that it adds from here are offered at
    // once. A single id in the library selects the variants with ids for all steps; they get 0
    // where idOf() finds none.
    if (m_pathIds.empty())
        onStepEnd(from, to);
    else
        onStepEndWithId(from, to, idOf(path, stepKey(std::to_string(from), to)));
    if (const Cells* further = next()) {
        light(*further, true);
    } else {
        if (m_shashka) m_shashka->m_select(false);
        m_pathIds.empty() ? onPathEnd(path) : onPathEndWithId(path, idOf(path, path));
    }
    // The move names no piece, so it takes the top one of its first cell only when it is played,
    // after the steps queued before it.
    const auto move = std::make_shared<ZQMBoardMove>();
    move->m_cellFrom = cell(from);
    move->m_cellTo = cell(to);
    // A capture takes whatever is on top of its cell when it is played. If it shares a cell with
    // the move, this order decides which piece goes.
    if (m_delBeforeMove) onShashkaDel(path);
    m_steps.push_back(move);
    if (!m_delBeforeMove) onShashkaDel(path);
}

std::int32_t ZQMBoard::idOf(const std::string& path, const std::string& step) const {
    // The whole path wins over its last step: for "12,16,20" that key is tried first, then
    // "16,20".
    for (const auto& key : {path, step})
        if (const auto found = m_pathIds.find(key); found != m_pathIds.end()) return found->second;
    return 0;
}

void ZQMBoard::onShashkaDel(const std::string& path) {
    const auto del = m_dels.find(path);
    if (del == m_dels.end()) return;
    if (const auto cell = this->cell(del->second)) m_steps.push_back(std::make_shared<ZQMShashkaDel>(cell));
}

void ZQMBoard::dropPath() {
    logMsg("<color=red><b>dropPath</b></color>");
    if (m_path.empty()) return;
    // Cut back to its first cell, the path makes next() return the cells that stepNextShashka()
    // lit. It can be cleared only after that lookup.
    m_path.resize(1);
    if (const auto first = shashka(m_path.front())) first->m_select(false);
    m_shashka = nullptr;
    if (const Cells* ends = next()) light(*ends, false);
    activateShashkas();
    m_path.clear();
}

void ZQMBoard::onTick(ZQEvent& e) {
    // A tick does at most one thing: it starts a step, waits for it, or removes it once it is
    // over. A capture and a move thus take at least four ticks, and removing the last step calls
    // doOnTheEndOfMoves().
    for (std::size_t i = 0; i < m_steps.size(); ++i) {
        const auto step = m_steps[i];
        if (!step->m_begin && step->m_end) continue;
        if (!step->m_begin) return step->execute();
        if (!step->isOver()) return;
        m_steps.erase(m_steps.begin() + static_cast<std::ptrdiff_t>(i));
        if (m_steps.empty()) doOnTheEndOfMoves(e);
        return;
    }
}

}  // namespace ZQ::Game::Common::Board
