// The places where ads appear. Analytics report them by their member names.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

// Gives interstitials and the banner a value for each place that asks for them. The member names
// double as data: AdsProvider keeps the banner's placement as text and GetBannedAdPopupTypes turns
// it back into a value, so renaming a member changes the reports and breaks the match with callers
// that pass the old text. In the banner list None is -1, so LevelOutOfMovesPopup is 0 and
// UserPanelSetting is 1, and a member inserted midway shifts all later values. Near twins such as
// GameQuit and GameQuitPopup are separate placements, and LevelFailed stands in both lists, so a
// bare name doesn't tell the kind of ad.
ENUM(IntertitialAdType, None, MainSceneLoad, LevelComplete, LevelFailed, LevelExit, GameExit, EndlessTreasure,
     TeamTournament, VaruFortune, TeamQuest, CookPass, StartingFlow)

/// The screen or popup that asks for the banner.
ENUM(BannedAdPopupTypes, None = -1, LevelOutOfMovesPopup, UserPanelSetting, AllBundleDownloadPopup, LikeTizzoInfoPopUp,
     BoosterBagpackPopUp, DishHarvestFirstTimePopUp, CarRaceInfoPopup, WeeklyChallengePopUp, DailyTaskMaster,
     DataDeletePopup, GameQuit, LanguageSelectPopup, LeaderBoardPopup, LevelBundleDownloadPopup, LevelEnterPopup,
     LevelQuitPopup, LightningClash_PlayerAreaPopup, MinigameDownloadPanel, PausePanel, TargetPanel,
     NewAboutProfilePopup, PickplateFreePlayPopup, SettingsPopup, SocialPopup, SpringSeasonInfoPopUp,
     KeyLeagueInfoPopup, SupportPopup, TeamTournamentInfoPopUp, TeamTreasureInfoPopUp, WatchAdPopUp, AchievementPopup,
     GameQuitPopup, BannerAdClose, UpdatePopup, WelcomeBack, MiniLogin, RateUs, PiggyBank, AllowNotification,
     AboutLeave, AboutUser, Boosterpurchase, BoosterRush, ChangeTeam, ChooseSticker, ClearChat, InviteFriends,
     FriendInviteTeamPopup, FriendRequestPopup, FrozenQuestInfo, FullLives, GameFriendChat, GrannyMission,
     VaruFortuneStart, LBInfoPopup, LeaveTeam, FreeLives, MyTeamInfo, NoAdsPopup, GetMoreStar, Alert, SearchTeam,
     CafePass, PickPlateExitAndClaim, TeamBadge, TeamQuestMain, TeamTreasureMain, EditTeamPopup, LoadingScene,
     StaringFlow, LevelSuccessPopup, FreeReward, TeamTreasureHintPopUp, Community, KeyLeagueMainPopup, StarInfoPopup,
     SpringSeasonMainPopup, PickPlateMainPopup, CandyInfoPopup, VaruFortuneStartPopup, VaruFortuneEventMainPopup,
     CommonEventLeaderboard, Spinner, EndlessTreasure, LightningClash_GamePlayStart, NotEnoughKey, OutOfMoves,
     TeamTournamentMain, DishHarvestPopup, LivesPopup, TasksPopup, PurchaseFailed, DailyReward, EditProfile,
     SpinnerInfoPopup, ShopPurchasePopup, TileMatchLoading, TileMatchBoosterPurchase, SignInSuccessPopup,
     BoosterRushMain, LikeTizzoPlayArea, CarRacePlayArea, VIPOfferNewPopupController, Inbox, MultiLangPanelController,
     Discord, FindExtraJob, MultipleSessionPopup, NotEnoughCoins, TouchMode, LevelFailed, LevelComplete, DailyQuest,
     MysteryBox, PlayTimeReward, OutOfBooster, CandyStoreNew, FreePackCoins, FreePackDiamonds, TruckDownload,
     AboutJoinTeam, VipOfferHint, CookPassLB, TeamQuestInfo, FrozenQuestMain, DiceEvent, FlowerEventStart,
     FlowerEventMain, GroceryEventStart, GroceryEventMain, ExtraChance, SaveProgress, KeyHint, FoodRush, FAQ,
     StreakHint, KitchenUpdrage, CookPassMain, CookPassPurchase, CommonReaward, TruckSelection, FeedBackPopup,
     InvitePopup, NoMoreLives, FindExtraShift, FacebookInvitePanel, CommunityInfoPopup, FindTeam, CookingHarvest,
     Daily30Min, NewsFeed, LockedPopupUpgrade, FullyUpgrade, UpgradePopup)

}  // namespace vantorel
