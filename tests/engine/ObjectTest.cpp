/*
 * Checks the object world: the life cycle of components, cloning, delayed calls and routines,
 * placing and layouts, and templates read from markup. The life cycle tests add a Witness, which
 * logs the engine's calls, step the world by hand with frame(), and compare the log with the
 * expected order. Static declarations tell the engine each class's name and fields, which decides
 * what a clone copies and what a template can fill. The world and the list of template problems
 * are shared state, so the fixture clears the one after each test and reads only the new part of
 * the other.
 */
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/World.h"

namespace {

using engine::Object;
using engine::world;

/// Writes down every call of the engine.
class Witness : public engine::Component {
public:
    void engineAwake() override {
        log += "awake ";
        if (onAwake) onAwake(*this);
    }
    void engineEnabled() override { log += "enabled "; }
    void engineDisabled() override { log += "disabled "; }
    void engineStart() override { log += "start "; }
    void engineUpdate() override { log += "update "; }
    void engineLateUpdate() override { log += "late "; }
    // The log goes away with the component, so its final text is kept in a static that a test can
    // read afterwards.
    void engineDestroyed() override { last = log + "destroyed"; }
    void call() { log += "call "; }

    // Goes through three kinds of wait, so the letters show where in a frame each one resumes: b
    // between update and late, c before late, d after it.
    engine::Routine walk() {
        log += "a ";
        co_await engine::nextFrame();
        log += "b ";
        co_await engine::seconds(0.5);
        log += "c ";
        co_await engine::endOfFrame();
        log += "d ";
    }

    engine::Routine walkWhenAllowed() {
        // The wait has to look at the member itself, not at a copy, because the test grants the
        // permission only after the routine has begun to wait.
        co_await engine::finished(permission);
        log += "allowed ";
    }

    struct Permission {
        bool given = false;
        bool done() const { return given; }
    } permission;
    std::string log, title;
    std::vector<std::string> names;
    engine::WeakRef<Witness> friendly;
    engine::WeakRef<Object> icon;
    int secret = 0;
    static inline std::string last;
    static inline std::function<void(Witness&)> onAwake;
};
// `secret` isn't declared, so a clone doesn't take it over. An optional field may stay unbound
// without a reported problem. When a template gives no path for m_icon, the field binds to an
// object called icon, without the prefix.
const auto declaration = engine::Class<Witness>("Witness")
                             .field("title", &Witness::title)
                             .field("names", &Witness::names)
                             .optional("friendly", &Witness::friendly)
                             .field("m_icon", &Witness::icon)
                             .operation("call", &Witness::call);

struct ObjectTest : testing::Test {
    /// The problems that this test's templates have reported.
    std::vector<std::string> told() const {
        const auto& problems = engine::templates::problems();
        return {problems.begin() + static_cast<std::ptrdiff_t>(before_), problems.end()};
    }
    // The list also holds problems from before this test, so its size at construction marks where
    // the test's own part begins.
    std::size_t before_ = engine::templates::problems().size();

    void TearDown() override { world().clear(); }
};

TEST_F(ObjectTest, StartsBeforeTheFirstUpdateAndAfterTheClone) {
    auto* witness = Object::make("a")->add<Witness>();
    EXPECT_EQ(witness->log, "awake enabled ");
    world().frame(0.1f);
    EXPECT_EQ(witness->log, "awake enabled start update late ");
    witness->object().setActive(false);
    world().frame(0.1f);
    // Activating again brings another enabled but no second start, and the frame spent inactive
    // leaves neither update nor late in the log.
    witness->object().setActive(true);
    world().frame(0.1f);
    EXPECT_EQ(witness->log, "awake enabled start update late disabled enabled update late ");
}

TEST_F(ObjectTest, ADestroyedObjectIsWholeUntilTheEndOfTheFrame) {
    engine::WeakRef<Witness> witness = Object::make("a")->add<Witness>();
    witness->object().destroy();
    // The second call must change nothing: the final log has one disabled and one destroyed. Until
    // the frame ends the component still runs, and even gets its start and first update.
    witness->object().destroy();
    EXPECT_TRUE(witness->running());
    world().frame(0.1f);
    EXPECT_FALSE(witness);
    EXPECT_EQ(Witness::last, "awake enabled start update late disabled destroyed");
    EXPECT_FALSE(world().find("a"));

    witness = Object::make("b")->add<Witness>();
    // A plain pointer is needed here, since the weak reference is already empty right after
    // destroyNow() while the memory must still be usable.
    Witness* memory = witness;
    witness->object().destroyNow();
    EXPECT_FALSE(witness);
    memory->log += "still there";  // a function of the component that is still running may finish
}

TEST_F(ObjectTest, ADestroyedObjectTakesNewChildrenAlong) {
    Object* parent = Object::make("parent");
    Object* child = Object::make("child", parent);
    parent->destroyNow();
    // The child went down with its parent but can still be reached through the pointer. What is
    // added to it now must go too, even with a call pending: that call is due after 0.2 s, and the
    // three frames cover 0.3 s.
    auto* late = Object::make("late", child)->add<Witness>();
    late->callLater(&Witness::call, 0.2f);
    const engine::WeakRef<Witness> known = late;
    for (int i = 0; i < 3; ++i) world().frame(0.1f);
    EXPECT_FALSE(known);
}

TEST_F(ObjectTest, AnInactiveCloneAwakesOnceActiveParentsFirst) {
    Object* parent = Object::make("parent", &world().templates());
    parent->add<Witness>();
    parent->setActive(false);
    Object::make("child", parent)->add<Witness>();
    std::vector<std::string> order;
    // Set after the source is built, so the list receives nothing from making the source, only
    // what the clone causes.
    Witness::onAwake = [&](Witness& w) { order.push_back(w.object().name()); };
    Object* clone = parent->clone();
    EXPECT_TRUE(order.empty());
    clone->setActive(true);
    // The callback is static but refers to the local list, so it has to be removed before the test
    // returns.
    Witness::onAwake = nullptr;
    EXPECT_THAT(order, testing::ElementsAre("parent", "child"));
}

TEST_F(ObjectTest, AClonesReferencesPointIntoTheCopy) {
    Object* source = Object::make("source");
    auto* outside = Object::make("outside")->add<Witness>();
    auto* a = Object::make("a", source)->add<Witness>();
    auto* b = Object::make("b", source)->add<Witness>();
    a->friendly = b;
    b->friendly = outside;
    a->title = "title";
    a->secret = 7;
    a->icon = source;
    source->transform().setAnchoredPosition({3, 4});
    Object* copy = source->clone();
    auto* copyA = copy->child("a")->get<Witness>();
    auto* copyB = copy->child("b")->get<Witness>();
    // References are redirected by where they point. b lies inside the source, so the copy of a
    // gets the copy of b; the source itself becomes the copy's root; `outside` isn't part of the
    // source and stays the same object.
    EXPECT_EQ(copyA->friendly, copyB);
    EXPECT_EQ(copyA->icon, copy);
    EXPECT_EQ(copyB->friendly, outside);
    EXPECT_EQ(copyA->title, "title");
    EXPECT_EQ(copyA->secret, 0);
    EXPECT_EQ(copy->transform().anchoredPosition(), engine::Vec2(3, 4));
}

TEST_F(ObjectTest, DelayedCallsRunOnInactiveObjectsAndRoutinesStop) {
    auto* witness = Object::make("a")->add<Witness>();
    witness->callRepeatedly(&Witness::call, 0.25f, 0.25f);
    witness->run(witness->walk());
    witness->object().setActive(false);
    witness->log.clear();
    // The calls fall due at 0.25 s and 0.5 s, and the frames end at 0.3 s and 0.6 s, so each frame
    // makes one call although the object is inactive. The routine logs no b, because deactivating
    // the object has stopped it.
    world().frame(0.3f);
    world().frame(0.3f);
    EXPECT_EQ(witness->log, "call call ");
    witness->cancelCalls(&Witness::call);
    witness->object().setActive(true);
    witness->log.clear();
    witness->run(witness->walk(), "walk");
    // run() executes the routine up to its first wait at once, so a comes before start. The half
    // second begins with b in the first frame; one more frame adds only 0.3 s, the next reaches
    // 0.6 s and lets c through.
    for (int i = 0; i < 4; ++i) world().frame(0.3f);
    EXPECT_EQ(witness->log, "a start update b late update late update c late d update late ");
}

TEST_F(ObjectTest, ARoutineWaitsForWhatItNeedsAndCanBeStoppedByName) {
    auto* witness = Object::make("a")->add<Witness>();
    witness->run(witness->walkWhenAllowed(), "stopped");
    witness->run(witness->walkWhenAllowed(), "kept");
    world().frame(0.1f);
    // Both routines wait for the same permission, so a single "allowed" in the log shows that only
    // the named one was stopped.
    witness->stopRoutine("stopped");
    witness->permission.given = true;
    witness->log.clear();
    world().frame(0.1f);
    EXPECT_EQ(witness->log, "update allowed late ");
}

// As the photo picker does: a press, which a poll handles, makes it add its own poll.
TEST_F(ObjectTest, APollMayAddOthers) {
    int calls = 0;
    engine::world().addPoll([&calls, more = 50]() mutable {
        // Adding 50 polls from within a running poll makes the container grow while it is being
        // walked, and the running function with its captured counter must survive that. The
        // counter stays at 0 afterwards, so the second frame adds none.
        for (; more > 0; --more) engine::world().addPoll([&calls] { ++calls; });
        ++calls;
    });
    for (int frame = 0; frame < 2; ++frame) engine::world().frame(0);
    // The first poll counts twice and each of the 50 others twice, 2 + 100, so a new poll already
    // runs in the frame that adds it.
    EXPECT_EQ(calls, 102);
}

TEST_F(ObjectTest, PlacesAreRightAtOnceAlsoOnInactiveObjects) {
    Object* parent = Object::make("parent");
    parent->transform().setSizeDelta({200, 100});
    parent->setActive(false);
    Object* child = Object::make("child", parent);
    child->transform().setAnchors({0, 0}, {1, 1});
    child->transform().setOffsets({10, 20}, {-30, -40});
    // With anchors at the parent's corners the offsets act as insets: 200 - 10 - 30 = 160 wide and
    // 100 - 20 - 40 = 40 high. Nothing updates a layout in between, so the values must be right
    // when asked for.
    EXPECT_EQ(child->transform().size(), engine::Vec2(160, 40));
    // Measured from the parent's centre, the child reaches from -90 to 70 across and from -30 to
    // 10 upwards, so its middle lies at -10 in both.
    EXPECT_EQ(child->transform().position(), engine::Vec3(-10, -10, 0));
    parent->transform().setSize({400, 100});
    parent->transform().setScale(engine::Vec3(2));
    // The wider parent stretches the child to -190 to 170 across, while its height stays -30 to
    // 10. The scale of 2 then gives -380 to 340 and -60 to 20.
    EXPECT_EQ(child->transform().bounds(), (engine::Rect{-380, -60, 720, 80}));
    child->transform().setAngles({0, 0, -90});
    // Angles are read back between 0 and 360, so -90 becomes 270.
    EXPECT_NEAR(child->transform().angles().z, 270, 0.01f);
    const auto before = child->transform().worldPosition();
    // With `true` the object keeps its place in the world, although its parent was scaled and
    // moved it off centre.
    child->setParent(nullptr, true);
    EXPECT_NEAR(glm::length(child->transform().worldPosition() - before), 0, 0.001f);
}

TEST_F(ObjectTest, AColumnPlacesItsActiveChildrenAndFollowsTheirSizes) {
    Object* column = Object::make("column");
    column->transform().setSizeDelta({100, 300});
    auto* layout = column->add<engine::ColumnLayout>();
    layout->spacing = 10;
    layout->expandWidth = true;
    std::vector<engine::LayoutElement*> rows;
    for (int i = 0; i < 3; ++i) {
        rows.push_back(Object::make("row", column)->add<engine::LayoutElement>());
        rows.back()->setPreferred({-1, 40});
    }
    rows[1]->object().setActive(false);
    world().updateLayouts();
    // The column's top is at 150. The first row takes 40 and the spacing 10, so the third row
    // reaches from 100 down to 60. The inactive row takes neither height nor spacing.
    EXPECT_EQ(rows[2]->transform().boundsIn(column->transform()), (engine::Rect{-50, 60, 100, 40}));
    rows[0]->setPreferred({-1, 60});
    world().frame(0.1f);
    // Here frame() alone has to notice the new size: 150 - 60 - 10 puts the row's top at 80 and
    // its bottom at 40.
    EXPECT_EQ(rows[2]->transform().boundsIn(column->transform()), (engine::Rect{-50, 40, 100, 40}));
    rows[0]->setEnabled(false);
    world().updateLayouts();
    // Disabling the element removes the row's preferred height, but its object is still active and
    // keeps its spacing: 150 - 0 - 10 = 140 at the top, 100 at the bottom.
    EXPECT_EQ(rows[2]->transform().boundsIn(column->transform()), (engine::Rect{-50, 100, 100, 40}));
}

TEST_F(ObjectTest, TemplatesBindFieldsByNameOutsideUsedOnes) {
    engine::templates::read(R"(
        <object name="Part">
          <Witness title="part"><names><item value="a"/><item value="b"/></names></Witness>
          <object name="icon"/>
        </object>)",
                            "Part");
    Object* page = engine::templates::read(R"(
        <object name="Page" fill="0 0 0 0">
          <Witness m_icon="deep/icon" friendly="used"/>
          <use template="Part" name="used" anchor="top" place="0 -80 900 120">
            <set at="icon" active="false"/>
            <set><Witness.names><item value="c"/><item value="d"/></Witness.names></set>
          </use>
          <object name="deep"><object name="icon"/></object>
        </object>)",
                                           "Page");
    ASSERT_THAT(told(), testing::IsEmpty());
    auto* witness = page->get<Witness>();
    EXPECT_EQ(witness->icon, page->findPath("deep/icon"));
    EXPECT_EQ(witness->friendly->title, "part");
    // A list in a <set> replaces the template's own list, so a and b are gone instead of standing
    // before c and d.
    EXPECT_THAT(witness->friendly->names, testing::ElementsAre("c", "d"));
    // The used part binds its icon among its own children, not to the one that the page's Witness
    // names by path.
    EXPECT_EQ(witness->friendly->icon, page->findPath("used/icon"));
    EXPECT_FALSE(witness->friendly->icon->active());
    engine::templates::read(R"(<object name="Bad" tap="x"><Nobody/><Graphic/><Witness size="3"/></object>)", "Bad");
    // Reading goes on after a problem, so one bad template reports all five at once.
    EXPECT_EQ(told().size(), 5u);
    // Above the template's root lie other templates, which its paths can't reach.
    engine::templates::read(R"(<object name="High"><Witness friendly="../Page"/><object name="icon"/></object>)",
                            "High");
    EXPECT_EQ(told().size(), 6u);
    std::string deep, end;
    // Nesting this deep must make read() fail with a null result instead of exhausting the stack.
    for (int i = 0; i < 100'000; ++i) deep += "<object>", end += "</object>";
    EXPECT_FALSE(engine::templates::read(deep + end, "Deep"));
}

TEST_F(ObjectTest, AnObjectStandsWhereItsTemplateSaysInWhateverOrder) {
    Object* page = engine::templates::read(R"(
        <object name="Page" place="0 0 1000 1000">
          <object name="one" pivot="0 1" fill="10 20 30 40" anchor="0 0.5 1 1"/>
          <object name="other" anchor="0 0.5 1 1" fill="10 20 30 40" pivot="0 1"/>
        </object>)",
                                           "Page");
    // The anchors span the parent's full width and its upper half, 0 to 500. The insets are left,
    // bottom, right and top: -500 + 10 = -490, 0 + 20 = 20, 1000 - 40 = 960 and 500 - 60 = 440.
    // The pivot must not shift this, whichever attribute comes first.
    EXPECT_EQ(page->find("one")->transform().boundsIn(page->transform()), (engine::Rect{-490, 20, 960, 440}));
    EXPECT_EQ(page->find("other")->transform().boundsIn(page->transform()), (engine::Rect{-490, 20, 960, 440}));
}

struct Asking : engine::Component {
    engine::WeakRef<Asking> m_next;
    engine::WeakRef<Witness> m_witness;
    engine::Template<engine::Text> m_row;
};
const auto asking = engine::Class<Asking>("Asking")
                        .field("m_next", &Asking::m_next)
                        .field("m_witness", &Asking::m_witness)
                        .field("m_row", &Asking::m_row);
struct Abstract : engine::Component {
    virtual void shape() = 0;
};
const auto abstract = engine::Class<Abstract>("Abstract");
struct Hopeless : engine::Component {
    engine::WeakRef<Abstract> m_shape;
};
const auto hopeless = engine::Class<Hopeless>("Hopeless").field("m_shape", &Hopeless::m_shape);

TEST_F(ObjectTest, AMissingFieldHasAnInvisibleStandIn) {
    engine::templates::read(R"(<object name="Part"><object name="icon"/></object>)", "Part");
    engine::templates::read(R"(<object name="Lacks">
          <Witness/>
          <use template="Part"/>
        </object>)",
                            "Lacks");
    // The pattern has to match the whole message, hence the open end, and it leaves the source
    // line open so that edits above don't break it. Only m_icon is reported: `friendly` is
    // optional, and the other fields are plain values.
    EXPECT_THAT(told(), testing::ElementsAre(testing::MatchesRegex(
                            "Lacks:1: 'icon' lies in a used template.*Witness needs it as m_icon.*"
                            "tests/engine/ObjectTest.cpp:[0-9]+.*")));
    const Object* clone = engine::templates::find("Lacks")->clone();
    const auto* witness = clone->find<Witness>();
    ASSERT_TRUE(witness->icon);
    EXPECT_TRUE(witness->icon->isBelow(clone));
    EXPECT_FALSE(witness->icon->activeInTree());

    // A template that uses this one may add what it lacks. If it doesn't, that isn't reported again.
    engine::templates::read(R"(<object name="Uses">
          <use template="Lacks"/>
          <use template="Lacks" name="other"><object name="icon"/></use>
        </object>)",
                            "Uses");
    const Object* uses = engine::templates::find("Uses");
    EXPECT_TRUE(uses->child("Lacks")->get<Witness>()->icon);
    EXPECT_EQ(uses->child("other")->get<Witness>()->icon, uses->child("other")->child("icon"));
    EXPECT_EQ(told().size(), 1u);

    // A stand-in gets stand-ins for its own fields, even if its class needs itself.
    engine::templates::read(R"(<object name="Asks"><Asking/></object>)", "Asks");
    const auto* asks = engine::templates::find("Asks")->clone()->get<Asking>();
    EXPECT_EQ(told().size(), 4u);
    EXPECT_TRUE(asks->m_next->m_witness->icon && asks->m_row.get());
    EXPECT_EQ(asks->m_next->m_next, asks->m_next);

    engine::templates::read(R"(<object name="Hopes"><Hopeless/></object>)", "Hopes");
    EXPECT_FALSE(engine::templates::find("Hopes")) << "nothing can stand in for a base";
}

struct Twin : engine::Component {};
struct OtherTwin : engine::Component {};
const auto twin = engine::Class<Twin>("Twin");
// Shares its last part with the class above, but the full names differ, so both can be declared
// side by side.
const auto otherTwin = engine::Class<OtherTwin>("elsewhere::Twin");

TEST_F(ObjectTest, ANameThatSeveralClassesShareIsWrittenInFull) {
    // The leading :: picks the class whose full name has no namespace, which the bare name can't
    // do once two classes end in it.
    const Object* full = engine::templates::read(R"(<object name="Full"><elsewhere::Twin/><::Twin/></object>)", "Full");
    EXPECT_TRUE(full->get<Twin>() && full->get<OtherTwin>());
    EXPECT_THAT(told(), testing::IsEmpty());
    engine::templates::read(R"(<object name="Short"><Twin/></object>)", "Short");
    EXPECT_EQ(told().size(), 1u);
    // Declares a second class under a full name that is already taken. That counts as doubled,
    // whereas sharing just the last part doesn't.
    engine::Class<Twin>("elsewhere::Twin");
    EXPECT_EQ(engine::ClassInfo::doubled().size(), 1u);
}

}  // namespace
