#include "playtest/ledger.h"

#include <sstream>

#include "accounts/cloud_save/game_sync_device.h"
#include "core/game_delegates.h"
#include "core/services/purchases.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_panel_controller.h"
#include "engagement/tasks/daily_task_master.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "events/rivals/lightning_clash.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "levelplay/driver/game_controller.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/level_won.h"
#include "progression/keys/truck_unlock.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "rewards/payout.h"
#include "rewards/popups/out_of_booster_script.h"
#include "shop/candy/candy_refill.h"
#include "social/data/social_signals.h"

namespace vantorel {
namespace {

std::filesystem::path file() { return game().options.data / "ledger"; }

std::string fingerprint() {
    size_t sum = 0;
    SPrefs::plainPreferences().each([&](const std::string& key, const std::string& value) {
        sum += std::hash<std::string>()(key) * 31 ^ std::hash<std::string>()(value);
    });
    return std::to_string(sum);
}

Money moneyIn(const std::vector<RewardDataType>& rewards) {
    Money money;
    for (const RewardDataType& reward : rewards) {
        if (reward.rewardType == RewardType::Coin) money.coins += reward.Amount;
        if (reward.rewardType == RewardType::Diamond) money.diamonds += reward.Amount;
    }
    return money;
}

std::string text(const Money& money) {
    return std::to_string(money.coins) + " coins and " + std::to_string(money.diamonds) + " diamonds";
}

void reportMismatch(const std::string& what) { reportError("The ledger", what); }

}  // namespace

Money Money::inPurse() { return {MyDB::GetRewardData(RewardType::Coin), MyDB::GetRewardData(RewardType::Diamond)}; }

bool Ledger::isKept() { return std::filesystem::exists(file()); }

Ledger::Ledger() {
    // This listener must come before the save's, which is added when the save is first read.
    game().frameEnded.listen(*this, [this] { endPage(); });
    open();
    listen();
}

void Ledger::open() {
    save_ = fingerprint();
    std::string written;
    readFile(file(), written);
    std::vector<Page> pages;
    std::istringstream lines(written.substr(0, written.rfind('\n') + 1));
    for (std::string line; std::getline(lines, line);) pages.push_back(fromData<Page>(Data::fromJson(line)));

    if (!pages.empty() && pages.back().save != save_) {  // the last frame didn't reach the save
        pages.pop_back();
        const std::string before = pages.empty() ? std::to_string(0) : pages.back().save;
        if (before != save_) reportMismatch("the save matches neither of the last two pages");
        std::string kept;
        for (const Page& page : pages) kept += toData(page).toJson() + "\n";
        writeFile(file(), kept);
    }
    for (const Page& page : pages) {
        date_ = page.date;
        for (const auto& [what, money] : page.booked) totals_[what].add(money), purse_.add(money);
    }
    lives_ = HeartRefillTimer::GetLife();
    if (pages.empty())
        book("start", Money::inPurse());
    else if (purse_ != Money::inPurse())
        reportMismatch("the ledger has " + text(purse_) + ", the save " + text(Money::inPurse()));
}

void Ledger::listen() {
    MyDB::WasReset().listen(*this, [this] { book("start", unbooked()); });
    state<LevelWon>().add(LevelWonPlace::Payment, *this, [this](const WonLevel& won) {
        book("won levels", {won.coins, won.diamonds});
        doubledByAd_ = {won.coins, 0};
    });
    state<UpgradeBought>().listen(*this, [this](const ItemMaster&, const UpgradePrice& price) {
        book("upgrades", {-price.coins, -price.diamonds});
    });
    state<BoostersBought>().listen(*this, [this](RewardType, int diamonds) { book("boosters", {0, -diamonds}); });
    state<CandyStorePaid>().listen(*this, [this](int diamonds) { book("candies", {0, -diamonds}); });
    state<DailyTaskRefreshPaid>().listen(*this, [this](int diamonds) { book("daily tasks", {0, -diamonds}); });
    state<SocialSignals>().teamFeePaid.listen(*this, [this](int diamonds) { book("teams", {0, -diamonds}); });
    state<PickPlatePaid>().listen(*this, [this](int diamonds) { book("pick a plate", {0, -diamonds}); });
    state<LightningClashPaid>().listen(*this, [this](int coins) { book("duels", {-coins, 0}); });
    state<RewardsPaid>().listen(*this, [this](const RewardSource& source, const std::vector<RewardDataType>& rewards) {
        book(source.header, moneyIn(rewards));
    });
    MyDB::OnGameBalanceChanceEvent().listen(*this, [this](bool more, int, const std::string& key) {
        if (!more || key != DBKeys::LastTruckUnlocked || MyDB::GetIntData(key) <= 0) return;
        doubledByAd_ = moneyIn(GiftsOfNewTruck());
        book("new trucks", doubledByAd_);
    });
    state<CloudSaveMerged>().listen(*this, [this] { bookMerge(); });
    GameDelegates::onWatchedAd().listen(*this, [this] { adPaidInFrame_ = gameClock().frame; });
    state<Purchases>().granted.listen(*this, [this](const Purchase& purchase, const auto& contents) {
        const Money each = moneyIn(contents);
        purchased_.add({each.coins * purchase.quantity, each.diamonds * purchase.quantity});
    });
}

void Ledger::book(const std::string& what, const Money& money) { booked_[what].add(money); }

Money Ledger::unbooked() const {
    Money change = Money::inPurse();
    change.add({-purse_.coins, -purse_.diamonds});
    for (const auto& [what, money] : booked_) change.add({-money.coins, -money.diamonds});
    return change;
}

/// Only another device can bring money. With one player, a merge that changes a balance stays unexplained.
void Ledger::bookMerge() {
    const std::filesystem::directory_iterator players(game().options.data.parent_path());
    if (std::ranges::distance(players) > 1) book("other devices", unbooked());
}

void Ledger::bookPurchase(const Money& unexplained) {
    if (unexplained == purchased_) return book("store", unexplained);
    if (unexplained == doubledByAd_ && adPaidInFrame_ == gameClock().frame)
        return book("ads", std::exchange(doubledByAd_, {}));
    if (unexplained == Money{0, -HeartRefillTimer::GemAmoutForLife} && lives_ < HeartRefillTimer::GetLife())
        return book("lives", unexplained);
    if (unexplained == Money{0, -ExtraChanceScript::Diamonds} && GameController::instance)
        return book("chances", unexplained);
    if (unexplained == Money{0, -OutOfBoosterScript::boosterPrice} && GameController::instance)
        return book("boosters", unexplained);
    if (const auto& panel = MinigamePanelController::instace;
        panel && unexplained == Money{-panel->TryAgainCoinsCost, 0})
        return book("retries", unexplained);
    reportMismatch("no event explains a change of " + text(unexplained));
}

void Ledger::endPage() {
    const std::string save = fingerprint();
    if (save == save_) return;
    save_ = save;
    if (const Money unexplained = unbooked(); unexplained != Money{}) bookPurchase(unexplained);
    purchased_ = {};
    for (const auto& [what, money] : booked_) totals_[what].add(money);
    purse_ = Money::inPurse();
    lives_ = HeartRefillTimer::GetLife();
    date_ = game().clock.utc.text("yyyy-MM-ddTHH:mm:ss");

    const std::string page = toData(Page{save_, date_, std::exchange(booked_, {})}).toJson() + "\n";
    if (!appendToFile(file(), page)) reportError("The ledger", "a page couldn't be written");
}

}  // namespace vantorel
