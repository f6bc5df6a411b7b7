/*
 * Connects script commands to the popups for gifts and bubbles. Each handler reads its arguments
 * by position and opens a popup, and addGiftCommands() registers the handlers with their help
 * texts. The chest and the box pay real rewards, while the summary and the bubble only show
 * something.
 */
#include "rewards/gifts/script_commands.h"

#include "engine/script/script.h"
#include "rewards/gifts/common_summary_animation_view.h"
#include "rewards/gifts/gift_box_rules.h"
#include "rewards/gifts/gift_open_panel.h"
#include "rewards/gifts/gifts_controller.h"
#include "rewards/gifts/random_gift_generator.h"
#include "rewards/script_commands.h"
#include "rewards/tooltip/user_action_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

// `daily` takes the same path as a real daily gift and so sets its mark too. `random` pays the
// gifts of a new truck with NoMark.
void showGiftChest(const Arguments& arguments) {
    if (arguments.either(1, "daily", "random"))
        RandomGiftGenerator::giveDailyGift();
    else
        GiftOpenPAnel::instance->Open(
            claimWithoutShowing({}, RandomGiftGenerator::GenerateGiftsForNewTruckUnlock(), NoMark), {});
}

void showGiftBox(const Arguments& arguments) {
    // The first entry is the command itself, so `gift_box 3 1` has three entries and names dish 1.
    // Without a dish, nullopt leaves the collection as it is.
    const bool hasDish = arguments.all.size() > 2;
    GiftsController::instance->Open(
        payGiftBox(int(arguments.number(1, "the number of gifts", 3)),
                   hasDish ? std::optional(int(arguments.number(2, "a dish from 0 to 3"))) : std::nullopt));
}

// The rewards start at the third entry, after the text. Nothing needs to run on closing, so the
// action is empty.
void showSummary(const Arguments& arguments) {
    CommonSummaryAnimationView::Instance->OnShowRewardCollectionSummary(arguments.at(1, "a text"),
                                                                        rewardsIn(arguments, 2), {});
}

/// The buttons answer with a toast.
void showActions(const Arguments& arguments) {
    std::vector<UserActionButton> buttons;
    for (size_t i = 2; i < arguments.all.size(); i++) {
        const std::string& name = arguments.all[i];
        // The lambda holds its own copy of the name, because a button is tapped after this
        // function has returned.
        buttons.push_back(
            {fromData<UserPossibleAction>(Data(name)), [name] { ToastMessageController::ShowToastMessage(name); }});
    }
    UserActionPopup::Instance->ShowUserActionPopup(buttons, scriptObject(arguments.at(1, "an object")));
}

}  // namespace

void addGiftCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("gift_chest random|daily", "Pays three random gifts, or a daily one, and shows them in a chest.",
                 showGiftChest);
    commands.add("gift_box [COUNT] [DISH]",
                 "Pays random gifts, 3 by default, and progress in a signature dish, and shows them in a gift box.",
                 showGiftBox);
    commands.add("summary TEXT TYPE AMOUNT...", "Shows rewards in the summary. They are not paid.", showSummary);
    commands.add("actions OBJECT ACTION...", "Shows a bubble with buttons, such as `kick` and `promote`.", showActions);
}

}  // namespace vantorel
