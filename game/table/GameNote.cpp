/*
 * Puts a note over the main window and takes it away after a delay, or earlier if engineUpdate()
 * finds that the player has entered another game or logged out.
 */
#include "game/table/GameNote.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/FilledText.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "screens/ZQSCategory.h"
#include "screens/ZQSGame.h"
#include "session/ZQSession.h"
#include "ui/ZQNavigatorBase.h"

static const auto declaration =
    engine::Class<GameNote>("GameNote").base<ZQVObject>().field("m_text", &GameNote::m_text);

void GameNote::waits(const std::string& handle) {
    static const engine::Template<GameNote> sheet("GameNote");
    // Who is logged out has no balance either.
    if (!ZQApplication::app()->session()->isLogon()) return;
    const auto* root = ZQVRoot::current();
    auto* note = root ? sheet->instantiate<GameNote>(root->MainWindow) : nullptr;
    if (!note) return;
    // The division drops the remainder: a fare of 2550 reads as 25.
    note->m_text->setText(filledText(
        ZQSCategory::isFare() ? "game.waits" : "game.waits_for_chips",
        {{"#name#", note->localizable("games." + handle)}, {"#chips#", std::to_string(ZQSCategory::fare / 100)}}));
    note->callLater(&GameNote::end, 6);
}

void GameNote::engineUpdate() {
    auto* navigator = ZQNavigatorBase::navigator();
    const bool plays = navigator && dynamic_cast<ZQSGame*>(navigator->LastSceneInStack());
    // The note may appear while the left game's scene is still on the stack. Only after a scene
    // without a game has set m_left does a game's scene end the note.
    if ((plays && m_left) || !ZQApplication::app()->session()->isLogon()) return end();
    m_left = m_left || !plays;
}
