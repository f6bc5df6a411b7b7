// The overlay that all tutorials share: a dimmed screen, circles, a hand, the chef's message and a skip button.
#pragma once
#include <functional>
#include <vector>

#include "core/input_button.h"
#include "engine/base/signal.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"
#include "ui/tutorial/spotlight.h"
#include "ui/tutorial/tutorial_view_data.h"

namespace vantorel {

/// It lasts for the whole run. Its parts follow their targets in every frame, so they stay in place when a banner or
/// the window's size moves the screen. Stations take taps through the overlay; only `isInteractable` holds them back.
class TutorialView : public Component {
    COMPONENT(TutorialView, content, imageRayCastBlocker, imageBg, goMsg, textMsgLocalize, goTapToContinue, goScreen,
              goCircle, goCircleRing, goSecondaryCircle, goHand, goVaru, goSkipBtn, animTime, scaleCurve)
    ACTIONS(OnCircleClick, OnSkipClick, OnScreenClick)

    /// The canvas order that puts a button over the dimmed screen, but under the hand and the message.
    static constexpr int LiftedOrder = 6003;

    static TutorialView* find();  // null before the title has created it
    static TutorialView& get();   // throws when there is none

    Ref<Group> content;  // active while the overlay is shown
    Ref<Object> imageRayCastBlocker;
    Ref<Spotlight> imageBg;
    Ref<Object> goMsg;
    Ref<Text> textMsgLocalize;
    Ref<Object> goTapToContinue, goScreen, goCircle, goCircleRing, goSecondaryCircle, goHand, goVaru, goSkipBtn;
    float animTime = 1;  // the message pops in during half of these real seconds
    Curve scaleCurve;

    Signal<bool> onCircleButtonEnable;  // raised with true one frame after a step with a circle is shown

    /// Throws, and shows nothing new, when a target is missing.
    void ShowView(const TutorialViewData&, std::function<void()> actionCircleClick);
    void HideView();
    bool isShown() const { return content->object().active(); }
    const TutorialViewData& shownData() const { return data; }

    void SetSkipClickAction(std::function<void()> action) { skipClick = std::move(action); }
    void SetScreenClickAction(std::function<void()> action) { screenClick = std::move(action); }
    void OnCircleClick();
    void OnSkipClick();
    void OnScreenClick();

    void onWake() override;
    void onLateUpdate(float) override;

private:
    struct Targets {
        Ref<Object> message, circle, secondCircle, hand;
    };
    void SetView();
    void showMessage();
    void showCircles();
    void showHand();
    void ResetSkipButtonPosition();
    void ResetPositions();
    void keepMessageOnScreen();
    void keepMessageOffCircle();
    void letStationsThrough();
    Routine DoTutorialCircleAnimation();

    TutorialViewData data;
    std::function<void()> actionClick, screenClick, skipClick;
    Vec2 initialGoSkipPoss;
    Targets targets_;
    std::vector<Ref<InputButton>> openedStations_;
    Routine circleEnabling_;
    Tween poppingIn_, fadingIn_;
    double hiddenAt_ = -1;  // real time
};

}  // namespace vantorel
