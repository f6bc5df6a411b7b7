/*
 * Runs one device's game against a disk and a connection that can fail. boot() builds a Game from
 * disk_, connects it to the server and starts its first calls; kill() drops it with all that was
 * not flushed. Requests pass through send(), which acts out the fate drawn for them. values_ holds
 * the last checked state of the save: play() and checkMerge() replace it and have the referee
 * judge the change, and checkFrame() reports a change by the cloud save that came without a merge.
 * These methods work on the current game, so use() must come first.
 */
#include "accounts/simulation/device.h"

#include "accounts/account_keys.h"
#include "accounts/cloud_save/cloud_fields.h"
#include "accounts/cloud_save/game_sync_device.h"
#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/store/save_files.h"
#include "core/store/sprefs.h"
#include "engine/scene/current_game.h"
#include "support/given_back_end.h"

using namespace vantorel;

namespace simulation {
namespace {

constexpr double SecondsToAnswer = 20;

// What happens to a request. One that fails is answered with an error, and one that is lost is never answered. A late
// request is answered with an error too, and a write then arrives all the same.
ENUM(Fate, Fine, RequestFails, RequestLost, RequestLate, AnswerFails, AnswerLost, AnswerLate, SenderKilled)

/// Each device knows one kitchen item that the others lack, as with different versions of a truck.
struct SmallTrucks : TruckTable {
    explicit SmallTrucks(std::string item) : ownItem(std::move(item)) {}
    int count() const override { return Trucks; }
    Levels levels(int truck) const override { return {(truck - 1) * LevelsOfATruck + 1, truck * LevelsOfATruck}; }
    std::vector<std::string> upgrades(int) const override { return {"Fryer", ownItem}; }
    std::string ownItem;
};

}  // namespace

// ---- the connection

class Device::Connection : public Documents {
public:
    explicit Connection(Device& device) : device_(device) {}

    void actAs(const Credentials& credentials) override { credentials_ = credentials; }
    Listening listen(const Query&, OnSnapshot) override { return {}; }

private:
    void sendGet(const std::vector<DocumentPath>& paths, FoundAll found) override {
        send(pickFate(), found, [&] {
            // Notes how many writes by others this read can contain, for checkMerge(). It runs
            // only if the request reaches the server, so a lost request leaves the old count.
            if (const std::string saveId = saveIdOf(paths.front()); !saveId.empty())
                device_.lastRead_ = {saveId, device_.server_.writesOfOthers(saveId, device_.name)};
            return device_.server_.get(credentials_, paths);
        });
    }
    void sendFind(const Query& query, FoundAll found) override {
        send(pickFate(), found, [&] { return device_.server_.find(credentials_, query); });
    }
    void sendCommit(Batch batch, std::vector<Document> unchanged, Done done) override {
        // The credentials are stored with the write, so a late one still arrives under those it
        // was sent with, even if the device has signed out since.
        const Server::Write write{credentials_, std::move(batch), std::move(unchanged)};
        const Fate fate = pickFate(/*isWrite=*/true);
        if (fate == Fate::RequestLate) device_.server_.delayed.push_back(write);
        send(
            fate, [done](const Reply& reply, const auto&) { done(reply); },
            [&] { return Server::Found{device_.server_.commit(write), {}}; });
    }

    Fate pickFate(bool isWrite = false) {
        if (device_.isDying_ || !device_.isOnline_) return Fate::RequestFails;
        if (!device_.random_.chance(device_.mishapChance)) return Fate::Fine;
        // The range excludes its end, so this draws one of the seven mishaps and never Fine.
        // Together with the next line, a write's mishap is a kill with a chance of .4 + .6 / 7,
        // about .49.
        auto fate = Fate(device_.random_.range(1, int(Fate::SenderKilled) + 1));
        if (isWrite && device_.random_.chance(.4f)) fate = Fate::SenderKilled;  // the worst moment for a kill
        device_.referee_.note("    " + device_.name + "'s next request: " + nameOf(fate));
        return fate;
    }

    // The request runs before this returns, so it may capture by reference, while the answer comes
    // later and needs copies. After a failed request the server has done nothing, after a failed
    // answer it has done everything, and the sender sees the same error for both.
    void send(Fate fate, const FoundAll& answer, const std::function<Server::Found()>& request) {
        using enum Fate;
        Server::Found result;
        if (fate != RequestFails && fate != RequestLost && fate != RequestLate) result = request();
        if (fate == RequestFails || fate == AnswerFails || fate == RequestLate)
            result = {{Reply::Error::Failed, "the connection broke"}, {}};
        // The server has carried out the request by now, but this flag keeps the listener in
        // boot() from writing to disk. The cloud may then know more than the game that starts
        // next.
        device_.isDying_ |= fate == SenderKilled;
        if (fate == RequestLost || fate == AnswerLost) return;
        // The longest delay is 24 seconds, beyond the 20 of SecondsToAnswer, so a caller that just
        // waits for the answer misses its deadline.
        const double delay = fate == AnswerLate ? device_.random_.range(1, 25) : 0;
        afterReal(*this, delay + FrameSeconds / 2,
                  [answer, result = std::move(result)] { answer(result.reply, result.value); });
    }

    Device& device_;
    Credentials credentials_;
};

// ---- the game's side of the cloud save

class Device::Save : public GameSyncDevice {
public:
    Device* device = nullptr;
    bool hasChanged = false;  // by the cloud save, since the device's values were last read
    FirebaseDataSave cloud{*this};

private:
    void setNumber(const std::string& key, int value) override {
        hasChanged = true;
        GameSyncDevice::setNumber(key, value);
    }
    void setText(const std::string& key, const std::string& value) override {
        hasChanged |= !key.starts_with("CloudSaveHistory");
        GameSyncDevice::setText(key, value);
    }
    bool isLevelRunning() const override { return device->isLevelRunning; }
    int keySubLevel(int) const override { return KeySubLevel; }
    void reload() override {
        state<GameDataSave>().LoadData();
        device->checkMerge();
    }
    void reportProblem(const std::string& text) override { device->referee_.fail(device->name + " reports: " + text); }
};

// ---- runs and frames

Device::Device(std::string deviceName, Server& server, Referee& referee, Random& random)
    : name(std::move(deviceName)), server_(server), referee_(referee), random_(random) {}

Device::~Device() { kill(); }

void Device::use() {
    makeCurrent(game_.get());
    if (!game_) boot();
}

void Device::boot() {
    referee_.note("    " + name + " starts the game");
    game_ = std::make_unique<Game>();
    isDying_ = isLevelRunning = false;

    auto& files = state<SaveFiles>();
    // disk_ stays empty until the first flush, so a game that is killed before it starts as a new
    // one again.
    if (disk_) files.continueFrom(*disk_);
    // The first flush creates disk_ with the settings, and each one applies the pending changes to
    // its entries. In a dying game they stay in memory and are lost with it.
    files.flushed.listen([this, &files] {
        if (isDying_) return;
        if (!disk_) disk_.emplace().settings = files.settings();
        files.preferences().takeChanges()(disk_->entries);
    });
    provide<TruckTable>(std::make_unique<SmallTrucks>(name + "'s pan"));
    state<GameDataSave>();
    if (!disk_) SPrefs::SetInt("TotalKeysToCollect", LevelsOfATruck);
    save_ = &state<Save>();
    save_->device = this;
    // Read before anything is connected, so that the first merge is compared with what came from
    // the disk.
    values_ = readValues();

    // The rest follows startAccounts and the boot sequence.
    platform().online = isOnline_;
    connectThrough(std::make_unique<Connection>(*this));
    UseScriptedProvider.set(true);
    state<Identity>().start(name);
    save_->cloud.denied.listen([](const std::string& saveId) { state<Identity>().onSaveIdDenied.raise(saveId); });
    FirebaseCommonInitilizer::AddFirebaseInitAction(*save_, [this] { sync(); });
    state<SignInFlow>().start(
        [this](const std::string& saveId, std::function<void()> done) { sync(saveId, std::move(done)); });
    state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();
    if (SPrefs::HasKey(AccountKeys::IsWriteDeviceIDData)) return;
    run(lastingHost(), [answered = expectAnswer("the request for a guest id")]() -> Routine {
        const std::string guestId = co_await state<SignInFlow>().fetchGuestId();
        answered();
        // An empty id counts as an answer too, but it starts no sync.
        if (!guestId.empty()) state<SignInFlow>().DoFullSyncOnSignIn(SignInPlatform::Guest);
    });
}

// The open calls are dropped without a check, as a killed game owes no answers. A callback of the
// old run that still came later would be reported as a second answer.
void Device::kill() {
    if (!game_) return;
    use();
    expectNoError();
    game_.reset();
    openCalls_.clear();
}

// A closed game stays closed here, unlike in use(). The kill comes last, so the frame in which a
// mishap strikes is still run and checked.
void Device::step() {
    if (!game_) return;
    use();
    game_->step(FrameSeconds);
    checkFrame();
    if (isDying_) kill();
}

// isOnline_ outlives the run, and boot() passes it on to the next one.
void Device::setOnline(bool online) { platform().online = isOnline_ = online; }

// ---- calls

std::function<void()> Device::expectAnswer(const char* what) {
    // The shared pointer gives each call its own identity, so two open syncs are told apart
    // although their text is the same. The callback takes its call off the list, and one that
    // finds nothing to remove has already run.
    const auto call = std::make_shared<Call>(Call{what, gameClock().realTime + SecondsToAnswer});
    openCalls_.push_back(call);
    return [this, call] {
        if (openCalls_.remove(call) == 0) referee_.fail(name + " got a second answer to " + call->what);
    };
}

void Device::signIn() {
    // Each device is given the same scripted account, so that signed-in devices meet in one save.
    state<ScriptedProvider>().results = {{SignInStatus::SignedIn, {"ann@example.com", "Ann"}}};
    run(lastingHost(), [this, answered = expectAnswer("a sign-in")]() -> Routine {
        const SignInResult result = co_await state<SignInFlow>().signIn(SignInPlatform::Google);
        referee_.note("    " + name + (result ? " is signed in" : " is not signed in"));
        answered();
    });
}

void Device::signOut() { state<SignInFlow>().signOut(SignInPlatform::Google); }

void Device::sync() {
    sync(Identity::saveId(), [] {});
}

void Device::sync(const std::string& saveId, std::function<void()> done) {
    state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();
    save_->cloud.DoFullSyncReadWrite(
        saveId, [this, done = std::move(done), answered = expectAnswer("a sync")](const SyncResult& result) {
            referee_.note("    " + name + "'s sync ends: " + nameOf(result.outcome));
            answered();
            done();
        });
}

void Device::write(std::optional<int> truck) {
    // This must come before expectAnswer(), or a write that was never sent would be reported as
    // unanswered after 20 seconds.
    if (!documents()) return;
    const auto done = [answered = expectAnswer("a write")](const SyncResult&) { answered(); };
    if (truck)
        save_->cloud.writeGlobalAndTruckDataToServer(Identity::saveId(), *truck, done);
    else
        save_->cloud.WriteGlobalDataToServer(Identity::saveId(), done);
}

// ---- checks

Values Device::readValues() const {
    Values values;
    for (const CloudField& field : cloudFields())
        if (Data value = field.valueIn(*save_); !value.isNull()) values.emplace(field.name, std::move(value));
    // With two trucks unlocked this adds four records: the levels and the upgrades of trucks 1 and
    // 2.
    for (int truck = 1; truck <= SPrefs::GetInt("LastTruckUnlocked"); truck++)
        for (const auto type : {GameDataSave::Level, GameDataSave::Upgrade})
            values.emplace(GameDataSave::keyOf(type, truck), GameDataSave::GetLocalSavedData(type, truck));
    save_->hasChanged = false;
    return values;
}

// A change to the save that is made outside of this method stays out of values_ and would look
// like the work of the next merge.
void Device::play(const std::function<void()>& action) {
    action();
    const Values before = std::exchange(values_, readValues());
    referee_.expectProgressKept(name, before, values_);
}

void Device::checkMerge() {
    referee_.note("    " + name + " merges save " + lastRead_.saveId);
    const Values before = std::exchange(values_, readValues());
    referee_.expectProgressKept(name, before, values_);
    referee_.expectBalancesKept(name, before, values_);
    referee_.expectBalancesEarned(name, values_);

    // The count is in the save, so that a kill loses it together with the merge.
    const std::string mergedWrites = "SimulatedMergedWrites_" + lastRead_.saveId;
    // If the others have written nothing to this save since the last merge here, there is nothing
    // new to bring in. With 3 writes counted both times the device's own values must stay as they
    // are; with 3 before and 4 now they may change.
    if (SPrefs::GetInt(mergedWrites) == lastRead_.writesOfOthers)
        referee_.expectOwnValuesUnchanged(name, before, values_);
    SPrefs::SetInt(mergedWrites, lastRead_.writesOfOthers);
}

void Device::expectNoError() {
    if (game_->errors() > 0) referee_.fail("an error was reported: " + game_->lastError());
}

void Device::checkFrame() {
    expectNoError();
    // The values are read again only after the cloud save has written something. If they turn out
    // equal, readValues() has cleared the flag and the next frame skips the read.
    if (save_->hasChanged && readValues() != values_) referee_.fail(name + "'s save has changed without a merge");
    // Calls are added in order and with the same allowance, so the front one has the earliest
    // deadline.
    if (isBusy() && openCalls_.front()->deadline < gameClock().realTime)
        referee_.fail(name + " got no answer to " + openCalls_.front()->what);
    if (Identity::isSignedIn() && Identity::saveId() != server_.saveOfAccount())
        referee_.fail(name + " is signed in with save " + Identity::saveId() + ", which isn't the account's");
}

}  // namespace simulation
