/*
 * Keeps the stored number of lives and the countdown to the next one. Changes go through store(),
 * which reports the difference, and SetLife() adds the check of the limit. Update() starts, ends
 * or settles the countdown, and brings the entry for unlimited play in line with its timer. The
 * countdown is stored as an end date, so refill() can work out what was earned while the game was
 * closed.
 */
#include "progression/lives/heart_refill_timer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"

namespace vantorel {
namespace {

constexpr int MoreMaxLives = 8;
std::string nextLife() { return nameOf(TimerKeys::LifeTimer); }
std::string unlimited() { return nameOf(TimerKeys::UnlimitedPlayTimeTimer); }

void countDown(int minutes) {
    SPrefs::SetString(nextLife(), (MyDB::Now() + Span::minutes(minutes)).text());
    MyDB::SetStartTime(nextLife());
}

}  // namespace

int HeartRefillTimer::GetLife() { return SPrefs::GetInt(DBKeys::LifeStorage); }

void HeartRefillTimer::store(int lives, const Caller& by) {
    const int before = GetLife();
    MyDB::SETDATA(DBKeys::LifeStorage, lives);
    if (lives != before) MyDB::rewardChanged().raise(RewardType::NormalHeart, lives - before, by);
}

void HeartRefillTimer::SetLife(int lives, const Caller& by) {
    if (lives > maxLifeCanHold() || lives == GetLife()) return;
    store(lives, by);
    // Without this, untilNextLife() would meet an old end date when the next life is lost.
    if (isFull()) SPrefs::DeleteKey(nextLife());
    changed.raise();
}

void HeartRefillTimer::addLife(const Caller& by) { SetLife(GetLife() + 1, by); }

void HeartRefillTimer::SetMaxLife(int lives, bool refill, const Caller& by) {
    // The number 8 sets the flag and another number clears it. A refill goes up to
    // maxLifeCanHold(), not to the number passed.
    state<GameUtilities>().IsSeasonPassPurchased = lives == MoreMaxLives;
    if (refill) store(maxLifeCanHold(), by);
    changed.raise();
}

bool HeartRefillTimer::takeLife(const Caller& by) {
    // Remembers whether this level cost a life, so that giveLifeBack() doesn't add one that was
    // never taken.
    tookLife_ = !areUnlimited();
    if (!tookLife_) return true;
    if (GetLife() <= 0) return tookLife_ = false;
    store(GetLife() - 1, by);
    changed.raise();
    // Starts the countdown at once if lives were full until now.
    Update();
    return true;
}

void HeartRefillTimer::giveLifeBack(const Caller& by) {
    // Clears the mark, so a second call for the same level adds nothing.
    if (std::exchange(tookLife_, false)) addLife(by);
}

HeartRefillTimer::Refill HeartRefillTimer::AddLifesWithGems(const Caller& by) {
    // Checked first, so that no diamonds are spent on full lives.
    if (isFull()) return Refill::Full;
    if (MyDB::GetRewardData(RewardType::Diamond) < GemAmoutForLife) return Refill::NotEnoughDiamonds;
    MyDB::SaveRewardData(RewardType::Diamond, -GemAmoutForLife, by);
    SetLife(maxLifeCanHold(), by);
    return Refill::Done;
}

Span HeartRefillTimer::untilNextLife() { return isFull() ? Span{} : MyDB::timeLeft(nextLife()); }

bool HeartRefillTimer::areUnlimited() { return SPrefs::HasKey(DBKeys::UnlimitedPlayTime); }
Span HeartRefillTimer::unlimitedFor() { return MyDB::timeLeft(unlimited()); }

void HeartRefillTimer::Update() {
    const auto& clock = ServerTimeCheckController::instance;
    const bool isUnlimited = !MyDB::IsTimerExpired(unlimited());
    // While the clock reports a mismatch, unlimited play neither starts nor ends here.
    if (isUnlimited != areUnlimited() && !(clock && clock->CheckTimeMisMatched())) {
        if (isUnlimited)
            SPrefs::SetInt(DBKeys::UnlimitedPlayTime, 1);
        else
            SPrefs::DeleteKey(DBKeys::UnlimitedPlayTime);
        changed.raise();
    }

    if (isFull()) {
        if (!MyDB::IsTimerNull(nextLife())) SPrefs::DeleteKey(nextLife());
    } else if (MyDB::IsTimerNull(nextLife()) || MyDB::timeLeft(nextLife()).totalMinutes() > minutesNeededForOneLife) {
        countDown(minutesNeededForOneLife);  // also if the clock was set back
    } else if (MyDB::IsTimerExpired(nextLife())) {
        refill();
    }
}

/// Adds one life for the countdown that ended, and one for each full period since then.
void HeartRefillTimer::refill() {
    const auto end = MyDB::getTimerEnd(nextLife());
    // Without a readable end date the missed periods can't be counted, so all lives are given.
    if (!end) return SetLife(maxLifeCanHold());
    // If the countdown ended 40 minutes ago, this is 2.67 periods. That gives 1 + 2 lives, and the
    // next one is due in 5 minutes.
    const double periods = std::max(0., (MyDB::Now() - *end).totalMinutes()) / minutesNeededForOneLife;
    const double missing = maxLifeCanHold() - GetLife();
    SetLife(GetLife() + int(std::min(missing, 1 + std::floor(periods))));
    const double left = 1 - (periods - std::floor(periods));
    // The small subtraction keeps a rounding error from turning 5 minutes into 6.
    if (!isFull()) countDown(int(std::ceil(left * minutesNeededForOneLife - 1e-6)));
}

}  // namespace vantorel
