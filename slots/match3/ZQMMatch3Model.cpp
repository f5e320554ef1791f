/*
 * Plays a match-3 round locally while the server plays the same one. initFromInfo() sets the round
 * up from a node, swapBalls() makes a move on the board and sends it, and onBonusTurnMake() takes
 * over the server's colour index, score and moves before the move continues. The booster counts
 * lie outside the round, in a static table by player, so a new model finds them as the last one
 * left them.
 */
#include "slots/match3/ZQMMatch3Model.h"

#include <fmt/format.h>

#include <map>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/adapters/ZQGameCentralized.h"
#include "session/ZQSession.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotSpinResult.h"

namespace ZQ::Slot::Match3 {

ZQMMatch3Model::ZQMMatch3Model() : Match3Model(Match3Rules::round()) {
    eventSign(ZQES::eBonusTurnOffer, &ZQMMatch3Model::onBonusTurnOffer);
    eventSign(ZQES::eBonusTurnMake, &ZQMMatch3Model::onBonusTurnMake);
    eventSign(ZQES::eSpinStart, &ZQMMatch3Model::onSpinStart);
}

void ZQMMatch3Model::chestSet(const ZQData& node) {
    // Without the attribute the earlier chest state stays; a score of 0 that is present still
    // counts as a result.
    if (!node.isAttr("chest_score")) return;
    m_isChestScore = true;
    m_chestScoreResult = node.attrLong("chest_score");
}

void ZQMMatch3Model::initFromInfo(const ZQData& info) {
    sizeSet(info.attrInt("width"), info.attrInt("height"));
    m_colors = info.attrInt("colors");
    m_price = info.attrInt("start_coins");
    m_step = info.attrInt("step");
    m_steps = info.attrInt("steps");
    m_score = m_scoreServer = info.attrInt("score");
    m_currentIndex = info.attrInt("index_color");
    m_doublewin = info.attrDouble("doublewin");
    m_insteadSteps = 0;
    // The chest state of the last round is cleared before chestSet(), which writes only if the
    // node has a score. In the other order, a score in `info` would be lost.
    m_isChestScore = m_isInsteadSteps = false;
    m_chestScoreResult = 0;
    chestSet(info);
    fillCachedColor(ZQCommon::arrayToListInt(ZQCommon::stringToArray(info.attr("cached_colors").value_or(""), ",")));
    const auto board = info.attr("board");
    initBoard(board ? std::optional(ZQMMatch3Board(m_width, m_height, *board)) : std::nullopt);
    // Sent last, because listeners read the finished model: the window takes its moves, win and
    // board from it.
    eventSend(eInit, this);
}

void ZQMMatch3Model::initFromNumbers(const std::vector<std::int32_t>& numbers) {
    constexpr const char* names[] = {"width", "height", "colors", "start_coins",
                                     "step",  "steps",  "score",  "index_color"};
    const auto info = zqData("info");
    // Numbers are matched to names by position. Six of them end with "steps" and leave out "score"
    // and "index_color"; those after the eighth are ignored.
    for (std::size_t i = 0; i < std::min(numbers.size(), std::size(names)); ++i) info->attrAdd(names[i], numbers[i]);
    initFromInfo(*info);
}

bool ZQMMatch3Model::swapBalls(const Swap& swap) {
    resetMove();
    if (!isAllowed(swap)) return false;
    // The move is counted at once, and the server's answer later replaces the number.
    --m_step;
    firstLevel(swap, true);
    const auto turn = zqData("turn");
    turn->attrAdd("place", 1);
    turn->attrAdd("action", "swap");
    turn->attrAdd("first", fmt::format("{},{}", swap.fx, swap.fy));
    turn->attrAdd("second", fmt::format("{},{}", swap.sx, swap.sy));
    eventSend(ZQ::Game::ZQGameCentralizedSlot::eventTurnSend, turn);
    return true;
}

bool ZQMMatch3Model::cellDel(std::int32_t x, std::int32_t y) {
    setBoosterCellDel(true);
    // Deleting a cell is a swap of the cell with itself: cell 2,5 is sent with "2,5" as both first
    // and second. It therefore costs a move like other swaps.
    return m_isCellDel && swapBalls({x, y, x, y});
}

void ZQMMatch3Model::onBonusTurnOffer(ZQEvent& e) {
    const auto* bonus = e.m_data.as<ZQData>();
    const std::int32_t id = bonus ? bonus->attrInt("id") : 0;
    // Missing data gives the id 0 and ends here, so `bonus` is not null below.
    if (id != ID_BONUS && id != ID_GAMBLE) return;
    if (const ZQDataPtr info = bonus->node("info")) {
        m_bonusId = id;
        initFromInfo(*info);
    }
    // This must follow initFromInfo(), which sets m_step from the info; the value in the turn
    // wins.
    m_step = bonus->attrInt("turn.step");
    if (const ZQDataPtr turn = bonus->node("turn")) chestSet(*turn);
}

void ZQMMatch3Model::onBonusTurnMake(ZQEvent& e) {
    const auto* bonus = e.m_data.as<ZQData>();
    const std::int32_t id = bonus ? bonus->attrInt("id") : 0;
    const ZQDataPtr turn = id == ID_BONUS || id == ID_GAMBLE ? bonus->node("turn") : nullptr;
    if (!turn) return;
    m_currentIndex = turn->attrInt("index_color");
    m_scoreServer = turn->attrLong("score");
    m_step = turn->attrInt("step");
    chestSet(*turn);
    if (turn->isAttr("chest_score")) m_insteadSteps = turn->attrInt("instead_steps");
    // The colour index has to be set by now, since the board refills from it.
    swapContinue(true);
    // If the local score is 120 and the server's 130, the board is printed for comparison and the
    // round goes on with 130.
    if (m_score != m_scoreServer) printTestBoard(fmt::format("score {} is {} for the server", m_score, m_scoreServer));
    m_score = m_scoreServer;
    eventSend(events().eModelTurnEnd, m_multi);
}

// Boosters that the machine wins count from its first spin on, since a table that is joined again reports its last win
// once more.
void ZQMMatch3Model::onSpinStart(ZQEvent&) {
    eventSign("/event/match3/booster/add", &ZQMMatch3Model::onBoosterAdd);
}

void ZQMMatch3Model::onBoosterAdd(ZQEvent& e) {
    auto* win = e.m_data.as<Slots::ZQMSlotSpinResultComb>();
    // Boosters are numbered from 1 to 6, so element 0 of the seven is not used.
    if (!win || win->m_boosterId < 1 || win->m_boosterId > 6) return;
    // The new total also goes back into the win that the event carries.
    win->m_boosterCount = ++boosters()[static_cast<std::size_t>(win->m_boosterId)];
}

std::array<std::int32_t, 7>& ZQMMatch3Model::boosters() {
    // The map is never destroyed, so it can be used until the process ends. A new player starts
    // with zeros, and references to entries stay valid when others are added.
    static auto& players = *new std::map<std::int32_t, std::array<std::int32_t, 7>>;
    return players[ZQApplication::app()->session()->id()];
}

std::int32_t ZQMMatch3Model::boosterCount(std::int32_t id) const {
    return id >= 1 && id <= 6 ? boosters()[static_cast<std::size_t>(id)] : 0;
}

void ZQMMatch3Model::boosterUse(std::int32_t id) {
    // boosterCount() gives 0 for numbers outside 1 to 6, so this test covers the index as well as
    // a count that is used up.
    if (boosterCount(id) > 0) --boosters()[static_cast<std::size_t>(id)];
}

}  // namespace ZQ::Slot::Match3
