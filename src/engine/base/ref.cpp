/*
 * Gives each Mortal a slot with a generation number, and stops what the Mortal hosts when it is
 * destroyed. The constructor takes a slot from the free list or adds one to the pool; the
 * destructor raises the generation, so that Refs holding the old number read as empty, and returns
 * the slot. The pool and its free list are shared by all Mortals without a lock.
 */
#include "engine/base/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <deque>
#include <memory>

namespace engine {

namespace {
// Slots are reused but never freed, so a Ref can always read its slot's generation.
struct Lives {
    // A deque, because emplace_back must not move the slots that Mortals and Refs point at.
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
    // This comes before stopAll, so that a Ref to this host is already empty when a stop() looks
    // at it: with the generation going from 1 to 2, a Ref holding 1 returns null.
    life_->generation++;
    life_->nextFree = lives().free;
    lives().free = life_;
    Hosted::stopAll(*this);
}

Hosted::Hosted(const Mortal* host) : host_(host) {
    if (!host_) return;
    next_ = host_->hosted_;
    if (next_) next_->previous_ = this;
    host_->hosted_ = this;
}

// Clears all three pointers, so that a second call, such as the one in the destructor after
// stopAll, changes nothing.
void Hosted::detach() {
    if (host_ && host_->hosted_ == this) host_->hosted_ = next_;
    if (previous_) previous_->next_ = next_;
    if (next_) next_->previous_ = previous_;
    host_ = nullptr;
    previous_ = next_ = nullptr;
}

void Hosted::stopAll(const Mortal& host) {
    // Reads the head again each time, because stop() may detach or destroy other entries.
    // Detaching first makes the list shrink whatever stop() does.
    while (Hosted* hosted = host.hosted_) {
        hosted->detach();
        hosted->stop();
    }
}

std::string typeText(const std::type_info& type) {
    int status = 0;
    std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    std::string name = status == 0 ? text.get() : type.name();
    size_t colons = name.rfind("::");
    return colons == std::string::npos ? name : name.substr(colons + 2);
}

void throwEmptyRef(const std::type_info& type) {
    throw std::logic_error("the " + typeText(type) + " that was asked for is gone or was never set");
}

}  // namespace engine
