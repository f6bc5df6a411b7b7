/*
 * Runs a timed duel against one made-up rival, from its price to its prize. start() writes the
 * duel to the save, and duel() works out both scores anew at each call: the player's from a
 * counter of won levels, the rival's from the time gone by. eventState() derives from this whether
 * the duel runs, is won or is lost, and the other methods go by it. collect() ends a won duel and
 * giveUp() a lost one, and both clear the stored end.
 */
#include "events/rivals/lightning_clash.h"

#include <algorithm>

#include "accounts/profile_keys.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/services/byte_brew_events_header.h"
#include "core/session/global_variable.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/save_key.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/save_common_event_data.h"
#include "events/rivals/bot_handler.h"
#include "events/rivals/rival_keys.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "records/players/published_field.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

// The end is stored here as well as in the duel, and eventState() needs both. LastStart outlives
// the duel, because it decides whether the next one costs coins.
SAVE_KEY_NAMED(EndOfDuel, "_30MinTimer")
SAVE_KEY_NAMED(LastStart, "IsActivateOnceInAWeek")

const Published<int> publishedPoints(RivalKeys::LightningClashScore, {.publishes = ifSaved});

constexpr int MostPoints = 80;

const std::vector<std::string> RowFieldsWithoutUse{"IsClaimed", "FinishedDate", "IsSelectedFBPhoto", "FBProfileLink",
                                                   "GoogleProfileLink"};

const EventReports Reports{.feature = ByteBrewEventsHeader::Multiplayer,
                           .start = {{}, ReportPeriod::None},
                           .completion = {{}, ReportPeriod::None}};

/// A clock that was set back to before the duel would make it longer, so the duel is over then.
bool isClockBefore(const LightningClashUsersClass& duel, Date end) {
    // A minute of slack is allowed. For a duel of 30 minutes that started at 12:00, a clock at
    // 11:59:30 still counts as running, but one at 11:59 leaves 31 minutes and ends it.
    return end - GameUtilities::Now() >= Span::minutes(duel.TotalMinutes + 1);
}

// A missing or unreadable number counts as 0, which stands for "no time stored".
int64_t storedTicks(const char* key) { return numberIn<int64_t>(SPrefs::GetString(key)).value_or(0); }

}  // namespace

// ---- the stored duel

std::optional<LightningClashUsersClass> LightningClash::stored() {
    auto duel = SaveCommonEventData::GetData<LightningClashUsersClass>(RivalKeys::LightningClashDataKey);
    // A duel counts only if its player's row carries the present GuestID.
    if (duel.CurrentUser.UserID != state<StaticGameVariables>().GuestID) return {};
    return duel;
}

void LightningClash::store(const LightningClashUsersClass& duel) {
    Data data = toData(duel);
    for (const char* row : {"CurrentUser", "OpponentUser"})
        for (const std::string& field : RowFieldsWithoutUse) data[row].map().erase(field);
    SPrefs::SetString(RivalKeys::LightningClashDataKey, data.toJson());
}

Rival LightningClash::player() {
    Rival player;
    player.UserID = state<StaticGameVariables>().GuestID;
    player.takeOverProfile();
    return player;
}

std::optional<LightningClashUsersClass> LightningClash::duel() const {
    auto duel = stored();
    if (!duel) return duel;
    // Kept aside, because the player's row is replaced by a fresh one from the profile.
    const int startScore = duel->CurrentUser.StartScore;
    Rival &player = duel->CurrentUser, &opponent = duel->OpponentUser;
    player = LightningClash::player();
    player.ReachScore = SPrefs::GetInt(RivalKeys::LightningClashScore);
    // The start score may not exceed the present one, or the player's gain would be negative.
    player.StartScore = std::min(startScore, player.ReachScore);

    const Date end{duel->End30MinTime};
    // The rival stops scoring at the end of the duel. If the clock was set back, the full time
    // counts for the rival.
    const Date until = isClockBefore(*duel, end) ? end : std::min(GameUtilities::Now(), end);
    const double seconds = (until - Date{duel->StartDate}).totalSeconds();
    // A LevelTime of 60 gives 10 points after ten minutes. One of 20 would give 90 after half an
    // hour, which the cap cuts to 80. Once a duel was closed, its end is 0, so the seconds are
    // negative and the rival gets no points.
    const int points = opponent.LevelTime > 0 && seconds > 0 ? int(seconds / opponent.LevelTime) : 0;
    opponent.ReachScore = opponent.StartScore + std::min(points, MostPoints);
    return duel;
}

bool LightningClash::canRun() const {
    // The second half keeps a duel reachable that was begun before the last level was won.
    return !StaticGameVariables::IsAllLevelCompleted() || eventState() != OnlineEventState::NotActivate;
}

bool LightningClash::outlastsWindow() const {
    const auto duel = stored();
    if (!duel || !duel->End30MinTime || isRunning()) return false;
    // Looks up the window in which the duel started, not the present one. If that window closed at
    // 12:00, a half-hour duel begun at 11:45 outlasts it.
    const auto window = windowAround(row(), Date{duel->StartDate});
    return window && Date{duel->End30MinTime} > window->end;
}

bool LightningClash::hasPrize() const {
    return eventState() == OnlineEventState::Win && (isRunning() || outlastsWindow());
}
bool LightningClash::hasResult() const { return hasPrize() || outlastsWindow(); }
std::optional<Date> LightningClash::runEnd() const { return outlastsWindow() ? std::optional(end()) : std::nullopt; }

Date LightningClash::end() const { return {storedTicks(EndOfDuel)}; }

OnlineEventState LightningClash::eventState() const {
    const auto now = duel();
    // collect() and giveUp() set these ends to zero, which brings the event back to the state in
    // which start() is allowed.
    if (!now || !now->End30MinTime || !end().ticks) return OnlineEventState::NotActivate;
    if (GameUtilities::Now() < end() && !isClockBefore(*now, end())) return OnlineEventState::Running;
    // Gains are compared, not total scores, and a draw such as 5 to 5 is a loss.
    const bool isWon = now->CurrentUser.gain() > now->OpponentUser.gain();
    return isWon && !now->IsClaimed ? OnlineEventState::Win : OnlineEventState::Loss;
}

std::vector<RewardDataType> LightningClash::prize() const {
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(EventCalenderName::LightningClash);
    // The first row of the event's sheet goes before the built-in reward for the first rank.
    if (sheet && !sheet->list.empty()) return sheet->list.front().rewardList;
    return rivalRewards().of(row().id).ranks.at(0).givenRewards;
}

void LightningClash::tap() {
    if (isShown() && InternetConnection::IsInternetOff())
        state<InternetConnection>().OpenNoInternetConnectionPanel();
    else
        TimedEvent::tap();
}

// ---- its start and its end

bool LightningClash::costsCoins() const {
    const int64_t last = storedTicks(LastStart);
    // No earlier start means a free duel. Otherwise it costs coins if the last start belongs to
    // the present window.
    return last && CheckEventActivateDeActivate::CheckEvent_LastupdateTime(key(), last);
}

bool LightningClash::start() {
    // Has to be settled before the transaction, which overwrites LastStart.
    const bool isPaid = costsCoins();
    if (!isRunning() || eventState() != OnlineEventState::NotActivate) return false;
    if (isPaid && MyDB::GetRewardData(RewardType::Coin) < Price) return false;

    const Date now = GameUtilities::Now();
    LightningClashUsersClass duel;
    duel.StartDate = now.ticks;
    duel.TotalMinutes = rivalRewards().duelMinutes;
    duel.End30MinTime = (now + Span::minutes(duel.TotalMinutes)).ticks;
    duel.BaseTime = GlobalVariable::BotScoreIncreaseBaseTimer();
    // The range is drawn once and shared, so that the shown time and the rival's pace fit
    // together. With a range of 30 and a base of 40, the time is 70 seconds, and the rival gets
    // between 40 and 230.
    const int range = game().random.range(20, 55);
    duel.PlayTimeAtStartTime = range + duel.BaseTime;
    duel.CurrentUser = player();
    duel.OpponentUser = BotHandler::GenerateBotData(BotHandler::GetBotTimersNew(1, range, duel.BaseTime).front(), 0, 0);
    // Price, counter, duel and both times are written together, so that coins aren't taken without
    // a duel. The counter has to go back to 0, or levels from the last duel would count in this
    // one.
    SPrefs::transaction([&] {
        if (isPaid) MyDB::SaveRewardData(RewardType::Coin, -Price);
        SPrefs::SetInt(RivalKeys::LightningClashScore, 0);
        store(duel);
        SPrefs::SetString(EndOfDuel, std::to_string(duel.End30MinTime));
        SPrefs::SetString(LastStart, std::to_string(now.ticks));
    });
    wasSeen = true;
    Reports.started();
    UserManager::UpdatedUserIfRequire();
    return true;
}

Shown LightningClash::collect(RewardSource source) {
    if (eventState() != OnlineEventState::Win) return nullptr;
    source.onEachDevice = true;
    LightningClashUsersClass over = *duel();
    over.IsClaimed = true;
    over.End30MinTime = 0;
    const std::vector<RewardDataType> rewards = prize();
    // A duel of this window stays in the save as claimed. One from an earlier window is removed
    // altogether.
    const bool isOfThisWindow = CheckEventActivateDeActivate::CheckEvent_LastupdateTime(key(), over.StartDate);
    Shown shown = claim(source, rewards, [&] {
        if (isOfThisWindow)
            store(over);
        else
            SPrefs::DeleteKey(RivalKeys::LightningClashDataKey);  // also ends the counting of won levels
        SPrefs::DeleteKey(EndOfDuel);
    });
    ByteBrewGameEvents record;
    record.Target = "Target_1";
    record.AddRewards(rewards);
    Reports.completed(record);
    return shown;
}

void LightningClash::giveUp() {
    // A won duel is left alone here, so its prize can still be collected.
    if (eventState() != OnlineEventState::Loss) return;
    LightningClashUsersClass over = *duel();
    over.End30MinTime = 0;
    SPrefs::transaction([&] {
        store(over);
        SPrefs::DeleteKey(EndOfDuel);
    });
    ByteBrewGameEvents record;
    record.Target = "Target_2";
    Reports.completed(record);
}

}  // namespace vantorel
