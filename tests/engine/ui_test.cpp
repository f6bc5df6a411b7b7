/*
 * Builds small interfaces on a canvas, acts on them with taps, drags, keys and steps of the game,
 * and reads back places, sizes, texts and callbacks. UiTest adds helpers for rows of items;
 * ScrollTest puts a scroll view with a tall content on its canvas, and LongListTest adds a
 * LongList to that same view. Taps and presses are given in canvas units from the middle, while
 * calls that go straight to Input take world units, a hundredth of these. Much only takes effect
 * in the next step, so game.step(), steps() or layoutNow() stands between a change and its check.
 */
#include <array>

#include "engine/input/text_input.h"
#include "engine/sprites/particles.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/long_list.h"
#include "engine/ui/replaced_buttons.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "engine/view/camera.h"
#include "engine/view/layout.h"
#include "support/interface_test.h"

using namespace engine;

namespace {

struct UiTest : InterfaceTest {
    // The member pointer chooses whether the x or the y of each child is listed. Rounding lets the
    // tests compare whole numbers.
    static std::vector<float> places(const Object& parent, float Vec2::* axis) {
        std::vector<float> all;
        for (Object* child : parent.children()) all.push_back(std::round(child->localPosition().*axis));
        return all;
    }
    Object& addRow(Layout::Kind kind, Vec2 size, int count) {
        Object& row = add(canvas, "Row", {}, size);
        row.add<Layout>().kind = kind;
        for (int i = 0; i < count; i++) add(row, "Item", {}, {100, 50});
        return row;
    }
};

using Places = std::vector<float>;

TEST_F(UiTest, ATextObeysTagsOnlyWhenMarkupIsOn) {
    auto& text = add(canvas, "Name", {}, {2000, 600}).add<Text>();
    text.text = "Anna";
    // The height of a single line, measured first, so that literal tags can be told from a size
    // that is obeyed.
    const float lineHeight = text.block().size.y;
    text.text = "Anna<size=400>X";
    EXPECT_EQ(text.block().size.y, lineHeight);
    text.markup = true;
    EXPECT_GT(text.block().size.y, 300);
}

TEST_F(UiTest, CanvasIsAsLargeAsTheView) {
    EXPECT_TRUE(resizeView({2424, 1800}));
    EXPECT_EQ(canvas.size, (Vec2{2424, 1800}));
    EXPECT_EQ(canvas.world().right.length(), .01f);

    auto& scaler = canvas.need<Canvas>();
    scaler.reference = {1212, 1080};  // half as wide: in this high window it is the height that fits exactly
    // The scale follows the height here: 1800 units of the view become 1080 on the canvas.
    game.step(0);
    EXPECT_NEAR(canvas.size.y, 1080, .01f);
    // Now the width decides, and 2424 becomes 1212. One canvas unit is then .02 in the world, and
    // 1212 * .02 is again 24.24.
    scaler.match = 0;
    game.step(0);
    EXPECT_NEAR(canvas.size.x, 1212, .01f);
    EXPECT_NEAR(canvas.world().right.length() * canvas.size.x, 24.24f, .001f) << "it always fills the view";
}

TEST_F(UiTest, RowsAndColumnsLineUp) {
    Object& row = addRow(Layout::Kind::Row, {500, 100}, 3);
    auto& layout = row.need<Layout>();
    layout.gap = {20, 10};
    game.step(0);
    // Three items of 100 and two gaps of 20 take 340 and are centred, so their middles are 120
    // apart around 0.
    EXPECT_EQ(places(row, &Vec2::x), (Places{-120, 0, 120}));
    layout.align = 0;
    layout.padding.min.x = 30;
    game.step(0);
    // From the left edge at -250, 30 of padding and half an item lead to -170.
    EXPECT_EQ(places(row, &Vec2::x), (Places{-170, -50, 70}));
    layout.backwards = true;
    game.step(0);
    // The places stay the same and are handed out from the other end.
    EXPECT_EQ(places(row, &Vec2::x), (Places{70, -50, -170}));

    layout.kind = Layout::Kind::Column;
    layout.backwards = false;
    // A hidden item takes no room. Two items of 50 with a gap of 10 are 110 high, which puts their
    // middles at 30 and -30.
    row.child(1).setActive(false);
    game.step(0);
    EXPECT_EQ(row.child(0).localPosition().y, 30) << "the first one stands at the top";
    EXPECT_EQ(row.child(2).localPosition().y, -30);
}

TEST_F(UiTest, GridFillsItsRows) {
    Object& grid = addRow(Layout::Kind::Grid, {250, 400}, 5);
    auto& layout = grid.need<Layout>();
    layout.align = 0;
    layout.verticalAlign = 1;
    layout.gap = {10, 10};
    game.step(0);
    // Two cells of 100 with a gap of 10 fit into 250, and a third would need 320. The first middle
    // is at -125 + 50 = -75; from the top it is 200 - 50 = 150, and each row is 110 lower.
    EXPECT_EQ(places(grid, &Vec2::x), (Places{-75, 35, -75, 35, -75}));
    EXPECT_EQ(places(grid, &Vec2::y), (Places{150, 150, 40, 40, -70}));
    // The grid sets the size of its items, which were 50 high before.
    EXPECT_EQ(grid.child(0).size, (Vec2{100, 100}));
    layout.align = 1;
    layout.backwards = true;
    game.step(0);
    // A row fills from the right edge, 125 - 50 = 75, and the odd item at the end stays on that
    // side.
    EXPECT_EQ(places(grid, &Vec2::x), (Places{75, -35, 75, -35, 75}));
}

TEST_F(UiTest, ItemsGrowIntoTheRemainingSpace) {
    Object& row = addRow(Layout::Kind::Row, {500, 100}, 3);
    row.child(1).add<LayoutItem>().grow = 1;
    row.child(2).add<LayoutItem>().ignored = true;
    row.need<Layout>().stretch = true;
    for (int i = 0; i < 3; i++) game.step(0);
    // The second item gets what the first leaves, 500 - 100 = 400. The ignored one takes no share
    // and isn't stretched to the row's height either.
    EXPECT_EQ(row.child(0).size, (Vec2{100, 100}));
    EXPECT_EQ(row.child(1).size, (Vec2{400, 100}));
    EXPECT_EQ(row.child(2).size, (Vec2{100, 50}));
}

TEST_F(UiTest, SizesFitFromTheInside) {
    Object& list = addRow(Layout::Kind::Column, {0, 0}, 0);
    list.add<FitSize>().padding = {40, 0};
    for (int i = 0; i < 2; i++) {
        Object& row = list.add("Row");
        row.add<Layout>();
        row.add<FitSize>();
        for (int j = 0; j <= i; j++) add(row, "Item", {}, {100, 50});
    }
    layoutNow(list);
    // The inner rows are 100 and 200 wide and have to be measured before the list: the wider one
    // and 40 of padding give 240, and two rows of 50 give 100.
    EXPECT_EQ(list.size, (Vec2{240, 100}));
}

TEST_F(UiTest, AnimationsCarryItemsOutOfTheirRow) {
    Object& row = addRow(Layout::Kind::Row, {500, 100}, 2);
    game.step(0);
    // Moved as an animation would do it. A step must not put the item back, as that would undo the
    // animation in each frame; layoutNow() does.
    row.child(0).position.y = 300;
    game.step(0);
    EXPECT_EQ(row.child(0).position.y, 300);
    layoutNow(row);
    EXPECT_EQ(row.child(0).position.y, 0);
}

TEST_F(UiTest, OneToggleOfAGroupIsOn) {
    std::vector<Toggle*> tabs;
    std::vector<bool> switches;
    for (int i = 0; i < 3; i++) {
        tabs.push_back(&add(canvas, "Tab", {float(i) * 300, 0}, {200, 100}).add<Toggle>());
        tabs.back()->group = &canvas;
        tabs.back()->mark = &tabs.back()->object().add("Mark");
    }
    // Switched on before anybody listens, so switches holds just what the taps cause.
    tabs[0]->set(true);
    tabs[0]->switched.listen([&](bool on) { switches.push_back(on); });
    tap({300, 0});
    EXPECT_FALSE(tabs[0]->on);
    EXPECT_TRUE(tabs[1]->on && tabs[1]->mark->active());
    // A tap on the tab that is on changes nothing, and the first tab hears of no second change.
    tap({300, 0});
    EXPECT_TRUE(tabs[1]->on) << "one is always on";
    EXPECT_EQ(switches, std::vector<bool>{false});
}

TEST_F(UiTest, SliderFollowsTheFinger) {
    auto& slider = add(canvas, "Volume", {}, {400, 40}).add<Slider>();
    slider.high = 10;
    slider.whole = true;
    slider.handle = &slider.object().add("Handle");
    press({0, 0});
    EXPECT_EQ(slider.value, 5);
    move({112, 300});
    // (112 + 200) / 400 * 10 is 7.8, rounded to 8. The finger is far above the slider by now and
    // still leads it.
    EXPECT_EQ(slider.value, 8);
    // The handle stands at the rounded value, 8 / 10 * 400 - 200 = 120, not under the finger.
    EXPECT_EQ(slider.handle->localPosition().x, 120);
    move({900, 0});
    release();
    EXPECT_EQ(slider.value, 10);
}

struct ScrollTest : UiTest {
    int clicks = 0;
    ScrollView& view = add(canvas, "List", {}, {400, 500}).add<ScrollView>();
    Object& content = add(view.object(), "Content", {}, {400, 1500});

    ScrollTest() {
        view.setContent(content);
        view.scrollTo({});
        // The content is 1000 units longer than the view, so a scroll position of 1 means 1000
        // units. At position 0 the button, 100 below the upper end of the content, is at y 150 on
        // the canvas.
        addButton(content, "Buy", {0, 650}, clicks);
    }
};

TEST_F(ScrollTest, DragTakesTheFingerFromTheButton) {
    tap({0, 150});
    EXPECT_EQ(clicks, 1);
    press({0, 150});
    for (int y = 150; y <= 200; y += 10) move({0, float(y)});
    // Holds still before letting go, so that no speed is left and the list stays at 50 / 1000 =
    // .05.
    for (int i = 0; i < 20; i++) move({0, 200});
    release();
    EXPECT_EQ(clicks, 1);
    EXPECT_NEAR(view.scrollPosition().y, .05, .011);
}

TEST_F(ScrollTest, FollowsTheWheelUnderThePointer) {
    auto turn = [&](Vec2 at, std::initializer_list<float> notches) {
        // The wheel takes world units, hence the division by 100.
        for (float notch : notches) state<Input>().wheel(at / 100, {0, notch});
        steps(.5);
        return std::round(view.scrollPosition().y * 1000);
    };
    // Two notches move the list by 280 units, so one is worth 140.
    EXPECT_EQ(turn({0, 150}, {-1, -1}), 280) << "over a button, and quick notches add up";
    EXPECT_EQ(turn({600, 0}, {-1}), 280) << "beside the list";
    EXPECT_EQ(turn({}, {-50}), 1000);
    view.page = 500;
    // Two halves make one notch, which goes back by a page of 500 from the lower end.
    EXPECT_EQ(turn({}, {.5f, .5f}), 500) << "a whole notch turns one page";
    state<Input>().locks.take(view);
    EXPECT_EQ(turn({}, {1}), 500);
    // Has to be given back, or the check under the veil would pass because of this lock.
    state<Input>().locks.drop(view);
    addVeil(addCanvas("Popup", 9));
    EXPECT_EQ(turn({}, {1}), 500) << "under a veil";
}

TEST_F(ScrollTest, GlidesOnAndStaysWithinItsEnds) {
    press({0, -200});
    for (int y = -200; y <= 0; y += 40) move({0, float(y)});
    release();
    float letGo = view.scrollPosition().y;
    steps(.2);
    EXPECT_GT(view.scrollPosition().y, letGo + .02f);
    view.scrollTo({0, 1});
    press({0, -200});
    for (int y = -200; y <= 200; y += 40) move({0, float(y)});
    // Past its end the list still gives way to the finger; it comes back after the release.
    EXPECT_GT(view.scrollPosition().y, 1);
    release();
    steps(2);
    EXPECT_NEAR(view.scrollPosition().y, 1, .001);
    EXPECT_FALSE(view.moving());
}

TEST_F(ScrollTest, RevealsWhatIsHidden) {
    Object& last = add(content, "Last", {0, -700}, {100, 100});
    view.reveal(last, .3f);
    steps(.5);
    EXPECT_NEAR(view.scrollPosition().y, 1, .001);

    Object& buy = content.need("Buy");
    EXPECT_EQ(aimAt(buy).problem, "off the screen");
    // Moves the button up by 300 to y 450. That is still on the screen but above the view, which
    // ends at 250, so the problem is another one.
    view.scrollTo({0, .3f});
    EXPECT_EQ(aimAt(buy).problem, "not touchable there") << "it has left the list";
}

TEST_F(ScrollTest, FlickTurnsOnePage) {
    view.page = 500;
    press({0, 0});
    // A quick drag of 60 units, far less than half a page, is enough to turn it.
    for (int y = 0; y <= 60; y += 15) move({0, float(y)});
    release();
    steps(.5);
    EXPECT_EQ(view.currentPage(), 1);
    EXPECT_NEAR(view.scrollPosition().y, .5, .001);
    view.showPage(9);
    steps(.5);
    // With 1500 units of content and pages of 500 the last page is 2, and larger numbers end
    // there.
    EXPECT_EQ(view.currentPage(), 2);
}

struct LongListTest : ScrollTest {
    LongList& list = view.object().add<LongList>();
    Object &small = addPattern("Small", 100), &large = addPattern("Large", 200);
    std::vector<int> filled;

    Object& addPattern(const char* id, float height) {
        Object& row = add(content, id, {}, {400, height});
        // Patterns are hidden, so they don't appear among the rows themselves.
        row.setActive(false);
        return row;
    }
    void fill(int count) {
        list.show(count, [this](Object& row, int index) {
            row.name = std::to_string(index);
            filled.push_back(index);
        });
    }
    std::string inSight() const {
        std::string all;
        // rowOf() gives null for an index without a row at the moment, so the result names the
        // rows in sight.
        for (int i = 0; i < list.count(); i++)
            if (Object* row = list.rowOf(i)) all += row->name + " ";
        return all;
    }
};

TEST_F(LongListTest, ShowsManyRowsThroughFew) {
    list.pattern = &small;
    fill(1000);
    EXPECT_EQ(inSight(), "0 1 2 3 4 ");
    EXPECT_EQ(content.size.y, 100000);
    int objects = content.childCount();
    list.scrollTo(500);
    EXPECT_EQ(inSight(), "500 501 502 503 504 ");
    // The view ends at 250 and half a row is 50, so the middle is at 200, which is 2 in the world.
    EXPECT_NEAR(list.rowOf(500)->worldPosition().y, 2, .01) << "at the upper end";
    EXPECT_EQ(content.childCount(), objects) << "the rows are used again";
    filled.clear();
    // The list was scrolled to row 500. With three rows left it has to come back by itself, or it
    // would show nothing.
    fill(3);
    steps(1);
    EXPECT_EQ(inSight(), "0 1 2 ");
    fill(0);
    EXPECT_EQ(inSight(), "");
}

TEST_F(LongListTest, RowsThatAreShownAgainKeepTheirObjects) {
    list.pattern = &small;
    for (const int count : {5, 3}) fill(count);  // two are left over
    const std::array rows{list.rowOf(0), list.rowOf(1), list.rowOf(2)};
    fill(4);
    // Compares pointers: the fourth row has to come from the two left over, without moving the
    // first three to other objects.
    EXPECT_EQ(rows, (std::array{list.rowOf(0), list.rowOf(1), list.rowOf(2)}));
}

TEST_F(LongListTest, WhoHasJustComeUnderTheFingerIsNotTapped) {
    small.add<Button>();
    list.pattern = &small;
    std::string tapped;
    const auto show = [&](const std::vector<std::string>& ids) {
        // The ids tell the list which row is whose, so it notices when somebody moves. They are
        // copied into the callback because the list calls it again later, when other rows come
        // into sight.
        list.show(ids, [&, ids](Object& row, int index) {
            row.need<Button>().click.set([&tapped, id = ids[size_t(index)]] { tapped += id; });
        });
    };
    // The middle of the second row: the list begins at 250, and each row is 100 high.
    const Vec2 second{0, 100};
    struct Case {
        std::vector<std::string> before, after;
        const char *atOnce, *later;
    };
    // The second row keeps Bob in the first case, so a tap counts at once. In the others it
    // changes from Bob to Cy or from Cy to Bob, and the tap meant for the one before must reach
    // neither.
    for (const auto& [before, after, atOnce, later] :
         {Case{{"Ann", "Bob"}, {"Ann", "Bob", "Cy"}, "Bob", "Bob"}, Case{{"Ann", "Bob", "Cy"}, {"Ann", "Cy"}, "", "Cy"},
          Case{{"Bob", "Cy"}, {"Ann", "Bob", "Cy"}, "", "Bob"}}) {
        // The finger goes down before or after the change and is lifted at once or a second later.
        // Holding it longer doesn't make the tap count.
        for (const auto& [isDown, seconds] : {std::pair{false, 0.}, {false, 1.}, {true, 0.}, {true, 1.}}) {
            show(before);
            steps(1);
            if (isDown) press(second);
            show(after);
            if (!isDown) press(second);
            steps(seconds);
            release();
            // exchange() also empties the string, so each check sees just its own tap.
            EXPECT_EQ(std::exchange(tapped, ""), atOnce)
                << later << (isDown ? " while the finger is down" : "") << ", which stays for " << seconds;
            steps(.7);
            tap(second);
            EXPECT_EQ(std::exchange(tapped, ""), later);
        }
    }
    for (int i = 0; i < 20; i++) {
        // Only the third row is new each time. The protection belongs to the row that changes, not
        // to the whole list.
        show({"Ann", "Bob", std::to_string(i)});
        steps(.1);
    }
    tap(second);
    EXPECT_EQ(tapped, "Bob") << "others can't switch off a row by writing all the time";
}

TEST_F(LongListTest, NobodyKeepsARowFromTheFingerByMovingItAllTheTime) {
    small.add<Button>();
    list.pattern = &small;
    std::string tapped;
    const std::vector<std::string> few{"Ann", "Bob"}, more{"Cy", "Ann", "Bob"};
    const auto show = [&](const std::vector<std::string>& ids) {
        list.show(ids, [&, ids](Object& row, int index) {
            row.need<Button>().click.set([&tapped, id = ids[size_t(index)]] { tapped += id + " "; });
        });
    };
    show(few);
    // Switches between two lists whose second row is Bob or Ann, so each change puts somebody else
    // under the finger.
    auto change = [&, isLong = false]() mutable {
        isLong = !isLong;
        list.showNews([&, isLong] { show(isLong ? more : few); });
        steps(.1);
    };
    const auto isTapped = [&] {
        tap({0, 100});
        return !std::exchange(tapped, "").empty();
    };
    int refused = 0;
    for (int i = 0; i < 200; i++) {
        change();
        if (isTapped()) continue;
        refused++;
        // Between .6 and 2.8 seconds of further changes follow a refused tap, so the promise is
        // tried at many moments.
        for (int later = 0; later < 6 + i % 23; later++) change();
        EXPECT_TRUE(isTapped()) << "the next tap counts";
    }
    // Makes sure that taps were refused at all; otherwise the check above would never have run.
    EXPECT_GT(refused, 10);

    steps(3);
    list.pointedAt.take(list);
    const int count = list.count();
    // An odd number, so the list wanted at the end differs from the one shown. It is held back
    // while pointedAt is taken and comes after the drop.
    for (int i = 0; i < 31; i++) change();
    EXPECT_EQ(list.count(), count) << "a bubble would close";
    list.pointedAt.drop(list);
    steps(.1);
    EXPECT_NE(list.count(), count);
}

TEST_F(LongListTest, ARowThatIsLongerThanItsPatternIsProtectedToItsEnd) {
    list.pattern = &small;
    list.lengthOf = [](int) { return 200.f; };
    int taps = 0;
    addButton(small, "Help", {0, -100}, taps);
    const auto show = [&](const std::string& id) {
        list.show(std::vector{id},
                  [&](Object& row, int) { row.find("Help")->need<Button>().click.set([&] { taps++; }); });
    };
    // This lies 150 below the upper end of the list, inside the row of 200 but beyond the 100 of
    // its pattern.
    const Vec2 help{0, 100};
    show("Ann");
    steps(1);
    show("Bob");
    tap(help);
    EXPECT_EQ(taps, 0);
    steps(.7);
    tap(help);
    EXPECT_EQ(taps, 1);
}

TEST_F(LongListTest, AButtonThatReplacesAnotherIsNotTappedAtOnce) {
    int adds = 0, rejections = 0;
    list.pattern = &small;
    list.show(std::vector<std::string>{"Ann"}, [](Object&, int) {});
    Object& row = *list.rowOf(0);
    row.add<ReplacedButtons>();
    Object &add = addButton(row, "Add", {0, 0}, adds).object(),
           &reject = addButton(row, "Reject", {40, 0}, rejections).object();
    // Both buttons cover this place, so one tap could reach whichever is shown.
    const Vec2 place{40, 200};
    add.setActive(false);  // nobody has seen it
    steps(.1);
    tap(place);
    EXPECT_EQ(rejections, 1) << "it has replaced nothing";
    steps(1);

    // Either way the new button ignores the first two taps and counts after another .7 seconds.
    for (const double answer : {0., .5}) {  // seconds between the two buttons
        reject.setActive(false);
        steps(answer);
        add.setActive(true);
        adds = 0;
        tap(place);
        steps(.1);
        tap(place);
        EXPECT_EQ(adds, 0) << answer;
        steps(.7);
        tap(place);
        EXPECT_EQ(adds, 1) << answer;
        add.setActive(false);
        // Long enough for the place to count as empty. The next button then replaces nothing and
        // takes a tap almost at once, which adds one rejection in each round.
        steps(3);
        reject.setActive(true);
        steps(.1);
        tap(place);
        EXPECT_EQ(rejections, answer > 0 ? 3 : 2) << "the place was empty for long";
        steps(1);
    }
    // The same object now stands for somebody else, so its button is protected although it was
    // visible all the time.
    list.show(std::vector<std::string>{"Bob"}, [](Object&, int) {});
    tap(place);
    EXPECT_EQ(rejections, 3) << "the list still knows that another player has come";
}

/// Another player can bring it while the finger is on its way to the last one.
TEST_F(UiTest, AButtonThatOthersBringIgnoresTapsForLonger) {
    Object& panel = add(canvas, "Panel", {}, {400, 200});
    panel.add<ReplacedButtons>();
    int creations = 0, requests = 0;
    auto& create = addButton(panel, "Create", {}, creations);
    Object& ask = addButton(panel, "Ask", {}, requests).object();
    const auto replace = [&] {
        create.object().setActive(false);
        ask.setActive(true);
    };
    create.click.add(replace);
    // After the player's own tap, .4 seconds are enough. When the button comes from elsewhere, .4
    // and .55 are too short and .7 counts.
    for (const auto& [isOwn, seconds, counts] :
         {std::tuple{true, .4, true}, {false, .4, false}, {false, .55, false}, {false, .7, true}}) {
        ask.setActive(false);
        create.object().setActive(true);
        // Lets the protection of the round before run out.
        steps(3);
        requests = 0;
        isOwn ? tap({}) : replace();
        steps(seconds);
        tap({});
        EXPECT_EQ(requests, counts) << seconds << (isOwn ? " after the own tap" : "");
    }
}

TEST_F(LongListTest, RowsDifferInKindAndLength) {
    list.gap = 10;
    list.before = 20;
    list.patternOf = [this](int index) -> Object& { return index % 2 ? large : small; };
    fill(10);
    // With 20 before and gaps of 10 the fourth row begins at 450, so it is partly visible in a
    // view of 500.
    EXPECT_EQ(inSight(), "0 1 2 3 ");
    EXPECT_EQ(content.size.y, 20 + 5 * 300 + 9 * 10);
    EXPECT_EQ(list.rowOf(1)->size.y, 200);
    // From the upper end at 2.5 go the space before, the first row with its gap, and half of this
    // row.
    EXPECT_NEAR(list.rowOf(1)->worldPosition().y, 2.5 - .2 - 1.1 - 1, .001);
    list.scrollTo(4);
    EXPECT_EQ(inSight(), "4 5 6 7 ");
    EXPECT_EQ(list.rowOf(5)->size.y, 200);
}

TEST_F(UiTest, FieldTakesWhatIsTyped) {
    auto& field = add(canvas, "Name", {}, {400, 100}).add<TextField>();
    field.longest = 4;
    int submitted = 0;
    field.submitted.add([&] { submitted++; });
    auto& input = state<Input>();
    auto type = [&](const char* text) {
        input.type(text);
        game.step(.1);
    };
    auto key = [&](const char* name) {
        input.key(name);
        game.step(.1);
    };
    type("x");
    EXPECT_EQ(field.text, "") << "nobody asked it";
    tap({});
    type("Zoé");
    // Takes away a whole letter, although "é" is two bytes long.
    key("backspace");
    EXPECT_EQ(field.text, "Zo");
    // Line breaks are left out, and of the rest just "ë" and the blank fit into four letters.
    type("ë \n123");
    EXPECT_EQ(field.text, "Zoë ");
    // Submits the text and ends the editing, so the "x" that follows goes nowhere.
    key("return");
    type("x");
    EXPECT_EQ(field.text, "Zoë ");
    EXPECT_EQ(submitted, 1);

    field.kind = TextField::Kind::Digits;
    field.set("");
    tap({});
    type("a1b2");
    EXPECT_EQ(field.text, "12");
    tap({0, 400});
    EXPECT_FALSE(field.editing());
}

TEST_F(UiTest, FieldHasACursorThatMoves) {
    auto& field = add(canvas, "Name", {}, {400, 100}).add<TextField>();
    field.longest = 6;
    game.step(.1);
    state<Input>().press(0, {});  // a quick tap, in a single frame
    state<Input>().release(0);
    game.step(.1);
    ASSERT_TRUE(field.editing());
    // Each row goes on from the text and the cursor of the one before. "Anna" with the cursor
    // after "A" becomes "Ana" by right and delete. The line break isn't taken, so "one" stays
    // selected and "two three" replaces it, cut to six letters. In the Arabic word the end is at
    // the left: right goes back over the last letter, and backspace removes the middle one.
    const struct {
        std::vector<const char*> keys;
        const char *typed, *text;
    } steps[] = {
        {{}, "nna", "nna"},
        {{"home"}, "A", "Anna"},
        {{"right", "delete"}, "", "Ana"},
        {{"left", "backspace"}, "", "na"},
        {{"end"}, "!", "na!"},
        {{"select all", "delete"}, "", ""},
        {{}, "one", "one"},
        {{"select all"}, "\n", "one"},  // nothing that the field takes
        {{}, "two three", "two th"},
        {{"select all", "left"}, "x", "two th"},  // it is full
        {{"delete"}, "x", "xwo th"},
        {{"select all"}, "\u0639\u0644\u064a", "\u0639\u0644\u064a"},
        {{"right", "backspace"}, "", "\u0639\u064a"},  // this script runs to the left
    };
    for (const auto& [keys, typed, text] : steps) {
        for (const char* key : keys) {
            state<Input>().key(key);
            game.step(.1);
        }
        state<Input>().type(typed);
        game.step(.1);
        EXPECT_EQ(field.text, text);
    }
}

TEST_F(UiTest, FieldShowsAndKeepsWhatIsBeingComposed) {
    auto& name = add(canvas, "Name", {}, {400, 100}).add<TextField>();
    auto& address = add(canvas, "Address", {0, 300}, {400, 100}).add<TextField>();
    auto& label = add(name.object(), "Label", {}, {380, 80}).add<Text>();
    name.label = &label;
    auto& input = state<TextInput>();
    tap({});
    EXPECT_TRUE(input.field == &name);
    input.compose("하");
    // Replaces the syllable before it instead of adding to it. The label shows it, while the text
    // of the field waits for type().
    input.compose("한");
    game.step(.1);
    EXPECT_TRUE(label.text.starts_with("한")) << label.text;
    EXPECT_EQ(name.text, "");
    input.type("한");
    input.compose("글");
    game.step(.1);
    EXPECT_EQ(name.text, "한");
    EXPECT_TRUE(label.text.starts_with("한글")) << label.text;

    state<Input>().key("left");  // ends the composition
    input.compose("");
    input.type("글");
    game.step(.1);
    input.compose("말");
    game.step(.1);
    EXPECT_EQ(name.text, "한글");
    // The cursor has gone to the left of "글", so the new syllable appears between the two that are
    // typed.
    EXPECT_EQ(label.text, "한말글") << "at the cursor";
    input.compose("");
    state<Input>().key("end");
    game.step(.1);
    name.set("한");
    // Left unfinished on purpose: the tap on the other field has to keep it, which makes the name
    // "한글".
    input.compose("글");

    steps(1);
    state<Input>().press(0, {0, 3});  // a quick tap, in a single frame
    state<Input>().release(0);
    game.step(.1);
    EXPECT_TRUE(input.field == &address);
    EXPECT_EQ(name.text, "한글");
    // Belongs to the field just left and is dropped. The same letter typed once more is new and
    // has to arrive.
    input.type("글");  // the input method reports the end of the composition too late
    game.step(.1);
    EXPECT_EQ(address.text, "");
    input.type("글");
    game.step(.1);
    EXPECT_EQ(address.text, "글");
    address.object().setActive(false);
    // A field that is hidden lets go of the input, so nothing points to it any longer.
    EXPECT_TRUE(input.field == nullptr);
}

TEST_F(UiTest, FieldShowsThePartOfALongTextThatFits) {
    auto& field = add(canvas, "Name", {}, {400, 100}).add<TextField>();
    auto& label = add(field.object(), "Label", {}, {380, 80}).add<Text>();
    label.wrap = false;
    field.label = &label;
    std::string text = "start";
    for (int i = 0; i < 60; i++) text += " é";
    text += " end";
    field.set(text);
    EXPECT_TRUE(label.text.starts_with("start"));
    EXPECT_LT(label.text.size(), text.size());
    // The label is 380 wide, and the visible part has to be cut to that.
    EXPECT_LE(label.wantedSize(380).x, 380);
    // Editing starts with the cursor at the end, so now the end of the text is shown instead of
    // its start.
    tap({});
    EXPECT_NE(label.text.find(" end"), label.text.npos);
    EXPECT_LE(label.wantedSize(380).x, 380);
    field.set("short");
    EXPECT_TRUE(label.text.starts_with("short"));
}

TEST_F(UiTest, DropdownOffersItsOptions) {
    auto& dropdown = add(canvas, "Sign", {}, {300, 100}).add<Dropdown>();
    Object& list = add(canvas, "List", {0, -200}, {300, 300});
    list.add<Layout>().kind = Layout::Kind::Column;
    Object& row = add(list, "Option", {}, {300, 100});
    row.add<Button>();
    row.setActive(false);
    dropdown.list = &list;
    dropdown.row = &row;
    dropdown.setOptions({"Aries", "Taurus", "Gemini"});
    int changes = 0;
    dropdown.changed.add([&] { changes++; });

    for (int round = 0; round < 2; round++) {
        tap({});
        ASSERT_TRUE(dropdown.isOpen());
        // Three rows of 100 are centred around -200, so the third, "Gemini", is at -300.
        tap({0, -300});
        EXPECT_FALSE(dropdown.isOpen());
        EXPECT_EQ(dropdown.chosen, 2);
    }
    // The second round chooses the same option again, which doesn't count as a change.
    EXPECT_EQ(changes, 1);
    tap({});
    tap({1000, 0});
    EXPECT_FALSE(dropdown.isOpen());
}

TEST_F(UiTest, ParticlesLiveTheirTime) {
    auto& steam = canvas.add("Steam").add<Particles>();
    steam.rate = 60;
    steam.life = {.5f, .5f};
    steps(2);
    // Sixty a second that live for half a second make about 30 at a time.
    EXPECT_NEAR(steam.flying(), 30, 2);
    steam.stop();
    steps(1);
    EXPECT_EQ(steam.flying(), 0);
    // Works although the steady stream has been stopped.
    steam.emit(12);
    EXPECT_EQ(steam.flying(), 12);
}

}  // namespace
