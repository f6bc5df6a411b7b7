#include "rewards/catalogue/reward_sprites_data.h"

#include <algorithm>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"

namespace vantorel {
namespace {

struct Row {
    RewardType rewardType = RewardType::Coin;
    PictureName RewardImage;
    std::string Name, Description;
    int UnlockedAtLevel = 0;
    RECORD(Row, rewardType, RewardImage, Name, Description, UnlockedAtLevel)
};
struct Table {
    std::vector<Row> rewards;
    RECORD(Table, rewards)
};

const Row* row(RewardType type) {
    const auto& rows = resource<Table>("rewards").rewards;
    const auto found = std::ranges::find(rows, type, &Row::rewardType);
    return found == rows.end() ? nullptr : &*found;
}

}  // namespace

PictureName RewardSpritesData::GetRewardSprite(RewardType type) const {
    const Row* found = row(type);
    return found ? found->RewardImage : PictureName();
}
std::string RewardSpritesData::GetRewardName(RewardType type) const {
    const Row* found = row(type);
    return found ? found->Name : nameOf(type);
}
std::string RewardSpritesData::GetRewardDescription(RewardType type) const {
    const Row* found = row(type);
    return found ? found->Description : nameOf(type);
}

int RewardSpritesData::GetBoosterUnlockedAt(RewardType type) const {
    const Row* found = row(type);
    return found ? found->UnlockedAtLevel : 0;
}
bool RewardSpritesData::IsBoosterUnlocked(RewardType type) const {
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= GetBoosterUnlockedAt(type);
}

}  // namespace vantorel
