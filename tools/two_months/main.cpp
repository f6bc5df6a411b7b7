// two_months [OPTION...]: lets a bot play on many days, and prints what it earned, spent and saw.
// docs/tuning.md explains the result.
#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <utility>

#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "engine/draw/screen.h"
#include "engine/platform/command_line.h"
#include "engine/platform/storage.h"
#include "engine/script/script.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "leveldata/truck_menu.h"
#include "leveldata/truck_packs.h"
#include "playtest/days/day_log.h"
#include "playtest/days/game_session.h"
#include "playtest/ledger.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/popups/open_popup_container.h"

using namespace vantorel;

namespace {

struct Options {
    PlayerPlan plan;
    // Holds the save and the screenshots of errors. If it is empty, playAll fills in a fresh
    // folder.
    std::string folder;
    bool printsTaps = false;
};

// Puts a space before each id, so the result can follow a label directly, and is empty if nothing
// is open.
std::string openPopups() {
    std::string ids;
    if (const auto& popups = OpenPopupContainer::instance)
        for (const Ref<Object>& popup : popups->QueList)
            if (popup) ids += " " + popup->id();
    return ids;
}

std::string timeOfDay() { return game().clock.utc.text("dd HH:mm:ss"); }

// Draws the current view once more into an offscreen image. The view takes on the size of that
// image first, and without a camera the background is that of a default Camera.
void saveScreenshot(const std::filesystem::path& file) {
    Screen screen(Screen::Kind::Offscreen, "", 1212, 540, pictures().builtIn(), fonts());
    resizeView(screen.view());
    const Camera* camera = mainCamera();
    screen.draw(camera ? camera->background : Camera().background, drawView);
    screen.save(file.string());
}

/// Plays one session, and returns the number of errors.
int play(GameSession& session, const Options& options) {
    std::string open;  // the popups of the last frame
    if (options.printsTaps) {
        session.player().tapping.listen(
            [](const Object& button) { std::printf("%s %s\n", timeOfDay().c_str(), button.path().c_str()); });
        game().frameEnded.listen([&open] {
            // exchange stores the new list and returns the old one, so a line appears just in
            // frames where the popups changed.
            if (const std::string before = std::exchange(open, openPopups()); open != before)
                std::printf("%s     open:%s\n", timeOfDay().c_str(), open.c_str());
        });
    }
    int errors = 0;
    const auto report = [&](const std::string& what) {
        // Has no colons, because it also becomes a file name.
        const std::string time = game().clock.utc.text("yyyy-MM-dd_HH-mm-ss");
        std::printf("%s: %s (open:%s)\n", time.c_str(), what.c_str(), openPopups().c_str());
        // Takes a picture of the first error of a session only, which is closest to the cause.
        if (errors++ == 0) saveScreenshot(options.folder + "/" + time + ".png");
    };
    try {
        for (bool goesOn = true; goesOn;) {
            // The errors of the last step are still reported, because the loop checks goesOn after
            // them.
            goesOn = session.step();
            for (const std::string& error : game().errorTexts()) report(error);
            // Without this, the next step would report the same errors again.
            game().forgetErrors();
        }
        session.quit();
    } catch (const ScriptError& stuck) {
        // The script can't go on, so the session ends here without quit, and this counts as one
        // more error. Other exceptions leave play.
        report(stuck.what());
    }
    return errors;
}

void printRounds(const DayLog::Rounds& rounds) {
    std::printf("\nThe player lost %d of %d rounds", rounds.lost, rounds.won + rounds.lost);
    // The names of the hardest rounds mean something only after a loss.
    if (rounds.lost > 0)
        std::printf(", at most %d in a row (%s), and %d times the same one before winning it (%s)",
                    rounds.longestStreak, rounds.hardest.c_str(), rounds.wall.first, rounds.wall.second.c_str());
    std::printf(".\n");
    std::printf("An extra chance was offered %d times.\nLost rounds:", rounds.chances);
    for (const auto& [name, losses] : rounds.losses) std::printf(" %s (%d)", name.c_str(), losses);
    std::printf("\n");
}

void printFeatures(const DayLog& log) {
    std::printf("\nFirst seen on\n");
    for (const DayLog::Sight& sight : log.sights())
        std::printf("%s  level %3d  %s\n", sight.date.text("MM/dd HH:mm").c_str(), sight.level, sight.what.c_str());

    std::printf("\nArrivals on the map by the number of popups that opened by themselves\n");
    // Counts arrivals by their number of popups, in ascending order. Arrivals with 0, 2 and 2
    // popups print "0 popups: 1" and "2 popups: 2"; numbers that didn't occur are left out.
    std::map<size_t, int> arrivals;
    for (const DayLog::Arrival& arrival : log.arrivals()) arrivals[arrival.popups.size()]++;
    for (const auto& [popups, count] : arrivals) std::printf("%zu popups: %d\n", popups, count);
    for (const DayLog::Arrival& arrival : log.arrivals()) {
        // Lists just the crowded arrivals, those with four popups or more.
        if (arrival.popups.size() <= 3) continue;
        std::printf("%s  level %3d ", arrival.date.text("MM/dd HH:mm").c_str(), arrival.level);
        for (const std::string& popup : arrival.popups) std::printf(" %s", popup.c_str());
        std::printf("\n");
    }
}

/// What the kitchens would cost altogether shows whether the player has to choose.
struct Upgrades {
    // bought is a part of offered, so the two can be compared as a share.
    int offered = 0, bought = 0;  // in coins

    /// Counts the trucks from this one on.
    static Upgrades now(int first = 1) {
        // Reads the progress as it is at this moment, so playAll calls it after a session has been
        // played.
        Upgrades sum;
        for (int truck = first; truck <= SPrefs::GetInt(DBKeys::LastTruckUnlocked); truck++) {
            if (!service<TruckPacks>().IsAvailableInLocal(truck)) continue;
            // Level 0 is what an item starts with, so its entry is skipped. With costs of 0, 100
            // and 300 and an item at level 1, 400 is offered and 100 bought. A locked item adds
            // nothing to either.
            for (const ItemMaster& item : TruckMenu::Load(truck)->items)
                for (int level = 1; !isUpgradeLocked(item) && level < int(item._UpgradeCost().size()); level++) {
                    const int cost = item._UpgradeCost()[size_t(level)];
                    sum.offered += cost;
                    if (level <= upgradeLevel(item)) sum.bought += cost;
                }
        }
        return sum;
    }
};

void printUpgrades(const DayLog& log, const Upgrades& upgrades) {
    int due = 0, paid = 0;
    std::string missed;
    for (const DayLog::Arrival& arrival : log.arrivals()) {
        // Arrivals without an essential upgrade to buy have no cost and don't count as due.
        if (arrival.essentialCost <= 0) continue;
        due++;
        // Having exactly the cost is enough. This compares the coins on arrival, and doesn't tell
        // whether the player bought the upgrade.
        if (arrival.coins >= arrival.essentialCost)
            paid++;
        else
            missed += " " + std::to_string(arrival.level);
    }
    std::printf("\nAn essential upgrade was due at %d arrivals, and the player had the coins at %d.\n", due, paid);
    if (!missed.empty()) std::printf("They were missing at the levels%s.\n", missed.c_str());
    std::printf("All unlocked upgrades cost %d coins, and the player has those for %d.\n", upgrades.offered,
                upgrades.bought);
}

std::string freshFolder(const PlayerPlan& plan) {
    const std::string name = "two_months-" + std::to_string(plan.seed) + (plan.buys ? "-buys" : "");
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / name;
    // Deletes what an earlier run with the same seed left, so that this run starts from nothing.
    // The name contains just the seed and whether the player buys, so two such runs must not
    // happen at the same time.
    std::filesystem::remove_all(folder);
    return folder.string();
}

// Plays session after session until the plan is over or a restart seems useless, and returns the
// exit code. The options are a copy, because the folder may be filled in here.
int playAll(Options options) {
    constexpr double ShortestSession = 90;  // seconds
    const auto begun = std::chrono::steady_clock::now();
    if (options.folder.empty()) options.folder = freshFolder(options.plan);
    DayLog log;
    // Outlives the sessions, because the final report prints the numbers from the last one played.
    Upgrades upgrades;
    int errors = 0;
    for (;;) {
        // Each turn makes a new session on the same folder, so the player goes on from the save as
        // after restarting the game.
        GameSession session(options.plan, options.folder);
        // The end shows only in a session that is already made, so the last one is not played but
        // used for the reports.
        if (session.isAfterTheLast()) {
            printRounds(log.rounds());
            printFeatures(log);
            printUpgrades(log, upgrades);
            std::printf("\n%s", state<Ledger>().report().c_str());
            break;
        }
        // Comes before play, so that the log sees the session from its beginning.
        log.watch(session);
        // Taken before playing, because the clock moves on during the session and the line below
        // shows when it began.
        const Date start = game().clock.utc;
        const int newErrors = play(session, options);
        errors += newErrors;
        upgrades = Upgrades::now();
        // Starting at the last unlocked truck limits the count to that one, for the percentage
        // below. upgrades covers all unlocked trucks.
        const Upgrades ofTruck = Upgrades::now(SPrefs::GetInt(DBKeys::LastTruckUnlocked));
        const DayLog::Rounds& rounds = log.rounds();
        // Real time since the program began, not the time of this session. The max below avoids
        // dividing by zero when the truck has nothing to offer.
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begun;
        std::printf(
            "%s  %4.1f min  level %3d  %6d coins  %5d diamonds  %3d%% of the truck's upgrades  "
            "lost %d of %d, at most %d in one place, %d chances  (after %.0f s)\n",
            start.text("MM/dd HH:mm").c_str(), game().clock.realTime / 60, highestLevelUnlocked(),
            MyDB::GetRewardData(RewardType::Coin), MyDB::GetRewardData(RewardType::Diamond),
            100 * ofTruck.bought / std::max(1, ofTruck.offered), rounds.lost, rounds.won + rounds.lost,
            rounds.wall.first, rounds.chances, taken.count());
        // Shows the progress at once, even if the output goes to a file or a pipe.
        std::fflush(stdout);
        // An error after 30 seconds ends the run, without the final reports. After ten minutes the
        // run goes on, since the next session may get past the problem.
        if (newErrors > 0 && game().clock.realTime < ShortestSession) break;  // a restart doesn't help
    }
    std::printf("%d errors\n", errors);
    return errors > 0;
}

}  // namespace

int main(int argc, char** argv) {
    Options options;
    // Makes a handler that stores the parsed value and returns whether it is above 0. Text that
    // isn't a number is parsed as 0 and so refused, and so is a plain 0. The handler keeps a
    // reference to the field, so options must outlive known.
    const auto number = [](auto& field, auto parse) {
        return [&field, parse](const std::string& value) { return (field = parse(value.c_str())) > 0; };
    };
    bool help = false;
    // A handler returns whether it accepts the value. Those without a value return the true that
    // they assign.
    const std::vector<Option> known = {
        {"--days", "NUMBER", "Calendar days to play (60).", number(options.plan.days, std::atoi)},
        {"--minutes", "NUMBER", "Minutes of play on an ordinary day (25).", number(options.plan.minutes, std::atof)},
        {"--seed", "NUMBER", "Chooses the player's luck and days off (1).", number(options.plan.seed, std::atoi)},
        {"--reaction", "SECONDS", "Seconds from one tap to the next while cooking (0.75). A slow player has 1.25.",
         number(options.plan.reaction, std::atof)},
        {"--slips", "SHARE", "The share of taps that go wrong (0.03). A slow player has 0.05.",
         number(options.plan.slips, std::atof)},
        {"--buys", "", "Lets the player buy in the trial store.",
         [&](const std::string&) { return options.plan.buys = true; }},
        {"--taps", "", "Prints every tap, and the popups that are open.",
         [&](const std::string&) { return options.printsTaps = true; }},
        {"--folder", "FOLDER", "Keeps the save here, or goes on from it (a new one in the temporary folder).",
         [&](const std::string& value) { return options.folder = value, !value.empty(); }},
        {"--help", "", "Prints this help.", [&](const std::string&) { return help = true; }}};
    try {
        // Leaves out argv[0], the name of the program. Help is printed after parsing, so a wrong
        // option is reported even next to --help.
        parseOptions(known, {argv + 1, argv + argc});
        if (help) {
            std::printf("Usage: two_months [OPTION...]\n\n%s", describeOptions(known).c_str());
            return 0;
        }
        return playAll(options);
    } catch (const UsageError& error) {
        std::fprintf(stderr, "two_months: %s\n", error.what());
        // 2 stands for wrong usage, whereas playAll returns 1 if there were errors in the game.
        return 2;
    }
}
