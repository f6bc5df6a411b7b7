/*
 * Gives each weekday its own hunt, counts what the player does towards it and pays its chests. The
 * state lies in SPrefs: the active hunt, the progress, a flag for each chest and the day they
 * belong to. Level events and won levels end up in CollectHunt, which counts only for the active
 * hunt. A change of day is noticed by InitToday, and beginToday then clears the progress and the
 * flags; until it has run, the stored values still belong to the earlier day.
 */
#include "events/solo/weekly_hunt/weekly_hunt_event.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "events/framework/event_help.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_ui_button.h"
#include "events/framework/save_common_event_data.h"
#include "events/solo/weekly_hunt/weakly_challenges_controller.h"
#include "events/solo/weekly_hunt/weekly_hunt_keys.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/level_won.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {
namespace {

using Keys = WeeklyHuntKeys;

// NoHunt lies outside the ids 0 to 6 that huntOf gives, so CollectHunt and activeHunt treat it as
// no hunt at all.
constexpr int Chests = 3, NoHunt = -1;
constexpr const char* RewardHeader = translatable("Weekly Hunt Rewards!");

struct MyHuntDatas {
    std::vector<HuntData> hunts;  // in the order of ChestHuntType
    RECORD(MyHuntDatas, hunts)
};

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::WeeklyChallenge,
            .start = {Keys::WeeklyHuntStartKey},
            .completion = {Keys::WeeklyHuntCompleteKey},
            .startForgetsCompletion = true};
}

std::string collectedKey(int gift) { return Keys::WeaklyHuntGiftCollectedInfosKey + std::to_string(gift); }

// Weekdays count from Sunday as 0: Monday gives (1 + 6) % 7 = 0, and Sunday gives 6.
int huntOf(Weekday day) { return (int(day) + 6) % 7; }  // the hunts begin with Monday

// Only the day number comes from the caller; the date is that of now. ResetKey can still force a
// new day with it, because InitToday compares the number first.
void storeToday(int day) {
    SPrefs::SetInt(Keys::DayTimerKeyForHunt, day);
    SPrefs::SetString(Keys::WeeklyHuntDate, GameUtilities::Now().midnight().text());
}

// Coins and likes count by their amount, dishes and customers one by one. Won levels don't come
// this way but through LevelWon, see startWeeklyHunt.
void count(const LevelEvent& event) {
    using enum ChestHuntType;
    const auto add = MyHuntCollectInGameplay::CollectHunt;
    switch (event.kind) {
        case LevelEvent::Coins:
            return add(CoinHunt, event.amount);
        case LevelEvent::DishServed:
            return add(DishHunt, 1);
        case LevelEvent::Like:
            return add(LikeHunt, event.amount);
        case LevelEvent::CustomerServed:
            return add(CustomerServeHunt, 1);
        case LevelEvent::BoosterUsed:
            if (event.booster == RewardType::MagicBooster) add(MagicHunt, 1);
            // Uses during the unlimited time don't count towards the hunt.
            if (event.booster == RewardType::InstaCook &&
                !AlwaysAliveScript::instance->IsUnlimitedTimerRunning(TimerKeys::InstaCookTimer))
                add(InstaCookHunt, 1);
            return;
        default:
            return;
    }
}

}  // namespace

// Callers can report anything at any time, as what doesn't fit the active hunt is dropped. The sum
// isn't limited here; beginToday cuts it to the last target.
void MyHuntCollectInGameplay::CollectHunt(ChestHuntType chestHuntType, int HuntValue) {
    if (SPrefs::GetInt(Keys::ActiveHuntID, NoHunt) == int(chestHuntType))
        SPrefs::SetInt(Keys::WeaklyHuntCurrentProgress, SPrefs::GetInt(Keys::WeaklyHuntCurrentProgress) + HuntValue);
}

// ---- the day's hunt

const HuntData* WeeklyHuntEvent::activeHunt() const {
    const auto& hunts = resource<MyHuntDatas>("events/solo/weekly_hunt").hunts;
    const int id = SPrefs::GetInt(Keys::ActiveHuntID, NoHunt);
    // Null when the event isn't running, when no hunt is set and when the id lies past the list,
    // so callers have to check.
    return isRunning() && id >= 0 && id < std::ssize(hunts) ? &hunts[size_t(id)] : nullptr;
}

int WeeklyHuntEvent::progress() const { return SPrefs::GetInt(Keys::WeaklyHuntCurrentProgress); }
bool WeeklyHuntEvent::IsGiftCollected(int GiftID) const { return SPrefs::GetInt(collectedKey(GiftID)) == 1; }

/// A settings sheet replaces the rewards, but not the targets.
std::vector<Milestone> WeeklyHuntEvent::chests() const {
    const HuntData* hunt = activeHunt();
    if (!hunt) return {};
    std::vector<Milestone> all = hunt->chests;
    // Each hunt in the resource needs at least three chests, or at() throws.
    for (int i = 0; i < Chests; i++) all.at(size_t(i)).claimed = IsGiftCollected(i);
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<WeeklyHunt_GoogleSheet>(EventCalenderName::WeeklyHunt);
    if (!sheet) return all;
    const auto own = std::ranges::find(sheet->list, hunt->HuntType, &WeeklyHuntType::type);
    // Chests past the end of the sheet's list keep their own rewards: with two entries in the
    // sheet, the third chest stays as it is.
    if (own != sheet->list.end())
        for (size_t i = 0; i < std::min(all.size(), own->TargetList.size()); i++)
            all[i].rewards = own->TargetList[i].RewardList;
    return all;
}

/// What was reached on an earlier day has expired, even before the map begins today's hunt.
bool WeeklyHuntEvent::IsRewardIsAvailable() const {
    return !InitToday() && std::ranges::any_of(chests(), [&](const Milestone& chest) {
        return !chest.claimed && progress() >= chest.threshold;
    });
}

std::optional<Date> WeeklyHuntEvent::runEnd() const {
    // The hunt lasts until the coming midnight, so at 15:00 nine hours are left.
    return isRunning() ? std::optional(GameUtilities::Now().midnight() + Span::days(1)) : std::nullopt;
}

// ---- the change of days

/// The day of the month is the older key. It alone would take up a hunt of another month.
bool WeeklyHuntEvent::InitToday() {
    const Date today = GameUtilities::Now().midnight();
    // A player who was last here on 5 March and returns on 5 April has the same day number, and
    // only the date below tells the two apart. An empty date doesn't count as a change.
    if (SPrefs::GetInt(Keys::DayTimerKeyForHunt) != today.day()) return true;
    const std::string date = SPrefs::GetString(Keys::WeeklyHuntDate);
    return !date.empty() && date != today.text();
}

void WeeklyHuntEvent::StartThisEvent() {
    TimedEvent::StartThisEvent();
    beginToday();
    if (button() && wantsToOpen()) button()->AddEventInAutoOpen();
}

void WeeklyHuntEvent::updateOnMap() {
    // Covers a midnight that passes while the map is open.
    if (isRunning() && InitToday()) beginToday();
}

void WeeklyHuntEvent::beginToday() {
    // From here on CollectHunt adds nothing, as no hunt matches.
    if (!isRunning()) return SPrefs::SetInt(Keys::ActiveHuntID, NoHunt);
    const Date today = GameUtilities::Now();
    if (InitToday()) {
        // Closes the reports of the former hunt before StartEvent opens those of the new one.
        EventComplete();
        StartEvent();
        SPrefs::SetInt(Keys::WeaklyHuntCurrentProgress, 0);
        for (int i = 0; i < Chests; i++) SPrefs::SetInt(collectedKey(i), 0);
        // Stored after the progress and the flags are cleared. If the game stopped in between,
        // InitToday would still see a new day and the clearing would run again.
        storeToday(today.day());
        SPrefs::SetString(Keys::IsCurrentlyRunningWeeklyHunt, "Yes");
        IsFirstTimeAutoOpen = true;
    }
    // Has to come before the next line, as chests() reads the active hunt. The resource must hold
    // a hunt for each weekday, since back() needs a chest.
    SPrefs::SetInt(Keys::ActiveHuntID, huntOf(today.weekday()));
    // With a last target of 50, a progress of 57 becomes 50. That equals the target, which is what
    // the popup's canCollect looks for.
    SPrefs::SetInt(Keys::WeaklyHuntCurrentProgress, std::min(progress(), chests().back().threshold));
    showOnButton();
}

void WeeklyHuntEvent::showOnButton() const {
    // The hunt isn't checked for null: beginToday calls this only while the event runs and after
    // setting the id.
    if (button()) button()->ButtonImage->picture = activeHunt()->PanelHuntSprite;
}

// ---- the chests

Shown WeeklyHuntEvent::GiveGiftOfSelectedBox(int GiftID) {
    const std::vector<Milestone> all = chests();
    // A null result means that nothing was paid: the id is out of range, the chest is claimed or
    // its target isn't reached. The popup relies on this when it tries one chest after another.
    if (GiftID < 0 || GiftID >= std::ssize(all)) return nullptr;
    const Milestone& chest = all[size_t(GiftID)];
    if (chest.claimed || progress() < chest.threshold) return nullptr;
    // Reports count the targets from 1, so chest 0 is "Target_1".
    CollectTargetEvent(GiftID + 1, chest.rewards);
    // The callback marks the chest as claimed together with the payment. It refers to GiftID, so
    // it is valid only during this call.
    return claim({.header = RewardHeader, .box = RewardBoxType::None, .allowDouble = false, .onEachDevice = true},
                 chest.rewards, [&] { SPrefs::SetInt(collectedKey(GiftID), 1); });
}

/// Pays what an earlier week has left, and then opens the popup.
void WeeklyHuntEvent::open() {
    const auto left = SaveCommonEventData::GetData<std::vector<RewardDataType>>(Keys::WeeklyHuntPreviousRewardKey);
    if (left.empty()) return TimedEvent::open();
    // The key is deleted by the claim itself, so the same rewards aren't paid again at the next
    // opening. The popup follows only once the claim reports back.
    claim({.header = RewardHeader, .box = RewardBoxType::None, .onEachDevice = true}, left, [] {
        SPrefs::DeleteKey(Keys::WeeklyHuntPreviousRewardKey);
    })->listen(*this, [this] { TimedEvent::open(); });
}

void WeeklyHuntEvent::explain() {
    const HuntData* hunt = activeHunt();
    if (!hunt) return;
    // Works on a copy, so the event's own row keeps its general title and helps.
    CalendarRow today = row();
    today.title = hunt->HuntName;
    today.helps = hunt->helps;
    EventHelp::open(today);
}

// ---- its reports

void WeeklyHuntEvent::StartEvent() {
    reports().started({.Event_Start_Level = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked)});
}
// Can run more than once for a hunt: at each refresh of the popup after the last target, and again
// when the next day begins.
void WeeklyHuntEvent::EventComplete() { reports().completed(); }
void WeeklyHuntEvent::CollectTargetEvent(int Target, const std::vector<RewardDataType>& rewards) {
    reports().paid("Target_" + std::to_string(Target), rewards);
}

// ---- for testers

void WeeklyHuntEvent::ResetKey() {
    // Two days back has a different day number in any month, as even the shortest has 28 days.
    if (CheckQNL_STORE::CheckIsTester()) storeToday((GameUtilities::Now() - Span::days(2)).day());
}

void WeeklyHuntEvent::TestCollectHunt(int HuntValue) {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    SPrefs::SetInt(Keys::WeaklyHuntCurrentProgress, progress() + HuntValue);
    // Limits the new progress and updates the button. If ResetKey ran before, it begins a new day
    // instead, and the added value is cleared.
    beginToday();
}

void startWeeklyHunt() {
    levelEvents().listen(count);
    state<LevelWon>().add(LevelWonPlace::WeeklyHunt, [](const WonLevel&) {
        MyHuntCollectInGameplay::CollectHunt(ChestHuntType::LevelCompleteHunt, 1);
    });
    // The popup is fetched only after hasPopup has confirmed it, and offered only while there is a
    // prize to claim.
    state<AutoOpenOffers>().add(AutoOpenOfferType::WEEKLY_CHALLENGE, {.wanted = [] {
                                    const auto* hunt = state<StartChecks>().find<WeeklyHuntEvent>();
                                    const bool isWanted =
                                        hunt && hunt->hasPrize() && hasPopup<WeaklyChallengesController>();
                                    return isWanted ? &getPopup<WeaklyChallengesController>() : nullptr;
                                }});
}

}  // namespace vantorel
