// The panel between choosing a level and playing it: what the level asks, and which boosters help.
#pragma once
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
    int subLevel = 1;  // 4: an extra shift
    LevelState state = LevelState::Unlocked;
    enum Kind { Truck, BuildupEvent, BonusLevel } kind = Truck;
    int number = 0;  // how the event calls its level, or the bonus level its round
};

class NewLevelPanel : public Component {
    COMPONENT(NewLevelPanel, PopAnimInstance, PanelImage, LevelHeaderText, KeyOnLevel, difficulty, YellowActiveStars,
              KeyOnParts, _gemsText, targets, boosters, PlayButton, UpgradeButton, lifePrice, unlimitedLives,
              suggestion, chef, banners)
    ACTIONS(PlayGameNow, UpgradeNowClick)

    static inline const PopupRef<NewLevelPanel> instance;

    static void InitAndOpenPanel(const LevelToStart&);

    /// The last one chosen, or the next one to win when the map shows another truck now or an event's level was left.
    const LevelToStart& CurrentSelectedLevel();
    /// With the boosters that are chosen on the panel. Without a life the lives panel opens instead.
    void Start();

    void PlayGameNow();      // a due upgrade comes first
    void UpgradeNowClick();  // to the kitchen's upgrades

    Ref<PopOpenCloseAnim> PopAnimInstance;
    Ref<Image> PanelImage;
    Ref<Text> LevelHeaderText;
    Ref<Object> KeyOnLevel;  // this part has it
    Ref<Text> difficulty;
    std::vector<Ref<Object>> YellowActiveStars;  // one for each part of the level
    std::vector<Ref<Object>> KeyOnParts;         // a later one has it
    std::vector<Ref<Text>> _gemsText;            // the diamonds that it pays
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
    void SetBoosterBtns();
    void SetButtons();
    void SetPrice();  // a life, or nothing
    bool isBusy() const;

    LevelToStart chosen_{.level = 0};
    const LevelConfig* config = nullptr;  // of the level that the panel shows
    Vec2 playButtonInitialPos;
};

}  // namespace vantorel
