// The player rates the game on its page in the store.
#pragma once
#include <functional>
#include <string>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/scene/game.h"

namespace vantorel {

/// state<AppRating>()
class AppRating {
public:
    SAVE_KEY_NAMED(InAppRatingIsDone, "InAppRatingIsDoneNewKey")  // stored: the player has rated

    void InitialPanelOpenCall(std::function<void()> closeCallback);  // rates, then goes on
    void RateAndReview();
    static void DirectlyOpen();  // the store's page

private:
    std::function<void()> closeCall;
};

}  // namespace vantorel
