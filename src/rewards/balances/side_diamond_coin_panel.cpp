/*
 * Flies reward icons to their targets and spent money from its counter to the purchase, while
 * three drawers slide the balances in and out. Every frame, the panel passes the holds of
 * BalancesInView on to the drawers. Each flying icon also holds the `wanted` of its target, which
 * opens the drawer for the flight. An icon therefore stays alive, shrunk to nothing, for a moment
 * after landing: destroying it earlier would let the balance leave too soon.
 */
#include "rewards/balances/side_diamond_coin_panel.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "levelplay/boosters/booster_sounds.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/box/reward_boxes.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"
#include "ui/top_panel_objects.h"
#include "ui/widgets/balance_counter.h"

namespace vantorel {

DEFINE_COMPONENT(SideDiamondCoinPanel)

namespace {

constexpr float PopSeconds = .2f, FlightSeconds = .65f;
constexpr int SpentCoins = 5;  // spent coins fly in a row
constexpr float SpentStagger = .07f;

/// Returns how long a balance stays after the last reward has landed.
double staySeconds(RewardType type) { return type == RewardType::Coin || type == RewardType::Diamond ? .35 : .2; }

SoundClip soundOf(RewardType type) {
    switch (type) {
        case RewardType::Coin:
            return SoundManager::COIN_ADD_SPARKLE;
        case RewardType::Diamond:
            return SoundManager::DIAMOND_ADD_SPARKLE;
        case RewardType::NormalHeart:
        case RewardType::InfiniteHeartTime:
            return BoosterSounds::BOOSTER_TEXT_SPARKLE;
        default:
            return SoundManager::UI_BOJECT_ADD_SPARKLE;
    }
}

/// Coins, diamonds and lives are heard when they take off, because their counters have a sound of their own.
bool soundsAtStart(RewardType type) {
    using enum RewardType;
    return type == Coin || type == Diamond || type == NormalHeart || type == InfiniteHeartTime;
}

/// Flies in an arc that follows the target, which may still be sliding in.
Tween flyTo(Object& icon, Ref<Object> target) {
    const Vec2 from = icon.worldPosition();
    return change(icon, 0, 1, FlightSeconds,
                  [&icon, target, from](float part) {
                      // A target that is destroyed during the flight leaves the icon where it is,
                      // and the flight still runs to its end.
                      if (!target) return;
                      const Vec2 to = target->worldPosition();
                      // The curve bends halfway between both points, one unit beyond the smaller
                      // y. From (0, 0) to (4, 2), the control point is (2, -1).
                      const Vec2 bend{(from.x + to.x) / 2, std::min(from.y, to.y) - 1};
                      icon.setWorldPosition(GameUtilities::GetQuadraticCurvePoint(from, bend, to, part));
                  })
        .ease(Ease::InOutSine)
        .realTime();
}

/// The icon hosts the routine, so destroying it ends the flight.
Routine flySpent(Object& icon, RewardType type, Ref<RewardTarget> counter, Ref<Object> bought, int index) {
    // Gives the counter time to slide in and spaces the coins: the first starts after .2 s, the
    // fifth after .48 s.
    co_await realSeconds(PopSeconds + SpentStagger * float(index));
    // The position is read only after the wait, because the counter may have moved in the
    // meantime.
    if (counter) icon.setWorldPosition(counter->picture->worldPosition());
    icon.scale = {.5f, .5f};
    // One sound serves the whole row.
    if (index == 0) SoundManager::PlayGameplayAudios(soundOf(type));
    scaleTo(icon, .6f, FlightSeconds).realTime();
    co_await flyTo(icon, bought);
    icon.scale = {};
    // The invisible icon keeps its hold on the counter during this wait.
    co_await realSeconds(staySeconds(type));
    destroy(icon);
}

}  // namespace

void SideDiamondCoinPanel::onWake() {
    firstWins(instance, *this);
    for (RewardTarget* balance : object().allInChildren<RewardTarget>(true)) {
        // The first type decides the picture and the counter, so every balance in this panel needs
        // at least one type.
        const RewardType type = balance->rewardTypes.front();
        balance->picture->need<Image>().picture = service<RewardCatalogue>().GetRewardSprite(type);
        if (auto* counter = balance->object().get<BalanceCounter>()) counter->rewardType = type;
    }
}

void SideDiamondCoinPanel::onUpdate(float) {
    const auto& view = state<BalancesInView>();
    const bool hidden = view.hidden.held();
    LeftStorage->follow(view.coins.held(), hidden);
    // Boosters have no hold of their own in BalancesInView, so this drawer opens only for balances
    // that are individually wanted.
    BoosterStorage->follow(false, hidden);
    HeartTab->follow(view.hearts.held(), hidden);

    const auto& boxes = RewardBoxes::instance;
    // An open reward box hides the shop buttons even while something holds them.
    const bool isCovered = boxes && (boxes->isShowing() || boxes->otherShows.held());  // what holds the buttons
    for (const auto& button : plusBtns) button->setActive(!isCovered && view.plusButtons.held());

    // The hearts' text and picture are refreshed only while their drawer is open.
    if (HeartTab->isOpen()) UpdateHeartText();
}

void SideDiamondCoinPanel::OpenPurchasePanel(int page) { TopPanelObjects::shopWanted().raise(page); }

void SideDiamondCoinPanel::UpdateHeartText() {
    constexpr int FullAt = 5;
    const std::string timer = nameOf(TimerKeys::UnlimitedPlayTimeTimer);
    const bool isUnlimited = !MyDB::IsTimerExpired(timer);
    const int lives = SPrefs::GetInt(DBKeys::LifeStorage);
    HeartImg->picture = isUnlimited ? "icon_heart_unlimited" : "icon_heart";
    // Unlimited play replaces the number of lives with the time left. Otherwise 3 lives give "3 /
    // 5", and exactly 5 give "Full".
    if (isUnlimited)
        LifeText->text = BaseTimer::text(*MyDB::getTimerEnd(timer) - MyDB::Now());
    else
        LifeText->text = lives == FullAt ? GetLocalizedString("Full") : GetLocalizedString("{0} / 5", lives);
}

/// Prefers a target on the current screen to the balances that slide in.
RewardTarget* SideDiamondCoinPanel::targetOf(RewardType type) const {
    // The first match is returned, so the preference depends on the order in which findAll() lists
    // the targets.
    for (RewardTarget* target : findAll<RewardTarget>(true))
        if (std::ranges::count(target->rewardTypes, type) && shows(target->object())) return target;
    return nullptr;
}
bool SideDiamondCoinPanel::shows(Object& target) const {
    // A balance of this panel counts even while its drawer is closed, since a hold will slide it
    // in. Other targets must be active and lie within the panel's box.
    if (target.isInside(object())) return true;
    return target.activeInTree() && object().box().contains(object().world().inverse(target.worldPosition()));
}

void SideDiamondCoinPanel::holdBalances(const std::vector<RewardDataType>& rewards, const Mortal& owner) const {
    // Compares only the first type of each balance with the rewards.
    for (RewardTarget* balance : object().allInChildren<RewardTarget>(true))
        if (std::ranges::count(rewards, balance->rewardTypes.front(), &RewardDataType::rewardType))
            balance->wanted.take(owner);
}
void SideDiamondCoinPanel::dropBalances(const Mortal& owner) const {
    for (RewardTarget* balance : object().allInChildren<RewardTarget>(true)) balance->wanted.drop(owner);
}

void SideDiamondCoinPanel::Move(std::shared_ptr<Payout> payout, const RewardDataType& reward, Vec2 from) {
    move(std::move(payout), reward, from);
}
void SideDiamondCoinPanel::moveSpent(RewardType type, Object& bought) {
    RewardTarget* counter = targetOf(type);
    // With no counter to start from, the purchase goes ahead without an animation.
    if (!counter) return;
    const int count = type == RewardType::Coin ? SpentCoins : 1;
    for (int i = 0; i < count; i++) {
        Object& icon = create("rewards/reward", *flights);
        auto& view = icon.need<RewardView>();
        view.Show({type});
        view.amount->object().setActive(false);
        // The icon stays invisible until flySpent() has placed it on the counter.
        icon.scale = {};
        // Each icon takes its own hold, so the counter stays until the last one is destroyed.
        counter->wanted.take(icon);
        // The purchase ends with its scene, and the balance must not stay open over the next one.
        state<Scenes>().loaded.listen(icon, [&icon](const std::string&) { destroy(icon); });
        flySpent(icon, type, counter, &bought, i);
    }
}

// Takes the reward by value, because the routine goes on after Move() has returned and the
// caller's reference may be gone.
Routine SideDiamondCoinPanel::move(std::shared_ptr<Payout> payout, RewardDataType reward, Vec2 from) {
    Object& icon = create("rewards/reward", *flights);
    icon.setWorldPosition(from);
    auto& view = icon.need<RewardView>();
    view.Show(reward);
    Ref<RewardTarget> target = targetOf(reward.rewardType);
    // Taken before the icon pops up, so that the drawer can slide in meanwhile.
    if (target) target->wanted.take(icon);

    if (soundsAtStart(reward.rewardType)) SoundManager::PlayGameplayAudios(soundOf(reward.rewardType));
    co_await scaleTo(icon, 1.2f, PopSeconds).realTime();
    view.amount->object().setActive(false);
    // Tested again after the wait, as the target may have been destroyed. Without one the icon
    // shrinks on the spot, and the reward still lands below.
    if (target) {
        scaleTo(icon, .5f, FlightSeconds).realTime();
        co_await flyTo(icon, target->picture);
    } else {
        co_await scaleTo(icon, 0, PopSeconds).realTime();
    }
    icon.scale = {};
    if (!soundsAtStart(reward.rewardType)) SoundManager::PlayGameplayAudios(soundOf(reward.rewardType));
    payout->land(reward.rewardType);
    // Gives up this flight's share at the landing rather than after the stay that follows.
    payout.reset();
    if (target) target->receive();
    co_await realSeconds(staySeconds(reward.rewardType));
    destroy(icon);
}

}  // namespace vantorel
