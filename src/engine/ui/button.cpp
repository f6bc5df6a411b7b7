/*
 * Tracks a touch on an object, shows the press and calls tapped() when the finger lifts inside.
 * The touch handlers record the press; surround() reads it while drawing, chooses the look,
 * advances the spring and scales or greys the result. draw() offers the hit area in the touch
 * pass. Button runs its action from tapped(), while Toggle changes its state and turns off the
 * others in its group.
 */
#include "engine/ui/button.h"

#include "engine/assets/media.h"
#include "engine/scene/game.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"

namespace engine {

DEFINE_COMPONENT(Pressable)
DEFINE_COMPONENT(Button)
DEFINE_COMPONENT(Toggle)

namespace {
constexpr float Fingertip = 96;  // reference pixels
constexpr float LabelSinks = 8;
constexpr float Squeeze = .05f;        // of its size
constexpr float FullSquashUpTo = 300;  // reference pixels
}  // namespace

Box Pressable::touchArea() const {
    Box area = object().box();
    // At 2 pixels per unit a fingertip is 48 units, so a button of 30 by 60 grows by 9 at the left
    // and right and keeps its height.
    Vec2 missing = Vec2{Fingertip, Fingertip} / pixelsPerUnit(object()) - area.size();
    Vec2 more = Vec2{std::max(missing.x, 0.f), std::max(missing.y, 0.f)} / 2;
    return {area.min - more, area.max + more};
}

void Pressable::onPress(const Touch&) {
    pressed_ = interactable;
    if (pressed_ && squashes) pressedAt_ = gameClock().realTime;
}

// Unlike a release, this drops the press time, so the squash stops at once instead of playing to
// its end.
void Pressable::onCancel() {
    pressed_ = false;
    pressedAt_.reset();
}

void Pressable::onMove(const Touch& touch) { pressed_ = interactable && touch.inside; }

void Pressable::onRelease(const Touch& touch) {
    pressed_ = false;
    if (!touch.inside || !interactable) return;
    const std::string& name = sound.empty() ? state<ButtonStyle>().sound : sound;
    if (!name.empty()) sounds().play(name);
    tapped();
}

void Pressable::show(Look look) {
    look_ = look;
    auto* image = object().get<Image>();
    if (!image) return;
    const char* state = look == Look::Pressed ? "pressed" : look == Look::Disabled ? "disabled" : "";
    image->show(state);
    // A state that yields the same picture doesn't count; surround() then greys the whole button
    // when it is disabled.
    stated_ = *state && !(image->picture.in(state) == image->picture);
}

/// Animates the press: the button shrinks at once and springs back with a slight overshoot.
void Pressable::spring(float seconds) {
    float wanted = pressed_ ? 1 : 0;
    if (squeeze_ == wanted && speed_ == 0) return;
    constexpr float Stiffness = 900, Damping = 20;
    speed_ += ((wanted - squeeze_) * Stiffness - speed_ * Damping) * seconds;
    squeeze_ += speed_ * seconds;
    if (std::abs(squeeze_ - wanted) < .01f && std::abs(speed_) < .5f) {
        squeeze_ = wanted;
        speed_ = 0;
    }
}

/// A large button squashes by fewer percent, so that its edges move no further than those of a small one.
Vec2 Pressable::squash(Vec2 pixels) const {
    const auto& shape = state<ButtonStyle>().squash;
    if (!pressedAt_ || !shape) return {1, 1};
    // A button 600 pixels wide gets half the squash: a scale of .9 becomes .95, which takes off 30
    // pixels, as .9 does at 300.
    const float strength = FullSquashUpTo / std::max({pixels.x, pixels.y, FullSquashUpTo});
    return lerp(Vec2{1, 1}, shape(float(gameClock().realTime - *pressedAt_)), strength);
}

void Pressable::surround(Drawing& drawing) {
    if (drawing.touches) return;
    Look now = !interactable ? Look::Disabled : pressed_ ? Look::Pressed : Look::Normal;
    if (now != look_) show(now);

    // Long frames count as 1/30 second, because the spring would swing ever wider in steps of .1.
    spring(std::min(gameClock().realDelta, 1 / 30.f));
    const Vec2 scale = squash(drawing.area.size() * drawing.pixels) * (1 - Squeeze * squeeze_);
    if (scale != Vec2{1, 1})
        drawing.transform = drawing.transform * Transform::of(drawing.area.centre() * (Vec2{1, 1} - scale), 0, scale);
    if (look_ == Look::Pressed && stated_) drawing.childShift = {0, -LabelSinks / drawing.pixels};
    if (look_ == Look::Disabled && stated_) drawing.childAlpha = .7f, drawing.childGrey = 1;
    if (look_ == Look::Disabled && !stated_) drawing.grey = 1;
}

void Pressable::draw(Drawing& drawing) {
    if (drawing.touches) drawing.addHitArea(*this, touchArea());
}

void Button::tapped() {
    Action now = click;  // a listener may replace the listeners
    now();
}

void Toggle::set(bool wanted) {
    if (on == wanted) return;
    on = wanted;
    showMarks();
    // Turning the others off runs their listeners before this toggle's own. Their set(false)
    // doesn't enter this branch, so the calls go no deeper.
    if (on && group)
        for (Toggle* other : group->allInChildren<Toggle>(true))
            if (other != this && other->group == group) other->set(false);
    Ref<Toggle> self = this;
    Action now = changed;
    now();
    if (self) switched.raise(on);
}

void Toggle::showMarks() {
    if (mark) mark->setActive(on);
    if (offMark) offMark->setActive(!on);
}

}  // namespace engine
