/*
 * Lays texts out with Fonts and compares the TextBlock that comes back with what a reader should
 * see: the order of letters, line breaks, size, links and pictures. seen() flattens a block into
 * one string, and sized() builds the style that many tests then vary. Where the width of a box
 * matters, it is often measured first by laying out a reference text, so the expectation doesn't
 * depend on font metrics. Other tests go below Fonts, to FontLibrary for single glyph pictures, or
 * above it, to cursorArea() and drawText(), whose output the Notes painter records.
 * fonts.language() holds for the layouts after it, so it has to be called before them.
 */
#include "engine/draw/text.h"

#include <gtest/gtest.h>

#include <ctime>
#include <map>

#include "engine/draw/cursor_area.h"
#include "engine/draw/font_library.h"
#include "engine/draw/letters.h"
#include "engine/draw/own_texts.h"
#include "engine/draw/text_store.h"

namespace engine {
namespace {

/// The words and letters of a block as one sees them: from left to right, line by line.
std::string seen(const TextBlock& block) {
    std::map<std::pair<float, float>, std::string> signs;
    for (const TextBlock::Glyphs::Glyph& glyph : block.glyphs->glyphs)
        signs[{glyph.pen.y, glyph.pen.x}] += toUtf8(glyph.cluster->letters);
    std::string text;
    // Starts at the first line's height, so no bar comes before the first letter. An empty block
    // gives an empty string.
    float line = signs.empty() ? 0 : signs.begin()->first.first;
    for (const auto& [pen, letters] : signs) {
        // A bar marks a change of height, not a line break: the empty line in "one\ntwo\n\nthree"
        // holds no glyph and leaves no second bar. Blanks don't show up either, which is why the
        // expected strings have none.
        if (pen.first != line) text += '|';
        line = pen.first;
        text += letters;
    }
    return text;
}

// Markup is on and the text is aligned to the left. Tests that want a text to shrink pass a
// smallest size above 0.
TextStyle sized(float size, float smallest = 0) {
    TextStyle style;
    style.markup = true;
    style.size = size, style.smallest = smallest, style.align = 0;
    return style;
}

TEST(Text, TagsAreLettersUnlessMarkupIsOnAndTheyAreUnescaped) {
    Fonts fonts;
    const std::string name = "Anna<size=400><sprite=icon_coin>";
    TextStyle literal;
    EXPECT_EQ(seen(fonts.layout(name, literal, {})), name);
    // The escaping is undone in a style without markup, too, so an escaped name can be shown by
    // either kind of text.
    EXPECT_EQ(seen(fonts.layout(escapeMarkup(name), literal, {})), name);
    EXPECT_EQ(seen(fonts.layout("<b>" + escapeMarkup(name) + "</b>", sized(40), {})), name);
}

TEST(Text, TheZeroOfEveryFaceIsHollow) {
    FontLibrary library("");
    for (const char* face : {"Dosis-ExtraBold", "Quicksand-Bold", "NotoSans-Bold"}) {
        const ClusterBitmap zero = library.picture(*library.cluster(*library.font(face), U"0", nullptr, false), 100, 0);
        // Index of the pixel in the middle, with four bytes for a pixel: in a picture 60 wide and
        // 80 high it is (40 * 60 + 30) * 4 = 9720. A zero with a dot or a stroke inside would have
        // ink there.
        EXPECT_EQ(zero.pixels.at(size_t(zero.height / 2 * zero.width + zero.width / 2) * 4), 0) << face;
    }
}

TEST(Text, AnEmojiHasItsOwnGlyph) {
    FontLibrary fonts("");
    // The loop also visits the zero that ends the string literal, and the condition skips it.
    for (const char32_t emoji : U"\U0001F600\u2764\U0001F354\U0001F355")
        if (emoji) EXPECT_TRUE(fonts.fontFor(emoji, nullptr, nullptr)->has(emoji)) << std::hex << uint32_t(emoji);
}

TEST(Text, ShowsLettersInTheirOrder) {
    Fonts fonts;
    struct Case {
        const char *name, *text, *seen;
        // Cases that leave this empty measure an empty text, and are expected to break at their
        // own line breaks alone.
        const char* width = "";  // a text that is as wide as the box
        float align = 0;
    };
    // The expected strings are read from the left, so the first Arabic word stands last while
    // digits and Latin words keep their inner order. In the centred case "one two three" would fit
    // the first line, yet the words are shared out as two and two. In the broken UTF-8, \xff and
    // \xc3 give one replacement sign each, the three bytes of the surrogate \xed\xa0\x80 give
    // three, and the unfinished \xe2\x82 at the end gives one.
    for (const Case& c : std::initializer_list<Case>{
             {"empty", "", ""},
             {"line breaks", "one\ntwo\n\nthree", "one|two|three"},
             {"wraps at words", "Serve ninety donuts", "Serve|ninety|donuts", "donuts"},
             {"centred lines are about equally long", "one two three four", "onetwo|threefour", "one two three", .5f},
             {"keeps French marks with their word", "gagné encore !", "gagné|encore!", "gagné encore"},
             {"tears a word that is wider than the box", "WWWWWWWW", "WWW|WWW|WW", "WWW"},
             {"Thai breaks before a syllable", "เสิร์ฟเร็วเหรียญ", "เสิร์ฟ|เร็ว|เหรียญ", "เหรียญ"},
             {"Chinese breaks anywhere but before a full stop", "快速上菜。", "快速上|菜。", "快速上菜"},
             {"Burmese breaks between words", "ဟင်းပွဲများကိုမြန်မြန်", "ဟင်းပွဲများကို|မြန်မြန်", "ဟင်းပွဲများကို"},
             {"Arabic runs to the left, its numbers and Latin words don't", "اربح 250 مع Dosis (الآن)",
              "(الآن)Dosisمع250اربح"},
             {"an Arabic sentence may begin with a Latin name", "Dosis مطعم جميل", "جميلمطعمDosis"},
             {"joined numbers run to the right", "المستوى 4-1 من 3 / 5", "3/5من4-1المستوى"},
             {"tags", "<color=#F4574A>a<b>b</b></color><size=50>c</size><link=x>d", "abcd"},
             {"other angle brackets", "1<2 <color=red> <size=-1> </p> <", "1<2<color=red><size=-1></p><"},
             {"broken UTF-8", "a\xff\xc3(\xed\xa0\x80z\xe2\x82", "a\uFFFD\uFFFD(\uFFFD\uFFFD\uFFFDz\uFFFD"},
         }) {
        TextStyle style = sized(40);
        // Measured at the same size as the text itself, so the reference text just fits. The
        // height of 0 in the box below sets no limit to the number of lines.
        float width = fonts.layout(c.width, style, {}).size.x;
        style.align = c.align;
        EXPECT_EQ(seen(fonts.layout(c.text, style, {width, 0})), c.seen) << c.name;
    }
}

TEST(Text, EachLanguageBreaksItsLinesAsItsReadersExpect) {
    struct Case {
        const char *language, *text, *asWideAs, *seen;
    };
    Fonts fonts;  // starts without a language
    // asWideAs is where a plain break would fall, and seen is where it should fall instead.
    // "Zagraj w" fits, but the single letter moves down to its noun; in a box as wide as "kuchni"
    // it has to stand alone. "e-mails" stays whole although "Sem enviar e-" fits, while
    // "cachorro-quente" may be split after its hyphen. When the Italian dash doesn't fit, it takes
    // "chiave" down with it rather than begin a line.
    for (const Case& c : std::initializer_list<Case>{
             {"zh", "点击“确定”", "点击“确", "点击|“确定”"},
             {"zh", "要退出吗？你会失去生命", "要退出吗？你", "要退出吗？|你会失去生命"},
             {"zh", "要服务顾客3位", "要服务顾客3", "要服务顾客|3位"},
             {"ja", "もう一度お試しください。", "もう一度お試", "もう一度|お試し|ください。"},
             {"ja", "料理を出そう", "料理を出", "料理を|出そう"},
             {"ja", "目標の「いいね」が", "目標の「いいね」", "目標の|「いいね」が"},
             {"th", "พร้อมบูสเตอร์", "พร้อมบูส", "พร้อม|บูสเตอร์"},
             {"pl", "Zagraj w kuchni", "Zagraj w", "Zagraj|wkuchni"},
             {"pl", "w kuchni", "kuchni", "w|kuchni"},  // there is no better place
             {"pt", "Sem enviar e-mails", "Sem enviar e-", "Semenviar|e-mails"},
             {"pt", "Vamos convidá-los", "Vamos convidá-", "Vamos|convidá-los"},
             {"pt", "Um cachorro-quente", "Um cachorro-", "Umcachorro-|quente"},
             {"it", "Cucina e servi", "Cucina e", "Cucinae|servi"},
             {"it", "Una chiave — un punto", "Una chiave —", "Unachiave—|unpunto"},
             {"it", "Una chiave — un punto", "Una chiave ", "Una|chiave—|unpunto"},
         }) {
        // One Fonts serves all cases, so the language is set before both the measuring and the
        // layout.
        fonts.language(c.language);
        const float width = fonts.layout(c.asWideAs, sized(40), {}).size.x;
        EXPECT_EQ(seen(fonts.layout(c.text, sized(40), {width, 0})), c.seen) << c.language;
    }
}

TEST(Text, AHeadingKeepsItsFaceInRomanian) {
    Fonts fonts;
    TextStyle heading = sized(40);
    heading.face = "display";
    const TextBlock block = fonts.layout("Viețile", heading, {});
    // A letter borrowed from another font would show up here as a cluster with that font's name.
    for (const TextBlock::Glyphs::Glyph& glyph : block.glyphs->glyphs)
        EXPECT_EQ(glyph.cluster->font->name, "Dosis-ExtraBold");
}

TEST(Text, AParagraphFollowsTheLanguage) {
    Fonts fonts;
    const std::string sentence = "Los Angeles مفتوح!";
    EXPECT_EQ(seen(fonts.layout(sentence, sized(40), {})), "LosAngelesمفتوح!");
    fonts.language("ar");
    // Now the paragraph runs to the left: the same sentence has its exclamation mark at the left
    // end, while the Latin words still read from left to right.
    EXPECT_EQ(seen(fonts.layout(sentence, sized(40), {})), "!مفتوحLosAngeles");
    EXPECT_EQ(seen(fonts.layout("+5 Anna!", sized(40), {})), "+5Anna!") << "it has no Arabic";
    TextStyle chat = sized(40);
    // With this flag the text decides instead of the language, and not by its first letter, as
    // both texts below begin in Latin. Ten Latin letters against five Arabic ones run to the
    // right; three against five run to the left.
    chat.ownDirection = true;
    EXPECT_EQ(seen(fonts.layout(sentence, chat, {})), "LosAngelesمفتوح!") << "somebody has written it in English";
    EXPECT_EQ(seen(fonts.layout("Ann مفتوح!", chat, {})), "!مفتوحAnn");
}

TEST(Text, ShrinksToFitItsBox) {
    Fonts fonts;
    struct Case {
        const char* text;
        Vec2 box;
        bool wrap;
        int lines;
    };
    // Without wrap a text may still take a second line where that helps: "Tomato Harvest" has one
    // line in a box 90 high and two in one 130 high, but "13 h 59 min" stays together. With wrap a
    // single long word shrinks rather than being torn.
    for (const Case& c : std::initializer_list<Case>{{"Tomato Harvest", {300, 90}, false, 1},
                                                     {"Tomato Harvest", {300, 130}, false, 2},
                                                     {"13 h 59 min", {150, 130}, false, 1},
                                                     {"Tomato Harvest", {300, 200}, true, 2},
                                                     {"Tomatenerntedankfest", {300, 200}, true, 1},
                                                     {"मिठाई उत्सव और बहुत सारे सिक्के", {300, 130}, true, 2}}) {
        TextStyle style = sized(100, 10);
        style.wrap = c.wrap;
        TextBlock block = fonts.layout(c.text, style, c.box);
        EXPECT_EQ(block.lines, c.lines) << c.text;
        EXPECT_LE(block.size.x, c.box.x + 1) << c.text;
        EXPECT_LE(block.size.y, c.box.y + 1) << c.text;
        EXPECT_LT(block.fontSize, 100) << c.text;
        // Offers a size one larger, with the size found before as the smallest. If the larger one
        // fitted, it would be kept, so equal sizes show that the first layout didn't shrink too
        // far.
        TextBlock larger = fonts.layout(c.text, sized(block.fontSize + 1, block.fontSize), c.box);
        if (c.wrap) EXPECT_EQ(larger.fontSize, block.fontSize) << c.text << " could be larger";
    }
    EXPECT_EQ(fonts.layout("Play", sized(50, 10), {300, 130}).fontSize, 50);
    // Shrinking ends at the smallest size, even though the text is still too large for the box.
    EXPECT_EQ(fonts.layout("Play and play and play", sized(50, 40), {60, 60}).fontSize, 40);
}

TEST(Text, WhatDoesNotFitAtTheSmallestSizeIsReplacedByAnEllipsis) {
    Fonts fonts;
    constexpr Vec2 box{300, 60};
    for (const std::string word : {"W", "many words ", "one\n", "مرحبا ", "快"})
        for (const bool wrap : {false, true}) {
            std::string text;
            while (text.size() < 600) text += word;
            TextStyle style = sized(40, 20);
            style.wrap = wrap;
            const TextBlock block = fonts.layout(text, style, box);
            EXPECT_NE(seen(block).find("…"), std::string::npos) << word;
            // block.size keeps the measure of the uncut text, so at least one side is larger than
            // the box although the glyphs below stay inside it.
            EXPECT_GT(std::max(block.size.x / box.x, block.size.y / box.y), 1) << "of the whole text: " << word;
            for (const TextBlock::Glyphs::Glyph& glyph : block.glyphs->glyphs) {
                EXPECT_GE(glyph.pen.x, -2) << word;
                // The advance is given for a font size of 1, so it is multiplied by the glyph's
                // size to find the right edge.
                EXPECT_LE(glyph.pen.x + glyph.cluster->advance * glyph.size, box.x + 2) << word;
                EXPECT_LE(glyph.pen.y, box.y + 2) << word;
            }
        }
    EXPECT_EQ(seen(fonts.layout("It fits", sized(40, 20), box)), "Itfits");

    const std::string word = "வாடிக்கையாளர்கள்";
    TextStyle label = sized(40, 30);
    label.wrap = false;
    const std::string shown = seen(fonts.layout(word, label, {150, 60}));
    // Tamil letters take three bytes each in UTF-8, so six bytes are the first two letters; what
    // follows them may already be the ellipsis.
    EXPECT_TRUE(shown.size() > 6 && word.starts_with(shown.substr(0, 6))) << "a joined word is cut, too: " << shown;
    // This hook is global. It has to be cleared at the end of the test, or later tests in the same
    // process would have their texts treated as the game's own.
    isOwnText = [](const std::string&) { return true; };
    // The width at the smallest size allowed for the label. If it were 200, the word would be
    // shown whole in a box of 150 but cut in one of 100.
    const float width = fonts.layout(word, sized(30), {}).size.x;
    EXPECT_EQ(seen(fonts.layout(word, label, {.75f * width, 60})), word) << "a translation may be a little too long";
    EXPECT_NE(seen(fonts.layout(word, label, {.5f * width, 60})), word) << "a player may quote any text";
    isOwnText = nullptr;
}

TEST(Text, AccentsStayNearTheirLine) {
    FontLibrary library("");
    FontFile& font = *library.font("Quicksand-Bold");
    // Height of the picture of one "a" that carries the given number of acute accents, at size
    // 100.
    const auto height = [&](int accents) {
        const std::u32string letter = U"a" + std::u32string(size_t(accents), U'\u0301');
        return library.picture(*library.cluster(font, letter, writingSystemOf('a'), false), 100, 0).height;
    };
    EXPECT_GT(height(1), height(0));
    // Thirty accents must not grow past the height of one line, so a stack of marks can't cover
    // the lines around it.
    EXPECT_LT(height(30), 100 * (font.ascent + font.descent));

    Fonts fonts;  // all of this mark lies too high
    const TextBlock high = fonts.layout("\u06D8 hello", sized(40), {0, 0});
    for (const auto& glyph : high.glyphs->glyphs) {
        const ClusterBitmap picture = fonts.store().library.picture(*glyph.cluster, 100, 0);
        // However little is left of the mark, the buffer has to match its stated width and height,
        // as whoever copies it goes by these.
        EXPECT_EQ(picture.pixels.size(), size_t(picture.width) * size_t(picture.height) * 4);
    }
}

TEST(Text, OnlyParagraphsThatRunToTheLeftBeginAtTheRight) {
    Fonts fonts;
    TextStyle label = sized(40), paragraph = sized(40);
    label.wrap = false;
    // The x of the leftmost glyph. It begins at the width of the box, so the first glyph inside
    // lowers it.
    auto start = [&](const TextStyle& style) {
        float least = 600;
        for (const auto& glyph : fonts.layout("الزبائن", style, {600, 60}).glyphs->glyphs)
            least = std::min(least, glyph.pen.x);
        return least;
    };
    // Both styles have align 0. The label, which doesn't wrap, keeps to the left edge, while the
    // paragraph moves its Arabic word into the right half of the box.
    EXPECT_LT(start(label), 40);
    EXPECT_GT(start(paragraph), 300);
}

TEST(Text, NoPlayerCanStopTheGameWithAText) {
    struct Case {
        const char *begin, *repeated;
    };
    // Processor time, not time on the clock, so a busy machine hardly matters. The budget covers
    // six texts in two boxes each.
    const std::clock_t start = std::clock();
    for (const auto& [begin, repeated] : {Case{"a", "\u0301"},
                                          {"ก", "่"},         // a vowel mark
                                          {"", "្ក"},         // a letter below another
                                          {"", "\u0628"},    // a word without an end
                                          {"", "食味市場"},  // for the dictionary
                                          {"א", "([{"}}) {
        std::string text = begin;
        while (text.size() < 1'000'000) text += repeated;
        // New for each text, so nothing remembered from the one before shortens the work.
        Fonts fonts;
        fonts.language("ja");
        for (const Vec2 box : {Vec2{400, 0}, Vec2{400, 300}}) {
            const TextBlock block = fonts.layout(text, sized(40, 20), box);
            // A million accents on one letter would otherwise be a single cluster, drawn as one
            // huge picture. They have to be split into clusters of fewer than 80 letters.
            for (const TextBlock::Glyphs::Glyph& glyph : block.glyphs->glyphs)
                EXPECT_LT(glyph.cluster->letters.size(), 80) << "a graphics card has no room for it: " << repeated;
        }
    }
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
}

TEST(Text, APlayersNameDoesNotTurnTheSentenceAround) {
    Fonts fonts;
    // A right-to-left override, embedding and isolate, none of them closed. Obeyed, they would
    // reach past the name and mirror the rest of the sentence.
    for (const char* control : {"\u202E", "\u202B", "\u2067"})
        EXPECT_EQ(seen(fonts.layout("Ann" + std::string(control) + " is here!", sized(40), {})), "Annishere!");
}

TEST(Text, TheCursorFollowsTheDirectionOfTheLetters) {
    Fonts fonts;
    // Positions count code points, not bytes, and the one after the last letter is the end of the
    // text. In the Hebrew case position 4 lies inside the number, which stands at the far left,
    // and 2, 1 and 0 follow to its right.
    const struct {
        const char* text;
        std::vector<size_t> fromLeft;  // the letters before which the cursor stands, from left to right
    } cases[] = {
        {"Anna ", {0, 1, 2, 3, 4, 5}},
        {"\u0639\u0644\u064a ", {4, 3, 2, 1, 0}},  // joined letters
        {"\u05d0\u05d1 12", {4, 2, 1, 0}},         // the number runs to the right
        {"e\u0301x", {0, 1, 3}},
    };
    for (const auto& [text, fromLeft] : cases) {
        // Below any valid place, so a cursor at x 0 passes. After that each cursor has to stand
        // further right than the one before.
        float last = -1;
        for (const size_t letter : fromLeft) {
            const Box area = cursorArea(fonts, text, sized(40), {600, 60}, letter);
            EXPECT_GT(area.min.x, last) << text << letter;
            EXPECT_LT(area.min.y, area.max.y);
            last = area.min.x;
        }
    }
    EXPECT_NEAR(cursorArea(fonts, "Anna", sized(40), {600, 60}, 4).min.x, fonts.layout("Anna", sized(40), {}).size.x,
                1);
}

TEST(Text, ReportsWhereLinksAndPicturesAre) {
    Fonts fonts;
    // The box is too narrow for the whole link, so it goes on in a second line and is reported as
    // two areas with the same name.
    TextBlock block = fonts.layout("Visit <link=shop>the big shop</link> <sprite=icon_coin>5", sized(40), {200, 0});
    ASSERT_EQ(block.links.size(), 2u) << "one area for each line";
    EXPECT_EQ(block.links[0].name, "shop");
    EXPECT_GT(block.links[0].area.min.x, 60);
    EXPECT_EQ(block.links[1].area.min.x, 0);
    EXPECT_GE(block.links[1].area.min.y, block.links[0].area.max.y - 1);

    ASSERT_EQ(block.glyphs->sprites.size(), 1u);
    const TextBlock::Glyphs::Glyph& five = block.glyphs->glyphs.back();
    // The picture takes up room like a letter: its right edge meets the pen of the "5" after it.
    EXPECT_NEAR(block.glyphs->sprites[0].area.max.x, five.pen.x, 1);
    EXPECT_TRUE(block.glyphs->sprites[0].area.contains({five.pen.x - 10, five.pen.y - 10}));
}

/// Notes what text draws.
class Notes : public GlyphPainter {
public:
    struct Letter {
        Box area;
        Colour tint;
    };
    std::vector<Letter> letters;
    // What sharpness() returns, so a test can act as a screen with more or fewer pixels for each
    // unit.
    float pixels = 1;

    Atlas& atlas() override { return atlas_; }
    Pictures& pictures() override { return pictures_; }
    float sharpness(const Transform&) const override { return pixels; }
    void letter(const AtlasRegion&, const Transform&, const Box& area, Colour tint) override {
        letters.push_back({area, tint});
    }
    void picture(const Picture&, const Transform&, const Box&, float, const PictureOptions&) override {}
    void box(const Transform&, const Box&, Colour) override {}
    void text(const TextBlock&, const Transform&, Vec2, Colour) override {}
    void triangles(const Picture*, std::span<const MeshVertex>) override {}
    void sort(int, int) override {}
    void beginGroup(int, int) override {}
    void endGroup() override {}
    void beginClip(const Transform&, const Box&) override {}
    void endClip() override {}

private:
    Atlas atlas_;
    Pictures pictures_{"assets/art"};
};

TEST(Text, DrawsOutlinesAroundAndShadowsBelowTheLetters) {
    Fonts fonts;
    Notes notes;
    TextStyle style = sized(120);
    style.face = "display", style.colour = {};
    Colour brown = Colour::hex(0x6E1628);
    for (float pixels : {.5f, 1.f}) {
        notes.pixels = pixels;
        notes.letters.clear();
        drawText(notes, fonts, fonts.layout("H", style.outlined(brown), {}), {}, {0, 0}, {});
        // They come in the order of painting: the shadow first, the outline over it and the letter
        // on top.
        ASSERT_EQ(notes.letters.size(), 3u);
        const auto& [shadow, shadowTint] = notes.letters[0];
        const auto& [outline, outlineTint] = notes.letters[1];
        const auto& [letter, tint] = notes.letters[2];
        EXPECT_EQ(shadowTint, brown);
        EXPECT_EQ(outlineTint, brown);
        EXPECT_EQ(tint, Colour{});
        // Drawn areas have y growing upwards, so the lower shadow has the smaller y.
        EXPECT_NEAR(outline.min.y - shadow.min.y, 7, .01);
        for (float margin : {letter.min.x - outline.min.x, letter.min.y - outline.min.y, outline.max.x - letter.max.x,
                             outline.max.y - letter.max.y})
            EXPECT_NEAR(margin, 10, 2.1 / pixels) << pixels;
        // At one pixel for each unit this expects 87.6 + 2 = 89.6, give or take 3; at half a pixel
        // 91.6, give or take 6.
        EXPECT_NEAR(letter.size().y, 120 * .73 + 2 / pixels, 3 / pixels) << "the capitals of Dosis";
    }
}

/// Other players can write new ones without end.
TEST(Text, WordsThatAreNoLongerUsedLeaveTheMemory) {
    Fonts fonts;
    int written = 0;
    // Lays out the given word followed by twenty that have not occurred before, and returns the
    // cluster of the first glyph. The new words spell a counter in base 32, lowest digit first,
    // with the letters from क on: 1 is ख and 33 is खख.
    const auto firstOf = [&](std::string text) {
        for (int i = 0; i < 20; i++) {
            text += ' ';
            for (int rest = ++written; rest > 0; rest /= 32) {
                const char32_t letter = U'क' + char32_t(rest % 32);
                text += toUtf8({&letter, 1});
            }
        }
        return fonts.layout(text, sized(40), {}).glyphs->glyphs.front().cluster;
    };
    const TextBlock shown = fonts.layout("कल", sized(40), {});
    // Weak pointers, so the test itself doesn't keep the clusters alive.
    const std::weak_ptr<const Cluster> usual = firstOf("घर"), rare = firstOf("दूर");
    // That is 44,000 new words, with "घर" used in each round and "दूर" in none.
    for (int i = 0; i < 2200; i++) firstOf("घर");
    EXPECT_TRUE(rare.expired());
    // Had the cluster been dropped and made anew, lock() would return null and the comparison
    // would fail.
    EXPECT_EQ(firstOf("घर"), usual.lock()) << "it would be measured and drawn again";
    Notes notes;
    drawText(notes, fonts, shown, {}, {0, 0}, {});
    EXPECT_EQ(notes.letters.size(), 1u) << "what is on the screen stays";
}

}  // namespace
}  // namespace engine
