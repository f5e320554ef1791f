/*
 * Clones rows that show a user, gives them users and checks which parts appear, on a logged-on
 * client with the game server in the same process. Data from the server arrives only while `house`
 * lets frames pass, so a check right after `setUser` sees what the call did by itself. Other
 * events are sent by hand through `recorder`, which also logs the ones it listens to. `take()`
 * empties that log, so later checks in a test depend on the earlier ones.
 */
#include "social/profiles/ZQVUser.h"

#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "localserver/Server.h"
#include "models/ZQMUser.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/ZQVAvatar.h"
#include "social/profiles/ZQVProject.h"
#include "social/profiles/ZQVRating.h"
#include "social/profiles/ZQVRelation.h"
#include "tests/support/Online.h"

namespace {

struct Widget : Player {
    static ZQVUser* row() { return engine::templates::find("UserRow")->clone()->get<ZQVUser>(); }
    static bool shown(const engine::Component* part) { return part->object().active(); }
    /// Returns a user whose minimal data has come.
    std::shared_ptr<ZQMUser> known(int id) {
        // Waits up to ten simulated seconds, the default of `until`. A failed wait is reported,
        // but the user is still returned and the test goes on.
        auto user = ZQMUser::zqUser(id);
        user->queryMinimal();
        EXPECT_TRUE(house.until([&] { return user->isValid(ZQMUser::dataMinimal); }));
        return user;
    }
};

TEST_F(Widget, AsksForWhatIsMissingAndFillsItself) {
    auto* view = row();
    const auto user = ZQMUser::zqUser(1022);
    // Listening starts before `setUser`, so that nothing the call sets off is missed.
    recorder.listen(user->eventPostUpdate());
    view->setUser(user, false);
    // No frame has passed since `setUser`, so the row must still show its loading mark and no
    // face.
    EXPECT_TRUE(view->object().find("load")->active());
    EXPECT_FALSE(shown(view->m_avatar));
    ASSERT_TRUE(house.until([&] { return shown(view->m_avatar->m_mainImage); }));
    EXPECT_EQ(view->nick()->text(), user->m_nick());
    EXPECT_EQ(view->m_rating->m_levelLabel->text(), std::to_string(user->m_level()));
    EXPECT_TRUE(shown(view->touchButton));
    EXPECT_FALSE(recorder.take().empty());

    // The log was emptied just above and no frame passes here, so an entry could only come from
    // this call. The same user without the flag must not fill the row again.
    view->setUser(user, false);
    EXPECT_TRUE(recorder.take().empty());
    view->setUser(user, true);  // fresh data: filled inside the call
    EXPECT_EQ(recorder.take().size(), 1u);

    // The `||` demands that the three parts are hidden together; a single one still shown fails
    // the check.
    recorder.eventSend(user->eventMinimal(), {}, 1);
    EXPECT_FALSE(shown(view->m_avatar) || shown(view->nick()) || shown(view->touchButton));
    // No `setUser` follows the reset, so the row must still listen to its user for the next event
    // to bring the parts back.
    view->reset();
    recorder.eventSend(user->eventMinimal());
    EXPECT_TRUE(shown(view->m_avatar) && shown(view->m_relation));

    // The minimal data of 1001 is there before `setUser`, so the nick can be checked without a
    // frame. The picture must be hidden until his own comes, or the face of 1022 would stand
    // beside the new name.
    const auto next = known(1001);
    view->setUser(next, false);
    EXPECT_EQ(view->nick()->text(), next->m_nick());
    EXPECT_FALSE(shown(view->m_avatar->m_mainImage)) << "that of the one before";

    // Without a user the row must ignore events about the former one, and must let go of his
    // sprite as well as hide it.
    view->setUser(nullptr, false);
    recorder.eventSend(user->eventMinimal());
    EXPECT_FALSE(shown(view->m_avatar));
    EXPECT_EQ(view->m_avatar->m_mainImage->overrideSprite(), nullptr);
}

/// Shows another user as soon as an event about the first one comes, like screens that rebuild their lists.
class Screen : public ZQObject {
public:
    void listen(const std::string& event) { eventSign(event, &Screen::onUser); }
    // Swaps the row's user while the event is still being handled, so the row's own handler may
    // find another user, or none, in the middle of its work.
    void onUser(ZQEvent&) { view->setUser(next, true); }

    ZQVUser* view = nullptr;
    std::shared_ptr<ZQMUser> next;
};

TEST_F(Widget, MayLoseItsUserDuringAnEvent) {
    const auto user = known(1022);
    Screen screen;
    screen.view = row();
    screen.listen(user->eventMinimal());
    screen.listen(user->eventAvatarDownloaded());
    // Covers a swap to no user and one to a user whose data this test hasn't waited for. The first
    // user is set again in each turn, as the turn before left the row with another. The avatar
    // must stay hidden both times, because no frame passes in which new data could come.
    for (const auto& next : {std::shared_ptr<ZQMUser>(), ZQMUser::zqUser(1033)}) {
        screen.view->setUser(user, true);
        screen.next = next;
        recorder.eventSend(user->eventMinimal());
        recorder.eventSend(user->eventAvatarDownloaded());
        EXPECT_FALSE(shown(screen.view->m_avatar));
    }
}

TEST_F(Widget, TheOwnPictureChangesWhenTheServerSaysSo) {
    const auto me = ZQMUser::zqMe();
    row()->setUser(me, true);
    house.run(1);  // the player's data comes as well, and names the old avatar
    ASSERT_TRUE(me->m_avatarImage());
    house.server().control("push /lobby/avatar_refresh <user avatar=\"7\"/>");
    // The number may become 7 before the new picture has loaded, so both are awaited.
    EXPECT_TRUE(house.until([&] { return me->m_avatar() == 7 && me->m_avatarImage(); }));
}

TEST_F(Widget, TheStatusTakesTheProjectsPlace) {
    auto* view = row();
    const auto user = known(1022);
    // Status 8 is the one with an icon. Status 6 comes after it to prove that the icon is taken
    // away again and the project returns: the sprite is null, alpha is 0 and `m_project` is shown.
    for (const auto& [status, icon] :
         {std::pair{1, ""}, {4, ""}, {8, "statuses/ui_navbar_icon_status_club"}, {6, ""}}) {
        user->m_status(status);
        view->setUser(user, true);
        const auto sprite = view->m_status->overrideSprite();
        EXPECT_EQ(sprite ? sprite->name : "", icon);
        EXPECT_EQ(view->m_status->color().a, sprite ? 1 : 0);
        EXPECT_EQ(shown(view->m_project), !sprite);
    }
    // From here on `setUser` isn't called again, so the icon can change only through what the
    // server sends.
    view->setUser(ZQMUser::zqMe(), false);
    house.server().control("status 5");
    EXPECT_TRUE(house.until([&] { return view->m_status->overrideSprite() != nullptr; }));
    house.server().control("status 1");
    EXPECT_TRUE(house.until([&] { return view->m_status->overrideSprite() == nullptr; }));
}

TEST_F(Widget, ARelationIsPressedForItsOwnPlayerAlone) {
    std::vector<ZQVUser*> views{row(), row(), row()};
    std::string pressed;
    for (int i = 0; i < 3; ++i) views[i]->setUser(known(1001 + i), false);
    // The row of 1003 is pressed too. Its press must pass without a listener and add nothing to
    // the text.
    for (int i = 0; i < 2; ++i)  // the third has no listener
        views[i]->setUserButtonLongPressDelegate(
            [&](const auto& user) { pressed += std::to_string(user->m_id()) + " "; });
    for (auto* view : views) view->m_relation->onPress();
    EXPECT_EQ(pressed, "1001 1002 ");

    auto message = std::make_shared<ZQContactMessage>();
    message->m_sender = views[0]->m_user;
    // The relation changes in the three models, but the message names only 1001 as sender. The
    // first row must redraw its mark, and the second must keep the old one.
    for (auto* view : views) view->m_user->m_relation(ZQMUser::relationFriend);
    recorder.eventSend(fmt::format("/e/contact/{}", session().id()), message);
    EXPECT_TRUE(views[0]->m_relation->m_relationFriend->active());
    EXPECT_FALSE(views[1]->m_relation->m_relationFriend->active());
    // With this type the message concerns rows other than the sender's too, so the second row
    // catches up with its model.
    message->m_type = ZQContactMessage::typeInfo;
    recorder.eventSend(fmt::format("/e/contact/{}", session().id()), message);
    EXPECT_TRUE(views[1]->m_relation->m_relationFriend->active()) << "the contacts came later than the faces";
}

TEST_F(Widget, MarksAreMadeAtTheirPlaces) {
    // Both marks have a prefab, but only the avatar has a place. It must be made below "Here",
    // while the rating stays null, so code that uses the marks has to allow for a missing one.
    auto* view = engine::templates::read(R"(
        <object name="Made">
          <ZQVUser m_avatarPrefab="template:Avatar" m_avatarPlace="Here" m_ratingPrefab="template:Stars"/>
          <object name="Here"/>
        </object>)",
                                         "Made")
                     ->clone()
                     ->get<ZQVUser>();
    ASSERT_TRUE(view->m_avatar);
    EXPECT_EQ(view->m_avatar->object().parent()->name(), "Here");
    EXPECT_FALSE(view->m_rating);

    int taps = 0;
    // Adds 1 only if the user handed over is the row's own; a call with another would leave 0.
    view->setAvatarButtonDelegateUser([&](const auto& user) { taps += user == view->m_user; });
    view->turnOnButton(true);
    EXPECT_TRUE(shown(view->m_avatar->m_button));
    view->m_avatar->onButtonTouch();
    EXPECT_EQ(taps, 1);
}

}  // namespace
