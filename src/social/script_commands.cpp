#include "social/script_commands.h"

#include "core/online/cloud.h"
#include "core/service.h"
#include "engine/script/script.h"
#include "social/data/all_users.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"

namespace vantorel {
namespace {

/// Writes to the store as another device does. This one receives it through its listeners.
void sendFromPlaymate(const Arguments& arguments) {
    const std::string &name = arguments.at(1, "a playmate's name"), &text = arguments.at(2, "a message");
    const std::shared_ptr<Documents> store = service<CloudBackEnd>().operatorClient();
    for (const GameFriend& each : state<GameFriendsManager>().userGameFriendsData.gameFriends) {
        const Player player = AllUsers::GetUserDetail(each.userID);
        if (!player || player->DisplayName != name) continue;
        run(lastingHost(), [store, each, text]() -> Routine {
            const auto path = FriendDocuments::UserGameFriendshipDataBase() / each.friendshipUniqueID;
            const auto [reply, document] = co_await store->get(path);
            auto chat = FriendDocuments::friendship(document);
            if (!chat) throw ScriptError("the chat can't be read");
            chat->add({each.userID, UserManager::unixNow(), int(MessageType::ChatType), text});
            co_await store->commit(Batch().update(path, FriendDocuments::fields(*chat)));
        });
        return;
    }
    throw ScriptError("'" + name + "' is no playmate");
}

}  // namespace

void addSocialCommands() {
    state<ScriptCommands>().add("playmate_writes NAME TEXT",
                                "Sends a private message from a playmate who plays on another device.",
                                sendFromPlaymate);
}

}  // namespace vantorel
