// The info overlay, which explains a feature in up to four callouts. docs/interface.md shows how to add one.
#pragma once
#include <array>
#include <string>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/action.h"
#include "engine/ui/image.h"

namespace vantorel {

/// Base its object on the template ui/hints/info_overlay.
class HintInfo : public Component {
    COMPONENT(HintInfo, hintParent, blackBg, topLeftObj, topRightObj, bottomLeftObj, bottomRightObj, OnOpenEvent,
              WantToDestroy, IsKeyHint, blackBGFadeMax, IsBannerActivate)
    ACTIONS(ShowHint, CloseHint)

    Ref<Object> hintParent;  // the overlay's content
    Ref<Image> blackBg;
    Ref<Object> topLeftObj, topRightObj, bottomLeftObj, bottomRightObj;  // the callouts, each optional
    Action OnOpenEvent;
    bool WantToDestroy = false;  // true: it is destroyed when it closes
    bool IsKeyHint = false;
    float blackBGFadeMax = .75f;
    bool IsBannerActivate = false;  // true: the banner ad returns when it closes
    std::string StartTime, EndTime;

    void ShowHint(bool wantCalender);
    /// Does nothing until the last callout has arrived.
    void CloseHint();
    void SetTime(const std::string& start, const std::string& end);

    void onWake() override;
    void onEnable() override { OnOpenEvent(); }
    void onDisable() override;

private:
    struct Callout {
        Ref<Object> object;
        float side = 0;  // 1 at the top, -1 at the bottom
        float seconds = 0;
        float home = 0;  // its height at rest
        Tween bobbing{};
    };
    void SetDefaultPos();
    void animateIn();
    void AddCanvas();

    std::array<Callout, 4> callouts_;
    Tween opening_;
    bool canClose_ = false;
};

}  // namespace vantorel
