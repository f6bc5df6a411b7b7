// A player without eyes: works a level by recipe, with taps like a person's.
#pragma once
#include <string>
#include <vector>

#include "kitchens/recipes.h"

namespace vantorel {

class Cook : public Component {
    COMPONENT(Cook, reaction, slips)

    float reaction = .6f;  // seconds from one tap to the next
    float slips = 0;       // the part of taps that hit something else
    float idle = 0;        // seconds in which there was nothing to do

    void onUpdate(float seconds) override;

private:
    /// What can be done at one place.
    struct Chances {
        Object *serve = nullptr, *top = nullptr, *plate = nullptr, *cook = nullptr, *throwAway = nullptr;
    };
    Object* decide();
    static Chances look(const CookingPlace&, const std::vector<std::string>& wanted);
    void tap(Object&);
    Object& anything() const;

    std::vector<CookingPlace> places_;
    float pause_ = 0;     // until the hands are free
    float toNotice_ = 0;  // until the eyes have seen what there is to do
    Ref<Object> thrown_;  // gets some quick taps
    int quickTaps_ = 0;
    bool isPressing_ = false;
};

}  // namespace vantorel
