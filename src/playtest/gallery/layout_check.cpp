#include "playtest/gallery/layout_check.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/game.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"

namespace vantorel {
namespace {

constexpr float Tolerance = 2;    // reference pixels
constexpr float Descender = .2f;  // of the font size; boxes for numbers and capitals leave no space for it
constexpr float FaintestVisible = .05f;

/// The bounding box, in the view, of an area in the object's coordinates.
Box inView(const Object& object, const Box& area) {
    const Transform toWorld = object.world(), view = viewTransform();
    const Vec2 first = view.inverse(toWorld(area.min));
    Box bounds{first, first};
    for (Vec2 corner : {Vec2{1, 0}, Vec2{0, 1}, Vec2{1, 1}}) {
        const Vec2 point = view.inverse(toWorld(area.at(corner)));
        bounds.min = {std::min(bounds.min.x, point.x), std::min(bounds.min.y, point.y)};
        bounds.max = {std::max(bounds.max.x, point.x), std::max(bounds.max.y, point.y)};
    }
    return bounds;
}

Box inView(const Object& object) { return inView(object, object.box()); }

/// How far `inner` sticks out of `outer` on each axis; negative when it is inside.
Vec2 overhang(const Box& inner, const Box& outer) {
    return {std::max(outer.min.x - inner.min.x, inner.max.x - outer.max.x),
            std::max(outer.min.y - inner.min.y, inner.max.y - outer.max.y)};
}

bool isVisible(const Object& object) {
    float alpha = 1;
    for (const Object* above = &object; above; above = above->parent())
        if (const auto* group = above->get<Group>(); group && group->enabled()) alpha *= group->alpha;
    return alpha > FaintestVisible && object.world().area() != 0 && isDrawn(object);
}

/// Whether the object is a screen-sized page beside the one that is shown, like those of the map.
bool isOtherPage(const Object& object) {
    const Box bounds = inView(object);
    const Vec2 usable = state<View>().usable(true).size();  // a banner or a notch shrinks the pages
    const Vec2 spare = bounds.size() - DesignedView * std::min(usable.x, usable.y);
    return std::min(spare.x, spare.y) > -Tolerance && !bounds.contains({});
}

/// Says what cuts off `bounds`: a clip above the object, or the edge of the screen.
std::string clipProblem(const Object& object, const Box& bounds) {
    Vec2 counts{1, 1};  // 0 on an axis along which the player can scroll the widget into view
    auto sticksOut = [&](const Box& outer) {
        const Vec2 out = overhang(bounds, outer) * counts;
        return out.x > Tolerance || out.y > Tolerance;
    };
    for (const Object* above = object.parent(); above; above = above->parent()) {
        if (isOtherPage(*above)) return {};
        const auto* list = above->get<ScrollView>();
        if (!list && !above->get<Clip>()) continue;
        if (list) counts = counts * Vec2{list->horizontal ? 0.f : 1.f, list->vertical ? 0.f : 1.f};
        const Box window = inView(*above);
        if (!bounds.overlaps(window)) return {};  // hidden on purpose
        if (sticksOut(window)) return "is cut off by " + above->id();
    }
    const Vec2 half = state<View>().size * .5f;
    return sticksOut({-half, half}) ? "is outside the screen" : "";
}

/// Says which background a text runs out of. A text whose middle is beside the picture is a caption, and is let be.
std::string backgroundProblem(const Object& object, const Box& bounds) {
    for (const Object* above = object.parent(); above && !above->get<ScrollView>(); above = above->parent()) {
        const auto* image = above->get<Image>();
        if (!image || !image->enabled()) continue;
        const Box background = inView(*above);
        const bool runsOut = background.contains(bounds.centre()) && overhang(bounds, background).x > Tolerance;
        return runsOut ? "is wider than its background " + above->id() : "";
    }
    return {};
}

std::string fitProblem(const TextBlock& block) {
    if (block.brokenWord) return "is broken in the middle of a word";
    const Vec2 out = overhang(block.bounds, {{}, block.box});
    if (out.x > Tolerance) return "is too wide for its box";
    if (out.y > Tolerance + Descender * block.fontSize) return "is too high for its box";
    return {};
}

std::string sentence(const std::string& subject, const std::string& problem) {
    return problem.empty() ? "" : subject + " " + problem;
}

CheckedWidget check(Text& text) {
    const Object& object = text.object();
    const TextBlock& block = text.block();
    const Vec2 upperLeft = object.box().at({0, 1}), toUnits = Vec2{1, -1} / pixelsPerUnit(object);
    const Box bounds = inView(object, {upperLeft + block.bounds.min * toUnits, upperLeft + block.bounds.max * toUnits});

    std::string name = object.path() + ": the text \"" + text.text + "\"";
    std::ranges::replace(name, '\n', ' ');
    const float scale = std::abs(object.world().scale().y / viewTransform().scale().y) / pixelsPerUnit(object);
    std::string position = clipProblem(object, bounds);
    if (position.empty()) position = backgroundProblem(object, bounds);
    return {&text, inView(object).centre(), sentence(name, fitProblem(block)), sentence(name, position),
            name,  block.fontSize * scale};
}

CheckedWidget check(Pressable& button) {
    const Object& object = button.object();
    const Box bounds = inView(object);
    const Vec2 half = state<View>().size * .5f, margin = overhang({-half, half}, bounds);
    const bool isBackdrop = margin.x <= Tolerance && margin.y <= Tolerance;  // "tap anywhere"
    const std::string problem = isBackdrop ? "" : clipProblem(object, bounds);
    return {&button, bounds.centre(), {}, sentence(object.path() + ": the button", problem), {}, 0};
}

}  // namespace

CheckedWidget checkText(Text& text) { return check(text); }

bool isDrawn(const Object& object) {
    for (const Object* above = &object; above; above = above->parent())
        if (const auto* canvas = above->get<Canvas>(); canvas && !canvas->enabled()) return false;
    return object.activeInTree();
}

std::vector<CheckedWidget> checkLayout() {
    std::vector<CheckedWidget> widgets;
    for (Text* text : findAll<Text>())
        if (text->running() && !text->text.empty() && isVisible(text->object())) widgets.push_back(check(*text));
    for (Pressable* button : findAll<Pressable>())
        if (button->running() && isVisible(button->object())) widgets.push_back(check(*button));
    return widgets;
}

}  // namespace vantorel
