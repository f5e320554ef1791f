/*
 * Runs the client against a local server and plays through the profile screens: searching,
 * editing, photos, gifts, friends and whereabouts. A test usually opens a scene or modal, sends
 * scripted steps, and sets rules on the server that delay, refuse or swallow messages. It then
 * compares three places: the screen, the client's models and the server's own records, which the
 * fixtures hand out by reference. Derived fixtures add a photo picker, a shop with a chosen gift,
 * or a changed password whose older requests are still open.
 */
#include <gmock/gmock.h>
#include <fstream>
#include <set>

#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "localserver/People.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserHistory.h"
#include "models/ZQMUserPhoto.h"
#include "models/ZQStorage.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQImage.h"
#include "services/ZQMedia.h"
#include "social/chat/ZQContact.h"
#include "social/profiles/KeepsakeCell.h"
#include "social/profiles/KeepsakeStats.h"
#include "social/profiles/OwnProfile.h"
#include "social/profiles/RelationButtons.h"
#include "social/profiles/ZQVModalGift.h"
#include "social/profiles/ZQVProject.h"
#include "social/profiles/ZQVStatCell.h"
#include "social/profiles/ZQVUser.h"
#include "social/profiles/ZQVUserFind.h"
#include "social/profiles/ZQVUserInfo.h"
#include "social/profiles/ZQVUserPhoto.h"
#include "tests/localserver/Visitor.h"
#include "tests/support/Finger.h"
#include "tests/support/Online.h"
#include "tests/support/Services.h"
#include "ui/Picker.h"
#include "ui/Theme.h"
#include "ui/ZQVDatePicker.h"
#include "ui/ZQVDropdown.h"
#include "ui/ZQVFlag.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVSinglePicker.h"

namespace {

struct Profiles : Player {
    std::string control(const std::string& command) { return house.server().control(command); }
    static ZQVNavigator& navigator() { return *ZQApplication::app()->navigator(); }
    // The record itself is returned, so a test can read or change the server's state without any
    // message reaching the client. The number must belong to an existing player, as the result of
    // the search is used unchecked.
    localserver::Person& person(int id) { return *house.server().service<localserver::People>().find(id); }
    // The record is looked up by the session's number. A test that ends the session has to take
    // the reference before that.
    localserver::Person& me() { return person(session().id()); }
    static bool isThere(const std::string& name) {
        const auto found = engine::Steps::find(name);
        // Several objects may bear the name, such as one in a scene further down in the stack. One
        // that is active together with all its parents is enough.
        return std::any_of(found.begin(), found.end(), [](auto* object) { return object->activeInTree(); });
    }
    void open(const std::string& name, const std::shared_ptr<ZQMUser>& user) {
        // The start of the name decides the way: modals are shown by the manager, anything else is
        // a scene that the navigator opens.
        if (!name.starts_with("ZQVModal")) return void(navigator().gotoScene(name, user));
        auto* modal = ZQVModalManager::manager()->modalShow(name, {}, true);
        ASSERT_TRUE(modal);
        // The operation is called by its name, so one line serves all modals about a player,
        // whatever their class.
        modal->classInfo().operation("startProfile")->call(*modal, user);
    }
    /// Presses beside a modal, and returns whether that closes it.
    bool pressBeside(const char* modal) {
        const auto edge = ZQVModalManager::manager()->modalGet(modal)->object().find("Veil")->transform().bounds();
        // The point lies 4 units inside the corner of the veil that surrounds the window. A frame
        // passes between press and release, so that they are handled separately.
        engine::input().press(0, {edge.x + 4, edge.y + 4});
        house.frame();
        engine::input().release(0, {edge.x + 4, edge.y + 4});
        // Closing takes a while, so the manager is asked only afterwards.
        house.run(1.5);
        return !ZQVModalManager::manager()->isModal(modal);
    }
};

/// A screen about a player, and the object that it shows once everything has come.
struct Screen {
    const char *name, *shows;
    bool own = false;
};

struct ProfileScreens : Profiles, testing::WithParamInterface<Screen> {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Profiles::SetUp());
        // The lobby must be open first, because the tests later expect to come back to it.
        ASSERT_TRUE(house.until([] { return isThere("ZQSLobby"); }));
        user = GetParam().own ? ZQMUser::zqMe() : ZQMUser::zqUser(1004);
    }
    std::shared_ptr<ZQMUser> user;
};

TEST_P(ProfileScreens, FillAfterAReconnect) {
    // The screen is opened without a connection, so its requests can't be answered at first. What
    // it shows must come after the reconnect without another press.
    control("drop");
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    open(GetParam().name, user);
    EXPECT_TRUE(house.until([] { return isThere(GetParam().shows); }, 40));
}

TEST_P(ProfileScreens, TellARefusalAndLeadBack) {
    control("error 1 path=/user; error 1 path=/gift; error 1 path=/lobby/user_find");
    open(GetParam().name, user);
    if (GetParam().own) {  // the account itself has come with the logon
        EXPECT_TRUE(house.until([] { return isThere(GetParam().shows); }));
        return;
    }
    const bool modal = std::string(GetParam().name).starts_with("ZQVModal");
    ASSERT_TRUE(house.until([&] { return isThere(modal ? "ZQVModalError" : "ZQSError"); }));
    house.run(3);
    // In a modal, the error is a window of its own above the profile, and both have to be closed.
    // In a scene, closing the error also leaves the profile.
    EXPECT_EQ(house.steps(modal ? "tap closeButton\ngone ZQVModalError\ntap Close" : "tap closeButton"), "");
    EXPECT_TRUE(house.until([&] { return isThere("ZQSLobby") && !isThere(GetParam().name) && !isThere("ZQSError"); }));
}

INSTANTIATE_TEST_SUITE_P(
    All, ProfileScreens,
    testing::Values(Screen{"ZQSUserInfo", "Head/MainImage"}, Screen{"ZQVModalUserInfo", "Head/MainImage"},
                    Screen{"ZQSUserGift", "GiftCell/MainImage"}, Screen{"ZQSUserAward", "AwardCell/MainImage"},
                    Screen{"ZQSUserPhoto", "PhotoCell/MainImage"}, Screen{"ZQSUserPresent", "PresentCell/MainImage"},
                    Screen{"ZQSProfileMy", "Head/MainImage", true}, Screen{"ZQVModalProfile", "Head/MainImage", true}),
    [](const auto& screen) { return std::string(screen.param.name); });

TEST_F(Profiles, ASearchWaitsForTheConnection) {
    open("ZQSUserFind", nullptr);
    // The first search is refused once, and the form must still be there when the error is closed.
    control("error 1 times=1 path=/user/find");
    EXPECT_EQ(house.steps("tap Find\nwait ZQSError\ntap closeButton\ngone ZQSError\nwait ZQSUserFind"), "");
    // "Find" is pressed while the connection is gone. The results have to appear after the
    // reconnect, for which the step gets a longer limit.
    control("http 503 times=1; drop");
    EXPECT_EQ(house.steps("tap Find\nwait ResultsPlace/nick 40"), "");
    auto* form = navigator().LastSceneInStack()->find<ZQVUserFind>();
    // The country is chosen through the form's own callback, without the picker. It is the country
    // of player 1004, so at least one result exists.
    form->onCountryChange("", std::to_string(person(1004).country));
    EXPECT_EQ(house.steps("tap Find\nexpect TitleResults \"Found\""), "");
}

/// Otherwise the player sees results for a name that they no longer look for.
TEST_F(Profiles, ASearchFindsWhatWasWrittenWhileItRan) {
    open("ZQSUserFind", nullptr);
    control("line 700");
    ASSERT_EQ(house.steps("type Nick \"Ann\"\nsubmit"), "");
    house.run(0.1);
    // The text changes while the answer to the first search is still on its way. The title at the
    // end must belong to the second search, which finds nobody.
    engine::input().text("xyz");
    ASSERT_EQ(house.steps("submit"), "");
    house.run(4);
    EXPECT_EQ(house.steps("expect TitleResults \"Nobody\""), "");
}

TEST_F(Profiles, ASearchOffersEveryCountryByThatName) {
    open("ZQSUserFind", nullptr);
    auto* form = navigator().LastSceneInStack()->find<ZQVUserFind>();
    form->onCountryTouch();
    EXPECT_EQ(house.steps("expect ZQVPickerCountry \"Any country\"\nkey back\ngone ZQVPickerCountry"), "");
    form->onLocCountryTouch();
    EXPECT_EQ(house.steps("expect ZQVPickerCountry \"Anywhere\""), "");
    // The own country is the first below that.
    const auto middle = finger::middle(*engine::Steps::find("ZQVPickerCountry/Picker").at(0));
    house.run(1);
    // Heights grow upwards, so 100 units less is a press on a row below the middle of the wheel.
    engine::input().press(0, {middle.x, middle.y - 100});
    engine::input().release(0, {middle.x, middle.y - 100});
    house.run(1);
    EXPECT_EQ(form->locCountryLabel->text(), ZQCommon::countryById(me().city->country));
}

TEST_F(Profiles, APlayerFoundByANewNameShowsIt) {
    const auto user = ZQMUser::zqUser(1004);
    // The old name is loaded first. Only then is the player renamed on the server, so the result
    // has to replace a name that the client already holds.
    user->queryMinimal();
    ASSERT_TRUE(house.until([&] { return user->isValid(ZQMUser::dataMinimal); }));
    control("nick 1004 Newcomer");
    open("ZQSUserFind", nullptr);
    EXPECT_EQ(house.steps("type Nick \"Newcomer\"\ntap Find\nexpect ResultsPlace/nick \"Newcomer\""), "");
}

TEST_F(Profiles, TheOwnPictureHasAPhonesBadgeOnPhonesOnly) {
    using Kind = engine::DeviceInfo::Kind;
    for (const Kind kind : {Kind::Phone, Kind::Desktop}) {
        engine::deviceInfo().kind = kind;
        open("ZQSProfileMy", nullptr);
        ASSERT_EQ(house.steps("wait Head/MainImage"), "");
        EXPECT_EQ(navigator().LastSceneInStack()->find<ZQVProject>()->m_back->object().active(), kind == Kind::Phone);
    }
}

TEST_F(Profiles, AGivenValueCannotBeUnset) {
    // The record keeps only a pointer to its city, so the copy has to outlive this function.
    static auto nowhere = *me().city;  // otherwise the list begins at this city's country
    nowhere.country = 0;
    me().city = &nowhere;
    me().country = me().language = 0;
    for (const char* name : {"ZQVModalProfile", "ZQSProfileMy"}) {
        // The two passes build on each other: the modal starts with values that aren't set, and
        // the scene then finds those that the modal has saved.
        const bool first = name == std::string("ZQVModalProfile");
        open(name, ZQMUser::zqMe());
        ASSERT_EQ(house.steps("wait Head/MainImage\ngone ZQVWait"), "");
        for (const char* list : {"countryDropdown", "languageDropdown"}) {
            const auto* dropdown = engine::Steps::find(list).at(0)->get<ZQVDropdown>();
            ASSERT_EQ(house.steps(fmt::format("tap {}\nwait DropdownCover/Item[3]", list)), "");
            const std::string top = engine::Steps::find("DropdownCover/Item").at(0)->find<engine::Text>()->text();
            // While a value is unset, the list begins with option 0. Once it is set, that option
            // is left out and option 1 stands on top.
            EXPECT_EQ(top, dropdown->options().at(first ? 0 : 1).text) << list;
            // Each of the other entries chooses what it says, also right after the first choice.
            ASSERT_EQ(house.steps(fmt::format("tap DropdownCover/Item[{}]\ngone DropdownCover\ntap {}\n"
                                              "wait DropdownCover",
                                              first ? 3 : 2, list)),
                      "");
            EXPECT_EQ(dropdown->value(), 2);
            EXPECT_EQ(engine::Steps::find("DropdownCover/Item").at(0)->find<engine::Text>()->text(),
                      dropdown->options().at(1).text);
            ASSERT_EQ(house.steps("key back\ngone DropdownCover"), "");
        }
        // The second pass needs both values on the server before it starts.
        EXPECT_TRUE(house.until([&] { return me().language == 2 && me().country != 0; }));
        // The scene has a "Save" button, but choosing the value that is already set leaves nothing
        // to save, so its label must be gone.
        ASSERT_EQ(house.steps(first ? "tap ZQVModalProfile/Close\ngone ZQVModalProfile" : "gone saveCaptionLabel"), "");
    }
}

TEST_F(Profiles, TheCountryListBeginsAtTheOwnCountry) {
    // Only the country of the account is unset. The city still tells where the player is, and that
    // is where the list has to open.
    me().country = 0;
    open("ZQSProfileMy", ZQMUser::zqMe());
    const int flag = ZQCommon::countryPlace(me().city->country);
    // The test needs a country far down, as one of the first entries would be in view even if the
    // list opened at its top.
    ASSERT_GT(flag, 8);
    EXPECT_EQ(house.steps(fmt::format("wait Head/MainImage\ngone ZQVWait\ntap countryDropdown\n"
                                      "tap DropdownCover/Item[{}]\ngone DropdownCover",
                                      flag + 1)),
              "");
    EXPECT_EQ(engine::Steps::find("countryDropdown").at(0)->get<ZQVDropdown>()->value(), flag);
}

TEST_F(Profiles, ABoughtStatusKeepsTheChoiceOfColours) {
    me().status = 3;
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("expect Head \"VIP\"\ngone ZQVWait\ndrag NickField/Caption 0 400\ntap colorDropdown\n"
                          "tap DropdownCover/Item[3]\ngone DropdownCover"),
              "");
    // Items count from 1 and the colours from 0, so the third item is colour 2.
    EXPECT_EQ(Theme::themeColor(), Theme::g_baseColors[2]);
}

TEST_F(Profiles, EditsOutliveALostConnection) {
    // The first time, the server ignores the request to save. Both times the client reconnects, and loads the
    // profile meanwhile.
    for (const char* trouble : {"silent times=1 path=/session/user/profile/common/save", "error 1 path=/nothing"}) {
        SCOPED_TRACE(trouble);
        control("clear");
        // Only the first rule touches the saving. The second one names a path that saving doesn't
        // use, so in that pass the request is answered before the connection breaks.
        control(trouble);
        open("ZQSProfileMy", nullptr);
        const std::string name = me().nick + "x";
        ASSERT_EQ(house.steps("wait Head/MainImage\ntype NickField/nickInput \"" + name + "\""), "");
        // This break comes before anything is saved. The profile that is loaded after the
        // reconnect must not overwrite what stands in the input.
        control("drop");
        ASSERT_TRUE(house.until([] { return !session().isActive(); }));
        ASSERT_TRUE(house.until([] { return session().isActive(); }, 40));
        house.run(2);
        EXPECT_EQ(engine::Steps::find("nickInput").at(0)->get<engine::TextInput>()->text(), name);
        ASSERT_EQ(house.steps("tap saveButton"), "");
        house.run(1);
        // The second break comes after "Save". In the first pass the request is still without an
        // answer and has to be sent again.
        control("drop");
        EXPECT_TRUE(house.until([&] { return me().nick == name; }, 40));
        EXPECT_EQ(house.steps("gone ZQVWait 40\ngone saveCaptionLabel"), "");
        navigator().sceneBack(true);
    }
    // "Log out" waits for them, too.
    open("ZQSProfileMy", nullptr);
    // The reference is taken now, because the session has no number after the logout.
    localserver::Person& anna = me();
    control("silent times=1 path=/session/user/profile/common/save");
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype NickField/nickInput \"Marlene\"\ntap saveButton\n"
                          "drag NickField/Caption 0 900\ntap exitButton"),
              "");
    // The save got no answer. The break makes the client send it again, and only then may the
    // session close.
    control("drop");
    EXPECT_TRUE(house.until([] { return !session().isOpen(); }, 40));
    EXPECT_EQ(anna.nick, "Marlene");
}

TEST_F(Profiles, AnEditStoresNoAccountThatIsNotRemembered) {
    open("ZQSProfileMy", nullptr);
    // The form is scrolled down to the toggle and back again, because the steps can only press
    // what is in view.
    ASSERT_EQ(house.steps("drag NickField/Caption 0 900\ntap rememberToggle/Track\ndrag rememberToggle 0 -900\n"
                          "type NickField/nickInput \"Marlene\"\ntap saveButton"),
              "");
    EXPECT_TRUE(house.until([&] { return me().nick == "Marlene"; }));
    house.run(1);
    // Saving a name must not store the account by the way: the next start would then find one
    // although the player switched that off.
    EXPECT_FALSE(ZQApplication::app()->isLast());
}

/// An edit always arrives. At most one gift is bought, as it was shown, and a player who gets none is told so.
TEST_F(Profiles, EditsAndPurchasesOutliveAnyBreak) {
    int messages = -1;  // how many still pass; -1: all
    house.server().watch([&](const std::string& path) {
        // The watch sees requests and answers alike. The counter drops with each message of the
        // two kinds. At 0, one message is held back and the counter becomes -1, so that everything
        // after it passes, the repeated request included. With 1, the request passes and its
        // answer is lost.
        return messages < 0 || (!path.ends_with("/common/save") && path != "/user/gift/buy") || messages--;
    });
    control("balance 100000000");
    // If no message passes, the request is lost; after one, the answer; after two, nothing.
    for (int passed = 0; passed <= 2; ++passed) {
        SCOPED_TRACE(passed);
        open("ZQSProfileMy", nullptr);
        const std::string name = fmt::format("Anna {}", passed);
        ASSERT_EQ(house.steps("wait Head/MainImage\ntype NickField/nickInput \"" + name + "\""), "");
        messages = passed;
        ASSERT_EQ(house.steps("tap saveButton"), "");
        // The server's record and the client's model must agree, whichever of the messages was
        // lost.
        EXPECT_TRUE(house.until([&] { return me().nick == name && ZQMUser::zqMe()->m_nick() == name; }, 60));
        EXPECT_EQ(house.steps("gone ZQVWait 60"), "");
        messages = -1;
        navigator().sceneBack(true);

        open("ZQSUserPresent", ZQMUser::zqUser(1004));
        // Each pass chooses another gift and writes its own note, so a gift from an earlier pass
        // can't be mistaken for the new one.
        ASSERT_EQ(house.steps(fmt::format("wait PresentCell[3]/giftPrice\ntap PresentCell[{}]\ntype presentText \"{}\"",
                                          passed + 1, name)),
                  "");
        const auto gifts = person(1004).gifts.size();
        const auto money = me().balance;
        // The label shows chips, while the balance counts hundredths of them. A price of 90
        // therefore costs 9000.
        const auto price = std::stoll(engine::Steps::find("presentPriceLabel").at(0)->get<engine::Text>()->text());
        messages = passed;
        ASSERT_EQ(house.steps("tap buyButton"), "");
        // Either the view for buying closes or an error appears. Which of them comes may differ,
        // so the checks below follow what the server recorded.
        ASSERT_TRUE(house.until([] { return isThere("ZQSError") || !isThere("BuyView"); }, 60));
        messages = -1;
        const bool bought = person(1004).gifts.size() > gifts;
        // `bought` counts as 0 or 1, so a second gift or a second payment would fail here.
        EXPECT_EQ(person(1004).gifts.size(), gifts + bought);
        EXPECT_EQ(me().balance, money - bought * price * 100);
        // A new gift stands first in the server's list.
        EXPECT_EQ(person(1004).gifts[0].note == name, bought);
        if (isThere("ZQSError"))
            EXPECT_EQ(house.steps("tap ZQSError/closeButton\ngone ZQSError"), "");
        else
            EXPECT_TRUE(bought);
        navigator().sceneBack(true);
    }
}

TEST_F(Profiles, TheOwnNumbersFollowWhatHappens) {
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("expect Counts/Gifts \"0\""), "");
    control("balance 1234500");
    // The number is written into the model only, so that no message is involved. The page has to
    // show it when the player returns to it.
    ZQMUser::zqMe()->m_giftCount(7);
    EXPECT_EQ(house.steps("expect Balance \"12,345\"\ntap Tabs/Stat\ntap Tabs/Profile\nexpect Counts/Gifts \"7\""), "");
    // The server has one gift, and its message replaces the 7 that was set above.
    control("give 1004 gift 3; status 3");
    EXPECT_EQ(house.steps("expect Counts/Gifts \"1\"\nexpect Head/Status \"VIP\""), "");

    const auto games = [this] {
        // The history is asked for at each call. The second answer must bring the new game
        // although the first one is recent.
        ZQMUser::zqMe()->queryHistory();
        house.run(1);
        return ZQMUser::zqMe()->m_historyList().at(0)->m_games.size();
    };
    EXPECT_EQ(games(), 0u);
    house.server().service<localserver::People>().played("blackjack_sixdeck", {{me().id, {100, 200}}});
    house.run(1);
    EXPECT_EQ(games(), 1u);
}

TEST_F(Profiles, TotalsFollowWhatIsThrownAway) {
    control("give 1004 award 3; give 1005 award 4");
    ASSERT_TRUE(house.until([] { return ZQMUser::zqMe()->m_awardCount() == 2; }));
    open("ZQSUserAward", ZQMUser::zqMe());
    auto* achieves = navigator().LastSceneInStack()->find<AchievesList>();
    const auto told = [&](const char* total) {
        return house.until([&] { return achieves->totalLabel->text().find(total) != std::string::npos; });
    };
    EXPECT_TRUE(told("2"));
    // The award is deleted through its model, not by a button of the list. The total therefore has
    // to follow the model.
    ZQMUser::zqMe()->m_awardList()->front()->queryDelete();
    EXPECT_TRUE(told("1"));
}

TEST_F(Profiles, TheNextLogonAsksAnewHowMuchThereIs) {
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("expect Counts/Photos \"0\"\ntap Counts/Photos\nwait ZQSUserPhoto"), "");
    house.run(1);
    // The photo is written into the server's record without any message, so the client still
    // believes in the 0 that it has seen. Only the logon below makes it ask again.
    me().photos.push_back({1, me().id, "", ""});  // from another device
    session().close();
    house.run(1);
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    // The lobby has to be back as well, since the profile is opened from it.
    ASSERT_TRUE(house.until([] { return session().isValid() && isThere("ZQSLobby"); }));
    open("ZQSProfileMy", nullptr);
    EXPECT_EQ(house.steps("expect Counts/Photos \"1\"\ntap Counts/Photos\nwait PhotoCell/MainImage"), "");
}

TEST_F(Profiles, AKeyboardIsEnoughForTheOwnOne) {
    const auto press = [this](engine::Key key) {
        engine::input().key(key, true);
        engine::input().key(key, false);
        house.frame();
    };
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap NickField/nickInput"), "");
    press(engine::Key::Return);
    press(engine::Key::Tab);
    engine::input().text("other");
    house.frame();
    // The letters must have landed in the password input, and the name is as it was.
    EXPECT_EQ(engine::Steps::find("NickField/nickInput").at(0)->get<engine::TextInput>()->text(), "Anna");
    EXPECT_EQ(engine::Steps::find("PasswordField/passwordInput").at(0)->get<engine::TextInput>()->text(), "other");
    // Escape closes an open list first.
    ASSERT_EQ(house.steps("tap genderDropdown\nwait DropdownCover\nkey back\ngone DropdownCover"), "");
    house.run(1);
    EXPECT_TRUE(isThere("ZQSProfileMy"));
    // With no list open, the same key now leaves the profile.
    EXPECT_EQ(house.steps("key back\ngone ZQSProfileMy"), "");
}

/// The key empties the input, and without a password nothing could be saved.
TEST_F(Profiles, AStrayKeyInThePasswordKeepsNothingElseBack) {
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap PasswordField/passwordInput"), "");
    engine::input().key(engine::Key::Backspace, true);
    engine::input().key(engine::Key::Backspace, false);
    EXPECT_EQ(house.steps("gone saveCaptionLabel\ntype NickField/nickInput \"Bella\"\ntap saveButton\n"
                          "expect Head/Nick \"Bella\""),
              "");
    EXPECT_TRUE(localserver::People::isPassword(me(), "secret"));
}

TEST_F(Profiles, OpeningTheDatePickerSetsNoBirthday) {
    // The birthday has to be empty, for only then can a picker that was merely opened be told from
    // one that was used.
    me().birthday = "";
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap BirthdayField/Born\nwait ZQVDatePicker"), "");
    house.run(2);
    // "Done" without a turned wheel leaves the field as it was, and nothing is offered for saving.
    // The picker is then opened again for the second half.
    EXPECT_EQ(house.steps("tap Done\ngone ZQVDatePicker\nexpect BirthdayField/Born \"Not given\"\n"
                          "gone saveCaptionLabel\ntap BirthdayField/Born\nwait ZQVDatePicker"),
              "");
    house.run(2);
    // A player who was born on the date that the wheels begin with turns one away and back.
    EXPECT_EQ(house.steps("drag PickerDay 0 120\nexpect BirthdayField/Born \"January\"\ndrag PickerDay 0 -400\n"
                          "expect BirthdayField/Born \"January 1, 1990\"\ntap Done\ngone ZQVDatePicker\n"
                          "tap saveButton\ngone saveCaptionLabel"),
              "");
    EXPECT_TRUE(house.until([&] { return me().birthday == "1990-01-01"; }));
}

TEST_F(Profiles, TheDatePickersWheelsFollowTheDateFormat) {
    for (const bool russian : {false, true}) {
        ZQLocalizator::localizator()->m_language = russian ? "ru" : "en";
        // A new picker is made for each language, as the order of the wheels is checked right
        // after it opens.
        const auto* picker = ZQVModalManager::DataPickerShow();
        house.run(0.5);
        const auto left = [](const auto& wheel) { return wheel->object().transform().bounds().x; };
        // In Russian the day stands before the month, in English after it. The year comes last in
        // both.
        EXPECT_EQ(left(picker->pickerDay) < left(picker->pickerMonth), russian);
        EXPECT_LT(left(picker->pickerMonth), left(picker->pickerYear));
        ZQVModalManager::manager()->modalHideAll();
    }
}

TEST_F(Profiles, TheOwnPictureLoadsAfterAReconnect) {
    control("http 503");
    // The picture that the client keeps is declared outdated, so it has to be downloaded, which
    // the server refuses for now.
    ZQMUser::zqMe()->avatarExpire();
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/Nobody"), "");
    control("clear; drop");
    ASSERT_EQ(house.steps("wait Head/MainImage 40"), "");
    // A download that began before may still fail.
    recorder.eventSend(ZQMUser::zqMe()->eventAvatarDownloaded(), {}, 1);
    EXPECT_TRUE(isThere("Head/MainImage"));
}

TEST_F(Profiles, ARefusedEditStaysInTheForm) {
    open("ZQSProfileMy", nullptr);
    // The refusal holds for one request only, so the second press on "Save" succeeds with the text
    // that remained in the input.
    control("error 1 times=1 path=/session/user/profile/common/save");
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype NickField/nickInput \"Bella\"\ntap saveButton\nwait ZQSError\n"
                          "expect ZQSError \"saved\"\nready closeButton"),
              "");
    ASSERT_EQ(house.steps("tap closeButton\ngone ZQSError"), "");
    EXPECT_EQ(me().nick, "Anna");
    EXPECT_EQ(house.steps("tap saveButton\nexpect Head/Nick \"Bella\""), "");
    EXPECT_EQ(me().nick, "Bella");

    // A name that nobody may have goes, and takes nothing else along.
    ASSERT_EQ(house.steps("type NickField/nickInput \"The club\"\ntype passwordInput \"tulip77\"\ntap saveButton\n"
                          "wait ZQSError\nexpect ZQSError \"belongs to the club\"\nready closeButton\n"
                          "tap closeButton\ngone ZQSError\nexpect nickInput \"Bella\"\ntap saveButton\ngone ZQVWait"),
              "");
    EXPECT_TRUE(house.until([this] { return localserver::People::isPassword(me(), "tulip77"); }));
}

/// On a phone the back key only closes the keyboard. A press on X right after typing closes the profile.
TEST_F(Profiles, EditsOverATableAreAlwaysSaved) {
    // What the back key does in an input depends on the device, so it is set before the modal
    // opens.
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Bella\"\nkey back\nexpect Head/Nick \"Bella\"\n"
                          "gone ZQVWait\ntype nickInput \"Clara\"\ntap ZQVModalProfile/Close\ngone ZQVModalProfile 2"),
              "");
    EXPECT_TRUE(house.until([&] { return me().nick == "Clara"; }));
}

/// Nor does a press beside another player's profile lose what was typed there.
TEST_F(Profiles, OverATableAPressBesideLosesNothingThatWasTyped) {
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Clara\""), "");
    // Here a press beside may close the window, since closing saves the name.
    EXPECT_TRUE(pressBeside("ZQVModalProfile"));
    EXPECT_TRUE(house.until([&] { return me().nick == "Clara"; }));

    open("ZQVModalUserInfo", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("tap Tabs/Gifts\ntap Tabs/Shop\nwait PresentCell/giftPrice\ntap PresentCell\n"
                          "type presentText \"For luck\""),
              "");
    // A note for a gift is saved nowhere until it is sent, so the window stays open as long as the
    // player is writing one. After "Cancel" the same press closes it.
    EXPECT_FALSE(pressBeside("ZQVModalUserInfo"));
    ASSERT_EQ(house.steps("expect presentText \"For luck\"\ntap Answers/Cancel"), "");
    house.run(1);
    EXPECT_TRUE(pressBeside("ZQVModalUserInfo"));
}

TEST_F(Profiles, OverATableAGiftToOneselfLeadsToTheOwnProfile) {
    // An existing gift is copied, so all its other fields are valid. The new number keeps it apart
    // from the original.
    localserver::Keepsake gift = person(1004).gifts.at(0);
    gift.id = 99'999'999;
    gift.owner = gift.from = me().id;
    me().gifts = {gift};
    open("ZQVModalProfile", ZQMUser::zqMe());
    // The input for the name exists only in the own profile, so its appearance shows which of the
    // two profiles was opened.
    EXPECT_EQ(house.steps("wait Head/MainImage\ntap Tabs/Gifts\ntap GiftCell/user/touchButton\nwait nickInput"), "");
}

/// Half a password must not become the account's.
TEST_F(Profiles, EscapeDropsTheEdit) {
    const auto kept = [this] {
        // Time passes before the look, so that a save that should not happen would have reached
        // the server by then.
        house.run(2);
        return localserver::People::isPassword(me(), "secret");
    };
    open("ZQVModalProfile", ZQMUser::zqMe());
    // The first press of the key only drops the edit. The window stays and needs a second one.
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype passwordInput \"holi\"\nkey back"), "");
    EXPECT_TRUE(kept());
    EXPECT_EQ(house.steps("key back\ngone ZQVModalProfile"), "");
    EXPECT_TRUE(kept());
    // In the profile with a "Save" button, it must not be saved along with the name.
    open("ZQSProfileMy", ZQMUser::zqMe());
    // In this profile "Save" sends everything that was changed. The dropped password must not be
    // among it, while the name has to arrive.
    EXPECT_EQ(house.steps("wait Head/MainImage\ntype NickField/nickInput \"Bella\"\n"
                          "type PasswordField/passwordInput \"holi\"\nkey back\ntap saveButton\n"
                          "expect Head/Nick \"Bella\""),
              "");
    EXPECT_TRUE(kept());
}

/// A player who types on after Return means the password. It must not land in the name, which everybody can read.
TEST_F(Profiles, ReturnOnAComputerGoesOnFromTheNameToThePassword) {
    open("ZQSProfileMy", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Bella\""), "");
    engine::input().key(engine::Key::Return, true);
    engine::input().key(engine::Key::Return, false);
    // The letters go to whatever has the focus, without a press on the password. If Return had
    // left the focus on the name, they would be added to it.
    engine::input().text("tulip77");
    house.frame();
    const auto text = [&](const char* line) {
        return engine::Steps::find(line).at(0)->get<engine::TextInput>()->text();
    };
    EXPECT_EQ(text("nickInput") + " " + text("passwordInput"), "Bella tulip77");
}

/// Over a table, Return saves the name. If that is refused and the player types the name again, it must not become the
/// password.
TEST_F(Profiles, ARefusedNameOverATableChangesNoPassword) {
    open("ZQVModalProfile", ZQMUser::zqMe());
    control("error 1 times=1 path=/session/user/profile/common/save");
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Bella\""), "");
    engine::input().key(engine::Key::Return, true);
    engine::input().key(engine::Key::Return, false);
    // The text is typed before the refusal has been shown. Here the focus must still be on the
    // name, unlike in the profile with a "Save" button.
    engine::input().text("Bella");
    EXPECT_EQ(house.steps("wait ZQVModalError\ntap closeButton\ngone ZQVModalError\ntap ZQVModalProfile/Close"), "");
    house.run(2);
    EXPECT_TRUE(localserver::People::isPassword(me(), "secret"));
}

/// A press on the password selects all of it, for the next key to replace.
TEST_F(Profiles, OverATableAStrayKeyIsNoNewPassword) {
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage"), "");
    // Each case types a single letter and leaves the input in another way. The Cyrillic ones take
    // two bytes, or two code points for one visible letter, so the length must not be counted in
    // either. The last case closes the window and therefore has to stay last.
    const struct {
        const char *letter, *way;
    } cases[] = {{"x", "submit"},
                 {"ж", "key back"},
                 {"и\u0306", "tap nickInput"},
                 {"x", "tap Tabs/Stat\ntap Tabs/Profile"},
                 {"x", "tap ZQVModalProfile/Close\ngone ZQVModalProfile"}};
    const auto isPassword = [this](const char* text) { return localserver::People::isPassword(me(), text); };
    for (const auto& [letter, way] : cases) {
        ASSERT_EQ(house.steps(fmt::format("type passwordInput \"{}\"\n{}", letter, way)), "");
        house.run(2);
        EXPECT_TRUE(isPassword("secret")) << letter << ", " << way;
    }
    // Longer text is meant as a password. On a phone, "back" only closes the keyboard.
    open("ZQVModalProfile", ZQMUser::zqMe());
    // Two letters are enough for a password, and here the key that closes the keyboard saves it.
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype passwordInput \"жи\"\nkey back"), "");
    EXPECT_TRUE(house.until([&] { return isPassword("жи"); }));
}

/// Name and password are saved one after the other, and the device stores the new password when the answer comes.
/// Nothing else goes on meanwhile.
TEST_F(Profiles, TypedTextIsSavedWhenTheWindowCloses) {
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Bella\""), "");
    house.frame();
    // Tab moves on from the name to the password, which receives the next text. Nothing confirms
    // that text before the window closes.
    engine::input().key(engine::Key::Tab, true);
    house.frame();
    engine::input().text("holiday24");
    // After the end there is no session whose number could be looked up, so the record is held
    // from here on.
    const auto& me = this->me();
    control("late 300 path=/session/user/profile/common/save");
    recorder.listen("/lobby/news");
    // The wrapper sends news each time the loop asks whether everything is finished. It holds a
    // copy of the former function and calls that one; calling the member would lead back to the
    // wrapper itself.
    engine::loop().finish = [this, finish = engine::loop().finish] {
        control("push /lobby/news");
        house.server().poll();
        return finish();
    };
    engine::loop().quit();
    const auto frames = engine::world().frameNumber();
    engine::loop().run([] {});
    // Both saves, each delayed by the server, have to end while the loop runs only a single frame.
    // The news that came in meanwhile must not have been handed on.
    EXPECT_EQ(engine::world().frameNumber(), frames + 1);
    EXPECT_THAT(recorder.take(), testing::IsEmpty());
    EXPECT_EQ(me.nick, "Bella");
    EXPECT_TRUE(localserver::People::isPassword(me, "holiday24"));
    EXPECT_THAT(engine::credentials::load("userData/password").value, testing::HasSubstr("holiday24"));
}

TEST_F(Profiles, ALogoutWaitsForTheNewPassword) {
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Bella\"\ntype passwordInput \"holiday24\""), "");
    house.frame();
    // Without the focus the input is done, which starts the saving of the password before the
    // logout is asked for.
    engine::input().focus(nullptr);
    const auto& me = this->me();
    auto* session = ZQApplication::app()->session();
    control("late 1000 path=/session/user/profile/common/save");
    // The call only begins the logout. The session has to stay open until the delayed answer has
    // come, because that is when the device stores the new password.
    ASSERT_TRUE(session->shutdown());
    EXPECT_TRUE(house.until([&] { return !session->isOpen(); }));
    EXPECT_TRUE(localserver::People::isPassword(me, "holiday24"));
    EXPECT_THAT(engine::credentials::load("userData/password").value, testing::HasSubstr("holiday24"));
}

/// Two earlier requests have no answer yet. The one for the profile will still bring the old password, the other one is
/// never answered.
struct NewPassword : Profiles {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Profiles::SetUp());
        recorder.listen(ZQSession::eventProfileLoad);
        open("ZQVModalProfile", ZQMUser::zqMe());
        // Opening the modal loads the profile once. That answer is awaited and taken out, so it
        // can't be confused with the request below.
        ASSERT_TRUE(house.until([this] { return !recorder.take().empty(); }));
        // The rules are set after the modal has loaded and before the password is typed. The load
        // is answered later than the save, and the logout later still.
        control(
            "late 5000 path=/session/user/profile/common/load; late 7000 path=/session/user/logout; "
            "silent path=/lobby/room_leave");
        // This request leaves before the password is changed. Its answer comes afterwards and
        // still has the old one, which must not be stored over the new one.
        ASSERT_TRUE(session().profileLoad());
        session().sendServer("/lobby/room_leave", nullptr);
        ASSERT_EQ(house.steps("type passwordInput \"holiday24\"\nsubmit"), "");
        ASSERT_TRUE(house.until([&] { return localserver::People::isPassword(me(), "holiday24"); }));
        house.run(1);  // the answer to this save has come
    }
    void TearDown() override {
        // The check stands here because it has to hold for every test of this fixture, after the
        // session has ended in its own way.
        EXPECT_THAT(engine::credentials::load("userData/password").value, testing::HasSubstr("holiday24"));
    }
};

TEST_F(NewPassword, IsStoredBeforeALogout) {
    ASSERT_TRUE(session().shutdown());
    // The limit leaves room for the logout, which the server answers late.
    EXPECT_TRUE(house.until([] { return !session().isOpen(); }, 14));
}

TEST_F(NewPassword, IsStoredWhenTheWindowCloses) {
    // The same must hold when the window is closed instead. The loop returns once nothing is left
    // to finish.
    engine::loop().quit();
    engine::loop().run([] {});
}

TEST_F(Profiles, AGuestReadsWhichLoginToUse) {
    // A login made of "player" and the account's own number marks a guest, who has never chosen
    // one and has to be told what it is.
    me().login = fmt::format("player{}", me().id);
    open("ZQVModalProfile", ZQMUser::zqMe());
    EXPECT_EQ(house.steps("expect Head/Online \"Log in elsewhere as player\""), "");
}

TEST_F(Profiles, ANameKeepsTheSignsThatAreNotShown) {
    me().nick = "#Anna";
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\nexpect nickInput \"Anna\"\ntap languageDropdown\ntap Item[3]"), "");
    // Changing the language saves the profile. The input shows "Anna", but the name was not
    // edited, so the server must keep it with its first sign.
    EXPECT_TRUE(house.until([&] { return me().language == 2; }));
    EXPECT_EQ(me().nick, "#Anna");
}

TEST_F(Profiles, OverATableEveryChangeIsSavedAtOnce) {
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype nickInput \"Bella\"\nsubmit\nexpect Head/Nick \"Bella\"\n"
                          "tap languageDropdown\ntap Item[3]\ngone ZQVWait"),
              "");
    EXPECT_TRUE(house.until([&] { return me().nick == "Bella" && me().language == 2; }));
    // An empty name isn't saved, and doesn't keep the new password from being saved.
    ASSERT_EQ(house.steps("type nickInput \"\"\ntype passwordInput \"holiday24\"\nexpect nickInput \"Bella\"\n"
                          "submit"),
              "");
    // The empty name has already given way to the last good one in the steps above, so the
    // password can be saved.
    EXPECT_TRUE(house.until([&] { return localserver::People::isPassword(me(), "holiday24"); }));
    EXPECT_EQ(me().nick, "Bella");
    // A player who has closed the profile is told of a failure, too.
    control("error 1 times=1 path=/session/user/profile/common/save");
    EXPECT_EQ(house.steps("type nickInput \"Clara\"\ntap ZQVModalProfile/Close\ngone ZQVModalProfile\n"
                          "expect ZQVModalError \"saved\""),
              "");
}

TEST_F(Profiles, TwoChangesAtOnceAreSavedOneAfterTheOther) {
    recorder.listen(ProfileSaver::eventDone);
    // Both calls are made in the same frame. The second has to wait for the answer to the first.
    for (const char* nick : {"Bella", "Clara"}) ProfileSaver::one().save({{"nick", nick}});
    for (const char* nick : {"Bella", "Clara"}) {
        // Events heard so far are taken away, so each pass waits for one of its own. If both
        // requests left together, the server could already have the second name when the first
        // answer is reported.
        recorder.take();
        ASSERT_TRUE(house.until([this] { return !recorder.heard.empty(); }));
        EXPECT_EQ(me().nick, nick) << "its own answer has come";
    }
}

TEST_F(Profiles, OverATableTheTitleIsTheNameOfToday) {
    // The outdated name is put into the client's model, while the server has a newer one. The
    // title has to change when the answer arrives.
    ZQMUser::zqUser(1004)->m_nick("Old");
    control("nick 1004 Newcomer");
    open("ZQVModalUserInfo", ZQMUser::zqUser(1004));
    EXPECT_EQ(house.steps("expect ZQVModalUserInfo/title \"Newcomer\""), "");
    open("ZQVModalProfile", ZQMUser::zqMe());
    // Loading the own account brings its name as well, but this title is a fixed text and must not
    // be replaced by it.
    ZQMUser::zqMe()->queryCommon();
    house.run(1);
    EXPECT_EQ(house.steps("expect ZQVModalProfile/title \"My profile\""), "");
}

TEST_F(Profiles, TheWhereaboutsFollowThePlayer) {
    auto& friendly = person(1004);
    // Writes into the server's record where the other player is. An empty table stands for having
    // left, and the client gets no message about either.
    const auto goes = [&](const std::string& table) {
        friendly.present = !table.empty();
        friendly.handle = table.empty() ? "" : "roulette_europe";
        friendly.room = "1";
        friendly.table = table;
    };
    const auto user = ZQMUser::zqUser(1004);
    control("still on; write 1004 hello");
    goes("1001");
    house.run(2);
    std::map<std::string, int> asked;
    // Counts each path and lets every message pass.
    house.server().watch([&](const std::string& path) { return ++asked[path], true; });
    open("ZQSUserInfo", user);
    const auto leads = [&](bool can) {
        return house.until([&] {
            const auto found = engine::Steps::find("passButton");
            // The button may not exist yet while the scene is opening, so an empty result only
            // means that the wait goes on.
            return !found.empty() && found[0]->get<engine::Button>()->interactable() == can;
        });
    };
    ASSERT_TRUE(leads(true));
    EXPECT_EQ(house.steps("expect Head/Online \"Online\"\nexpect passButton \"Play together\""), "");

    // The other player is back at the table before the answer says that they had left.
    control("late 2500 path=/user/info/common times=1");
    // The client learns that the player has left, then the player returns while an answer is still
    // under way. After it has come, the profile must show the newer state.
    goes("");
    ASSERT_TRUE(house.until([&] { return !user->m_online(); }));
    goes("1001");
    house.run(5);
    EXPECT_EQ(house.steps("expect Head/Online \"Online\""), "");

    friendly.lastSeen = "2031-05-07 08:09:10";
    goes("");
    EXPECT_TRUE(leads(false));
    EXPECT_EQ(house.steps("expect Head/Online \"2031-05-07\"\nexpect passButton \"Not at a table now\""), "");
    goes("1002");
    EXPECT_TRUE(leads(true));

    // An open profile doesn't ask again by itself, nor whenever the contacts are refused. So the other player may have
    // left before the press.
    control("error 7 path=/contact/obtain");
    ZQApplication::app()->eventSend("/event/session/reconnect");
    asked.clear();
    house.run(30);
    // Only the search for the player's table is counted here. Nothing was pressed, so it must not
    // have been sent at all.
    EXPECT_EQ(asked["/lobby/user_find"], 0);
    control("clear");
    // The record changes without a message, so the button is still active. The press has to ask
    // first: it finds no table, switches the button off and stays in this scene.
    friendly.table.clear();
    EXPECT_EQ(house.steps("tap passButton"), "");
    EXPECT_TRUE(leads(false));
    house.run(2);
    EXPECT_TRUE(isThere("ZQSUserInfo"));

    // The other player sits down again and writes so.
    goes("1004");
    // A chat message shows that the other player is there, which makes the profile look for the
    // table again.
    control("write 1004 come");
    EXPECT_TRUE(leads(true));

    // It asks whenever it comes into view, however recent the last answer.
    ASSERT_EQ(house.steps("tap Counts/Gifts\nwait ZQSUserGift\ngone ZQSUserInfo"), "");
    goes("1003");
    ASSERT_EQ(house.steps("tap backButton\ngone ZQSUserGift"), "");
    // The location is made of game, room and table. The short limit makes sure that returning to
    // the scene asks at once.
    EXPECT_TRUE(house.until([&] { return user->m_location() == "roulette_europe.1.1003"; }, 4));
    ASSERT_EQ(house.steps("tap backButton\ngone ZQSUserInfo"), "");
    goes("1002");
    open("ZQSUserInfo", user);
    EXPECT_TRUE(house.until([&] { return user->m_location() == "roulette_europe.1.1002"; }, 4));

    // A refusal isn't shown to somebody who only reads. However often the other player comes and goes, few requests are
    // sent.
    control("error 1 path=/user/info/common; error 1 path=/lobby/user_find");
    goes("");
    // With every answer refused, the button is switched off without an error covering the profile.
    EXPECT_TRUE(leads(false));
    EXPECT_FALSE(isThere("ZQSError"));
    control("clear");
    asked.clear();
    auto& server = house.server();
    for (int i = 0; i < 100; ++i)
        server.push(server.sessionsOf(me().id), i % 2 ? "/contact/offline" : "/contact/online",
                    [](pugi::xml_node node) { localserver::put(node.append_child("contact"), "user", 1004); });
    house.run(3);
    EXPECT_GE(asked["/lobby/user_find"], 1);
    // Each request is counted twice: as it comes, and as its answer leaves.
    EXPECT_LE(asked["/lobby/user_find"] + asked["/user/info/common"], 8);
}

TEST_F(Profiles, AProfileOpensOverTheModalItWasTappedIn) {
    // Number 0 belongs to no player, so no window may open for it.
    ZQVUser::showProfile(ZQMUser::zqUser(0));
    EXPECT_FALSE(isThere("ZQVModalUserInfo")) << "its data would never come";
    open("ZQVModalUserInfo", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("tap Counts/Gifts\nwait GiftCell/user/nick"), "");
    const std::string giver = engine::Steps::find("GiftCell/user").at(0)->get<ZQVUser>()->m_user->m_nick();
    // The title has to change to the giver's name within the modal. The scene about a player must
    // not open, as it would lead away from the table.
    EXPECT_EQ(house.steps("tap GiftCell[1]/user/touchButton\nexpect ZQVModalUserInfo/title \"" + giver + "\""), "");
    EXPECT_FALSE(isThere("ZQSUserInfo"));
}

TEST_F(Profiles, NoGamesAreWhereNoneAreListed) {
    person(1004).days.front().players[0] = {};
    for (const int id : {session().id(), 1004}) {
        open("ZQSUserInfo", ZQMUser::zqUser(id));
        ASSERT_EQ(house.steps("tap Tabs/History"), "");
        house.run(2);
        // The text for an empty list and the rows exclude each other. The own account has played
        // nothing and shows the text, while 1004 has rows.
        EXPECT_EQ(engine::Steps::find("historyEmptyLabel").at(0)->get<engine::Text>()->text(),
                  isThere("HistoryRow") ? "" : "No games yet.");
        EXPECT_EQ(isThere("HistoryRow"), id == 1004);
    }
}

TEST_F(Profiles, GamesThatTheClientHasntStandLastAmongEquals) {
    // Without any games played all rows have equal numbers, so their order depends only on whether
    // the client has the game.
    person(1004).games.clear();
    open("ZQSUserInfo", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("tap Tabs/Stat\nwait StatRow"), "");
    std::set<std::string> missing;
    for (const std::string& handle : ZQStorage::games())
        if (!ZQConfig::isIncludedGame(handle)) missing.insert(ZQLocalizator::text("games." + handle));
    std::string rows;
    // Each row becomes one sign: "+" for a game that the client has, "-" for one that it lacks.
    for (engine::Object* row : engine::Steps::find("StatRow").at(0)->parent()->children())
        rows += missing.contains(row->get<ZQVStatCell>()->m_name->text()) ? '-' : '+';
    // All "+" must come before the first "-", and at least one of each is needed for the order to
    // be tested.
    EXPECT_THAT(rows, testing::MatchesRegex("\\++-+"));
}

/// On a fast connection no waiting text is seen, and on a slow one the player can leave without waiting.
TEST_F(Profiles, ItsTabsStayWhereTheyArePressed) {
    open("ZQSUserInfo", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("wait Head/MainImage\ngone ZQSLobby"), "");
    for (const auto& [tab, row] : {std::pair{"Tabs/Stat", "StatRow"}, {"Tabs/History", "HistoryRow"}}) {
        ASSERT_EQ(house.steps(std::string("tap ") + tab), "");
        // The check for the tab runs at each look, so a tab that vanishes even briefly while the
        // list loads fails the test. The names are captured as copies because some compilers don't
        // accept structured bindings in lambdas.
        EXPECT_TRUE(house.until([&, tab = tab, row = row] {
            EXPECT_TRUE(isThere(tab));
            return isThere(row);
        }));
    }

    open("ZQSUserInfo", ZQMUser::zqUser(1003));
    // A refusal is shown in the tab itself, and coming back to the tab asks again. On the slow
    // line, the first press on "back" leaves the tab and the second one the scene.
    EXPECT_EQ(house.steps(R"(wait Head/MainImage
        server "error 7 path=/user/info/"
        tap Tabs/Stat
        expect statTab/emptyLabel "7"
        server "clear"
        tap Tabs/Profile
        tap Tabs/Stat
        wait StatRow
        server "line 2000"
        tap Tabs/History
        expect historyEmptyLabel "One moment"
        tap backButton
        tap backButton
        gone ZQSUserInfo)"),
              "");
}

/// In the client's own templates, the player chooses gender and language from dropdown lists.
TEST_F(Profiles, OtherTemplatesMayLetChooseInOtherWays) {
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\ngone ZQVWait"), "");
    auto* mini = engine::Steps::find("MiniProfile").at(0)->get<ZQVMiniProfile>();
    // A template without these lists leaves both fields null. The same handlers then have to offer
    // another way to choose.
    mini->genderDropdown = mini->languageDropdown = nullptr;
    const int gender = me().gender;
    mini->onGenderTouch();
    // Each touch goes on to the next of three values and from the last back to the first: 1
    // becomes 2, and 3 becomes 1.
    EXPECT_TRUE(house.until([&] { return me().gender == gender % 3 + 1; }));
    mini->onLanguageTouch();
    house.run(1);
    // The picker's callback is called directly in place of turning its wheel.
    ZQVModalManager::manager()->modalGet<ZQVSinglePicker>()->onPickerItemChanged(2);
    EXPECT_TRUE(house.until([&] { return me().language == 2; }));

    // The markup adds a list to the client's own form and connects its change to a handler that
    // none of the steps above has used. The clone has to find the new object by its name.
    engine::templates::read(
        R"(<use template="UserFind" name="ListedFind"><use template="Dropdown" name="countryDropdown">
        <set Dropdown.change="onCountryChange2"/></use></use>)",
        "ListedFind");
    auto* find = engine::templates::find("ListedFind")->clone(&navigator().LastSceneInStack()->object());
    ASSERT_TRUE(find);
    find->get<ZQVUserFind>()->countryDropdown->setValue(5);
    EXPECT_EQ(find->get<ZQVUserFind>()->m_countryId, 5);
}

TEST_F(Profiles, PressingIgnoreTwiceKeepsIgnoring) {
    const auto user = ZQMUser::zqUser(1004);
    open("ZQSUserInfo", user);
    ASSERT_EQ(house.steps("tap banButton\nwait unbanButton"), "");
    // The place is taken once "unban" is there, and the press follows at once, as the second half
    // of a double press would. It must not undo the first.
    const auto at = finger::middle(*engine::Steps::find("unbanButton").front());
    engine::input().press(0, at);
    engine::input().release(0, at);
    house.run(0.5);
    EXPECT_TRUE(user->m_ignore());
    // After a moment the button has its meaning again, and a deliberate press works.
    EXPECT_EQ(house.steps("tap unbanButton\nwait banButton"), "");
    EXPECT_FALSE(user->m_ignore());
}

TEST_F(Profiles, ASecondFriendRequestKeepsTheFriend) {
    const auto user = ZQMUser::zqUser(1004);
    open("ZQVModalUserInfo", user);
    ASSERT_EQ(house.steps("ready FriendButton"), "");
    house.run(2);
    // The place is measured once, since all three presses are meant to hit the same spot whatever
    // the button says by then.
    const auto at = finger::middle(*engine::Steps::find("FriendButton").front());
    const auto press = [&] {
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.frame();
    };
    press();
    ASSERT_TRUE(house.until([&] { return user->isFriend(); }));
    // This press comes right after the button has changed its meaning, so it still belongs to the
    // first one and must do nothing.
    press();
    house.run(1);
    EXPECT_TRUE(user->isFriend());
    press();
    EXPECT_TRUE(house.until([&] { return !user->isFriend(); })) << "once he has seen it, it takes that back";
}

TEST_F(Profiles, RemovingAContactAsksFirst) {
    const auto user = ZQMUser::zqUser(1004);
    open("ZQSUserInfo", user);
    ASSERT_EQ(house.steps("tap FriendButton\nready RemoveButton"), "");
    // The place is measured before the question covers the button, so that the press below repeats
    // the first one exactly.
    const auto at = finger::middle(*engine::Steps::find("RemoveButton").front());
    ASSERT_EQ(house.steps("tap RemoveButton\nwait ZQVModalYesNo"), "");
    engine::input().press(0, at);  // on a phone held sideways, "Delete" lies there
    engine::input().release(0, at);
    house.run(1);
    EXPECT_TRUE(user->isFriend());
    // "No" keeps the contact. The question then has to appear again and delete only after "Yes".
    EXPECT_EQ(house.steps("tap noButton\ngone ZQVModalYesNo\ntap RemoveButton\ntap yesButton"), "");
    EXPECT_TRUE(house.until([&] { return user->isNobody(); }));
}

TEST_F(Profiles, OtherTemplatesMayShowMore) {
    // The markup adds objects that the client's own templates leave out. The view fills whichever
    // of them exist, so this test is where they are covered.
    engine::templates::read(R"(<use template="UserInfo" name="FullInfo"><use template="Flag" name="localFlag"/>
        <object name="LevelLabelNext"><Text/></object><object name="genderIcon"><Image/></object>
        <object name="giftButtonLabelExt"><Text/></object><set at="relations" RelationButtons.friendInactive="friendInactive"><object name="friendInactive" active="false"/></set></use>)",
                            "FullInfo");
    auto* info =
        engine::templates::find("FullInfo")->clone(&navigator().LastSceneInStack()->object())->get<ZQVUserInfo>();
    // No scene starts this clone, so the player has to be set before create() is called by hand.
    info->m_user = ZQMUser::zqUser(1004);
    info->create();
    ASSERT_TRUE(house.until([&] { return !info->LevelLabelNext->text().empty(); }));
    EXPECT_EQ(info->LevelLabelNext->text(), std::to_string(info->m_user->m_levelNext()));
    // The added flag shows where the player is, the usual one the country that the player has
    // chosen.
    EXPECT_EQ(info->m_localFlag->m_mainFlag->overrideSprite(), ZQVFlag::sprite(info->m_user->m_countryGeo()));
    EXPECT_EQ(info->m_flag->m_mainFlag->overrideSprite(), ZQVFlag::sprite(info->m_user->m_country()));
    EXPECT_TRUE(info->relations->friendInactive->active());
    EXPECT_TRUE(info->genderIcon->sprite());
    EXPECT_TRUE(house.until(
        [&] { return info->giftButtonLabelExt->text() == fmt::format("Gifts: {}", info->m_user->m_giftCount()); }));

    engine::templates::read(
        R"(<use template="MiniProfile" name="FullProfile"><object name="countryGeoLabel"><Text/></object>
        <object name="qrcodeLabel"><Text/></object></use>)",
        "FullProfile");
    auto* own =
        engine::templates::find("FullProfile")->clone(&navigator().LastSceneInStack()->object())->get<OwnProfile>();
    own->m_user = ZQMUser::zqMe();
    own->create();
    // The first filled label shows that the data has come. The others are read only after that.
    ASSERT_TRUE(house.until([&] { return !own->countryGeoLabel->text().empty(); }));
    EXPECT_EQ(own->countryGeoLabel->text(), ZQCommon::countryById(own->m_user->m_countryGeo()));
    EXPECT_FALSE(own->qrcodeLabel->text().empty());
}

TEST_F(Profiles, AnAwardIsThrownAwayAfterAQuestion) {
    control("give 1004 award 3");
    // The client has to know of the award before its list can be asked for the first entry.
    ASSERT_TRUE(house.until([] { return ZQApplication::app()->contact()->hasAwards(); }));
    auto* modal = ZQVModalManager::manager()->modalShow<ZQVModalAward>();
    modal->cell->setItem(ZQMUser::zqMe()->m_awardList()->front());
    house.run(1);
    modal->onNoPress();
    ASSERT_EQ(house.steps("wait ZQVModalYesNo\ngone ZQVModalAward"), "");
    // Pressing "No" in the award's window only leads to a question. Nothing has reached the server
    // yet.
    EXPECT_EQ(me().awards.size(), 1u);
    EXPECT_EQ(house.steps("tap yesButton"), "");
    EXPECT_TRUE(house.until([&] { return me().awards.empty(); }));
}

struct Album : Profiles {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Profiles::SetUp());
        const auto file = (house.data() / "photo.png").string();
        // Four bytes for each of 64 by 48 pixels, all of them 200. Being wider than high, the
        // picture shows whether its middle is cut out: that is 48 by 48.
        const auto png = engine::Bitmap{64, 48, std::vector<std::uint8_t>(64 * 48 * 4, 200)}.png();
        std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), std::ssize(png));
        // The picker hands over this file by itself when a gallery is opened, so the steps need no
        // window of the system.
        engine::PhotoPicker::install(std::make_unique<ScriptedPhotoPicker>(file));
    }
    // The picker is shared by the whole program, so it must not stay installed for the tests that
    // follow.
    void TearDown() override { engine::PhotoPicker::install(nullptr); }

    /// From the own picture to the device's gallery.
    const std::string gallery =
        "tap Take\ntap ZQVPicker2Buttons/Second\ntap otherButton\ngone ZQVPicker2Buttons\ngone ZQVModalFaces";
};

TEST_F(Album, OnlyItsOwnerChangesIt) {
    open("ZQSUserPhoto", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("wait PhotoCell/MainImage\ngone addButton\ngone delButton"), "");
    const auto photos = person(1004).photos.size();
    // The events come from the bar of the scene and are sent here although its buttons are hidden.
    // The album itself has to refuse them for another player's photos.
    recorder.eventSend(ZQNavigatorBase::eventNavbar, "albumDel");
    recorder.eventSend(ZQNavigatorBase::eventNavbar, "albumAdd");
    house.run(2);
    EXPECT_EQ(person(1004).photos.size(), photos);
    EXPECT_TRUE(me().photos.empty());
}

TEST_F(Album, IsNotCountedBeforeItHasCome) {
    control("late 3000 path=/user/photo/list times=1");
    open("ZQSUserPhoto", ZQMUser::zqUser(1004));
    // The step is expected to fail: until the late list arrives, the caption must not claim that
    // there are no photos.
    EXPECT_NE(house.steps("expect caption \"0/0\""), "");
    EXPECT_EQ(house.steps("expect caption \"1/\""), "");
}

TEST_F(Album, ARefusedChangeIsNone) {
    open("ZQSUserPhoto", ZQMUser::zqMe());
    ASSERT_EQ(
        house.steps("expect caption \"0/0\"\ngone delButton\ntap addButton\nexpect caption \"1/1\"\ntap addButton\n"
                    "expect caption \"1/2\"\nwait PhotoCell/MainImage"),
        "");
    const int first = me().photos[0].id;
    ASSERT_EQ(house.steps("tap pager/Next\nexpect caption \"2/2\""), "");
    // One refusal is for deleting and one for adding. Neither may change the number of photos.
    control("error 2 times=2 path=/tools/adduserpic.php");
    for (const char* button : {"delButton", "addButton"})
        EXPECT_EQ(house.steps(fmt::format("tap {}\nwait ZQSError\ntap closeButton\ngone ZQSError", button)), "");
    EXPECT_EQ(me().photos.size(), 2u);
    // The second photo is in view, so that one has to go and the first has to remain.
    ASSERT_EQ(house.steps("expect caption \"2/2\"\ntap delButton\nexpect caption \"1/1\""), "");
    house.run(0.6);
    EXPECT_FALSE(engine::input().acceptsPress(finger::middle(*engine::Steps::find("delButton").at(0))))
        << "a second press doesn't mean the next photo";
    ASSERT_EQ(me().photos.size(), 1u);
    // New photos are put in front, so the first of the list, whose number was kept above, is the
    // one that was not in view.
    EXPECT_EQ(me().photos[0].id, first) << "the one in view was meant";
    // Another server may say it in other words.
    house.server().onHttp("/tools/adduserpic.php", [](auto&) {
        return localserver::HttpAnswer{200, "text/xml", "<done/>", {}};
    });
    EXPECT_EQ(house.steps("tap delButton\nexpect caption \"0/0\""), "");
}

/// Also as a page of the profile, and while the next photo's details are on their way.
TEST_F(Album, PressingDeleteTwiceDeletesOnePhoto) {
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap Tabs/Photos"), "");
    for (int i = 1; i <= 3; ++i)
        ASSERT_EQ(house.steps(fmt::format("tap photoPlace/Add\nexpect photoPlace/counter \"1/{}\"", i)), "");
    ASSERT_EQ(house.steps("tap pager/Next\nexpect photoPlace/counter \"2/3\"\ntap pager/Next\n"
                          "expect photoPlace/counter \"3/3\""),
              "");
    // Details that count as outdated are asked for again when a photo comes into view, and the
    // server delays them.
    for (const auto& photo : ZQMUser::zqMe()->m_photoList()) photo->m_lastUpdate = 0;
    control("late 1500 path=/user/photo/info");
    ASSERT_EQ(house.steps("tap photoPlace/Delete"), "");
    ASSERT_TRUE(house.until([&] { return me().photos.size() == 2; }));
    // The photo is already gone from the server here. The place of the button is measured now to
    // try a press that comes shortly after.
    const auto at = finger::middle(*engine::Steps::find("photoPlace/Delete").at(0));
    house.run(0.6);
    EXPECT_FALSE(engine::input().acceptsPress(at));
    house.run(0.6);
    // The pause ends by itself, so that another photo can be deleted on purpose.
    EXPECT_TRUE(engine::input().acceptsPress(at));
}

TEST_F(Album, APhotoThatFailedIsAskedForAgain) {
    control("http 503; line 300");
    open("ZQSUserPhoto", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("wait PhotoCell\nwait Loader\ngone Loader"), "");
    EXPECT_FALSE(isThere("PhotoCell/MainImage"));
    control("clear");
    auto* page = engine::Steps::find("ZQSUserPhoto/page").at(0);
    // Hiding and showing the page stands for leaving it and coming back, which is when a failed
    // picture is asked for again.
    for (const bool shown : {false, true}) page->setActive(shown);
    EXPECT_EQ(house.steps("wait PhotoCell/MainImage"), "");
}

TEST_F(Album, ItsMenuDoesAllThatItsOwnerCan) {
    open("ZQSUserPhoto", ZQMUser::zqMe());
    // The entries of the menu are gone through one after the other: the second adds from the
    // gallery, the third deletes, the first opens the camera, and the last leads to a notice.
    EXPECT_EQ(house.steps(R"(expect caption "0/0"
        tap optionButton
        tap ZQVPicker4Buttons/Second
        expect caption "1/1"
        tap optionButton
        tap ZQVPicker4Buttons/Third
        expect caption "0/0"
        tap optionButton
        tap ZQVPicker4Buttons/First
        wait ZQVModalCamera
        tap closeButton
        gone ZQVModalCamera
        tap addButton
        expect caption "1/1"
        tap optionButton
        tap ZQVPicker4Buttons/Fourth
        wait ZQSNotAvailable)"),
              "");
}

TEST_F(Album, TheGallerysModalHandsOverOnePicture) {
    recorder.listen(ZQMedia::eventCameraTake);
    ZQMedia::uploadPhoto();
    // Events from preparing the upload are taken away, so that only those of the modal are
    // counted.
    recorder.take();
    ZQVModalManager::manager()->modalShow("ZQVModalGallary", {}, true);
    EXPECT_EQ(house.steps("gone ZQVModalGallary"), "");
    // Exactly one event with error 0 is expected. A second one would hand the same picture over
    // twice.
    EXPECT_EQ(recorder.take(), std::vector<std::string>{"/event/user/camera/take=0"});
    EXPECT_EQ(recorder.last.as<engine::Texture>()->width(), 48) << "the middle of 64 by 48";
}

/// A gallery in a window of its own, which stays open until the player picks a picture.
struct OpenGallery : engine::PhotoPicker {
    // Nothing is handed over here. The tests call picked() themselves and so decide when the
    // player has chosen.
    void pick(const std::string&, const std::string&) override {}
};

TEST_F(Album, TheLastRequestGetsThePicture) {
    engine::PhotoPicker::install(std::make_unique<OpenGallery>());
    const auto avatar = me().avatar;
    open("ZQSProfileMy", nullptr);
    // The gallery is first opened for the own picture and then again for the album. The picture
    // that comes belongs to the album, and the avatar must stay.
    ASSERT_EQ(house.steps("wait Head/MainImage\n" + gallery + "\ntap Tabs/Photos\ntap photoPlace/Add"), "");
    house.run(1);
    engine::PhotoPicker::get().picked((house.data() / "photo.png").string());
    EXPECT_EQ(house.steps("expect photoPlace/counter \"1/1\""), "");
    EXPECT_EQ(me().avatar, avatar);

    // The order is turned round: the album asks first, then the camera is opened for the own
    // picture. A file that the gallery still delivers must not become the avatar.
    ASSERT_EQ(house.steps("tap photoPlace/Add\ntap Tabs/Profile\ntap Take\ntap ZQVPicker2Buttons/First\n"
                          "wait ZQVModalCamera"),
              "");
    engine::PhotoPicker::get().picked((house.data() / "photo.png").string());
    house.run(1);
    EXPECT_EQ(me().avatar, avatar) << "the chooser was too late to be withdrawn";
}

TEST_F(Album, TheOwnPictureMayBeADrawnFace) {
    open("ZQSProfileMy", nullptr);
    const auto avatar = me().avatar;
    const std::string faces = "tap Take\ntap ZQVPicker2Buttons/Second\nwait FaceButton[24]\n";
    // The faces are opened twice and left without a choice, first by the key and then by a press
    // beside. Neither may change the picture.
    ASSERT_EQ(house.steps("wait Head/MainImage\ntype NickField/nickInput \"Bella\"\n" + faces +
                          "key back\ngone ZQVModalFaces\n" + faces),
              "");
    house.run(1);
    EXPECT_TRUE(pressBeside("ZQVModalFaces"));
    EXPECT_EQ(me().avatar, avatar);
    control("late 1000 path=/tools/avatarset.php");
    ASSERT_EQ(house.steps(faces + "ready FaceButton[3]"), "");
    // The place of the face is measured while it is in view, to try later whether presses there
    // reach what lies below.
    const auto face = finger::middle(*engine::Steps::find("FaceButton").at(2));
    ASSERT_EQ(house.steps("tap FaceButton[3]\ngone ZQVModalFaces"), "");
    house.run(0.6);
    EXPECT_FALSE(engine::input().acceptsPress(face)) << "a third press opens nothing below";
    // The connection breaks while the server is still delaying the upload.
    control("drop");
    bool shown = true;
    const auto isSent = [&] {
        // Every look adds to the result, so a single moment without a picture makes it false for
        // good.
        shown &= isThere("Head/MainImage");
        return isThere("rotateButton");
    };
    EXPECT_TRUE(house.until(isSent, 60));
    EXPECT_TRUE(shown) << "a picture is there all the time";
    // The typed name hasn't been saved. It has to survive the choice of a face as well as the
    // break.
    EXPECT_EQ(house.steps("expect NickField/nickInput \"Bella\""), "");
    EXPECT_NE(me().avatar, avatar);
    EXPECT_EQ(ZQMUser::zqMe()->m_avatarImage()->image()->width(), 640);
}

/// A player who goes back to the client's window may press anywhere in it.
TEST_F(Album, APressBesideLosesNoPictureThatIsBeingChosen) {
    engine::PhotoPicker::install(std::make_unique<OpenGallery>());
    const auto avatar = me().avatar;
    open("ZQVModalProfile", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("wait Head/MainImage\n" + gallery), "");
    house.run(1);
    // The gallery is still open, and closing the profile would lose the picture that comes from
    // it. Once that has arrived, the same press may close the window.
    ASSERT_FALSE(pressBeside("ZQVModalProfile"));
    engine::PhotoPicker::get().picked((house.data() / "photo.png").string());
    EXPECT_TRUE(house.until([&] { return me().avatar != avatar; }));
    EXPECT_EQ(house.steps("gone ZQVWait"), "");
    EXPECT_TRUE(pressBeside("ZQVModalProfile"));
}

TEST_F(Album, APictureThatIsPickedWhileTheOldOneTurnsStays) {
    const std::string take = gallery + "\n";
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/MainImage\n" + take + "wait rotateButton\ngone ZQVWait"), "");
    engine::PhotoPicker::install(std::make_unique<OpenGallery>());
    // Turning first needs the large picture, which comes late. This leaves time to pick another
    // one before the turned one could be sent.
    control("late 2000 path=/avatar_big; late 4000 path=/tools/avatarset.php");
    ASSERT_EQ(house.steps(take + "tap rotateButton\nwait ZQVWait"), "");
    engine::PhotoPicker::get().picked((house.data() / "photo.png").string());
    house.run(1);
    bool again = false;
    // The watch begins after the new picture has been sent, so any upload that it sees would be
    // that of the old, turned one.
    house.server().watch([&](const std::string& path) { return again |= path == "/tools/avatarset.php", true; });
    house.run(5);
    EXPECT_FALSE(again) << "the old one took its place";
}

TEST_F(Album, AFileThatIsNoPictureIsNamedSo) {
    const auto file = (house.data() / "photo.txt").string();
    std::ofstream(file) << "no picture";
    // The picker returns a file that can't be read as a picture. Nothing is sent, and the error
    // has to name the reason.
    engine::PhotoPicker::install(std::make_unique<ScriptedPhotoPicker>(file));
    open("ZQSUserPhoto", ZQMUser::zqMe());
    EXPECT_EQ(house.steps("tap addButton\nwait ZQSError\nexpect ZQSError \"picture\""), "");
}

TEST_F(Album, ADeletedPhotoDoesNotComeBackWithItsDetails) {
    open("ZQSUserPhoto", ZQMUser::zqMe());
    // The details of the new photo are still on their way when it is deleted. Their answer must
    // not put it back into the client's list.
    control("late 3000 path=/user/photo/info");
    ASSERT_EQ(house.steps("tap addButton"), "");
    ASSERT_TRUE(house.until([&] { return !ZQMUser::zqMe()->m_photoList().empty(); }));
    house.run(1);
    ASSERT_EQ(house.steps("tap delButton"), "");
    house.run(5);
    EXPECT_TRUE(me().photos.empty());
    EXPECT_TRUE(ZQMUser::zqMe()->m_photoList().empty());
}

TEST_F(Album, APhotoJustAddedOutlastsAnOlderList) {
    // The list is asked for when the tab opens, before the photo is added. When its answer arrives
    // afterwards, it must not remove the new photo.
    control("late 3000 path=/user/photo/list times=1");
    open("ZQSProfileMy", nullptr);
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap Tabs/Photos"), "");
    house.run(1);
    // The list hasn't come, so the counter stays empty instead of showing a number that nobody
    // knows yet.
    EXPECT_EQ(engine::Steps::find("photoPlace/counter").at(0)->get<engine::Text>()->text(), "");
    ASSERT_EQ(house.steps("tap photoPlace/Add\nexpect photoPlace/counter \"1/1\""), "");
    house.run(5);
    EXPECT_EQ(house.steps("expect photoPlace/counter \"1/1\""), "");
}

TEST_F(Album, AnAvatarThatFailsLeavesTheOldOne) {
    open("ZQSProfileMy", nullptr);
    // One upload is refused. The old picture has to come back after the error, and the next
    // attempt has to work.
    control("error 2 times=1 path=/tools/avatarset.php");
    ASSERT_EQ(house.steps("wait Head/MainImage\n" + gallery +
                          "\nwait ZQSError\ntap closeButton\ngone ZQSError\nwait Head/MainImage"),
              "");
    ASSERT_EQ(house.steps(gallery + "\nwait rotateButton"), "");
    EXPECT_EQ(ZQMUser::zqMe()->m_avatarImage()->image()->width(), 48) << "the middle of 64 by 48";
    // Another change doesn't bring the old avatar back.
    ASSERT_EQ(house.steps("type NickField/nickInput \"Bella\"\ntap saveButton\nexpect Head/Nick \"Bella\""), "");
    // With a picture of the player's own, the server has 0 here. Saving the name must not send the
    // former number along.
    EXPECT_EQ(me().avatar, 0);
}

/// Over a table, a long wait would cost the player their hand.
TEST_F(Album, NobodyWaitsLongForASilentPhotoServer) {
    const auto covered = [] { return ZQVModalManager::manager()->isModalWaitShow(); };
    open("ZQVModalProfile", ZQMUser::zqMe());
    control("late 15000 times=1 path=/tools/avatarset.php");
    ASSERT_EQ(house.steps("wait Head/MainImage\ngone ZQVWait\n" + gallery), "");
    house.run(8);
    // The wait still covers the profile after 8 and must be gone after 11 altogether, although the
    // server answers later than that.
    EXPECT_TRUE(covered());
    // The event belongs to another request. It must neither count as the answer to the picture nor
    // keep the cover in place for longer.
    recorder.eventSend(ProfileSaver::eventDone, {}, 1);  // a name is refused meanwhile
    house.run(3);
    EXPECT_FALSE(covered());
    // The button is looked for in the profile that is still open, and once more in one that was
    // opened while the upload goes on.
    for (const bool again : {false, true}) {
        if (again) {
            ASSERT_EQ(house.steps("tap ZQVModalProfile/Close\ngone ZQVModalProfile"), "");
            open("ZQVModalProfile", ZQMUser::zqMe());
            ASSERT_EQ(house.steps("wait Head/MainImage"), "");
        }
        EXPECT_FALSE(isThere("rotateButton")) << "the old one would be turned, and sent in place of the new one";
    }

    ASSERT_EQ(house.steps("wait rotateButton"), "");
    // Now it is the large picture, needed for turning, that never comes. This ends with a message.
    control("silent path=/avatar_big");
    ASSERT_EQ(house.steps("tap rotateButton"), "");
    house.run(8);
    EXPECT_TRUE(covered());
    EXPECT_EQ(house.steps("expect ZQVModalError \"wasn't changed\"\ntap ZQVModalError/closeButton\n"
                          "gone ZQVModalError"),
              "");
    control("clear; silent times=1 path=/tools/avatarset.php");
    // The cover goes before the upload has failed for good, so the player can close the profile.
    // The message has to appear even then.
    ASSERT_EQ(house.steps(gallery + "\ngone ZQVWait 11\ntap ZQVModalProfile/Close\ngone ZQVModalProfile"), "");
    EXPECT_EQ(house.steps("wait ZQVModalError 60\nexpect ZQVModalError \"wasn't changed\""), "");
}

TEST_F(Album, APhotoThatTakesLongMovesNothingAndArrives) {
    open("ZQSUserPhoto", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("expect caption \"0/0\"\ntap addButton\nexpect caption \"1/1\"\ntap addButton\n"
                          "expect caption \"1/2\"\ntap pager/Next\nexpect caption \"2/2\""),
              "");
    control("late 12000 times=2 path=/tools/adduserpic.php");
    // A new photo is put in front, so the one in view moves from place 2 to place 3 and stays in
    // view. That is why the caption goes from "2/2" to "3/3".
    ASSERT_EQ(house.steps("tap addButton\nwait ZQVWait\ngone ZQVWait 11\nexpect caption \"2/2\"\n"
                          "expect caption \"3/3\"\ntap addButton\nwait ZQVWait\ngone ZQVWait 11\ntap backButton\n"
                          "gone ZQSUserPhoto"),
              "");
    // The second photo arrives after its scene has been left, and it still has to be in the list.
    EXPECT_TRUE(house.until([] { return ZQMUser::zqMe()->m_photoList().size() == 4; }));
    control("silent path=/tools/adduserpic.php");
    open("ZQSUserPhoto", ZQMUser::zqMe());
    // The deletion is never answered, so all four photos stay.
    EXPECT_EQ(house.steps("tap delButton\nwait ZQVWait\ngone ZQVWait 11\nexpect caption \"1/4\""), "");
}

TEST_F(Album, ALateDeletionTakesNoOtherPhotoAlong) {
    open("ZQSUserPhoto", ZQMUser::zqMe());
    ASSERT_EQ(house.steps("expect caption \"0/0\"\ntap addButton\nexpect caption \"1/1\"\ntap addButton\n"
                          "expect caption \"1/2\""),
              "");
    // The first deletion is answered late, the second one never.
    control("late 14000 times=1 path=/tools/adduserpic.php; silent path=/tools/adduserpic.php");
    ASSERT_EQ(house.steps("tap delButton\nwait ZQVWait\ngone ZQVWait 11\nexpect caption \"1/1\"\ntap delButton"), "");
    house.run(5);
    // When the late answer comes, the other photo is the one in view. Only the photo that was
    // meant may go, on the server and in the client.
    EXPECT_EQ(me().photos.size(), 1u);
    EXPECT_EQ(ZQMUser::zqMe()->m_photoList().size(), 1u);
}

TEST_F(Profiles, ALoadingListSaysSo) {
    open("ZQSUserInfo", ZQMUser::zqUser(1004));
    ASSERT_EQ(house.steps("wait Head/MainImage"), "");
    // The line is slowed only after the head of the profile has come, so that just the lists are
    // late.
    control("line 2000");
    EXPECT_EQ(house.steps(R"(tap Tabs/Photos
        expect photoPlace/empty "One moment"
        tap Tabs/Gifts
        expect received/emptyLabel "One moment"
        tap Tabs/Givers
        expect giftsTab/emptyLabel "One moment"
        tap Tabs/Shop
        expect shopTab/doneLabel "One moment"
        wait shopTab/PresentCell)"),
              "");
    house.run(2);
    // The text must disappear everywhere once the lists have come. All objects with the name are
    // checked, not only the first.
    for (const char* label : {"photoPlace/empty", "received/emptyLabel", "giftsTab/emptyLabel", "shopTab/doneLabel"})
        for (const auto* found : engine::Steps::find(label)) EXPECT_EQ(found->get<engine::Text>()->text(), "") << label;
}

TEST_F(Profiles, ATabAsksAgainForWhatWasRefused) {
    struct {
        const char *path, *tab, *page, *shows;  // `page`: a tab on the page of `tab`; may be empty
    } const cases[] = {{"/gift/info", "Gifts", "giftPlace/Tabs/Shop", "PresentCell/MainImage"},  // loaded only once
                       {"/user/gift/list", "Gifts", "giftPlace/Tabs/Received", "GiftCell/MainImage"},
                       {"/user/gift/info", "Gifts", "giftPlace/Tabs/Received", "GiftCell/MainImage"},
                       {"/user/gift/stat", "Gifts", "giftPlace/Tabs/Givers", "GiverRow"},
                       {"/user/award/list", "Awards", "", "AwardCell/MainImage"},
                       {"/user/award/info", "Awards", "", "AwardCell/MainImage"},
                       {"/user/award/stat", "Awards", "awardPlace/Tabs/Achieves", "AchievesRow"},
                       {"/user/photo/list", "Photos", "", "PhotoCell/MainImage"},
                       {"/user/photo/info", "Photos", "", "PhotoCell/MainImage"}};
    int id = 1003;
    // Each case takes the next player who has gifts, awards and photos. Nothing about that player
    // has been loaded by an earlier case, so the refused path is really used.
    for (const auto& [path, tab, page, shows] : cases) {
        SCOPED_TRACE(path);
        while (person(++id).gifts.empty() || person(id).awards.empty() || person(id).photos.empty()) continue;
        control(fmt::format("clear; error 7 path={}", path));
        open("ZQSUserInfo", ZQMUser::zqUser(id));
        const std::string press = fmt::format("tap ZQSUserInfo/Tabs/{}\n", tab);
        // A case without an inner tab adds no step here.
        const std::string look = *page ? fmt::format("tap {}\n", page) : "";
        ASSERT_EQ(house.steps("wait Head/MainImage\n" + press + look), "");
        house.run(2);
        EXPECT_FALSE(isThere(shows));
        control("clear");
        // The innermost tab is pressed once more: the one on the page if there is one, otherwise
        // that of the profile. This press has to repeat the refused request.
        EXPECT_EQ(house.steps((*page ? look : press) + "wait " + shows), "");
        if (std::string_view(tab) == "Gifts") {
            // The shop shares the page with the other tabs and must work whichever of the requests
            // had failed.
            EXPECT_EQ(house.steps("tap giftPlace/Tabs/Shop\nwait PresentCell/giftPrice"), "");
            EXPECT_EQ(engine::Steps::find("shopTab/doneLabel").at(0)->get<engine::Text>()->text(), "");
        }
        navigator().sceneBack(true);
        house.run(1);
    }
}

struct Shop : Profiles {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Profiles::SetUp());
        control("balance 100000");
        open("ZQSUserPresent", ZQMUser::zqUser(1004));
        // The note has a per cent sign, a plus and spaces, which would change if the text were
        // encoded or decoded once too often on its way.
        ASSERT_EQ(house.steps("wait PresentCell/giftPrice\ntap PresentCell\ntype presentText \"20%20 + 5\""), "");
        before = person(1004).gifts.size();
    }
    std::size_t before = 0;
};

TEST_F(Shop, BuysTheGiftInView) {
    // The period changes the price, and the balance must drop by the price that was in view when
    // "Buy" was pressed.
    ASSERT_EQ(house.steps("expect presentPriceLabel \"105\"\ntap presentPeriodDropdown\ntap Item[6]\n"
                          "expect presentPriceLabel \"90\"\ntap buyButton\nexpect doneLabel \"Red rose\""),
              "");
    ASSERT_EQ(person(1004).gifts.size(), before + 1);
    EXPECT_EQ(person(1004).gifts[0].note, "20%20 + 5");
    EXPECT_EQ(me().balance, 100000 - 9000);
    // The place of the gift is measured while the list is in view. It is used after the choice,
    // when the button for buying may lie there.
    const auto gift = engine::Steps::find("PresentCell").at(0)->transform().bounds().center();
    EXPECT_EQ(house.steps("tap PresentCell\nready buyButton"), "");
    engine::input().press(0, gift);  // on a phone held sideways, "Buy" lies there
    engine::input().release(0, gift);
    house.run(1);
    EXPECT_EQ(person(1004).gifts.size(), before + 1);
    control("balance 1000");
    // The balance is 10 chips now, less than any price seen above, so the button must be switched
    // off. With the money back it has to work again by itself.
    house.run(1);
    EXPECT_FALSE(engine::Steps::find("buyButton").at(0)->get<engine::Button>()->interactable());
    EXPECT_EQ(house.steps("expect buyButton \"Too few chips\""), "");
    control("balance 100000");
    EXPECT_EQ(house.steps("expect buyButton \"Buy\"\nready buyButton"), "");
}

TEST_F(Shop, PressingBuyRepeatedlyPaysForOneGift) {
    // The place is measured once. The presses go on there after the view for buying has closed,
    // and so fall on the list behind it.
    const auto buy = finger::middle(*engine::Steps::find("buyButton").at(0));
    for (int i = 0; i < 30; ++i) {
        engine::input().press(0, buy);
        house.run(0.05);
        engine::input().release(0, buy);
        house.run(0.1);
    }
    house.run(2);
    // Thirty presses in quick succession pay for one gift. The later ones must not choose and buy
    // a second one from the list.
    EXPECT_EQ(person(1004).gifts.size(), before + 1);
    EXPECT_FALSE(isThere("BuyView")) << "nor has he chosen another one";
}

TEST_F(Shop, ALookAtTheListAllowsTheNextGift) {
    const auto buy = finger::middle(*engine::Steps::find("buyButton").at(0));
    ASSERT_EQ(house.steps("tap buyButton\nexpect doneLabel \"Red rose\""), "");
    // After this pause the player has had time to look, so a press at the same place is meant and
    // chooses the gift that lies there.
    house.run(1.3);
    engine::input().press(0, buy);
    house.run(0.05);
    engine::input().release(0, buy);
    EXPECT_EQ(house.steps("ready buyButton"), "");
}

TEST_F(Shop, ARefusedGiftIsNoSentOne) {
    control("error 1 times=1 path=/user/gift/buy");
    ASSERT_EQ(house.steps("tap buyButton\nwait ZQSError\nexpect ZQSError \"wasn't bought\"\ntap closeButton\n"
                          "gone ZQSError\nexpect presentText \"20%20 + 5\""),
              "");
    // The steps above have checked that the note is still in the input. Here, nothing may have
    // reached the other player.
    EXPECT_EQ(person(1004).gifts.size(), before);
}

TEST_F(Shop, ATabPressKeepsTheNoteOfAGift) {
    open("ZQSUserInfo", ZQMUser::zqUser(1005));
    // The refused request makes a press on the tab ask again. That must not build the page anew,
    // as the note would be lost.
    control("error 7 path=/user/gift/stat");
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap Tabs/Gifts\ntap Tabs/Shop\ntap shopTab/PresentCell\n"
                          "type shopTab/presentText \"Hello\"\ntap Tabs/Gifts"),
              "");
    house.run(1);
    EXPECT_EQ(house.steps("expect shopTab/presentText \"Hello\""), "");
}

TEST_F(Shop, ALostAnswerBuysNothingTwice) {
    control("late 5000 times=1 path=/user/gift/buy");
    ASSERT_EQ(house.steps("tap buyButton"), "");
    // The server has recorded the gift but holds back its answer, and the connection breaks now.
    // The client can't know whether the purchase went through, so it must not send it again.
    ASSERT_TRUE(house.until([&] { return person(1004).gifts.size() > before; }));
    control("drop");
    ASSERT_EQ(house.steps("wait ZQSError 40\nexpect ZQSError \"you'll see the gift\""), "");
    house.run(5);
    EXPECT_EQ(person(1004).gifts.size(), before + 1);
    const auto user = ZQMUser::zqUser(1004);
    // The client's list has to include the gift although the answer to the purchase was lost.
    EXPECT_EQ(user->m_giftList()->size(), before + 1);

    // A refused list shows no old gifts: the player would take the paid one for not bought.
    control("error 7 path=/user/gift/list");
    // The list counts as outdated with this and is asked for again, which the server refuses.
    user->m_update[ZQMUser::dataGiftList] = 0;
    open("ZQSUserGift", user);
    EXPECT_EQ(house.steps("gone GiftCell\nexpect ZQSUserGift \"try again\""), "");
}

/// Otherwise the player would buy it again.
TEST_F(Shop, APaidGiftIsListedWhicheverDeviceGetsTheAnswer) {
    // Asks for both the list and the sums by giver, checks that they agree, and returns their
    // number.
    const auto listed = [this](int id) {
        const auto user = ZQMUser::zqUser(id);
        user->queryGifts();
        user->queryGiftStat();
        house.run(1);
        std::size_t summedUp = 0;
        for (const auto& giver : user->giftStats()) summedUp += static_cast<std::size_t>(giver->m_count);
        EXPECT_EQ(user->m_giftList()->size(), summedUp);
        return summedUp;
    };
    const auto others = person(1005).gifts.size();
    // Both players' gifts are loaded before anything is bought, so the client holds lists that
    // become outdated.
    ASSERT_EQ(listed(1004), before);
    ASSERT_EQ(listed(1005), others);
    control("late 5000 times=1 path=/user/gift/buy");
    ASSERT_EQ(house.steps("tap buyButton"), "");
    ASSERT_TRUE(house.until([&] { return person(1004).gifts.size() > before; }));

    // A second device logs on to the same account, which ends the session of the first. It
    // therefore gets the answer to the first purchase and makes another one for player 1005.
    Visitor second(house.server());
    second.openSocket();
    second.enroll("anna");
    second.ask("cmd_ctp", "/user/gift/buy",
               fmt::format(R"(<gift gift="1" period="86400" user_from="{}" user_to="1005" info=""/>)", second.user));
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    // After the new logon the first device has to list both gifts, though it never received an
    // answer about either.
    EXPECT_EQ(listed(1004), before + 1);
    EXPECT_EQ(listed(1005), others + 1);

    // A table that closes takes its modals along.
    open("ZQVModalUserInfo", ZQMUser::zqUser(1004));
    control("late 3000 times=1 path=/user/gift/buy");
    ASSERT_EQ(house.steps("wait Head/MainImage\ntap Tabs/Gifts\ntap Tabs/Shop\ntap PresentCell\ntap buyButton"), "");
    // The gift is on the server, but the answer is still held back when the modals are closed. No
    // view is left to receive it, and the lists must be renewed all the same.
    ASSERT_TRUE(house.until([&] { return person(1004).gifts.size() > before + 1; }));
    ZQVModalManager::manager()->modalHideAll();
    house.run(4);
    EXPECT_EQ(listed(1004), before + 2);
}

}  // namespace
