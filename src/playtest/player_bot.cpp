/*
 * Plays the game from the outside, by pressing the buttons that are on the screen. Each call of
 * step() takes one decision and then plays one frame: it leaves a running level to a Cook and a
 * tutorial to a follower, and otherwise taps what next() returns. next() tries another level after
 * repeated losses, then upgrades, then the list of habits, and at last the close button of a
 * popup. The path of each tapped button also tells the bot whether a level was won or lost, and
 * those counts steer its later choices.
 */
#include "playtest/player_bot.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "levelplay/driver/game_controller.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/map/my_level_button_new.h"
#include "progression/start/new_level_panel.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_panel_handler.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {
namespace {

// Measured from lastProgress_, which a tap on a button or a level that is under way moves forward.
constexpr double StuckTimeout = 60;  // seconds without anything to tap
constexpr float LongestLevel = 900;
constexpr int LossesToGiveUp = 2;
constexpr int MostChances = 2;      // that it takes in one level
constexpr double TimeToUnlock = 2;  // seconds in which the upgrade screen reveals new items

// The first is the common start of both ways to take a chance, and the second is the one that
// costs diamonds. The list of habits, next() and the counting in step() must agree on these paths.
constexpr std::string_view Chance = "ExtraChance/Panel/Offer/Ways/Paid/",
                           PaidChance = "ExtraChance/Panel/Offer/Ways/Paid/Diamonds";

int stored(const char* key) { return SPrefs::GetInt(key); }

/// The bot keeps some coins in reserve, and saves its diamonds for lives.
bool isCheap(const Object& button) {
    // Up to 70 percent of the coins may go: with 1000 coins, a price of 700 is cheap and one of
    // 701 isn't.
    const std::string& price = button.getInParents<UpgradePanelHandler>()->totalCoins->text;
    return std::atoi(price.c_str()) <= stored(DBKeys::GameTotalCoins) * .7;
}
bool canPayLives(const Object&) { return stored(DBKeys::GameTotalDiamonds) >= HeartRefillTimer::GemAmoutForLife; }
// Asks whether coins could still improve anything on the menu, not whether the player has enough
// of them.
bool canUpgrade(const Object&) {
    return std::ranges::any_of(currentMenu()->items, [](const ItemMaster& item) {
        return !isUpgradeLocked(item) && !isFullyUpgraded(item) && !priceOfUpgrade(item).needsDiamonds();
    });
}

/// The bot taps the first of these buttons that it can. When there is none, it closes a popup.
struct Habit {
    // The end of the object's path, in whole names.
    std::string_view button;
    // Null when the button is wanted whenever it can be tapped.
    bool (*wanted)(const Object&) = nullptr;
};
// The order is the bot's priority. `Use` and `Diamonds` stand before the `Close` of the extra
// chance, so the bot declines only when it can't or won't take either.
const Habit habits[] = {
    {"Languages/OK"},
    {"Languages/List/Buttons/0"},
    {"Hint/HintCopy"},
    {"RewardBox/Tap"},
    {"RewardBox/Buttons/Take"},
    {"TruckComplete/Panel/Buttons/Claim"},
    {"LivesPanel/Parts/Buttons/Refill", canPayLives},
    {"DailyHour/Claim"},
    {"WelcomeBack/Buttons/Claim"},
    {"ExtraChance/Panel/Offer/Ways/Paid/Use"},
    {PaidChance},
    {"ExtraChance/Panel/Close"},
    {"LevelFailed/Panel/Buttons/Upgrade", canUpgrade},
    {"LevelFailed/Panel/Buttons/Next"},
    {"LevelComplete/Panel/Buttons/Next"},
    {"Upgrades/Screen/Play"},
    {"Suggestion/Card/Upgrade", isCheap},
    {"LevelStart/Panel/Play"},
    {"NoJob/Find"},
    {"Hud/Play/Face"},
    {"Start/Title/Play/Face"},
};

int priceOn(const UpgradeItemHandler& card) { return std::atoi(card.coinText->text.c_str()); }

bool canTap(Object& button) { return aimAt(button).problem.empty(); }

// The slash in front makes only whole names match: "Hud/Play" finds "Scene/Hud/Play" but not
// "Scene/OldHud/Play". Returns the first match, or null.
Object* find(const std::string& button) {
    const std::string id = button.substr(button.rfind('/') + 1);
    const auto found = findAll(
        [&](const Object& object) { return object.id() == id && ("/" + object.path()).ends_with("/" + button); });
    return found.empty() ? nullptr : found.front();
}

}  // namespace

// False while the game clock is stopped, so the bot then looks for buttons even though the level
// isn't over.
bool PlayerBot::isCooking() const {
    const auto& level = GameController::instance;
    return level && !level->IsGameCompleted && !gameClock().stopped();
}

bool PlayerBot::paysForChance() const {  // and can still pay for lives afterwards
    return stored(DBKeys::GameTotalDiamonds) >= ExtraChanceScript::Diamonds + HeartRefillTimer::GemAmoutForLife;
}

/// Returns what to tap next to buy the cheapest affordable upgrade.
Object* PlayerBot::nextUpgrade() {
    UpgradeItemHandler* cheapest = nullptr;
    for (UpgradeItemHandler* card : findAll<UpgradeItemHandler>())
        if (card->affordable->activeInTree() && (!cheapest || priceOn(*card) < priceOn(*cheapest))) cheapest = card;
    if (!cheapest) return nullptr;
    if (auto* list = cheapest->object().getInParents<ScrollView>()) list->reveal(cheapest->object());
    // Buying takes two taps. The first call with a new cheapest card returns the card itself; when
    // the next call finds the same card, it returns the button that buys.
    if (std::exchange(chosenCard_, cheapest) != cheapest) return &cheapest->object();
    return find("Chosen/Upgrade");
}

/// After repeated losses, the bot earns money in other levels first.
Object* PlayerBot::otherLevel() {
    if (losses_ < LossesToGiveUp || !hasPopup<NewLevelPanel>() || isCooking()) return nullptr;
    // An open panel is closed if its level has the key already. Otherwise null lets the habits tap
    // its play button.
    if (auto* panel = builtPopup<NewLevelPanel>(); panel && panel->PopAnimInstance->isPopupOn)
        return statusOfLevel(panel->CurrentSelectedLevel().level).hasKey ? find("LevelStart/Panel/Close") : nullptr;
    std::vector<Object*> others;
    for (const MyLevelButtonNew* level : findAll<MyLevelButtonNew>())
        if (level->status().playable() && !level->status().hasKey && canTap(level->face->object()))
            others.push_back(&level->face->object());
    // The remainder moves on with each loss: among three levels, 2 losses choose the last one and
    // 3 losses the first.
    if (!others.empty()) return others[size_t(losses_) % others.size()];
    Object* page = find("Paging/Back");
    if (!page) losses_ = 0;  // there is no other level to play
    return page;
}

Object* PlayerBot::next() {
    // The bot would decline an extra chance whose buttons take no taps yet.
    if (auto* offer = builtPopup<ExtraChanceScript>(); offer && offer->object().active() && !offer->ways->touchable)
        return nullptr;
    if (Object* other = otherLevel(); other && canTap(*other)) return other;
    isWaiting_ = false;
    if (Object* play = find("Upgrades/Screen/Play"); play && canTap(*play)) {
        const double now = gameClock().realTime;
        // If the screen is first seen at 100 seconds, the bot waits until 102, because items that
        // are still hidden could be the cheaper ones.
        if (!upgradesSeen_) upgradesSeen_ = now;
        isWaiting_ = now < *upgradesSeen_ + TimeToUnlock;
        if (isWaiting_) return nullptr;
        if (Object* upgrade = nextUpgrade()) return upgrade;
    } else {
        // The next time that the screen appears, the wait starts over.
        upgradesSeen_.reset();
    }
    for (const Habit& habit : habits) {
        // With both ways of taking a chance skipped, the habit that closes the offer gets its
        // turn.
        if (chances_ >= MostChances && habit.button.starts_with(Chance)) continue;
        if (habit.button == PaidChance && !paysForChance()) continue;
        Object* button = find(std::string(habit.button));
        if (button && canTap(*button) && (!habit.wanted || habit.wanted(*button))) return button;
    }
    for (const PopupCloseButton* close : findAll<PopupCloseButton>())
        if (canTap(close->object())) return &close->object();
    return nullptr;
}

/// Lets time pass until the player has a life again.
void PlayerBot::rest() {
    isTired_ = false;
    while (stored(DBKeys::LifeStorage) == 0) game().step(1);
}

// Throws before playing the frame if the bot is stuck. Callers repeat it for as long as they want
// to play.
void PlayerBot::step() {
    const double now = game().clock.realTime;
    auto& input = state<Input>();
    // The Cook goes with the scene of its level, which empties the Ref, so each level gets a new
    // one with the current losses.
    if (GameController::instance && !cook_) {
        cook_ = &world().scene().add("Cook").add<Cook>();
        cook_->reaction = reaction_;
        cook_->slips = slips_;
        cook_->usesBoosters = losses_ > 0;
    }
    if (isCooking()) {
        if (GameController::instance->gameTime > LongestLevel) throw ScriptError("the level doesn't end");
        // Once the level has started, or without a tutorial, time counts as progress. That leaves
        // the timeout below to a tutorial that keeps the level from starting.
        if (GameController::instance->isGameStarted || !TutorialFollower::isTutorialOn()) lastProgress_ = now;
        if (now > lastProgress_ + StuckTimeout) throw ScriptError("the bot is stuck in a tutorial");
    } else if (isPressing_) {
        // A tap is a press in one frame and the release in a later one.
        input.release(0);
        isPressing_ = false;
        if (isTired_) rest();
    } else if (GameController::instance ? TutorialFollower::isTutorialOn() : follower_.step(reaction_)) {
        // In a level the Cook follows the tutorial itself, so the bot only watches the time.
        // Outside, its own follower has just taken a step.
        if (now > lastProgress_ + StuckTimeout) throw ScriptError("the bot is stuck in a tutorial");
    } else if (now >= nextTap_) {
        // Set even when there turns out to be nothing to tap, so next() runs at most twice per
        // second.
        nextTap_ = now + .5;
        if (Object* button = next()) {
            input.press(0, aimAt(*button).point);
            isPressing_ = true;
            lastProgress_ = now;
            const std::string path = button->path();
            if (path.find(Chance) != path.npos) chances_++;
            // Leaving the result of a level ends the count of its chances.
            if (path.find("LevelFailed/") != path.npos || path.find("LevelComplete/") != path.npos) chances_ = 0;
            if (path.find("LevelFailed/") != path.npos) losses_++;
            if (path.find("LevelComplete/") != path.npos) losses_ = 0;
            // Each press sets this anew, so rest() follows only if the last button closed the
            // offer of lives.
            isTired_ = path.ends_with("LivesPanel/Close");
        } else if (now > lastProgress_ + StuckTimeout) {
            throw ScriptError("the bot is stuck: it finds no button to tap");
        }
    }
    playFrame(frame);
}

// Checks before each frame, so it stops at the open panel before the bot taps its play button. A
// later level than the wanted one counts too. Running out of time is no error here.
void travelTo(int level, float reaction, float slips, double seconds) {
    const double end = game().clock.realTime + seconds;
    PlayerBot bot(reaction, slips);
    auto isThere = [level] {
        auto* panel = builtPopup<NewLevelPanel>();
        return panel && canTap(*panel->PlayButton) && panel->CurrentSelectedLevel().level >= level;
    };
    while (!isThere() && game().clock.realTime < end) bot.step();
}

}  // namespace vantorel
