/*
 * Runs the popup in which the player looks at a level, picks boosters and starts it. The method
 * open stores the level in chosen_ and its definition in config before it calls the drawing
 * methods, which read them. PlayGameNow either turns to the upgrade screen or calls Start, which
 * collects the toggles into a LevelChoice and leaves payment and loading to PlayLevel. Start also
 * works when chosen_ no longer fits the session, because CurrentSelectedLevel then picks another
 * level and clears config.
 */
#include "progression/start/new_level_panel.h"

#include <algorithm>

#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/services/panel_snapshots.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "leveldata/truck_tuning.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/hud/level_pictures.h"
#include "progression/keys/game_keys.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/map/bonus_rounds.h"
#include "progression/map/level_status.h"
#include "progression/progress_keys.h"
#include "progression/start/level_start.h"
#include "progression/start/small_widgets.h"
#include "progression/truck_level_configs.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_controller.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(NewLevelPanel)

namespace {

constexpr int SubLevels = TruckData::SubLevels;
constexpr int LastLevelWithMoreApps = 10;  // later levels leave its place to the sign-in invitation

int truckOf(const LevelToStart& level) { return state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(level.level); }
/// Earlier trucks have no keys left, even if the save has lost what was won there.
bool hasKey(const LevelToStart& level, int subLevel) {
    return level.kind == LevelToStart::Truck && truckOf(level) == SPrefs::GetInt(DBKeys::LastTruckUnlocked) &&
           GameKeys::HasKeyLevel(level.level, subLevel);
}

/// The popup's frame and label for one difficulty.
struct Look {
    const char *frame, *name, *explanation;
    uint32_t outline;
};
// The kind is tested before the state, so a hard level played as a bonus round gets the look of
// the bonus round.
Look lookOf(const LevelToStart& level) {
    if (level.kind == LevelToStart::BonusLevel)
        return {"panel_popup|Coral>DeepBlue", translatable("Bonus round"),
                translatable("A random level of a random truck. Each win counts!"), 0x16357E};
    switch (level.state) {
        case LevelState::Hard:
            return {"panel_popup|Coral>Violet", translatable("Hard level"),
                    translatable("Take some boosters with you!"), 0x2E1A66};
        case LevelState::ExtraShift:
            return {"panel_popup|Coral>Teal", translatable("Extra shift"),
                    translatable("You know this truck by heart. Earn some more coins!"), 0x0C3F4C};
        default:
            return {"panel_popup", "", "", 0x6E1628};
    }
}

/// True if the tuning sends the player to the kitchen before this sub-level.
bool isUpgradeFlagged(const LevelToStart& level) {
    // A level without tuning, or with the value left unset, counts as not flagged.
    const LevelTuning* tuning = service<TruckTuning>().level(truckOf(level), level.level, level.subLevel);
    return tuning && tuning->AutoUpgradeOpen.value_or(false);
}

}  // namespace

void NewLevelPanel::onWake() {
    // This is read before setButtons first moves the button, so that the original place can be
    // restored.
    playButtonInitialPos = PlayButton->position;
    state<HeartRefillTimer>().changed.listen(*this, [this] { SetPrice(); });
    MyDB::timerExtended().listen(*this, [this](const std::string&) {
        // A closed popup needs no update, because open sets up the toggles afresh.
        if (!PopAnimInstance->isOpen()) return;
        for (const auto& booster : boosters) booster->selectWhenFree();  // a reward has just made one unlimited
    });
}

void NewLevelPanel::InitAndOpenPanel(const LevelToStart& level) {
    if (instance) instance->open(level);
}

// The counter lives in shared state and is returned by reference, so callers can change it as well
// as read it.
int& NewLevelPanel::numberOfOpenSidePanels() {
    struct SidePanels {
        int open = 0;
    };
    return state<SidePanels>().open;
}

const LevelToStart& NewLevelPanel::CurrentSelectedLevel() {
    const int truck = AlwaysAliveScript::instance->CurrentTruckIndex;
    const bool isBonus = state<StaticGameVariables>().BonusLevelOn;
    const LevelToStart::Kind usual = isBonus ? LevelToStart::BonusLevel : LevelToStart::Truck;
    // A level of the usual kind stays chosen while its truck is the current one. A level of
    // another kind stays only while the popup is on. For example, a truck level of truck 2 is
    // replaced once the player is in truck 3.
    const bool isStillWanted = chosen_.kind == usual ? truckOf(chosen_) == truck : PopAnimInstance->isPopupOn;
    if (!isStillWanted) {
        chosen_ = isBonus ? BonusRounds::randomLevel(truck) : toStart(nextLevelToPlay());
        // A null config tells Start that the toggles were set for a different level.
        config = nullptr;
    }
    return chosen_;
}

void NewLevelPanel::open(const LevelToStart& level) {
    // This check and the search for the definition come before chosen_ changes, so a refused call
    // leaves the current choice as it was.
    if (PopAnimInstance->isPopupOn || PopAnimInstance->isOpenClose) return;
    const LevelConfig* found = TruckLevelConfigs::GetLevelData(level.level, level.subLevel);
    if (!found) return;
    chosen_ = level;
    config = found;

    auto& player = *AlwaysAliveScript::instance;
    // The truck is switched before setButtons, which compares progress with the start of the
    // current truck. An event level keeps the current truck.
    if (level.kind != LevelToStart::BuildupEvent && truckOf(level) != player.CurrentTruckIndex)
        player.ChanceCurrentTruckIndex(truckOf(level));
    player.ThiscurrentLevel = level.level;  // for analytics and the pacing of ads, which ask for the chosen level
    player.SubLevel = level.subLevel;
    SPrefs::SetInt(ProgressKeys::FirstTimeUnlockedLevel, highestLevelUnlocked());

    SetLevelDetails();
    SetupLevelDifficultySpritesAndObjs();
    targets->Show(*config);
    SetBoosterBtns();
    setButtons();
    suggestion->ShowPanel(level.kind != LevelToStart::BuildupEvent);

    // The action is in place before the popup opens, and it resets the side panel count for the
    // next opening.
    PopAnimInstance->CloseAction = [] {
        numberOfOpenSidePanels() = 0;
        GameDelegates::RaiseOnLevelPanelClose();
        service<MoreAppsPanel>().CloseMoreAppsPanel();
        service<PanelSnapshots>().InitPanelCloseBalance("StartPanel", false);
    };
    PopAnimInstance->OpenPanel();
    numberOfOpenSidePanels() = suggestion->isShown() ? 1 : 0;
    GameDelegates::RaiseOnLevelPanelOpen();
    // The banner steps run at each opening, so the banners of the last one must go or they would
    // pile up.
    for (Object* old : banners->children()) destroy(*old);
    state<StartBanners>().run(*banners);
    // The count is read again here, because the open listeners and the banner steps run after it
    // was set and may have changed it.
    if (highestLevelUnlocked() <= LastLevelWithMoreApps && numberOfOpenSidePanels() == 0)
        service<MoreAppsPanel>().OpenMoreAppsPanel();
    service<PanelSnapshots>().InitPanelOpenBalance();
}

void NewLevelPanel::SetLevelDetails() {
    const auto& [level, subLevel, state, kind, number] = chosen_;
    KeyOnLevel->setActive(hasKey(chosen_, subLevel));
    stars->setActive(kind != LevelToStart::BuildupEvent);
    buildEventLogo->setActive(kind == LevelToStart::BuildupEvent);
    if (kind == LevelToStart::BonusLevel)
        LevelHeaderText->text = GetLocalizedString("Round", number);
    else if (kind == LevelToStart::BuildupEvent)
        LevelHeaderText->text = GetLocalizedString("Level : {0}", number);
    else
        LevelHeaderText->text = levelHeader({.ThiscurrentLevel = level, .SubLevel = std::min(subLevel, SubLevels)});

    // With sub-level 2 chosen, star 1 is lit, diamonds show from 2 on, and key icons can appear
    // from 3 on. The key of the chosen sub-level itself is shown by KeyOnLevel. If subLevel is
    // above SubLevels, all stars are lit and the header stays at the last sub-level.
    for (int each = 1; each <= SubLevels; each++) {
        const bool isWon = each < subLevel;
        YellowActiveStars.at(size_t(each - 1))->setActive(isWon);
        keyOnSubLevels.at(size_t(each - 1))->setActive(each > subLevel && hasKey(chosen_, each));
        Text& diamonds = *_gemsText.at(size_t(each - 1));
        const LevelConfig* definition = LevelConfig::Load(level, each);
        diamonds.text = definition ? std::to_string(definition->_gemsReward()) : "";
        // The parent is hidden too if the sub-level has no definition, so no empty diamond label
        // remains.
        diamonds.object().parent()->setActive(definition && !isWon);
    }
    auto& shines = object().need<CoinDiamondShineLevelPanel>();
    // Shines from the previous level would otherwise stay on beside the new one.
    shines.TurnOffAllShines();
    shines.TurnOnDiamondsShine(subLevel);
}

void NewLevelPanel::SetupLevelDifficultySpritesAndObjs() {
    const Look look = lookOf(chosen_);
    PanelImage->picture = look.frame;
    LevelHeaderText->outline = Colour::hex(look.outline);
    difficulty->text = GetLocalizedString(look.name);
    difficultyInfo->text = GetLocalizedString(look.explanation);
    difficultyInfo->object().parent()->setActive(false);
    // The label appears only if it has a text, and lookOf gives ordinary levels an empty name.
    difficulty->object().parent()->setActive(!difficulty->text.empty());
}

void NewLevelPanel::SetBoosterBtns() {
    const auto recommended = config->_Booster_Recommandation();
    bool isAny = false;
    for (const auto& booster : boosters) {
        // Initialize clears the selection and selectWhenFree then selects what costs nothing. In
        // the reverse order, the free boosters would end up unselected.
        booster->Initialize(false);
        booster->selectWhenFree();
        // The two values are compared as numbers, so both types must keep the same numbering. A
        // locked booster is never marked, and it doesn't make the chef point.
        const bool isThis = int(booster->BoosterType) == int(recommended) &&
                            booster->MyBoosterState() != MyBooterButton::BoosterState::Locked;
        booster->Recommended->setActive(isThis);
        isAny |= isThis;
    }
    chef->picture = isAny ? "chef#pointing" : "chef#friendly";
}

/// Hides the upgrade button from new players and in a new truck, where there is nothing to upgrade yet.
void NewLevelPanel::setButtons() {
    const int truckStart =
        state<TrucksLevelMaintain>().CurrentTruckStart(AlwaysAliveScript::instance->CurrentTruckIndex);
    const bool canUpgrade = highestLevelUnlocked() > 2 &&
                            SPrefs::GetInt(DBKeys::LastHighestLevelCompleted) != truckStart &&
                            chosen_.kind != LevelToStart::BuildupEvent;
    UpgradeButton->setActive(canUpgrade);
    // Without the upgrade button beside it, the play button moves to x = 0 and keeps its height.
    PlayButton->position = canUpgrade ? playButtonInitialPos : Vec2{0, playButtonInitialPos.y};
    SetPrice();
}

void NewLevelPanel::SetPrice() {
    lifePrice->setActive(!HeartRefillTimer::areUnlimited());
    unlimitedLives->setActive(HeartRefillTimer::areUnlimited());
}

// ---- starting the level

bool NewLevelPanel::isBusy() const {
    return Sceneloader::instance->isSceneLoading ||
           (CommonLoadingObject::Instance && CommonLoadingObject::Instance->IsLoadingActivate());
}

void NewLevelPanel::PlayGameNow() {
    if (isBusy()) return;
    // A player who can't play skips the detour and goes on to Start, where the missing life is
    // dealt with.
    if (chosen_.kind == LevelToStart::Truck && isUpgradeFlagged(chosen_) &&
        state<UpgradeAdvice>().HasEssentialAvailable() && HeartRefillTimer::canPlay()) {
        if (UiPanelOpener::Instance) UiPanelOpener::Instance->ClearAllAutoSequence();
        return UpgradeNowClick();
    }
    Start();
}

void NewLevelPanel::UpgradeNowClick() {
    // Without an upgrade controller the popup stays open, since closing it would lead nowhere.
    if (isBusy() || !UpgradeController::instance) return;
    PopAnimInstance->ClosePanel();
    UpgradeController::instance->OnUpgradeButtonClicked();
}

// Returns false if PlayLevel refuses. A gift is a booster that this start uses without taking it
// from the stock.
bool NewLevelPanel::Start(std::optional<SelectBoosterKey> gift) {
    // This call comes before chosen_ is used below, because it may replace the level. The names
    // are bound to the fields of chosen_ itself.
    const auto& [level, subLevel, state, kind, number] = CurrentSelectedLevel();
    LevelChoice choice{.ThiscurrentLevel = level,
                       .SubLevel = std::min(subLevel, SubLevels),
                       .ThisContainsKey = hasKey(chosen_, subLevel),
                       .IsExtraShiftLevel = state == LevelState::ExtraShift,
                       .IsBuildEvent = kind == LevelToStart::BuildupEvent};
    std::vector<RewardType> fromStock;
    for (const auto& booster : boosters) {
        if (!config) break;  // the boosters were selected for another level
        const PreLevelBooster& known = preLevelBooster(booster->BoosterType);
        // Each booster's entry points to its own fields in LevelChoice, so one loop can fill them
        // all.
        choice.*known.chosen = booster->IsBoosterSelected();
        choice.*known.forced = booster->IsBoosterSelected_ForceFully();
        // Both tests are needed: BoosterDeductCondition can be true for a forced booster whose
        // timer has just ended, while IsBoosterSelected is false.
        if (booster->IsBoosterSelected() && booster->BoosterDeductCondition()) fromStock.push_back(known.reward);
    }
    if (gift) {
        const PreLevelBooster& given = preLevelBooster(*gift);
        choice.*given.chosen = choice.*given.forced = true;
        // If the player had also selected the gift from a stock of 4, the stock stays at 4.
        std::erase(fromStock, given.reward);
    }
    if (!HeartRefillTimer::canPlay()) PopAnimInstance->ClosePanel();  // the lives popup opens instead
    if (!PlayLevel(choice, fromStock)) return false;
    // This is set only after a successful start, so a refusal keeps the current mode. The
    // qualifier is needed because the local name state hides the function.
    vantorel::state<StaticGameVariables>().BonusLevelOn = kind == LevelToStart::BonusLevel;
    return true;
}

}  // namespace vantorel
