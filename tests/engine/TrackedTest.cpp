
/*
 * Checks how weak references, values and signals notice the end of an engine::Tracked object. The
 * end comes in two ways, by endLife() while the memory is still there and by destruction, and the
 * references must read as null after either.
 */
#include "engine/Signal.h"
#include "engine/Value.h"

namespace {

struct Face {
    virtual ~Face() = default;
};
struct Thing : engine::Tracked, Face {
    int heard = 0;
    engine::Signal<int>* signal = nullptr;
    void hear(int value) { heard += value; }
    void endOther(int) { other->endLife(); }
    Thing* other = nullptr;
};

TEST(WeakRef, ReadsAsNullOnceItsObjectIsDestroyed) {
    auto thing = std::make_shared<Thing>();
    engine::WeakRef<Thing> ref = thing;
    engine::WeakRef<Face> face = thing.get();
    EXPECT_EQ(ref.get(), thing.get());
    thing->endLife();
    EXPECT_FALSE(ref);
    EXPECT_FALSE(face);
    // endLife() cuts the references made before it; one assigned afterwards holds until the object
    // is destroyed.
    ref = thing;
    EXPECT_TRUE(ref);
    thing.reset();
    EXPECT_FALSE(ref);
}

TEST(Value, AnswersOnlyWhatItHolds) {
    auto thing = std::make_shared<Thing>();
    engine::Value strong = thing, weak = thing.get(), number = 7, text = "seven";
    EXPECT_EQ(strong.as<Face>(), thing.get());
    EXPECT_EQ(strong, weak);
    EXPECT_EQ(number.as<std::int64_t>(0), 7);
    EXPECT_FALSE(number.as<bool>());
    EXPECT_FALSE(number.as<Thing>());
    EXPECT_EQ(*text.as<std::string>(), "seven");
    thing.reset();
    EXPECT_TRUE(strong.share<Thing>());
    strong = nullptr;
    EXPECT_TRUE(weak.empty());
}

TEST(Signal, SkipsListenersThatAnEarlierOneEnded) {
    Thing first, second;
    engine::Signal<int> signal;
    first.other = &second;
    signal.connect(&first, &Thing::hear);
    // The same method connected twice is called once: after signal(2), `heard` is 2 and not 4.
    signal.connect(&first, &Thing::hear);
    signal.connect(&first, &Thing::endOther);
    signal.connect(&second, &Thing::hear);
    signal(2);
    EXPECT_EQ(first.heard, 2);
    EXPECT_EQ(second.heard, 0);
}

}  // namespace
