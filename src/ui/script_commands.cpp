/*
 * Lets scripts open the game's popups and read what the UI is doing. addUiCommands registers the
 * functions above it, along with short lambdas. Where a popup takes callbacks, the commands pass
 * toasts, so the tapped button leaves a visible trace. The conditions look a popup up by its path
 * and return a reason together with the result, while the values return data to the script.
 */
#include "ui/script_commands.h"

#include "core/online/internet.h"
#include "core/services/device_space.h"
#include "core/services/launch_intent.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "ui/outside_pages.h"
#include "ui/popups/app_rating.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/no_internet.h"
#include "ui/popups/no_internet_action.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/popup_size.h"
#include "ui/popups/shortage_popups.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

namespace {

/// Returns a callback that shows a toast, so that a script can see which button was tapped.
std::function<void()> toast(std::string text) {
    // The text is moved into the callback because a popup may call it long after the command and
    // its arguments are gone.
    return [text = std::move(text)] { ToastMessageController::ShowToastMessage(text); };
}

// Arguments count from 1, starting after the command's own name.
void showQuestion(const Arguments& arguments) {
    const std::string &title = arguments.at(1, "a title"), &text = arguments.at(2, "a text");
    ConfimationPopupController::instance->ShowConfimationPopUp(title, text, toast("Yes"), toast("No"));
}

void showChoice(const Arguments& arguments) {
    const std::string &title = arguments.at(1, "a title"), &text = arguments.at(2, "a text");
    std::vector<std::function<void()>> actions;
    // Button numbers start at 1, so BUTTONS = 3 gives the toasts "1", "2" and "3". Zero or less
    // gives an empty list of actions.
    for (int i = 1; i <= int(arguments.number(3, "the number of buttons")); i++)
        actions.push_back(toast(std::to_string(i)));
    DynamicConfirmationPopupController::instance->OpenPopup(title, text, actions);
}

void showNoInternet(const Arguments& arguments) {
    // "offline" is compared first because `either` tells just two words apart: here it is true for
    // "try" and false for "panel". The flag passed to PerformActionIfInternet is the only
    // difference between "offline" and "try".
    if (arguments.at(1, "try, offline or panel") == "offline")
        state<NoInternetActionPopUp>().PerformActionIfInternet(toast("Yes"), false);
    else if (arguments.either(1, "try", "panel"))
        state<NoInternetActionPopUp>().PerformActionIfInternet(toast("Yes"), true);
    else
        state<InternetConnection>().OpenNoInternetConnectionPanel(toast("OK"));
}

void showNotEnough(const Arguments& arguments) {
    // Diamonds need no numbers, so this returns before arguments 2 to 4 are read. Those are
    // required for coins alone, and they are handed to the panel before it opens.
    if (arguments.either(1, "diamonds", "coins")) return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
    NotEnoughCoinsController::instance->InitPanelData(int(arguments.number(2, "the coins owned")),
                                                      int(arguments.number(3, "the coins needed")),
                                                      int(arguments.number(4, "the diamonds for the rest")));
    NotEnoughCoinsController::instance->OpenPanel();
}

/// Returns null for a popup that is not built yet or belongs to another scene.
const PopOpenCloseAnim* findPopup(const std::string& path) {
    const Object* object = scriptObjectIfPresent(path, &PopOpenCloseAnim::componentType());
    return object ? object->get<PopOpenCloseAnim>() : nullptr;
}

// Checks in stages, so that a script that fails learns how far the popup got: not open at all,
// open but not in front, or in front but still moving. The order matters, because the later stages
// read fields of a popup that the first one has found.
ConditionResult isOpen(const std::string& path) {
    const PopOpenCloseAnim* popup = findPopup(path);
    if (!popup || !popup->isOpen()) return {false, "'" + path + "' is closed"};
    if (!popup->isPopupOn) return {false, "'" + path + "' is covered, closing or waiting for its turn"};
    // The comparison is exact, so the popup must have landed on its final scale. If popupSize
    // gives .8, a scale of .79 still counts as opening.
    return {!popup->isOpenClose && popup->MyPanel->scale == Vec2{1, 1} * popupSize(*popup->MyPanel),
            "'" + path + "' is still opening"};
}

// This is not the opposite of isOpen. While a popup is opening, both conditions are false, so a
// script should wait for the one it means.
ConditionResult isClosed(const std::string& path) {
    const PopOpenCloseAnim* popup = findPopup(path);
    return {!popup || !popup->isOpen(), "'" + path + "' has not closed"};
}

// Each link of the chain may be missing: the manager, a playing tutorial, or its current step. An
// empty Data is returned in all three cases.
Data currentTutorialStep(const std::string&) {
    const Tutorial* tutorial = TutorialManager::instance ? TutorialManager::instance->playing() : nullptr;
    const TutorialStep* step = tutorial ? tutorial->currentStep() : nullptr;
    return step ? Data(tutorial->object().id() + "/" + step->object().id()) : Data();
}

}  // namespace

// None of these lambdas captures anything, so they stay valid after this function has returned.
void addUiCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("toast TEXT", "Shows a toast.", [](const Arguments& arguments) {
        const std::string& text = arguments.at(1, "a text");
        // `toast` only builds the callback, and the second pair of parentheses runs it at once.
        toast(text)();
    });
    commands.add("question TITLE TEXT", "Asks a question. A toast shows the answer, Yes or No.", showQuestion);
    commands.add("choice TITLE TEXT BUTTONS", "Offers a choice. A toast shows the number of the button.", showChoice);
    commands.add("loading on|off", "Shows or hides the spinner.", [](const Arguments& arguments) {
        CommonLoadingObject::Instance->SetLoading(arguments.either(1, "on", "off"));
    });
    commands.add("no_internet panel|try|offline", "Opens the offline notice, or one of the popups that offer a retry.",
                 showNoInternet);
    commands.add("not_enough diamonds|coins [OWNED NEEDED DIAMONDS]", "Opens the popup for missing diamonds or coins.",
                 showNotEnough);
    commands.add("check_space MEGABYTES", "Asks for free space as a download does. A toast shows when there is enough.",
                 [](const Arguments& arguments) {
                     service<DeviceSpace>().CheckDeviceSpaceFull(arguments.number(1, "megabytes"), toast("OK"));
                 });
    commands.add("shortcut NUMBER", "Taps a launcher shortcut while the game runs.", [](const Arguments& arguments) {
        // Shortcuts and reminders share LaunchIntent::receive. This one fills in the number, while
        // the reminder command passes 0 and fills in the kind.
        state<LaunchIntent>().receive(int(arguments.number(1, "a number")), "");
    });
    commands.add("reminder KIND", "Taps a notification while the game runs.", [](const Arguments& arguments) {
        state<LaunchIntent>().receive(0, arguments.at(1, "the kind of a notification"));
    });
    commands.add("rate", "Asks for a store rating.", [](const Arguments&) { state<AppRating>().RateAndReview(); });
    commands.add("tutorials on|off", "Lets tutorials start, or treats them all as played, which is the default.",
                 [](const Arguments& arguments) { ShowTutorials.set(arguments.either(1, "on", "off")); });
    commands.addValue("tutorial:", "The ids of the playing tutorial and its step: FirstDonut/Fry.",
                      currentTutorialStep);
    commands.addCondition("open POPUP", "The popup is on the screen and its animation has ended.", isOpen);
    commands.addCondition("closed POPUP", "The popup has closed or was never opened. A covered one is not closed.",
                          isClosed);
    // RateUsScript opens the community page through the same service, so a script can check where
    // that button leads.
    commands.addValue("page:", "The address of the last web page opened.",
                      [](const std::string&) { return service<OutsidePages>().lastOpened; });
}

}  // namespace vantorel
