/*
 * Lets a tester unlock a panel and change the game's state with it. Taps collected by
 * TestModuleEntry reveal a switch for TestModule, whose one button first checks the passcode and
 * afterwards stores the typed values and loads the first scene. Both components share the verified
 * flag in GlobalVariable. The toggles act as soon as they are switched, while the text fields wait
 * for the button.
 */
#include "app/testers/test_module.h"

#include <optional>

#include "ads_analytics/ads/ads_ids.h"
#include "core/diagnostics/debug_class.h"
#include "core/progress/game_data_save.h"
#include "core/session/global_variable.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_selection_popup_controller.h"
#include "engine/data/data.h"
#include "progression/keys/level_jump.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TestModuleEntry)
DEFINE_COMPONENT(TestModule)

namespace {

constexpr size_t MostTapCodes = 6;

bool& isVerified() { return state<GlobalVariable>().IsPassCodeVerified; }

/// Empties the field. It then shows the stored value as its hint.
void reset(TextField& field, const std::string& stored) {
    field.set("");
    field.hint->need<Text>().text = stored;
}

// A field without a number leaves the stored amount as it is, so a tester can change one amount
// alone.
void storeAmount(const char* key, const TextField& field) {
    if (const auto amount = numberIn<int>(field.text)) SPrefs::SetInt(key, *amount);
}

}  // namespace

// ---- the way in

void TestModuleEntry::onWake() {
    firstWins(instance, *this);
    object().setActive(CheckQNL_STORE::IsTester());
    MyToggle->setActive(isVerified());
}

void TestModuleEntry::CheckTapCode(int Code) {
    if (isVerified() || Passcode.get().empty() || tapCodes_.size() >= MostTapCodes) return;
    // With the sequence 1423, the taps 1, 4, 2 and 3 match at the fourth. A wrong tap stays in the
    // string, so 1, 1, 4, 2, 3 doesn't match.
    tapCodes_ += std::to_string(Code);
    if (tapCodes_ == TapSequence.get()) MyToggle->setActive(true);
}

void TestModuleEntry::TurnOnOffTestModule() {
    auto* panel = builtPopup<TestModule>();
    panel && panel->isOpen() ? panel->ClosePanel() : getPopup<TestModule>().OpenPanel();
}

// ---- the panel

void TestModule::onCreated() {
    // Taken before showLock can shrink the panel, because this is the size to return to after
    // unlocking.
    fullSize_ = object().size;
    minigameCheatToggle->switched.listen(*this, _CheatMinigameUnlockStatus);
    bonusLevelCheatToggle->switched.listen(*this, _CheatBonusLevelUnlockStatus);
    completeLevelToggle->switched.listen(*this, [](bool on) { state<GlobalVariable>().IsCompleteThisLevel = on; });
    adToggle->switched.listen(*this, [](bool on) {
        // AdToggle reverses the stored state instead of taking a value. The comparison keeps it
        // from reversing when onOpening sets the switch to what is already stored.
        if (on != CheckQNL_STORE::isAdToggleOn()) AdToggle();
    });
}

void TestModule::onOpening() {
    const auto& switches = state<GlobalVariable>();
    minigameCheatToggle->set(switches._Cheat_MinigameUnlockAll);
    bonusLevelCheatToggle->set(switches._Cheat_bonusLevelActive);
    completeLevelToggle->set(switches.IsCompleteThisLevel);
    adToggle->set(CheckQNL_STORE::isAdToggleOn());
    reset(*InputFieldSaveLevels, std::to_string(highestLevelUnlocked()));
    reset(*InputFieldCoins, std::to_string(SPrefs::GetInt(DBKeys::GameTotalCoins)));
    reset(*InputFieldDiamonds, std::to_string(SPrefs::GetInt(DBKeys::GameTotalDiamonds)));
    reset(*InputFieldCountry, SPrefs::GetString(DBKeys::Country));
    showLock();
}

void TestModule::showLock() {
    locked->setActive(!isVerified());
    unlocked->setActive(isVerified());
    object().size = isVerified() ? fullSize_ : lockedSize;
}

void TestModule::OnApplyButtonClick() { isVerified() ? SaveTestSettings() : VerifyUser(); }

void TestModule::VerifyUser() {
    const auto typed = numberIn<int>(InputFieldEnterPasscode->text), passcode = numberIn<int>(Passcode.get());
    InputFieldEnterPasscode->set("");
    // Without a number on either side, the two optionals would compare as equal. A typed number is
    // therefore required first.
    if (CheckQNL_STORE::IsTester() && typed && typed == passcode) {
        isVerified() = true;
        return showLock();
    }
    ClosePanel();
    // A wrong number hides the switch too, while an entry that isn't a number just closes the
    // panel.
    if (typed && TestModuleEntry::instance) TestModuleEntry::instance->MyToggle->setActive(false);
}

void TestModule::SaveTestSettings() {
    const std::string& levelText = InputFieldSaveLevels->text;
    const auto level = numberIn<int>(levelText);
    // An empty field passes and means no jump. For "abc", value_or gives 0, which is refused like
    // a typed 0, before anything is stored or the input is disabled.
    if (!levelText.empty() && level.value_or(0) < 1)
        return ToastMessageController::ShowToastMessage("That isn't a level");

    MyInputController::DisableInputs();  // until the title has opened
    if (!InputFieldCountry->text.empty()) SPrefs::SetString(DBKeys::Country, InputFieldCountry->text);
    storeAmount(DBKeys::GameTotalDiamonds, *InputFieldDiamonds);
    storeAmount(DBKeys::GameTotalCoins, *InputFieldCoins);
    if (level) JumpToLevel(*level);
    Sceneloader::instance->LoadFirstScene();
}

void TestModule::AdToggle() {
    // On a device that isn't a tester's the result is false, whatever the state was.
    CheckQNL_STORE::setAdToggle(CheckQNL_STORE::IsTester() && !CheckQNL_STORE::isAdToggleOn());
    if (auto& ads = state<AdsIDs>(); !ads.FinalAppID.empty()) ads.ChoosePlatformAD_IDs();
}

void TestModule::_CheatMinigameUnlockStatus(bool status) {
    state<GlobalVariable>()._Cheat_MinigameUnlockAll = status;
    if (auto* minigames = builtPopup<MinigameSelectionPopupController>()) minigames->FillMinigameSelectionPopupData();
}

void TestModule::_CheatBonusLevelUnlockStatus(bool status) { state<GlobalVariable>()._Cheat_bonusLevelActive = status; }

}  // namespace vantorel
