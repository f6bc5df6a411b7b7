/*
 * Runs a race over bonus rounds on top of RivalEvent. The player's standing is the total of won
 * rounds minus the total at the start of the race, so the total can go on growing from race to
 * race. The saved state is the rounds, the round on which the last race ended, the race itself and
 * the highest level unlocked when it began. made() begins a race, end() closes it, and takeOver()
 * merges what another device has published.
 */
#include "events/rivals/bonus_level.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "events/rivals/bot_handler.h"
#include "events/rivals/rival_keys.h"
#include "records/players/published_field.h"
#include "social/data/api_handler.h"
#include "social/data/own_progress_listener.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

// Tells resetScore() whether levels have been unlocked since a race was last made or the rounds
// were last forgotten.
SAVE_KEYS(LastUnlockedLevelAtStartEvent)

const Published<int> publishedRounds(BonusLevelStaticVariables::BonusLevelScore, {.takes = ifGreater});
const Published<int> publishedEnd(RivalKeys::BonusLevelEndOnRound, {.takes = always});
const Published<std::string> publishedGroup(RivalKeys::BonusLevelDataKey, {.takes = always});

}  // namespace

BonusLevel::BonusLevel()
    : RivalEvent(
          {.event = "BonusLevel",
           .dataKey = RivalKeys::BonusLevelDataKey,
           .scoreKey = BonusLevelStaticVariables::BonusLevelScore,
           .fields = {.score = "RoundScore",
                      .missing = {"Rank", "FinishedDate", "IsSelectedFBPhoto", "FBProfileLink", "GoogleProfileLink"}},
           .minRange = 30,
           .maxRange = 60,
           .maxSpendTime = 8 * 3600,
           .reports = {},
           .groupSize = 10,
           .ranksEverybody = true,
           .prize = {.header = translatable("Bonus Level Rewards!")}}) {
    state<OwnProgressListener>().onRead.listen(*this, [this](const LBUserDetail& me) { takeOver(me); });
}

/// Another device may have won rounds, or begun or ended a race, since this one has started. The rounds of both count,
/// and the prize is paid once.
void BonusLevel::takeOver(const LBUserDetail& published) const {
    const int rounds = publishedRounds.of(published), end = publishedEnd.of(published),
              lastEnd = SPrefs::GetInt(RivalKeys::BonusLevelEndOnRound);
    const std::string race = publishedGroup.of(published), ownRace = SPrefs::GetString(rules().dataKey);
    // After forgetRounds() the saved end is -1, so the published document is ignored and can't
    // bring the old rounds back.
    if (end < lastEnd || lastEnd < 0) return;  // the document still has a race that has ended here
    SPrefs::transaction([&] {
        if (rounds > BonusLevelStaticVariables::GetCurrentScore()) BonusLevelStaticVariables::SetCurrentLevel(rounds);
        if (end > lastEnd) SPrefs::SetInt(RivalKeys::BonusLevelEndOnRound, end);
        // With 5 saved as the end and 9 published, the other device has finished a later race, so
        // its key replaces the own one. With equal ends an own race stays.
        if (race != ownRace && (end > lastEnd || ownRace.empty())) SPrefs::SetString(rules().dataKey, race);
    });
}

bool BonusLevel::canRun() const { return StaticGameVariables::IsAllLevelCompleted(); }

bool BonusLevel::canStart() const {
    const int rounds = BonusLevelStaticVariables::GetCurrentScore();
    // If the last race ended on round 7, a total of 7 can't start another, but 8 can.
    return rounds > 0 && rounds != SPrefs::GetInt(RivalKeys::BonusLevelEndOnRound);
}

std::string BonusLevel::playerId() const { return SPrefs::GetString(DBKeys::Login_UserID); }

RivalGroup BonusLevel::made() const {
    RivalGroup group = RivalEvent::made();
    const std::vector<int> timers = BotHandler::getWideBotTimers(
        groupSize(), game().random.range(rules().minRange, rules().maxRange), group.BaseTime);
    // The first row is left out; timers needs an entry for each of the others.
    for (size_t i = 1; i < group.eventGrpUsers.size(); i++) {
        group.eventGrpUsers[i].LevelTime = timers[i];
        group.eventGrpUsers[i].ReachScore = 1;
    }
    // Cleared only now, as the timers above are made from BaseTime.
    group.PlayTimeAtStartTime = group.BaseTime = 0;
    // Starts one below the total, so the round that allowed the race counts: with 8 rounds won,
    // the start is 7 and the standing 1.
    group.player().StartScore = BonusLevelStaticVariables::GetCurrentScore() - 1;
    group.player().ReachScore = 1;
    SPrefs::SetInt(LastUnlockedLevelAtStartEvent, SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked));
    return group;
}

void BonusLevel::takeOverPlayer(Rival& row) const {
    // The base method gets the whole row to update, so the start is kept aside and put back. With
    // a start of 7 and 10 rounds won, the standing is 3.
    const int start = row.StartScore;
    RivalEvent::takeOverPlayer(row);
    row.StartScore = start;
    row.ReachScore = std::max(1, BonusLevelStaticVariables::GetCurrentScore() - start);
}

/// By the end each rival has won a round. Without this, a look at the standings in the last seconds would win the race.
void BonusLevel::settle(RivalGroup& group) const {
    if (GetIsNewRecord(group)) return;
    for (Rival& row : group.eventGrpUsers)
        if (!row.isPlayer()) row.ReachScore = std::max(row.ReachScore, 2);
}

int BonusLevel::scoreFor(const Rival& rival, int points, Random& random) const {
    // Without points a rival is 1 above its start; 3 points and a draw of 2 put it 5 above.
    return rival.StartScore + (points < 1 ? 1 : points + random.range(1, 5));
}

void BonusLevel::tap() {
    if (InternetConnection::IsInternetOff())
        ToastMessageController::ShowToastMessage("Need Internet Connection to View Leaderboard!");
    else if (!state<SignInState>().IsLoggedIn)
        ToastMessageController::ShowToastMessage("Login To to View Leaderboard!");
    else if (!group() && !canStart())
        ToastMessageController::ShowToastMessage("Please Play Round-1!");
    else
        RivalEvent::tap();
}

void BonusLevel::open() {
    run(*this, [this]() -> Routine {
        // The load comes before Activate(), so a failed one begins no race.
        const bool isLoaded = co_await state<APIHandler>().load(true);
        if (!isLoaded) {
            ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
            co_return;
        }
        Activate();
        // This also keeps watch() from opening the introduction by itself in this window.
        timer().IsOpenOnceCalled();
        RivalEvent::open();
    });
}

std::optional<int> BonusLevel::rank() const {
    auto last = group();
    if (!last) return {};
    // The player may have won rounds since the last look, so the own score is refreshed before the
    // ranking.
    takeOverPlayer(last->player());
    return GetRank(*last, last->CurrentUserID) + 1;
}

void BonusLevel::end() {
    // Has to come before resetScore(), which may delete the rounds and set this value to -1.
    SPrefs::SetInt(RivalKeys::BonusLevelEndOnRound, BonusLevelStaticVariables::GetCurrentScore());
    resetScore();
    SPrefs::DeleteKey(rules().dataKey);
}

void BonusLevel::resultSeen() {
    SPrefs::transaction([&] { end(); });
    UserManager::UpdatedUserIfRequire();
}

void BonusLevel::resetScore() {
    // Equal levels mean that nothing new was unlocked, so the rounds stay. With 500 at the start
    // and 510 now, they are forgotten.
    if (!SPrefs::HasKey(LastUnlockedLevelAtStartEvent) ||
        SPrefs::GetInt(LastUnlockedLevelAtStartEvent) == SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked))
        return;
    forgetRounds();
}

void BonusLevel::forgetRounds() {
    SPrefs::DeleteKey(BonusLevelStaticVariables::BonusLevelScore);
    SPrefs::SetInt(RivalKeys::BonusLevelEndOnRound, -1);
    // Without this, the next race would forget the rounds that are won until then.
    SPrefs::SetInt(LastUnlockedLevelAtStartEvent, SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked));
}

void BonusLevel::beginAnew() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    SPrefs::transaction([&] {
        forgetRounds();
        SPrefs::DeleteKey(rules().dataKey);
    });
    UserManager::UpdatedUserIfRequire();
}

}  // namespace vantorel
