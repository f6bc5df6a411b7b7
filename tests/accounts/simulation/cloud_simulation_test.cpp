// Two or three devices of one player act in random order on one store. A failure prints its seed and its steps.
// For a long run: SEEDS=20000 ./test CloudSimulation
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <deque>

#include "accounts/identity/identity.h"
#include "accounts/simulation/player.h"

using namespace vantorel;
using namespace simulation;

namespace {

constexpr int Steps = 200, RoundsToAgree = 4, Shards = 10;

int seedCount() {
    const char* wanted = std::getenv("SEEDS");
    return wanted ? std::atoi(wanted) : 500;
}

// The devices, the player and the picks all draw from one Random, so a seed replays the same
// steps. The actions capture this and weighted_ points into actions_, so an object must stay where
// it was built.
class Simulation {
public:
    explicit Simulation(int seed) : random_(uint64_t(seed)) {
        // The remainder by 3 sets the mishaps and the remainder by 2 the number of devices, so six
        // seeds in a row cover each combination. Seed 6 gives two devices without mishaps, seed 7
        // three devices with a chance of .1.
        const float mishapChance = std::array{0.f, .1f, .3f}[size_t(seed % 3)];
        for (const char* name : {"phone", "tablet", "laptop"}) {
            devices_.emplace_back(name, server_, referee_, random_).mishapChance = mishapChance;
            if (devices_.size() == 2 && seed % 2 == 0) break;
        }
        // Each action is listed as often as its weight says. The weights add up to 99, so an even
        // pick starts or ends a level in about 28 of 99 steps.
        for (const Action& action : actions_) weighted_.insert(weighted_.end(), size_t(action.weight), &action);
    }

    /// Returns the report of a failure, or an empty text.
    std::string run() {
        for (int step = 1; step <= Steps && referee_.report().empty(); step++) {
            Device& device = pickDevice();
            const Action& action = *random_.pick(weighted_);
            referee_.note(std::to_string(step) + ". " + device.name + " " + action.name);
            device.use();
            action.run(device);
            runFrames(random_.range(0, 4));  // mostly too few for a sync, so that operations overlap
        }
        expectAgreement();
        return referee_.report();
    }

private:
    struct Action {
        const char* name;
        int weight;
        std::function<void(Device&)> run;
    };

    /// A killed game mostly stays closed for a while, so that the others build on its last write.
    Device& pickDevice() {
        while (true) {
            Device& device = devices_[size_t(random_.range(0, int(devices_.size())))];
            if (device.isRunning() || random_.chance(.15f)) return device;
        }
    }

    void runFrames(int count) {
        for (int frame = 0; frame < count; frame++)
            for (Device& device : devices_) device.step();
    }

    // This ends even if an answer never comes, because checkFrame() reports a call that stays open
    // for over 20 seconds.
    void runUntilIdle() {
        do runFrames(2);  // a sign-in's sync starts a frame after its answer
        while (referee_.report().empty() && std::ranges::any_of(devices_, &Device::isBusy));
    }

    // Any of the waiting writes may arrive next, not just the oldest. Its reply is dropped, as
    // send() answers such a request with an error.
    void deliverDelayedWrite() {
        auto& delayed = server_.delayed;
        if (delayed.empty()) return;
        random_.shuffle(delayed);
        server_.commit(delayed.back());
        delayed.pop_back();
    }

    // Mishaps are off by now, so no new late write can appear. The old ones must land before the
    // rounds begin, or one could change the cloud after the devices have agreed.
    void signAllIn() {
        for (Device& device : devices_) {
            device.use();
            device.isLevelRunning = false;
            device.setOnline(true);
        }
        runUntilIdle();
        while (!server_.delayed.empty()) deliverDelayedWrite();
        for (Device& device : devices_) {
            device.use();
            if (!Identity::isSignedIn()) device.signIn();
            runUntilIdle();
        }
    }

    std::string disagreement() {
        for (const Device& device : devices_)
            if (const auto field = Referee::difference(device.values(), server_.save(server_.saveOfAccount()));
                !field.empty())
                return device.name + " and the cloud disagree on " + field;
        return "";
    }

    void expectAgreement() {
        referee_.note("All devices go online and sign in.");
        std::vector<Values> won;
        for (Device& device : devices_) {
            // A device that is due to be killed would lose changes that were already counted as
            // won. After this step, use() starts it again from its disk, so won holds only what
            // survived.
            device.step();  // carries out a kill that is due
            device.mishapChance = 0;
            device.use();
            won.push_back(device.values());
        }
        signAllIn();
        // The first round always runs, the next ones only while a device still differs. One round
        // can be too few: the phone syncs first, so it sees what the laptop adds only in round 2.
        for (int round = 1; round <= RoundsToAgree && (round == 1 || !disagreement().empty()); round++) {
            for (Device& device : devices_) {
                referee_.note("Round " + std::to_string(round) + ": " + device.name + " syncs");
                device.use();
                device.sync();
                runUntilIdle();
            }
        }
        if (!disagreement().empty()) referee_.fail(disagreement());
        for (const Values& values : won)
            referee_.expectProgressKept("the agreed save", values, server_.save(server_.saveOfAccount()));
    }

    Random random_;
    Referee referee_;
    Server server_{referee_};
    Player player_{referee_, random_};
    // A deque keeps its elements in place as it grows, which matters because callbacks hold the
    // address of their Device. It is declared after the server and the referee so that it is
    // destroyed before them, as ~Device() still uses the referee.
    std::deque<Device> devices_;

    const std::vector<Action> actions_{
        {"starts or ends a level", 28, [this](Device& device) { player_.playLevel(device); }},
        {"visits the map", 7, [this](Device& device) { player_.visitMap(device); }},
        {"upgrades", 5, [this](Device& device) { player_.upgrade(device); }},
        {"earns", 12, [this](Device& device) { player_.earn(device); }},
        {"spends", 8, [this](Device& device) { player_.spend(device); }},
        {"makes a purchase", 1, [this](Device& device) { player_.purchase(device); }},
        {"claims a daily reward", 4, [this](Device& device) { player_.claimDailyReward(device); }},
        {"signs in", 5, &Device::signIn},
        {"signs out", 2, &Device::signOut},
        {"goes offline", 3, [](Device& device) { device.setOnline(false); }},
        {"goes online", 7, [](Device& device) { device.setOnline(true); }},
        {"is killed", 3, &Device::kill},
        {"leaves any level and syncs", 8,
         [](Device& device) {
             device.isLevelRunning = false;
             device.sync();
         }},
        {"waits while a late write arrives", 4, [this](Device&) { deliverDelayedWrite(); }},
        {"waits for 10 seconds", 2, [this](Device&) { runFrames(int(10 / Device::FrameSeconds)); }},
    };
    std::vector<const Action*> weighted_;
};

struct CloudSimulation : testing::TestWithParam<int> {};

TEST_P(CloudSimulation, KeepsItsInvariants) {
    // Shard 3 runs the seeds 4, 14, 24 and so on, up to 494 of 500. Together the shards run each
    // seed once, and a failing seed ends only its own shard.
    for (int seed = 1 + GetParam(); seed <= seedCount(); seed += Shards) {
        const std::string report = Simulation(seed).run();
        ASSERT_TRUE(report.empty()) << report << "\nThe seed is " << seed << ".";
    }
}

INSTANTIATE_TEST_SUITE_P(Shard, CloudSimulation, testing::Range(0, Shards), testing::PrintToStringParamName());

}  // namespace
