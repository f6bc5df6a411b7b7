/*
 * Moves one content object behind a clipped window, driven by a finger, the wheel or calls such as
 * scrollTo(). onLateUpdate() runs one of three states: held by a finger, an animated scroll, or a
 * free glide with the pull back to the ends. A press or a new animated scroll goes through stop()
 * first, so that two movements do not add up. Local y points up: scrolling down raises the
 * content, while scroll positions grow downwards, hence the opposite signs for x and y.
 */
#include "engine/ui/scroll_view.h"

#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(ScrollView)

namespace {
constexpr float Friction = 4;     // a glide loses most of its speed in a quarter of a second
constexpr float Pull = 14;        // how fast overscrolled content returns
constexpr float WheelStep = 140;  // pixels for each notch
constexpr float WheelSeconds = .18f;
}  // namespace

Box ScrollView::contentBox() const {
    Box box = content->box();
    Vec2 at = content->localPosition();
    return {at + box.min * content->scale, at + box.max * content->scale};
}

Vec2 ScrollView::overflow() const {
    if (!content) return {};
    Vec2 more = contentBox().size() - object().box().size();
    return {horizontal ? std::max(0.f, more.x) : 0, vertical ? std::max(0.f, more.y) : 0};
}

Vec2 ScrollView::offsetIntoBounds(const Box& inner) const {
    Box window = object().box();
    Vec2 more = overflow(), offset;
    // Content that is shorter than the window stays at its left and top.
    if (horizontal) offset.x = std::clamp(inner.min.x, window.min.x - more.x, window.min.x) - inner.min.x;
    // The content's top may lie between the window's top and that plus the overflow. With a window
    // top of 100 and an overflow of 200, a content top of 90 gives +10 and one of 350 gives -50.
    if (vertical) offset.y = std::clamp(inner.max.y, window.max.y, window.max.y + more.y) - inner.max.y;
    return offset;
}

void ScrollView::moveBy(Vec2 offset) {
    if (offset == Vec2{}) return;
    content->position += offset;
    scrolled.raise();
}

Vec2 ScrollView::scrollPosition() const {
    Vec2 more = overflow();
    if (!content) return {};
    Box inner = contentBox(), window = object().box();
    return {more.x > 0 ? (window.min.x - inner.min.x) / more.x : 0,
            more.y > 0 ? (inner.max.y - window.max.y) / more.y : 0};
}

void ScrollView::glideBy(Vec2 offset, float seconds) {
    stop();
    if (seconds > 0) {
        offsetLeft_ = offset;
        secondsLeft_ = seconds;
    } else {
        moveBy(offset);
    }
}

void ScrollView::scrollTo(Vec2 wanted, float seconds) {
    // To go from 0 to .5 with 200 pixels of overflow, the content rises by 100; to go right it
    // moves left, hence the sign of x.
    Vec2 offset = (wanted - scrollPosition()) * overflow();
    if (content) glideBy({-offset.x, offset.y}, seconds);
}

void ScrollView::reveal(const Object& thing, float seconds) {
    if (!content) return;
    Box window = object().box(), box = thing.box();
    Transform transform = thing.world(), here = object().world();
    Vec2 a = here.inverse(transform(box.min)), b = here.inverse(transform(box.max)), offset;
    // While the thing fits into the window, at most one term of each sum counts: the first pushes
    // it in from the left or bottom, the second from the right or top.
    if (horizontal) offset.x = std::max(0.f, window.min.x - a.x) + std::min(0.f, window.max.x - b.x);
    if (vertical) offset.y = std::max(0.f, window.min.y - a.y) + std::min(0.f, window.max.y - b.y);
    Box after = contentBox();
    after.min += offset, after.max += offset;
    glideBy(offset + offsetIntoBounds(after), seconds);
}

int ScrollView::currentPage() const {
    Vec2 offset = scrollPosition() * overflow();
    return page > 0 ? int(std::lround((horizontal ? offset.x : offset.y) / page)) : 0;
}

void ScrollView::showPage(int wanted, float seconds) {
    Vec2 more = overflow();
    float length = horizontal ? more.x : more.y;
    float at = length > 0 ? clamp01(float(wanted) * page / length) : 0;
    scrollTo(horizontal ? Vec2{at, scrollPosition().y} : Vec2{scrollPosition().x, at}, seconds);
}

void ScrollView::onRelease(const Touch& touch) {
    held_ = false;
    if (page <= 0) return;
    // A flick turns one page, however short it was.
    float speed = horizontal ? -glide_.x : glide_.y;
    Vec2 offset = scrollPosition() * overflow();
    float pages = (horizontal ? offset.x : offset.y) / page;
    bool flick = touch.dragging && std::abs(speed) > 300;
    // At 1.2 pages, a forward flick goes to 2 and a backward one to 1; without a flick the nearest
    // page, 1, wins.
    showPage(int(!flick ? std::round(pages) : speed > 0 ? std::ceil(pages) : std::floor(pages)));
}

void ScrollView::stop() {
    glide_ = offsetLeft_ = {};
    secondsLeft_ = 0;
}

bool ScrollView::drags(const Touch& touch) const {
    // Both points become local ones, so a rotated view still compares its own axes. The longer
    // direction decides, and the content must overflow that way.
    Vec2 offset = object().world().inverse(touch.position) - object().world().inverse(touch.start), more = overflow();
    if (!canScroll()) return false;
    return std::abs(offset.x) > std::abs(offset.y) ? more.x > 0 : more.y > 0;
}

void ScrollView::onPress(const Touch&) {
    stop();
    held_ = canScroll();
    dragged_ = {};
}

void ScrollView::onMove(const Touch& touch) {
    if (!held_ || !touch.dragging || !content || locks.held()) return;
    Transform here = object().world();
    Vec2 offset = here.inverse(touch.position) - here.inverse(touch.position - touch.moved), more = overflow();
    offset = {more.x > 0 ? offset.x : 0, more.y > 0 ? offset.y : 0};
    // If one frame brings moves of 10 and then 15 pixels, the second adds only 5.
    offset -= dragged_;  // `moved` counts from the frame's start
    Vec2 beyond = offsetIntoBounds(contentBox());
    if (!bounces) {
        Box after = contentBox();
        after.min += offset, after.max += offset;
        offset += offsetIntoBounds(after);
    }
    // Stored before the resistance below is applied, since the next subtraction needs the finger's
    // own distance. At 60 pixels past an end, the content moves half as far as the finger.
    dragged_ += offset;
    // Past an end, the content follows the finger more and more slowly.
    moveBy(offset * Vec2{1 / (1 + std::abs(beyond.x) / 60), 1 / (1 + std::abs(beyond.y) / 60)});
}

bool ScrollView::onWheel(Vec2 notches) {
    const Vec2 more = overflow();
    if (more.y == 0 && notches.x == 0) notches = {-notches.y, 0};  // most mice have no sideways wheel
    notches = {more.x > 0 ? notches.x : 0, more.y > 0 ? notches.y : 0};
    if (!canScroll() || held_ || notches == Vec2{}) return false;

    // A notch that comes during a glide counts from where the glide will end.
    const Vec2 pending = remaining();
    if (page > 0) {
        // Parts of a notch add up: three of .4 make 1.2, so one page turns and .2 stays for the
        // next event.
        pageNotches_ += horizontal ? notches.x : -notches.y;
        const int pages = int(pageNotches_);
        pageNotches_ -= float(pages);
        const Vec2 offset = scrollPosition() * more + Vec2{-pending.x, pending.y};
        if (pages != 0) showPage(int(std::lround((horizontal ? offset.x : offset.y) / page)) + pages);
        return true;
    }
    // A notch of -1 raises the content by 140 pixels. With 60 still pending it has 200 to go, and
    // glideBy() replaces the old glide with that sum.
    const Vec2 offset = pending - notches * WheelStep;
    Box after = contentBox();
    after.min += offset, after.max += offset;
    glideBy(offset + offsetIntoBounds(after), WheelSeconds);
    return true;
}

void ScrollView::setContent(Object& wanted) {
    content = &wanted;
    // Measured with the old pivot; the new pivot is then put on its own spot in this box, so the
    // change moves nothing on the screen.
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
        // Averages the old speed with this frame's. A finger that rests before it lets go halves
        // it each frame, from 800 to 400 to 200, and so leaves little glide.
        glide_ = lerp(glide_, dragged_ / seconds, .5f);
        dragged_ = {};
        return;
    }
    if (secondsLeft_ > 0) {
        float part = std::min(1.f, seconds / secondsLeft_);
        // Half of the remaining time covers .5 * 1.5 = .75 of the remaining distance. In the last
        // frame the part is 1, so the scroll ends on its target.
        part *= 2 - part;  // slows down towards the end
        moveBy(offsetLeft_ * part);
        offsetLeft_ -= offsetLeft_ * part;
        secondsLeft_ -= seconds;
        return;
    }
    Vec2 back = offsetIntoBounds(contentBox());
    if (back.x != 0) glide_.x = 0;
    if (back.y != 0) glide_.y = 0;
    glide_ *= std::exp(-Friction * seconds);
    if (glide_.length() < 5) glide_ = {};
    // The last half pixel goes at once, as a fraction of the rest would only creep towards the
    // end. The limit of 1 keeps a frame longer than 1/14 s from pulling the content too far.
    Vec2 offset = glide_ * seconds + (back.length() < .5f ? back : back * std::min(1.f, Pull * seconds));
    moveBy(offset);
}

void ScrollView::surround(Drawing& drawing) { drawing.painter.beginClip(drawing.transform, drawing.area); }
void ScrollView::draw(Drawing& drawing) {
    if (drawing.touches) drawing.addHitArea(*this, drawing.area);
}
void ScrollView::drawn(Drawing& drawing) {
    // Ends the clip of surround() in both passes, and before the indicator, which by default lies
    // outside the view.
    drawing.painter.endClip();
    if (!indicator || drawing.touches) return;
    drawIndicator(drawing, &Vec2::x);
    drawIndicator(drawing, &Vec2::y);
}

void ScrollView::drawIndicator(const Drawing& drawing, float Vec2::* axis) const {
    constexpr float Margin = 12, ShortestThumb = 48, TrackAlpha = .18f, ThumbAlpha = .8f;
    const float hidden = overflow().*axis;
    const Picture* picture = hidden >= 1 ? state<ScrollStyle>().indicator.get() : nullptr;
    if (!picture) return;

    const Box& view = drawing.area;
    const float track = view.size().*axis - 2 * Margin, half = picture->size.x / 2;
    // A view of 400 has a track of 376. Content of 1600 gives a thumb of 94; content of 8000 would
    // give about 19, so it gets 48.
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
    drawBar((track - thumb) * clamp01(scrollPosition().*axis), thumb, ThumbAlpha);
}

}  // namespace engine
