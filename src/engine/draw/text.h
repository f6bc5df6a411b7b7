// Text layout: measures a text and breaks it into lines without a renderer. The Painter draws the result.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/base/math.h"

namespace engine {

struct TextStyle {
    std::string face = "text";  // "text" for sentences, "display" for titles, buttons and numbers
    float size = 36;            // of the font, in reference pixels; capitals are about 0.7 of it high
    float smallest = 0;         // best fit: shrink as far as this to fit the box; 0 keeps the size
    Colour colour = Colour::hex(0x4A2030);
    Colour outline{0, 0, 0, 0};
    float outlineWidth = 0;
    Vec2 shadow;                             // the offset of a second copy of the outline; {0, -4} is below
    Colour shadowColour{0, 0, 0, 0};         // transparent: the outline's colour
    float align = .5f, verticalAlign = .5f;  // 0 left or bottom, .5 middle, 1 right or top
    bool wrap = true;                        // wrapped text mirrors `align` in a right-to-left language
    float lineHeight = 1;
    bool markup = false;        // true: the text may hold tags, see Fonts
    bool ownDirection = false;  // true: its letters decide whether it runs to the left, in every language
    bool operator==(const TextStyle&) const = default;

    /// Returns this style with an outline and a shadow in proportion to the font size.
    TextStyle outlined(Colour) const;
};

/// A laid-out text: lines of positioned glyphs. It is valid as long as the Fonts that returned it.
struct TextBlock {
    Vec2 size;           // of the lines together
    Vec2 box;            // the given box; a side without a limit is as long as the text
    float fontSize = 0;  // after best fit
    int lines = 0;
    Box bounds;  // of the letters, without the font's spacing above and below; from the box's upper left corner, y down
    bool brokenWord = false;  // a word was wider than the box and continues on the next line
    struct Link {
        std::string name;
        Box area;  // from the upper left corner of the box, y down; one for each line that the link touches
    };
    std::vector<Link> links;
    struct Glyphs;
    std::shared_ptr<const Glyphs> glyphs;
};

/// Lays `text` out in a box; a zero side sets no limit. With TextStyle::markup it understands <color=#F4574A>, <b>,
/// <size=40>, <sprite=icon_coin> and <link=name>, each with its closing tag where it has one; any other angle bracket
/// is text. <b> changes nothing to see: both faces are bold.
/// It chooses the font by writing system, and shapes, reorders and mirrors as that requires. Results are cached.
class Fonts {
public:
    /// Fonts are looked for in `folder`, then among those of the system.
    explicit Fonts(const std::string& folder = "assets/fonts");
    ~Fonts();
    TextBlock layout(const std::string& text, const TextStyle&, Vec2 box);
    /// Selects the direction of paragraphs ("ar", "fa" and others) and the forms of Han characters ("ja", "ko", "zh"
    /// or "zh-Hant").
    void language(const std::string& code);
    bool isRightToLeft() const;

    struct Store;
    Store& store() { return *store_; }

private:
    std::unique_ptr<Store> store_;
};

}  // namespace engine
