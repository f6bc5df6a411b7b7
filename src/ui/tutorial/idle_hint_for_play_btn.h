// Points at the map's play button when the player does nothing for a while.
#pragma once
#include "ui/tutorial/tutorial.h"

namespace vantorel {

class IdleHintForPlayBtn : public Component {
    COMPONENT(IdleHintForPlayBtn, timeAfterHintShow, tutorial)

    float timeAfterHintShow = 3;  // seconds without a touch
    Ref<Tutorial> tutorial;

    void onStart() override { currentTime = timeAfterHintShow; }
    void onUpdate(float seconds) override;

private:
    void ResetTimeOnClicks();
    void IncreaseTime(float seconds);

    bool isTutorialStarted = false;  // until the next touch
    float currentTime = 0;           // seconds left
};

}  // namespace vantorel
