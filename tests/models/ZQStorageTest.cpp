/*
 * Checks ZQStorage together with a local server: what it requests, what it joins into one request,
 * what it keeps, and what it reports. A call to the storage asks for data, the answer fills the
 * shared models, and an event ending in "=0" or an error number tells the listeners. Time passes
 * for client and server in house.run() and house.until(), so a test asks first and then lets them
 * work. The server's behaviour is changed by handlers set with on() or by control() commands. Data
 * that are still valid are announced at once, without a request.
 */
#include "models/ZQStorage.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "engine/Sprite.h"
#include "localserver/People.h"
#include "models/ZQMAward.h"
#include "models/ZQMFindUser.h"
#include "models/ZQMGift.h"
#include "models/ZQMTop.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserHistory.h"
#include "models/ZQMUserPhoto.h"
#include "models/ZQMUserStat.h"
#include "services/ZQImage.h"
#include "tests/support/Online.h"

namespace {

using localserver::Call;
using localserver::put;

struct ZQStorageTest : Player {
    // Static, so that the lambdas without captures that wait for the storage to fill can call it.
    static ZQStorage& storage() { return *ZQApplication::app()->storage(); }
    // Waits until at least this many events are on record, or gives up after the given seconds.
    // Events not yet taken count too, and surplus ones don't fail it, so tests that forbid extra
    // events run on for a while and compare the exact number.
    bool hears(std::size_t events, double seconds = 10) {
        return house.until([=, this] { return recorder.heard.size() >= events; }, seconds);
    }
    /// Writes down which users' minimal profiles are requested, and answers for all of them but 13.
    void watchProfiles() {
        house.server().on("/user/info/list", [this](Call& call) {
            asked.emplace_back(call.data.child("user").attribute("about").value());
            auto users = call.answer.append_child("users");
            // User 13 stands for one whom the server leaves out of its answer. The rating has a
            // fraction to show that the client cuts it off.
            for (const std::string& id : ZQCommon::stringToArray(asked.back(), ","))
                if (id != "13") put(users.append_child("user"), "id", id, "nick", "Nick%20" + id, "rating", "12.9");
        });
    }
    // Holds one entry for each request that reached the handler, so its size is the number of
    // requests.
    std::vector<std::string> asked;
};

TEST_F(ZQStorageTest, FiftyProfilesAreOneRequest) {
    watchProfiles();
    std::string ids;
    for (int id = 1001; id <= 1050; ++id) {
        recorder.listen(zqUser(id)->eventMinimal());
        // Two widgets that show the same user ask twice, but the id may be sent only once.
        for (int widgets = 0; widgets < 2; ++widgets) storage().userMinimal(id);
        ids += (ids.empty() ? "" : ",") + std::to_string(id);
    }
    // There is no user 0, so this call must leave no trace in the request checked below.
    storage().userMinimal(0);
    ASSERT_TRUE(hears(50));
    // The ids travel as one list in the order in which they were asked for, "1001,1002" and so on
    // up to 1050.
    EXPECT_EQ(asked, std::vector<std::string>{ids});
    EXPECT_EQ(zqUser(1050)->m_nick(), "Nick 1050");
    EXPECT_EQ(zqUser(1050)->m_rating(), 12);
    recorder.take();
    storage().userMinimal(1001);
    // Sent before userMinimal() returns.
    EXPECT_EQ(recorder.take(), std::vector<std::string>{"/event/user/minimal/1001=0"});
    // Gives a late or repeated request the time to show up before the number is compared.
    house.run(2);
    EXPECT_EQ(asked.size(), 1u);
}

TEST_F(ZQStorageTest, ReportsTheResultToAllCallers) {
    watchProfiles();
    // User 12 is in the answer and gets the result 0. User 13 is missing from it and gets 1, so a
    // caller isn't left waiting.
    for (const int id : {12, 13}) {
        recorder.listen(zqUser(id)->eventMinimal());
        recorder.listen(zqUser(id)->eventUpdate());
        storage().userMinimal(id);
    }
    ASSERT_TRUE(hears(4));
    EXPECT_THAT(recorder.take(), testing::ElementsAre("/event/user/minimal/12=0", "/event/user/update/12=0",
                                                      "/event/user/minimal/13=1", "/event/user/update/13=1"));
    // This one request fails as a whole, and the server's error number reaches the events
    // unchanged.
    house.server().control("error 5 path=/user/info/list times=1");
    storage().userMinimal(13);
    ASSERT_TRUE(hears(2));
    EXPECT_THAT(recorder.take(), testing::ElementsAre("/event/user/minimal/13=5", "/event/user/update/13=5"));
    // A failure isn't remembered as an answer, so asking again sends a new request.
    storage().userMinimal(13);
    EXPECT_TRUE(hears(2));
    // Three requests were sent, but the refused one never reached the handler. The other two are
    // the one for 12 and 13 together and the last one for 13.
    EXPECT_EQ(asked.size(), 2u);
}

TEST_F(ZQStorageTest, AnnouncesANewNameOnce) {
    const auto user = zqUser(1004);
    recorder.listen(user->eventMinimal());
    // The first profile must be there before the name changes, so that its own event can be taken
    // away and only the change is counted.
    storage().userMinimal(1004);
    ASSERT_TRUE(hears(1));
    recorder.take();
    house.server().control("nick 1004 Newcomer");
    for (int visit = 0; visit < 2; ++visit) {
        // Without this reset the data would still be valid, and the second visit would request
        // nothing.
        user->firstShortLoaded = user->firstCommonLoaded = false;
        storage().userShort(1004);
        storage().userCommon(1004);
        ASSERT_TRUE(house.until([&] { return user->firstCommonLoaded; }));
    }
    EXPECT_EQ(user->m_nick(), "Newcomer");
    // Two visits with two answers each bring the new name, but only the first to bring it may send
    // the event.
    EXPECT_EQ(recorder.take().size(), 1u) << "each time all faces are loaded anew";

    recorder.listen(zqMe()->eventMinimal());
    // The own profile comes by another way, through the session, and must keep the same rule:
    // loaded twice, announced once.
    house.server().control(fmt::format("nick {} Bella", session().id()));  // changed on another device
    for (int visit = 0; visit < 2; ++visit) {
        session().profileLoad();
        house.run(1);
    }
    EXPECT_EQ(recorder.take().size(), 1u);
}

TEST_F(ZQStorageTest, ALostConnectionAnswersAllCallers) {
    // The server takes these requests and leaves them unanswered, so they are still open when the
    // connection breaks.
    house.server().control("silent path=/user; silent path=/top; silent path=/gift");
    const auto top = ZQMTop::zqTop("blackjack_sixdeck");
    const std::string search = ZQMFindUser::makeKey("a", 0, false, 0, 0);
    // Eight events for seven calls: the top sends one for each of its two lists.
    for (const std::string& event :
         {zqUser(1001)->eventMinimal(), zqUser(1002)->eventMinimal(), zqUser(1001)->eventAwardList(),
          zqUser(1001)->eventPresentList(), top->eventInfoName(), top->eventInfoWinName(), "/event/find/user/" + search,
          ZQMGift::zqGift(3)->eventInfoName()})
        recorder.listen(event);
    storage().userMinimal(1001);
    storage().userAwardList(1001);
    storage().presentList(1001);
    storage().topInfo(top->name());
    storage().findUser("a", 0, false, 0, 0);
    storage().giftInfo(3);
    house.run(2);
    // An open request is no failure yet, so nothing may be reported while the connection stands.
    EXPECT_TRUE(recorder.heard.empty());
    // The silence is lifted before the connection is cut, so the repeated requests can be
    // answered.
    house.server().control("clear; drop");
    house.run(0.1);
    storage().userMinimal(1002);  // while the connection is away
    // Allows more time than usual, as the client must first connect again.
    ASSERT_TRUE(hears(8, 30));
    house.run(2);
    // After two more seconds there are still exactly eight events, so no request was answered
    // twice.
    EXPECT_EQ(recorder.heard.size(), 8u);
    // A lost connection isn't reported as an error: the requests are sent again and end with
    // success.
    for (const std::string& event : recorder.heard) EXPECT_TRUE(event.ends_with("=0")) << event;
}

TEST_F(ZQStorageTest, EveryKindOfDataComes) {
    const auto user = zqUser(1003);
    // Pairs a method of the storage with the event that must follow it, so that one loop can cover
    // all kinds.
    struct Kind {
        void (ZQStorage::*ask)(std::int32_t);
        std::string event;
    };
    const Kind kinds[] = {{&ZQStorage::userShort, user->eventShort()},
                          {&ZQStorage::userMinimal, user->eventMinimal()},
                          {&ZQStorage::userCommon, user->eventCommon()},
                          {&ZQStorage::userPersonal, user->eventPersonal()},
                          {&ZQStorage::userLocation, user->eventLocation()},
                          {&ZQStorage::userPhotoList, user->eventPhotoList()},
                          {&ZQStorage::userStat, user->eventStat()},
                          {&ZQStorage::userGameStat, user->eventGameStat()},
                          {&ZQStorage::userGamePersonal, user->eventGamePersonal()},
                          {&ZQStorage::userHistory, user->eventHistory()},
                          {&ZQStorage::userAwardList, user->eventAwardList()},
                          {&ZQStorage::userAwardStat, user->eventAwardStat()},
                          {&ZQStorage::userGiftList, user->eventGiftList()},
                          {&ZQStorage::userGiftStat, user->eventGiftStat()},
                          {&ZQStorage::presentList, user->eventPresentList()}};
    for (const Kind& kind : kinds) {
        recorder.listen(kind.event);
        (storage().*kind.ask)(1003);
    }
    // A reference to the server's own records, against which the client's history is compared
    // below.
    auto& days = house.server().service<localserver::People>().find(1003)->days;
    // Changed before hears() lets the server answer, so the history arrives with one day that has
    // no time.
    days.front().last = "";
    const auto& album = house.server().service<localserver::People>().find(1004)->photos;
    storage().userShort(1004);  // a list of this user's photos would count them itself
    ASSERT_TRUE(hears(std::size(kinds)));
    // The short profile alone must bring the number of photos, as no album of user 1004 was
    // requested.
    EXPECT_EQ(zqUser(1004)->m_photoCount(), std::ssize(album));
    for (const Kind& kind : kinds) EXPECT_THAT(recorder.heard, testing::Contains(kind.event + "=0"));
    EXPECT_FALSE(user->m_nick().empty() || user->m_name().empty() || user->m_cityGeoName.empty());
    EXPECT_GT(user->m_level(), 0);
    EXPECT_TRUE(std::any_of(user->m_statList().begin(), user->m_statList().end(),
                            [](const auto& stat) { return stat.second->m_win > 0; }));
    EXPECT_FALSE(user->gameStats(0).empty());
    const auto& games = user->m_historyList().at(0)->m_games;
    ASSERT_EQ(games.size(), days.size());
    for (std::size_t i = 0; i < games.size(); ++i) {
        // The player's own line among all who played on that day.
        const localserver::Tally& own = days[i].players.at(1003);
        EXPECT_EQ(games[i]->m_users.size(), days[i].players.size());
        // A date without its time has ten characters, and a missing one stays empty.
        EXPECT_EQ(games[i]->m_date.size(), i ? 10u : 0u) << "the first has no time";
        // The server counts in hundredths, the history in whole units.
        EXPECT_EQ(games[i]->m_bet, own.bet / 100);
        EXPECT_EQ(games[i]->m_win, own.win / 100);
    }
    EXPECT_EQ(user->m_awardList()->size(), static_cast<std::size_t>(user->m_awardCount()));
    // The gifts are grouped by giver, so only the sum over all groups can match the user's total.
    std::int32_t gifts = 0;
    for (const auto& giver : user->giftStats()) gifts += giver->m_count;
    EXPECT_EQ(gifts, user->m_giftCount());
    EXPECT_EQ(user->m_presentList()->at(5)->m_order, 5);
    EXPECT_FALSE(user->m_presentList()->at(5)->m_name.empty());
}

TEST_F(ZQStorageTest, DetailsOfThingsComeTogether) {
    // Some of these users have an award, a gift or a photo.
    for (int id = 1001; id < 1030; ++id) {
        storage().userAwardList(id);
        storage().userGiftList(id);
        storage().userPhotoList(id);
    }
    // Which users own something isn't fixed here, so the test waits until the storage holds at
    // least one award, one gift and one photo and works with the first of each.
    ASSERT_TRUE(house.until([] {
        return !storage().m_userAwards.empty() && !storage().m_userGifts.empty() && !storage().m_photos.empty();
    }));
    const auto award = storage().m_userAwards.begin()->second;
    const auto gift = storage().m_userGifts.begin()->second;
    const auto photo = storage().m_photos.begin()->second;
    for (const std::string& event : {award->eventInfoName(), gift->eventInfoName(), photo->eventInfoName()})
        recorder.listen(event);
    // Award and gift ask for their details themselves, while a photo is asked for through the
    // storage by its id.
    award->queryInfo();
    gift->queryInfo();
    storage().userPhotoInfo(photo->m_id());
    ASSERT_TRUE(hears(3));
    EXPECT_TRUE(award->skipQuery() && gift->skipQuery() && photo->skipQuery());
    EXPECT_FALSE(award->m_award->m_name.empty() || gift->m_info.empty() || photo->m_title().empty());
    // An empty title must not be mistaken for details that never came, or an untitled photo would
    // be requested again and again.
    photo->m_title("");
    EXPECT_TRUE(photo->skipQuery()) << "few photos have a title";
    recorder.take();
    // The details are there already, but the caller still gets its event, and without waiting.
    award->queryInfo();
    EXPECT_EQ(recorder.take().size(), 1u);
}

TEST_F(ZQStorageTest, AMissingUserInAnAnswerIsAFailure) {
    // Answers with gift 5 whatever was asked for, so gift 8 is missing from the answer.
    house.server().on("/gift/info", [](Call& call) {
        put(call.answer.append_child("gifts").append_child("gift"), "id", 5, "unit_price", 300);
    });
    for (const int id : {5, 8}) recorder.listen(ZQMGift::zqGift(id)->eventInfoName());
    // Gift 5 is asked for twice but announced once, and the missing gift 8 ends with the result 1.
    for (const int id : {5, 8, 5}) storage().giftInfo(id);
    ASSERT_TRUE(hears(2));
    // A third event, for the repeated question, would show up in this second.
    house.run(1);
    EXPECT_THAT(recorder.take(), testing::ElementsAre("/gift/info/5=0", "/gift/info/8=1"));
    EXPECT_EQ(ZQMGift::zqGift(5)->m_unitPrice, 300);

    // An answer may also name nobody and nothing.
    house.server().on("/user/info/list",
                      [](Call& call) { put(call.answer.append_child("users").append_child("user"), "id", 0); });
    house.server().on("/gift/list",
                      [](Call& call) { put(call.answer.append_child("gifts").append_child("gift"), "id", 0); });
    const auto other = zqUser(1001);
    recorder.listen(other->eventMinimal());
    recorder.listen(other->eventPresentList());
    storage().userMinimal(1001);
    storage().presentList(1001);
    // An entry with the id 0 matches nobody, yet both callers must be told that their requests are
    // over.
    EXPECT_TRUE(hears(2));
}

TEST_F(ZQStorageTest, RequestsEachPhotoAlsoAfterABreak) {
    for (int id = 1001; id < 1010; ++id) storage().userPhotoList(id);
    // The loop below needs four photos, so it waits until at least five are known.
    ASSERT_TRUE(house.until([] { return storage().m_photos.size() > 4; }));
    // The silence is used up by the first two requests, so the same ones are answered when they
    // are sent again.
    house.server().control("silent path=/user/photo/info times=2");
    std::vector<std::shared_ptr<ZQMUserPhoto>> photos;
    for (const auto& [id, photo] : storage().m_photos) {
        if (photos.size() == 4) break;
        photos.push_back(photo);
        if (photos.size() == 3) {  // two are requested before the connection breaks, two while there is none
            // The first two requests must have left before the connection is cut, and the short
            // run afterwards lets the client notice the loss.
            house.run(1);
            house.server().control("drop");
            house.run(0.1);
        }
        recorder.listen(photo->eventInfoName());
        storage().userPhotoInfo(id);
    }
    ASSERT_TRUE(hears(4, 30));
    // Each photo must have details of its own: an event alone wouldn't show that its request was
    // really repeated.
    for (const auto& photo : photos) EXPECT_FALSE(photo->m_title().empty());
}

TEST_F(ZQStorageTest, ARefusedDropKeepsTheThing) {
    const auto me = zqMe();
    // Award 72 is never dropped and shows that only the chosen one leaves the list.
    me->setAwards(zqDataFromString(R"(<awards><award id="71" user_to="0"/><award id="72"/></awards>)"));
    const auto award = ZQMUserAward::award(71);
    // The data name 0 as the receiver, so the owner is set by hand before the award is dropped.
    award->m_userTo(me);
    recorder.listen(me->eventAwardList());
    bool refuse = true;
    // The flag is captured by reference, so the same handler refuses the first time and agrees the
    // second.
    house.server().on("/user/award/drop", [&](Call& call) { call.error = refuse ? 4 : 0; });
    award->queryDelete();
    ASSERT_TRUE(hears(1));
    // The award stays on the list until the server has agreed, so a refusal needs nothing
    // restored.
    EXPECT_EQ(me->awards(), "71,72");
    refuse = false;
    award->queryDelete();
    // Nothing was taken since the refusal, so this waits for two events in all, one for each
    // attempt.
    ASSERT_TRUE(hears(2));
    EXPECT_EQ(me->awards(), "72");
    // The refusal and the success send the same event, so a listener learns the outcome only from
    // the list.
    EXPECT_EQ(recorder.heard[0], recorder.heard[1]);
}

TEST_F(ZQStorageTest, AHalfLoadedTopIsAskedForAgain) {
    const auto top = ZQMTop::zqTop("blackjack_sixdeck");
    recorder.listen(top->eventInfoName());
    recorder.listen(top->eventInfoWinName());
    // One top needs two requests. Only the one for the wins fails, and only once.
    house.server().control("error 5 path=/top/userwingame times=1");
    top->queryInfo();
    ASSERT_TRUE(hears(2));
    EXPECT_THAT(recorder.take(),
                testing::UnorderedElementsAre(top->eventInfoName() + "=0", top->eventInfoWinName() + "=5"));
    EXPECT_FALSE(top->usersGet().empty());
    // The half that came can be shown, but the top counts as valid only when both halves are
    // there; otherwise the missing one would never be asked for again.
    EXPECT_FALSE(top->isValid());
    top->queryInfo();
    ASSERT_TRUE(hears(2));
    recorder.take();
    ASSERT_FALSE(top->usersWinGet().empty());
    EXPECT_GT(top->usersWinGet()[0]->m_rate, 0);
    const auto& best = top->usersGet()[0];
    EXPECT_EQ(best->m_place, 1);
    // The answer also writes the rate into the user model, so the profile and the top agree.
    EXPECT_EQ(best->m_user->rate(54), best->m_rate);
    top->queryInfo();
    // Both events are there without any waiting, so they were sent before queryInfo() returned.
    EXPECT_EQ(recorder.take().size(), 2u);  // the data are still valid
}

TEST_F(ZQStorageTest, SearchesAreKeptAndTheKeyIsNotLogged) {
    const std::string key = ZQMFindUser::makeKey("a+b c", 2, true, 0, 7);
    // The plus sign parts the fields of the key, so a plus in the text must be encoded, here as
    // %2B. Otherwise different searches could share one key.
    EXPECT_EQ(key, "a%2Bb%20c+2+1+0+7");
    std::vector<std::string> sent;
    house.server().on("/user/find", [&](Call& call) {
        sent.push_back(localserver::textOf(call.data.child("user")));
        auto users = call.answer.append_child("users");
        // The entry with the id 0 is to be left out, while the other two keep the server's order,
        // which isn't by id.
        for (const int id : {1005, 0, 1002}) put(users.append_child("user"), "id", id);
    });
    recorder.listen("/event/find/user/" + key);
    storage().findUser("a+b c", 2, true, 0, 7);
    // The same search again, while the first is still open, must join it and not send a second
    // request.
    storage().findUser("a+b c", 2, true, 0, 7);
    ASSERT_TRUE(hears(1));
    ASSERT_EQ(sent.size(), 1u);
    // The unset field goes out as an empty text rather than as 0, and true goes out as 1.
    EXPECT_NE(sent[0].find(fmt::format(
                  R"(nick="a%2Bb%20c" gender="2" presence="1" city="" country="" place_country="7" key="{}")",
                  session().key())),
              std::string::npos)
        << sent[0];
    // The request just sent contained the session's key, so the log is searched for it.
    EXPECT_EQ(ZQCommon::logHistory().find(session().key()), std::string::npos);
    // The event carries the search itself, so a listener needn't look it up by its key.
    const auto search = recorder.last.share<ZQMFindUser>();
    ASSERT_TRUE(search);
    ASSERT_EQ(search->m_users().size(), 2u);
    EXPECT_EQ(search->m_users()[0], zqUser(1005));
    // The result was kept, so the second event comes at once and without a request.
    storage().findUser("a+b c", 2, true, 0, 7);
    EXPECT_EQ(recorder.heard.size(), 2u);
}

TEST_F(ZQStorageTest, APictureOfTheAvatarBeforeIsNotKept) {
    // Each avatar is as many pixels wide as its number, but no more than 9.
    house.server().onHttp("/apple/avatar/", [](const localserver::HttpRequest& request) {
        // The search begins at index 14, behind "/apple/avatar/", because that part contains "/a"
        // itself. For ".../a17@2x~..." the number read is 17, as atoi() stops at the "@", and the
        // width becomes 9.
        const int number = std::min(9, std::atoi(request.path.c_str() + request.path.find("/a", 14) + 2));
        // One row of white pixels, four bytes each, is enough for a picture whose width can be
        // told.
        const auto png = engine::Bitmap{number, 1, std::vector<std::uint8_t>(number * 4, 255)}.png();
        return localserver::HttpAnswer{200, "image/png", std::string(png.begin(), png.end()), {}};
    });
    const auto user = zqUser(1001);
    recorder.listen(user->eventAvatarDownloaded());
    user->m_avatar(3);
    user->avatarDownload();
    // The avatar changes while picture 3 is on its way. That picture must be dropped when it
    // comes, and the one event must belong to picture 5.
    user->m_avatar(5);
    ASSERT_TRUE(hears(1));
    EXPECT_EQ(user->m_avatarImage()->image()->width(), 5);
    // The picture is let go after a while, and the next avatarDownload() has to fetch it again.
    house.run(301);
    EXPECT_FALSE(user->m_avatarImage());
    user->avatarDownload();
    EXPECT_TRUE(hears(2));
}

TEST_F(ZQStorageTest, TheOwnAvatarIsSentAndKeptForTheNextStart) {
    recorder.listen(zqMe()->eventAvatarUploaded());
    const auto picture = ZQImage::imageEmpty();
    // The width of the picture serves as its mark throughout this test: 2, 4, 6 and 8 tell which
    // upload is shown.
    picture->imageSet(std::make_shared<engine::Texture>(engine::Bitmap{2, 1, std::vector<std::uint8_t>(8, 255)}));
    zqMe()->avatarUpload(picture);
    ASSERT_TRUE(hears(1));
    EXPECT_TRUE(recorder.take()[0].ends_with("=0"));
    // The application keeps the picture itself, so it is there at the next start before anything
    // is loaded.
    ASSERT_TRUE(ZQApplication::app()->lastImage());
    EXPECT_EQ(ZQApplication::app()->lastImage()->image()->width(), 2);
    // The upload address contains the key, so this way of sending must keep it out of the log as
    // well.
    EXPECT_EQ(ZQCommon::logHistory().find(session().key()), std::string::npos);

    // An avatar that was requested before the upload comes after it.
    house.run(1);
    // Holds back the next answer for the big avatar, which brings the old picture, until after the
    // new upload.
    house.server().control("late 1000 path=/avatar_big times=1");
    zqMe()->avatarDownload(true);
    picture->imageSet(std::make_shared<engine::Texture>(engine::Bitmap{4, 1, std::vector<std::uint8_t>(16, 255)}));
    zqMe()->avatarUpload(picture);
    // Long enough for the late answer to arrive; if it were accepted, the width would be 2 again.
    house.run(3);
    EXPECT_EQ(zqMe()->m_avatarImage()->image()->width(), 4);

    // The player chooses another avatar while the first is still being sent.
    house.server().control("late 3000 path=/tools/avatarset.php times=1");
    for (const int width : {6, 8}) {
        const std::vector<std::uint8_t> pixels(static_cast<std::size_t>(width) * 4, 255);
        picture->imageSet(std::make_shared<engine::Texture>(engine::Bitmap{width, 1, pixels}));
        zqMe()->avatarUpload(picture);
        // The first upload must be under way before the second picture is chosen.
        house.run(1);
    }
    // Outlasts the delay, so the answer to the upload of width 6 comes after the one for width 8
    // and must not bring the older picture back.
    house.run(4);
    EXPECT_EQ(zqMe()->m_avatarImage()->image()->width(), 8);
}

}  // namespace
