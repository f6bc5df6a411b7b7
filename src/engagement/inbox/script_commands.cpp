/*
 * Adds the script command that sends a letter. It builds the message from the arguments, takes the
 * operator's client from the cloud and sends in a routine of its own, without waiting for the
 * answer.
 */
#include "engagement/inbox/script_commands.h"

#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/platform.h"
#include "engagement/inbox/operator_mail.h"
#include "engine/script/script.h"
#include "rewards/script_commands.h"

namespace vantorel {
namespace {

void sendMail(const Arguments& arguments) {
    InboxMessage message{.messageSendTime = GameUtilities::Now().ticks,
                         .messageText = arguments.at(1, "a text"),
                         .sendTo = {"Android"},
                         .version = platform().appVersion};
    // Pairs of type and amount start at argument 2; without them the letter has no rewards.
    for (const RewardDataType& reward : rewardsIn(arguments, 2))
        message.messageRewardData.push_back({int(reward.rewardType), reward.Amount});
    const std::shared_ptr<Documents> store = service<CloudBackEnd>().operatorClient();
    // Thrown before the routine starts, so the script itself gets the error.
    if (!store) throw ScriptError("only the store on this device takes letters from a script");
    run(lastingHost(), [store, message]() -> Routine { co_await SendInboxMessageTo(*store, message); });
}

}  // namespace

void addInboxCommands() {
    state<ScriptCommands>().add("operator_writes TEXT [TYPE AMOUNT]...",
                                "Sends a message with these rewards to everybody's inbox.", sendMail);
}

}  // namespace vantorel
