#include "visit.h"

#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <exception>
#include <optional>
#include <set>
#include <sstream>
#include <utility>

#include "app/app.h"
#include "belongings.h"
#include "core/online/internet.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/services/ads_service.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "death.h"
#include "engagement/play_time/static_play_time_rewards_data.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/script/script.h"
#include "events/framework/calendar.h"
#include "events/solo/pick_plate/pick_plate_keys.h"
#include "leveldata/remote/remote_config_controller.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "leveldata/start.h"
#include "leveldata/trucks_level_maintain.h"
#include "playtest/days/game_session.h"
#include "playtest/gallery/forked_copy.h"
#include "progression/keys/level_jump.h"
#include "shop/store/local_store.h"
#include "ui/loading/scene_loader.h"
#include "watched_server.h"

namespace vantorel {
namespace {

constexpr int LastLevel = 820;
constexpr int WritesOfAFrame = 12;  // at most

GameOptions optionsOf(const VisitPlan& plan) {
    GameOptions options = gameOptions();
    options.data = plan.folder / "players" / "first";
    std::filesystem::create_directories(options.data);
    return options;
}

/// Where the game stands until the player decides what to do next.
bool hasArrived() {
    const auto& loader = Sceneloader::instance;
    return loader && !loader->isSceneLoading && !loader->isScreenShown() && state<Scenes>().name() != "MainScene";
}

int money() { return MyDB::GetRewardData(RewardType::Coin) + 1000 * MyDB::GetRewardData(RewardType::Diamond); }

void noteLastFrame(VisitRecord& record) {
    std::string lines;
    for (const std::string& name : waitingRewards()) lines += name + "\n";
    std::strncpy(record.waiting, lines.c_str(), sizeof record.waiting - 1);
    record.money = money();
}

std::string missingRewards(const VisitRecord& record) {
    std::istringstream before(record.waiting);
    const std::set<std::string> now = waitingRewards();
    std::string missing;
    for (std::string name; std::getline(before, name);)
        if (!now.contains(name)) missing += name + "\n";
    return missing;
}

/// Keeps the last taps, for the report of a problem.
void appendTap(VisitRecord& record, const std::string& tap) {
    std::string all = record.taps + tap + "\n";
    while (std::ranges::count(all, '\n') > 5 || all.size() >= sizeof record.taps) all.erase(0, all.find('\n') + 1);
    std::strcpy(record.taps, all.c_str());
}

/// Lets what has begun come to its end, such as a payment that waits for an answer, without a tap.
void idle() {
    constexpr double Seconds = 12, Frame = 1. / 30;
    for (double t = 0; t < Seconds; t += Frame) playFrame(Frame);
}

/// Only a quiet map has a future: a level or an ad that is cut off counts as given up, and the popups of the harvest
/// and of the play time claim by themselves on arrival. An ad pays half a second after its end, and locks the input
/// until then.
void noteFuture(VisitRecord& record) {
    const bool isAd = service<AdsService>().IsShowingAds() || state<Input>().locks.held();
    const bool isOnMap = hasArrived() && state<Scenes>().name() == "LevelScene";
    if (isAd || !isOnMap || waitingRewards().contains("DishHarvest") || StaticPlayTimeRewardsData::isRewardReady())
        return;
    runInForkedCopy([&record] {
        idle();
        Data::Map all;
        for (const auto& [name, value] : readBelongings()) all.emplace(name, value);
        const std::string json = Data(all).toJson();
        if (json.size() < sizeof record.future) std::strcpy(record.future, json.c_str());
        return true;
    });
}

std::string differencesFrom(const std::string& json) {
    Belongings expected;
    const Data future = Data::fromJson(json);
    for (const auto& [name, value] : future.map()) expected[name] = value.isText() ? value.text() : "";
    idle();
    return differences(expected, readBelongings());
}

void checkErrors() {
    if (game().errors() == 0) return;
    std::string all;
    for (const std::string& text : game().errorTexts()) all += text + "\n";
    throw std::runtime_error(all);
}

/// Compares the game with how it was before the kill. Nothing may have changed if no time has passed since.
class Comparison {
public:
    /// `left` and `windows` are what the save held before the start.
    Comparison(VisitRecord& record, Date lastSeen, Belongings left, size_t windows)
        : record_(record),
          left_(std::move(left)),
          windows_(windows),
          isAtOnce_(game().clock.utc - lastSeen < Span::minutes(1)) {}

    /// Call it at the first frame in which the player could tap something.
    void arrive() {
        record_.state = VisitRecord::State::Arrived;
        const std::string future = record_.future;
        record_.future[0] = 0;
        if (!isAtOnce_ || windows_ != eventWindows()) return;
        record_.starts++;
        report("The start has changed", differences(left_, readBelongings()));
        // A reward may have been taken in the frame of the kill, which changes the balances.
        if (record_.money == money() && state<Scenes>().name() == "LevelScene")
            report("No reward waits any more in", missingRewards(record_));
        if (future.empty()) return;
        record_.futures++;
        report("Without the kill it would be different", differencesFrom(future));
    }

private:
    void report(const std::string& title, const std::string& lines) {
        if (!lines.empty()) record_.report(title + ":\n" + lines);
    }

    VisitRecord& record_;
    const Belongings left_;
    const size_t windows_;
    const bool isAtOnce_;
};

/// Lets some visits end while the game downloads or installs something. Each start and each won level loads tables, but
/// packs are rare.
class DownloadWait {
public:
    explicit DownloadWait(Random& random) : random_(random) {
        if (random.chance(.5f)) awaited_ = random.chance(.5f) ? Request::Text : Request::File;
        auto server = std::make_unique<WatchedServer>();
        server_ = server.get();
        setContentServer(std::move(server));
    }
    /// Call it once after each frame. Returns whether a download has begun that the process shall not survive.
    bool isOver() {
        if (!awaited_ || std::exchange(seen_, server_->started[*awaited_]) == server_->started[*awaited_]) return false;
        return random_.chance(awaited_ == Request::File ? 1 : .3f);
    }
    int mostWrites() const { return awaited_ == Request::File ? WritesOfAPack : WritesOfAFrame; }

private:
    using Request = ContentServer::Request;
    static constexpr int WritesOfAPack = 100;  // at most

    Random& random_;
    std::optional<Request::Kind> awaited_;
    WatchedServer* server_;
    int seen_ = 0;
};

void play(GameSession& session, uint64_t seed, double seconds, VisitRecord& record, Comparison comparison) {
    Random random(seed);
    // Many kills come soon after the start, while it still settles what the last kill has left over.
    const double most = 6 * seconds, end = std::pow(most, random.range(0.f, 1.f));
    // Others come right after a payment.
    const bool waitsForMap = random.range(0, 3) == 0, waitsForPayment = waitsForMap || random.range(0, 2) == 0;
    DownloadWait download(random);
    session.player().tapping.listen([&record](const Object& button) {
        appendTap(record, std::to_string(int(game().clock.realTime)) + " s: " + button.path());
    });
    bool isDying = false;
    for (int before = money(); session.step();) {
        record.date = game().clock.utc.ticks;
        record.seconds = game().clock.realTime;
        record.hasWonAll = SPrefs::GetInt(DBKeys::LastHighestLevelCompleted) >= LastLevel;
        checkErrors();
        if (record.state == VisitRecord::State::Starting && hasArrived()) comparison.arrive();
        const bool isPaid = std::exchange(before, money()) != money();
        const bool endsInDownload = !isDying && download.isOver();
        if (!isDying && !endsInDownload && game().clock.realTime < end) continue;
        noteLastFrame(record);
        if (endsInDownload) {
            record.downloads++;
            dieSoon(random, download.mostWrites());
            isDying = true;
        }
        const bool isOnMap = state<Scenes>().name() == "LevelScene";
        if (isDying || (waitsForPayment && !isPaid) || (waitsForMap && !isOnMap)) continue;
        if (random.range(0, 2) == 0) noteFuture(record);
        if (record.future[0]) dieNow();
        dieSoon(random, WritesOfAFrame);
        isDying = true;
    }
    session.quit();
}

}  // namespace

void VisitRecord::report(const std::string& what) {
    const std::string all = problem + what;
    std::strncpy(problem, all.c_str(), sizeof problem - 1);
}

void prepareSave(const VisitPlan& plan, int level) {
    const Game game(optionsOf(plan));
    startCore();
    startLevelData();
    MyDB::installWhenFresh();
    if (level < 2) return;
    JumpToLevel(level);
    MyDB::SaveRewardData(RewardType::Coin, 200 * level);
    MyDB::SaveRewardData(RewardType::Diamond, 300);
}

void playUntilKilled(const VisitPlan& plan, VisitRecord& record) {
    try {
        Belongings left;
        size_t windows = 0;
        {
            const Game game(optionsOf(plan));
            provide<TruckTable>(std::make_unique<TrucksLevelMaintain>());  // reading the stars stores missing levels
            // The start delivers what was paid for right before the kill, or returns its price. Nothing can be compared
            // then.
            const bool isPriceDue = SPrefs::GetInt(PickPlateKeys::PickPlateUnusedPrice) > 0;
            state<GameCalendar>().load("calendar");
            if (!isPriceDue && LocalStore().unfinished().empty()) windows = eventWindows();
            left = readBelongings();
        }
        GameSession session(plan.player, plan.folder, Date{record.date});
        if (!session.isAfterTheLast()) {
            state<InternetConnection>().setOnline(plan.isOnline);
            StopForNow.set(!plan.loadsSheets);
            SheetGroup.set("B");
            play(session, plan.seed, plan.seconds, record, {record, plan.lastSeen, std::move(left), windows});
        }
        record.state = VisitRecord::State::Ended;
        _exit(0);
    } catch (const ScriptError& stuck) {
        // A player who has lost interest after a while leaves, and so does one who has won all levels, because the bot
        // doesn't know the bonus rounds. One who finds no way on after a start reports it.
        constexpr double LongVisit = 240;
        if (record.seconds > LongVisit || record.hasWonAll) _exit(0);
        record.report(stuck.what());
    } catch (const std::exception& error) {
        record.report(error.what());
    }
    _exit(1);
}

}  // namespace vantorel
