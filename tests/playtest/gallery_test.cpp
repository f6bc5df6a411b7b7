/*
 * Exercises the layout check and the gallery that records popups while a journey plays. The layout
 * tests put widgets on the canvas, change one property at a time and compare the joined problem
 * texts. The gallery tests start a game with a few written templates, play it and then read
 * findings, texts and pictures back from the output folder. The last of them runs code in a forked
 * copy of the process and looks in the parent for traces of it.
 */
#include <cstdlib>

#include "engine/base/thread_pool.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/script/script.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "playtest/gallery/contact_sheets.h"
#include "playtest/gallery/forked_copy.h"
#include "playtest/gallery/gallery_recorder.h"
#include "playtest/gallery/layout_check.h"
#include "support/interface_test.h"
#include "support/written_files.h"

using namespace vantorel;
namespace fs = std::filesystem;
using Lines = std::vector<std::string>;

namespace {

struct LayoutCheck : InterfaceTest {
    static Text& addText(Object& parent, const char* words, Vec2 position, Vec2 size) {
        Text& text = add(parent, "Label", position, size).add<Text>();
        text.text = words;
        return text;
    }
    /// All problems, without the names of their objects.
    static std::string problems() {
        // Each problem is cut to begin with its "is", so the path of the object in front doesn't
        // matter. A problem without " is " stays whole, because npos + 1 is 0. Several problems
        // are joined without a separator.
        std::string all;
        for (const CheckedWidget& widget : checkLayout())
            for (const std::string& problem : {widget.fitProblem, widget.positionProblem})
                if (!problem.empty()) all += problem.substr(problem.find(" is ") + 1);
        return all;
    }
};

TEST_F(LayoutCheck, FindsTextsThatDoNotFitTheirBox) {
    const struct {
        const char* words;
        Vec2 box;
        bool wrap;
        float smallest;
        const char* problem;
    } cases[] = {
        {"Play again", {300, 50}, false, 0, ""},
        {"Play again", {120, 50}, false, 0, "is too wide for its box"},
        {"Play again", {120, 50}, false, 16, ""},
        {"Play again", {120, 50}, false, 32, "is too wide for its box"},
        {"Play again", {120, 50}, true, 0, "is too high for its box"},
        {"Play again", {120, 100}, true, 0, ""},
        {"Einstellungen", {120, 300}, true, 0, "is broken in the middle of a word"},
        {"Play again", {0, 0}, true, 0, ""},  // a box without limits
        {"العب", {300, 44}, false, 0, ""},    // only the font's line spacing is higher than the box
    };
    Text& text = addText(canvas, "", {}, {});
    for (const auto& c : cases) {
        // One Text serves all cases, so each case has to set every field that an earlier one
        // changed. In the 120 wide box the words are too wide with a smallest of 0 or 32 and fit
        // with 16, so 0 doesn't mean that a text may shrink without limit.
        text.text = c.words, text.wrap = c.wrap, text.smallest = c.smallest, text.object().size = c.box;
        EXPECT_EQ(problems(), c.problem) << c.words << " in " << c.box.x << "x" << c.box.y;
    }
}

TEST_F(LayoutCheck, FindsWhatIsOutsideTheScreenUnlessItIsHidden) {
    int clicks = 0;
    Object& group = add(canvas, "Group", {}, {});
    addButton(group, "Button", {1100, 0}, clicks);
    addText(group, "Play", {1100, 200}, {400, 50});  // the box sticks out, but the letters do not
    EXPECT_EQ(problems(), "");
    group.position.x = 100;
    EXPECT_EQ(problems(), "is outside the screenis outside the screen");
    // With a size of its own and 2424 aside, the group's content is no longer reported, whereas at
    // 100 and without a size it gave two problems.
    group.position.x = 2424, group.size = {2424, 1080};  // the next page
    EXPECT_EQ(problems(), "");
    // Without its size the group no longer counts as another page, so the last expectation rests
    // on the alpha alone.
    group.size = {};
    group.add<Group>().alpha = 0;
    EXPECT_EQ(problems(), "");
}

TEST_F(LayoutCheck, FindsTextsThatLeaveAClipOrTheirBackground) {
    Object& card = add(canvas, "Card", {}, {100, 100});
    addText(card, "Play again", {}, {400, 50});
    card.add<Image>();
    EXPECT_EQ(problems(), "is wider than its background Card");
    // The card now has both an Image and a Clip, yet one problem is expected: being cut off takes
    // the place of the background problem.
    card.add<Clip>();
    EXPECT_EQ(problems(), "is cut off by Card");
}

TEST_F(LayoutCheck, AListMayCutOffOnlyAlongTheAxisThatItScrolls) {
    int clicks = 0;
    Object& list = add(canvas, "List", {}, {400, 1080});
    list.add<ScrollView>();
    addButton(list, "Far", {0, -2000}, clicks);
    // At -540, half of the list's height of 1080, the button lies across the edge, while Far is
    // wholly beyond it. Both can be scrolled into view.
    Object& halfSeen = addButton(list, "HalfSeen", {0, -540}, clicks).object();
    EXPECT_EQ(problems(), "");
    halfSeen.position.x = 150;
    EXPECT_EQ(problems(), "is cut off by List");
}

struct Gallery : GameTest {
    Gallery()
        : GameTest(withFiles({{"templates/slides_in.xml", R"(<object id="SlidesIn"><Canvas/><OtherPopup/>
                                  <object id="Ok" position="3000 0" size="200 100"><Button/></object>
                                  <object id="Lost" position="0 900" size="200 100"><Button/></object>
                                  <object id="Name" size="200 50"><Text text="Al" wrap="false"/></object></object>)"},
                              {"templates/forgotten.xml", R"(<object id="Forgotten"><PopOpenCloseAnim/></object>)"},
                              {"templates/card.xml", R"(<object id="Card"/>)"}})) {}
    // The output folder lies inside the assets, so this removes the pictures and sheets too.
    ~Gallery() override { fs::remove_all(game.options.assets); }

    const fs::path output = game.options.assets / "gallery";
    // Is built from output and must therefore be declared after it.
    const GalleryFolder folder{output};
};

TEST_F(Gallery, ChecksEachContentOfAPopupAtRestWithoutDelayingTheJourney) {
    const GalleryRecorder recorder({output, "", "a.play", 242, 108});
    Object& popup = create("slides_in", world().scene());
    moveToX(popup.need("Ok"), 0, 2);
    steps(1. / 60);
    // Only one frame has passed and Ok is still near the start of its way from 3000 to 0.
    // Nevertheless Lost alone is reported, so Ok was judged where it will come to rest, and the
    // game didn't move on for that.
    EXPECT_EQ(game.clock.frame, 1);
    EXPECT_GT(popup.need("Ok").position.x, 2000);
    EXPECT_EQ(folder.findings(), Lines{"SlidesIn/Lost: the button is outside the screen (a.play)"});
    EXPECT_EQ(folder.unopened(popupDefinitions()), Lines{"templates/forgotten.xml:1: no journey opens this popup"});

    // The name that doesn't fit comes last, which shows that checking goes on after the first
    // content. Of the five names only Al, the first, is listed by texts().
    for (const char* name : {"Bo", "Cy", "Di", "Wolfgang Amadeus"}) {
        popup.need("Name").need<Text>().text = name;
        steps(.5);
    }
    ASSERT_EQ(folder.findings().size(), 2);
    EXPECT_EQ(folder.findings()[1], "SlidesIn/Name: the text \"Wolfgang Amadeus\" is too wide for its box (a.play)");
    EXPECT_EQ(folder.texts(), Lines{" 36 SlidesIn/Name: the text \"Al\" (a.play)"});
    ASSERT_EQ(folder.pictures().size(), 3);
    EXPECT_EQ(folder.pictures()[0].filename(), "slides_in.png");

    // Thirteen pictures on two sheets means that one sheet holds at least 7 and at most 12.
    EXPECT_EQ(writeContactSheets(std::vector(13, folder.pictures()[0]), output), 2);
    EXPECT_TRUE(fs::exists(output / "sheet-02.png"));
}

TEST_F(Gallery, AForkedCopyHasWorkingThreadsAndLeavesTheSaveAlone) {
    Preferences save(output / "save");
    // Gives the pool work before the fork. A fork carries over only the calling thread, so a job
    // in the copy is done only if the pool gets working threads there.
    state<ThreadPool>().run([] {});
    EXPECT_EQ(runInForkedCopy([&] {
                  bool worked = false;
                  state<ThreadPool>().run([&] { worked = true; });
                  state<ThreadPool>().finish();
                  save.set("coins", "5");
                  return worked && save.flush() && writeFile(output / "file", "x") &&
                         appendToFile(output / "file", "x");
              }),
              true);
    // Asks a new Preferences, because the copy's changes could never reach the memory of save,
    // only the disk.
    EXPECT_FALSE(Preferences(output / "save").has("coins"));
    EXPECT_FALSE(fs::exists(output / "file"));

    EXPECT_EQ(runInForkedCopy([] { return false; }), false);
    // Ending without an answer gives nullopt, which a caller can tell from an answer of false.
    EXPECT_EQ(runInForkedCopy([]() -> bool { std::_Exit(1); }), std::nullopt);
}

}  // namespace
