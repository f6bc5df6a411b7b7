/*
 * Decides what a spin wins, stores the reward and hands back a Spin that can be shown later. The
 * slices come from the downloaded sheet if it has the wheel, or else from a built-in resource.
 * Free spins are held back by a timer and the day of the last claim, bought ones by nothing but
 * the purchase, and every fifth of those is the jackpot. Both go through the same payment, which
 * gets the bookkeeping as a mark. A delivered purchase is first offered to listeners, and its
 * reward is shown directly if none takes it.
 */
#include "engagement/wheel/spin_wheels.h"

#include <algorithm>

#include "accounts/cloud_save_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/services/purchases.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/global_timer_script.h"
#include "engagement/wheel/spinner_jacpot_user_handler.h"
#include "engine/assets/resource.h"
#include "events/framework/event_reports.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "records/players/published_field.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = CloudSaveKeys;

SAVE_KEYS(SpinnerPurchasedCount, SpinnerLikeProgress, SpinnerStartKey, SpinnerCompleteKey)
SAVE_KEYS(SpinnerJackpots)  // followed by the wheel's name, like the count of the bought spins since the last jackpot

/// The bought spins of all the player's devices lead to the next jackpot.
class PublishedSpins {
public:
    explicit PublishedSpins(const std::string& wheel)
        : jackpots_{SpinnerJackpots + wheel, {.endsWithPlayer = true, .group = &wheel_}},
          spins_{SpinnerPurchasedCount + wheel, {.endsWithPlayer = true, .group = &wheel_}} {}

private:
    // The two counts belong together, because a jackpot sets the spins back to 0: a device with
    // one jackpot and 0 spins is further than one with no jackpot and 4 spins. The group comes
    // before the fields that point to it, and it captures this, so the object has to stay where it
    // was made.
    PublishedGroup wheel_{
        .merges = [this](const Data::Map& a, const Data::Map& b) { return further(a, b, {&jackpots_, &spins_}); }};
    Published<int> jackpots_, spins_;
};
// These names have to equal those of nameOf, from which the keys are built when a spin is counted.
// The Lucky wheel is absent because its free spins aren't counted.
const PublishedSpins premium("Premium"), diamond("Diamond"), booster("Booster");

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::Spinner, .start = {SpinnerStartKey}, .completion = {SpinnerCompleteKey}};
}

struct BuiltInWheel {
    SpinnerType type{};
    std::string product;  // empty for the free wheel
    std::vector<SpinWheelRewardData> slices;
    RECORD(BuiltInWheel, type, product, slices)
};
struct BuiltInWheels {
    std::vector<BuiltInWheel> wheels;
    RECORD(BuiltInWheels, wheels)
};

const BuiltInWheels& builtIn() { return resource<BuiltInWheels>("engagement/wheels"); }

/// Every type without a wheel of its own stands for the Lucky wheel.
const BuiltInWheel& builtInWheel(SpinnerType type) {
    // The fallback is the first wheel of the resource, so the Lucky wheel has to come first there,
    // and the list can't be empty.
    const auto found = std::ranges::find(builtIn().wheels, type, &BuiltInWheel::type);
    return found == builtIn().wheels.end() ? builtIn().wheels.at(0) : *found;
}

QNL_Spinner sheetNameOf(SpinnerType type) {
    switch (type) {
        case SpinnerType::Premium:
            return QNL_Spinner::Purchase;
        case SpinnerType::Diamond:
            return QNL_Spinner::Diamond;
        case SpinnerType::Booster:
            return QNL_Spinner::Booster;
        default:
            return QNL_Spinner::Free;
    }
}

std::string spinsKey(SpinnerType type) { return SpinnerPurchasedCount + nameOf(type); }

/// A slice with the weight 0 still has one chance in a hundred.
double chanceToStop(const SpinWheelRewardData& slice) { return std::clamp((slice.probability + 1) / 100., 0., 1.); }

// The jackpot is left out, since the draw skips it. Without another slice that can be hit, the
// draw would never end.
bool hasSlices(const std::vector<SpinWheelRewardData>& slices) {
    return slices.size() >= 2 &&
           std::any_of(slices.begin() + 1, slices.end(), [](const auto& each) { return chanceToStop(each) > 0; });
}

/// The downloaded slices, or else the built-in ones.
const std::vector<SpinWheelRewardData>& tableOf(SpinnerType type) {
    // An empty list counts as no download. A list with a single slice is still returned, and then
    // the wheel isn't offered.
    if (const auto* sheet = ABTestingEventsHelper::getWholeEventData<SpinnerEvent_GoogleSheet>(QNL_Events::Spinner))
        for (const SpinWeelTypeClass& wheel : sheet->list)
            if (wheel.SpinnerType == sheetNameOf(type) && !wheel.list.empty()) return wheel.list;
    return builtInWheel(type).slices;
}

Spin pay(SpinnerType type, const std::vector<SpinWheelRewardData>& slices, int slice, const ClaimMark& mark) {
    const RewardDataType reward = slices.at(size_t(slice)).reward;
    Spin spin{type, slice,
              claimWithoutShowing(
                  {.header = translatable("Spinner Rewards!"), .box = RewardBoxType::None, .allowDouble = false},
                  {reward}, mark)};
    // The reported target counts from 1, so the jackpot of the Premium wheel is
    // "Premium_Target_1".
    reports().paid(nameOf(type) + "_Target_" + std::to_string(slice + 1), {reward});
    return spin;
}

}  // namespace

bool SpinWheels::IsUnlocked() { return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= UnlockLevel; }

bool SpinWheels::isOffered(SpinnerType type) { return hasSlices(tableOf(type)); }
const std::vector<SpinWheelRewardData>& SpinWheels::slicesOf(SpinnerType type) {
    return isOffered(type) ? tableOf(type) : builtInWheel(type).slices;
}

// ---- the draw

int SpinWheels::GetRewardAsProbability(const std::vector<SpinWheelRewardData>& slices) {
    // The walk goes from the last slice down to slice 1 and stops at the first that passes, so a
    // weight isn't a share of the whole: later slices are tried earlier. If none passes, the walk
    // starts again.
    while (true)
        for (int slice = int(slices.size()) - 1; slice > JackpotID; slice--)
            if (slices[size_t(slice)].probability >= game().random.range(0, 100)) return slice;
}

std::vector<double> SpinWheels::chancesOf(SpinnerType type) {
    const auto& slices = slicesOf(type);
    std::vector<double> chances(slices.size());
    double left = 1;  // the chance that the walk comes this far
    // Follows the walk of the draw. With a jackpot and two slices of weight 49, the last gets .5
    // and the one before it .25, which leaves .25 for no hit.
    for (size_t i = slices.size(); i-- > 1;) {
        chances[i] = left * chanceToStop(slices[i]);
        left -= chances[i];
    }
    // Dividing by the .75 that hit gives 2/3 and 1/3. The test avoids a division by 0 when no
    // slice can be hit. The jackpot's chance stays 0.
    if (left < 1)  // after a walk that stopped nowhere, the next one starts
        for (double& chance : chances) chance /= 1 - left;
    return chances;
}

// ---- the free spin

bool SpinWheels::IsFreeSpinAvailable() {
    // Both tests have to pass. The timer is shared with the likes, and the stored day refuses a
    // second spin on the day of a claim even when the timer has run out.
    if (!isOffered(SpinnerType::Lucky) || !GlobalTimerScript::GetTimer(Keys::SpinnerTimer).expired) return false;
    return SPrefs::GetInt(Keys::SpinnerTimerLastClaimDate) != GameUtilities::Now().dayOfYear();
}

Span SpinWheels::untilFreeSpin() { return GlobalTimerScript::GetTimer(Keys::SpinnerTimer).left; }

Spin SpinWheels::spinForFree() {
    if (!IsFreeSpinAvailable()) return {SpinnerType::Lucky, JackpotID, nullptr};
    reports().completed();
    const auto& slices = slicesOf(SpinnerType::Lucky);
    return pay(SpinnerType::Lucky, slices, GetRewardAsProbability(slices), [] {
        const Date now = GameUtilities::Now();
        // Runs to the next midnight instead of for 24 hours: after a spin at 15:00 the next one is
        // ready in nine hours.
        GlobalTimerScript::SetTimer(Keys::SpinnerTimer, now.midnight() + Span::days(1));
        SPrefs::SetInt(Keys::SpinnerTimerLastClaimDate, now.dayOfYear());
        SPrefs::SetInt(Keys::FirstTimeFreeSpin, 1);
    });
}

// ---- bought spins

int SpinWheels::GetCounterForPurchaseSpin(SpinnerType type) { return SPrefs::GetInt(spinsKey(type)); }
void SpinWheels::countPurchasedSpins(SpinnerType type, int spins) { SPrefs::SetInt(spinsKey(type), spins); }

Spin SpinWheels::spinBought(SpinnerType type) {
    const auto& slices = slicesOf(type);
    // The count includes this spin. A stored 3 becomes 4 and the slice is drawn, while a stored 4
    // becomes 5, which forces the jackpot and stores 0.
    const int spins = GetCounterForPurchaseSpin(type) + 1;
    const bool isJackpot = spins >= SpinsForJackpot;
    // The mark refers to this function's local variables, so it has to run before the call
    // returns.
    return pay(type, slices, isJackpot ? JackpotID : GetRewardAsProbability(slices), [&] {
        countPurchasedSpins(type, isJackpot ? 0 : spins);
        const std::string jackpots = SpinnerJackpots + nameOf(type);
        if (isJackpot) SPrefs::SetInt(jackpots, SPrefs::GetInt(jackpots) + 1);
    });
}

std::string SpinWheels::productOf(SpinnerType type) { return builtInWheel(type).product; }

Signal<Spin&>& SpinWheels::spinDelivered() {
    // A type of its own keeps this signal apart from any other signal that carries a Spin.
    struct Delivered : Signal<Spin&> {};
    return state<Delivered>();
}

void SpinWheels::start() {
    for (const BuiltInWheel& wheel : builtIn().wheels) {
        if (wheel.product.empty()) continue;
        state<Purchases>().add(wheel.product, {.grant = [type = wheel.type](const Purchase&) {
                                   Spin spin = spinBought(type);
                                   // Read before the signal, because a listener may move the
                                   // payout away.
                                   const std::vector<RewardDataType> rewards = spin.payout->rewards();
                                   spinDelivered().raise(spin);
                                   // Still set when no listener has taken it. The jackpot is
                                   // announced here for that case, since a listener that takes the
                                   // spin has to do it itself.
                                   if (spin.payout)
                                       guard("showing a spin's reward", [&] {
                                           if (spin.slice == JackpotID) SpinnerJacpotUserHandler::UserWonJackpot(type);
                                           service<RewardShow>().show(std::move(spin.payout));
                                       });
                                   return rewards;
                               }});
    }
}

void SpinWheels::reportStart() { reports().started(); }

// ---- likes

int LikeFreeSpinScript::GetProgress() { return SPrefs::GetInt(SpinnerLikeProgress); }

bool LikeFreeSpinScript::canLike() {
    return GetProgress() < MostLikes && GlobalTimerScript::GetTimer(Keys::SpinnerTimer).expired;
}

void LikeFreeSpinScript::OnLikeButtonClicked() {
    if (!canLike()) return;
    // Sets the timer of the free spin, so a like at 15:00 blocks both that spin and the next like
    // until 15:00 the next day.
    GlobalTimerScript::SetTimer(Keys::SpinnerTimer, timeInMinutes);
    SPrefs::SetInt(SpinnerLikeProgress, GetProgress() + 1);
}

}  // namespace vantorel
