#include <cwctype>
#include <tuple>

#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/TextLayout.h"
#include "localserver/People.h"
#include "localserver/Server.h"
#include "tests/support/Online.h"
#include "ui/ZQVLayout.h"

namespace {

using engine::DeviceInfo;

/// A client on a device of one kind, in one language. Its player has contacts.
struct ReadableTexts : Player, testing::WithParamInterface<std::tuple<DeviceInfo::Kind, const char*>> {
    void SetUp() override {
        std::tie(engine::deviceInfo().kind, engine::deviceInfo().language) = GetParam();
        resize(sizes().back());  // the client decides at its start whether a profile has contacts beside it
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        ZQApplication::app()->m_launchCount = 2;  // not a new player, who would be welcomed
        house.server().service<localserver::People>().find(1004)->rating = 23456;
        house.server().control(
            "still on; table_del all room=blackjack_sixdeck.1; write 1004 hello; write 1005 hello; write 1006 hello; "
            "table_set 41 room=blackjack_sixdeck.1 seats=3 free=1 bet=50000; balance 100000000");
        house.run(2);
    }
    void TearDown() override { engine::deviceInfo().language = "en"; }

    static std::vector<std::pair<int, int>> sizes() {
        if (std::get<0>(GetParam()) == DeviceInfo::Kind::Phone) return {{915, 412}, {1152, 2048}, {412, 915}};
        return {{600, 900}, {1024, 768}, {1440, 900}, {1920, 1080}, {1280, 800}};
    }
    static void resize(std::pair<int, int> size) {
        std::tie(engine::deviceInfo().width, engine::deviceInfo().height) = size;
    }
    /// Returns why a text can't be read; empty if it can.
    static std::string fault(const engine::Text& text) {
        constexpr float smallest = 20;  // units; texts that can be cut, such as names, have a limit of their own
        engine::TextLayout set(text.text(), *engine::textStyle(text.style()), text.tags);
        set.fit(text.transform().size(), text.overflow);
        if (text.overflow != engine::Text::Overflow::Cut && set.size < smallest)
            return fmt::format("is only {:.0f} units high", set.size);
        for (std::size_t i = 1; i < set.lines.size(); ++i) {
            const std::size_t first = set.lines[i].first;
            const auto letter = [&](std::size_t at) { return std::iswalnum(set.characters[at].code) != 0; };
            if (first == set.lines[i - 1].end && letter(first - 1) && letter(first)) return "has a broken word";
        }
        return "";
    }
    /// Resizes the screen, and looks at all texts each time.
    void look(const std::string& where) {
        for (const auto& size : sizes()) {
            resize(size);
            house.run(0.1);
            for (const engine::Text* text : engine::Steps::find("Canvas").at(0)->findAll<engine::Text>())
                if (const std::string wrong = text->object().activeInTree() ? fault(*text) : ""; !wrong.empty())
                    ADD_FAILURE() << where << " at " << size.first << 'x' << size.second << ": "
                                  << text->object().name() << " \"" << text->text() << "\" " << wrong;
        }
    }
};

TEST_P(ReadableTexts, AreWholeAndLargeEnoughAtEverySize) {
    auto* navigator = ZQApplication::app()->navigator();
    for (const char* scene :
         {"ZQSProfileMy", "ZQSUserInfo", "ZQSCommunication", "ZQSTop", "ZQSBank", "ZQSHello", "ZQSLobby"}) {
        navigator->gotoSceneNoAnim(scene);
        house.run(1);
        look(scene);
    }
    for (const char* steps : {"tap blackjack_sixdeck\nwait ZQSRoom\ngone ZQSLobby\nwait TableCell/ButtonPlay",
                              "tap TableCell/ButtonPlay\nwait BlackjackPlayers_3 20\ngone ZQSRoom",
                              "tap Coins/Coin4\ntap Box3/Felt\nwait Box3/Bet/Coin4",  // "12.5K" on a small chip
                              "tap GameChatButton\nwait chatPage/ChatUser"}) {
        ASSERT_EQ(house.steps(steps), "");
        look(steps);
    }
}

INSTANTIATE_TEST_SUITE_P(Devices, ReadableTexts,
                         testing::Combine(testing::Values(DeviceInfo::Kind::Desktop, DeviceInfo::Kind::Phone),
                                          testing::Values("en", "ru")));

}  // namespace
