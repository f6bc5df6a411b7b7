// A window on something larger, moved with the finger.
#pragma once
#include "engine/assets/picture_name.h"
#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// The look that all scroll views share.
struct ScrollStyle {
    PictureName indicator;  // a stretchable picture for thumb and track; without one, no indicator is drawn
};

/// Glides on when let go and swings back at its ends. A drag takes the finger away from the buttons inside.
class ScrollView : public Component, public TouchHandler {
    COMPONENT(ScrollView, content, horizontal, vertical, interactable, bounces, page, indicator, indicatorOffset)

    Ref<Object> content;  // later use setContent()
    bool horizontal = false, vertical = true;
    bool interactable = true;
    bool bounces = true;
    float page = 0;              // let go, it stops at a multiple of this length; 0: anywhere
    bool indicator = true;       // shows the scroll position while the content is larger than the view
    float indicatorOffset = 16;  // from the right or bottom edge to the indicator's middle; negative is inside
    Signal<> scrolled;

    /// It hangs from its upper left corner from now on, and may grow.
    void setContent(Object&);
    /// How far it is scrolled: 0 at the left or top, 1 at the right or bottom.
    Vec2 part() const;
    void scrollTo(Vec2 part, float seconds = 0);
    /// Moves as little as shows the object, which lies somewhere in the content.
    void reveal(const Object&, float seconds = 0);
    int currentPage() const;
    void showPage(int, float seconds = .3f);
    void stop();
    bool moving() const { return held_ || glide_.length() > 1 || left_ > 0; }

    Box touchArea() const override { return object().box(); }
    bool canBeTouched() const override { return interactable; }
    bool drags(const Touch&) const override;
    void onPress(const Touch&) override;
    void onMove(const Touch&) override;
    void onRelease(const Touch&) override;
    bool onWheel(Vec2 notches) override;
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
    Box contentBox() const;
    Vec2 room() const;  // how much longer the content is than the window
    Vec2 wayBack(const Box& contentBox) const;
    void moveBy(Vec2);
    void glideBy(Vec2 way, float seconds);
    void drawIndicator(const Drawing&, float Vec2::* axis) const;

    bool held_ = false;
    Vec2 dragged_, glide_;   // in this frame; a second
    Vec2 way_;               // still to go
    float pageNotches_ = 0;  // wheel movement that has not turned a page yet
    float left_ = 0;         // seconds for it
};

}  // namespace engine
