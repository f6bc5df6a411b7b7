#include "engine/scene/game.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/scene/current_game.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"

namespace engine {

namespace {
Game* running = nullptr;
}

Game& game() {
    if (!running) throw std::logic_error("no game is running");
    return *running;
}
bool hasGame() { return running; }
Game* makeCurrent(Game* game) { return std::exchange(running, game); }

size_t Game::nextIndex() {
    static size_t count = 0;
    return count++;
}

void* Game::keepState(size_t index, void* made, Destroy destroy) {
    std::unique_ptr<void, Destroy> state(made, destroy);
    if (index >= states_.size()) states_.resize(index + 1);
    inOrder_.push_back(std::move(state));
    return states_[index] = made;
}

Game::Game(GameOptions given) : options(std::move(given)), random(options.seed) {
    if (running) throw std::logic_error("a game is running already");
    ComponentType::all();  // throws now if two components share a name
    AnySetting::all();     // throws for a setting that is declared twice
    running = this;
    clock.utc = options.date;
    state<World>();
}

Game::~Game() {
    // Routines and objects end first, so that their destructors and callbacks can still use all other state.
    RoutineFrame::stopAll(lastingHost());
    state<World>().clear();
    while (!inOrder_.empty()) {
        const std::unique_ptr<void, Destroy> last = std::move(inOrder_.back());
        inOrder_.pop_back();
        std::ranges::replace(states_, last.get(), nullptr);  // the others keep their indices
    }
    running = nullptr;
}

}  // namespace engine
