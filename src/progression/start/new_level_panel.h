// The start popup, which shows a level's goals and lets the player select boosters.
#pragma once
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "progression/start/level_target_info.h"
#include "progression/start/my_booter_button.h"
#include "progression/upgrades/upgrade_level_panel_shortcut.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

ENUM(LevelState, Locked = 0, Unlocked = 1, Hard = 2, FullyCompleted = 3, ExtraShift = 4)

struct LevelToStart {
    int level = 1;
    int subLevel = 1;  // 4 means an extra shift
    LevelState state = LevelState::Unlocked;
    enum Kind { Truck, BuildupEvent, BonusLevel } kind = Truck;
    int number = 0;  // the level's number in its event, or the bonus level's round
};

class NewLevelPanel : public Component {
    COMPONENT(NewLevelPanel, PopAnimInstance, PanelImage, LevelHeaderText, KeyOnLevel, difficulty, difficultyInfo,
              stars, buildEventLogo, YellowActiveStars, keyOnSubLevels, _gemsText, targets, boosters, PlayButton,
              UpgradeButton, lifePrice, unlimitedLives, suggestion, chef, banners)
    ACTIONS(PlayGameNow, UpgradeNowClick)

    static inline const PopupRef<NewLevelPanel> instance;

    static void InitAndOpenPanel(const LevelToStart&);
    /// Only one thing at a time stands beside the popup: a suggested upgrade, a StartSidePanel or an offer, in this
    /// order. Each of them adds 1 while it is shown.
    static int& numberOfOpenSidePanels();

    /// Returns the last chosen level. Returns the next level or bonus round instead if the map now shows another truck,
    /// or if the popup of an event's level was closed.
    const LevelToStart& CurrentSelectedLevel();
    const LevelToStart& shownLevel() const { return chosen_; }
    /// Starts the level with the selected boosters. If the player has no life, the lives popup opens instead.
    /// The `gift` booster is switched on as well, and takes nothing from the stock. Returns whether the level starts.
    bool Start(std::optional<SelectBoosterKey> gift = {});

    void PlayGameNow();      // leads to the upgrade screen first if an upgrade is essential
    void UpgradeNowClick();  // opens the upgrade screen
    void SetBoosterBtns();   // resets the toggles to the stock in the save

    Ref<PopOpenCloseAnim> PopAnimInstance;
    Ref<Image> PanelImage;
    Ref<Text> LevelHeaderText;
    Ref<Object> KeyOnLevel;  // shown if this sub-level gives the key
    Ref<Text> difficulty, difficultyInfo;
    Ref<Object> stars, buildEventLogo;           // a level of the build-up event has the logo in place of the stars
    std::vector<Ref<Object>> YellowActiveStars;  // one for each sub-level
    std::vector<Ref<Object>> keyOnSubLevels;     // marks the later sub-level that gives the key
    std::vector<Ref<Text>> _gemsText;            // the diamonds that a win pays
    Ref<LevelTargetInfoDisplayer> targets;
    std::vector<Ref<MyBooterButton>> boosters;  // in the order of SelectBoosterKey
    Ref<Object> PlayButton, UpgradeButton;
    Ref<Object> lifePrice, unlimitedLives;  // on the play button
    Ref<UpgradeLevelPanelShortcut> suggestion;
    Ref<Image> chef;
    Ref<Object> banners;  // see StartBanners

    void onWake() override;

private:
    void open(const LevelToStart&);
    void SetLevelDetails();
    void SetupLevelDifficultySpritesAndObjs();
    void setButtons();
    void SetPrice();  // shows the cost of a life, or that lives are unlimited
    bool isBusy() const;

    LevelToStart chosen_{.level = 0};
    const LevelConfig* config = nullptr;  // the definition of the level that is shown
    Vec2 playButtonInitialPos;
};

}  // namespace vantorel
