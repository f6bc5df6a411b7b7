/*
 * Lets scripts trigger rewards, popups, ticket flights, offers and version changes by command.
 * addRewardCommands ties each command's usage text to a handler, which reads its arguments by
 * position, converts names to enum values with fromData and calls the same code as the game.
 * Parameters start at index 1, and lists of rewards go through rewardsIn, which takes everything
 * from a given index to the end.
 */
#include "rewards/script_commands.h"

#include "core/platform.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "leveldata/content/published_version.h"
#include "leveldata/content/scripted_content_server.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "rewards/claim.h"
#include "rewards/gifts/script_commands.h"
#include "rewards/popups/truck_complete_new_script.h"
#include "rewards/random/random_rewards.h"
#include "rewards/tickets/event_tickets.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/common_panel_handler.h"

namespace vantorel {

// For `claim BOX HEADER Coin 50 Diamond 2` the call starts at 3: it reads Coin with the amount at
// 4, then Diamond with the amount at 6. If no arguments are left, the result is empty. Fractions
// of an amount are cut off by the conversion to int.
std::vector<RewardDataType> rewardsIn(const Arguments& arguments, size_t from) {
    std::vector<RewardDataType> rewards;
    for (size_t i = from; i < arguments.all.size(); i += 2)
        rewards.push_back({fromData<RewardType>(Data(arguments.all[i])), int(arguments.number(i + 1, "an amount"))});
    return rewards;
}

namespace {

void claimInBox(const Arguments& arguments) {
    claim(
        {.header = arguments.at(2, "a header"), .box = fromData<RewardBoxType>(Data(arguments.at(1, "a kind of box")))},
        rewardsIn(arguments, 3), NoMark);
}

// Doubling by an ad is always offered here. A COUNT of 4 gives 3 rewards, as
// GenerateRandomRewardBox lowers it.
void claimRandomBox(const Arguments& arguments) {
    GenerateRandomRewardBox(fromData<RewardBoxType>(Data(arguments.at(1, "a kind of box"))),
                            int(arguments.number(2, "a count")), fromData<giftType>(Data(arguments.at(3, "a group"))),
                            true, translatable("Mystery Box"));
}

void claimFlying(const Arguments& arguments) {
    claim({.flyFrom = &scriptObject(arguments.at(1, "an object"))}, rewardsIn(arguments, 2), NoMark);
}

// The rewards are optional: with only an object and a text, rewardsIn starts past the end and the
// tooltip gets an empty list.
void showInfo(const Arguments& arguments) {
    CommonPanelHandler::instance->MessageRewardInfoPopup->OnShowPopUpInformation(
        scriptObject(arguments.at(1, "an object")),
        {.text = arguments.at(2, "a text"), .rewards = rewardsIn(arguments, 3)});
}

// The payout is made before Open is called, because Open expects gifts that are already stored.
// The truck shown is the last one unlocked; the command can't choose another.
void showTruckGifts(const Arguments& arguments) {
    TruckCompleteNewScript::instance->Open(claimWithoutShowing({}, rewardsIn(arguments, 1), NoMark), {});
}

void showBubble(const Arguments& arguments) {
    const auto side = fromData<BubbleSide>(Data(arguments.at(2, "a side")));
    RewardPopController::ViewRewardsInfo(rewardsIn(arguments, 3), scriptObject(arguments.at(1, "an object")), side);
}

// Calls TickMove directly, so the level, sign-in and season pass conditions of EventTickets::take
// don't apply to these tickets.
void flyTickets(const Arguments& arguments) {
    std::vector<RewardType> tickets;
    for (size_t i = 2; i < arguments.all.size(); i++) tickets.push_back(fromData<RewardType>(Data(arguments.all[i])));
    EventTicketFlights::instance->TickMove(tickets, fromData<TicketPace>(Data(arguments.at(1, "a pace"))));
}

void openOffer(const Arguments& arguments) {
    const auto type = fromData<AutoOpenOfferType>(Data(arguments.at(1, "an offer")));
    const AutoOpenOffer* offer = state<AutoOpenOffers>().find(type);
    // An unknown offer is an error, while a known one that has nothing to show now is passed over
    // silently.
    if (!offer) throw ScriptError("no feature has this offer");
    if (auto* panel = offer->wanted()) panel->InitialPanelOpenCall([] {});
}

// "installed" changes the version that the platform object reports, and "published" replaces the
// whole version file on the scripted content server with JSON such as {"version":"2.0"}.
void setVersion(const Arguments& arguments) {
    const std::string& version = arguments.at(2, "a version");
    if (arguments.either(1, "installed", "published"))
        platform().appVersion = version;
    else
        scriptedContentServer().files[contentUrl(PublishedVersion::FileName)] =
            Data(Data::Map{{"version", version}}).toJson();
}

}  // namespace

// The order of words in each usage text must match the indices that its handler reads, so change
// both together.
void addRewardCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("claim BOX HEADER TYPE AMOUNT...", "Pays rewards and shows them in a box.", claimInBox);
    commands.add("random_box BOX COUNT GROUP", "Pays random rewards in a box. GROUP is a giftType, such as Dice.",
                 claimRandomBox);
    commands.add("fly OBJECT TYPE AMOUNT...", "Pays rewards that fly from the object to their counters.", claimFlying);
    commands.add("bubble OBJECT SIDE TYPE AMOUNT...", "Shows rewards in a bubble. SIDE of it faces the object.",
                 showBubble);
    commands.add("tickets PACE TYPE...", "Flies tickets to the events' buttons, Overlapping or OneByOne.", flyTickets);
    commands.add("offer TYPE", "Opens this AutoOpenOfferType alone, if it has something to offer.", openOffer);
    commands.add("version installed|published VERSION",
                 "Sets the version of this game until the next restart, or the newest one on the content server.",
                 setVersion);
    commands.add("info OBJECT TEXT [TYPE AMOUNT...]", "Shows a tooltip at the object.", showInfo);
    commands.add("truck_gifts TYPE AMOUNT...", "Pays rewards and shows them as a new truck's gifts.", showTruckGifts);
    addGiftCommands();
}

}  // namespace vantorel
