/*
 * Merges the achievement definitions with the claims in the save and the progress amounts in
 * AchievementStaticClass, and pays out reached steps. all() builds this merged view afresh on each
 * call, and the sorting, claiming and announcing work on its copies. A claim changes such a copy
 * through take(), and store() then writes the remaining progress and the claims back. Initlized()
 * prepares the save and begins a new round when everything is claimed.
 */
#include "engagement/achievements/achievement_claims.h"

#include <algorithm>
#include <tuple>

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_keys.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/achievements/stored_json.h"
#include "engine/assets/resource.h"
#include "engine/scene/setting.h"
#include "events/framework/event_reports.h"
#include "events/framework/reward_sums.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = AchievementKeys;
using Store = AchievementStaticClass;

const Setting<bool> UseSheet("achievements.useSheet", false, "Takes the achievements from the downloaded sheet.");

// Start and completion are each reported once ever. As a new start forgets the completion, the
// next round can report its own.
const EventReports Reports{.feature = ByteBrewEventsHeader::Achivement,
                           .start = {Keys::EventStartKey, ReportPeriod::Ever},
                           .completion = {Keys::EventCompleteKey, ReportPeriod::Ever},
                           .startForgetsCompletion = true};

const std::vector<AchievemtCellData>& builtIn() {
    return resource<AchievementGoogleSheet>("engagement/achievements").achievemtCellDatas;
}
const std::vector<AchievemtCellData>& definitions() {
    if (!UseSheet.get()) return builtIn();
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<AchievementGoogleSheet>(QNL_Events::Achievement);
    // Falls back to the built-in definitions when the sheet is absent or has no entries, so that
    // turning on the setting can't empty the list.
    return sheet && !sheet->achievemtCellDatas.empty() ? sheet->achievemtCellDatas : builtIn();
}

AchievementProgressClass record() {
    const auto& stored = storedJson<AchievementProgressClass>(Keys::AchievementDataKey);
    // Without a readable record, each call returns a new one that starts now. The start date
    // becomes fixed only when SaveData() writes it.
    return stored ? *stored : AchievementProgressClass{.StartDate = GameUtilities::Now().text()};
}

/// Keeps the entries of kinds that have no definition at present.
void SaveData(const std::vector<AchivementProgressData>& entries) {
    // Starts from the stored record and replaces or appends by kind, so a caller may pass a single
    // entry without losing the others.
    AchievementProgressClass all = record();
    auto& known = all.achivementProgressDatas;
    for (const AchivementProgressData& entry : entries) {
        const auto same = std::ranges::find(known, entry.type, &AchivementProgressData::type);
        same == known.end() ? void(known.push_back(entry)) : void(*same = entry);
    }
    SPrefs::SetString(Keys::AchievementDataKey, toJson(all, Enums::AsNumbers));
}

/// Marks the next step as claimed, and returns its reward.
RewardDataType take(AchivementProgressData& entry) {
    // The entry must be claimable, which also ensures that this index lies within the steps.
    const int step = entry.claimedSteps();
    const AchievementTargetData& target = entry.steps()[size_t(step)];
    entry.Claimed[size_t(step)] = true;
    // Targets of 10, 20 and 40 with a progress of 40 leave 30 after the first claim and 10 after
    // the second. The last claim subtracts nothing, so a finished kind keeps its progress. The
    // step must be marked before this check.
    if (!entry.HasAllClaimed()) entry.CurrentProgress -= target.AchievedTargetAmount;
    // Steps are reported from 1: the first step of kind 3 is "Target_3_1".
    Reports.paid("Target_" + std::to_string(int(entry.type)) + "_" + std::to_string(step + 1), {target.rewardData});
    return target.rewardData;
}

void store(const std::vector<AchivementProgressData>& entries) {
    // The amount and the claims belong together. If only the claims were saved, the next step
    // would count progress that has already been used.
    for (const AchivementProgressData& entry : entries) Store::keepAfterClaim(entry.type, entry.CurrentProgress);
    SaveData(entries);
}

// The slash in front separates the entries, so the stored text looks like "/Header0/Header1".
std::string announcementOf(const std::string& header, int step) { return "/" + header + std::to_string(step); }

bool HasAlreadyAdded(const std::string& header, int step) {
    // The stored text has no slash at its end, so one is added for the search. With a slash on
    // both sides, step 1 isn't found inside "/Header12".
    const std::string known = SPrefs::GetString(Keys::AlreadyAchievedStringsKey) + "/";
    return known.find(announcementOf(header, step) + "/") != std::string::npos;
}

}  // namespace

// ---- a kind

const std::vector<AchievementTargetData>& AchivementProgressData::steps() const {
    // The kind must have a definition at present, as each entry from all() does. Stored entries
    // may lack one.
    return AchievementClaims::GetAchievemtCellData(type)->achievementTargetDatas;
}
// Steps are claimed in order, so the index of the first unclaimed one is also their number. An
// empty list gives 0, which HasAllClaimed() takes as finished.
int AchivementProgressData::claimedSteps() const { return int(std::ranges::find(Claimed, false) - Claimed.begin()); }
const AchievementTargetData& AchivementProgressData::nextStep() const {
    // When all are claimed, the index would be one past the end, so it is held at the last step.
    return steps()[size_t(std::min(claimedSteps(), int(steps().size()) - 1))];
}
bool AchivementProgressData::isClaimable() const {
    return !HasAllClaimed() && CurrentProgress >= nextStep().AchievedTargetAmount;
}

int AchivementProgressData::usedUp() const {
    const AchievemtCellData* const kind = AchievementClaims::GetAchievemtCellData(type);
    // The stored claims and the present definition may differ in length, and the kind may have no
    // definition. Only steps that both have are counted.
    const size_t known = kind ? std::min(Claimed.size(), kind->achievementTargetDatas.size()) : 0;
    int used = 0;
    // The last step leaves the progress as it is: see take().
    for (size_t step = 0; step + 1 < known; step++)
        if (Claimed[step]) used += kind->achievementTargetDatas[step].AchievedTargetAmount;
    return used;
}

// ---- the record

void AchievementClaims::Initlized() {
    // While achievements are locked, nothing of them stays in the save.
    if (!Store::IsUnlocked()) return Store::DeleteAllData();
    if (SPrefs::HasKey(Keys::AchievementDataKey)) {
        // A record that can't be read is reported and cleared, and the code below then writes a
        // new one.
        if (!storedJson<AchievementProgressClass>(Keys::AchievementDataKey)) {
            CrashlyticsInitializer::ReportCustomKeyException(CrashlyticsInitializer::CustomKey::Unidentified,
                                                             "Achievement_OldData");
            ClearData();
        } else if (std::ranges::all_of(all(), &AchivementProgressData::HasAllClaimed)) {
            // The completion is reported before the start key is deleted, and that deletion lets
            // started() report the new round.
            Reports.completed();
            SPrefs::DeleteKey(Keys::EventStartKey);
            // The round must go up before ClearData(), which may update the user: only then do the
            // claims in the player's document belong to an earlier round.
            SPrefs::SetInt(Keys::AchievementRounds, SPrefs::GetInt(Keys::AchievementRounds) + 1);
            ClearData();
        }
    }
    Reports.started();
    // Saves an entry for each kind that has steps, including those that were defined since the
    // last call.
    SaveData(all());
}

std::vector<AchivementProgressData> AchievementClaims::all() {
    std::vector<AchivementProgressData> entries;
    const std::vector<AchivementProgressData> known = record().achivementProgressDatas;
    for (const AchievemtCellData& kind : definitions()) {
        const auto& steps = kind.achievementTargetDatas;
        // A kind without steps is left out, because steps.back() and nextStep() need at least one.
        if (steps.empty()) continue;
        const auto same = std::ranges::find(known, kind.type, &AchivementProgressData::type);
        AchivementProgressData entry = same == known.end() ? AchivementProgressData{.type = kind.type} : *same;
        // New steps are added as unclaimed and surplus ones dropped. This must come before
        // HasAllClaimed(), since a new entry has an empty list. A kind finished with three steps
        // opens again when a fourth is defined.
        entry.Claimed.resize(steps.size());
        const int most = steps.back().AchievedTargetAmount;
        // The amount comes from the store and not from the record. A finished kind shows the full
        // target whatever the store holds.
        entry.CurrentProgress = entry.HasAllClaimed() ? most : std::min(Store::GetAmount(kind.type), most);
        entries.push_back(std::move(entry));
    }
    return entries;
}

std::vector<AchivementProgressData> AchievementClaims::sorted() {
    std::vector<AchivementProgressData> entries = all();
    const auto rank = [](const AchivementProgressData& entry) {
        const int claimed = entry.claimedSteps();
        // The negated number puts the lower kind first among equals, as the sort is descending.
        const int order = -int(entry.type);
        // The -1 places finished kinds below unfinished ones with no claimed step.
        if (entry.HasAllClaimed()) return std::tuple(false, -1, -1.f, order);
        if (entry.isClaimable()) return std::tuple(true, claimed, 1.f, order);
        const int target = entry.steps()[size_t(std::max(0, claimed - 1))].AchievedTargetAmount;
        return std::tuple(false, claimed, std::min(1.f, float(entry.CurrentProgress) / float(target)), order);
    };
    std::ranges::sort(entries, std::ranges::greater{}, rank);
    return entries;
}

bool AchievementClaims::HasClaimAvailable() {
    return Store::IsUnlocked() && std::ranges::any_of(all(), &AchivementProgressData::isClaimable);
}

// ---- claiming

void AchievementClaims::Claim(Achievements kind, Object& flyFrom) {
    const std::vector<AchivementProgressData> entries = all();
    const auto found = std::ranges::find(entries, kind, &AchivementProgressData::type);
    // Checked against fresh data, so a second tap finds the step claimed and pays nothing once the
    // first is stored.
    if (found == entries.end() || !found->isClaimable()) return;
    AchivementProgressData entry = *found;
    const RewardDataType reward = take(entry);
    // The callback refers to the local entry, so claim() must run it before it returns. Storing
    // this one entry leaves the other kinds as they are.
    claim({.header = "Achievement Rewards", .flyFrom = &flyFrom}, {reward}, [&] { store({entry}); });
}

Shown AchievementClaims::claimAll(Object& flyFrom) {
    std::vector<AchivementProgressData> entries = all();
    std::vector<RewardDataType> rewards;
    for (AchivementProgressData& entry : entries)
        while (entry.isClaimable()) addRewards(rewards, {take(entry)});
    if (rewards.empty()) return {};
    // All changed entries are stored by one callback, which refers to locals of this function just
    // as in Claim().
    return claim({.header = "Achievement Rewards", .flyFrom = &flyFrom}, rewards, [&] { store(entries); });
}

const AchievemtCellData* AchievementClaims::GetAchievemtCellData(Achievements kind) {
    const auto found = std::ranges::find(definitions(), kind, &AchievemtCellData::type);
    // The pointer leads into the shared definitions, so the caller doesn't own it. It is null for
    // a kind without a definition.
    return found == definitions().end() ? nullptr : &*found;
}

std::string AchievementClaims::GetDescription(Achievements kind, int amount) {
    // Searches the built-in definitions even when the sheet is in use, so the texts don't depend
    // on a download. An unknown kind gives an empty text.
    const auto found = std::ranges::find(builtIn(), kind, &AchievemtCellData::type);
    return found == builtIn().end() ? "" : GetLocalizedString(found->description, amount);
}

PictureName AchievementClaims::trophyOf(int claimedSteps) {
    const PictureName finishes[] = {"icon_achievement#wood", "icon_achievement#bronze", "icon_achievement#silver",
                                    "icon_achievement#gold"};
    // No claimed step gives wood, one bronze, two silver, and three or more gold.
    return finishes[std::clamp(claimedSteps, 0, 3)];
}

void AchievementClaims::ClearData() {
    SPrefs::DeleteKey(Keys::AchievementDataKey);
    Store::DeleteAllData();
    // Comes last, so that the user is updated after the local claims and progress are gone.
    UserManager::UpdatedUserIfRequire();
}

// ---- announcements

std::optional<std::pair<std::string, int>> AchievementClaims::newAchievement() {
    if (!Store::IsUnlocked()) return {};
    for (const AchivementProgressData& entry : all()) {
        const std::string& header = GetAchievemtCellData(entry.type)->header;
        // Begins after the claimed steps and passes over those already announced. It returns the
        // first match without marking it, so the same step comes back until AddAchievedString() is
        // called.
        for (int step = entry.claimedSteps(); step < int(entry.Claimed.size()); step++)
            if (entry.CurrentProgress >= entry.steps()[size_t(step)].AchievedTargetAmount &&
                !HasAlreadyAdded(header, step))
                return std::pair(header, step);
    }
    return {};
}

void AchievementClaims::AddAchievedString(const std::string& header, int step) {
    // Keeps the stored text from growing when a step is marked twice.
    if (HasAlreadyAdded(header, step)) return;
    SPrefs::SetString(Keys::AlreadyAchievedStringsKey,
                      SPrefs::GetString(Keys::AlreadyAchievedStringsKey) + announcementOf(header, step));
}

void AchievementClaims::SaveAllRemaingNotification() {
    // Marks just the next step of each kind. Later steps can still be announced.
    for (const AchivementProgressData& entry : all())
        if (entry.isClaimable()) AddAchievedString(GetAchievemtCellData(entry.type)->header, entry.claimedSteps());
}

}  // namespace vantorel
