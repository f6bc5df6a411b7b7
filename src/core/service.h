// Lets an earlier module call a later one. The earlier module declares a class whose virtual functions behave as if the
// feature didn't exist. The later module derives from it and provides its implementation:
//
//     service<AdsService>().LoadRewardedAd();          // anywhere
//     provide<AdsService>(std::make_unique<Ads>());    // once, in the module that has the ads
#pragma once
#include <memory>

#include "core/vantorel.h"
#include "engine/scene/game.h"

namespace vantorel {

template <class Interface>
struct Provided {
    static inline std::unique_ptr<Interface> (*create)() = [] { return std::make_unique<Interface>(); };
    std::unique_ptr<Interface> implementation = create();
};

template <class Interface>
Interface& service() {
    return *state<Provided<Interface>>().implementation;
}
template <class Interface>
void provide(std::unique_ptr<Interface> implementation) {
    state<Provided<Interface>>().implementation = std::move(implementation);
}
/// Provides the implementation in every run, so that its module needs no start function. Define it in a .cpp file.
template <class Interface, class Implementation>
struct DefaultService {
    DefaultService() {
        Provided<Interface>::create = []() -> std::unique_ptr<Interface> { return std::make_unique<Implementation>(); };
    }
};

}  // namespace vantorel
