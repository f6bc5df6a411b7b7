// A pause or lock that several owners can hold at the same time.
#pragma once
#include <vector>

#include "engine/base/ref.h"

namespace engine {

/// It is held while any owner holds it. A destroyed owner no longer counts, so a hold can't outlive its scene.
class Holds {
public:
    void take(const Mortal& owner) {
        if (!heldBy(owner)) owners_.push_back(&owner);
    }
    void drop(const Mortal& owner) {
        std::erase_if(owners_, [&](const auto& held) { return held == &owner; });
    }
    void clear() { owners_.clear(); }
    bool heldBy(const Mortal& owner) const {
        for (const auto& held : owners_)
            if (held == &owner) return true;
        return false;
    }
    bool held() const {
        for (const auto& held : owners_)
            if (held) return true;
        return false;
    }
    std::vector<const Mortal*> owners() const {
        std::vector<const Mortal*> living;
        for (const auto& held : owners_)
            if (held) living.push_back(held.get());
        return living;
    }

private:
    std::vector<Ref<const Mortal>> owners_;
};

}  // namespace engine
