// The testers' panel on the map. A sequence of taps on hidden buttons shows its switch, and a passcode unlocks it.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/setting.h"
#include "engine/ui/button.h"
#include "engine/ui/text_field.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

inline const Setting<std::string> TapSequence("testers.tapSequence", "",
                                              "The four hidden buttons, such as 1423, that show the tester panel's "
                                              "switch. Empty: nothing does.");
inline const Setting<std::string> Passcode("testers.passcode", "",
                                           "The number that unlocks the tester panel. Empty: nothing does.");

/// The hidden buttons on the map, and the switch that they reveal. Both exist on testers' devices only.
class TestModuleEntry : public Component {
    COMPONENT(TestModuleEntry, MyToggle)
    ACTIONS(CheckTapCode, TurnOnOffTestModule)

    static inline Ref<TestModuleEntry> instance;

    Ref<Object> MyToggle;

    void CheckTapCode(int Code);
    void TurnOnOffTestModule();  // opens the panel, or closes it

    void onWake() override;

private:
    std::string tapCodes_;
};

class TestModule : public PopOpenCloseAnim {
    COMPONENT_FROM(TestModule, PopOpenCloseAnim, InputFieldSaveLevels, InputFieldDiamonds, InputFieldCoins,
                   InputFieldCountry, InputFieldEnterPasscode, locked, unlocked, minigameCheatToggle,
                   bonusLevelCheatToggle, completeLevelToggle, adToggle, lockedSize)
    ACTIONS(OnApplyButtonClick)

    Ref<TextField> InputFieldSaveLevels, InputFieldDiamonds, InputFieldCoins, InputFieldCountry;
    Ref<TextField> InputFieldEnterPasscode;
    Ref<Object> locked, unlocked;  // what the panel shows before and after the passcode
    Ref<Toggle> minigameCheatToggle, bonusLevelCheatToggle, completeLevelToggle, adToggle;
    Vec2 lockedSize;  // of the panel, before the passcode

    void OnApplyButtonClick();  // checks the passcode first, and then stores the fields
    static void AdToggle();     // switches between the test ads and the game's own
    static void _CheatMinigameUnlockStatus(bool status);
    static void _CheatBonusLevelUnlockStatus(bool status);

    void onCreated() override;
    void onOpening() override;

private:
    void VerifyUser();
    void SaveTestSettings();
    void showLock();

    Vec2 fullSize_;
};

}  // namespace vantorel
