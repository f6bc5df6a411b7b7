#include "engagement/minigames/minigame_data.h"

#include <algorithm>
#include <utility>

#include "engagement/minigames/minigame_levels_selector.h"

namespace vantorel {
namespace {

const MiniGameMetaDataInfo* withId(const std::vector<MiniGameMetaDataInfo>& infos, int id) {
    const auto found = std::ranges::find(infos, id, &MiniGameMetaDataInfo::MiniGameID);
    return found == infos.end() ? nullptr : &*found;
}

}  // namespace

int MinigameInfoScriptable::UnlockAtLevel() const {
    const int level = MiniGameLevelsSelector::Instance().GetUnlockLevelOfMiniGame(unlockOrder);
    return level == -1 ? unlockAtLevel : level;
}

bool MiniGameMetaData::IsMiniGameExistInLocalResources(int id) const {
    return withId(MiniGameMetaDataInfos, id) != nullptr;
}

const MiniGameMetaDataInfo* MiniGameMetaData::GetMiniGameMetaDataInfo(int id) const {
    const MiniGameMetaDataInfo* own = withId(MiniGameMetaDataInfos, id);
    return own ? own : withId(ServerMiniGameMetaDataInfos, id);
}

void MiniGameMetaData::AddServerMiniGameMetaDataInfo(const MiniGameMetaData& other) {
    for (const MiniGameMetaDataInfo& info : other.MiniGameMetaDataInfos)
        if (!IsMiniGameExist(info.MiniGameID)) ServerMiniGameMetaDataInfos.push_back(info);
}

std::vector<MiniGameMetaDataInfo> MiniGameMetaData::GetMiniGameMetaDatas() const {
    std::vector<MiniGameMetaDataInfo> all = MiniGameMetaDataInfos;
    all.insert(all.end(), ServerMiniGameMetaDataInfos.begin(), ServerMiniGameMetaDataInfos.end());
    return all;
}

void MiniGameMetaData::SetMiniGamesRange() {
    std::vector<MiniGameMetaDataInfo> kept;
    for (size_t i = 0; i < MiniGameMetaDataInfos.size(); i++)
        if (setRange.x <= float(i) && float(i) <= setRange.y) kept.push_back(std::move(MiniGameMetaDataInfos[i]));
    MiniGameMetaDataInfos = std::move(kept);
}

}  // namespace vantorel
