/*
 * Keeps the key count of the mystery box, decides when its popup may open by itself, and pays its
 * rewards. Won levels with a key raise the saved count through IncreaseCounter until the box is
 * full, and GiveReward starts the next round. The flag and the level count in BoxSession serve
 * only the automatic opening. Changes to the keys are announced through keysChanged, which the
 * popup listens to.
 */
#include "progression/mystery_box/mystery_box_static_data.h"

#include <utility>

#include "core/services/byte_brew_game_events.h"
#include "core/session/always_alive_script.h"
#include "core/session/player_state.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/level_won.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

SAVE_KEYS(MysteryBoxKeyCount)

constexpr int LastLevelWithout = 33;

struct BoxSession {
    int levelPlayCount = 0;   // levels started since the box last opened by itself
    bool IsOpenOnce = false;  // the popup has been opened, and the box hasn't been emptied since
};

struct BuiltIn {
    std::vector<RewardDataType> randomRewards, fixedRewards;
    RECORD(BuiltIn, randomRewards, fixedRewards)
};

// The first row with the rank wins. The built-in list is used both when there is no sheet and when
// the sheet has no such row. The result refers to the sheet's or the caller's own list, so don't
// keep it across a wait.
const std::vector<RewardDataType>& rewardsOfRank(int rank, const std::vector<RewardDataType>& builtIn) {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(QNL_Events::MysteryBox);
    if (!sheet) return builtIn;
    for (const EventRewardClass& row : sheet->list)
        if (row.Rank == rank) return row.rewardList;
    return builtIn;
}

std::string keysToGo(const char* text) {
    // With 1 key, 2 are missing and the number goes into the text. From 3 keys on, the collect
    // message takes its place.
    const int missing = MysteryBoxStaticData::totalKeyStorageValue - MysteryBoxStaticData::GetKeyCount();
    return missing < 1 ? GetLocalizedString("You Can Collect your reward!") : GetLocalizedString(text, missing);
}

/// Sends the event with the number of levels played since the last one, and starts to count again.
void report(ByteBrewGameEvents event, bool isStart) {
    const auto [truck, level, subLevel] = AlwaysAliveScript::instance->GetCurrentLevel();
    event.Truck = truck;
    event.Level = level;
    event.SubLevel = subLevel;
    if (event.Event_Start) event.Event_Start_Level = level;
    if (event.Event_Complete) event.Event_Complete_Level = level;
    const std::string played = ByteBrewEventsHeader::PlayedLevelKey(ByteBrewEventsHeader::MysteryBox);
    service<AnalyticsService>().GameEventsEvent(ByteBrewEventsHeader::MysteryBox,
                                                event.ToDictionary(isStart ? 0 : SPrefs::GetInt(played)));
    // Reset after sending, so a second report right after this one passes 0 levels.
    SPrefs::SetInt(played, 0);
}

}  // namespace

bool MysteryBoxStaticData::MysteryBoxUnlocked() {
    // With 33 as the highest unlocked level the box is still locked, and with 34 it is open.
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) > LastLevelWithout;
}
int MysteryBoxStaticData::GetKeyCount() { return SPrefs::GetInt(MysteryBoxKeyCount); }
Signal<>& MysteryBoxStaticData::keysChanged() {
    // A type of its own gives this signal its own entry in state, apart from other signals without
    // arguments.
    struct Changed : Signal<> {};
    return state<Changed>();
}

void MysteryBoxStaticData::IncreaseCounter() {
    if (!MysteryBoxUnlocked() || isFull()) return;
    SPrefs::SetInt(MysteryBoxKeyCount, GetKeyCount() + 1);
    // Tested after the increase, so the start event goes out with the step from 0 to 1 and not
    // with the second or third key.
    if (GetKeyCount() == 1) report({.Event_Start = 1}, true);
    keysChanged().raise();
}

std::string MysteryBoxStaticData::textInPanel() {
    return keysToGo(translatable("Collect {0} more keys to get reward"));
}
std::string MysteryBoxStaticData::textInTab() { return keysToGo(translatable("Collect {0} keys for Reward")); }

const std::vector<RewardDataType>& MysteryBoxStaticData::RandomRewardList() {
    return rewardsOfRank(1, resource<BuiltIn>("progression/mystery_box").randomRewards);
}
const std::vector<RewardDataType>& MysteryBoxStaticData::FixedRewardList() {
    return rewardsOfRank(2, resource<BuiltIn>("progression/mystery_box").fixedRewards);
}

Shown MysteryBoxStaticData::GiveReward() {
    // One random reward comes first, followed by all the fixed ones. The random list must have at
    // least one entry to pick from.
    std::vector<RewardDataType> rewards{game().random.pick(RandomRewardList())};
    rewards.insert(rewards.end(), FixedRewardList().begin(), FixedRewardList().end());

    // Emptying the box is handed to claim along with the rewards, which ties the reset to the
    // payout.
    Shown shown =
        claim({.header = translatable("Mystery Box Rewards!"), .box = RewardBoxType::None, .onEachDevice = true},
              rewards, [] { SPrefs::SetInt(MysteryBoxKeyCount, 0); });
    ByteBrewGameEvents paid{.Target = "Target_0"};
    paid.AddRewards(rewards);
    // This event goes before the completion event and so carries the number of levels played. The
    // completion event then carries 0.
    report(std::move(paid), false);
    report({.Event_Complete = 1}, false);
    playerState<BoxSession>().IsOpenOnce = false;
    keysChanged().raise();
    return shown;
}

bool MysteryBoxStaticData::CheckMysteryBoxAvailability() {
    auto& box = playerState<BoxSession>();
    // One started level isn't enough, but two are. The next line restarts the count, so asking
    // again at once gives false; call this only when the popup will really open on true.
    if (box.IsOpenOnce || !MysteryBoxUnlocked() || !isFull() || box.levelPlayCount <= 1) return false;
    box.levelPlayCount = 0;
    return true;
}
void MysteryBoxStaticData::noteOpened() { playerState<BoxSession>().IsOpenOnce = true; }

void MysteryBoxStaticData::start() {
    state<LevelWon>().add(LevelWonPlace::MysteryBox, [](const WonLevel& won) {
        if (won.hasKey) IncreaseCounter();
    });
    levelEvents().listen([](const LevelEvent& event) {
        // Counts levels when they start, whether or not they are won, and ignores those started
        // while the box is locked.
        if (event.kind == LevelEvent::Started && MysteryBoxUnlocked()) playerState<BoxSession>().levelPlayCount++;
    });
}

}  // namespace vantorel
