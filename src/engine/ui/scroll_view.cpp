#include "engine/ui/scroll_view.h"

#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(ScrollView)

namespace {
constexpr float Friction = 4;     // a glide loses most of its speed in a quarter of a second
constexpr float Pull = 14;        // back from beyond an end
constexpr float WheelStep = 140;  // pixels for each notch
constexpr float WheelSeconds = .18f;
}  // namespace

Box ScrollView::contentBox() const {
    Box box = content->box();
    Vec2 at = content->localPosition();
    return {at + box.min * content->scale, at + box.max * content->scale};
}

Vec2 ScrollView::room() const {
    if (!content) return {};
    Vec2 more = contentBox().size() - object().box().size();
    return {horizontal ? std::max(0.f, more.x) : 0, vertical ? std::max(0.f, more.y) : 0};
}

Vec2 ScrollView::wayBack(const Box& inner) const {
    Box window = object().box();
    Vec2 more = room(), way;
    // Content that is shorter than the window stays at its left and top.
    if (horizontal) way.x = std::clamp(inner.min.x, window.min.x - more.x, window.min.x) - inner.min.x;
    if (vertical) way.y = std::clamp(inner.max.y, window.max.y, window.max.y + more.y) - inner.max.y;
    return way;
}

void ScrollView::moveBy(Vec2 way) {
    if (way == Vec2{}) return;
    content->position += way;
    scrolled.raise();
}

Vec2 ScrollView::part() const {
    Vec2 more = room();
    if (!content) return {};
    Box inner = contentBox(), window = object().box();
    return {more.x > 0 ? (window.min.x - inner.min.x) / more.x : 0,
            more.y > 0 ? (inner.max.y - window.max.y) / more.y : 0};
}

void ScrollView::glideBy(Vec2 way, float seconds) {
    stop();
    if (seconds > 0) {
        way_ = way;
        left_ = seconds;
    } else {
        moveBy(way);
    }
}

void ScrollView::scrollTo(Vec2 wanted, float seconds) {
    Vec2 way = (wanted - part()) * room();
    if (content) glideBy({-way.x, way.y}, seconds);
}

void ScrollView::reveal(const Object& thing, float seconds) {
    if (!content) return;
    Box window = object().box(), box = thing.box();
    Transform place = thing.world(), here = object().world();
    Vec2 a = here.inverse(place(box.min)), b = here.inverse(place(box.max)), way;
    if (horizontal) way.x = std::max(0.f, window.min.x - a.x) + std::min(0.f, window.max.x - b.x);
    if (vertical) way.y = std::max(0.f, window.min.y - a.y) + std::min(0.f, window.max.y - b.y);
    Box after = contentBox();
    after.min += way, after.max += way;
    glideBy(way + wayBack(after), seconds);
}

int ScrollView::currentPage() const {
    Vec2 way = part() * room();
    return page > 0 ? int(std::lround((horizontal ? way.x : way.y) / page)) : 0;
}

void ScrollView::showPage(int wanted, float seconds) {
    Vec2 more = room();
    float length = horizontal ? more.x : more.y;
    float at = length > 0 ? clamp01(float(wanted) * page / length) : 0;
    scrollTo(horizontal ? Vec2{at, part().y} : Vec2{part().x, at}, seconds);
}

void ScrollView::onRelease(const Touch& touch) {
    held_ = false;
    if (page <= 0) return;
    // A flick turns one page, however short it was.
    float speed = horizontal ? -glide_.x : glide_.y;
    Vec2 way = part() * room();
    float pages = (horizontal ? way.x : way.y) / page;
    bool flick = touch.dragging && std::abs(speed) > 300;
    showPage(int(!flick ? std::round(pages) : speed > 0 ? std::ceil(pages) : std::floor(pages)));
}

void ScrollView::stop() {
    glide_ = way_ = {};
    left_ = 0;
}

bool ScrollView::drags(const Touch& touch) const {
    Vec2 way = object().world().inverse(touch.position) - object().world().inverse(touch.start), more = room();
    if (!interactable) return false;
    return std::abs(way.x) > std::abs(way.y) ? more.x > 0 : more.y > 0;
}

void ScrollView::onPress(const Touch&) {
    stop();
    held_ = interactable;
    dragged_ = {};
}

void ScrollView::onMove(const Touch& touch) {
    if (!held_ || !touch.dragging || !content) return;
    Transform here = object().world();
    Vec2 way = here.inverse(touch.position) - here.inverse(touch.position - touch.moved), more = room();
    way = {more.x > 0 ? way.x : 0, more.y > 0 ? way.y : 0};
    way -= dragged_;  // `moved` counts from the frame's start
    Vec2 beyond = wayBack(contentBox());
    if (!bounces) {
        Box after = contentBox();
        after.min += way, after.max += way;
        way += wayBack(after);
    }
    dragged_ += way;
    // Beyond an end it follows ever more slowly.
    moveBy(way * Vec2{1 / (1 + std::abs(beyond.x) / 60), 1 / (1 + std::abs(beyond.y) / 60)});
}

bool ScrollView::onWheel(Vec2 notches) {
    const Vec2 more = room();
    if (more.y == 0 && notches.x == 0) notches = {-notches.y, 0};  // most mice have no sideways wheel
    notches = {more.x > 0 ? notches.x : 0, more.y > 0 ? notches.y : 0};
    if (!interactable || held_ || notches == Vec2{}) return false;

    // A notch that comes during a glide counts from where the glide will end.
    const Vec2 pending = left_ > 0 ? way_ : Vec2{};
    if (page > 0) {
        pageNotches_ += horizontal ? notches.x : -notches.y;
        const int pages = int(pageNotches_);
        pageNotches_ -= float(pages);
        const Vec2 offset = part() * more + Vec2{-pending.x, pending.y};
        if (pages != 0) showPage(int(std::lround((horizontal ? offset.x : offset.y) / page)) + pages);
        return true;
    }
    const Vec2 way = pending - notches * WheelStep;
    Box after = contentBox();
    after.min += way, after.max += way;
    glideBy(way + wayBack(after), WheelSeconds);
    return true;
}

void ScrollView::setContent(Object& wanted) {
    content = &wanted;
    Box now = contentBox();
    content->pivot = {horizontal ? 0 : content->pivot.x, vertical ? 1 : content->pivot.y};
    content->setLocalPosition(now.at(content->pivot));
}

void ScrollView::onDisable() {
    stop();
    held_ = false;
}

void ScrollView::onLateUpdate(float) {
    float seconds = gameClock().realDelta;  // popups scroll while the game stands still
    if (!content || seconds <= 0) return;
    if (held_) {
        glide_ = lerp(glide_, dragged_ / seconds, .5f);
        dragged_ = {};
        return;
    }
    if (left_ > 0) {
        float part = std::min(1.f, seconds / left_);
        part *= 2 - part;  // slows down towards the end
        moveBy(way_ * part);
        way_ -= way_ * part;
        left_ -= seconds;
        return;
    }
    Vec2 back = wayBack(contentBox());
    if (back.x != 0) glide_.x = 0;
    if (back.y != 0) glide_.y = 0;
    glide_ *= std::exp(-Friction * seconds);
    if (glide_.length() < 5) glide_ = {};
    Vec2 way = glide_ * seconds + (back.length() < .5f ? back : back * std::min(1.f, Pull * seconds));
    moveBy(way);
}

void ScrollView::surround(Drawing& drawing) { drawing.painter.beginClip(drawing.transform, drawing.area); }
void ScrollView::draw(Drawing& drawing) {
    if (drawing.touches) drawing.addHitArea(*this, drawing.area);
}
void ScrollView::drawn(Drawing& drawing) {
    drawing.painter.endClip();
    if (!indicator || drawing.touches) return;
    drawIndicator(drawing, &Vec2::x);
    drawIndicator(drawing, &Vec2::y);
}

void ScrollView::drawIndicator(const Drawing& drawing, float Vec2::* axis) const {
    constexpr float Margin = 12, ShortestThumb = 48, TrackAlpha = .18f, ThumbAlpha = .8f;
    const float hidden = room().*axis;
    const Picture* picture = hidden >= 1 ? state<ScrollStyle>().indicator.get() : nullptr;
    if (!picture) return;

    const Box& view = drawing.area;
    const float track = view.size().*axis - 2 * Margin, half = picture->size.x / 2;
    const float thumb = std::min(track, std::max(ShortestThumb, track * view.size().*axis / contentBox().size().*axis));
    auto drawBar = [&](float start, float length, float alpha) {
        const float x = view.max.x + indicatorOffset, y = view.min.y - indicatorOffset;
        const float left = view.min.x + Margin + start, top = view.max.y - Margin - start;
        const Box bar = axis == &Vec2::x ? Box{{left, y - half}, {left + length, y + half}}
                                         : Box{{x - half, top - length}, {x + half, top}};
        drawing.painter.picture(*picture, drawing.transform, bar, drawing.pixels,
                                {.tint = drawing.tint * Colour{1, 1, 1, alpha}});
    };
    drawBar(0, track, TrackAlpha);
    drawBar((track - thumb) * clamp01(part().*axis), thumb, ThumbAlpha);
}

}  // namespace engine
