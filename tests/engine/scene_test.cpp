/*
 * Writes small asset files into a directory of its own, has them loaded as scenes, templates,
 * styles or records, and checks the objects or the error messages that come out. The component
 * Eater is the probe: files fill its fields, actions call its operations, and its counters show
 * what has run. Loading at once throws a DataError, which errorOf turns into text. Loading over
 * frames throws nothing to the caller, so those tests step the game, look at the answer and
 * announce the failure in expectedErrors.
 */
#include "engine/loading/scenes.h"

#include <fstream>

#include "engine/assets/asset_search.h"
#include "engine/assets/resource.h"
#include "engine/motion/animator.h"
#include "engine/scene/action.h"
#include "engine/scene/lazy_object.h"
#include "engine/scene/world.h"
#include "engine/ui/text.h"
#include "engine/view/camera.h"
#include "support/game_test.h"

using namespace engine;

namespace {

// Files write these values by name, as in tastes="Sweet Salty".
ENUM(Taste, Sweet, Salty)
struct Order {
    std::string dish;
    std::vector<Taste> tastes;
    // Stays 1 where a file gives no count, as for the donut below.
    int count = 1;
    RECORD(Order, dish, tastes, count)
};

class Eater : public Component {
    // Fields listed here can be set from files. eaten and wokeAmongOthers are left out, as they
    // just record what happened.
    COMPONENT(Eater, patience, orders, greetings, plate, neighbour, leaving)
    ACTIONS(eat, follow)
    float patience = 24;
    // Filled by repeated child elements named in the singular: each order element adds an Order,
    // each greeting element a string.
    std::vector<Order> orders;
    std::vector<std::string> greetings;
    Ref<Object> plate;
    Ref<Eater> neighbour;
    Action leaving;

    int eaten = 0;
    bool wokeAmongOthers = false;
    void eat(int amount) { eaten += amount; }
    void follow(const Ref<Eater>& whom) { neighbour = whom; }
    // True if, on waking, the neighbour was already linked and had its own values read. 24 is the
    // default patience, so a test that relies on this must give the neighbour another one.
    void onWake() override { wokeAmongOthers = neighbour && neighbour->patience != 24; }
};
DEFINE_COMPONENT(Eater)

struct SceneTest : GameTest {
    SceneTest() : GameTest(ownAssets()) {}
    // The base and its game still exist while this runs, so the path can be read from the options.
    ~SceneTest() override { std::filesystem::remove_all(game.options.assets); }

    // Static because its result goes to the constructor of the base, before this fixture exists.
    // The directory bears the name of the test, so tests don't see each other's files.
    static GameOptions ownAssets() {
        GameOptions options;
        options.assets = std::filesystem::path(testing::TempDir()) /
                         (std::string("scenes-") + testing::UnitTest::GetInstance()->current_test_info()->name());
        // Clears what an interrupted run may have left, since the destructor did not run then.
        std::filesystem::remove_all(options.assets);
        return options;
    }
    void write(const std::string& file, const std::string& text) {
        std::filesystem::path path = game.options.assets / file;
        std::filesystem::create_directories(path.parent_path());
        // The stream is a temporary and closes at the end of this line, so the file is complete
        // before anything loads it.
        std::ofstream(path) << text;
    }
    // Replaces the current scene, so references into the scene before it must not be used
    // afterwards.
    Object& open(const std::string& text) {
        write("scenes/Cafe.xml", text);
        state<Scenes>().open("Cafe");
        return world().scene();
    }
    // Catches DataError alone: any other exception still fails the test. Without an error the
    // result is empty.
    template <class Call>
    static std::string errorOf(const Call& call) {
        try {
            call();
        } catch (const DataError& error) {
            return error.what();
        }
        return "";
    }
};

// The optional tells two outcomes apart: without a value there is no answer yet, while a value
// with an empty Ref means that the creation has failed.
Routine take(Answer<Ref<Object>> answer, std::optional<Ref<Object>>& into) { into = co_await answer; }

}  // namespace

TEST_F(SceneTest, FilesFillFieldsOfEveryKind) {
    Object& scene = open(R"xml(<scene>
        <object id="Ann" name="Customer" position="1 2" active="false">
            <Eater patience="7.5" plate="../Table/Plate" neighbour="/Bob">
                <order dish="donut" tastes="Sweet Salty"/>
                <order dish="tea" count="2"/>
                <greeting>Good morning</greeting>
            </Eater>
        </object>
        <object id="Table"><object id="Plate"/></object>
        <object id="Bob"><Eater patience="3" neighbour="../Ann" enabled="false"/></object>
    </scene>)xml");
    // Ann's paths lead to objects that come later in the file, so links can be made only after all
    // objects exist. ".." climbs from the object that holds the component, and a leading "/"
    // starts at the scene.
    Eater &ann = scene.need("Ann").need<Eater>(), &bob = scene.need("Bob").need<Eater>();
    EXPECT_EQ(ann.object().name, "Customer");
    EXPECT_EQ(ann.object().position, (Vec2{1, 2}));
    EXPECT_FALSE(ann.object().active());
    EXPECT_EQ(toJson(ann.orders), R"([{"count":1,"dish":"donut","tastes":["Sweet","Salty"]},)"
                                  R"({"count":2,"dish":"tea","tastes":[]}])");
    EXPECT_EQ(ann.greetings, std::vector<std::string>{"Good morning"});
    EXPECT_EQ(ann.plate, scene.find("Table/Plate"));
    EXPECT_EQ(ann.neighbour, &bob);
    // Bob wakes although his component is disabled, and by then Ann's 7.5 has been read.
    EXPECT_TRUE(bob.wokeAmongOthers);
    EXPECT_FALSE(bob.running());
}

TEST_F(SceneTest, ActionsCallOperationsOfObjects) {
    Object& scene = open(R"xml(<scene>
        <object id="Ann"><Eater leaving="../Bob.eat(2); eat(1); ../Bob.follow(../Cid); /Cid.setActive(false)"/></object>
        <object id="Bob"><Eater/></object>
        <object id="Cid"><Eater/></object>
    </scene>)xml");
    Eater &ann = scene.need("Ann").need<Eater>(), &bob = scene.need("Bob").need<Eater>();
    // Runs the four calls of the attribute: Bob eats 2, Ann herself 1, Bob gets Cid's Eater as his
    // neighbour, and Cid's object is switched off. A path to an object thus serves for its
    // component too.
    ann.leaving();
    EXPECT_EQ(ann.eaten, 1);
    EXPECT_EQ(bob.eaten, 2);
    EXPECT_EQ(bob.neighbour, scene.need("Cid").get<Eater>());
    EXPECT_FALSE(scene.need("Cid").active());
    // The copy resolves the paths from its own place: eat(1) goes to the copy, while "../Bob"
    // still finds Bob, who goes from 2 to 4.
    copy(ann.object(), scene).need<Eater>().leaving();
    EXPECT_EQ(ann.eaten, 1) << "a copy's action went to the original";
    EXPECT_EQ(bob.eaten, 4);
}

TEST_F(SceneTest, AllErrorsOfAFileAreReportedWithTheirLines) {
    write("templates/stool.xml", "<object>\n<Eater patience='long'/></object>");
    const char* text = R"xml(<scene>
<object id="Ann" positon="1 2">
<Eater patiense="7" plate="../Table/Plat">
<order dish="tea"/>
<order dich="tea"/>
</Eater>
</object>
<object id="Table"><Eeter/><object id="Plate"/></object>
<object id="Table"/>
<object id="Stool" template="stool"><override id="Leg"/></object>
<object id="Second" template="stool"/>
<object id="Bob"><Eater leaving="eet(1)"/></object>
<object id="Cid"><Eater leaving="eat(much)"/></object>
<object id="Dan"><Eater leaving="eat"/></object>
</scene>)xml";
    EXPECT_EQ(errorOf([&] { open(text); }),
              R"(scenes/Cafe.xml:2: <object> has no field 'positon' (did you mean 'position'?)
scenes/Cafe.xml:8: there is no component <Eeter> (did you mean 'Eater'?)
scenes/Cafe.xml:9: there is an object 'Table' here already; <override id="Table"> changes it
scenes/Cafe.xml:10: there is no object 'Leg' to override
scenes/Cafe.xml:5: Eater.orders: <Order> has no field 'dich' (did you mean 'dish'?)
scenes/Cafe.xml:3: <Eater> has no field 'patiense' (did you mean 'patience'?)
scenes/Cafe.xml:3: Eater.plate: there is no object '../Table/Plat' (did you mean 'Plate'?)
templates/stool.xml:2: Eater.patience: expected a number, found "long"
scenes/Cafe.xml:12: Eater.leaving: 'Bob' has no operation 'eet' (did you mean 'eat'?)
scenes/Cafe.xml:13: Eater.leaving: expected a whole number, found "much"
scenes/Cafe.xml:14: Eater.leaving: 'eat' takes 1 argument, not 0)");
    // A scene with errors leaves no half-built objects behind.
    EXPECT_EQ(world().scene().childCount(), 0);

    // Here the XML itself is broken, so the parser's one message is all there is.
    write("scenes/Torn.xml", "<scene>\n<object id='A'>\n</scene>");
    EXPECT_EQ(errorOf([] { state<Scenes>().open("Torn"); }), "scenes/Torn.xml:3: Start-end tags mismatch");
    // The template contains itself and would never end if the loader did not notice.
    write("templates/snake.xml", "<object><object id='Tail' template='snake'/></object>");
    EXPECT_EQ(errorOf([] { create("snake", world().scene()); }), "templates/snake.xml:1: this file is inside itself");
}

TEST_F(SceneTest, TemplatesAndAdditionsMeetInAScene) {
    // The neighbour's path is relative to the chair, so every chair finds its own cushion.
    write("templates/seat/chair.xml", R"xml(<object name="Chair" size="2 3">
        <Eater patience="5" neighbour="Cushion"/>
        <object id="Cushion"><Eater/></object>
    </object>)xml");
    write("templates/seat/throne.xml", R"xml(<object template="seat/chair" name="Throne">
        <override id="Cushion" tag="velvet"><Eater patience="9"/></override>
    </object>)xml");
    write("scenes/parts/corner.xml", R"xml(<part><object id="Plant"/><object id="Lamp"/></part>)xml");
    // The first part of "to" names the scene and the rest a path in it. "Cafe" alone means the top
    // of that scene, and Tent must not appear, as Garden is not opened.
    write("scenes/additions/birthday.xml", R"xml(<additions>
        <add to="Cafe/Room"><object id="Cake"/></add>
        <add to="Cafe"><object id="Customers"/></add>
        <add to="Garden"><object id="Tent"/></add>
    </additions>)xml");
    Object& scene = open(R"xml(<scene>
        <object id="Room">
            <include file="parts/corner"/>
            <object id="Seat" template="seat/throne" position="4 0"><Eater patience="6"/><object id="Cat"/></object>
        </object>
    </scene>)xml");
    // The outermost file wins: the chair gives the size, the throne changes the name, and the
    // scene changes patience from 5 to 6.
    Object& seat = scene.need("Room/Seat");
    EXPECT_EQ(seat.name, "Throne");
    EXPECT_EQ(seat.size, (Vec2{2, 3}));
    // An Eater element on top of a template changes the Eater that is there instead of adding a
    // second.
    EXPECT_EQ(seat.components().size(), 1u);
    EXPECT_EQ(seat.need<Eater>().patience, 6);
    EXPECT_EQ(seat.need<Eater>().neighbour->patience, 9);
    EXPECT_EQ(seat.need("Cushion").tag, "velvet");
    // The cushion of the template and the cat of the scene.
    EXPECT_EQ(seat.childCount(), 2);
    EXPECT_TRUE(scene.find("Room/Lamp"));
    EXPECT_TRUE(scene.find("Room/Cake"));
    // Room and Customers. The include leaves no object of its own, as Lamp lies directly in Room.
    EXPECT_EQ(scene.childCount(), 2);
}

TEST_F(SceneTest, PositionsAreWrittenAsInTheMockUps) {
    // "at" holds x, y, width and height in pixels, measured from the upper left corner of the
    // parent with y downwards.
    Object& scene = open(R"xml(<scene>
        <object id="Counter" at="0 680 2424 400">
            <object id="Plate" at="1232 192 258 100"/>
            <object id="Lid" at="2324 0 100 50" anchor="top right" pivot="1 1"/>
            <object id="Cloth" at="10 10 2404 380" anchor="fill"/>
        </object>
    </scene>)xml");
    auto expectBox = [&](const char* path, Vec2 upperLeft, Vec2 lowerRight) {
        Object& object = scene.need(path);
        Box box = object.box();
        // World y grows upwards, so the upper left corner has the smallest x and the largest y.
        Vec2 corner = object.world()({box.min.x, box.max.y}), other = object.world()({box.max.x, box.min.y});
        // Goes back to the pixels of a 2424 by 1080 screen, whose middle is {1212, 540}. Rounding
        // removes the small errors of float arithmetic.
        auto pixels = [](Vec2 p) { return Vec2{std::round(1212 + p.x * 100), std::round(540 - p.y * 100)}; };
        EXPECT_EQ(toJson(pixels(corner)), toJson(upperLeft)) << path;
        EXPECT_EQ(toJson(pixels(other)), toJson(lowerRight)) << path;
    };
    expectBox("Counter", {0, 680}, {2424, 1080});
    // The parent's corner is added: 680 + 192 = 872 for the top, and 872 + 100 = 972 for the
    // bottom.
    expectBox("Counter/Plate", {1232, 872}, {1490, 972});
    expectBox("Counter/Lid", {2324, 680}, {2424, 730});
    expectBox("Counter/Cloth", {10, 690}, {2414, 1070});
    // The cloth fills its parent less fixed margins, so one unit more for the counter makes it
    // 24.04 + 1 = 25.04 wide.
    scene.need("Counter").size.x += 1;
    EXPECT_NEAR(scene.need("Counter/Cloth").box().size().x, 25.04, 1e-4);
}

TEST_F(SceneTest, AnInterfaceKeepsToItsCornersInWiderWindows) {
    // The picture is twice as high as wide. The bell gives its height as 0, so the picture
    // decides: 104 wide makes 208 high.
    write("art/square.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 50 100"/>)");
    write("templates/bell.xml", "<object at='1960 6 104 0' anchor='top right'><Image picture='square'/></object>");
    write("scenes/Level.xml", R"xml(<scene><object id="Hud"><Canvas/>
        <object id="Pause" at="84 8 96 90" anchor="top left"/>
        <object id="Bell" template="bell"/>
    </object></scene>)xml");
    // 200 pixels wider than the mock-up, so the left and right edges each move out by 100, to
    // -1312 and 1312.
    state<View>().size = {2624, 1080};
    state<Scenes>().open("Level");
    Object& hud = world().scene().need("Hud");
    // From the left edge 84 to the box and 48 to its middle; from the top 8 and half the height,
    // 45.
    EXPECT_EQ(hud.need("Pause").localPosition(), (Vec2{-1312 + 84 + 48, 540 - 8 - 45}));
    // The bell keeps its distance to the right edge: 2424 - 1960 = 464 from its left side, then 52
    // to its middle, which gives 900. Half its height of 208 is 104.
    Vec2 bell{1312 - (2424 - 1960) + 52, 540 - 6 - 104};
    EXPECT_EQ(hud.need("Bell").size, (Vec2{104, 208}));
    EXPECT_EQ(hud.need("Bell").localPosition(), bell);
    // A bell created in play must land where the one from the scene file does.
    EXPECT_EQ(create("bell", hud, "Second").localPosition(), bell);
}

TEST_F(SceneTest, ASceneLoadsWhileTheOldOneLives) {
    open("<scene><object id='Old'><Eater/></object></scene>");
    std::string text = "<scene>";
    // Enough objects that loading can't fit into a few frames. They all point to the last one, so
    // no link can be made before the end.
    for (int i = 0; i < 2000; i++)
        text +=
            "<object id='Customer" + std::to_string(i) + "'><Eater patience='2' neighbour='/Customer1999'/></object>";
    write("scenes/Feast.xml", text + "</scene>");
    Scenes& scenes = state<Scenes>();
    std::string woken;
    int prepared = 0, frames = 0;
    scenes.loaded.listen([&](const std::string& name) { woken = name; });
    // Counts objects that are still inactive, so one prepared after waking would be missing from
    // the sum.
    scenes.prepare.listen([&](Object& object) { prepared += !object.activeInTree(); });
    // Holds the finished scene back for as long as it returns true.
    scenes.preparing = [] { return true; };

    EXPECT_TRUE(scenes.load("Feast"));
    // A second load is refused while the first is under way.
    EXPECT_FALSE(scenes.load("Cafe"));
    float before = 0;
    // Expects the 2000 customers and the scene itself. The limit of 100 frames turns a load that
    // hangs into a failure.
    for (; prepared < 2001 && frames < 100; frames++) {
        EXPECT_TRUE(world().scene().find("Old"));
        EXPECT_GE(scenes.progress(), before);
        before = scenes.progress();
        game.step(.02);
    }
    EXPECT_GT(frames, 5);
    // Everything is prepared, but the scene must not wake before preparing lets it.
    EXPECT_EQ(woken, "");
    EXPECT_EQ(prepared, 2001);
    scenes.preparing = nullptr;
    game.step(.02);
    EXPECT_EQ(woken, "Feast");
    EXPECT_EQ(scenes.progress(), 1);
    EXPECT_FALSE(world().scene().find("Old"));
    EXPECT_TRUE(world().scene().need("Customer0").need<Eater>().wokeAmongOthers);

    // The load is accepted, as the missing file shows only in a later frame. The failure then
    // leaves Feast in place.
    EXPECT_TRUE(scenes.load("Nowhere"));
    steps(.1);
    EXPECT_FALSE(scenes.loading());
    EXPECT_EQ(scenes.name(), "Feast");
    expectedErrors = 1;
}

TEST_F(SceneTest, ObjectsAreCreatedInPlay) {
    // An id on the template's root names the created object. A second one under the same parent
    // gets "-2", so paths stay unique.
    write("templates/coin.xml", "<object id='Coin' active='false'><Eater patience='1'/></object>");
    write("templates/customer.xml",
          "<object><Eater neighbour='Friend'/><object id='Friend'><Eater patience='1'/></object></object>");
    Object& scene = world().scene();
    EXPECT_EQ(create("coin", scene).path(), "Coin");
    EXPECT_EQ(create("coin", scene).path(), "Coin-2");
    EXPECT_FALSE(scene.need("Coin").active());
    EXPECT_TRUE(create("customer", scene, "Ann").need<Eater>().wokeAmongOthers);

    write("templates/torn.xml", "<object><object id='Fri");
    Object& table = scene.add("Table");
    std::optional<Ref<Object>> customer, lost, torn;
    // Three creations run side by side: one that succeeds, one whose parent is destroyed and one
    // from a broken file.
    take(state<Scenes>().createOverFrames("customer", scene), customer);
    take(state<Scenes>().createOverFrames("customer", table), lost);
    take(state<Scenes>().createOverFrames("torn", scene), torn);
    destroy(table);
    // The object is in the scene already but stays inactive until it is complete, so nobody meets
    // a half-built customer. Without an id it is named after its file.
    EXPECT_FALSE(scene.need("customer").active());
    steps(.1);
    EXPECT_TRUE(customer.value()->need<Eater>().wokeAmongOthers);
    // Both failures are answered with an empty Ref, so whoever waits is not left hanging.
    EXPECT_FALSE(lost.value());
    EXPECT_FALSE(torn.value());
    expectedErrors = 1;
}

TEST_F(SceneTest, CheckFindsErrorsInAllFiles) {
    write("scenes/Sound.xml", "<scene><object id='A'/></scene>");
    write("scenes/Faulty.xml", "<scene><object/></scene>");
    // The scene Sound does have an object A, but a template is checked on its own, where "/A"
    // leads nowhere.
    write("templates/room/leaky.xml", "<object><Eater plate='/A'/>\n<Image picture='icon_con'/></object>");
    write("scenes/additions/late.xml", "<additions><add to='Sund/A'/></additions>");
    // One string for each faulty file, with its errors joined by line breaks. Sound.xml is correct
    // and adds nothing.
    EXPECT_EQ(state<Scenes>().check(),
              (std::vector<std::string>{"scenes/Faulty.xml:1: an object needs an id",
                                        "templates/room/leaky.xml:1: Eater.plate: there is no object 'A'\n"
                                        "templates/room/leaky.xml:2: Image.picture: there is no picture 'icon_con'",
                                        "scenes/additions/late.xml:1: there is no scene 'Sund'"}));
}

TEST_F(SceneTest, ClosedPopupsCostOneObjectEachAndNoPictures) {
    write("templates/gift.xml", "<object><Eater/><object id='Box'><object id='Bow'/></object></object>");
    std::string popups;
    for (int i = 0; i < 100; i++) popups += "<popup id='Gift" + std::to_string(i) + "' template='gift'/>";
    write("scenes/Map.xml", "<scene>" + popups + "</scene>");
    int prepared = 0;
    // Counts what must not be built: the root of a gift, known by its Eater, or its box.
    state<Scenes>().prepare.listen([&](Object& object) { prepared += object.get<Eater>() || object.id() == "Box"; });
    state<Scenes>().load("Map");
    steps(1);
    // Built in full, the gifts would make 300 objects; closed, they are 100 without children.
    EXPECT_EQ(world().scene().childCount(), 100);
    for (const Object* popup : world().scene().children()) EXPECT_EQ(popup->childCount(), 0);
    EXPECT_TRUE(findAll<Eater>(true).empty());
    EXPECT_EQ(prepared, 0);
}

TEST_F(SceneTest, APopupIsFoundByTypeOnlyWhileItIsInTheWorld) {
    const ComponentType& eater = Eater::componentType();
    write("templates/layer.xml", "<object><popup id='Kept'><Eater/></popup></object>");
    write("scenes/Map.xml", "<scene><popup id='Gift'><Eater/></popup></scene>");
    write("scenes/Bare.xml", "<scene/>");
    // Looks a popup up by a component it would have, although that component is not built yet.
    auto found = [&] {
        const LazyObject* lazy = LazyObject::find(eater);
        return lazy ? lazy->object().id() : "none";
    };
    bool preparing = true;
    state<Scenes>().prepare.listen([](Object&) {});
    state<Scenes>().preparing = [&] { return preparing; };
    state<Scenes>().load("Map");
    steps(1);
    // Its objects exist by now, but preparing still holds the scene back.
    EXPECT_EQ(found(), "none") << "its scene is still loading";
    // Objects under kept() stay when the scene changes, which is why this popup is found again at
    // the end.
    create("layer", world().kept());
    EXPECT_EQ(found(), "Kept");
    preparing = false;
    steps(1);
    // Once the scene is in the world, its popup goes before the kept one.
    EXPECT_EQ(found(), "Gift");
    state<Scenes>().open("Bare");
    EXPECT_EQ(found(), "Kept");
}

TEST_F(SceneTest, AnActionBuildsItsPopupWithAllOverridesAndAdditions) {
    write("templates/gift.xml", "<object><Eater patience='1'/><object id='Box'/></object>");
    write("templates/layer.xml", "<object><object id='Shown'/><popup id='Gift' template='gift'/></object>");
    write("scenes/additions/bow.xml", "<additions><add to='Cafe/Layer/Gift/Box'><object id='Bow'/></add></additions>");
    Object& scene = open(R"xml(<scene>
        <object id='Host'><Eater leaving='/Layer/Gift.eat(2); /Layer/Later.eat(1)'/></object>
        <object id='Layer' template='layer'>
            <override id='Gift'><Eater patience='5' neighbour='/Host'/></override>
            <override id='Gift/Box' tag='wrapped'/>
            <popup id='Later'><Eater/></popup>
            <popup id='Last'><Eater leaving='/Layer/Gift.eat(10)'/></popup>
        </object></scene>)xml");
    Object& gift = scene.need("Layer/Gift");
    // Still closed, so the object is there without its components.
    EXPECT_FALSE(gift.get<Eater>());

    // The first call builds the gift and the second meets the same one: 2 + 2 = 4. A gift built
    // anew would have eaten 2.
    for (int i = 0; i < 2; i++) scene.need("Host").need<Eater>().leaving();
    EXPECT_EQ(gift.need<Eater>().eaten, 4);
    // The popup is declared inside a template, yet the scene's overrides and the addition for Box
    // reach it when it is built.
    EXPECT_EQ(gift.need<Eater>().patience, 5);
    EXPECT_EQ(gift.need("Box").tag, "wrapped");
    EXPECT_TRUE(gift.need("Box/Bow").activeInTree());

    gift.setParent(scene.need("Layer/Shown"));  // as an open popup does
    Object& last = scene.need("Layer/Last");
    // Last is built after the gift has moved to another parent. Its action still names the old
    // place and must find the gift: 4 + 10 = 14.
    last.need<LazyObject>().build();
    last.need<Eater>().leaving();
    EXPECT_EQ(gift.need<Eater>().eaten, 14);
}

TEST_F(SceneTest, CheckFindsErrorsInAndAroundPopups) {
    write("templates/gift.xml", "<object><Eater/><object id='Box'/></object>");
    // Popups are built late, so check has to look into them or their errors would show only in
    // play. The last case is a rule of its own: a field can't point into a popup, while an action
    // may call one, as it builds the popup first.
    const std::pair<std::string, std::string> cases[] = {
        {"<popup id='B' template='gfit'/>", "templates/gfit.xml: there is no such file"},
        {"<popup id='B' template='gift'><Eater patiense='1'/></popup>", "did you mean 'patience'"},
        {"<popup id='B' template='gift'><Eater plate='/Nowhere'/></popup>", "there is no object 'Nowhere'"},
        {"<override id='Gift/Bocks'/>", "there is no object 'Bocks' to override"},
        {"<object id='B'><Eater leaving='/Gifd.eat(1)'/></object>", "did you mean 'Gift'"},
        {"<object id='B'><Eater leaving='/Gift.eet(1)'/></object>", "did you mean 'eat'"},
        {"<object id='B'><Eater leaving='/Gift.eat'/></object>", "takes 1 argument"},
        {"<popup id='B'><Eater plate='/Gift/Box'/></popup>", "leads into a <popup>"},
    };
    for (size_t i = 0; i < std::size(cases); i++)
        write("scenes/Case" + std::to_string(i) + ".xml",
              "<scene><popup id='Gift' template='gift'/>" + cases[i].first + "</scene>");
    // One check covers all the cases, so an error in one file must not stop the search in the
    // others.
    const std::vector<std::string> errors = state<Scenes>().check();
    for (size_t i = 0; i < std::size(cases); i++)
        EXPECT_TRUE(std::ranges::any_of(errors,
                                        [&](const std::string& error) {
                                            // There are eight cases, so their numbers have one
                                            // digit and no file name is the beginning of another.
                                            return error.starts_with("scenes/Case" + std::to_string(i)) &&
                                                   error.find(cases[i].second) != error.npos;
                                        }))
            << cases[i].first << " gave " << testing::PrintToString(errors);
}

TEST_F(SceneTest, FilesThatWouldExhaustTheMemoryOrTheStackAreErrors) {
    std::string opened, closed;
    // The comma joins two assignments, so the loop adds one opening and one closing tag each time.
    for (int i = 0; i < 300; i++) opened += "<object id='A'>", closed += "</object>";
    write("templates/deep.xml", opened + closed);
    // Spaces alone take it past the limit, so the size of the file is tested and not the number of
    // objects.
    write("templates/large.xml", "<object>" + std::string(1'000'000, ' ') + "</object>");
    for (int i = 0; i < 300; i++) {
        const std::string next = std::to_string(i + 1);
        // Each file is tiny and none contains itself, but the templates build on one another 300
        // deep. The limit must strike before chain300, which does not exist, is reached.
        write("templates/chain" + std::to_string(i) + ".xml", "<object template='chain" + next + "'/>");
        // Each file holds two of the next, so the objects double at every level. This needs a
        // limit on the total and not just on each file.
        write("templates/double" + std::to_string(i) + ".xml", "<object><object id='A' template='double" + next +
                                                                   "'/><object id='B' template='double" + next +
                                                                   "'/></object>");
    }
    const std::pair<std::string, std::string> cases[] = {
        {"deep", "nested too deeply"},
        {"large", "larger than 200 KB"},
        {"chain0", "nested too deeply"},
        {"double0", "too large together"},
    };
    for (const auto& [name, error] : cases) {
        const std::string found = errorOf([&] { create(name, world().scene()); });
        // The message may be very long, so the failure shows its first 300 characters.
        EXPECT_NE(found.find(error), found.npos) << name << ": " << found.substr(0, 300);
    }
}

// A pack comes from a server, which may be hostile.
TEST_F(SceneTest, APackBringsNoScenesAndReachesNothingOutsideItsTemplates) {
    // Lies beside the asset directory and not in it, so the destructor does not remove it and the
    // last line of this test has to.
    const std::string pack = "../pack-of-" + game.options.assets.filename().string();
    // Allows packs the templates under templates/room/ and two components.
    write("data/pack_rules.xml", "<rules folders='templates/room/' components='Eater Animator'/>");
    write("templates/room/lamp.xml", "<object><Text/></object>");
    write("templates/popup.xml", "<object><Eater/></object>");
    // Cut off in the middle. If additions were read from a pack, opening Cafe below would fail.
    write(pack + "/scenes/additions/broken.xml", "<additions><add to='Cafe'><object id='");
    open("<scene><object id='Till'><Eater/></object></scene>");
    state<AssetSearch>().mount("pack", {game.options.assets / pack, {}});
    state<Scenes>().open("Cafe");
    Object& scene = world().scene();

    // The pack may not use Text itself but gets one through the lamp, an allowed template of the
    // game. "...eat(1)" is the path ".." followed by ".eat(1)"; it leads from Plate to the root,
    // still inside the pack's object.
    write(pack + "/templates/good.xml",
          "<object template='room/lamp'><Eater plate='Plate' leaving='Plate.eat(2)'/>"
          "<object id='Plate'><Eater leaving='...eat(1)'/></object></object>");
    EXPECT_EQ(errorOf([] { create("good", world().scene()).need<Eater>().leaving(); }), "");
    EXPECT_EQ(scene.need("good/Plate").need<Eater>().eaten, 2);

    // In turn: a component and a template that the rules don't list, a popup, a path from the
    // scene's top, and one that climbs past the root of the template.
    const std::pair<std::string, std::string> cases[] = {
        {"<object><Text/></object>", "a pack can't use <Text>"},
        {"<object template='popup'/>", "a pack can't use templates/popup.xml"},
        {"<object><popup id='A'/></object>", "holds no <popup>"},
        {"<object><Eater plate='/Till'/></object>", "'/Till' leads out of the pack"},
        {"<object><object id='A'><Eater leaving='../../Till.eat(1)'/></object></object>", "leads out of the pack"},
    };
    for (size_t i = 0; i < std::size(cases); i++) {
        const std::string name = "case" + std::to_string(i);
        write(pack + "/templates/" + name + ".xml", cases[i].first);
        const std::string found = errorOf([&] { create(name, world().scene()); });
        EXPECT_NE(found.find(cases[i].second), found.npos) << cases[i].first << ": " << found;
    }

    write(pack + "/templates/moving.xml", "<object><Animator animation='greedy' state='Go'/></object>");
    // The call sits in an animation file and not in the template, and has to be checked as well.
    // The error comes when the object is created, before the clip could play.
    write(pack + "/animations/greedy.xml",
          "<animation><clip name='Go' length='1'><event at='0' call='/Till.eat(1)'/></clip></animation>");
    const std::string found = errorOf([] { create("moving", world().scene()); });
    EXPECT_NE(found.find("leads out of the pack"), found.npos) << found;
    EXPECT_EQ(scene.need("Till").need<Eater>().eaten, 0);
    std::filesystem::remove_all(game.options.assets / pack);
}

TEST_F(SceneTest, RecordsComeFromJsonOrXml) {
    // The same record can be written in either format, and resource finds the file by its name
    // without the ending.
    write("data/menu/tea.json", R"({"dish": "tea", "count": 3})");
    write("data/menu/cake.xml", R"(<order dish="cake"><taste>Sweet</taste></order>)");
    write("data/menu/bad.json", R"({"dich": "tea"})");
    EXPECT_EQ(resource<Order>("menu/tea").count, 3);
    EXPECT_EQ(resource<Order>("menu/cake").tastes, std::vector{Taste::Sweet});
    EXPECT_EQ(errorOf([] { resource<Order>("menu/bad"); }),
              "data/menu/bad.json: <Order> has no field 'dich' (did you mean 'dish'?)");
    // With neither file there, the message names the XML one.
    EXPECT_EQ(errorOf([] { resource<Order>("menu/none"); }), "data/menu/none.xml: there is no such file");
}

TEST_F(SceneTest, AttributesOverrideTextStylesAndAStyleReplacesTheTemplates) {
    // Builds on a style that a file read later defines, so the order of the files must not matter.
    write("styles/a.xml", "<styles><style name='race' basedOn='title' fontSize='90'/></styles>");
    write("styles/b.xml", R"(<styles>
        <style name="title" face="display" fontSize="78" outline="#6E1628" wrap="false"/>
        <style name="body" fontSize="46"/>
    </styles>)");
    // The style comes from the template and so does align, but as an attribute of its own, which
    // matters for Restyled below.
    write("templates/sign.xml",
          "<object><object id='Label'><Text text='Hi' style='title' align='0'/></object></object>");
    Object& scene = open(R"(<scene>
        <object id="Own"><Text style="race" wrap="true"/></object>
        <object id="Smaller" template="sign"><override id="Label"><Text fontSize="40"/></override></object>
        <object id="Restyled" template="sign"><override id="Label"><Text style="body"/></override></object>
    </scene>)");
    auto look = [&](const char* path) {
        const Text& text = scene.need(path).need<Text>();
        // The alpha of the outline stands for having one at all.
        return std::tuple(text.face, text.fontSize, text.outline.a > 0, text.wrap, text.align);
    };
    // Face and outline come from title, 90 from race in place of 78, and wrap from the object's
    // own attribute in place of the style's false.
    EXPECT_EQ(look("Own"), std::tuple("display", 90, true, true, .5f));
    EXPECT_EQ(look("Smaller/Label"), std::tuple("display", 40, true, false, 0));
    // The new style replaces title entirely, so face, outline and wrap fall back to their defaults
    // instead of keeping title's values. align stays 0, as it never belonged to the style.
    EXPECT_EQ(look("Restyled/Label"), std::tuple("text", 46, false, true, 0));
}

TEST_F(SceneTest, ErrorsInTextStylesNameFileAndLine) {
    write("styles/a.xml", "<styles><style name='title'/></styles>");
    // The scene's own mistake stays in all the cases, but errors in the style files are reported
    // in its place.
    write("scenes/Cafe.xml", "<scene><object id='A'>\n<Text style='titl'/></object></scene>");
    for (const auto& [style, error] : std::initializer_list<std::pair<std::string, std::string>>{
             {"", "scenes/Cafe.xml:2: there is no text style 'titl' (did you mean 'title'?)"},
             {"<style name='title'/>", "styles/b.xml:2: the style 'title' is already defined in styles/a.xml:1"},
             {"<style name='x' basedOn='tile'/>",
              "styles/b.xml:2: there is no text style 'tile' (did you mean 'title'?)"},
             {"<style name='x' basedOn='x'/>", "styles/b.xml:2: this style is based on itself"},
             {"<style name='x' color='#FFFFFF'/>",
              "styles/b.xml:2: <Style> has no field 'color' (did you mean 'colour'?)"},
             {"<style/>", "styles/b.xml:2: <style name=\"...\"> belongs here"}}) {
        write("styles/b.xml", "<styles>\n" + style + "</styles>");
        // A new SceneFiles for each case, so that the styles are read from the file just written.
        EXPECT_EQ(errorOf([&] { SceneFiles().get("scenes/Cafe.xml", "scene"); }), error);
    }
}
