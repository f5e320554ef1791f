/*
 * Drives a page with two tabs whose lists show the same player. setUser() hands the player to both
 * lists and opens the awards tab; a press then asks for the data again and switches what is
 * visible. In each pair, of tabs and of selection marks, one object is active and the other is
 * not.
 */
#include "social/profiles/ZQVUserAwardAchieves.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "social/profiles/KeepsakeList.h"
#include "social/profiles/KeepsakeStats.h"

static const auto declaration = engine::Class<ZQVUserAwardAchieves>("ZQVUserAwardAchieves")
                                    .base<PlayerPage>()
                                    .field("achievesTab", &ZQVUserAwardAchieves::achievesTab)
                                    .field("awardsTab", &ZQVUserAwardAchieves::awardsTab)
                                    .field("achievesSelection", &ZQVUserAwardAchieves::achievesSelection)
                                    .field("awardsSelection", &ZQVUserAwardAchieves::awardsSelection)
                                    .optional("awardStatTitle", &ZQVUserAwardAchieves::awardStatTitle)
                                    .optional("awardStatFrom", &ZQVUserAwardAchieves::awardStatFrom)
                                    .field("m_achieves", &ZQVUserAwardAchieves::m_achieves)
                                    .field("m_awards", &ZQVUserAwardAchieves::m_awards)
                                    .operation("achievesTabPress", &ZQVUserAwardAchieves::achievesTabPress)
                                    .operation("awardsTabPress", &ZQVUserAwardAchieves::awardsTabPress);

void ZQVUserAwardAchieves::onAwake() {
    engine::setText(awardStatTitle, localizable("awards.titleAward"));
    engine::setText(awardStatFrom, localizable("awards.titleFrom"));
}

void ZQVUserAwardAchieves::setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) {
    m_user = std::move(user);
    // Both lists get m_user, because the parameter is empty after the move.
    m_awards->setUser(m_user, layout);
    m_achieves->setUser(m_user);
    // Goes to showTab() directly, not through pressTab(), so opening the page does not call
    // askAgain() for lists that have just received their user.
    showTab(false);
}

void ZQVUserAwardAchieves::pressTab(bool achieves) {
    askAgain(m_user);
    showTab(achieves);
}

void ZQVUserAwardAchieves::showTab(bool achieves) {
    achievesTab->setActive(achieves);
    achievesSelection->setActive(achieves);
    awardsTab->setActive(!achieves);
    awardsSelection->setActive(!achieves);
}
