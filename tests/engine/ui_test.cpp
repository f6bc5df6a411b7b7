#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/world2d/camera.h"
#include "engine/world2d/particles.h"
#include "support/interface_test.h"

using namespace engine;

namespace {

struct UiTest : InterfaceTest {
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

TEST_F(UiTest, CanvasIsAsLargeAsTheView) {
    state<View>().size = {2424, 1800};
    game.step(0);
    EXPECT_EQ(canvas.size, (Vec2{2424, 1800}));
    EXPECT_EQ(canvas.world().right.length(), .01f);
}

TEST_F(UiTest, RowsAndColumnsLineUp) {
    Object& row = addRow(Layout::Kind::Row, {500, 100}, 3);
    auto& layout = row.need<Layout>();
    layout.gap = {20, 10};
    game.step(0);
    EXPECT_EQ(places(row, &Vec2::x), (Places{-120, 0, 120}));
    layout.align = 0;
    layout.padding.min.x = 30;
    game.step(0);
    EXPECT_EQ(places(row, &Vec2::x), (Places{-170, -50, 70}));
    layout.backwards = true;
    game.step(0);
    EXPECT_EQ(places(row, &Vec2::x), (Places{70, -50, -170}));

    layout.kind = Layout::Kind::Column;
    layout.backwards = false;
    row.child(1).setActive(false);
    game.step(0);
    EXPECT_EQ(row.child(0).localPosition().y, 30) << "the first one stands at the top";
    EXPECT_EQ(row.child(2).localPosition().y, -30);
}

TEST_F(UiTest, GridFillsItsRows) {
    Object& grid = addRow(Layout::Kind::Grid, {250, 400}, 5);
    auto& layout = grid.need<Layout>();
    layout.align = 0;
    layout.stand = 1;
    layout.gap = {10, 10};
    game.step(0);
    EXPECT_EQ(places(grid, &Vec2::x), (Places{-75, 35, -75, 35, -75}));
    EXPECT_EQ(places(grid, &Vec2::y), (Places{150, 150, 40, 40, -70}));
    EXPECT_EQ(grid.child(0).size, (Vec2{100, 100}));
}

TEST_F(UiTest, ItemsGrowIntoTheRoomThatIsLeft) {
    Object& row = addRow(Layout::Kind::Row, {500, 100}, 3);
    row.child(1).add<LayoutItem>().grow = 1;
    row.child(2).add<LayoutItem>().ignored = true;
    row.need<Layout>().stretch = true;
    for (int i = 0; i < 3; i++) game.step(0);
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
    EXPECT_EQ(list.size, (Vec2{240, 100}));
}

TEST_F(UiTest, AnimationsCarryItemsOutOfTheirRow) {
    Object& row = addRow(Layout::Kind::Row, {500, 100}, 2);
    game.step(0);
    row.child(0).position.y = 300;
    game.step(0);
    EXPECT_EQ(row.child(0).position.y, 300);
    layoutNow(row);
    EXPECT_EQ(row.child(0).position.y, 0);
}

TEST_F(UiTest, OneToggleOfAGroupIsOn) {
    std::vector<Toggle*> tabs;
    std::vector<bool> told;
    for (int i = 0; i < 3; i++) {
        tabs.push_back(&add(canvas, "Tab", {float(i) * 300, 0}, {200, 100}).add<Toggle>());
        tabs.back()->group = &canvas;
        tabs.back()->mark = &tabs.back()->object().add("Mark");
    }
    tabs[0]->set(true);
    tabs[0]->switched.listen([&](bool on) { told.push_back(on); });
    tap({300, 0});
    EXPECT_FALSE(tabs[0]->on);
    EXPECT_TRUE(tabs[1]->on && tabs[1]->mark->active());
    tap({300, 0});
    EXPECT_TRUE(tabs[1]->on) << "one is always on";
    EXPECT_EQ(told, std::vector<bool>{false});
}

TEST_F(UiTest, SliderFollowsTheFinger) {
    auto& slider = add(canvas, "Volume", {}, {400, 40}).add<Slider>();
    slider.high = 10;
    slider.whole = true;
    slider.handle = &slider.object().add("Handle");
    press({0, 0});
    EXPECT_EQ(slider.value, 5);
    move({112, 300});
    EXPECT_EQ(slider.value, 8);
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
        view.content = &content;
        view.scrollTo({});
        addButton(content, "Buy", {0, 650}, clicks);
    }
};

TEST_F(ScrollTest, DragTakesTheFingerFromTheButton) {
    tap({0, 150});
    EXPECT_EQ(clicks, 1);
    press({0, 150});
    for (int y = 150; y <= 200; y += 10) move({0, float(y)});
    for (int i = 0; i < 20; i++) move({0, 200});
    release();
    EXPECT_EQ(clicks, 1);
    EXPECT_NEAR(view.part().y, .05, .011);
}

TEST_F(ScrollTest, GlidesOnAndStaysWithinItsEnds) {
    press({0, -200});
    for (int y = -200; y <= 0; y += 40) move({0, float(y)});
    release();
    float letGo = view.part().y;
    steps(.2);
    EXPECT_GT(view.part().y, letGo + .02f);
    view.scrollTo({0, 1});
    press({0, -200});
    for (int y = -200; y <= 200; y += 40) move({0, float(y)});
    EXPECT_GT(view.part().y, 1);
    release();
    steps(2);
    EXPECT_NEAR(view.part().y, 1, .001);
    EXPECT_FALSE(view.moving());
}

TEST_F(ScrollTest, RevealsWhatIsHidden) {
    Object& last = add(content, "Last", {0, -700}, {100, 100});
    view.reveal(last, .3f);
    steps(.5);
    EXPECT_NEAR(view.part().y, 1, .001);

    Object& buy = content.need("Buy");
    EXPECT_EQ(aimAt(buy).problem, "off the screen");
    view.scrollTo({0, .3f});
    EXPECT_EQ(aimAt(buy).problem, "not touchable there") << "it has left the list";
}

TEST_F(UiTest, ParticlesLiveTheirTime) {
    auto& steam = canvas.add("Steam").add<Particles>();
    steam.rate = 60;
    steam.life = {.5f, .5f};
    steps(2);
    EXPECT_NEAR(steam.flying(), 30, 2);
    steam.stop();
    steps(1);
    EXPECT_EQ(steam.flying(), 0);
    steam.emit(12);
    EXPECT_EQ(steam.flying(), 12);
}

}  // namespace
