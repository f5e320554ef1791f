/*
 * Binds a seat's player model to the widget that shows it. setModel() detaches the old model, then
 * links the new one both ways, subscribes to its user's events and hands the user to the widget.
 * Taps come back through onUserInfo(), and destroy() undoes the links at the end.
 */
#include "game/table/ZQVGameUser.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "game/table/IZQVGame.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameUser.h"
#include "models/ZQMUser.h"
#include "social/profiles/ZQVUser.h"
#include "ui/ZQNavigatorBase.h"

static const auto declaration = engine::Class<ZQVGameUser>("ZQ::Game::Common::Place::ZQVGameUser")
                                    .base<ZQVGameObject>()
                                    .field("m_user", &ZQVGameUser::m_user);

namespace ZQ::Game::Common::Place {

void ZQVGameUser::release() {
    eventUnsignAll();
    eventUnscheduleAll();
}

void ZQVGameUser::setModel(const ZQMGameUserPtr& model) {
    if (m_user && ZQApplication::app()->isPc()) m_user->m_userInfoScreen = "ZQSUserInfo";
    // Setting the same model again stops here, so its events aren't signed twice.
    if (model == m_model) return;
    reset();
    if (const auto old = std::exchange(m_model, model)) {
        if (m_user) m_user->setUser(nullptr, true);
        reset();
        release();
        // The model may have been given to another view meanwhile, and that link must survive.
        if (old->view() == this) old->setView(nullptr);
    }
    if (!model || !model->m_user) return;
    model->setView(this);
    eventSign(model->m_user->eventStat(), &ZQVGameUser::onUpdate);
    eventSign(model->m_user->eventUpdate(), &ZQVGameUser::onUpdate);
    ZQEvent now;
    // Called once by hand, since the events only report later changes.
    onUpdate(now);
    if (!m_user) return;
    m_user->m_gameId = model->gameId();
    m_user->setUser(model->m_user, true);
    m_user->turnOnButton(true);
    // For the avatar's button and for the one over the whole seat.
    const auto touched = [self = engine::WeakRef<ZQVGameUser>(this)](const std::shared_ptr<ZQMUser>& user) {
        // The widget keeps this callback and may outlive the seat's view, so the weak reference is
        // tested on each tap.
        if (self) self->onUserInfo(user);
    };
    m_user->setAvatarButtonDelegateUser(touched);
    m_user->setUserButtonShortPressDelegate(touched);
}

void ZQVGameUser::onUpdate(ZQEvent&) {
    if (auto* game = m_place ? m_place->m_game() : nullptr; game && m_model) game->onAdd(m_model);
}

void ZQVGameUser::onUserInfo(const std::shared_ptr<ZQMUser>& user) {
    if (!user || user->m_id() < 1) return;  // there is no profile of such a player
    auto* seat = m_place ? m_place->m_model() : nullptr;
    auto* game = m_place ? m_place->m_game() : nullptr;
    if (seat && seat->isMyPlace())
        eventSend("/event/game/info", "info");
    else if (game && game->canOpenProfileMenu())
        game->openProfileMenu(user);
    else if (auto* navigator = ZQNavigatorBase::navigator())
        navigator->gotoScene(m_user ? m_user->m_userInfoScreen : "ZQSUserInfo", user);
}

void ZQVGameUser::reset() {
    if (m_user) m_user->reset();
}

void ZQVGameUser::destroy() {
    reset();
    release();
    // Cleared before the view is compared, so m_model is empty whichever view the model points to.
    if (const auto model = std::exchange(m_model, nullptr); model && model->view() == this) model->setView(nullptr);
    m_place = nullptr;
}

}  // namespace ZQ::Game::Common::Place
