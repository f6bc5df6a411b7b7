/*
 * Defines the commands and values that playtest scripts can use beyond those of the engine. Some
 * act at once, often by running simpler commands such as `tap` and `until`, and some hand the game
 * to a bot for a while. Those that change the save's files only take notes in SaveDamage or
 * NextPlayer, because the running game still uses those files. playScript() reads the notes after
 * the script has stopped and applies them before the next process starts. A misuse throws
 * ScriptError, wherever possible at the line that caused it.
 */
#include "playtest/script_commands.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <iterator>

#include "accounts/identity/device_key.h"
#include "core/platform.h"
#include "core/services/purchases.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "engine/view/hidden.h"
#include "events/framework/event_reward_box_manager.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/script_commands.h"
#include "playtest/cook.h"
#include "playtest/devices/collector.h"
#include "playtest/ledger.h"
#include "playtest/monkey/monkey.h"
#include "playtest/nonsense.h"
#include "playtest/player_bot.h"
#include "playtest/shift.h"
#include "playtest/tutorial_follower.h"
#include "shop/store/local_store.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

namespace {

// The popup is opened directly, without the button that leads to it. The component must sit on an
// object that also has a PopOpenCloseAnim.
void openPopupByClass(const Arguments& arguments) {
    const std::string& name = arguments.at(1, "the class of a popup");
    const ComponentType* type = ComponentType::find(name);
    if (!type) throw ScriptError("there is no component '" + name + "'");
    getPopup(*type).object().need<PopOpenCloseAnim>().OpenPanel();
}

// An object that doesn't exist counts as not shown, so this can be asked while the scene is still
// being built.
bool isOnScreen(const std::string& path) {
    const Object* object = scriptObjectIfPresent(path);
    return object && isShown(*object);
}

// The title may first ask for a language, so the loop answers that question whenever it comes up
// and goes on waiting for the play button.
void start(const Arguments& arguments) {
    constexpr double BootTimeout = 60;  // seconds; longer than all of the title's own timeouts together
    const auto& commands = state<ScriptCommands>();
    for (double waited = 0; !isOnScreen("Start/Title/Play"); waited += ScriptFrame) {
        // Only the frames of this loop are counted, not the time that the commands below take.
        if (waited > BootTimeout) throw ScriptError("the title's play button did not appear");
        if (isOnScreen("Languages/OK")) {
            // The choice has to come before OK, and the popup has to be gone before the loop looks
            // again, or it would answer twice.
            commands.run("tap Languages/List/Buttons/0");
            commands.run("tap Languages/OK");
            commands.run("until closed Languages");
        }
        playFrame();
    }
    // The first entry is the command's own name, so `start 12 2` has three entries and becomes
    // `level 12 2`.
    if (arguments.all.size() > 1)
        return commands.run("level " + arguments.all[1] + (arguments.all.size() > 2 ? " " + arguments.all[2] : ""));
    commands.run("tap Start/Title/Play/Face");
    commands.run("until no Start/Title/Play");
    commands.run("until no Loader/Screen");
}

void cook(const Arguments& arguments) {
    runningLevel();
    // A Ref, because the object may be gone by the time the work is over.
    const Ref<Object> body = &world().scene().add("Cook");  // it goes with its scene when the level changes
    Cook& bot = body->add<Cook>();
    bot.reaction = float(arguments.number(1, "the seconds between taps", .5));
    bot.slips = float(arguments.number(2, "the share of wrong taps", 0));
    const bool isOver = workUntilTheEnd(arguments.number(3, "a time limit in seconds", 600));
    // Someone who names a time limit expects that it may run out, so only the default of 600
    // seconds makes this an error. The command's name and two arguments give a size of 3.
    if (!isOver && arguments.all.size() <= 3) throw ScriptError("the level doesn't end");
    if (body) destroy(*body);
}

// Each round lets the follower act and then plays a frame, until its step() returns false.
void followTutorial(const Arguments& arguments) {
    constexpr double Timeout = 120;  // seconds
    if (!TutorialFollower::isTutorialOn()) throw ScriptError("no tutorial is running");
    TutorialFollower follower;
    const auto reaction = float(arguments.number(1, "the seconds between taps", .5));
    for (double waited = 0; follower.step(reaction); waited += ScriptFrame) {
        if (waited > Timeout) throw ScriptError("the tutorial doesn't end");
        playFrame();
    }
}

void travel(const Arguments& arguments) {
    const auto& trucks = state<TrucksLevelMaintain>();
    // The upper end is the last level of the last truck.
    const int level = int(arguments.number(1, "a level")), last = trucks.CurrentTruckLevelsEnd(trucks.TruckLength());
    if (level < 1 || level > last) throw ScriptError("the map has the levels from 1 to " + std::to_string(last));
    // A time limit that runs out isn't reported, so the script has to check for itself where the
    // player has got to.
    travelTo(level, float(arguments.number(2, "the seconds between taps", .5)),
             float(arguments.number(3, "the share of wrong taps", .02)),
             arguments.number(4, "a time limit in seconds", 1e9));
}

void liftLids(const Arguments& arguments) {
    const bool isBurnt = arguments.either(1, "burnt", "good");
    const auto& event = *state<StartChecks>().find<PickPlateEvent>();
    for (int left = int(arguments.number(2, "a number of steps", 1)); left > 0; left--) {
        // Asked again for each step, because lifting a lid can end the event's run.
        if (!event.run()) throw ScriptError("no plates are on the table");
        const auto& plates = event.run()->plates();
        const auto plate = std::ranges::find_if(plates, [isBurnt](const RewardDataType& reward) {
            // True for bad food when burnt is wanted, and for anything else when it isn't.
            return (reward.rewardType == RewardType::BadFood) == isBurnt;
        });
        if (plate == plates.end()) throw ScriptError("this step has no burnt food");
        // The plates' objects count from 1: the reward at index 2 lies under Plate3.
        const std::string number = std::to_string(plate - plates.begin() + 1);
        state<ScriptCommands>().run("tap PickPlateTable/Table/Plate" + number + "/Lid");
    }
}

// The default seed is fixed, so a run without one can be repeated too. After an unexpected error
// the monkey stays where it is, and the screen still shows the place.
void playRandomly(const Arguments& arguments) {
    Monkey monkey(uint64_t(arguments.number(2, "a seed", 1)));
    const int wanted = int(arguments.number(1, "the number of taps"));
    while (monkey.taps() < wanted && !hasUnexpectedError() && !game().quitting()) monkey.move();
    std::printf("%d taps\n", monkey.taps());
    if (!hasUnexpectedError()) monkey.returnToMap();
}

void printLedger(const Arguments&) {
    // Must come before the report, which would otherwise still hold what the script has `set`
    // against the player.
    state<Ledger>().acceptChanges();
    std::fputs(state<Ledger>().report().c_str(), stdout);
}

/// One line for each account: coins, diamonds, and the number of all other rewards, whose type may be random.
void printEarnedTogether(const Arguments&) {
    for (const auto& [account, booked] : Ledger::ofAllPlayers()) {
        int coins = 0, diamonds = 0, others = 0;
        // The nested choice yields one of the three variables itself, so += adds to that one. 5
        // earned diamonds go into `diamonds` and leave the other two alone.
        for (const auto& [type, turnover] : booked)
            (type == RewardType::Coin ? coins : type == RewardType::Diamond ? diamonds : others) += turnover.earned;
        std::printf("earned %d %d %d %s\n", coins, diamonds, others, account.c_str());
    }
    // Relies on the order of ledgerGroups(): its first three groups must be coins, diamonds and
    // boosters.
    int64_t inHand[3] = {};  // coins, diamonds and boosters
    for (size_t group = 0; group < std::size(inHand); group++)
        for (const RewardType type : ledgerGroups().at(group).types) inHand[group] += storedBalance(type);
    std::printf("earned %ld %ld %ld and has now\n", inHand[0], inHand[1], inHand[2]);
}

Data ledgerTotal(const std::string& account) {
    return state<Ledger>().sum(account, {RewardType::Coin, RewardType::Diamond}).balance();
}

// Splits at the first comma, so the first path can't contain one. The distance is measured in
// world units and converted to pixels at the end.
Data distanceBetween(const std::string& names) {
    const size_t comma = names.find(',');
    if (comma == std::string::npos) throw ScriptError("name two objects, with a comma between them");
    const Object &first = scriptObject(names.substr(0, comma)), &second = scriptObject(names.substr(comma + 1));
    return (first.worldPosition() - second.worldPosition()).length() * PixelsPerUnit;
}

// Only a plain name of an existing file in the save folder passes. Checking now makes a misspelled
// name fail at its own line, rather than at the restart, where the note is used.
const std::string& saveFileName(const Arguments& arguments) {
    const std::string& name = arguments.at(1, "a file of the save");
    if (!isAssetName(name) || !std::filesystem::is_regular_file(game().options.data / name))
        throw ScriptError("the save has no file '" + name + "'");
    return name;
}

void damage(const Arguments& arguments) { state<SaveDamage>().overwritten.push_back(saveFileName(arguments)); }
void block(const Arguments& arguments) { state<SaveDamage>().blocked.push_back(saveFileName(arguments)); }

// Wiping goes along with it, so the next process finds just these entries and no newer data beside
// them. `old_save a 1 b 2` stores 1 under a and 2 under b; a repeated key keeps its last value.
void becomeOldSave(const Arguments& arguments) {
    auto& change = state<SaveDamage>();
    change.wiped = true;
    for (size_t i = 1; i < arguments.all.size(); i += 2)
        change.oldEntries[arguments.at(i, "an old key")] = arguments.at(i + 1, "its value");
}

void copySave(const Arguments& arguments) {
    playFrame();                   // its end saves what the previous line changed
    state<ThreadPool>().finish();  // a file that is being written would vanish meanwhile
    std::filesystem::copy(game().options.data, arguments.at(1, "a new folder"),
                          std::filesystem::copy_options::recursive);
}

// Only the path is noted. The folder must still exist at the restart, and its content at that time
// is what counts.
void replaceSave(const Arguments& arguments) {
    const std::string& folder = arguments.at(1, "a folder with a save");
    if (!std::filesystem::is_directory(folder)) throw ScriptError("there is no folder '" + folder + "'");
    state<SaveDamage>().replacement = folder;
}

// Running the command twice does no harm, since an existing folder is no error. playScript() puts
// it beside the players' folders, so it holds for all of them.
void makeTester(const Arguments&) { std::filesystem::create_directories(platform().testerFolders.at(0)); }

void switchPlayer(const Arguments& arguments) {
    const std::string& name = arguments.at(1, "a name");
    // The name becomes a folder and part of a command line. The test for an empty one is separate
    // because all_of() is true for no letters at all.
    if (name.empty() || !std::ranges::all_of(name, [](unsigned char letter) { return std::isalnum(letter); }))
        throw ScriptError("a player's name has only letters and digits");
    // Set before the restart, because playScript() reads it as soon as the script stops. Notes
    // about the save still apply to the player who is leaving.
    state<NextPlayer>().name = name;
    state<ScriptCommands>().run("restart");
}

}  // namespace

// The order matters, since each step works on the result of the one before: a replaced save can
// still be wiped, filled with old entries, and then have single files damaged. Without any notes
// it changes nothing.
void SaveDamage::applyTo(const std::filesystem::path& saveFolder) const {
    if (!replacement.empty()) {
        std::filesystem::remove_all(saveFolder);
        std::filesystem::copy(replacement, saveFolder, std::filesystem::copy_options::recursive);
    }
    // The device key and the purchases stay, so the player comes back as the same device with an
    // empty save.
    if (wiped)
        for (const auto& entry : std::filesystem::directory_iterator(saveFolder))
            if (entry.path().filename() != DeviceKeyFile && entry.path().filename() != StorePurchasesFile)
                std::filesystem::remove_all(entry);
    // Comes after the wipe, which would delete the entries again.
    if (!oldEntries.empty()) {
        Preferences save(saveFolder / "save");
        for (const auto& [key, value] : oldEntries) save.set(key, value);
    }
    for (const std::string& name : overwritten) writeFile(saveFolder / name, "damaged");
    // A folder in the file's place stops even a user whom permissions don't.
    for (const std::string& name : blocked) {
        // The file has to go first, because a folder can't be created under a name that is taken.
        // A file that is both damaged and blocked ends up blocked.
        std::filesystem::remove(saveFolder / name);
        std::filesystem::create_directory(saveFolder / name);
    }
}

// Called once the game has started and before the script runs. `add` registers commands, and
// `addValue` registers what a script can compare or print, with its argument after the colon.
void addPlaytestCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("popup CLASS", "Opens a popup of the scene by the name of its class.", openPopupByClass);
    commands.add("start [LEVEL] [SUBLEVEL]", "Gets past the title: by its play button, or straight into a level.",
                 start);
    commands.add("cook [REACTION] [SLIPS] [SECONDS]", "Lets the cook play the running level to its end.", cook);
    commands.add("travel LEVEL [REACTION] [SLIPS] [SECONDS]", "Lets a bot play until the level is unlocked.", travel);
    commands.add("follow [REACTION]", "Taps what the running tutorial points at until it ends.", followTutorial);
    commands.add("monkey TAPS [SEED]", "Plays at random, prints every move, and then returns to the map.",
                 playRandomly);
    commands.add("lift good|burnt [STEPS]", "Lifts lids of the event pick a plate that hide a reward, or burnt food.",
                 liftLids);
    commands.add("delivery", "Reveals sample rewards in the delivery box of the mini events.", [](const Arguments&) {
        EventRewardBoxManager::SetRewardInformation(RewardBoxType::VaruDelivery_Red,
                                                    {{RewardType::Coin, 100}, {RewardType::Diamond, 5}});
    });
    // The first use creates the ledger, and from then on playScript() decides with
    // Ledger::isKept() whether a new process sets it up before the game starts.
    commands.add("ledger",
                 "Starts to account for every coin, diamond, booster and life, or accepts what was `set`, and prints "
                 "the tables.",
                 printLedger);
    commands.add("make_progress SEED", "Makes the progress of a few won levels in all events that run.",
                 [](const Arguments& arguments) { makeProgress(uint64_t(arguments.number(1, "a seed"))); });
    commands.add("collect_everything", "Collects all prizes and gifts that wait for the player.",
                 [](const Arguments&) { collectEverything(); });
    // Goes straight to the service, so a test of the purchase doesn't depend on the shop's
    // screens.
    commands.add("order PRODUCT", "Orders a product without its popup. `store` says how that ends.",
                 [](const Arguments& arguments) { state<Purchases>().buy(arguments.at(1, "a product")); });
    commands.add("earned_together",
                 "Prints what the ledgers of all players have earned from each account, and what this one has now.",
                 printEarnedTogether);
    commands.add("damage FILE", "Overwrites a file of the save at the next restart or kill.", damage);
    commands.add("block FILE", "Makes a file of the save unusable from the next restart or kill on.", block);
    // Only sets a flag, so the rest of the script up to the restart still plays with the full
    // save.
    commands.add("wipe", "Deletes the save, but not the device key or the purchases, at the next restart or kill.",
                 [](const Arguments&) { state<SaveDamage>().wiped = true; });
    commands.add("old_save KEY VALUE...", "Lets the next restart or kill find the unencrypted save of an old release.",
                 becomeOldSave);
    commands.add("copy_save FOLDER", "Copies the save into a new folder.", copySave);
    commands.add("use_save FOLDER", "Lets the next restart or kill continue with a copy of this save.", replaceSave);
    addNonsenseCommands();
    commands.add("tester", "Makes this a tester's device from the next restart or kill on.", makeTester);
    commands.add("player NAME", "Like restart, but goes on with this name's own save and device.", switchPlayer);
    commands.addValue("distance:OBJECT,OBJECT", "The reference pixels between two objects.", distanceBetween);
    commands.addValue("ledger:ACCOUNT", "The coins and diamonds that the accounts whose names end so have brought.",
                      ledgerTotal);
}

}  // namespace vantorel
