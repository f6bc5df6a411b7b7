/*
 * Plays the part of one device: makeProgress() adds seeded progress to the shared events, and
 * collectEverything() claims what has been earned. Both open the team events first, so that the
 * later steps work on loaded boards, and publish at the end, so that the changes are sent to the
 * server. Answers that come later are awaited by playing frames, which lets this plain sequential
 * code drive the running game.
 */
#include "playtest/devices/collector.h"

#include <algorithm>

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/daily_reward/daily_reward_initilizer.h"
#include "engagement/gift_of_the_day/gift_of_the_day.h"
#include "engagement/inbox/inbox_handler.h"
#include "engagement/wheel/spin_wheels.h"
#include "engine/scene/world.h"
#include "engine/script/script.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/solo/fortune/chef_fortune_keys.h"
#include "events/solo/fortune/varu_fortune_event.h"
#include "events/solo/harvest/harvest_event.h"
#include "events/solo/harvest/harvest_keys.h"
#include "events/team/quest/team_quest_event.h"
#include "events/team/tournament/team_tournament.h"
#include "events/team/treasure/team_treasure.h"
#include "rewards/arrival_gifts/update_checker.h"
#include "rewards/payout.h"
#include "shop/vip/vip_offer_manager.h"
#include "social/data/all_teams.h"
#include "social/data/user_manager.h"
#include "social/friends/invite_popup.h"
#include "social/teams/team_membership.h"
#include "ui/popups/get_popup.h"

namespace vantorel {
namespace {

// Plays frames until the answer is given. The limit is 30 seconds of game time, counted in steps
// of ScriptFrame and not by a wall clock. The result is then fetched in a small routine, because
// co_await needs a coroutine and this function is none.
template <class T>
T await(const Answer<T>& answer) {
    constexpr double Timeout = 30;
    for (double waited = 0; !answer.given() && waited < Timeout; waited += ScriptFrame) playFrame();
    if (!answer.given()) throw ScriptError("the game doesn't answer");
    T result{};
    run(lastingHost(), [&]() -> Routine { result = co_await answer; });
    return result;
}

bool isConnected() { return Identity::isSignedIn() && !InternetConnection::isStoreOff(); }

/// Joins the fullest team that has room, so that all team events admit the player.
void joinTeam() {
    // Stays empty if no public team below the level limit has room, and then the function throws.
    // Of equally full teams the first is kept.
    Team best;
    for (const Team& team : AllTeams::Teams().all())
        if (team->TeamType == "Public" && team->RequiredLevel < 50 &&
            team->Member < TeamDetail::capacityFor(team->Member) && (!best || team->Member > best->Member))
            best = team;
    if (!best || !await(TeamMembership::join(best))) throw ScriptError("the player can't join a team");
}

/// Opens the board of each team event, which begins it or brings it up to date.
void openTeamEvents() {
    // Without a connection or a loaded team the events are left alone without an error, whereas a
    // failure to join a team throws.
    if (!isConnected() || !await(TeamEvent::loadTeam(false))) return;
    if (!TeamEvent::hasTeam()) joinTeam();
    for (TeamEvent* event : std::initializer_list<TeamEvent*>{TeamTreasure::Instance(), TeamQuestEvent::Instance(),
                                                              TeamTournamentManager::Instance()}) {
        if (event->choosePage() == TeamPage::Info) event->choosePage();  // the first visit explains the event
        // Each board is awaited before the next event is touched. Its result isn't checked.
        await(event->loadBoard());
    }
}

/// As after a won level.
void publish() {
    UserManager::UpdatedUserIfRequire();
    state<LoginServerReadWriteController>().LevelComplete_WriteToServerCall();
}

void playQuest(int progress) {
    TeamQuestEvent& quest = *TeamQuestEvent::Instance();
    if (!quest.canPlay()) return;
    // Keeps a quest that is already active. Otherwise it chooses the first one that isn't done,
    // and tries the next if there is still no active quest after that.
    for (size_t i = 0; i < teamQuestData().quests.size() && quest.GetActiveTaskID().empty(); i++)
        if (const std::string id = TeamQuestData::GetQuestIDOf(i); !quest.prefs()->isDone(id)) quest.OnChooseQuest(id);
    quest.ForceAddProgress(progress);
}

void collectTeamEvents() {
    TeamTreasure& treasure = *TeamTreasure::Instance();
    // Every box is tried, whether or not it has been reached; the event is left to decide.
    for (size_t box = 0; box < teamTreasureData().boxes.size(); box++) treasure.OpenBox(box, nullptr);
    treasure.collect();
    TeamTournamentManager::Instance()->settle(nullptr);
    TeamQuestEvent& quest = *TeamQuestEvent::Instance();
    quest.OnQuestEventDataClaim(quest.GetActiveTaskID(), nullptr);
    for (size_t chest = 0; chest < teamQuestData().chests.size(); chest++) quest.OnQuestChestDataClaim(chest, nullptr);
}

void collectSoloEvents(Object& place) {
    auto& harvest = *state<StartChecks>().find<HarvestEvent>();
    // Claims again until claimCell returns false, so one visit takes all the cells that are ready.
    while (harvest.claimCell(HarvestTrack::DishHarvest, place)) {
    }
    for (const HarvestTrack track : PaidTracks)
        if (harvest.isPurchased(track)) harvest.catchUp(track);
    auto& fortune = *state<StartChecks>().find<VaruFortuneEvent>();
    // The event is asked before each round whether it is still on, so the loop also ends if it
    // goes off in between.
    for (const SidePanels board : {SidePanels::MainPanel, SidePanels::Booster, SidePanels::Gem})
        while (fortune.isOn() && fortune.openChests(board)) {
        }
    for (const auto& pass : state<SeasonPassControllerHandler>().GetAllController()) pass->collectAllRewards();
}

void collectDailyGifts(Object& place) {
    // A visit at 9:00 and one at 21:00 have the same midnight and so the same seed. The order of
    // the calls below matters, because those that draw from the game's random numbers share one
    // sequence.
    game().random = Random(uint64_t(GameUtilities::Now().midnight().ticks));  // each device would draw the same today
    DailyRewardInitilizer::GiveReward({});
    GiftOfTheDay::CollectTodaysReward({});
    if (SpinWheels::IsUnlocked()) SpinWheels::spinForFree();
    vip().collectTodayReward({.header = "VIP Pass"});
    AchievementClaims::claimAll(place);
}

void collectGiftsOfAnAccount() {
    // The panel is opened before the claim, with a callback that does nothing.
    if (state<UpdateCheckFirst>().CheckIfNeedToInstantiatePanelForClaim()) {
        UpdateChecker::instance->InitialPanelOpenCall([] {});
        UpdateChecker::instance->ClaimReward();
    }
    openPopup<InvitePopupController>().OnInviteFriendsClick();
    auto& inbox = state<InboxHandler>();
    // If the messages can't be loaded, the letters are skipped without an error, and the caller
    // still publishes the rest.
    if (!await(inbox.LoadInboxMessages())) return;
    for (const InboxMessage& letter : inbox.messages())
        if (!letter.rewards().empty() && !InboxHandler::isClaimed(letter))
            await(inbox.MakeUserMessageRewardClaimed(letter));
}

}  // namespace

void makeProgress(uint64_t seed) {
    openTeamEvents();
    Random random(seed);
    // Each seed draws the same numbers on every device, whatever runs there.
    const int levels = random.range(1, 16), dishes = random.range(0, 60), caps = random.range(0, 12);
    // The same number of levels counts for the treasure and for the tournament, as one won level
    // would advance both.
    TreasureStars.add(levels);
    TournamentPoints.add(levels);
    playQuest(dishes);
    // Adds to the progress that is stored, so repeated calls accumulate.
    SPrefs::SetInt(HarvestKeys::HarvestCurrentProgress, HarvestEvent::progress() + dishes);
    if (state<StartChecks>().find<VaruFortuneEvent>()->isOn()) {
        // Changes a copy of the whole record and writes it back, which keeps its other fields.
        VaruFortuneData next = VaruFortuneEvent::record();
        next.CapCounter += caps;
        SPrefs::SetString(ChefFortuneKeys::VaruFortuneData, toJson(next));
    }
    // Integer division gives one star for four levels: 3 levels add none, and 10 add two.
    if (mainPass().IsSeasonPassPeriodActive()) mainPass().setStars(mainPass().GetTotalCollectedKeys() + levels / 4);
    AchievementStaticClass::AddAmount(Achievements::ServeDishes, dishes);
    publish();
}

void collectEverything() {
    // Must come before the claims, so that they find this RewardShow.
    provide<RewardShow>(std::make_unique<RewardShow>());  // shows nothing
    openTeamEvents();
    collectTeamEvents();
    collectSoloEvents(world().scene());
    collectDailyGifts(world().scene());
    collectGiftsOfAnAccount();
    // Comes after all claims, so that what is sent includes them.
    publish();
}

}  // namespace vantorel
