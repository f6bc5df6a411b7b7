#include "engine/ref.h"

#include <deque>

#include "engine/component.h"

namespace engine {

namespace {
// Lives are never given back, so that a Ref can always ask whether its thing is still there.
struct Lives {
    std::deque<Life> all;
    Life* free = nullptr;
};
Lives& lives() {
    static auto* lives = new Lives;  // outlives whatever static object still holds a Ref at exit
    return *lives;
}
}  // namespace

Mortal::Mortal() {
    Lives& l = lives();
    if (l.free) {
        life_ = l.free;
        l.free = life_->nextFree;
    } else {
        life_ = &l.all.emplace_back();
    }
}

Mortal::~Mortal() {
    life_->generation++;
    life_->nextFree = lives().free;
    lives().free = life_;
}

void throwEmptyRef(const std::type_info& type) {
    throw std::logic_error("the " + typeText(type) + " that was asked for is gone or was never set");
}

}  // namespace engine
