/*
 * Decides when a returning player's gift is due, and builds it for the popup. WelcomeBackTimer
 * keeps the due time, the start time and the number of claimed gifts in the saved preferences. A
 * successful check sets ComebackDays, from which nextGift() picks the rewards, so the check has to
 * come first. Marking the gift starts the next wait, and IsOpenOnce blocks further openings in the
 * same run.
 */
#include "rewards/arrival_gifts/welcome_back_panel.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/session/player_state.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/scene/setting.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "rewards/arrival_gifts/welcome_back_keys.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/exit_game_controller.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(WelcomeBackPanel)

namespace {

using Keys = WelcomeBackKeys;

const Setting<bool> WelcomeBackAd("rewards.welcomeBackAd", false,
                                  "Offers an ad that doubles the gift for coming back.");

struct WelcomeBackTable {
    std::vector<WelcomeBackRewardsClass> days;
    RECORD(WelcomeBackTable, days)
};

const std::vector<WelcomeBackRewardsClass>& gifts() {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<WelcomeBack_GoogleSheet>(QNL_Events::WelcomeBack);
    // A missing or empty downloaded sheet falls back to the built-in table.
    if (sheet && !sheet->list.empty()) return sheet->list;
    return resource<WelcomeBackTable>("rewards/welcome_back").days;
}

int claimed() { return SPrefs::GetInt(Keys::lastWelcomeBackRewardDay); }

/// Reads ticks of UTC, as SetTimer stores them.
std::optional<Date> ticksIn(const std::string& text) {
    Date date;
    // The whole text must be a number. Otherwise an old date text that begins with digits would be
    // taken for a tiny tick count.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), date.ticks);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(date) : std::nullopt;
}

}  // namespace

// ---- when a gift is due

void WelcomeBackTimer::SetTimer() {
    const Date now = GameUtilities::Now();
    // Counted from midnight, so the hour of the claim doesn't matter. After 0 or 1 claimed gifts
    // the due time is the next midnight, and after 2 or more it is seven days ahead.
    const int days = claimed() < MaxDays ? 1 : AfterFirstWelcomebackRewardDays;
    const Date due = now.midnight() + Span::days(days);
    SPrefs::SetString(Keys::lastWelcomeBackRewardDate, std::to_string(due.ticks));
    SPrefs::SetString(Keys::lastWelcomeBackRewardDate_StartTime, std::to_string(now.ticks));
}

bool WelcomeBackTimer::CheckWelcomePanelAppearance() {
    if (IsOpenOnce) return false;
    if (SPrefs::HasKey(Keys::lastWelcomeBackRewardDate)) return IsTimerExpired();
    // With no date saved, this visit only starts the wait.
    SetTimer();
    return false;
}

bool WelcomeBackTimer::IsTimerExpired() {
    const std::string stored = SPrefs::GetString(Keys::lastWelcomeBackRewardDate);
    std::optional<Date> due = ticksIn(stored);
    if (!due) due = Date::parse(stored);  // old saves have a date text
    if (due) return !IsOpenOnce && CheckTime(GameUtilities::Now().midnight() - *due);
    DebugClass::DebugErrorMessage("Wrong New Timer-lastWelcomeBackRewardDate Format:" + stored);
    // Deleting the unreadable date lets the next check start a new wait instead of failing
    // forever.
    SPrefs::DeleteKey(Keys::lastWelcomeBackRewardDate);
    return false;
}

bool WelcomeBackTimer::CheckTime(Span sinceDue) {
    constexpr int FirstLongWait = 7;  // from this gift on, each one needs a longer absence
    // The due day itself is too early, because the span is then 0. A wait set on Monday is due on
    // Tuesday at midnight, and passes from Wednesday on.
    if (sinceDue <= Span{} || NewAlertPopupController::CheckServerTimeIsMisMatched()) return false;
    const auto started = ticksIn(SPrefs::GetString(Keys::lastWelcomeBackRewardDate_StartTime));
    if (started && GameUtilities::Now() < *started) return false;  // the clock was set back
    const int taken = claimed();
    // For 2 to 6 claimed gifts the limit is 0 or less and blocks nothing. With 7 claimed, 7 whole
    // days must pass beyond the due time, and with 8 claimed, 14.
    if (taken >= MaxDays && sinceDue.wholeDays() < 7 * (taken - FirstLongWait + 1)) return false;
    // Gives 1 with no gift claimed, 2 with one, and 7 from then on.
    ComebackDays = taken < MaxDays ? taken + 1 : AfterFirstWelcomebackRewardDays;
    return true;
}

// ---- the popup

std::shared_ptr<ArrivalGift> WelcomeBackPanel::nextGift() {
    auto& timer = playerState<WelcomeBackTimer>();
    // Sets the flag and tests its old value in one step, so a second call in this run gets no
    // gift.
    if (std::exchange(timer.IsOpenOnce, true)) return nullptr;
    // The player may have pressed the back key just before the gift arrived.
    if (auto* quit = builtPopup<ExitGameController>(); quit && quit->IsPanelActive()) quit->CloseExitPanel();
    const auto& days = gifts();
    // Searches from the end for the last entry that isn't beyond ComebackDays, so the table must
    // be in ascending order. With entries for days 1 and 7, a value of 2 selects day 1. If none
    // fits, the gift has no rewards.
    const auto day = std::find_if(days.rbegin(), days.rend(),
                                  [&](const WelcomeBackRewardsClass& each) { return each.Days <= timer.ComebackDays; });
    auto gift = std::make_shared<ArrivalGift>(ArrivalGift{.header = translatable("Welcome Back Rewards!"),
                                                          .ad = WatchAdTypes::WelcomeBackWatchAd,
                                                          .report = {ByteBrewEventsHeader::WelcomeBack}});
    if (day != days.rend()) gift->rewards = day->rewards, gift->target = day->Days;
    gift->mark = [](bool doubled) {
        // The count must change before SetTimer() reads it: the second claim raises it to 2, and
        // that makes the next wait seven days instead of one. A doubled gift leaves the count
        // alone but still restarts the wait.
        if (!doubled) SPrefs::SetInt(Keys::lastWelcomeBackRewardDay, claimed() + 1);
        WelcomeBackTimer::SetTimer();
    };
    return gift;
}

bool WelcomeBackPanel::offersAd() const { return WelcomeBackAd.get(); }

void WelcomeBackPanel::start() {
    state<AutoOpenOffers>().add(AutoOpenOfferType::WELCOME_BACK_REWARD,
                                {.wanted = []() -> IBasePanelOpenConditionInterface* {
                                    // Checked before the instance, because this call also starts
                                    // the first wait.
                                    const bool isDue = playerState<WelcomeBackTimer>().CheckWelcomePanelAppearance();
                                    return isDue && instance ? &*instance : nullptr;
                                }});
}

}  // namespace vantorel
