/*
 * Draws on an offscreen Screen, saves the frame as a PNG, loads it again and compares single
 * pixels with the expected colours. The fixture writes small SVG files into a folder of its own,
 * so a test decides both what a picture contains and where it appears. Places are given in window
 * pixels, which window_ turns into world units. Some tests go below the screen to picture sources
 * and the atlas, and pass frame numbers or begin frames by hand to see what is rasterised, kept or
 * dropped.
 */
#include <SDL_image.h>
#include <gtest/gtest.h>

#include <ctime>
#include <filesystem>
#include <fstream>
#include <random>
#include <set>

#include "engine/draw/bitmap.h"
#include "engine/draw/named_colours.h"
#include "engine/draw/raster.h"
#include "engine/draw/screen.h"
#include "engine/draw/text.h"
#include "engine/platform/storage.h"

namespace engine {
// GoogleTest finds this by argument-dependent lookup, so it must stay in the namespace of Colour.
// Without it a failed comparison would print raw bytes.
static void PrintTo(const Colour& c, std::ostream* out) { *out << c.r << ' ' << c.g << ' ' << c.b; }
}  // namespace engine

using namespace engine;

namespace {

const Colour Red = Colour::hex(0xFF0000), Green = Colour::hex(0x00FF00), Blue = Colour::hex(0x0000FF), Black{0, 0, 0};

/// A screen of 808 x 360 pixels, in which places count pixels from the upper left corner, y down.
class DrawingTest : public testing::Test {
protected:
    static constexpr int Width = 808, Height = 360;
    static constexpr float Unit = .03f;  // world units for a window pixel

    DrawingTest()
        : folder_(std::filesystem::temp_directory_path() / ("drawing" + std::to_string(SDL_GetPerformanceCounter()))) {
        // Members are initialised before this body runs, so pictures_ was given the path of a
        // folder that did not exist yet. Tests also add files later, and get() still finds them.
        std::filesystem::create_directories(folder_);
        write("square", "<rect width=\"100\" height=\"100\" fill=\"#FF0000\"/>");
        // The right half is hidden unless a name asks for it; "both" is a view that stands for the
        // two groups together.
        write("halves",
              "<g id=\"left\"><rect width=\"50\" height=\"100\" fill=\"#FF0000\"/></g>"
              "<g id=\"right\" display=\"none\"><rect x=\"50\" width=\"50\" height=\"100\" fill=\"#0000FF\"/></g>",
              "data-views=\"both=left+right\"");
        // The slice margins are as wide as the red border, so red marks what must keep its size
        // and blue what may stretch.
        write("frame",
              "<rect width=\"100\" height=\"100\" fill=\"#FF0000\"/>"
              "<rect x=\"20\" y=\"20\" width=\"60\" height=\"60\" fill=\"#0000FF\"/>",
              "data-slice=\"20 20 20 20\"");
    }
    ~DrawingTest() override { std::filesystem::remove_all(folder_); }

    void write(const std::string& name, const std::string& shapes, const std::string& attributes = "") {
        std::ofstream(folder_ / (name + ".svg")) << "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 100 100\" "
                                                 << attributes << ">" << shapes << "</svg>";
    }
    // Callers count y downwards, but a Box has its lower left corner first and y upwards. So
    // pixels(0, 0, 100, 50) becomes {0, -50} to {100, 0}.
    static Box pixels(float left, float top, float right, float bottom) { return {{left, -bottom}, {right, -top}}; }

    void draw(const std::function<void(Painter&)>& paint) { draw(screen_, paint); }
    // Reading the saved file back gives the same access to the pixels whatever renderer drew them.
    // RGBA32 fixes the order of the bytes as red, green, blue, alpha on any platform, which at()
    // relies on. Each call replaces the frame seen before.
    void draw(Screen& screen, const std::function<void(Painter&)>& paint) {
        screen.draw(Black, paint);
        std::string file = folder_ / "screen.png";
        screen.save(file);
        SDL_Surface* read = IMG_Load(file.c_str());
        seen_.reset(SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_RGBA32, 0));
        SDL_FreeSurface(read);
    }
    Colour at(int x, int y) const {
        // Rows are pitch bytes apart, which may be more than four bytes for each pixel of the
        // width. Alpha is left out.
        const uint8_t* p = static_cast<uint8_t*>(seen_->pixels) + y * seen_->pitch + x * 4;
        return {float(p[0]) / 255, float(p[1]) / 255, float(p[2]) / 255};
    }

    // The order of these members matters: pictures_ needs the folder's path, and screen_ takes
    // pictures_ and fonts_, so they must be built before it and outlive it.
    std::filesystem::path folder_;
    Pictures pictures_{folder_};
    Fonts fonts_;
    Screen screen_{Screen::Kind::Offscreen, "test", Width, Height, pictures_, fonts_};
    // Puts the world's origin in the middle of the window: pixel (0, 0) lands at (-12.12, 5.4) and
    // pixel (404, 180), written as (404, -180), at (0, 0).
    const Transform window_{{Unit, 0}, {0, Unit}, {-Width * Unit / 2, Height* Unit / 2}};
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> seen_{nullptr, SDL_FreeSurface};
};

}  // namespace

TEST_F(DrawingTest, LooksAlikeWithAndWithoutOpenGL) {
    // SDL reads the hint when a renderer is created. screen_ already exists, so only plain gets
    // the software renderer, and the reset keeps the hint from later screens.
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "software");
    Screen plain(Screen::Kind::Offscreen, "test", Width, Height, pictures_, fonts_);
    SDL_ResetHint(SDL_HINT_RENDER_DRIVER);
    write("veil", "<rect width=\"100\" height=\"100\" fill=\"#FF0000\" opacity=\".5\"/>");
    // Margins of 49 on both sides leave a middle of only 2 units to stretch.
    write("button", "<rect width=\"100\" height=\"100\" fill=\"#FF0000\"/>", "data-slice=\"49 49 49 49\"");
    for (Screen* screen : {&screen_, &plain}) {
        draw(*screen, [&](Painter& p) {
            p.box(window_, pixels(0, 0, 200, 100), Blue);
            p.picture(pictures_.get("veil"), window_, pixels(0, 0, 100, 100), 3);
            p.picture(pictures_.get("veil"), window_, pixels(100, 0, 200, 100), 3, {.tint = {1, 1, 1, .5f}});
            p.box(window_, pixels(200, 0, 300, 100), {0, 1, 0, .5f});
            p.picture(pictures_.get("button"), window_, pixels(300, 0, 400, 100), 3);
        });
        // Half red over blue gives (.5, 0, .5). Halving the veil's opacity again leaves a quarter
        // of red over three quarters of blue. Half green over black is (0, .5, 0), and the sliced
        // button is opaque.
        const Colour wanted[] = {{.5f, 0, .5f}, {.25f, 0, .75f}, {0, .5f, 0}, Red};
        for (int i = 0; i < 4; i++) {
            Colour seen = at(50 + 100 * i, 50);
            EXPECT_NEAR(seen.r, wanted[i].r, .01f) << i;
            EXPECT_NEAR(seen.g, wanted[i].g, .01f) << i;
            EXPECT_NEAR(seen.b, wanted[i].b, .01f) << i;
        }
    }
}

TEST_F(DrawingTest, AFrameIsShownOnlyIfItDiffersFromTheLast) {
    Colour behind = Black;
    Box area = pixels(0, 0, 100, 100);
    std::string name = "square";
    float alpha = 1;
    // Captures its variables by reference, so a change made below shows in the next call. The
    // result tells whether the screen showed the frame.
    const auto draws = [&] {
        return screen_.draw(
            behind, [&](Painter& p) { p.picture(pictures_.get(name), window_, area, 3, {.tint = {1, 1, 1, alpha}}); });
    };
    EXPECT_TRUE(draws());
    draws();  // what has moved or appeared settles on whole pixels in its second frame
    EXPECT_FALSE(draws());
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"the place", [&] { area = pixels(1, 0, 101, 100); }},
        {"the opacity", [&] { alpha = .5f; }},
        {"the picture", [&] { name = "frame"; }},
        {"the background", [&] { behind = Blue; }},
        {"another window covered it", [&] { screen_.invalidate(); }},
    };
    // A change must be shown once, then the picture settles, and the third frame is equal again.
    // That also leaves a quiet state for the next change.
    for (const auto& [what, change] : changes) {
        change();
        EXPECT_TRUE(draws()) << what;
        draws();
        EXPECT_FALSE(draws()) << what;
    }
}

TEST_F(DrawingTest, PicturesShowTheGroupsAndColoursTheyAreAskedFor) {
    // These are passed to nothing: constructing them is what makes their names usable in the
    // picture names below.
    const NamedColours warm("Warm", {"FF0000", "0000FF"}), cold("Cold", {"0000FF", "000000"});
    // After "#" come groups or views joined by "+", and after "|" the colours to exchange.
    // Exchanges look at the original colour and do not chain, or swapping red and blue would turn
    // one back. Palettes match entry by entry, so Warm>Cold makes red blue and blue black; a later
    // exchange of the same colour wins, which turns the right half red in the last case.
    const struct {
        const char* name;
        Colour left, right;
    } cases[] = {{"halves", Red, Black},
                 {"halves#right", Black, Blue},
                 {"halves#both", Red, Blue},
                 {"halves#left+right", Red, Blue},
                 {"halves#both|FF0000>0000FF,0000FF>FF0000", Blue, Red},
                 {"halves#both|Warm>Cold", Blue, Black},
                 {"halves#both|Warm>Cold,0000FF>FF0000", Blue, Red}};
    for (auto& c : cases) {
        draw([&](Painter& p) { p.picture(pictures_.get(c.name), window_, pixels(10, 10, 110, 110), 3); });
        EXPECT_EQ(at(12, 50), c.left) << c.name;
        EXPECT_EQ(at(107, 50), c.right) << c.name;
        EXPECT_EQ(at(112, 50), Black) << c.name;
    }
    // One unknown group is enough to refuse the whole name, and the error must quote that name in
    // full.
    for (const char* missing : {"none", "halves#none", "halves#left+none"}) {
        EXPECT_FALSE(pictures_.has(missing));
        try {
            pictures_.get(missing);
            ADD_FAILURE() << missing;
        } catch (const std::exception& e) {
            EXPECT_NE(std::string(e.what()).find(missing), std::string::npos);
        }
    }
}

TEST_F(DrawingTest, PicturesAreTintedGreyedMirroredAndPartlyShown) {
    const Picture& halves = pictures_.get("halves#both");
    const Box area = pixels(0, 0, 100, 100);
    // place acts on pixel coordinates before window_ takes them to the world, so its numbers are
    // pixels too.
    auto show = [&](const PictureOptions& how, Transform place = {}) {
        draw([&](Painter& p) { p.picture(halves, window_ * place, area, 3, how); });
    };
    // Tint and opacity multiply: red is 1 * .5 * .5 = .25, while blue keeps its full tint and only
    // halves to .5.
    show({.tint = {.5f, 1, 1, .5f}});
    EXPECT_NEAR(at(20, 50).r, .25f, .01f);
    EXPECT_NEAR(at(70, 50).b, .5f, .01f);
    show({.grey = 1});
    // Equal channels prove that the colour is gone; red must still come out lighter than blue, so
    // the channels are weighted differently.
    EXPECT_EQ(at(20, 50).r, at(20, 50).b);
    EXPECT_GT(at(20, 50).r, at(70, 50).r);
    // Sends x to 100 - x, so pixel 20 shows what was at 80, in the blue half.
    show({}, {{-1, 0}, {0, 1}, {100, 0}});
    EXPECT_EQ(at(20, 50), Blue);
    EXPECT_EQ(at(70, 50), Red);
    // Parts are fractions with y upwards: this is the lower left piece, 25 pixels wide and from 50
    // to 100 down. The points above and to the right of it stay empty.
    show({.part = {{0, 0}, {.25f, .5f}}});
    EXPECT_EQ(at(20, 70), Red);
    EXPECT_EQ(at(20, 30), Black);
    EXPECT_EQ(at(30, 70), Black);

    // One point in each eighth of the circle, clockwise from the top. With a wedge of 3/8 just the
    // first three may show; 0 shows nothing and 1 everything.
    const Vec2 eighths[] = {{70, 10}, {90, 30}, {90, 70}, {70, 90}, {30, 90}, {10, 70}, {10, 30}, {30, 10}};
    for (int shown = 0; shown <= 8; shown++) {
        show({.wedge = float(shown) / 8});
        for (int i = 0; i < 8; i++)
            EXPECT_EQ(at(int(eighths[i].x), int(eighths[i].y)) != Black, i < shown) << i << " of " << shown;
    }
}

TEST_F(DrawingTest, EndlessPicturesGoOnToTheEndsOfTheWindow) {
    // The halves meet at pixel 350, and the colour at each side runs on to that edge of the
    // window. It also reaches rows far above and below the area from 100 to 200.
    draw([&](Painter& p) {
        p.picture(pictures_.get("halves#both"), window_, pixels(300, 100, 400, 200), 3, {.endless = true});
    });
    for (int y : {1, 150, 358}) {
        EXPECT_EQ(at(1, y), Red) << y;
        EXPECT_EQ(at(340, y), Red) << y;
        EXPECT_EQ(at(360, y), Blue) << y;
        EXPECT_EQ(at(806, y), Blue) << y;
    }
}

TEST_F(DrawingTest, ABrokenPictureLeavesItsPlaceEmpty) {
    // The file ends inside a tag. get() must still hand out a picture, and the one drawn after it
    // must not suffer.
    std::ofstream(folder_ / "torn.svg") << "<svg viewBox=\"0 0 100 100\"><rect wid";
    draw([&](Painter& p) {
        p.picture(pictures_.get("torn"), window_, pixels(0, 0, 100, 100), 3);
        p.picture(pictures_.get("square"), window_, pixels(100, 0, 200, 100), 3);
    });
    EXPECT_EQ(at(50, 50), Black);
    EXPECT_EQ(at(150, 50), Red);
}

TEST_F(DrawingTest, APictureThatTakesTooLongLeavesItsPlaceEmpty) {
    std::string shapes;  // they take more than ten seconds
    for (int i = 0; i < 250'000; i++) shapes += "<rect width=\"100\" height=\"100\"/>";
    write("slow", shapes);
    const auto start = std::chrono::steady_clock::now();
    draw([&](Painter& p) {
        p.picture(pictures_.get("slow"), window_, pixels(0, 0, 100, 100), 3);
        p.picture(pictures_.get("square"), window_, pixels(100, 0, 200, 100), 3);
    });
    EXPECT_EQ(at(50, 50), Black);
    EXPECT_EQ(at(150, 50), Red);
    // The limit covers the whole draw, including saving and loading the frame, so the slow picture
    // has to be given up on the way.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
}

TEST_F(DrawingTest, SlicedPicturesKeepTheirCorners) {
    const Picture& frame = pictures_.get("frame");
    draw([&](Painter& p) {
        p.picture(frame, window_, pixels(0, 0, 400, 200), 1);    // natural size: margins of 20
        p.picture(frame, window_, pixels(500, 0, 520, 200), 1);  // too narrow: they share what there is
    });
    // The lower and right margins begin at 180 and 380, so 181 and 381 are just inside the border,
    // and 177 and 377 below just outside it.
    for (Vec2 edge : {Vec2{18, 100}, {381, 100}, {200, 18}, {200, 181}}) EXPECT_EQ(at(int(edge.x), int(edge.y)), Red);
    for (Vec2 inner : {Vec2{22, 100}, {377, 100}, {200, 22}, {200, 177}})
        EXPECT_EQ(at(int(inner.x), int(inner.y)), Blue);
    // Two margins of 20 do not fit into a width of 20. Five pixels from the top and bottom must
    // still be border.
    EXPECT_EQ(at(510, 5), Red);
    EXPECT_EQ(at(510, 195), Red);
}

TEST_F(DrawingTest, TrianglesShowPartsOfAPicture) {
    // The place counts y downwards, but the picture's coordinates count it upwards, so {0, 1} is
    // the upper left corner of the picture.
    auto corner = [&](float x, float y, Vec2 picture) { return MeshVertex{window_({x, -y}), picture, {}}; };
    const MeshVertex corners[] = {corner(0, 0, {0, 1}), corner(100, 0, {1, 1}), corner(0, 100, {0, 0})};
    draw([&](Painter& p) { p.triangles(&pictures_.get("halves#both"), corners); });
    // The triangle holds the points with x + y below 100: (80, 10) is inside, in the blue half,
    // and (80, 80) is outside.
    EXPECT_EQ(at(20, 20), Red);
    EXPECT_EQ(at(80, 10), Blue);
    EXPECT_EQ(at(80, 80), Black);
}

TEST_F(DrawingTest, GroupsTakeOnePlaceAmongTheirNeighbours) {
    const Box area = pixels(0, 0, 50, 50);
    auto box = [&](Painter& p, Colour c) { p.box(window_, area, c); };
    // The layer 9 inside the group counts only there. To its neighbours the group as a whole has
    // layer 0, below the red box with 1.
    draw([&](Painter& p) {
        p.sort(1, 0);
        box(p, Red);
        p.beginGroup(0, 5);
        p.sort(9, 9);
        box(p, Blue);
        p.endGroup();
    });
    EXPECT_EQ(at(10, 10), Red) << "a high layer inside a low group";

    // Inside the outer group, green has layer 2 and red 1, so green wins although red comes later.
    // Blue is drawn last of all but sorts at (0, -1), just behind the outer group at (0, 0).
    draw([&](Painter& p) {
        p.beginGroup(0, 0);
        p.beginGroup(2, 0);
        box(p, Green);
        p.endGroup();
        p.sort(1, 7);
        box(p, Red);
        p.endGroup();
        p.sort(0, -1);
        box(p, Blue);
    });
    EXPECT_EQ(at(10, 10), Green) << "an inner group among its siblings";
}

TEST_F(DrawingTest, ClipsNestAndMayBeTurned) {
    const Box all = pixels(0, 0, 800, 300);
    // The inner clip leaves the overlap of both, from 150 to 200 across. After it ends the outer
    // one applies again, so blue shows only from 100 to 120.
    draw([&](Painter& p) {
        p.beginClip(window_, pixels(100, 100, 200, 200));
        p.beginClip(window_, pixels(150, 0, 300, 300));
        p.box(window_, all, Red);
        p.endClip();
        p.box(window_, pixels(0, 0, 120, 300), Blue);
        p.endClip();
        // Turned by 45 degrees, the square reaches 50 * 1.414 = 70.7 pixels from its middle at
        // (500, 150), so its top is near 79. (460, 110) would lie in the unturned square, but 40 +
        // 40 exceeds 70.7.
        p.beginClip(window_ * Transform::of({500, -150}, 45, {1, 1}), {{-50, -50}, {50, 50}});
        p.picture(pictures_.get("square"), window_, all, 3);
        p.endClip();
    });
    EXPECT_EQ(at(151, 150), Red);
    EXPECT_EQ(at(140, 150), Black);
    EXPECT_EQ(at(210, 150), Black);
    EXPECT_EQ(at(110, 150), Blue);
    EXPECT_EQ(at(500, 85), Red) << "the upper corner of the turned square";
    EXPECT_EQ(at(460, 110), Black) << "beside it";
}

// Leaving out what is covered, cutting it short and drawing without blending must not be seen.
TEST_F(DrawingTest, WhatLiesInFrontIsSeen) {
    write("sea", "<rect width=\"100\" height=\"100\" fill=\"#0000FF\"/>");
    // A fixed seed repeats the same scenes in each run, so a failing round can be reproduced.
    std::mt19937 random(7);
    auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    for (int round = 0; round < 10; round++) {
        // Holds what plain painting would give: each shape overwrites what came before it, with no
        // shortcut.
        std::vector<Colour> expected(Width * Height, Black);
        draw([&](Painter& p) {
            for (int i = 0; i < 30; i++) {
                int left = upTo(Width - 1), top = upTo(Height - 1);
                // At least one pixel wide and high, and cut off at the window so that the loop
                // below stays inside expected.
                int right = std::min(Width, left + 1 + upTo(Width)), bottom = std::min(Height, top + 1 + upTo(Height));
                // Channels are 0 or 1, so colours survive the PNG exactly and can be compared with
                // ==.
                Colour colour{float(upTo(1)), float(upTo(1)), float(upTo(1))};
                Box area = pixels(float(left), float(top), float(right), float(bottom));
                if (colour == Blue) {  // so wide that it needs its own texture
                    p.picture(pictures_.get("sea"), window_,
                              pixels(float(left), float(top), float(left) + 1100, float(bottom)), 3);
                    // The picture is wider than the window, so it reaches the right edge from any
                    // left.
                    right = Width;
                } else if (colour == Red)
                    p.picture(pictures_.get("square"), window_, area, 3);
                else
                    p.box(window_, area, colour);
                for (int y = top; y < bottom; y++)
                    for (int x = left; x < right; x++) expected[y * Width + x] = colour;
            }
        });
        // Counting gives one message for a round instead of one for each of up to 290,880 pixels.
        int wrong = 0;
        for (int y = 0; y < Height; y++)
            for (int x = 0; x < Width; x++) wrong += !(at(x, y) == expected[y * Width + x]);
        EXPECT_EQ(wrong, 0) << "round " << round;
    }
}

TEST_F(DrawingTest, APictureBehindOthersIsReadyBeforeItIsSeen) {
    constexpr float Side = 1200;  // so large that it needs its own texture
    const Picture& picture = pictures_.get("square");
    // The blue box covers the whole window, so the picture cannot be seen in this frame.
    draw([&](Painter& p) {
        p.picture(picture, window_, pixels(0, 0, Side, Side), 3);
        p.box(window_, pixels(0, 0, Width, Height), Blue);
    });
    EXPECT_EQ(at(9, 9), Blue);
    screen_.prepare(picture, Vec2{Side, Side} * 3);
    EXPECT_TRUE(screen_.preparing());
    // Empty frames give the screen time to finish what was asked for; asking again then finds it
    // ready.
    for (int frame = 0; frame < 2; frame++) draw([](Painter&) {});
    screen_.prepare(picture, Vec2{Side, Side} * 3);
    EXPECT_FALSE(screen_.preparing());
}

TEST_F(DrawingTest, PicturesReturnAfterTheScreenWasResized) {
    auto paint = [&](Painter& p) { p.picture(pictures_.get("square"), window_, pixels(0, 0, 50, 50), 3); };
    // The first frame lets the screen load the picture, so the second one tests its return and not
    // a first drawing.
    draw(paint);
    screen_.resized();
    draw(paint);
    EXPECT_EQ(at(20, 20), Red);
}

TEST_F(DrawingTest, ThePointerIsFoundInTheView) {
    // The view has three units for a window pixel, 808 * 3 by 360 * 3. Its origin is in the middle
    // with y upwards, so the upper left corner is (-1212, 540).
    EXPECT_NEAR(screen_.view().x, 2424, 1);
    EXPECT_NEAR(screen_.view().y, 1080, 1);
    Vec2 corner = screen_.toView({0, 0}), middle = screen_.toView({Width / 2.f, Height / 2.f});
    EXPECT_NEAR(corner.x, -1212, 1);
    EXPECT_NEAR(corner.y, 540, 1);
    EXPECT_NEAR(middle.length(), 0, 1);
}

TEST_F(DrawingTest, OnlyLastingSizesAreRasterised) {
    Atlas atlas;
    Picture::Source& source = *pictures_.get("square").source;
    unsigned frame = 1;
    std::set<const void*> used;
    // The size grows from 0 to 1.03 and then swings between .96 and 1.04, new in nearly every
    // frame. One version must serve them all, stretched, because rasterising each size would be
    // costly.
    for (int i = 0; i <= 50; i++) used.insert(source.version({1, float(i) * 1.03f / 50}, atlas, frame++).get());
    for (int i = 0; i < 100; i++)
        used.insert(source.version({1, 1 + .04f * std::sin(float(i) * .3f)}, atlas, frame++).get());
    EXPECT_EQ(used.size(), 1u) << "growing in and pulsing";

    const void* large = nullptr;
    // Held for 30 frames, the size counts as lasting and gets a raster of its own: 100 units * 1.2
    // = 120 pixels.
    for (int i = 0; i < 30; i++) large = source.version({1.2f, 1.2f}, atlas, frame++).get();
    EXPECT_EQ(source.version({1.2f, 1.2f}, atlas, frame)->raster(atlas).size, (Vec2{120, 120}));
    EXPECT_FALSE(used.contains(large));
}

TEST(Atlas, GrowsBySmallPagesThatHoldAnySharedPictureAndTheWhitePoint) {
    constexpr int Side = 1022;  // the largest that shares a page
    const std::vector<uint8_t> pixels(size_t(Side) * Side * 4);
    Atlas atlas;
    const size_t firstPage = atlas.pixels();
    // Added until one no longer fits and a second page, number 1, is opened. That page has to cost
    // less than a quarter of the first one.
    AtlasRegion region;
    while (region.page < 1) region = atlas.add({Side, Side, pixels.data()});
    ASSERT_TRUE(atlas.shared(region.page));
    EXPECT_LT(atlas.pixels() - firstPage, firstPage / 4);
    EXPECT_LE(std::max(region.lowerRight.x, region.lowerRight.y), 1);

    // Regions are fractions of their page, so dividing by the size of a texel gives texels. White
    // lies at the same place on each shared page, and its texel must end above the picture.
    const Vec2 white = atlas.white().upperLeft, texel = atlas.pixel(region.page);
    EXPECT_GE(std::min(white.x / texel.x, white.y / texel.y), .5f) << "smoothing would reach past the page's edge";
    EXPECT_LT(white.y + texel.y, region.upperLeft.y);
}

TEST(Atlas, DropsWhatWasDrawnLeastRecently) {
    constexpr size_t any = 1u << 30;
    const std::vector<uint8_t> pixels(size_t(2000) * 4);  // so wide that it gets a page of its own
    Atlas atlas;
    std::vector<AtlasRegion> regions;
    // A frame begins after each addition, so the three differ in age, and the huge budget drops
    // none of them yet.
    for (int i = 0; i < 3; i++) {
        regions.push_back(atlas.add({2000, 1, pixels.data()}));
        atlas.beginFrame(any);
    }
    const unsigned before = atlas.generation();
    // One pixel too few, so dropping the oldest page is enough. The new generation tells holders
    // of regions that some may be gone.
    atlas.beginFrame(atlas.pixels() - 1);
    EXPECT_FALSE(atlas.has(regions[0]));
    EXPECT_TRUE(atlas.has(regions[1]) && atlas.has(regions[2]) && atlas.has(atlas.white()));
    EXPECT_NE(atlas.generation(), before);

    // The page number is used again, so has() must tell a new region from an old one on the same
    // page.
    const AtlasRegion next = atlas.add({2000, 1, pixels.data()});
    EXPECT_EQ(next.page, regions[0].page);
    EXPECT_TRUE(atlas.has(next) && !atlas.has(regions[0]));

    atlas.beginFrame(0);  // keeps what the last frame added
    EXPECT_TRUE(atlas.has(next) && atlas.has(atlas.white()));
    EXPECT_FALSE(atlas.has(regions[1]) || atlas.has(regions[2]));
}

TEST_F(DrawingTest, NoPictureOutgrowsTheGraphicsCard) {
    std::ofstream(folder_ / "line.svg") << "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 1000 1\">"
                                           "<rect width=\"1000\" height=\"1\"/></svg>";
    Atlas atlas;
    // The drawing is 1000 units wide: a scale of 7 needs 7000 pixels, but 20 would need 20000 and
    // has to be limited.
    Picture::Source& source = *pictures_.get("line").source;
    unsigned frame = 100;
    for (float scale : {2.f, 4.f, 7.f, 20.f})  // it grows from frame to frame
        EXPECT_LE(source.version({scale, scale}, atlas, frame++)->raster(atlas).size.x, 8190);
}

// A pack comes from a server, which may be hostile.
TEST_F(DrawingTest, ManySlowPicturesTakeNoLongerThanAFew) {
    std::string shapes;
    for (int i = 0; i < 12'000; i++) shapes += "<path d=\"M0 0h100v99z\"/>";
    write("slow", shapes);
    Atlas atlas;
    // Rasterises straight from the source; no parts means that nothing was drawn.
    const auto partsOf = [&](const char* name) {
        return pictures_.get(name).source->version({10, 10}, atlas, 1)->raster(atlas).parts.size();
    };
    // Uses up the time for slow drawings beforehand. The slow picture must then be given up early,
    // while a quick one is still drawn.
    ASSERT_TRUE(pictures_.get("slow").source->slowTime->take(DrawingTime::Most)) << "by the pictures before it";
    // Measures processor time, so other work on the machine does not count.
    const std::clock_t start = std::clock();
    EXPECT_EQ(partsOf("slow"), 0U);
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
    EXPECT_GT(partsOf("square"), 0U);
}

/// The library copies the colours of a gradient for each shape that uses it.
TEST_F(DrawingTest, AGradientThatWouldTakeGigabytesIsNotDrawn) {
    // Gives each number of colours its own file name, so the second call cannot meet the first
    // picture.
    const auto partsWith = [&](int colours) {
        const std::string name = "colours" + std::to_string(colours);
        std::string gradient = "<linearGradient id=\"a\">";
        for (int i = 0; i < colours; i++) gradient += "<stop offset=\"0\" stop-color=\"#FF0000\"/>";
        write(name, "<defs>" + gradient + "</linearGradient></defs><path d=\"M0 0h99v99z\" fill=\"url(#a)\"/>");
        Atlas atlas;
        return pictures_.get(name).source->version({10, 10}, atlas, 1)->raster(atlas).parts.size();
    };
    EXPECT_GT(partsWith(10), 0U);
    EXPECT_EQ(partsWith(1'000), 0U);
}

TEST_F(DrawingTest, BitmapsAreDrawnAtAnySize) {
    // Makes the bitmap itself: blue with a red upper left quarter. It must be read before the next
    // draw overwrites the file.
    draw([&](Painter& p) {
        p.box(window_, pixels(0, 0, Width, Height), Blue);
        p.box(window_, pixels(0, 0, Width / 2.f, Height / 2.f), Red);
    });
    std::string bytes;
    ASSERT_TRUE(readFile(folder_ / "screen.png", bytes));
    const Picture bitmap = bitmapPicture("quarter", bytes, Width).value();
    for (const int width : {40, 800}) {
        // The height is .4 of the width, so the points below lie a quarter or three quarters of
        // the way along both sides, once shrunk and once near full size.
        draw([&](Painter& p) { p.picture(bitmap, window_, pixels(0, 0, float(width), float(width) * .4f), 3); });
        EXPECT_EQ(at(width / 4, width / 10), Red) << width;
        EXPECT_EQ(at(width * 3 / 4, width / 10), Blue) << width;
        EXPECT_EQ(at(width / 4, width * 3 / 10), Blue) << width;
    }
}
