// A player types new names and passwords letter by letter, while connections break, answers come late and the phone
// sleeps. In the end the server has what was typed last, or the player was told that it hasn't.
#include <random>

#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/TextInput.h"
#include "engine/Transform.h"
#include "localserver/People.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/Online.h"
#include "ui/ZQVModalManager.h"

namespace {

// Each parameter seeds one random visit to the profile. After every frame the robot compares the
// server's record with all words that were typed completely, and it writes a story with times that
// every failure prints.
struct ProfileRobot : Player, testing::WithParamInterface<unsigned> {
    /// All that the player has written in one input, and what the server has of it.
    struct Written {
        std::vector<std::string> words;
        std::size_t known = 0;    // index of the word that the server has
        std::size_t excused = 0;  // words before this index may have failed: the player was told
    };

    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        // With the same seed the robot makes the same choices, so a failed run can be repeated.
        luck.seed(GetParam());
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;  // on a computer, Escape would drop what was typed
        written["nickInput"].words = {"Anna"};
        written["passwordInput"].words = {"secret"};
        ASSERT_TRUE(house.until([] { return find("ZQSLobby"); }));
    }

    static engine::Object* find(const std::string& name) {
        for (auto* object : engine::Steps::find(name))
            if (object->activeInTree()) return object;
        return nullptr;
    }
    // True once in `of` times on average: chance(3) for a third of the calls.
    bool chance(unsigned of) { return luck() % of == 0; }
    double seconds(double most) { return most * static_cast<double>(luck() % 1000) / 1000; }
    void note(const std::string& what) { story += fmt::format(" {:.1f}:{}", time, what); }

    /// Lets time pass, and follows what the server has.
    void pause(double length) {
        // Looking after each single frame catches values that the server holds only for a moment.
        // `time` dates the entries of the story.
        for (double passed = 0; passed < length; passed += 1 / 60.0, time += 1 / 60.0) {
            house.frame();
            look();
        }
    }
    void look() {
        // While the client is logged off, the session has no number, so the last one known is
        // used.
        const auto& me = *house.server().service<localserver::People>().find(session().id() ? session().id() : id);
        id = me.id;
        follow("nickInput", me.nick, [&](const std::string& word) { return word == me.nick; });
        follow("passwordInput", me.typed,
               [&](const std::string& word) { return localserver::People::isPassword(me, word); });
        for (const char* error : {"ZQSError", "ZQVModalError", "ZQSFatal"})
            if (find(error) && !std::exchange(told, true)) {
                note(error);
                for (auto& [line, all] : written) all.excused = all.words.size();
            }
    }
    /// Checks that the server never has half a word, nor an older word than before.
    template <class Is>
    void follow(const std::string& line, const std::string& mark, Is is) {
        // Nothing is searched while the server's value stays the same, since this runs in every
        // frame.
        if (std::exchange(marks[line], mark) == mark) return;
        auto& [words, known, excused] = written[line];
        // The search runs from the end, so that a word typed twice counts as the later one. With
        // three words and a hit on the last, the distance to rend() is 3 and the index 2.
        const auto found = std::find_if(words.rbegin(), words.rend(), is);
        ASSERT_NE(found, words.rend()) << line << " is half a word" << story;
        const auto now = static_cast<std::size_t>(words.rend() - found) - 1;
        note(line + "=" + words[now]);
        EXPECT_GE(now, known) << "an old " << line << " came back" << story;
        known = now;
    }

    void open() {
        table = chance(2);
        // Half of the visits use the modal over a table, the others the scene with a "Save"
        // button. Later steps depend on this choice.
        if (table)
            ZQVModalManager::manager()
                ->modalShow("ZQVModalProfile", {}, true)
                ->classInfo()
                .operation("startProfile")
                ->call(*ZQVModalManager::manager()->modalGet("ZQVModalProfile"), ZQMUser::zqMe());
        else
            ZQApplication::app()->navigator()->gotoScene("ZQSProfileMy", ZQMUser::zqMe());
        note(table ? "table" : "lobby");
        house.until([] { return find("Head/MainImage") && !find("ZQVWait"); });
        pause(0.5);
    }

    void touch(engine::Vec2 at) {
        engine::input().press(0, at);
        pause(0.05);
        engine::input().release(0, at);
        pause(0.02);
    }
    void touch(const std::string& name) {
        const auto* object = find(name);
        if (!object) return;
        const auto place = object->transform().bounds();
        touch(engine::Vec2(place.right() - place.width * 0.1f, place.center().y));
    }
    void strike(std::initializer_list<engine::Key> keys) {
        // All keys go down before the first is released, so Control is still held when A is
        // struck.
        for (const auto key : keys) engine::input().key(key, true);
        for (const auto key : keys) engine::input().key(key, false);
        pause(0.02);
    }

    void trouble() {
        const std::string profile = " path=/session/user/profile/common", save = profile + "/save";
        switch (luck() % 6) {
            case 0: server("drop"); break;
            case 1: server("late 1500 times=2" + profile); break;
            case 2:
                server("silent times=1" + save);
                // The request has been swallowed by now. The rule is cleared before the connection
                // breaks, so that a repeated request gets its answer.
                pause(0.7);
                server("clear; drop");
                break;
            case 3: server("error 1 times=1" + save); break;
            case 4: server("late 3000 times=1 path=/"); break;
            default:
                note("sleeps");
                engine::loop().pause(true);
                pause(seconds(6));
                engine::loop().pause(false);
        }
    }
    void server(const std::string& command) {
        note(command);
        house.server().control(command);
    }

    static bool writes() {
        const auto* focused = engine::input().focused();
        const auto* line = focused ? focused->get<engine::TextInput>() : nullptr;
        return line && line->editing();
    }
    void write(const std::string& line) {
        const auto* found = find(line);
        const auto* input = found ? found->get<engine::TextInput>() : nullptr;
        if (!input) return;
        // This has to be read before the touch, which starts editing in any case.
        const bool again = input->editing();
        touch(line);
        while (chance(3)) {
            pause(seconds(1));
            touch(line);
        }
        if (!input->editing()) {
            note(line + " is deaf");
            return pause(0.5);
        }
        const bool isName = line == "nickInput";
        // Selecting everything makes the new word replace the old one. A password that is only now
        // being edited needs no keys for it, as the press selects its text.
        if (isName || again) strike({engine::Key::Control, engine::Key::A});
        if (isName && table && chance(8)) {
            note("leaves no name");
            // A name that was typed but hasn't reached the server goes with this key, so it is no
            // longer expected. With two words and known = 0, 1 < 2 holds and the second is taken
            // off.
            if (again && written[line].known + 1 < written[line].words.size()) written[line].words.pop_back();
            return strike({engine::Key::Backspace});
        }
        // The added 0x100 gives at least three hexadecimal digits, so a word has four characters
        // or more and isn't taken for a stray key.
        const std::string word = fmt::format("{}{:x}", isName ? "N" : "p", luck() % 0xFFFFFF + 0x100);
        note("writes " + word);
        for (const char letter : word) {
            engine::input().text(std::string(1, letter));
            pause(0.02 + seconds(0.4));
            if (chance(12)) trouble();
            if (!isName && chance(12)) touch(line);
            // An error interrupts the typing, and the unfinished word is never listed.
            if (told) return;
        }
        EXPECT_EQ(input->text(), word) << line << story;
        // Only a complete word is listed. If the client saved after half of the letters, follow()
        // would find no match and fail.
        written[line].words.push_back(word);
    }

    /// Presses "Save" until it has gone, and then closes the profile. An error ends both.
    void leave() {
        // The label is there as long as something is unsaved. The limits of both loops keep a
        // profile that never closes from hanging the test.
        for (int i = 0; i < 60 && find("saveCaptionLabel") && !told; ++i, pause(1)) touch("saveButton");
        if (chance(2)) pause(seconds(2));
        for (int i = 0; i < 20 && find(table ? "ZQVModalProfile" : "ZQSProfileMy") && !told; ++i) {
            table ? touch("ZQVModalProfile/Close") : touch("backButton");
            pause(0.5);
        }
    }

    void closeErrors() {
        if (!told) return;
        pause(1);
        for (const char* error : {"ZQSError", "ZQVModalError"}) {
            if (!find(error)) continue;
            EXPECT_EQ(house.steps(fmt::format("tap {0}/closeButton\ngone {0}", error)), "") << story;
        }
        told = false;
    }

    std::mt19937 luck;
    std::map<std::string, Written> written;
    std::map<std::string, std::string> marks;
    std::string story;
    double time = 0;
    int id = 0;
    bool table = false, told = false;
};

TEST_P(ProfileRobot, KeepsWhatWasWrittenLast) {
    for (int visit = 0; visit < 2; ++visit) {
        open();
        for (int i = 0; i < 3; ++i) {
            write(chance(2) ? "nickInput" : "passwordInput");
            closeErrors();
            switch (luck() % 4) {
                case 0: strike({engine::Key::Return}); break;
                case 1:
                    if (writes())
                        strike({engine::Key::Back});  // otherwise the key would close the profile without saving
                    break;
                case 2: pause(seconds(2)); break;
                default:;
            }
        }
        leave();
        closeErrors();
    }
    // The rules for trouble end here, but not what they caused: requests that were lost still need
    // time to be repeated.
    house.server().control("clear");
    const auto isKnown = [&] {
        return std::all_of(written.begin(), written.end(), [](const auto& line) {
            // An input is settled if the server has its last word, or if an error was shown after
            // that word was typed.
            return line.second.known + 1 == line.second.words.size() || line.second.excused == line.second.words.size();
        });
    };
    for (int i = 0; i < 60 && !isKnown(); ++i) pause(1);
    EXPECT_TRUE(isKnown()) << story;
}

// The end of the range is excluded, so the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Many, ProfileRobot, testing::Range(1u, 4u), testing::PrintToStringParamName());

}  // namespace
