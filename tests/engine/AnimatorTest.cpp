/*
 * Tests how animations are read from text and played on objects. Most tests read a few states into
 * one Animator, let the house run for a while, and compare the object's transform and the calls
 * that the Hearer wrote down with what the tracks give at that time. The last test goes through
 * the client's own files and templates instead, and uses missing() to see that each animator finds
 * the objects, pictures and operations its states name.
 */
#include "engine/Animator.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "tests/support/House.h"

namespace {

using engine::Animator;
using engine::Vec2;
using engine::Vec3;

/// Writes down what animations call, and may react to it.
class Hearer : public engine::Component {
public:
    // Writes the call down before it answers, so `heard` is complete even if the answer starts
    // another state.
    void notify(const std::string& what) {
        heard += what;
        if (answer) answer(what);
    }
    std::string heard;
    std::function<void(const std::string&)> answer;
};
// The animation texts below reach notify() by the name "tell".
const auto declaration = engine::Class<Hearer>("Hearer").operation("tell", &Hearer::notify);

struct AnimatorTest : testing::Test {
    // Replaces the animator's animation. A text with mistakes fails the test here, not later by a
    // wrong position.
    void read(std::string_view states) {
        std::vector<std::string> problems;
        animator->animation = engine::animations::read("<animation>" + std::string(states) + "</animation>", problems);
        EXPECT_THAT(problems, testing::IsEmpty());
    }
    void runs(double seconds) { house.run(seconds); }

    // Members are made in the order of their declaration, so the house exists before the first
    // object is made.
    House house;
    engine::Object* object = engine::Object::make("card");
    engine::Object* back = engine::Object::make("Back", object);
    Hearer* hearer = object->add<Hearer>();
    Animator* animator = object->add<Animator>();
};

// The scale falls from 1 to 0 in the first 0.25 s and rises again until 0.5 s. The card can be
// held at the point where it has no width, until its face is known.
TEST_F(AnimatorTest, ACardTurnsAndWaitsEdgeOnForItsFace) {
    read(R"x(<state name="turn" length="0.5">
               <scale at="0 0.25 0.5" to="1 0,1 1"/>
               <active of="Back" at="0 0.25" to="true false"/>
               <notice at="0.25" call="tell(middle )"/>
               <notice at="0.5" call="tell(end )"/>
             </state>)x");
    bool waits = true;
    hearer->answer = [&](const std::string& what) {
        // The second argument is a share of the length: 0.5 of 0.5 s is 0.25 s, just where this
        // notice lies. So it is called again and again, and the card stays edge on.
        if (what == "middle " && waits) animator->play("turn", 0.5);
        if (what == "end ") animator->setEnabled(false);
    };
    animator->play("turn");
    runs(0.1);
    // After 0.1 of the 0.25 s the scale is 1 - 0.4 = 0.6.
    EXPECT_NEAR(object->transform().scale().x, 0.6, 0.1);
    back->setActive(false);  // too early: the animation still shows it
    runs(0.05);
    EXPECT_TRUE(back->active());
    runs(2);
    EXPECT_EQ(object->transform().scale(), Vec3(0, 1, 1));
    EXPECT_FALSE(back->active());
    // The next "middle " starts nothing anew, so the state runs on to its end.
    waits = false;
    hearer->heard.clear();
    runs(1);
    EXPECT_EQ(hearer->heard, "middle end ");
    EXPECT_EQ(object->transform().scale(), Vec3(1));
    EXPECT_FALSE(animator->playing());
    // The track showed "Back" at first and hid it at 0.25 s. The end of the animation must not
    // bring it back.
    EXPECT_FALSE(back->active()) << "its face stays";
}

TEST_F(AnimatorTest, AnotherStatePutsBackWhatTheLastOneMoved) {
    read(R"(<state name="hop *, *" loop="true"><move at="0 1" to="0,0 0,60"/></state>
            <state name="turn" next="rest"><angle at="0 1" to="0 90" ease="smooth"/></state>
            <state name="rest"/>)");
    object->transform().setAnchoredPosition({10, 20});
    animator->setNumber("hop", 0);
    EXPECT_FALSE(animator->playing()) << "0 chooses nothing";
    animator->setNumber("hop", 7);
    EXPECT_EQ(animator->number("hop"), 7);
    runs(0.5);
    // The move is added to where the object stood: 20 + 60 / 2 = 50 at half of the loop.
    EXPECT_NEAR(object->transform().anchoredPosition().y, 50, 1.1);
    animator->play("unknown");
    EXPECT_TRUE(animator->playing());
    animator->play("07");
    // The new state starts from the place before the hop, not from where the hop had got to.
    // Otherwise each change would shift the object a little further.
    EXPECT_EQ(object->transform().anchoredPosition(), Vec2(10, 20));
    runs(0.5);
    animator->play("turn");
    EXPECT_EQ(object->transform().anchoredPosition(), Vec2(10, 20));
    runs(0.9);
    // At 0.9 s even an even turn would have reached 81 degrees.
    EXPECT_GT(object->transform().angles().z, 80);
    runs(0.2);
    // After 1.1 s "turn" has ended and "rest" has followed. It has no track for the angle, so the
    // angle goes back to 0.
    EXPECT_NEAR(object->transform().angles().z, 0, 0.01);
    EXPECT_FALSE(animator->playing());

    animator->play("hop 1");
    runs(0.5);
    object->transform().setAnchoredPosition({300, 300});  // other code has moved it meanwhile
    animator->stop();
    // The place is put back only if it is still the one that the animation set.
    EXPECT_EQ(object->transform().anchoredPosition(), Vec2(300, 300));
}

TEST_F(AnimatorTest, ALoopLosesNoNoticeAndStaysInStep) {
    read(R"x(<state name="beat" length="0.1" loop="true">
               <scale at="0 0.1" to="1 2"/>
               <notice at="0" call="tell(a)"/><notice at="0.05" call="tell(b)"/><notice at="0.1" call="tell(c)"/>
             </state>)x");
    auto* other = engine::Object::make("other")->add<Animator>();
    // The second animator needs a receiver for tell() too. With one of its own, its calls don't
    // get into `hearer`.
    other->object().add<Hearer>();
    other->animation = animator->animation;
    animator->play("beat");
    other->play("beat");
    // One long frame covers three loops of 0.1 s and the start of a fourth: three times "abc",
    // then the "a" at 0.3 s. The next "b" would come at 0.35 s.
    engine::world().frame(0.33f);
    engine::world().frame(0.001f);
    EXPECT_EQ(hearer->heard, "abcabcabca");
    EXPECT_EQ(object->transform().scale(), other->transform().scale());
    object->setActive(false);
    runs(1);
    object->setActive(true);
    EXPECT_EQ(hearer->heard, "abcabcabca") << "it rests while it isn't seen";
    runs(0.1);
    // One more loop adds about three letters to the ten.
    EXPECT_GT(hearer->heard.size(), 12u);
}

TEST_F(AnimatorTest, ReportsMistakesInFiles) {
    // Each line breaks one rule, such as an unknown track, a next state that doesn't exist, two
    // times with one value, a loop without length, times that run backwards or a notice after the
    // end.
    for (const char* wrong : {R"(<state name="a"><spin at="0" to="1"/></state>)", R"(<state name="a" next="b"/>)",
                              R"(<state name="a"><scale at="0 1" to="1"/></state>)", R"(<state name="a" loop="true"/>)",
                              R"(<state name="a"><move at="1 0" to="0,0 1,1"/></state>)", R"(<clip name="a"/>)",
                              R"(<state name="a" length="1"><notice at="2" call="b"/></state>)",
                              R"(<state name="a"><color at="0" to="red"/></state>)", ""}) {
        std::vector<std::string> problems;
        EXPECT_FALSE(engine::animations::read("<animation>" + std::string(wrong) + "</animation>", problems)) << wrong;
        EXPECT_FALSE(problems.empty()) << wrong;
    }
}

/// The parts that the animation needs but the animator's object lacks; empty if nothing.
std::string missing(const Animator& animator) {
    std::string missing;
    if (!animator.animation) return "an animation";
    for (const auto& state : animator.animation->states) {
        for (const auto& track : state.tracks) {
            // A track without a path moves the animator's own object.
            const engine::Object* object = track.of.empty() ? &animator.object() : animator.object().findPath(track.of);
            if (!object)
                missing += fmt::format("an object '{}', ", track.of);
            else if (track.kind == engine::Animation::Kind::Picture && !object->get<engine::Image>())
                missing += fmt::format("an image on '{}', ", object->name());
            for (const std::string& picture : track.pictures) {
                std::string name = animator.pictures + picture;
                // The code that plays it says where its pictures are.
                if (name.find('/') == std::string::npos) continue;
                const std::size_t star = name.find('*');
                bool found = star == std::string::npos && engine::sprites::find(name);
                // A star stands for a number from 1 to 99, and one picture that exists is enough:
                // for "card*", "card7" alone would do.
                for (int i = 1; !found && star != std::string::npos && i < 100; ++i)
                    found = engine::sprites::find(std::string(name).replace(star, 1, std::to_string(i))) != nullptr;
                if (!found) missing += fmt::format("a picture '{}', ", name);
            }
        }
        // The receiver is looked up from the animator's object, as the template has it now.
        for (const auto& notice : state.notices)
            if (!notice.call.receiver(animator.object()))
                missing += fmt::format("an operation '{}', ", notice.call.operation);
    }
    return missing;
}

TEST(Animations, AllOfTheClientsCanBeReadAndFindWhatTheyNeed) {
    const House house;
    for (const std::string& path : engine::resources::list("animations")) {
        std::vector<std::string> problems;
        engine::animations::read(engine::resources::read(path).value_or(""), problems);
        EXPECT_THAT(problems, testing::IsEmpty()) << path;
    }
    for (const char* kind : {"scenes", "modals", "games", "parts"})
        for (const std::string& name : engine::templates::names(kind))
            if (const engine::Object* object = engine::templates::find(name)) {
                for (const Animator* animator : object->findAll<Animator>())
                    EXPECT_EQ(missing(*animator), "") << animator->object().name() << " in " << name;
            }
}

}  // namespace
