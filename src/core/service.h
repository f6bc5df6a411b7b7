// What an earlier room asks of a later one. The asking room declares a class whose virtual functions answer at once,
// as if the feature didn't exist; the later room derives from it and provides that:
//
//     service<AdsService>().LoadRewardedAd();          // anywhere
//     provide<AdsService>(std::make_unique<Ads>());    // once, in the room that has the ads
#pragma once
#include <memory>

#include "core/vantorel.h"
#include "engine/scene/game.h"

namespace vantorel {

template <class Interface>
struct Provided {
    std::unique_ptr<Interface> by = std::make_unique<Interface>();
};

template <class Interface>
Interface& service() {
    return *state<Provided<Interface>>().by;
}
template <class Interface>
void provide(std::unique_ptr<Interface> by) {
    state<Provided<Interface>>().by = std::move(by);
}

}  // namespace vantorel
