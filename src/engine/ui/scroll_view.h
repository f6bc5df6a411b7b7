// A clipped view of larger content, scrolled by dragging or with the mouse wheel.
#pragma once
#include "engine/assets/picture_name.h"
#include "engine/base/holds.h"
#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// The look that all scroll views share.
struct ScrollStyle {
    PictureName indicator;  // a stretchable picture for thumb and track; without one, no indicator is drawn
};

/// The content glides on after a drag and bounces back at its ends. A drag cancels the press of a button inside.
class ScrollView : public Component, public TouchHandler {
    COMPONENT(ScrollView, content, horizontal, vertical, interactable, bounces, page, indicator, indicatorOffset)

    Ref<Object> content;  // the initial content; change it with setContent()
    bool horizontal = false, vertical = true;
    bool interactable = true;
    bool bounces = true;
    float page = 0;              // it snaps to multiples of this length; 0: no snapping
    bool indicator = true;       // shows the scroll position while the content is larger than the view
    float indicatorOffset = 16;  // from the right or bottom edge to the indicator's middle; negative is inside
    Signal<> scrolled;
    Holds locks;  // while held, neither a finger nor the wheel moves the content

    /// Sets the content and moves its pivot to the top or left edge, so that it can grow without shifting.
    void setContent(Object&);
    /// Returns the scroll position: 0 at the left or top, 1 at the right or bottom.
    Vec2 scrollPosition() const;
    void scrollTo(Vec2 position, float seconds = 0);
    /// Moves the content at once. A glide goes on, so use it when the content has grown above what is in sight.
    void moveBy(Vec2);
    /// Scrolls just far enough to show an object inside the content.
    void reveal(const Object&, float seconds = 0);
    int currentPage() const;
    void showPage(int, float seconds = .3f);
    void stop();
    bool moving() const { return held_ || glide_.length() > 1 || secondsLeft_ > 0; }
    /// Returns how far an animated scroll still moves the content.
    Vec2 remaining() const { return secondsLeft_ > 0 ? offsetLeft_ : Vec2{}; }

    Box touchArea() const override { return object().box(); }
    bool canBeTouched() const override { return interactable; }
    bool drags(const Touch&) const override;
    void onPress(const Touch&) override;
    void onMove(const Touch&) override;
    void onRelease(const Touch&) override;
    bool onWheel(Vec2 notches) override;
    bool scrolls() const override { return true; }
    void onCancel() override { held_ = false; }
    void onEnable() override {
        if (content) setContent(*content);
    }
    void onDisable() override;

    void onLateUpdate(float) override;
    void surround(Drawing&) override;
    void draw(Drawing&) override;
    void drawn(Drawing&) override;

private:
    bool canScroll() const { return interactable && !locks.held(); }
    Box contentBox() const;
    Vec2 overflow() const;  // how much larger the content is than the view
    Vec2 offsetIntoBounds(const Box& contentBox) const;
    void glideBy(Vec2 offset, float seconds);
    void drawIndicator(const Drawing&, float Vec2::* axis) const;

    bool held_ = false;
    Vec2 dragged_, glide_;   // the drag in this frame; the speed in pixels per second
    Vec2 offsetLeft_;        // the remaining distance of an animated scroll
    float pageNotches_ = 0;  // wheel movement that has not turned a page yet
    float secondsLeft_ = 0;  // the remaining seconds of an animated scroll
};

}  // namespace engine
