// Repairs, migrates, wipes and exports players' documents, and writes to their inboxes, in a store on this computer.
// See docs/social.md.
#include <cstdio>
#include <filesystem>
#include <functional>
#include <iostream>
#include <map>
#include <string>
#include <vector>

#include "connection/document_store.h"
#include "core/platform.h"
#include "engagement/inbox/operator_mail.h"
#include "engine/base/guard.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "server/database.h"
#include "server/operator_client.h"
#include "social/operators/global_data_extractor.h"
#include "social/operators/repairs.h"

using namespace vantorel;

namespace {

// Printed, with exit code 2, when no command fits or its words are wrong. A new command needs a
// line here and a branch in executeMail, executeForAll or execute.
constexpr const char* Usage = R"(Usage: community STORE COMMAND

STORE is the file documents.db beside the save, while the game isn't running, or the
database of a server: postgresql://OPERATOR@HOST/DATABASE. libpq finds the password.

  lead PLAYER TEAM      makes the player the team's leader, and adds them if needed
  add PLAYER TEAM       adds the player to the team
  remove PLAYER TEAM    removes the player from the team
  migrate [SAVE_ID]     copies all players from the old layout, or one of them, and leaves what is there
  sweep teams           corrects who is in which team, and deletes teams without members or with a long id
  sweep players         deletes what guests have left behind who signed in to another save, and lists in records
  wipe teams            deletes all teams and their chats
  wipe chats            deletes the messages of all teams
  wipe friends          deletes all friends and private chats
  wipe players          deletes all players' records, so that a migration can start again
  forget SAVE_ID        forgets whose cloud save it is, so that nobody can load it any more
  export FILE [PLAYERS] writes the cloud saves of all players, or of the first PLAYERS, to a CSV file
  version               stores this game's version as the newest one
  letters               lists the messages in everybody's inbox
  write PLATFORM TEXT [REWARD AMOUNT]...    sends one. PLATFORM is Android or IOS, and REWARD a type such as Coin
  rewrite ID TEXT       changes the text of a message
  unsend ID             deletes a message
)";

bool isServer(const std::string& storeName) { return storeName.starts_with("postgresql://"); }

// Turns an answer that arrives over several frames into a plain return value, so that the commands
// can be written as ordinary steps. It needs the Game that main creates, because nothing arrives
// unless frames are run.
template <class T>
T await(const Answer<T>& answer) {
    std::optional<T> result;
    // The routine writes to a local variable through a reference, so this function must not return
    // before the result is there.
    run(lastingHost(), [&]() -> Routine { result = co_await answer; });
    while (!result) game().step(1. / 60);
    return *result;
}

// Anything but exactly "yes" is a no, and so is the end of the input. A script without input
// therefore deletes nothing.
bool isConfirmed(const std::string& question) {
    std::cout << question << " Type \"yes\" to go on: " << std::flush;
    std::string reply;
    return std::getline(std::cin, reply) && reply == "yes";
}

// Takes the number of changed documents, or a negative number for a refusal, and returns the exit
// code. Zero changes are a success.
int report(int count) {
    if (count < 0) return std::fprintf(stderr, "The store refused the change.\n"), 1;
    std::printf("%d documents changed.\n", count);
    return 0;
}
// Some commands answer only whether they succeeded. Success is then printed as 2 documents, and
// failure becomes -1, which the other overload reports as a refusal.
int report(bool changed) { return report(changed ? 2 : -1); }

// For single writes: success is silent, and a refusal is logged with the text of the reply.
int reportWrite(const Reply& reply) {
    if (!reply) log("The store refused the change: " + reply.text);
    return reply ? 0 : 1;
}

// ---- the inbox

/// Returns how many players have claimed each message, without those whom earlier versions have listed in it. There may
/// be a million, so a server's database counts them.
std::map<std::string, int64_t> countClaims(Documents& store, const std::string& storeName) {
    // The player's name is only needed to build a path. What is used is the collection, which is
    // the same for all players.
    const CollectionPath players = FirebaseDocumentPaths::getInboxClaims("any").collection();
    std::map<std::string, int64_t> claims;
    if (isServer(storeName)) {
        // Each document in this collection belongs to a player, and its keys are the ids of the
        // messages they have claimed. The query lists all keys and counts equal ones: from {"a",
        // "b"} and {"b"} it makes a = 1 and b = 2.
        const Rows counted =
            Database(storeName).run({"SELECT message, count(*) FROM documents, json_object_keys(body::json) AS message"
                                     " WHERE collection = $1 GROUP BY message",
                                     {players.text()}});
        for (int row = 0; row < counted.size(); row++) claims.emplace(counted.text(row, 0), counted.number(row, 1));
    } else {
        // The same count for a local file, where every player's document is read and each of its
        // keys adds one.
        for (const Document& player : await(store.find(Query(players))).value)
            for (const auto& claim : player.fields.map()) claims[claim.first]++;
    }
    return claims;
}

int listLetters(Documents& store, const std::string& storeName) {
    auto claims = countClaims(store, storeName);
    // Documents that can't be read as a message are left out of the list.
    for (const Document& document : await(store.find(Query(FirebaseDocumentPaths::GetInboxCollection()))).value)
        if (const auto message = InboxMessage::read(document))
            print(message->id() + " " + message->sendTo.front() + ", claimed by " +
                  std::to_string(int64_t(message->claimedBy.size()) + claims[message->id()]) + ": " +
                  message->messageText);
    return 0;
}

// The words are "write", the platform, the text and then pairs: in "write IOS Hello Coin 50" the
// type is at index 3 and the amount at index 4.
int writeLetter(Documents& store, const std::vector<std::string>& words) {
    InboxMessage message{.messageSendTime = Date::now().ticks, .messageText = words[2], .sendTo = {words[1]}};
    // A type or amount that can't be read doesn't end the loop. It is stored as -1 or 0, and the
    // check below compares the entries with what rewards() makes of them.
    for (size_t i = 3; i + 1 < words.size(); i += 2)
        message.messageRewardData.push_back(
            {int(enumOf<RewardType>(words[i]).value_or(RewardType(-1))), numberIn<int>(words[i + 1]).value_or(0)});
    const bool isForPlayers = words[1] == "Android" || words[1] == "IOS";
    // Three words and complete pairs make an odd number, so an even one means a reward without its
    // amount. The letter is also refused when rewards() has another number of entries than were
    // typed. The platform must be spelled exactly so: "ios" prints the usage.
    if (!isForPlayers || words.size() % 2 == 0 || message.rewards().size() != message.messageRewardData.size())
        return std::fputs(Usage, stderr), 2;
    return reportWrite(await(SendInboxMessageTo(store, message)));
}

/// Returns -1 for any other command.
int executeMail(Documents& store, const std::string& storeName, const std::vector<std::string>& words) {
    // A known command with the wrong number of words also ends in -1. It then passes through
    // executeForAll to execute, which prints the usage.
    const std::string command = words.empty() ? "" : words[0];
    if (command == "write" && words.size() >= 3) return writeLetter(store, words);
    if (command == "unsend" && words.size() == 2) return reportWrite(await(DeleteMessage(store, words[1])));
    if (command == "rewrite" && words.size() == 3) return reportWrite(await(UpdateMessage(store, words[1], words[2])));
    return command == "letters" ? listLetters(store, storeName) : -1;
}

// ---- all players

int exportSaves(Documents& store, const std::string& file, int mostPlayers) {
    // mostPlayers is 0 when the command names no number, which stands for all players.
    const CsvRows rows = await(GlobalDataExtractor::GetAllUsersGlobalData(store, mostPlayers));
    // The first row holds the headings and is there even without any saves, so no rows at all
    // means that reading failed. That is also why one is subtracted from the count below.
    if (rows.empty()) return std::fprintf(stderr, "The store can't be read.\n"), 1;
    if (!writeFile(file, CSVParser::writeCSV(rows), /*onlyForUser=*/true)) return log("Cannot write " + file), 1;
    std::printf("%zu saves exported.\n", rows.size() - 1);
    return 0;
}

// The version is that of this program, so the command has to be run from the build that is to
// count as the newest.
int WriteUpdateVersion(Documents& store) {
    const DocumentPath version = CollectionPath("UpdateVersionRoot") / "Version";
    return reportWrite(await(store.set(version, {{"Android_Version", Platform().appVersion}})));
}

/// Deletes the accounts and the device of a save id. Their next sign-in gets a new one.
int forgetOwner(Documents& store, const std::string& saveId) {
    // Only this mapping is removed. The batch doesn't touch the save itself or any other record of
    // the player.
    const DocumentPath mapping = saveMappings() / saveId;
    // Checked before the question, so that a mistyped id ends here and nobody confirms it.
    if (!await(store.get(mapping)).value.exists()) return log("There is no save " + saveId), 1;
    if (!isConfirmed("Nobody will be able to load the save " + saveId + " any more.")) return 1;
    return reportWrite(await(store.commit(Batch().remove(mapping))));
}

/// Returns -1 for any other command.
int executeForAll(Documents& store, const std::vector<std::string>& words) {
    // An optional: without a third word it holds 0, which still counts as set. Only a third word
    // that is no number leaves it empty, so "export a.csv ten" falls through to the usage while
    // "export a.csv" exports everybody.
    const auto players = words.size() == 3 ? numberIn<int>(words[2]) : 0;
    if (words[0] == "export" && (words.size() == 2 || words.size() == 3) && players)
        return exportSaves(store, words[1], *players);
    // words[0] exists here and above because main demands a command after the store.
    if (words[0] == "forget" && words.size() == 2) return forgetOwner(store, words[1]);
    return words[0] == "version" && words.size() == 1 ? WriteUpdateVersion(store) : -1;
}

// Comes last of the three, so it prints the usage for whatever none of them knows.
int execute(FirebaseTeamChatAdmin& admin, const std::vector<std::string>& words) {
    const std::string command = words.empty() ? "" : words[0], what = words.size() > 1 ? words[1] : "";
    // Such commands need exactly a player and a team. With another number of words they fall
    // through to the usage at the end.
    if (words.size() == 3) {
        if (command == "lead") return report(await(admin.changeTeamLeader(words[1], words[2])));
        if (command == "add") return report(await(admin.addUserInTeam(words[1], words[2])));
        if (command == "remove") return report(await(admin.removeUserFromTeam(words[1], words[2])));
    }
    // Without a save id `what` is empty, which means all players.
    if (command == "migrate" && words.size() <= 2) return report(await(admin.migrate(what)));
    if (command == "sweep" && what == "teams") return report(await(admin.repairTeams()));
    if (command == "sweep" && what == "players") return report(await(admin.deleteLostPlayers()));
    // Building this map deletes nothing, as each wipe runs only when its function is called. Its
    // keys are also the list of valid names, so a new kind needs just one entry.
    const std::map<std::string, std::function<Answer<int>()>> wipes = {
        {"teams", [&] { return admin.wipeTeams(); }},
        {"chats", [&] { return admin.wipeChats(); }},
        {"friends",
         [&] {
             return admin.wipe(
                 {FriendDocuments::UserGameFriendDataBase(), FriendDocuments::UserGameFriendshipDataBase()});
         }},
        {"players", [&] { return admin.wipe({FirebaseDocumentPaths::GetLBDataPath()}); }}};
    // The name is checked before the question, so only something that can really be wiped is asked
    // about.
    if (command != "wipe" || !wipes.contains(what)) return std::fputs(Usage, stderr), 2;
    if (!isConfirmed("This deletes all " + what + " in this store, for everybody.")) return 1;
    return report(await(wipes.at(what)()));
}

/// Returns null, and says why, when there is no such store.
std::unique_ptr<Documents> openStore(const std::string& name) {
    // Errors while opening are logged and become null, so main can end with exit code 1 instead of
    // an uncaught exception.
    try {
        if (isServer(name))
            return operatorOf(openServerStore({.database = name, .connections = 1, .isForOperator = true}));
        // A file must exist already, so a mistyped path ends with a message instead of being
        // opened.
        if (std::filesystem::exists(name)) return operatorOf(openDocumentStore(name));
        log("There is no " + name);
    } catch (const std::exception& error) {
        log(error.what());
    }
    return nullptr;
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    // The first word is the store and the second the command, so fewer than two can't be run.
    if (words.size() < 2) return std::fputs(Usage, stderr), 2;
    // Has to exist before the store is opened and outlive it, because await steps this game while
    // it waits for the store.
    Game game;
    const auto store = openStore(words[0]);
    if (!store) return 1;
    const std::vector<std::string> command(words.begin() + 1, words.end());
    // The three functions are tried in turn. A result of 0 or more is an exit code and ends the
    // program, while -1 means that the command belongs to a later one.
    if (const int result = executeMail(*store, words[0], command); result >= 0) return result;
    if (const int result = executeForAll(*store, command); result >= 0) return result;
    FirebaseTeamChatAdmin admin(*store);
    return execute(admin, command);
}
