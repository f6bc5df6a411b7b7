// What the tutorial overlay shows during one step.
#pragma once
#include <string>

#include "ui/tutorial/tutorial_target.h"

namespace vantorel {

/// Offsets are in units of 100 reference pixels, with y up. A part without a target is placed from the screen's centre.
struct TutorialViewData {
    bool blockBG = true;            // blocks taps on the interface beneath the overlay
    bool showBlackBG = true;        // dims the screen; the circle is shown only together with this
    bool blockBlackBG = true;       // the dimmed screen blocks taps too
    bool getTapFromScreen = false;  // a tap anywhere calls the overlay's screen action

    bool showMsg = true;
    Vec2 msgOffset;
    TutorialTarget transformMsgTarget;
    Vec2 transformMsgScale{1200, 325};  // the size of the message box in reference pixels
    bool hasScale = false;              // applies scaleValue at once
    Vec2 scaleValue{1, 1};              // the scale at which the box ends its pop-in
    std::string msgTerm;                // in English
    bool showTapToContinue = false;
    bool isShowVaru = true;  // the chef

    bool showCircle = true, showCircleRing = true;
    TutorialTarget transformCircleTarget;
    Vec2 circleOffset;
    Vec2 circleScale{1, 1};  // 1 is 300 reference pixels

    bool showSecondaryCircle = false;
    TutorialTarget transformSecondaryCircleTarget;
    Vec2 secondaryCircleScale{1, 1};

    bool showHand = true, flipHand = false;
    Vec2 handOffset, handScale{1, 1};
    float handRotation = 0;
    TutorialTarget transformHandTarget;

    bool wantToShowSkipBtn = true;
    bool flipPoss = false;         // moves the skip button to the lower left corner
    bool dustbinTutorial = false;  // the hand taps twice

    RECORD(TutorialViewData, blockBG, showBlackBG, blockBlackBG, getTapFromScreen, showMsg, msgOffset,
           transformMsgTarget, transformMsgScale, hasScale, scaleValue, msgTerm, showTapToContinue, isShowVaru,
           showCircle, showCircleRing, transformCircleTarget, circleOffset, circleScale, showSecondaryCircle,
           transformSecondaryCircleTarget, secondaryCircleScale, showHand, flipHand, handOffset, handScale,
           handRotation, transformHandTarget, wantToShowSkipBtn, flipPoss, dustbinTutorial)

    /// Puts the circle and the hand on the object.
    void pointAt(const TutorialTarget& target) { transformCircleTarget = transformHandTarget = target; }
};

}  // namespace vantorel
