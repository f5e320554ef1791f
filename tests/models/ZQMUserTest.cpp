/*
 * Checks the user model: how long each kind of data counts as fresh, how ratings turn into levels
 * and stars, and how awards, gifts, photos and games against others are ordered and announced.
 * Calling zqUser() twice with one id yields the same object, so a test can write through one call
 * and read through the next. Setters and data trees stand in for the answers of a server. Events
 * are caught by the recorder, whose take() returns what was heard and empties it, so each count
 * covers the steps since the take() before.
 */
#include "models/ZQMUser.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "engine/Platform.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGameStat.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserPhoto.h"
#include "models/ZQMUserStat.h"
#include "tests/support/Online.h"

namespace {

// User 7 is the own player in these tests, so zqMe() is user 7 and zqUser(5) is somebody else. A
// fatal failure in the base SetUp() ends this one before the session is touched.
struct ZQMUserTest : Client {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Client::SetUp());
        session().m_user = 7;
    }
};

// The moment to judge by is passed as the second argument, so the limits are tested to the exact
// unit without waiting.
TEST_F(ZQMUserTest, DataGrowsOldByKinds) {
    const auto other = zqUser(5);
    EXPECT_EQ(zqUser(5), other);
    // Data that never came are neither valid nor expired; isFirst() tells this third state from
    // the other two.
    EXPECT_TRUE(other->isFirst(ZQMUser::dataNick));
    EXPECT_FALSE(other->isValid(ZQMUser::dataNick));
    EXPECT_FALSE(other->isExpire(ZQMUser::dataNick));
    other->m_nick("Boris");
    other->m_location("go.1.2");
    other->m_login("boris");
    // The stamps are read back from the model, so the limits below don't depend on how long the
    // setters took.
    const std::int64_t written = other->m_update[ZQMUser::dataNick], put = other->m_update[ZQMUser::dataLocation];
    EXPECT_TRUE(other->isValid(ZQMUser::dataNick, written + 299'999));
    // The nick's limit is exclusive: it is valid at an age of 299,999, and at 300,000 it turns
    // invalid and expired together.
    EXPECT_FALSE(other->isValid(ZQMUser::dataNick, written + 300'000));
    EXPECT_TRUE(other->isExpire(ZQMUser::dataNick, written + 300'000));
    // The location's limit is inclusive: an age of 10,000 still passes and 10,001 doesn't.
    EXPECT_TRUE(other->isValid(ZQMUser::dataLocation, put + 10'000));
    EXPECT_FALSE(other->isValid(ZQMUser::dataLocation, put + 10'001));
    EXPECT_FALSE(other->isValid(ZQMUser::dataLogin));

    // Data that come together are valid for as long as the oldest of them. The own player's stay valid.
    const auto me = zqMe();
    for (const auto& user : {other, me}) {
        EXPECT_FALSE(user->isValid(ZQMUser::dataPersonal));
        // For the own player this flag is enough. Another user also needs a stamp on name, city,
        // hobby, credo and meet: with four of the five written the group is still invalid, and the
        // fifth makes it valid.
        user->firstPersonalLoaded = true;
    }
    EXPECT_FALSE(other->isValid(ZQMUser::dataPersonal));
    EXPECT_TRUE(me->isValid(ZQMUser::dataPersonal));
    other->m_name("text");
    other->m_city("text");
    other->m_hobby("text");
    other->m_credo("text");
    EXPECT_FALSE(other->isValid(ZQMUser::dataPersonal));
    other->m_meet("text");
    EXPECT_TRUE(other->isValid(ZQMUser::dataPersonal));
    other->giftStatUpdate();
    EXPECT_TRUE(other->isValid(ZQMUser::dataGiftStat));
    // Expiring by hand leads back to the state of data that never came, so isExpire() is false as
    // well.
    other->giftExpire();
    EXPECT_FALSE(other->isValid(ZQMUser::dataGiftStat) || other->isExpire(ZQMUser::dataGiftStat));

    // A user who is met on this device may be the next to log on there.
    other->giftStatUpdate();
    // User 5 becomes the own player here. The stamp is only one unit old, yet it no longer makes
    // the gift statistics valid.
    session().m_user = 5;
    EXPECT_FALSE(other->isValid(ZQMUser::dataGiftStat, other->m_update[ZQMUser::dataGiftStat] + 1));
}

// Three users write the same field, and the stored text shows whose write reached the device.
TEST_F(ZQMUserTest, OnlyTheOwnEntryIsKeptOnTheDevice) {
    const auto* app = ZQApplication::app();
    zqMe()->m_enterLast("today");
    zqUser(5)->m_enterLast("never");
    session().m_user = 0;
    ZQMUser::zqUser()->m_enterLast("never");  // nobody is logged on: the user without an id isn't the own player
    EXPECT_EQ(app->readString("userData/last"), "today");
}

TEST_F(ZQMUserTest, RatingsMakeLevels) {
    const auto user = zqUser(5);
    recorder.listen(user->eventRating());
    struct Case {
        std::int32_t rating, level, next, progress, star;
    };
    // The progress is a rounded percentage: 29 of the 30 points for level 1 are 96.7, shown as 97.
    // At the top level, 37, the next level is the same one and the progress is 0. A rating of -1
    // has no next level, whereas 0 already leads to level 1.
    for (const Case& c : {Case{29, 0, 1, 97, 0},
                          {30, 1, 2, 0, 1},
                          {15000, 6, 7, 50, 4},
                          {1000000, 27, 28, 0, 6},
                          {5000000, 37, 37, 0, 6},
                          {-1, 0, 0, 0, 0},
                          {0, 0, 1, 0, 0}}) {
        user->m_rating(c.rating);
        EXPECT_EQ(user->m_level(), c.level) << c.rating;
        EXPECT_EQ(user->m_levelNext(), c.next) << c.rating;
        EXPECT_EQ(user->m_levelNextProgress(), c.progress) << c.rating;
        EXPECT_EQ(user->levelStar(), c.star) << c.rating;
    }
    // Each of the seven ratings differs from the one before it, so each sends an event. The last
    // row leaves 0 behind, which is why setting 0 once more must stay silent.
    EXPECT_EQ(recorder.take().size(), 7u);
    user->m_rating(0);
    EXPECT_TRUE(recorder.take().empty());
}

TEST_F(ZQMUserTest, StarsAreGivenByTheOwnThresholds) {
    const auto me = zqMe(), other = zqUser(5);
    me->setStat(zqDataFromString(R"(<rates><game game="54" fun="12.5" win="3" loss="1"/></rates>)"));
    EXPECT_EQ(me->rate(54), 12.5);
    // The list also holds game 48, which the data above don't mention.
    EXPECT_TRUE(me->m_statList().contains(48));
    // Builds the thresholds of one game. Each text is a list of "star:rate" pairs parted by
    // semicolons, silver for stars 1 to 3 and gold for 4 to 6.
    const auto stars = [](const char* silver, const char* gold) {
        const auto data = zqData("games");
        const auto game = data->nodeAdd("game");
        game->attrAdd("id", 54);
        game->attrAdd("silver", silver);
        game->attrAdd("gold", gold);
        return data;
    };
    // Until thresholds are known, even a rate of 45 earns no star.
    other->stat(54)->m_rate = 45;
    EXPECT_EQ(other->rateStar(54), 0);
    // The thresholds are set through the own player but count for user 5 too. The piece "broken"
    // is skipped and the pairs after it are still read.
    me->setStars(stars("1:10;broken;2:20;3:30", "1:40;2:50;3:60"));
    me->setStars(stars("1:1;2:2;3:3", "1:4;2:5;3:6"));  // the first thresholds stay
    // A star is earned on reaching its threshold: 30.0 gives the third and 29.99 doesn't. Had the
    // second set replaced the first, 9.9 would already earn six stars.
    for (const auto& [rate, expected] :
         {std::pair{9.9, 0}, {10.0, 1}, {29.99, 2}, {30.0, 3}, {45.0, 4}, {50.0, 5}, {1000.0, 6}}) {
        other->stat(54)->m_rate = rate;
        EXPECT_EQ(other->rateStar(54), expected) << rate;
    }
    recorder.listen(me->eventStat());
    // A result for game 0 is ignored. If it were counted, the wins below would be 5, not 4.
    me->stat(54)->update(zqDataFromString(R"(<user game_id="0" result="1" rating_user="99"/>)"));
    EXPECT_TRUE(recorder.take().empty());
    me->stat(54)->update(zqDataFromString(R"(<user game_id="54" result="1" rating_user="99"/>)"));
    EXPECT_EQ(recorder.take().size(), 1u);
    EXPECT_EQ(me->stat(54)->m_win, 4);
    EXPECT_EQ(me->rate(54), 99);
    me->stat(54)->update(zqDataFromString(R"(<user game_id="54" result="1"/>)"));
    EXPECT_EQ(me->rate(54), 99) << "only the result is new";
}

// The same three outcomes have two codings: update() with numbers takes 1, 0 and -1, and the
// pushed data carry 1, 2 and 3. Each row applies both, so its own count grows by two and the
// earlier counts stay.
TEST_F(ZQMUserTest, EachResultHasACountOfItsOwn) {
    const auto stat = zqMe()->stat(54);
    const auto counts = [&] { return std::array{stat->m_win, stat->m_draw, stat->m_lose}; };
    const struct {
        int told, pushed;  // the same result, as each update() takes it
        std::array<int, 3> counts;
    } results[] = {{1, 1, {2, 0, 0}}, {0, 2, {2, 2, 0}}, {-1, 3, {2, 2, 2}}};
    for (const auto& result : results) {
        stat->update(result.told, 0, 0);
        stat->update(zqDataFromString(fmt::format(R"(<user game_id="54" result="{}"/>)", result.pushed)));
        EXPECT_EQ(counts(), result.counts);
    }
}

TEST_F(ZQMUserTest, SinglePhotosStayInFrontOfTheFirstList) {
    const auto user = zqUser(5);
    recorder.listen(user->eventAwardList());
    // Creating an award for a user also puts it on that user's list and sends an event, even
    // before a list was loaded.
    ZQMUserAward::zqAward(4, user);
    ZQMUserAward::zqAward(1, user);
    EXPECT_EQ(recorder.take().size(), 2u);
    user->setAwards(zqDataFromString(
        R"(<awards><award id="2" user_to="9" user_id_to="5" user_from="6" award="3" own_from="2000-01-01 10:00:00"
           own_till="2999-12-31" info="well%20done"/><award id="3" own_from="2000-01-01" own_till="2001-01-01"/></awards>)"));
    // The first list goes behind the awards met one by one, which keep the order in which they
    // came.
    EXPECT_EQ(user->awards(), "4,1,2,3");
    EXPECT_EQ(user->m_awardCount(), 4);
    const auto award = ZQMUserAward::award(2);
    // The attribute user_id_to decides whose award it is, not user_to, which names user 9.
    EXPECT_EQ(award->m_userTo(), user.get());
    EXPECT_EQ(award->m_info, "well done");
    EXPECT_TRUE(award->m_avalable && award->skipQuery());
    // Award 3 ended in 2001, so it isn't available, and its details must still be requested.
    EXPECT_FALSE(ZQMUserAward::award(3)->m_avalable || ZQMUserAward::award(3)->skipQuery());
    // Text that is no date leaves the old date in place, read back without its time, but the award
    // stops being available.
    award->m_ownFrom("bad");
    EXPECT_EQ(award->m_ownFrom(), "2000-01-01");
    EXPECT_FALSE(award->m_avalable);
    // Only the first list is merged. A later one replaces everything, the single awards included.
    user->setAwards(zqDataFromString(R"(<awards><award id="8"/></awards>)"));
    EXPECT_EQ(user->awards(), "8");
    user->giftAdd(ZQMUserGift::gift(4), 0, false);
    user->setGifts(zqDataFromString(R"(<gifts><gift id="2"/></gifts>)"));
    EXPECT_EQ(user->gifts(), "4,2");
}

TEST_F(ZQMUserTest, GroupsAreShownByWeightCountAndDay) {
    const auto user = zqUser(5);
    const auto add = [&](std::int32_t game, std::int32_t id, const char* data) {
        const auto element = ZQMUserAwardStatElement::zqAward(id, user);
        element->awardFromData(zqDataFromString(data));
        user->userAward(game)->awardAdd(element);
    };
    add(9, 1, R"(<award weight="3" count="2" last="2020-01-02 10:00"/>)");
    add(9, 2, R"(<award weight="5" count="1" last="2019-01-01"/>)");
    add(4, 2, R"(<award weight="5" count="3" last="2020-01-03"/>)");
    // Asking for game 0 must not add a third group to the list below.
    user->userAward(0);
    // Both groups have a best weight of 5 and a count of 3, as game 9 adds up 2 and 1. The later
    // day, January 3 against January 2, puts game 4 first.
    const auto groups = user->awardStats();
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0]->m_gameId, 4);  // only the day differs
    EXPECT_EQ(groups[1]->m_count, 3);
    EXPECT_EQ(groups[1]->m_awards[0]->m_id(), 2);
    EXPECT_FALSE(user->userGift(0));

    for (const auto& [opponent, game, score, day] :
         {std::tuple{11, 3, 4.0, "2020-01-02"}, {11, 5, 6.0, "2019-05-05"}, {12, 3, 9.0, "2021-01-01"}}) {
        const auto element = ZQMUserGameStatElement::zqGameStat(zqUser(opponent), game);
        element->m_score = score;
        element->m_balance = 100 * game;
        element->m_lastGame(day);
        user->userGame(opponent)->gameAdd(element);
    }
    // Over all games opponent 11 leads with 4 + 6 = 10 against 9, although opponent 12 played
    // later. In game 3 alone it is 4 against 9, so 12 leads.
    EXPECT_EQ(user->gameStats(0)[0]->m_id(), 11);
    EXPECT_EQ(user->gameStats(3)[0]->m_id(), 12);
    // The latest day is kept even though an earlier one was added after it, and the balances add
    // up: 300 + 500.
    EXPECT_EQ(user->userGame(11)->m_lastGame(), "2020-01-02");
    EXPECT_EQ(user->userGame(11)->m_balance, 800);
}

TEST_F(ZQMUserTest, AlbumsTellOfTheirChanges) {
    ZQSession::s_urlImg = "pictures";
    const auto user = zqUser(5);
    recorder.listen(user->eventAlbumName());
    const auto photo = ZQMUserPhoto::zqPhoto(3, "1234567_abc.jpg");
    // The folder is made of the last two digits of the number that begins the file name, 67 for
    // 1234567.
    EXPECT_EQ(photo->m_url(), "https://pictures/userpic/67/1234567_abc.jpg");
    user->photoAdd(photo, true);
    EXPECT_TRUE(recorder.take().empty() && user->isFirst(ZQMUser::dataPhotoList));
    // Added this way the photo lands in front, moving photo 3 to index 1, and the change is
    // announced.
    user->photoAdd(ZQMUserPhoto::zqPhoto(4), 0);
    EXPECT_EQ(recorder.take().size(), 1u);
    EXPECT_EQ(user->m_photoList()[1], photo);
    // photoDel() takes an index, not an id. With two photos, 2 is past the end and yields nothing.
    EXPECT_FALSE(user->photoDel(2));
    EXPECT_EQ(user->photoDel(1), photo);
    EXPECT_EQ(user->m_photoCount(), 1);
}

TEST_F(ZQMUserTest, AvatarsHaveTheirAddresses) {
    ZQSession::s_urlImg = "pictures";
    session().m_key = "KEY";
    const auto user = zqUser(42);
    user->m_avatar(0);
    // With avatar 0 the address comes from the user's id: 42 is the folder, and padded to six
    // digits it is the file name.
    EXPECT_EQ(user->m_avatarUrlDownloadSmall(), "https://pictures/avatar_small/42/000042.jpg?");
    // Only the length is compared: eight more characters follow the question mark, and the test
    // doesn't fix which.
    EXPECT_EQ(user->m_avatarUrlDownloadBig().size(),
              std::string("https://pictures/avatar_big/42/000042.jpg?").size() + 8);
    // Only the own player gets an upload address, as it carries the session's key.
    EXPECT_EQ(user->m_avatarUrlUpload(), "");
    const std::string device = ZQApplication::app()->isPhone() ? "iphone" : "ipad";
    zqMe()->m_avatar(17);
    EXPECT_EQ(zqMe()->m_avatarUrlDownloadBig(),
              "https://pictures/apple/avatar/" + device + "@2x/a17@2x~" + device + ".png?");
    EXPECT_EQ(zqMe()->m_avatarUrlUpload(), "https://pictures/tools/avatarset.php?key=KEY");
    recorder.listen(zqMe()->eventAvatarUploaded());
    // Without a picture the upload fails at once, and the event reports 1.
    zqMe()->avatarUpload(nullptr);
    EXPECT_EQ(recorder.take(), std::vector<std::string>{"/event/user/avatar/uploaded/7=1"});
}

}  // namespace
