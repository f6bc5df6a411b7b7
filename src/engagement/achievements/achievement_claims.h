// The steps of the achievements, and which of them the player has claimed. Each kind has a few steps. A claim pays the
// next one and uses up its target, so the one after it counts from what is left.
#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/object.h"
#include "leveldata/sheets/sheet_tables.h"
#include "rewards/claim.h"

namespace vantorel {

struct AchivementProgressData {
    Achievements type{};
    int CurrentProgress = 0;      // at most the last step's target
    std::vector<bool> Claimed{};  // for each step, in order
    RECORD(AchivementProgressData, type, CurrentProgress, Claimed)

    const std::vector<AchievementTargetData>& steps() const;
    int claimedSteps() const;
    bool HasAllClaimed() const { return claimedSteps() == int(Claimed.size()); }
    const AchievementTargetData& nextStep() const;  // the last one when all are claimed
    bool isClaimable() const;
    /// Returns the targets of the claimed steps, which no longer count for the next one.
    int usedUp() const;
};

/// The record that the save has under AchievementDataKey.
struct AchievementProgressClass {
    std::string StartDate{};
    std::vector<AchivementProgressData> achivementProgressDatas{};
    RECORD(AchievementProgressClass, StartDate, achivementProgressDatas)
};

class AchievementClaims {
public:
    /// Brings the record in the save up to date, at each arrival on the map. When every step of every kind is claimed,
    /// all achievements start again.
    static void Initlized();
    /// Returns the kinds in the order of their definitions.
    static std::vector<AchivementProgressData> all();
    /// Returns them as the popup lists them: the claimable ones first and the finished ones last.
    static std::vector<AchivementProgressData> sorted();
    static bool HasClaimAvailable();

    /// Pays the next step of a kind, unless it isn't reached.
    static void Claim(Achievements, Object& flyFrom);
    /// Pays all reached steps at once. Returns null when there are none.
    static Shown claimAll(Object& flyFrom);

    static const AchievemtCellData* GetAchievemtCellData(Achievements);
    /// Returns what to do for a step, in the player's language.
    static std::string GetDescription(Achievements, int amount);
    /// Returns the trophy of a kind with this many claimed steps.
    static PictureName trophyOf(int claimedSteps);
    /// Deletes the claims and all progress. The player's document gives them back, unless they are of an earlier round.
    static void ClearData();

    // ---- announcements. A step is known by its English header and its index, and is announced only once.

    static std::optional<std::pair<std::string, int>> newAchievement();
    static void AddAchievedString(const std::string& header, int step);
    /// Marks the claimable steps, which the player has seen in the popup.
    static void SaveAllRemaingNotification();
};

}  // namespace vantorel
