/*
 * Derives from a table what screens show for it: texts, badge, and the buttons to watch and to
 * play. canPlay() decides whether the player may take part, and both the text on the button and
 * the choice of button rest on it. Session and navigator are asked anew at each call, so callers
 * must refresh the look when these change.
 */
#include "screens/TableLook.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "engine/Image.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "social/profiles/StatusLook.h"

std::string TableLook::level(const ZQMTable& table) {
    // Without a colon, find() gives npos and the whole status is returned: "3:x" gives "3", and
    // "3" stays "3".
    return table.m_status.substr(0, table.m_status.find(':'));
}

bool TableLook::isOrdinary(const ZQMTable& table) {
    return !StatusLook::ofTable(table.m_status);
}

bool TableLook::hasSeat(const ZQMTable& table) {
    return table.playerById(ZQApplication::app()->session()->id()) != nullptr;
}

bool TableLook::canPlay(const ZQMTable& table) {
    // The seat is checked first: a player who has one needs neither a free place nor the balance
    // for the bet.
    return hasSeat(table) || (table.m_placeFree > 0 && ZQApplication::app()->session()->balance() >= table.m_bet);
}

const char* TableLook::lockedKey(const ZQMTable& table) {
    if (canPlay(table) || ZQApplication::app()->navigator()->isGame()) return "quick.JoinButtonLabel";
    return table.m_placeFree > 0 ? "quick.noChips" : "quick.noSeat";
}

std::string TableLook::bet(const ZQMTable& table) {
    return ZQCommon::moneyFormatted(table.m_bet / 100);
}

std::string TableLook::time(const ZQMTable& table) {
    // A game time of 0 gives way to the turn time.
    return ZQCommon::timeFormatted(table.m_gameTime ? table.m_gameTime : table.m_turnTime, false);
}

std::optional<TableLook::Bonus> TableLook::bonus(const Rows& rules) {
    const std::string* status = rules.find(ZQLocalizator::text("user.status.status"));
    if (!status) return {};
    const auto parts = ZQCommon::stringToArray(*status, ",");
    // Needs two parts, name and gain; further ones are ignored.
    return parts.size() > 1 ? std::optional(Bonus{parts[0], parts[1]}) : std::nullopt;
}

void TableLook::showBadge(engine::Image* badge, const ZQMTable& table) {
    if (!badge) return;
    const auto* look = StatusLook::ofTable(table.m_status);
    // A status without a look of its own gets the ordinary badge.
    badge->setSprite((look ? look : StatusLook::of(ZQMUser::statusOrdinary))->badge());
    badge->setColor({1, 1, 1, 1});
}

void TableLook::showButtons(const Buttons& buttons, const ZQMTable* table) {
    // Both stay null without a table or with a table id of 0, and then the loop below hides all
    // the buttons.
    const engine::Object *watch = nullptr, *join = nullptr;
    if (table && table->m_id()) {
        const bool away = !ZQApplication::app()->navigator()->isGame();
        const bool locked = table->m_private;
        // The closed button wins over the password one: a private table that can't be observed
        // shows watchLock.
        watch = !away || !table->m_observe ? buttons.watchLock : locked ? buttons.watchPass : buttons.watch;
        join = !away || !canPlay(*table) ? buttons.joinLock : locked ? buttons.joinPass : buttons.join;
    }
    for (engine::Object* button :
         {buttons.watch, buttons.watchPass, buttons.watchLock, buttons.join, buttons.joinPass, buttons.joinLock})
        if (button) button->setActive(button == watch || button == join);
}
