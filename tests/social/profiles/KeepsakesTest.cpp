/*
 * Opens the scenes that list gifts and awards, and compares their cells with the client's models
 * and with the records of the local server. Tests prepare a case through server commands or by
 * writing into the server's records, open a scene through cells(), and then look at the cells
 * found in it. Steps given as a script return an empty text when all of them went through. The
 * last tests go without a scene: they clone single pictures from templates to follow what is
 * downloaded, or compare a text that a function returns.
 */
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "localserver/People.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQFile.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/KeepsakeCell.h"
#include "social/profiles/KeepsakeIcon.h"
#include "social/profiles/KeepsakeList.h"
#include "social/profiles/ZQVUser.h"
#include "tests/support/Online.h"
#include "ui/ZQVImage.h"
#include "ui/ZQVSceneBase.h"

namespace {

/// Gifts and awards as their scenes show them.
struct Keepsakes : Player {
    ZQVNavigator& navigator() { return *ZQApplication::app()->navigator(); }
    template <class Cell>
    std::vector<Cell*> cells(const std::string& scene, const std::shared_ptr<ZQMUser>& owner) {
        // The scene asks the server for its data after it has opened, so the cells are collected
        // only once some time has passed.
        EXPECT_TRUE(navigator().gotoScene(scene, owner));
        house.run(4);
        return navigator().LastSceneInStack()->finds<Cell>();
    }
    // A hidden label counts as empty, so one comparison checks both that a text is there and that
    // the player can see it.
    static std::string shown(const engine::Text* text) { return text->object().activeInTree() ? text->text() : ""; }
};

TEST_F(Keepsakes, AreListedWithTheirGiversWords) {
    const auto gifts = cells<ZQVUserGiftCell>("ZQSUserGift", ZQMUser::zqUser(1004));
    ASSERT_FALSE(gifts.empty());
    EXPECT_NE(shown(gifts[0]->nameLabel), "");
    EXPECT_NE(shown(gifts[0]->textLabel), "");
    EXPECT_TRUE(gifts[0]->icon->m_mainImage->object().activeInTree());
    EXPECT_FALSE(gifts[0]->buttonDelete->object().active()) << "somebody else's";
    EXPECT_FALSE(cells<ZQVUserAwardCell>("ZQSUserAward", ZQMUser::zqUser(1004)).empty());

    // Gifts from ignored players aren't shown.
    const auto all = ZQMUser::zqUser(1004)->m_giftList()->size();
    (*ZQMUser::zqUser(1004)->m_giftList())[0]->m_userFrom()->m_ignore(true);
    EXPECT_LT(cells<ZQVUserGiftCell>("ZQSUserGift", ZQMUser::zqUser(1004)).size(), all);
}

TEST_F(Keepsakes, MayHaveNoGiver) {
    house.server().control("give 1004 gift 3");
    // The giver is removed in the server's record before the scene first asks for the gifts, so
    // the client receives a gift whose giver is 0. Its name must still be shown, and the place for
    // the giver must be hidden.
    house.server().service<localserver::People>().find(ZQMUser::zqMe()->m_id())->gifts.at(0).from = 0;
    const auto gifts = cells<ZQVUserGiftCell>("ZQSUserGift", ZQMUser::zqMe());
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_NE(shown(gifts[0]->nameLabel), "");
    EXPECT_FALSE(gifts[0]->user->object().activeInTree());
}

TEST_F(Keepsakes, AreThrownAwayAlsoWhenTheListIsMadeAnewMeanwhile) {
    house.server().control("give 1004 gift 3 note=Hello; give 1004 gift 4");
    const auto me = ZQMUser::zqMe();
    const auto gifts = cells<ZQVUserGiftCell>("ZQSUserGift", me);
    ASSERT_EQ(gifts.size(), 2u);
    // Holding a share keeps the deleted gift alive. Otherwise a new object could get the same
    // address, and the comparison of pointers below would mean nothing.
    const auto gone = gifts[0]->getItem().share<ZQMUserGift>();
    gifts[0]->askDelete();
    // The event arrives between the question and the answer and makes the list build its cells
    // again. The deletion must therefore not depend on the cell that asked.
    recorder.eventSend(me->eventGiftList());
    ASSERT_EQ(house.steps("tap yesButton"), "");
    ASSERT_TRUE(house.until([&] { return me->m_giftList()->size() == 1; }));
    EXPECT_NE(me->m_giftList()->front(), gone);
    EXPECT_EQ(house.server().service<localserver::People>().find(me->m_id())->gifts.size(), 1u);
}

TEST_F(Keepsakes, AreThrownAwayAlsoWhenTheirTimeIsOver) {
    house.server().control("give 1004 gift 3");
    const auto me = ZQMUser::zqMe();
    ASSERT_EQ(cells<ZQVUserGiftCell>("ZQSUserGift", me).size(), 1u);
    // The server loses the gift while the client still lists it. Deleting it then finds nothing on
    // the server, and the client's list must become empty all the same.
    house.server().service<localserver::People>().find(me->m_id())->gifts.clear();
    ASSERT_EQ(house.steps("tap buttonDelete\ntap yesButton"), "");
    EXPECT_TRUE(house.until([&] { return me->m_giftList()->empty(); }));
}

TEST_F(Keepsakes, ShowWhatWasKnownOnceTheyAreGone) {
    house.server().control("give 1004 gift 3 note=Hello");
    const auto me = ZQMUser::zqMe();
    ASSERT_EQ(cells<ZQVUserGiftCell>("ZQSUserGift", me).size(), 1u);
    const auto gift = me->m_giftList()->front();
    house.server().service<localserver::People>().find(me->m_id())->gifts.clear();
    gift->m_lastUpdate = 0;  // so it asks the server again
    auto* cell = engine::templates::find("GiftCell")->clone()->get<ZQVUserGiftCell>();
    for (const bool known : {true, false}) {
        // The first gift was loaded with its note before the server lost it, so the note stays
        // readable. Number 777777 was never loaded: its text stays empty and the loader goes on
        // turning.
        cell->setItem(known ? gift : ZQMUserGift::zqGift(777777, me));
        house.run(1);
        EXPECT_EQ(shown(cell->textLabel), known ? "Hello" : "");
        EXPECT_EQ(cell->loader->object().active(), !known);
    }
}

TEST_F(Keepsakes, FollowWhomTheirOwnerIgnores) {
    house.server().control("give 1004 gift 3 note=Rude");
    const auto giver = ZQMUser::zqUser(1004);
    ASSERT_EQ(cells<ZQVUserGiftCell>("ZQSUserGift", ZQMUser::zqMe()).size(), 1u);
    // The same list is watched through both passes, so it has to follow the messages without being
    // opened again.
    const auto* list = navigator().LastSceneInStack()->find<ZQVUserGiftList>();
    for (const bool ignores : {true, false}) {
        const auto type = ignores ? ZQContactMessage::typeUserIgnoreAdd : ZQContactMessage::typeUserIgnoreDel;
        ZQApplication::app()->contact()->send(ZQContactMessage::message("1004", type, "", giver, "", ""));
        house.run(1);
        EXPECT_EQ(list->finds<ZQVUserGiftCell>().size(), ignores ? 0u : 1u);
        EXPECT_EQ(list->emptyLabel->text(), ignores ? "These are all from players you ignore." : "");
        EXPECT_EQ(list->emptyLabel->object().find("Sign")->active(), ignores);
    }
}

/// The list of gifts has only the givers' numbers.
TEST_F(Keepsakes, OfSomebodyIgnoredAreLeftOutOnceTheirGiverIsKnown) {
    auto* contact = ZQApplication::app()->contact();
    ASSERT_TRUE(house.until([&] { return contact->m_info; }));
    contact->send(
        ZQContactMessage::message("1004", ZQContactMessage::typeUserIgnoreAdd, "", ZQMUser::zqUser(1004), "", ""));
    house.run(1);
    house.server().control("give 1004 gift 3 note=Rude; give 1003 gift 4");
    // Both gifts are in the model, but 1004 is ignored, so only the one from 1003 gets a cell.
    EXPECT_EQ(cells<ZQVUserGiftCell>("ZQSUserGift", ZQMUser::zqMe()).size(), 1u);
    EXPECT_EQ(ZQMUser::zqMe()->m_giftList()->size(), 2u);
}

TEST_F(Keepsakes, APictureBelongsToWhatItWasAskedFor) {
    auto* icon = engine::templates::find("KeepsakePicture")->clone()->get<KeepsakeIcon>();
    const auto rose = ZQMGift::zqGift(1), chocolate = ZQMGift::zqGift(3);
    const auto kept = [](int id) { return ZQFileImage::isExist(fmt::format("presents/gift_{}.png", id)); };
    icon->show(rose.get());
    // The second call takes the place of the first before any picture has come. Only the picture
    // of gift 3 may end up in the files.
    icon->show(chocolate.get());
    EXPECT_TRUE(house.until([&] { return kept(3); }));
    EXPECT_FALSE(kept(1));
    const auto sent = house.server().protocolErrors().size();
    icon->show(chocolate.get());
    // There is no wait before this check: the picture has to come from the kept file within the
    // call.
    EXPECT_TRUE(icon->m_mainImage->object().active()) << "it was kept";
    EXPECT_EQ(house.server().protocolErrors().size(), sent);

    auto* row = engine::templates::find("KeepsakePicture")->clone()->get<KeepsakeIcon>();
    row->show(ZQMGift::zqGift(2).get());
    // The picture of gift 3 is already kept and is shown at once, while that of gift 2 is still on
    // its way and must not replace it when it arrives.
    row->show(chocolate.get());
    house.run(2);
    EXPECT_EQ(row->m_mainImage->overrideSprite()->texture, icon->m_mainImage->overrideSprite()->texture)
        << "the first one came late";
}

TEST_F(Keepsakes, OfOneKindShareTheirPicture) {
    int asked = 0;
    house.server().watch([&](const std::string& path) {
        asked += path.find("gift") != std::string::npos;
        // Returning true lets the message pass, so the watch only counts.
        return true;
    });
    const auto chocolate = ZQMGift::zqGift(3);
    std::vector<KeepsakeIcon*> icons;
    const auto add = [&] {
        icons.push_back(engine::templates::find("KeepsakePicture")->clone()->get<KeepsakeIcon>());
        icons.back()->show(chocolate.get());
    };
    for (int i = 0; i < 5; ++i) add();
    const auto shown = [&] { return icons.back()->m_mainImage->object().active(); };
    ASSERT_TRUE(house.until(shown));
    EXPECT_EQ(asked, 2) << "once before the answer was found, once before it left";
    add();
    EXPECT_TRUE(shown());
    for (const auto* icon : icons)
        EXPECT_EQ(icon->m_mainImage->overrideSprite()->texture, icons[0]->m_mainImage->overrideSprite()->texture);
}

TEST_F(Keepsakes, TotalsHaveTheRightWord) {
    // Only 1 takes the singular. 21 is in the list because some languages treat it like 1, and
    // English doesn't.
    for (const auto& [number, text] :
         {std::pair{1, "Total: 1 gift"}, {12, "Total: 12 gifts"}, {21, "Total: 21 gifts"}, {0, "Total: 0 gifts"}})
        EXPECT_EQ(totalText(number, "gift"), text);
}

}  // namespace
