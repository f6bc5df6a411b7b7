// The records that describe mini-games and their packs. docs/minigames.md shows where their files are.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

/// A tag for designers, which no code reads.
ENUM(MiniGameSceneType, GameplayPinMiniGameSaveThePenguine = 0, GameplayPinMiniGameFindTheTreasure = 1,
     GameplayPinMiniGameSaveTheSanta = 2)

/// What the list and the popups show of a mini-game.
struct MinigameInfoScriptable {
    std::vector<RewardDataType> RewardData;
    int unlockAtLevel = 0;  // in completed sub-levels
    int unlockOrder = 0;    // its number, from 1 and without gaps; saves hold it
    PictureName MiniGameSquareButtonImage, MiniGameWideImage;
    MiniGameSceneType miniGameSceneType = MiniGameSceneType::GameplayPinMiniGameSaveThePenguine;
    RECORD(MinigameInfoScriptable, RewardData, unlockAtLevel, unlockOrder, MiniGameSquareButtonImage, MiniGameWideImage,
           miniGameSceneType)

    /// Returns the level group's value, or else unlockAtLevel. The cards and the dot read unlockAtLevel itself.
    int UnlockAtLevel() const;
};

/// Returns its name in the player's language. Those that a later pack adds have only a number.
std::string nameOfMinigame(int unlockOrder);

/// What the scene needs to run a mini-game.
struct MiniGameData {
    std::string miniGamePrefab;      // a template with an IGamePlayEvent
    std::vector<std::string> board;  // the rows of a PinBoard
    RECORD(MiniGameData, miniGamePrefab, board)
};

struct MiniGameMetaDataInfo {
    MinigameInfoScriptable MiniGameRewardScriptable;
    MiniGameData miniGameData;
    int MiniGameID = 0;  // identifies it across packs
    RECORD(MiniGameMetaDataInfo, MiniGameRewardScriptable, miniGameData, MiniGameID)
};

/// The mini-games of a pack. Its file has the name of the pack.
struct MiniGameMetaData {
    std::vector<MiniGameMetaDataInfo> MiniGameMetaDataInfos;
    // Nothing uses these two, but published packs have them.
    std::vector<MiniGameMetaDataInfo> ServerMiniGameMetaDataInfos;
    Vec2 setRange;
    RECORD(MiniGameMetaData, MiniGameMetaDataInfos, ServerMiniGameMetaDataInfos, setRange)
};

struct MiniGameLevelBundleDataInfo {
    std::string bundleName, spriteAtlasName;
    int startLevel = 0, endLevel = 0;  // in completed sub-levels
    RECORD(MiniGameLevelBundleDataInfo, bundleName, spriteAtlasName, startLevel, endLevel)

    bool isDue(int stars) const { return stars >= startLevel || stars >= endLevel; }
};

struct MiniGameLevelBundleData {
    std::vector<MiniGameLevelBundleDataInfo> miniGameLevelBundleDataInfos;
    RECORD(MiniGameLevelBundleData, miniGameLevelBundleDataInfos)
};

}  // namespace vantorel
