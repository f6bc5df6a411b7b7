/*
 * Shows a balance as a text that counts towards each new value. onUpdate works out the balance in
 * every frame and compares it with counted_, the value last aimed at, so a count starts only on a
 * change. Enabling the object writes the value at once, without counting.
 */
#include "ui/widgets/balance_counter.h"

#include <cmath>

#include "core/store/db_keys.h"
#include "core/store/shown_balance.h"
#include "engine/loading/scenes.h"
#include "ui/effects/counting.h"
#include "ui/sound/sound_manager.h"
#include "ui/time/time_texts.h"

namespace vantorel {

DEFINE_COMPONENT(BalanceCounter)

namespace {

// An empty name marks a kind that has an amount and no timer; balance() and write() both branch on
// it.
std::string timerOf(RewardType type) {
    switch (type) {
        case RewardType::InfiniteHeartTime:
            return nameOf(TimerKeys::UnlimitedPlayTimeTimer);
        case RewardType::NoBurnInfinite:
            return nameOf(TimerKeys::NoburnTimer);
        case RewardType::InstaCookInfinite:
            return nameOf(TimerKeys::InstaCookTimer);
        case RewardType::TwoXCoinInfinite:
            return nameOf(TimerKeys::TwoXCoinTimer);
        case RewardType::AutoServeInfinite:
            return nameOf(TimerKeys::AutoServeTimer);
        default:
            return {};
    }
}

}  // namespace

void BalanceCounter::onWake() {
    if (!amount) amount = object().get<Text>();
}

int BalanceCounter::balance() const {
    const std::string timer = timerOf(rewardType);
    if (timer.empty()) return shownBalance(rewardType);
    if (MyDB::IsTimerExpired(timer)) return 0;
    const auto& onTheWay = state<RewardsOnTheWay>().amounts;
    const auto flying = onTheWay.find(rewardType);
    const double minutes = (*MyDB::getTimerEnd(timer) - MyDB::Now()).totalMinutes();
    // Part of a minute counts as a whole one: 90 seconds left give 2, or 1 while one minute is
    // still flying.
    return std::max(0, int(std::ceil(minutes)) - (flying == onTheWay.end() ? 0 : flying->second));
}

void BalanceCounter::onUpdate(float) {
    constexpr float CountSeconds = .1f;
    const int now = balance();
    if (now == counted_) return;
    if (now > counted_ && state<Scenes>().name() != "gameplay")
        SoundManager::PlayGameplayAudios(SoundManager::DOUBLE_COIN_ADD_SINGLE, 1, SoundManager::DontApplyAnyFilter);
    counting_.kill();
    counted_ = now;
    // Starts from the number on screen, so a count from 10 to 20 that is interrupted at 14 by a
    // balance of 30 goes on from 14 without a jump.
    counting_ = countTo(*this, shown_, now, CountSeconds, [this](double number) { write(int(std::lround(number))); })
                    .ease(Ease::Linear)
                    .realTime();
}

void BalanceCounter::show(int balance) {
    // A count still running would overwrite the number written here.
    counting_.kill();
    counted_ = balance;
    write(balance);
}

void BalanceCounter::write(int number) {
    shown_ = number;
    amount->text = timerOf(rewardType).empty() ? std::to_string(number) : minutesText(number);
}

}  // namespace vantorel
