/*
 * Plays the game at random through Input. move() draws one of the habits by weight, or else a
 * plain tap; the move mostly takes its point from target(), prints itself, and plays frames.
 * press() notes whether anything took the touch, and checkReaction() throws when touches have had
 * no effect for too long. returnToMap() uses the same parts to get out of whatever is open. The
 * choices come from random_, so an added or reordered draw changes all that follows for a seed.
 */
#include "playtest/monkey/monkey.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <limits>

#include "core/online/internet.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/script/commands.h"
#include "engine/script/script.h"
#include "engine/ui/text.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "events/framework/event_ui_button.h"
#include "levelplay/driver/game_controller.h"
#include "ui/hints/common_hint_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {
namespace {

constexpr float LongestFrame = .1f;      // of a slow device, as in a window
constexpr double LongestLock = 20;       // seconds; longer than any animation that locks the interface
constexpr double LongestBarrier = 40;    // seconds in which everything may be covered, as by a loading screen
constexpr int MissedPressesToFail = 40;  // in that time

// Prints whole pixels, while the point itself is in units.
std::string text(Vec2 point) {
    return "(" + std::to_string(int(point.x * PixelsPerUnit)) + " " + std::to_string(int(point.y * PixelsPerUnit)) +
           ")";
}

/// A finger can't reach the buttons that wait outside while a popup is open.
bool isOnScreen(Vec2 point) {
    // The view's origin is its centre, so it reaches half its size to each side.
    const Vec2 half = state<View>().size * .5f;
    return Box{-half, half}.contains(viewTransform().inverse(point));
}

// The time is that of the game's clock, which changeDate() and leaveGame() move.
void print(const char* action, const std::string& what) {
    std::printf("%s %s %s\n", gameClock().utc.text("MM-dd HH:mm:ss").c_str(), action, what.c_str());
}

}  // namespace

void Monkey::findTouchAreas() {
    touchAreas_.clear();
    world().each([this](Component& component) {
        // Few texts have links, and hints take touches only while they are shown.
        const bool isRare = dynamic_cast<Text*>(&component) || dynamic_cast<CommonHintController*>(&component);
        if (dynamic_cast<TouchHandler*>(&component) && !isRare) touchAreas_.emplace_back(&component);
    });
    // Puts the topmost areas first, where target() looks most often.
    std::ranges::reverse(touchAreas_);
}

/// Chooses a point of a touch area that was tapped seldom. Most lie on top, but some are disabled or covered.
Monkey::Target Monkey::target() {
    constexpr int MovesBetweenSearches = 4, Candidates = 5;
    // The count starts at 0, so the first call searches, and after it every fifth. Moves that aim
    // twice use it up faster.
    if (movesUntilSearch_-- <= 0) {
        findTouchAreas();
        movesUntilSearch_ = MovesBetweenSearches;
    }
    Target chosen = randomPoint();
    int leastTaps = std::numeric_limits<int>::max();
    for (int i = 0; i < Candidates && !touchAreas_.empty(); i++) {
        const float share = random_.range(0.f, 1.f);
        // The cube favours the front of the list: of 100 areas, a share of .5 gives .125 * 100,
        // index 12, so about half of the draws land in the first eighth.
        const auto& component = touchAreas_[size_t(share * share * share * float(touchAreas_.size()))];
        // The list can be some calls old, so an area may be gone or stopped by now. Such a draw is
        // lost, and if all five are, the random point stays.
        if (!component || !component->running()) continue;
        const Box area = dynamic_cast<TouchHandler&>(*component).touchArea();
        const Vec2 point = component->object().world()(area.at({random_.range(.2f, .8f), random_.range(.2f, .8f)}));
        if (!isOnScreen(point)) continue;
        const std::string path = pathOf(*component);
        // A path that was never tapped counts as 0. On a tie the earlier candidate stays.
        if (const int taps = tapsOn_[path]; taps < leastTaps) {
            leastTaps = taps;
            chosen = {point, path};
        }
    }
    tapsOn_[chosen.name]++;
    return chosen;
}

Monkey::Target Monkey::randomPoint() {
    const Vec2 half = state<View>().size * .5f;
    return {viewTransform()({random_.range(-half.x, half.x), random_.range(-half.y, half.y)}), "a random point"};
}

// ---- playing frames

void Monkey::frame() { playFrame(random_.pick(std::vector{1. / 60, 1. / 30, double(LongestFrame)})); }

// Plays whole frames, so the time is rounded up: .25 seconds take three frames of .1.
void Monkey::frames(double seconds) {
    for (; seconds > 0; seconds -= LongestFrame) playFrame(LongestFrame);
}

// Plays a frame before it looks at the touches, so that the game can take the new one. A touch
// counts as a hit if its holder or the handler beneath can be touched. One hit ends the run of
// misses; the first miss starts the run's clock, and each one adds to its count.
void Monkey::press(int finger, const Target& target) {
    auto& input = state<Input>();
    input.press(finger, target.point);
    frame();
    taps_++;
    const auto isTouched = [&](const Touch& touch) {
        const auto accepts = [](const Ref<TouchHandler>& handler) { return handler && handler->canBeTouched(); };
        return touch.finger == finger && (accepts(touch.holder) || accepts(touch.beneath));
    };
    if (std::ranges::any_of(input.touches(), isTouched)) {
        untouchableSince_ = -1;
        missedPresses_ = 0;
    } else {
        if (untouchableSince_ < 0) untouchableSince_ = gameClock().realTime;
        missedPresses_++;
    }
}

void Monkey::release(int finger) {
    state<Input>().release(finger);
    frame();
}

void Monkey::checkReaction() {
    const double now = gameClock().realTime;
    const Holds& locks = state<Input>().locks;
    // Looks only once per move, so a short release between two checks goes unseen and the time
    // runs on.
    if (!locks.held())
        lockedSince_ = -1;
    else if (lockedSince_ < 0)
        lockedSince_ = now;
    else if (now - lockedSince_ > LongestLock)
        throw ScriptError("the interface has ignored all touches for " + std::to_string(int(LongestLock)) + " seconds");
    // Both limits must be passed: a few misses spread over a long time aren't enough, nor are many
    // in a short time.
    if (untouchableSince_ >= 0 && now - untouchableSince_ > LongestBarrier && missedPresses_ >= MissedPressesToFail) {
        findTouchAreas();
        // Bad luck in aiming isn't a failure. If a fresh search finds an area that could be
        // tapped, the time starts anew.
        if (std::ranges::none_of(touchAreas_, [](const auto& area) { return aimAt(area->object()).problem.empty(); }))
            throw ScriptError("for " + std::to_string(int(LongestBarrier)) + " seconds there was nothing to tap");
        untouchableSince_ = -1;
    }
}

// ---- the moves

void Monkey::tap() {
    const Target aim = target();
    if (isBoredOf(aim)) return goBack();
    print("tap", aim.name + " " + text(aim.point));
    press(0, aim);
    release(0);
}

/// Keeps it from spending most of its time in the screens with the most buttons.
bool Monkey::isBoredOf(const Target& target) {
    constexpr int Interesting = 15;  // taps
    constexpr float Patience = .75f;
    const size_t popup = target.name.find("Popups/Shown/");  // the open popups' parent
    if (popup == std::string::npos) return false;
    // 13 is the length of "Popups/Shown/". The path "Popups/Shown/Shop/Buy" is cut to
    // "Popups/Shown/Shop", so all buttons of a popup share one count.
    const std::string name = target.name.substr(0, target.name.find('/', popup + 13));
    // Compares the count from before this tap, so the 17th is the first that can be refused, with
    // a chance of one in four. Closing the popup doesn't reset the count.
    return tapsOn_[name]++ > Interesting && !random_.chance(Patience);
}

void Monkey::goBack() {
    print("key", "back");
    state<Input>().key("back");
    frame();
}

void Monkey::tapTwiceInOneFrame() {
    const Target first = target(), second = random_.chance(.5f) ? first : target();
    print("tap twice", first.name + " " + text(first.point) + ", " + second.name + " " + text(second.point));
    auto& input = state<Input>();
    // No frame is played before press() plays its own, so both taps fall into one. press() counts
    // only the second tap, hence the extra taps_++.
    input.press(0, first.point);
    input.release(0);
    press(0, second);
    taps_++;
    release(0);
}

void Monkey::pressWithTwoFingers() {
    const Target first = target(), second = target();
    print("two fingers", first.name + " " + text(first.point) + ", " + second.name + " " + text(second.point));
    state<Input>().press(1, first.point);
    press(0, second);
    taps_++;
    // Goes straight to Input, without a frame, so that both fingers lift in the same one.
    state<Input>().release(1);
    release(0);
}

void Monkey::pressLong() {
    const Target aim = target();
    print("long press", aim.name + " " + text(aim.point));
    press(0, aim);
    frames(random_.range(.4f, 2.f));
    release(0);
}

void Monkey::drag() {
    const Target from = target(), to = random_.chance(.5f) ? target() : randomPoint();
    print("drag", from.name + " " + text(from.point) + " to " + to.name + " " + text(to.point));
    press(0, from);
    // Each step has its own frame, so the game sees the finger travel and not jump.
    for (const float share : {.1f, .4f, .8f, 1.f}) {
        state<Input>().move(0, lerp(from.point, to.point, share));
        frame();
    }
    release(0);
}

void Monkey::turnWheel() {
    const Target aim = target();
    const int notches = random_.range(-5, 6);
    print("wheel", std::to_string(notches) + " " + aim.name);
    state<Input>().wheel(aim.point, {0, float(notches)});
    frame();
}

void Monkey::pressKey() {
    const std::string key =
        random_.chance(.8f)
            ? "back"
            : random_.pick(std::vector<std::string>{"enter", "left", "right", "up", "down", "tab", "space"});
    print("key", key);
    state<Input>().key(key);
    frame();
}

void Monkey::typeText() {
    const std::string typed = random_.pick(std::vector<std::string>{
        "Anna", "7", "-1", "99999999999999999999", " ", "'; --", "<sprite name=x>", "{0}", "مرحبا", "😀", "\n"});
    print("type", typed);
    state<Input>().type(typed);
    frame();
}

void Monkey::changeDate() {
    Date& now = gameClock().utc;
    const auto days = [this](int least, int most) { return Span::days(random_.range(least, most)); };
    switch (random_.range(0, 6)) {
        case 0:
            now = now + Span::minutes(random_.range(-120, 120));
            break;
        case 1:
            now = now + days(1, 4);
            break;
        case 2:
            now = now + days(5, 60);
            break;
        case 3:
            now = now - days(1, 40);
            break;
        case 4:
            // Three seconds before the new year, so that it can begin during the next moves.
            now = Date::of(now.year(), 12, 31, 23, 59, 57);
            break;
        case 5:
            now = Date::of(now.year() + random_.range(-1, 2), random_.range(1, 13), random_.range(1, 29));
            break;
    }
    // Keeps repeated jumps from adding up to dates far away.
    now = std::clamp(now, Date::of(2026, 1, 1), Date::of(2030, 1, 1));
    print("date", now.text("yyyy-MM-ddTHH:mm:ss"));
    frames(.5);
}

void Monkey::changeNetwork() {
    // returnToMap() reads this flag to know whether the network has to be switched on again.
    isOnline_ = !isOnline_;
    print("network", isOnline_ ? "on" : "off");
    state<InternetConnection>().setOnline(isOnline_);
    frame();
}

void Monkey::changeWindow() {
    const Vec2 size = random_.pick(std::vector<Vec2>{{2424, 1080}, {2424, 1364}, {2424, 1818}, {2700, 1080}});
    print("size", text(size / PixelsPerUnit));
    resizeView(size);
    frame();
}

void Monkey::leaveGame() {
    print("app", "leave and return");
    state<ScriptCommands>().run("app leave");
    if (random_.chance(.5f)) frame();
    // The clock moves while the game is away, by up to a quarter of an hour, so it finds the time
    // gone by on its return.
    gameClock().utc = gameClock().utc + Span::seconds(random_.range(0, 900));
    state<ScriptCommands>().run("app return");
    frame();
}

/// Random taps hardly ever win a level.
void Monkey::winLevel() {
    const auto& level = GameController::instance;
    // Without a running level it taps instead, so the move still does something.
    if (!level || !level->isGameStarted || level->IsGameCompleted) return tap();
    print("win", "the level");
    state<ScriptCommands>().run("win");
    frame();
}

/// The events' buttons are few among all others, and lead to the most screens.
void Monkey::openEvent() {
    state<ScriptCommands>().run("release_events");
    const auto buttons = findAll<EventUIButton>();
    if (buttons.empty()) return tap();
    const Object& button = random_.pick(buttons)->object();
    const Target aim{aimAt(const_cast<Object&>(button)).point, button.path()};
    // Checks only the position. Something may still cover the button and take the press.
    if (!isOnScreen(aim.point)) return tap();
    print("event", aim.name + " " + text(aim.point));
    press(0, aim);
    release(0);
}

void Monkey::move() {
    struct Habit {
        float share;
        void (Monkey::*move)();
    };
    static constexpr std::array habits{
        Habit{.05f, &Monkey::tapTwiceInOneFrame}, Habit{.03f, &Monkey::pressWithTwoFingers},
        Habit{.03f, &Monkey::pressLong},          Habit{.06f, &Monkey::drag},
        Habit{.01f, &Monkey::turnWheel},          Habit{.03f, &Monkey::pressKey},
        Habit{.005f, &Monkey::typeText},          Habit{.003f, &Monkey::changeDate},
        Habit{.004f, &Monkey::changeNetwork},     Habit{.003f, &Monkey::changeWindow},
        Habit{.003f, &Monkey::leaveGame},         Habit{.006f, &Monkey::winLevel},
        Habit{.02f, &Monkey::openEvent},
    };
    // The shares add up to .254, which leaves about three quarters of the moves to tap(); a new
    // habit takes its share from there. The search subtracts one share after another until the
    // choice falls below 0: .1 becomes .05, .02 and -.01, which picks the third, pressLong().
    float choice = random_.range(0.f, 1.f);
    const auto chosen = std::ranges::find_if(habits, [&](const Habit& habit) { return (choice -= habit.share) < 0; });
    chosen == habits.end() ? tap() : (this->*chosen->move)();
    if (random_.chance(.3f)) frames(random_.range(.1f, 1.f));
    if (random_.chance(.02f)) frames(random_.range(1.f, 6.f));
    // Comes after the pauses, so their time counts towards the limits.
    checkReaction();
}

/// Unlike tap(), it can't miss. Some popups have only one button that leads on.
void Monkey::tapButton() {
    auto buttons = findAll<Pressable>();
    // Drops the buttons for which aimAt() names a problem, so the press below goes to one that can
    // be reached.
    std::erase_if(buttons, [](const Pressable* button) { return !aimAt(button->object()).problem.empty(); });
    if (buttons.empty()) return tap();
    Pressable& chosen = *random_.pick(buttons);
    const Target button{aimAt(chosen.object()).point, pathOf(chosen)};
    print("tap", button.name);
    press(0, button);
    release(0);
}

// Takes one step, plays half a second and looks again, until Play exists and can be tapped. It
// also ends when the game is quitting, so a return alone doesn't prove that the map was reached.
void Monkey::returnToMap() {
    constexpr double Timeout = 180;  // seconds
    constexpr std::string_view Play = "Hud/Play/Face";
    const auto isReached = [Play] {
        const auto found = findAll([Play](const Object& object) { return object.path().ends_with(Play); });
        return !found.empty() && aimAt(*found.front()).problem.empty();
    };
    // changeNetwork() toggles, so it may be called only while the network is off.
    if (!isOnline_) changeNetwork();
    for (const double end = gameClock().realTime + Timeout; !isReached() && !game().quitting(); frames(.5)) {
        if (gameClock().realTime > end) throw ScriptError("the player can't get back to the map");
        const auto closeButtons = findAll<PopupCloseButton>();
        const auto open = std::ranges::find_if(
            closeButtons, [](const PopupCloseButton* button) { return aimAt(button->object()).problem.empty(); });
        // A close button that can be tapped is used in four of five rounds. The other rounds try
        // another way out, so one button that leads nowhere can't hold it until the timeout.
        if (open != closeButtons.end() && random_.chance(.8f)) {
            const Target close{aimAt((*open)->object()).point, pathOf(**open)};
            print("close", close.name);
            press(0, close);
            release(0);
        } else if (GameController::instance && random_.chance(.3f)) {
            winLevel();
        } else {
            random_.chance(.3f) ? goBack() : tapButton();
        }
    }
}

}  // namespace vantorel
