// Sends the player to the game's store page to rate it.
#pragma once
#include <functional>
#include <string>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/scene/game.h"

namespace vantorel {

/// Get it with state<AppRating>().
class AppRating {
public:
    SAVE_KEY_NAMED(InAppRatingIsDone, "InAppRatingIsDoneNewKey")  // stored: the player has rated

    void InitialPanelOpenCall(std::function<void()> closeCallback);  // calls RateAndReview, which runs the callback
    void RateAndReview();
    static void DirectlyOpen();  // opens the store page and saves nothing

private:
    std::function<void()> closeCall;
};

}  // namespace vantorel
