// What Fonts keeps between two frames; shared by laying out and drawing.
#pragma once
#include <unordered_map>

#include "engine/draw/atlas.h"
#include "engine/draw/lettering.h"
#include "engine/draw/markup.h"
#include "engine/draw/text.h"

namespace engine {

struct TextBlock::Glyphs {
    struct Glyph {
        const Sign* sign;
        Vec2 pen;  // on the baseline, from the upper left corner of the box, y down
        float size;
        Colour colour;
    };
    struct Sprite {
        std::string name;
        Box area;  // y down
    };
    std::vector<Glyph> glyphs;
    std::vector<Sprite> sprites;
    Colour outline;
    float outlineWidth = 0;
    Vec2 shadow;
};

struct Fonts::Store {
    struct Question {
        std::string text;
        TextStyle style;
        Vec2 box;
        bool operator==(const Question&) const = default;
    };
    struct Hash {
        size_t operator()(const Question&) const;
    };
    using Answers = std::unordered_map<Question, TextBlock, Hash>;

    /// A sign in the atlas at one size and outline.
    struct Drawn {
        AtlasPlace place;
        unsigned generation = 0;
        Vec2 offset, size;  // in pixels
    };

    explicit Store(const std::string& folder) : lettering(folder) {}

    Lettering lettering;
    Answers recent, older;  // answers not asked for in a long time fall out with `older`
    std::unordered_map<uint64_t, Drawn> drawn;
    Markup markup;
};

}  // namespace engine
