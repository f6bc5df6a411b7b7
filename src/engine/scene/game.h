// One run of the game. The Game owns all state of the run, so nothing leaks from one run or test into the next.
#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/error_log.h"
#include "engine/base/guard.h"
#include "engine/base/random.h"
#include "engine/base/signal.h"
#include "engine/scene/world.h"

namespace engine {

struct GameOptions {
    std::filesystem::path assets = "assets";  // pictures, scenes, tables
    std::filesystem::path sounds;             // the rendered sound files; empty for no sounds
    std::filesystem::path data;               // the user's folder; if empty, nothing is saved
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

    /// Returns the run's single T. It is created on first use and destroyed with the Game, in reverse order.
    template <class T>
    T& state() {
        static const size_t index = nextIndex();
        void* found = index < states_.size() ? states_[index] : nullptr;
        if (!found) found = keepState(index, new T, [](void* made) { delete static_cast<T*>(made); });
        return *static_cast<T*>(found);
    }

    /// Runs one frame: clocks, input, game time, start, update, routines, tweens, state machines, late update, layout,
    /// destroy. The window draws separately.
    void step(double seconds);
    Signal<> frameEnded;               // raised after the frame's last change; the save is written here
    void quit() { quitting_ = true; }  // after this frame
    bool quitting() const { return quitting_; }

    int errors() const { return errorLog_.count(); }                                  // including repeats
    const std::vector<std::string>& errorTexts() const { return errorLog_.texts(); }  // without repeats
    const std::string& lastError() const { return errorLog_.last(); }
    void forgetErrors() { errorLog_.clear(); }

private:
    using Destroy = void (*)(void*);
    static size_t nextIndex();
    void* keepState(size_t index, void* made, Destroy);

    ErrorLog errorLog_;
    std::vector<void*> states_;                            // by index; null for a state that nobody has used
    std::vector<std::unique_ptr<void, Destroy>> inOrder_;  // of creation
    bool quitting_ = false;
};

/// Returns the current Game, and throws if there is none. Only one exists at a time.
Game& game();
bool hasGame();
inline Clock& gameClock() { return game().clock; }

template <class T>
T& state() {
    return game().state<T>();
}

}  // namespace engine
