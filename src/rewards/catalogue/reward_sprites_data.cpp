/*
 * Answers each question about a reward type by searching one table of records from the start. A
 * type without a record still gets an answer: an empty picture, the type's own name as name and
 * description, and unlock level 0.
 */
#include "rewards/catalogue/reward_sprites_data.h"

#include <algorithm>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"

namespace vantorel {
namespace {

struct Table {
    std::vector<GivenRewardNew> rewards;
    RECORD(Table, rewards)
};

// Returns null for a type without a record, so every caller needs a fallback. The pointer leads
// into the loaded table itself and is meant for immediate use.
const GivenRewardNew* row(RewardType type) {
    const auto& rows = RewardSpritesData::RewardSprites();
    const auto found = std::ranges::find(rows, type, &GivenRewardNew::rewardType);
    return found == rows.end() ? nullptr : &*found;
}

}  // namespace

const std::vector<GivenRewardNew>& RewardSpritesData::RewardSprites() { return resource<Table>("rewards").rewards; }

PictureName RewardSpritesData::GetRewardSprite(RewardType type) const {
    const GivenRewardNew* found = row(type);
    return found ? found->RewardImage : PictureName();
}
std::string RewardSpritesData::GetRewardName(RewardType type) const {
    const GivenRewardNew* found = row(type);
    return found ? found->Name : nameOf(type);
}
std::string RewardSpritesData::countedName(RewardType type) const {
    const GivenRewardNew* found = row(type);
    // Falls back in two steps: to the plain name if there is no counted one, and from there to the
    // type's name.
    return found && !found->CountedName.empty() ? found->CountedName : GetRewardName(type);
}
std::string RewardSpritesData::GetRewardDescription(RewardType type) const {
    const GivenRewardNew* found = row(type);
    return found ? found->Description : nameOf(type);
}

int RewardSpritesData::GetBoosterUnlockedAt(RewardType type) const {
    const GivenRewardNew* found = row(type);
    return found ? found->UnlockedAtLevel : 0;
}
bool RewardSpritesData::IsBoosterUnlocked(RewardType type) const {
    // The unlock level itself counts: a booster for level 12 is available once the saved level is
    // 12.
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= GetBoosterUnlockedAt(type);
}

}  // namespace vantorel
