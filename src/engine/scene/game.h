// One run of the game. All that a run remembers lives in it, so that nothing leaks into the next.
#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/guard.h"
#include "engine/base/random.h"
#include "engine/base/signal.h"
#include "engine/scene/world.h"

namespace engine {

struct GameOptions {
    std::filesystem::path assets = "assets";  // pictures, scenes, tables
    std::filesystem::path sounds;             // rendered ones; empty: none
    std::filesystem::path data;               // the user's folder; empty: nothing is kept
    bool silent = true;
    uint64_t seed = 1;
    Date date = Date::of(2026, 1, 1, 12);
};

class Game {
public:
    explicit Game(GameOptions = {});
    ~Game();
    Game(const Game&) = delete;

    const GameOptions options;
    Clock clock;
    Random random;

    /// The run's one T, made at its first use and gone, last made first, with the run.
    template <class T>
    T& state() {
        size_t index = indexOf<T>();
        if (index >= states_.size()) states_.resize(index + 1);
        if (!states_[index]) {
            auto made = std::make_shared<T>();  // may itself ask for others
            states_[index] = made;
            order_.push_back(std::move(made));
        }
        return *static_cast<T*>(states_[index].get());
    }

    /// One frame: clocks, input, game time, start, update, routines, tweens, state machines, late update, layout,
    /// destroy. Drawing is the window's affair.
    void step(double seconds);
    Signal<> frameEnded;               // all of the frame's changes are made: what must stay together is saved here
    void quit() { quitting_ = true; }  // after this frame
    bool quitting() const { return quitting_; }

    int errors() const { return int(errorTexts_.size()); }
    const std::vector<std::string>& errorTexts() const { return errorTexts_; }
    void forgetErrors() { errorTexts_.clear(); }
    void addError(std::string text) { errorTexts_.push_back(std::move(text)); }

private:
    static size_t nextIndex();
    template <class T>
    static size_t indexOf() {
        static const size_t index = nextIndex();
        return index;
    }
    std::vector<std::shared_ptr<void>> states_, order_;
    std::vector<std::string> errorTexts_;
    bool quitting_ = false;
};

/// The run that is going on. There is one at a time.
Game& game();
bool hasGame();
inline Clock& gameClock() { return game().clock; }

template <class T>
T& state() {
    return game().state<T>();
}

}  // namespace engine
