#include "engine/draw/text.h"

#include <fribidi.h>

#include <optional>
#include <utility>

#include "engine/draw/cursor_area.h"
#include "engine/draw/own_texts.h"
#include "engine/draw/text_store.h"

namespace engine {
namespace {

constexpr float SpriteSide = 1.2f, SpriteMiddle = .35f;    // of the font's size; the middle of the capitals
constexpr float LetterAscent = .75f, LetterDescent = .2f;  // of the font's size: how far usual letters reach
constexpr float WidthSlack = .01f;                         // sums of widths differ in the last digits
constexpr float MiddleToBaseline = .33f;                   // of the font's size, at least
constexpr float TwoLinesPart = .88f;                       // of the height of a box that was made for a single line
constexpr float TwoLinesHeight = .85f;                     // the line height of a label that needs two lines

/// An unbreakable unit of a line: a letter, a joined word, a space, a picture.
struct Part {
    SharedCluster cluster;
    char32_t letter = 0;  // its first
    size_t first = 0;     // the index of that
    int span = 0;
    FriBidiLevel level = 0;
    bool breakBefore = false, space = false;
    float size = 1;                  // as a fraction of the text's size
    float kerning = 0, advance = 0;  // for a text of size 1
    float ascent = 0, descent = 0;   // likewise
};

struct Line {
    size_t first, last;
    float width, ascent, descent;
};

bool isLineEnd(char32_t c) { return c == '\n' || c == 0x2028 || c == 0x2029; }
constexpr char32_t BreakHere = 0x200B;  // a space without width
bool isSpace(char32_t c) {
    return c == ' ' || c == '\t' || c == BreakHere || c == 0x3000 || (c >= 0x2000 && c <= 0x200A && c != 0x2007);
}
bool isInvisible(char32_t c) {
    return (c < ' ' && c != '\t' && c != '\n') || (c >= 0x7F && c < 0xA0) || c == 0xAD ||
           (c >= 0x200C && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) || (c >= 0x2060 && c <= 0x206F) ||
           (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}
bool staysWithLast(char32_t c) { return std::u32string_view(U"!?:;,.%)]}»›”’…").find(c) != std::u32string_view::npos; }
bool keepsNext(char32_t c) { return std::u32string_view(U"([{«‹“‘¿¡").find(c) != std::u32string_view::npos; }
bool isSpaceless(const WritingSystem* system) { return system && system->spaceless; }
/// Slavic languages put no one-letter word at the end of a line, such as "w" or "и".
bool keepsLittleWords(std::string_view language) { return language == "pl" || language == "ru" || language == "uk"; }

/// Returns how many more letters run to the left than to the right.
int leftwardLetters(const std::u32string& letters) {
    int more = 0;
    for (const char32_t letter : letters)
        if (const FriBidiCharType type = fribidi_get_bidi_type(letter); FRIBIDI_IS_LETTER(type))
            more += FRIBIDI_IS_RTL(type) ? 1 : -1;
    return more;
}

/// Makes one number of "4-1" or "3 / 5", so that it runs to the right inside a paragraph that runs to the left.
void joinNumbers(const std::u32string& letters, std::vector<FriBidiCharType>& types) {
    for (size_t i = 1; i < letters.size(); i++) {
        if (types[i - 1] != FRIBIDI_TYPE_EN) continue;
        for (std::u32string_view sign : {U"-", U"/", U" / "})
            if (const size_t next = i + sign.size();
                next < letters.size() && types[next] == FRIBIDI_TYPE_EN && letters.compare(i, sign.size(), sign) == 0)
                std::fill_n(&types[i], sign.size(), FRIBIDI_TYPE_EN);
    }
}

class TextLayout {
public:
    TextLayout(Fonts::Store& store, const std::string& text, const TextStyle& style, Vec2 box, bool rightToLeftLanguage)
        : library_(store.library),
          markup_(store.markup),
          text_(text),
          style_(style),
          box_(box),
          rightToLeft_(rightToLeftLanguage),
          keepsLittleWords_(keepsLittleWords(store.library.language)) {
        if (std::ranges::any_of(markup_.letters, [](char32_t c) { return isSpaceless(writingSystemOf(c)); }))
            wordBreaks_ = store.wordBreaks.find(markup_.letters);
    }

    TextBlock run() {
        chooseFont();
        if (!usual_ || style_.size <= 0) {
            TextBlock nothing;
            nothing.box = box_, nothing.fontSize = style_.size;
            return nothing;
        }
        readDirections();
        cutIntoParts();
        float size = bestSize();
        if (!style_.wrap) size = tryTwoLines(size);
        const bool wordsFit = breakLines(lineWidth(size), true);
        if (style_.align == .5f && wraps() && box_.x > 0) balanceLines(size);
        TextBlock block = place(size);
        block.brokenWord = !wordsFit;
        // The sizes stay those of the whole text, so that a check of the layout notices it.
        if (style_.smallest > 0 && shorten(size)) block.glyphs = place(size).glyphs;
        return block;
    }

    /// See cursorArea().
    Box cursor(size_t letter) {
        cursorLetter_ = letter;
        run();
        return cursor_;
    }

private:
    /// One text has one face: if it can't write all of the letters, another takes over completely.
    void chooseFont() {
        usual_ = library_.font(style_.face == "display" ? "Dosis-ExtraBold" : "Quicksand-Bold");
        for (char32_t letter : markup_.letters)
            if (const WritingSystem* system = writingSystemOf(letter); system && (!usual_ || !usual_->has(letter))) {
                if (FontFile* other = library_.font("NotoSans-Bold")) usual_ = other;
                break;
            }
        if (!usual_) usual_ = library_.fontFor('0', nullptr, nullptr);
    }

    void readDirections() {
        const std::u32string& letters = markup_.letters;
        levels_.assign(letters.size(), 0);
        if (style_.ownDirection && leftwardLetters(letters) != 0) rightToLeft_ = false;
        if (std::none_of(letters.begin(), letters.end(), [](char32_t c) { return c >= 0x590; })) return;
        std::vector<FriBidiChar> all(letters.begin(), letters.end());
        std::vector<FriBidiCharType> types(all.size());
        std::vector<FriBidiBracketType> brackets(all.size());
        fribidi_get_bidi_types(all.data(), FriBidiStrIndex(all.size()), types.data());
        fribidi_get_bracket_types(all.data(), FriBidiStrIndex(all.size()), types.data(), brackets.data());

        // These controls would also turn around what follows a player's name.
        const auto turnsLetters = [](FriBidiCharType type) {
            return FRIBIDI_IS_EXPLICIT(type) || FRIBIDI_IS_ISOLATE(type);
        };
        std::ranges::replace_if(types, turnsLetters, FRIBIDI_TYPE_BN);

        // A paragraph runs to the left if the language does. In other languages, its letters decide by majority.
        rightToLeft_ |= runsToTheLeft(letters);
        joinNumbers(letters, types);

        for (size_t from = 0; from < letters.size();) {
            size_t to = from;
            while (to < letters.size() && !isLineEnd(letters[to])) to++;
            FriBidiParType direction = rightToLeft_ ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
            if (to > from && !fribidi_get_par_embedding_levels_ex(
                                 &types[from], &brackets[from], FriBidiStrIndex(to - from), &direction, &levels_[from]))
                std::fill(levels_.begin() + from, levels_.begin() + to, FriBidiLevel(rightToLeft_));
            from = to + 1;
        }
    }

    void cutIntoParts() {
        const std::u32string& letters = markup_.letters;
        for (size_t i = 0; i < letters.size();) {
            char32_t c = letters[i];
            if (isInvisible(c)) {
                i++;
                continue;
            }
            Part part;
            part.letter = c, part.first = i, part.span = markup_.span[i], part.level = levels_[i],
            part.space = isSpace(c);
            const Markup::Span& span = markup_.spans[part.span];
            if (span.size > 0) part.size = span.size / style_.size;
            const WritingSystem* system = writingSystemOf(c);
            FontFile* font = usual_;
            size_t end = i + 1;
            if (c == Markup::SpriteLetter && !span.sprite.empty()) {
                part.advance = SpriteSide * part.size;
            } else if (!isLineEnd(c) && c != BreakHere) {
                font = library_.fontFor(c, system, usual_);
                end = clusterEnd(i, system);
                part.cluster = cluster(*font, std::u32string_view(letters).substr(i, end - i), system, part.level & 1);
                part.advance = part.cluster->advance * part.size;
            }
            part.ascent = font->ascent * part.size, part.descent = font->descent * part.size;
            if (!parts_.empty()) join(parts_.back(), part, system);
            if (!parts_.empty() && (isSpaceless(system) || isSpaceless(writingSystemOf(parts_.back().letter))))
                part.breakBefore = wordBreaks_[i] && !part.space;
            parts_.push_back(std::move(part));
            i = end;
        }
    }

    /// A letter takes its marks along, and in joined scripts the rest of its word.
    size_t clusterEnd(size_t begin, const WritingSystem* system) const {
        constexpr char32_t apart = 0x200C;  // between letters that don't join although they could
        constexpr size_t longest = 40;      // a graphics card has no room for the picture of an endless word
        size_t end = begin + 1;
        auto belongs = [&](char32_t c) {
            return isMark(c) || (system && system->joined && (writingSystemOf(c) == system || c == apart));
        };
        while (end < markup_.letters.size() && markup_.span[end] == markup_.span[begin] &&
               levels_[end] == levels_[begin] && belongs(markup_.letters[end]) &&
               (end - begin < longest || isMark(markup_.letters[end])) && !(isSpaceless(system) && wordBreaks_[end]))
            end++;
        return end;
    }

    SharedCluster cluster(FontFile& font, std::u32string_view letters, const WritingSystem* system, bool rightToLeft) {
        if (system) return library_.cluster(font, letters, system, rightToLeft);
        FriBidiChar single = letters[0] == '\t' ? ' ' : letters[0];
        if (rightToLeft) fribidi_get_mirror_char(single, &single);
        if (single == letters[0]) return library_.cluster(font, letters, system, false);
        char32_t other = single;
        return library_.cluster(font, {&other, 1}, system, false);
    }

    void join(const Part& last, Part& part, const WritingSystem* system) {
        if (last.cluster && part.cluster && last.span == part.span)
            part.kerning = library_.kerning(*last.cluster, *part.cluster) * part.size;
        bool hyphen = last.letter == '-' && system;
        part.breakBefore =
            !part.space && (last.space || hyphen) && !staysWithLast(part.letter) && !keepsNext(last.letter);
    }

    bool wraps() const { return style_.wrap || onTwoLines_; }
    float lineWidth(float size) const { return wraps() && box_.x > 0 ? box_.x / size + WidthSlack : 1e9f; }
    float lineHeight() const { return onTwoLines_ ? std::min(style_.lineHeight, TwoLinesHeight) : style_.lineHeight; }

    /// Fills lines_ and returns whether every word fits the line width, which is given for font size 1.
    /// A word that is too long is broken; a joined word only when `splitJoined` is set.
    bool breakLines(float lineWidth, bool splitJoined) {
        bool whole = true;
        lines_.clear();
        Line line{0, 0, 0, 0, 0};
        float pen = 0;
        size_t lastBreak = 0, poorBreak = 0;  // where the line may end, and where it does if there is no other place
        auto end = [&](size_t last, size_t next) {
            line.last = last;
            while (line.last > line.first && parts_[line.last - 1].space) line.last--;
            line.width = line.ascent = line.descent = 0;
            for (size_t i = line.first; i < line.last; i++) {
                line.width += parts_[i].advance + (i > line.first ? parts_[i].kerning : 0);
                line.ascent = std::max(line.ascent, parts_[i].ascent);
                line.descent = std::max(line.descent, parts_[i].descent);
            }
            if (line.last == line.first) line.ascent = usual_->ascent, line.descent = usual_->descent;
            lines_.push_back(line);
            line.first = lastBreak = next;
            pen = 0;
        };
        for (size_t i = 0; i < parts_.size(); i++) {
            if (isLineEnd(parts_[i].letter)) {
                end(i, i + 1);
                continue;
            }
            if (parts_[i].breakBefore && i > line.first && !(onTwoLines_ && isBesideNumber(i)))
                (isPoorBreak(i) ? poorBreak : lastBreak) = i;
            pen += parts_[i].advance + (i > line.first ? parts_[i].kerning : 0);
            if (pen <= lineWidth || parts_[i].space) continue;
            if (lastBreak <= line.first) lastBreak = poorBreak;
            if (lastBreak > line.first) {
                i = lastBreak;
                end(lastBreak, lastBreak);
                i--;  // once more, at the start of the new line
            } else {
                whole = false;
                if (splitJoined && i == line.first && split(i)) {
                    pen = 0;
                    i--;
                } else if (i > line.first) {
                    end(i, i);
                    i--;
                }
            }
        }
        end(parts_.size(), parts_.size());
        return whole;
    }

    /// A dash between words belongs to the end of a line.
    bool isPoorBreak(size_t i) const {
        const bool isDash = parts_[i].letter == U'—' || parts_[i].letter == U'–';
        return isDash || isBesideShortPiece(i) || (keepsLittleWords_ && followsLetter(i));
    }

    /// Whether a hyphen before this letter joins a short piece to its word, as in "e-mail" and "Connecte-toi".
    bool isBesideShortPiece(size_t i) const {
        if (i < 2 || parts_[i - 1].letter != '-') return false;
        constexpr size_t shortPiece = 3;
        const auto isLetter = [&](size_t at) { return writingSystemOf(parts_[at].letter) != nullptr; };
        size_t end = i;
        while (end < parts_.size() && isLetter(end)) end++;
        return end - i <= shortPiece || i == 2 || !isLetter(i - 3);
    }

    /// Whether the word before this one has a single letter.
    bool followsLetter(size_t i) const {
        const auto isWordsStart = [&](size_t at) {
            return at == 0 || parts_[at - 1].space || isLineEnd(parts_[at - 1].letter);
        };
        return i > 1 && parts_[i - 1].space && writingSystemOf(parts_[i - 2].letter) && isWordsStart(i - 2);
    }

    /// "13 h 59 min" and "Level 4" stay together in a label.
    bool isBesideNumber(size_t i) const {
        const auto isDigit = [](char32_t c) { return c >= '0' && c <= '9'; };
        while (i > 0 && parts_[i - 1].space) i--;
        size_t next = i;
        while (next < parts_.size() && parts_[next].space) next++;
        return (i > 0 && isDigit(parts_[i - 1].letter)) || (next < parts_.size() && isDigit(parts_[next].letter));
    }

    /// Centred lines look best about equally long, without a last word by itself.
    void balanceLines(float size) {
        constexpr size_t most = 6;  // longer texts are not balanced
        size_t count = lines_.size();
        if (count < 2 || count > most) return;
        float narrow = 0, wide = lineWidth(size);
        for (int step = 0; step < 7; step++) {
            float middle = (narrow + wide) / 2;
            if (breakLines(middle, false) && lines_.size() == count)
                wide = middle;
            else
                narrow = middle;
        }
        breakLines(wide, true);
    }

    /// Halves a joined word that is wider than a line.
    bool split(size_t index) {
        Part first = parts_[index];
        if (!first.cluster || first.cluster->letters.size() < 2) return false;
        std::u32string_view letters = first.cluster->letters;
        size_t middle = letters.size() / 2;
        while (middle < letters.size() && isMark(letters[middle])) middle++;
        if (middle == letters.size()) return false;
        Part second = first;
        auto set = [&](Part& part, std::u32string_view half) {
            part.cluster =
                library_.cluster(*first.cluster->font, half, first.cluster->system, first.cluster->rightToLeft);
            part.letter = half[0];
            part.advance = part.cluster->advance * part.size;
        };
        set(first, letters.substr(0, middle)), set(second, letters.substr(middle));
        second.first += middle;
        second.breakBefore = false, second.kerning = 0;
        parts_[index] = first;
        parts_.insert(parts_.begin() + index + 1, second);
        return true;
    }

    Vec2 extent() const {
        Vec2 extent;
        for (const Line& line : lines_) {
            float height = line.ascent + line.descent;
            extent.x = std::max(extent.x, line.width);
            extent.y += &line == &lines_.front() ? height : height * lineHeight();
        }
        return extent;
    }

    bool fits(float size) {
        if (!breakLines(lineWidth(size), false)) return false;
        float outline = 2 * style_.outlineWidth / style_.size;
        Vec2 needed = extent() + Vec2{outline, 0};
        return (box_.x <= 0 || needed.x <= box_.x / size + WidthSlack) &&
               (box_.y <= 0 || needed.y <= box_.y * (onTwoLines_ ? TwoLinesPart : 1) / size + WidthSlack);
    }

    /// Tries whole sizes only, so that shrunk texts share their glyphs in the atlas.
    float bestSize() {
        if (style_.smallest <= 0 || style_.smallest >= style_.size || fits(style_.size)) return style_.size;
        int low = int(std::ceil(style_.smallest)), high = int(std::ceil(style_.size)) - 1;
        while (low < high) {
            int middle = (low + high + 1) / 2;
            if (fits(float(middle)))
                low = middle;
            else
                high = middle - 1;
        }
        return std::max(float(low), style_.smallest);
    }

    /// A long label, such as a translated button, is easier to read on two lines than in small letters. One at the top
    /// of its box shares the box with something else.
    float tryTwoLines(float size) {
        constexpr float Small = .75f, WorthIt = 1.2f;  // compared with the wanted size, and with a single line
        if (size >= style_.size * Small || box_.x <= 0 || box_.y <= 0 || style_.verticalAlign != .5f) return size;
        const bool fitsOneLine = fits(size);
        onTwoLines_ = true;
        const float larger = bestSize();
        onTwoLines_ = fits(larger) && lines_.size() == 2 && (larger >= size * WorthIt || !fitsOneLine);
        return onTwoLines_ ? larger : size;
    }

    /// Leaves out what doesn't fit the box, and puts an ellipsis there. Returns whether the text was too long. Texts of
    /// other players may have any length.
    bool shorten(float size) {
        const auto isTooWide = [&](const Line& line) { return box_.x > 0 && (line.width - 1) * size > box_.x; };
        if (!(lines_.size() > 1 && isTooHigh(size)) && std::ranges::none_of(lines_, isTooWide)) return false;
        constexpr float Spared = 1.5f;  // of the box; a player's slogan may quote a long text of the game
        const Vec2 whole = extent() * size;
        const bool isLittle = (box_.x <= 0 || whole.x < Spared * box_.x) && (box_.y <= 0 || whole.y < Spared * box_.y);
        if (isLittle && isOwnText && isOwnText(text_)) return false;
        const size_t all = lines_.size();
        while (lines_.size() > 1 && isTooHigh(size)) lines_.pop_back();
        if (lines_.size() < all) endWithEllipsis(lines_.size() - 1, size);
        for (size_t i = 0; i < lines_.size(); i++)
            if (isTooWide(lines_[i])) endWithEllipsis(i, size);
        return true;
    }

    bool isTooHigh(float size) const {
        constexpr float Unseen = 2;  // reference pixels
        if (box_.y <= 0) return false;
        const float top = firstBaseline(size) - LetterAscent * size, bottom = lastBaseline(size) + LetterDescent * size;
        return std::max(-top, bottom - box_.y) > Unseen + LetterDescent * size;
    }

    /// Something follows the line, or it is too long itself.
    void endWithEllipsis(size_t index, float size) {
        constexpr char32_t ellipsis = 0x2026;
        Line& line = lines_[index];
        Part dots;
        dots.letter = ellipsis, dots.level = FriBidiLevel(rightToLeft_);
        FontFile* const font = library_.fontFor(ellipsis, nullptr, usual_);
        dots.cluster = library_.cluster(*font, {&ellipsis, 1}, nullptr, false);
        dots.advance = dots.cluster->advance;
        const float room = box_.x > 0 ? box_.x / size - dots.advance : 1e9f;
        while (line.last > line.first && (line.width > room || parts_[line.last - 1].space)) {
            const size_t last = line.last - 1;
            const float before = parts_[last].advance;
            if (!parts_[last].space && split(last)) {  // a joined word is cut too
                line.width += parts_[last].advance - before;
                for (size_t i = index + 1; i < lines_.size(); i++) lines_[i].first++, lines_[i].last++;
            } else {
                line.last--;
                line.width -= before + (last > line.first ? parts_[last].kerning : 0);
            }
        }
        if (line.last > line.first) dots.span = parts_[line.last - 1].span;
        line.width += dots.advance;
        parts_[line.last++] = dots;
    }

    float top(float size) const {
        const float height = extent().y * size;
        const float above = ((box_.y > 0 ? box_.y : height) - height) * (1 - style_.verticalAlign);
        if (style_.verticalAlign != .5f) return above;
        // Fonts with little room above their letters would sit too high.
        return above + size * std::max(0.f, MiddleToBaseline - (lines_.front().ascent - lines_.back().descent) / 2);
    }
    float firstBaseline(float size) const { return top(size) + lines_.front().ascent * size; }
    float lastBaseline(float size) const { return top(size) + (extent().y - lines_.back().descent) * size; }

    TextBlock place(float size) {
        TextBlock block;
        block.size = extent() * size;
        block.box = {box_.x > 0 ? box_.x : block.size.x, box_.y > 0 ? box_.y : block.size.y};
        block.fontSize = size;
        block.lines = int(lines_.size());
        auto glyphs = std::make_shared<TextBlock::Glyphs>();
        glyphs->glyphs.reserve(parts_.size());
        glyphs->outline = style_.outline;
        glyphs->shadowColour = style_.shadowColour.a > 0 ? style_.shadowColour : style_.outline;
        glyphs->outlineWidth = style_.outlineWidth * size / style_.size;
        if (style_.outlineWidth > 0) glyphs->outlineWidth = std::max(glyphs->outlineWidth, std::min(size / 9, 3.5f));
        glyphs->shadow = style_.shadow * (size / style_.size);

        float align = rightToLeft_ && style_.wrap ? 1 - style_.align : style_.align;
        float top = this->top(size);
        for (const Line& line : lines_) {
            float height = (line.ascent + line.descent) * size, step = height;
            if (&line != &lines_.front()) step *= lineHeight();
            float baseline = top + step - line.descent * size;
            float x = (block.box.x - line.width * size) * align;
            if (cursorLetter_ && &line == &lines_.front()) setCursor(x, baseline, size);
            if (&line == &lines_.front()) block.bounds = {{x, baseline - LetterAscent * size}, {x, 0}};
            block.bounds.min.x = std::min(block.bounds.min.x, x);
            block.bounds.max = {std::max(block.bounds.max.x, x + line.width * size), baseline + LetterDescent * size};
            for (size_t i : order(line)) {
                const Part& part = parts_[i];
                if (i > line.first) x += part.kerning * size;
                float width = part.advance * size, side = SpriteSide * part.size * size;
                const Markup::Span& span = markup_.spans[part.span];
                if (part.cluster && !part.space)
                    glyphs->glyphs.push_back(
                        {part.cluster, {x, baseline}, part.size * size, span.coloured ? span.colour : style_.colour});
                if (!part.cluster && !span.sprite.empty()) {
                    float middle = baseline - SpriteMiddle * part.size * size;
                    glyphs->sprites.push_back({span.sprite, {{x, middle - side / 2}, {x + side, middle + side / 2}}});
                }
                if (!span.link.empty())
                    addLink(block, span.link,
                            {{x, baseline - line.ascent * size}, {x + width, baseline + line.descent * size}});
                if (cursorLetter_) placeCursor(part, x, baseline, size);
                x += width;
            }
            if (cursorLetter_) placeCursorBehind(line, baseline, size);
            top += step;
        }
        block.glyphs = std::move(glyphs);
        return block;
    }

    /// Moves the cursor to its place in this part, if it stands there. It stands behind the letter before it, because
    /// that is the one just typed.
    void placeCursor(const Part& part, float x, float baseline, float size) {
        const size_t letter = *cursorLetter_ > 0 ? *cursorLetter_ - 1 : 0;
        if (letter < part.first || part.first < cursorPart_) return;
        cursorPart_ = part.first;
        float passed = *cursorLetter_ > 0 ? part.advance : 0;
        if (const size_t count = *cursorLetter_ - part.first; part.cluster && count < part.cluster->letters.size()) {
            const std::u32string_view before = std::u32string_view(part.cluster->letters).substr(0, count);
            const auto& [font, letters, system, rightToLeft, advance, number] = *part.cluster;
            passed = before.empty() ? 0 : library_.cluster(*font, before, system, rightToLeft)->advance * part.size;
        }
        setCursor(x + (part.level & 1 ? part.advance - passed : passed) * size, baseline, size);
    }

    /// The spaces at the end of a line have no place in it, but the cursor moves past them.
    void placeCursorBehind(const Line& line, float baseline, float size) {
        for (size_t i = line.last; i < parts_.size() && parts_[i].space && parts_[i].first < *cursorLetter_; i++) {
            const float passed = parts_[i].advance * size;
            setCursor(cursor_.min.x + (rightToLeft_ ? -passed : passed), baseline, size);
        }
    }

    void setCursor(float x, float baseline, float size) {
        cursor_ = {{x, baseline - LetterAscent * size}, {x, baseline + LetterDescent * size}};
    }

    static void addLink(TextBlock& block, const std::string& name, Box area) {
        if (!block.links.empty()) {
            TextBlock::Link& last = block.links.back();
            if (last.name == name && last.area.min.y == area.min.y && std::abs(last.area.max.x - area.min.x) < 1) {
                last.area.max.x = area.max.x;
                return;
            }
        }
        block.links.push_back({name, area});
    }

    /// The line's parts from left to right.
    const std::vector<size_t>& order(const Line& line) {
        order_.clear();
        FriBidiLevel highest = 0;
        for (size_t i = line.first; i < line.last; i++) {
            order_.push_back(i);
            highest = std::max(highest, parts_[i].level);
        }
        for (FriBidiLevel level = highest; level > 0; level--)
            for (size_t from = 0; from < order_.size();) {
                auto inside = [&](size_t i) { return i < order_.size() && parts_[order_[i]].level >= level; };
                size_t to = from;
                while (inside(to)) to++;
                std::reverse(order_.begin() + from, order_.begin() + to);
                from = to + 1;
            }
        return order_;
    }

    FontLibrary& library_;
    const Markup& markup_;
    const std::string& text_;
    const TextStyle& style_;
    Vec2 box_;
    bool rightToLeft_, keepsLittleWords_;
    FontFile* usual_ = nullptr;
    std::vector<FriBidiLevel> levels_;
    std::vector<bool> wordBreaks_;  // for texts in scripts without spaces: whether a line may break before a letter
    std::vector<Part> parts_;
    std::vector<Line> lines_;
    bool onTwoLines_ = false;  // see tryTwoLines
    std::vector<size_t> order_;
    std::optional<size_t> cursorLetter_;
    size_t cursorPart_ = 0;  // the first letter of the part in which the cursor stands
    Box cursor_{};
};

}  // namespace

TextStyle TextStyle::outlined(Colour outlineColour) const {
    TextStyle style = *this;
    style.outline = outlineColour;
    style.outlineWidth = size / 12;
    style.shadow = {0, -.7f * style.outlineWidth};
    return style;
}

Fonts::Fonts(const std::string& folder) : store_(std::make_unique<Store>(folder)) {}
Fonts::~Fonts() = default;

size_t Fonts::Store::Hash::operator()(const LayoutKey& key) const {
    size_t hash = std::hash<std::string>()(key.text);
    for (float value : {key.style.size, key.style.colour.r, key.style.colour.g, key.style.align, key.box.x, key.box.y})
        hash = hash * 31 + std::hash<float>()(value);
    return hash;
}

TextBlock Fonts::layout(const std::string& text, const TextStyle& style, Vec2 box) {
    const auto [block, isNew] = store_->layouts.findOrAdd({text, style, box});
    if (isNew) {
        store_->markup.read(text, style.markup);
        block = TextLayout(*store_, text, style, box, isRightToLeft()).run();
    }
    return block;
}

Box cursorArea(Fonts& fonts, const std::string& text, const TextStyle& style, Vec2 box, size_t letter) {
    fonts.store().markup.read(text, style.markup);
    return TextLayout(fonts.store(), text, style, box, fonts.isRightToLeft()).cursor(letter);
}

bool runsToTheLeft(const std::u32string& letters) { return leftwardLetters(letters) > 0; }

void Fonts::language(const std::string& code) {
    if (store_->library.language == code) return;
    store_->library.language = code;
    store_->wordBreaks.language(code);
    store_->layouts.clear();
}

bool Fonts::isRightToLeft() const {
    const std::string& code = store_->library.language;
    return code == "ar" || code == "fa" || code == "he" || code == "ur";
}

}  // namespace engine
