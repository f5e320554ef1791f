/*
 * Shows pages about one player and loads them again after a refusal. A page keeps a flag that
 * reportRefusal() sets for a part inside it and fail() sets for its own data; askAgain() takes the
 * flag and calls setUser() once more. The scenes give their page the player from the context, or
 * else the own one, and the layout to block meanwhile.
 */
#include "social/profiles/PlayerPage.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "ui/Errors.h"

static const auto page = engine::Class<PlayerPage>("PlayerPage").base<ZQVObject>();
static const auto pageScene = engine::Class<PlayerPageScene>("PlayerPageScene")
                                  .base<ZQVSceneBase>()
                                  .inSomeTemplate("m_page", &PlayerPageScene::m_page)
                                  .field("m_title", &PlayerPageScene::m_title);
static const auto giftScene = engine::Class<ZQSUserGift>("ZQSUserGift").base<PlayerPageScene>();
static const auto awardScene = engine::Class<ZQSUserAward>("ZQSUserAward").base<PlayerPageScene>();

void leaveOut(const ZQVObject& view) {
    const auto* layout = view.object().findAbove<ZQVLayout>();
    if (layout && layout->m_scene) layout->m_scene->removeFromNavigator();
}

void PlayerPage::reportRefusal(const ZQVObject& part) {
    if (auto* page = part.object().findAbove<PlayerPage>()) page->failed_ = true;
}

void PlayerPage::askAgain(std::shared_ptr<ZQMUser> user) {
    if (isWritten()) return;
    bool refused = false;
    // A refusal in a nested page reloads this one as a whole. The |= evaluates its right side each
    // time, so the later flags are cleared too.
    for (auto* page : object().findAll<PlayerPage>()) refused |= std::exchange(page->failed_, false);
    if (refused) setUser(std::move(user), nullptr);
}

void PlayerPage::fail(Waiting& waiting, engine::Text* place, std::int64_t error) {
    failed_ = true;
    // Without a wait the error is just a text on the page, and the scene stays reachable by going
    // back.
    if (!waiting.isWait()) return engine::setText(place, errorText(error));
    waiting.fail(error);
    leaveOut(*this);
}

void PlayerPageScene::OnZQSceneCreate() {
    setCaption(localizable(m_title));
    const auto user = m_context.share<ZQMUser>();
    if (m_page) m_page->setUser(user ? user : ZQMUser::zqMe(), m_layout);
}

void ZQSUserGift::OnZQSceneCreate() {
    hideGiftButton();
    turnOffGiftNotification();
    PlayerPageScene::OnZQSceneCreate();
}

void ZQSUserAward::OnZQSceneCreate() {
    hideAwardButton();
    turnOffAwardNotification();
    PlayerPageScene::OnZQSceneCreate();
}
