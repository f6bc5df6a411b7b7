/*
 * Slides the callouts to their resting heights over a darkening background and then lets them bob
 * until the overlay closes. ShowHint restarts the object, starts the animation and registers the
 * popup. The end of the opening sequence sets canClose_, without which CloseHint does nothing.
 * Closing switches the object off, and onDisable stops the tweens and removes the popup entry.
 */
#include "ui/hints/hint_info.h"

#include <utility>

#include "core/game_utilities.h"
#include "engine/scene/world.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "ui/hints/event_calendar_button.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"
#include "ui/top_panel_objects.h"

namespace vantorel {

DEFINE_COMPONENT(HintInfo)

namespace {

constexpr float StartHeight = 2, BobHeight = .1f;  // world units; the start is measured from the screen's centre
constexpr int DrawOrder = 210;

}  // namespace

void HintInfo::onWake() {
    callouts_ = {{{topLeftObj, 1, .5f}, {topRightObj, 1, .6f}, {bottomLeftObj, -1, .7f}, {bottomRightObj, -1, .8f}}};
    // The resting heights are read once, before an animation has moved the callouts.
    for (Callout& callout : callouts_)
        if (callout.object) callout.home = callout.object->position.y;
}

void HintInfo::ShowHint(bool wantCalender) {
    GameUtilities::HideBannerAD();
    SoundManager::PlayGameplayAudios(SoundManager::SMALL_POPUP_IN);
    // If the overlay is already showing, switching it off runs onDisable and so clears the earlier
    // showing. Switching it on raises OnOpenEvent.
    object().setActive(false);
    object().setActive(true);
    object().setLocalPosition({});
    hintParent->setActive(true);
    AddCanvas();
    animateIn();
    OtherPopup::ensureOn(*this, [this] { CloseHint(); }).AddThisPopup(false);
    if (wantCalender) service<EventCalendarButton>().ActivateBtn(object());
}

void HintInfo::SetDefaultPos() {
    opening_.kill();
    for (const Callout& callout : callouts_) {
        callout.bobbing.kill();
        if (callout.object) callout.object->position.y = callout.home;
    }
}

void HintInfo::animateIn() {
    SetDefaultPos();
    blackBg->colour.a = 0;
    Sequence opening(*this);
    opening.insert(0, fadeTo(*blackBg, blackBGFadeMax, .2f));
    for (Callout& callout : callouts_) {
        if (!callout.object) continue;
        Object& moved = *callout.object;
        // Only the height changes: with the view's centre at 5, a top callout starts at 7 and a
        // bottom one at 3.
        moved.setWorldPosition({moved.worldPosition().x, viewTransform().origin.y + callout.side * StartHeight});
        // The callback keeps a reference, which is valid because the callouts are elements of a
        // member array.
        opening.insert(0, moveToY(moved, callout.home, callout.seconds)).callAt(callout.seconds, [&callout] {
            // The sign of side makes the top callouts bob upwards from home and the bottom ones
            // downwards.
            const float height = callout.side * BobHeight * PixelsPerUnit;
            callout.bobbing =
                moveToY(*callout.object, callout.home + height, 1).ease(Ease::InOutSine).yoyo().endless().realTime();
        });
    }
    opening_ = opening.realTime().then([this] { canClose_ = true; });
}

void HintInfo::AddCanvas() {
    Canvas& canvas = object().get<Canvas>() ? object().need<Canvas>() : object().add<Canvas>();
    canvas.layer = "supreme";
    canvas.order = DrawOrder;
    canvas.setEnabled(true);
}

void HintInfo::CloseHint() {
    // Taking the flag back makes a second tap do nothing.
    if (!std::exchange(canClose_, false)) return;
    if (IsBannerActivate) GameUtilities::ShowBannerAD(BannerAdPoss::Bottom, BannerSize::Standard, object().name);
    service<EventCalendarButton>().DeActivateBtn();
    if (IsKeyHint && TopPanelObjects::instance) TopPanelObjects::instance->CloseKeyHint();
    hintParent->setActive(false);
    object().setActive(false);
    if (WantToDestroy || IsKeyHint) destroy(object());
}

/// Also runs when the screen around the overlay closes, so that it never stays in the list of open popups.
void HintInfo::onDisable() {
    // Something other than CloseHint may have switched the overlay off. A flag left true would let
    // the next showing be closed before its callouts arrive.
    canClose_ = false;
    SetDefaultPos();
    if (auto* entry = object().get<OtherPopup>()) entry->RemoveThisPopup();
}

void HintInfo::SetTime(const std::string& start, const std::string& end) {
    StartTime = start;
    EndTime = end;
    service<EventCalendarButton>().SetStartAndEndTime(start, end);
}

}  // namespace vantorel
