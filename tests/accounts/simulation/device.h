// One simulated device. Each run of its game is a Game without scenes, with the real save, identity, sign-in flow and
// cloud save. Only the disk and the connection are simulated.
#pragma once
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <string>

#include "accounts/cloud_save/firebase_data_save.h"
#include "accounts/simulation/referee.h"
#include "accounts/simulation/server.h"
#include "core/store/save_backup.h"
#include "engine/base/random.h"

namespace simulation {

inline constexpr int Trucks = 3, LevelsOfATruck = 3, KeySubLevel = 2;

class Device {
public:
    static constexpr double FrameSeconds = .5;

    /// The name is also the device key.
    Device(std::string name, Server&, Referee&, engine::Random&);
    ~Device();

    const std::string name;
    float mishapChance = 0;  // of each request: it or its answer is lost or late, or the game is killed as it is sent
    bool isLevelRunning = false;

    /// Makes SPrefs and state<T>() this device's. It starts the game if that isn't running.
    void use();
    void step();
    /// Runs an action of the player that changes the save. It reaches the disk at the end of the next frame.
    void play(const std::function<void()>&);
    void kill();  // loses what is not on disk
    void setOnline(bool);

    void signIn();
    void signOut();
    void sync();
    void write(std::optional<int> truck = {});

    bool isRunning() const { return bool(game_); }
    bool isBusy() const { return !openCalls_.empty(); }
    const Values& values() const { return values_; }

private:
    class Connection;
    class Save;
    struct Call {
        const char* what;
        double deadline;
    };

    void boot();
    void sync(const std::string& saveId, std::function<void()> done);
    /// Returns a callback that must be called once, within 20 seconds.
    std::function<void()> expectAnswer(const char* what);
    Values readValues() const;
    void checkMerge();
    void expectNoError();
    void checkFrame();

    Server& server_;
    Referee& referee_;
    engine::Random& random_;
    bool isOnline_ = true;
    std::optional<vantorel::SaveBackup> disk_;

    // The current run, if there is one.
    std::unique_ptr<engine::Game> game_;
    Save* save_ = nullptr;
    bool isDying_ = false;  // the game is killed before this frame's flush
    std::list<std::shared_ptr<Call>> openCalls_;
    Values values_;  // after the last action or merge
    struct {
        std::string saveId;
        int writesOfOthers = 0;
    } lastRead_;
};

}  // namespace simulation
