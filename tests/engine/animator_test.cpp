/*
 * Checks how Animator plays the clips of an XML file on the objects below it: poses, speed, loops,
 * events, blending, copies and faulty files. AnimatorTest writes its own file into a temporary
 * assets folder, builds a Slot with Food and Flame inside, and moves time with pass(), so the
 * expected values follow from the numbers in Fryer. Bell gives the clips a picture, a colour and
 * an action to work on. The last test plays the customer animation from the game's own assets
 * instead.
 */
#include "engine/motion/animator.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/scene/game.h"

namespace engine {
namespace {

// The start values differ from those the clips set, so a test can see whether a part really went
// back to rest.
struct Bell : Component {
    COMPONENT(Bell, rung, picture, colour)
    ACTIONS(ring)
    int rung = 0;
    std::string picture = "lid";
    Colour colour{1, .5f, .5f, 1};
    void ring() { rung++; }
};
DEFINE_COMPONENT(Bell)

constexpr const char* Fryer = R"(
<animation>
    <clip name="Idle"/>
    <clip name="Frying0" length="1" loop="true">
        <part id="Food" y="0 2 0" scale="1 2" ease="Linear"/>
        <part id="Flame" shown="true"/>
        <event at="0.5" call="ring"/>
    </clip>
    <clip name="ToppingOneFinal" length="2" next="Idle">
        <part id="Food" turn="90" colour="#000000" alpha="1 0" picture="raw done" times="0 1" ease="Linear"/>
        <part id="Nothing" x="5"/>
    </clip>
</animation>)";

struct AnimatorTest : testing::Test {
    std::filesystem::path folder = testing::TempDir() + "animator_test";
    std::unique_ptr<Game> run;
    Object *slot = nullptr, *food = nullptr, *flame = nullptr;
    Animator* fryer = nullptr;

    // The clip file must be in the folder before animation() asks for it. Food rests at 1, 1 and
    // Flame rests switched off, so going back to rest can be told apart from being set to zero or
    // switched on.
    AnimatorTest() {
        std::filesystem::create_directories(folder / "animations");
        write("fryer", Fryer);
        GameOptions options;
        options.assets = folder;
        run = std::make_unique<Game>(options);
        slot = &state<World>().scene().add("Slot");
        Object& inner = slot->add("Inner");
        food = &inner.add("Food");
        food->position = {1, 1};
        food->add<Bell>();
        flame = &inner.add("Flame");
        flame->setActive(false);
        slot->add<Bell>();
        fryer = &slot->add<Animator>();
        fryer->animation = animation("fryer");
        fryer->play("Idle");
    }
    // Errors are read while the game still exists, and the game goes before the folder it works
    // on. A test that causes errors on purpose must call forgetErrors first, or it fails here.
    ~AnimatorTest() override {
        EXPECT_EQ(run->errors(), 0);
        run.reset();
        std::filesystem::remove_all(folder);
    }
    void write(const std::string& name, const char* text) {
        std::ofstream(folder / "animations" / (name + ".xml")) << text;
    }
    // Steps the animators alone, so no other part of the game moves during a test.
    void pass(float seconds) { state<Animators>().step(seconds, seconds); }
};

TEST_F(AnimatorTest, ChangesStateAndPoseAtOnce) {
    EXPECT_TRUE(fryer->is("Idle"));
    // Idle has no length, so it has ended as soon as it starts.
    EXPECT_TRUE(fryer->ended());
    // A quarter through the round, y is halfway from 0 to its peak of 2. That 1 is added to the
    // resting 1 and gives 2. The scale has gone a quarter of the way from 1 to 2.
    fryer->playFrom("Frying0", .25f);
    EXPECT_EQ(fryer->playing(), "Frying0");
    EXPECT_FLOAT_EQ(food->position.y, 2);
    EXPECT_FLOAT_EQ(food->scale.x, 1.25f);
    EXPECT_TRUE(flame->active());
    EXPECT_FLOAT_EQ(fryer->length("ToppingOneFinal"), 2);
    // Asking for the length of an unknown state gives 0 and reports no error, unlike playing it.
    EXPECT_FLOAT_EQ(fryer->length("Boiling"), 0);

    fryer->play("Idle");  // what a clip doesn't mention goes back to rest
    EXPECT_EQ(food->position, Vec2(1, 1));
    EXPECT_EQ(food->scale, Vec2(1, 1));
    EXPECT_FALSE(flame->active());
}

TEST_F(AnimatorTest, RunsAtItsSpeedAndGoesOnToTheNextState) {
    auto& look = food->need<Bell>();
    // This clip also has a part for which Slot holds no object. It must be passed over silently,
    // which the destructor confirms by finding no errors.
    fryer->play("ToppingOneFinal");
    EXPECT_EQ(look.picture, "raw");
    EXPECT_EQ(look.colour, Colour(0, 0, 0, 1));
    fryer->speed = 2;
    pass(.25f);
    // passed() is a share of the clip, not a time: 0.25 seconds at speed 2 are 0.5 of its 2
    // seconds. The alpha keys lie at 0 and 1 second, so alpha is halfway between 1 and 0.
    EXPECT_FLOAT_EQ(fryer->passed(), .25f);
    EXPECT_FLOAT_EQ(look.colour.a, .5f);
    // Now 1.5 seconds into the clip, past its last key. The values of that key hold until the clip
    // ends at 2.
    pass(.5f);
    EXPECT_EQ(look.picture, "done");
    EXPECT_FALSE(fryer->ended());
    // The clip reaches its end and Idle follows within the same step. Idle mentions no picture or
    // colour, so both are back at rest.
    pass(.25f);
    EXPECT_TRUE(fryer->is("Idle"));
    EXPECT_EQ(look.picture, "lid");
    EXPECT_EQ(look.colour, Colour(1, .5f, .5f, 1));
}

TEST_F(AnimatorTest, CallsOnceInEachRound) {
    auto& bell = slot->need<Bell>();
    fryer->play("Frying0");
    pass(.4f);
    fryer->play("Frying0");  // goes on
    // Playing the running state again doesn't restart it, so 0.4 + 0.2 passes the event at 0.5.
    // After a restart the clip would be at 0.2 and nothing would have rung.
    pass(.2f);
    EXPECT_EQ(bell.rung, 1);
    // One long step must not swallow events: from 0.6 to 3.6 the clip passes 1.5, 2.5 and 3.5,
    // which makes 1 + 3 = 4.
    pass(3);
    EXPECT_EQ(bell.rung, 4);
    // The start lies behind the event of this round, and half a second later the clip is only at
    // 0.25 of the next. The skipped event isn't made up for.
    fryer->playFrom("Frying0", .75f);
    pass(.5f);
    EXPECT_EQ(bell.rung, 4);
}

TEST_F(AnimatorTest, UnknownStatesAreReportedUnlessItIsOpen) {
    // A misspelt state leaves the animator in the state it had and reports one error that suggests
    // the nearest name.
    fryer->play("Friyng0");
    EXPECT_TRUE(fryer->is("Idle"));
    ASSERT_EQ(run->errors(), 1);
    EXPECT_NE(run->errorTexts()[0].find("did you mean 'Frying0'?"), std::string::npos);
    run->forgetErrors();

    // An open animator accepts a state for which it has no clip. It takes on the name, counts as
    // ended at once and reports nothing.
    fryer->open = true;
    fryer->play("RawItemOnPlate");
    EXPECT_TRUE(fryer->is("RawItemOnPlate"));
    EXPECT_TRUE(fryer->ended());
}

TEST_F(AnimatorTest, KeepsStateAndPoseWhileSwitchedOff) {
    fryer->playFrom("Frying0", .5f);
    Vec2 pose = food->position;
    slot->setActive(false);
    // Time that passes while the object is off is lost: passed() is still 0.5 afterwards, and only
    // the next step moves Food again.
    pass(.25f);
    EXPECT_TRUE(fryer->is("Frying0"));
    EXPECT_EQ(food->position, pose);
    slot->setActive(true);
    EXPECT_FLOAT_EQ(fryer->passed(), .5f);
    pass(.25f);
    EXPECT_NE(food->position, pose);
}

TEST_F(AnimatorTest, ACopyGoesOnWhereTheOriginalIs) {
    fryer->playFrom("Frying0", .5f);
    // The copy takes over the state, the time in it and the rest values. Halfway through the round
    // Food is at 1 + 2 = 3. That it returns to 1, 1 later shows that the moved pose wasn't taken
    // for its rest.
    Object& copied = copy(*slot, state<World>().scene());
    auto& animator = copied.need<Animator>();
    EXPECT_TRUE(animator.is("Frying0"));
    EXPECT_FLOAT_EQ(animator.passed(), .5f);
    EXPECT_FLOAT_EQ(copied.need("Inner/Food").position.y, 3);
    animator.play("Idle");
    EXPECT_EQ(copied.need("Inner/Food").position, Vec2(1, 1));
    EXPECT_FALSE(copied.need("Inner/Flame").active());
    // The original keeps playing Frying0; the copy's return to Idle must not reach its parts.
    EXPECT_TRUE(flame->active());
}

TEST_F(AnimatorTest, MeltsFromPoseToPose) {
    fryer->blend = .1f;
    fryer->playFrom("Frying0", .5f);
    // Blending starts from the pose before, so y is still the resting 1. After 0.05 of 0.1 seconds
    // it is halfway to where the clip is by then: at 0.55 that is 2.8, and the middle of 1 and 2.8
    // is 1.9. At 0.6 the blend is over and the clip's own 2.6 shows.
    EXPECT_FLOAT_EQ(food->position.y, 1);
    pass(.05f);
    EXPECT_FLOAT_EQ(food->position.y, 1.9f);
    pass(.05f);
    EXPECT_FLOAT_EQ(food->position.y, 2.6f);
    // The way back starts at 2.6 and leads to the resting 1, with 1.8 in the middle.
    fryer->play("Idle");
    pass(.05f);
    EXPECT_FLOAT_EQ(food->position.y, 1.8f);
    pass(.05f);
    EXPECT_FLOAT_EQ(food->position.y, 1);
}

TEST_F(AnimatorTest, WrongFilesSayWhatIsWrong) {
    // Each text has one mistake, and the message must name both the mistake and the file. For the
    // misspelt attribute it must contain the right spelling.
    struct {
        const char *text, *complaint;
    } cases[] = {
        {"<animation><clip name='A' next='B'/></animation>", "no clip 'B' can follow"},
        {"<animation><clip name='A'/><clip name='A'/></animation>", "two clips 'A'"},
        {"<animation><clip name='A' loop='true'/></animation>", "a loop needs a length"},
        {"<animation><clip name='A' length='1'><part id='P' x='1 2 3' times='0 1'/></clip></animation>",
         "2 times for 3"},
        {"<animation><clip name='A' lenght='1'/></animation>", "length"},
    };
    for (size_t i = 0; i < std::size(cases); i++) {
        // A name of its own for each case keeps a complaint about one file from passing as a
        // complaint about another.
        std::string name = "wrong" + std::to_string(i);
        write(name, cases[i].text);
        try {
            animation(name);
            ADD_FAILURE() << cases[i].text;
        } catch (const DataError& error) {
            EXPECT_NE(std::string(error.what()).find(cases[i].complaint), std::string::npos) << error.what();
            EXPECT_NE(std::string(error.what()).find(name), std::string::npos) << error.what();
        }
    }
}

TEST(Customer, HasAllItsMoods) {
    Game run;
    Object& customer = state<World>().scene().add("Customer");
    Object& head = customer.add("Figure").add("Body").add("Head");
    Object& face = head.add("Face");
    for (const char* mood : {"idle", "blink", "happy", "sad", "angry"}) face.add(mood);
    auto& animator = customer.add<Animator>();
    animator.animation = animation("customer");
    struct {
        const char *state, *face;
        float head;
    } cases[] = {{"Idle", "idle", -1.5f},
                 {"Walk", "idle", -2},
                 {"Walk2", "sad", -6},
                 {"Sad", "sad", -7},
                 {"Angry", "angry", -3},
                 {"MusicTime", "happy", -6},
                 {"WhenAllItemServed", "happy", -5}};
    for (auto c : cases) {
        animator.playFrom(c.state, .5f);
        EXPECT_FLOAT_EQ(head.rotation, c.head) << c.state;
        // Exactly one of the five faces may be on in each state; a second one left on fails as
        // well.
        for (Object* mood : face.children()) EXPECT_EQ(mood->active(), mood->id() == c.face) << c.state;
    }
    animator.play("Idle");
    int closed = 0;
    // 900 frames of a hundredth make 9 seconds, in which the eyes are closed for about 0.36. The
    // tolerance of 3 frames allows for where the blinks begin and end between frames.
    for (int frame = 0; frame < 900; frame++) {
        run.step(1 / 100.);
        closed += face.need("blink").active();
    }
    EXPECT_NEAR(closed, 36, 3);
    EXPECT_EQ(run.errors(), 0);
}

}  // namespace
}  // namespace engine
