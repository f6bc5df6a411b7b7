/*
 * Shows one step's data on the shared overlay and keeps its parts on their targets. ShowView
 * resolves the targets, stores them with the data, opens the stations to taps and lets SetView
 * switch the parts on or off. After that, onLateUpdate repeats only the placing in each frame
 * while the overlay is shown, reading the same stored data and targets. HideView closes the
 * overlay and undoes the change to the stations. Clicks go to whichever actions are stored at that
 * moment.
 */
#include "ui/tutorial/tutorial_view.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <stdexcept>
#include <utility>

#include "engine/scene/game.h"
#include "ui/effects/screen_in_side_setter.h"
#include "ui/guide/mask_animation_handle.h"
#include "ui/hints/pointing_hand.h"
#include "ui/language/localization.h"
#include "ui/popups/common_panel_handler.h"
#include "ui/popups/open_popup_container.h"
#include "ui/tutorial/enlargement.h"

namespace vantorel {

DEFINE_COMPONENT(TutorialView)

namespace {

constexpr float CircleSize = 300, FadeSeconds = .2f;
constexpr float TextMargin = 56, ChefWidth = 290, ChefAboveBox = 110, ScreenMargin = 24;

// Looks up targets only for parts that are shown, so a hidden part with a broken path doesn't make
// the step fail.
Object* targetOf(bool isShown, const TutorialTarget& target) {
    return isShown && target.isSet() ? &target.need() : nullptr;
}

/// A part whose target has been destroyed stays where it is.
void place(Object& part, const Ref<Object>& target, bool hasTarget, Vec2 offset) {
    if (hasTarget && !target) return;
    // Without a target the part starts from zero, so only the offset counts: {.5, -1} puts it 50
    // reference pixels to the right and 100 down.
    part.position = {};
    if (target) part.setWorldPosition(target->world()(target->box().centre()));
    part.position += offset * PixelsPerUnit;
}

/// An uneven scale lengthens the circle, but keeps its ends round.
void shape(Object& circle, Vec2 scale) {
    // A scale of {2, 1} gives a size of 600 by 300 at scale 1, and {1, .5} gives the same size at
    // scale .5, which appears as 300 by 150. The floor of .01 prevents a division by zero.
    const float smaller = std::max(.01f, std::min(scale.x, scale.y));
    circle.scale = {smaller, smaller};
    circle.size = scale * (CircleSize / smaller);
}

float enlargementOf(const Ref<Object>& target) {
    const auto* enlarged = target ? target->getInParents<Enlargement>() : nullptr;
    return enlarged ? enlarged->enlargement() : 1;
}

/// Calls a copy, because the action may replace itself.
void call(const std::function<void()>& action) {
    if (const auto copy = action) copy();
}

}  // namespace

TutorialView* TutorialView::find() {
    return CommonPanelHandler::instance ? CommonPanelHandler::instance->tutorialView.get() : nullptr;
}

TutorialView& TutorialView::get() {
    if (TutorialView* view = find()) return *view;
    throw std::runtime_error("there is no tutorial overlay");
}

void TutorialView::onWake() {
    // Kept as the fixed starting point from which ResetSkipButtonPosition works out both corners.
    initialGoSkipPoss = goSkipBtn->position;
    object().getInParents<CommonPanelHandler>()->tutorialView = this;
}

void TutorialView::OnCircleClick() { call(actionClick); }
void TutorialView::OnSkipClick() { call(skipClick); }
void TutorialView::OnScreenClick() { call(screenClick); }

// ---- showing and hiding

void TutorialView::ShowView(const TutorialViewData& shown, std::function<void()> actionCircleClick) {
    // A missing target throws here, before a member has changed, so the overlay keeps the data and
    // targets it had.
    const Targets targets{targetOf(shown.showMsg, shown.transformMsgTarget),
                          targetOf(shown.showCircle || shown.showCircleRing, shown.transformCircleTarget),
                          targetOf(shown.showSecondaryCircle, shown.transformSecondaryCircleTarget),
                          targetOf(shown.showHand, shown.transformHandTarget)};
    targets_ = targets;
    data = shown;
    actionClick = std::move(actionCircleClick);

    // One step hides the overlay and the next may show it within the same frame, where the real
    // time is equal. Fading in again would then make the dimmed screen flicker between steps.
    const bool followsAnotherStep = isShown() || hiddenAt_ == gameClock().realTime;
    content->object().setActive(true);
    if (!followsAnotherStep) {
        fadingIn_.kill();
        content->alpha = 0;
        fadingIn_ = fadeTo(*content, 1, FadeSeconds).realTime();
    }
    letStationsThrough();
    SetView();
}

void TutorialView::HideView() {
    // Returning early also keeps hiddenAt_ at the moment when the overlay really disappeared.
    if (!isShown()) return;
    hiddenAt_ = gameClock().realTime;
    content->object().setActive(false);
    circleEnabling_.stop();
    for (const auto& station : std::exchange(openedStations_, {}))
        if (station) station->beneathInterface = false;
}

void TutorialView::letStationsThrough() {
    // Remembers only stations whose flag was still off. HideView therefore leaves alone those that
    // had it on already, and a second ShowView adds no duplicates but does pick up stations built
    // since the first.
    for (InputButton* station : findAll<InputButton>())
        if (!std::exchange(station->beneathInterface, true)) openedStations_.emplace_back(station);
}

void TutorialView::SetView() {
    imageRayCastBlocker->setActive(data.blockBG);
    imageBg->object().setActive(data.showBlackBG);
    if (const auto& popups = OpenPopupContainer::instance) imageBg->colour = popups->veil.faded(imageBg->colour.a);
    imageBg->touchable = data.blockBlackBG;
    goScreen->setActive(data.getTapFromScreen);
    showMessage();
    showCircles();
    showHand();
    ResetSkipButtonPosition();
    ResetPositions();
}

void TutorialView::showMessage() {
    poppingIn_.kill();
    goMsg->setActive(data.showMsg);
    goTapToContinue->setActive(data.showMsg && data.showTapToContinue);
    if (!data.showMsg) return;
    textMsgLocalize->text = GetLocalizedString(data.msgTerm);
    goMsg->size = data.transformMsgScale;
    goVaru->setActive(data.isShowVaru);
    if (auto* guide = goVaru->getInChildren<MaskAnimationHandle>()) guide->PlayRandomAnimation();
    const float besideChef = data.isShowVaru ? ChefWidth : 0;
    Object& words = *textMsgLocalize->object().parent();
    // The width is -112 without the chef and -402 with him. The shift by half of his 290 takes all
    // of that room from the left side.
    words.size.x = -2 * TextMargin - besideChef;
    words.position.x = besideChef / 2;

    constexpr Vec2 Squashed{.8f, .2f};
    goMsg->scale = data.hasScale ? data.scaleValue : Squashed;
    const auto grow = [this, Squashed](float part) { goMsg->scale = lerp(Squashed, data.scaleValue, part); };
    poppingIn_ = change(*this, 0, 1, animTime / 2, grow).ease(scaleCurve).realTime();
}

void TutorialView::showCircles() {
    goCircle->setActive(data.showCircle && data.showBlackBG);
    goCircleRing->setActive(data.showCircleRing);
    goSecondaryCircle->setActive(data.showSecondaryCircle);
    // Stops the wait of the previous step, so that a quick change to a step without a circle
    // doesn't raise the signal.
    circleEnabling_.stop();
    if (data.showCircle) circleEnabling_ = DoTutorialCircleAnimation();
}

Routine TutorialView::DoTutorialCircleAnimation() {
    co_await nextFrame();
    onCircleButtonEnable.raise(true);
}

void TutorialView::showHand() {
    goHand->setActive(data.showHand);
    goHand->rotation = data.handRotation;
    goHand->need<Animator>().playFrom(data.dustbinTutorial ? "animation3" : "animation", 0);
}

// ---- placing the parts

void TutorialView::ResetSkipButtonPosition() {
    goSkipBtn->setActive(data.wantToShowSkipBtn);
    goSkipBtn->anchorMin = goSkipBtn->anchorMax = {data.flipPoss ? 0.f : 1.f, 0};
    // Starts from the stored position and not the current one, so repeated steps don't flip it
    // back and forth: {-80, 60} becomes {80, 60} each time. The check by ScreenInSideSetter
    // follows because it needs the new position.
    goSkipBtn->position = initialGoSkipPoss * Vec2{data.flipPoss ? -1.f : 1.f, 1};
    goSkipBtn->need<ScreenInSideSetter>().CheckForNewPoss();
}

void TutorialView::onLateUpdate(float) {
    if (isShown()) ResetPositions();
}

void TutorialView::ResetPositions() {
    // The order matters: circles are shaped and placed before the message, because
    // keepMessageOffCircle reads the circle's size, scale and position.
    const float enlargement = enlargementOf(targets_.circle);
    shape(*goCircle, data.circleScale * enlargement);
    shape(*goCircleRing, data.circleScale * enlargement);
    shape(*goSecondaryCircle, data.secondaryCircleScale * enlargementOf(targets_.secondCircle));
    place(*goCircle, targets_.circle, data.transformCircleTarget.isSet(), data.circleOffset);
    place(*goCircleRing, targets_.circle, data.transformCircleTarget.isSet(), {});
    place(*goMsg, targets_.message, data.transformMsgTarget.isSet(), data.msgOffset);
    keepMessageOnScreen();
    if (enlargement > 1 && data.showMsg && data.showCircle) keepMessageOffCircle();
    place(*goSecondaryCircle, targets_.secondCircle, data.transformSecondaryCircleTarget.isSet(), {});
    place(*goHand, targets_.hand, data.transformHandTarget.isSet(), data.handOffset);
    // Mirroring depends on where the hand has ended up, so it is read after placing. flipHand
    // overrides it horizontally only.
    const Vec2 mirroring = handMirroringAt(goHand->worldPosition());
    goHand->scale = data.handScale * Vec2{data.flipHand ? -1.f : mirroring.x, mirroring.y};
}

void TutorialView::keepMessageOnScreen() {
    // The farthest that the message's centre may be from the middle. For an overlay of 1920 by
    // 1080 and a box of 1200 by 325 at scale 1, that is 336 across and 353.5 up or down; with the
    // chef, 243.5 up.
    const Vec2 free = (object().box().size() - goMsg->size * data.scaleValue) / 2 - Vec2{ScreenMargin, ScreenMargin};
    const float top = free.y - (data.isShowVaru ? ChefAboveBox * data.scaleValue.y : 0);
    Vec2& at = goMsg->position;
    // The lower bound is applied last, so a box too large for the screen keeps its left and bottom
    // margins and runs over at the right or top.
    at = {std::max(-free.x, std::min(at.x, free.x)), std::max(-free.y, std::min(at.y, top))};
}

/// In a tall window a station may stand where the message would be. The message then moves to the nearest free place.
void TutorialView::keepMessageOffCircle() {
    // The distance between centres at which the two just touch, counting the circle at 80% of its
    // size. A box 325 high and a circle enlarged to 450 give (325 + 360) / 2 = 342.5.
    const Vec2 apart = (goMsg->size * data.scaleValue + goCircle->size * goCircle->scale * .8f) / 2;
    const Vec2 circle = goCircle->position, wanted = goMsg->position;
    const auto isClear = [&] {
        const Vec2 distance = goMsg->position - circle;
        // Being apart on one axis is enough. The slack of 1 lets a place at exactly this distance
        // pass despite rounding.
        return std::abs(distance.x) > apart.x - 1 || std::abs(distance.y) > apart.y - 1;
    };
    if (isClear()) return;
    std::optional<Vec2> nearest;
    // Tries above, below, right and left of the circle, moving along one axis each time.
    for (const Vec2 place : {Vec2{wanted.x, circle.y + apart.y}, Vec2{wanted.x, circle.y - apart.y},
                             Vec2{circle.x + apart.x, wanted.y}, Vec2{circle.x - apart.x, wanted.y}}) {
        goMsg->position = place;
        keepMessageOnScreen();
        // Tested after the clamping, which may have pushed the message back onto the circle.
        if (isClear() && (!nearest || (goMsg->position - wanted).length() < (*nearest - wanted).length()))
            nearest = goMsg->position;
    }
    // When none of the four is clear, the message returns to where it was and overlaps the circle.
    goMsg->position = nearest.value_or(wanted);
}

}  // namespace vantorel
