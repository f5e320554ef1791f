/*
 * Creates the game's window when the player enters, and passes the back key and the leaving of the
 * table on to it. The table holds the window by a weak reference, so each use checks first that it
 * still exists.
 */
#include "match3/ZQVMatch3Template.h"

#include "engine/Class.h"
#include "engine/Object.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ResumeHint.h"
#include "match3/ZQWMatch3.h"

namespace ZQ::Game::Match3 {

static const auto declaration = engine::Class<ZQVMatch3Template>("ZQ::Game::Match3::ZQVMatch3Template")
                                    .base<ZQVGame>()
                                    .inSomeTemplate("m_matchWindow", &ZQVMatch3Template::m_matchWindow);

void ZQVMatch3Template::onEnterAsPlayer() {
    // Entering again replaces the window, so the former one is retired first.
    if (m_match3) m_match3->retire(true);
    if (!m_matchWindow) return;
    m_match3 = m_matchWindow->object().clone(&object())->get<ZQWMatch3>();
    m_match3->initTemplate(*this);
}

/// Handles the back key before the table is left: closes the rules, or finishes a game that is over.
bool ZQVMatch3Template::closeSheet() {
    if (!m_match3) return false;
    // With the rules closed, the window decides by its answer whether the table may be left.
    if (!m_match3->m_rules || !m_match3->m_rules->active()) return m_match3->leaveWhenPaid();
    m_match3->showRules();
    return true;
}

void ZQVMatch3Template::leaving() {
    if (m_match3 && m_match3->isUnderWay()) ResumeHint::showFor(m_adapterHelper()->gameHandle());
}

void ZQVMatch3Template::onDestroy() {
    // Retired before the base class takes the table down.
    if (m_match3) m_match3->retire(true);
    ZQVGame::onDestroy();
}

}  // namespace ZQ::Game::Match3
