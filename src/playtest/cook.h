// The bot that plays a level. It follows the recipes and taps at a person's pace.
#pragma once
#include <vector>

#include "kitchens/recipes.h"
#include "playtest/tutorial_follower.h"

namespace vantorel {

class Cook : public Component {
    COMPONENT(Cook, reaction, slips, usesBoosters)

    float reaction = .6f;       // seconds from one tap to the next
    float slips = 0;            // the share of taps that go wrong: half hit the wrong target, half come seconds late
    bool usesBoosters = false;  // taps the serve boosters in stock when the counter is crowded or a customer gets angry
    float idle = 0;             // seconds in which there was nothing to do

    void onUpdate(float seconds) override;

private:
    Object* decide();
    Object* booster() const;
    void tap(Object&);
    Object& randomTarget() const;

    TutorialFollower follower_;
    std::vector<CookingPlace> places_;
    float pause_ = 0;     // seconds until the next tap is allowed
    float toNotice_ = 0;  // seconds until an idle cook notices new work
    Ref<Object> thrown_;  // the food to throw away, which takes several quick taps
    int quickTaps_ = 0;
    bool isPressing_ = false;
};

}  // namespace vantorel
