// A random player, who finds what nobody thought of. The same seed makes it do the same again.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/math.h"
#include "engine/base/random.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace vantorel {

class Monkey {
public:
    explicit Monkey(uint64_t seed) : random_(engine::Random(seed).bits()) {}  // near seeds would give near moves

    /// Taps, drags, presses a key or changes the device, and plays the frames until the next move. It prints every
    /// move. Throws ScriptError when the game has not reacted to touches for too long.
    void move();
    int taps() const { return taps_; }

    /// Closes whatever is open until the map's button Play can be tapped. Throws ScriptError after three minutes.
    void returnToMap();

private:
    struct Target {
        Vec2 point;
        std::string name;
    };
    Target target();
    Target randomPoint();
    void findTouchAreas();
    bool isBoredOf(const Target&);

    void tap();
    void tapTwiceInOneFrame();
    void pressWithTwoFingers();
    void pressLong();
    void drag();
    void turnWheel();
    void pressKey();
    void tapButton();
    void goBack();
    void typeText();
    void changeDate();
    void changeNetwork();
    void changeWindow();
    void leaveGame();
    void winLevel();
    void openEvent();

    void press(int finger, const Target&);
    void release(int finger);
    void frames(double seconds);  // of up to a tenth of a second each
    void frame();
    void checkReaction();

    Random random_;
    int taps_ = 0, movesUntilSearch_ = 0;
    std::vector<Ref<Component>> touchAreas_;  // the topmost first
    std::map<std::string, int> tapsOn_;       // by path
    bool isOnline_ = true;

    // Since when, in real game time:
    double lockedSince_ = -1;       // the interface has ignored all touches
    double untouchableSince_ = -1;  // no press has reached anything that takes touches
    int missedPresses_ = 0;
};

}  // namespace vantorel
