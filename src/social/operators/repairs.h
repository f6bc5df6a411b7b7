// Repairs and wipes of the documents that players share. They need a client without access rules: see operatorOf.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/documents/documents.h"

namespace vantorel {

class FirebaseTeamChatAdmin {
public:
    explicit FirebaseTeamChatAdmin(Documents& store) : store_(store) {}

    // Each answers whether it has changed anything.
    Answer<bool> changeTeamLeader(const std::string& userId, const std::string& teamId);  // also adds the player
    Answer<bool> addUserInTeam(const std::string& userId, const std::string& teamId);
    Answer<bool> removeUserFromTeam(const std::string& userId, const std::string& teamId);

    /// Makes all teams and players agree about who is in which team. Deletes teams without members, and those with so
    /// long an id that no query finds their members. No game draws one, but earlier servers accepted any.
    Answer<int> repairTeams();
    /// Deletes the saves that nobody holds, with all that their players have stored, and lists that earlier versions
    /// let players put into their records. Also takes deleted players off the lists of their playmates. Answers with
    /// the number of changed documents.
    Answer<int> deleteLostPlayers();
    /// Deletes all documents of the collections, and answers with their number.
    Answer<int> wipe(std::vector<CollectionPath>);
    Answer<int> wipeChats();  // of the teams
    Answer<int> wipeTeams();  // with their chats
    /// Moves all players, or only one, from the old layout: see migration.h.
    Answer<int> migrate(const std::string& onlySaveId = "");

private:
    Answer<int> wipeWithChats(std::vector<CollectionPath>);
    Answer<bool> changeMembers(const std::string& userId, const std::string& teamId, bool joins, bool leads);

    Documents& store_;
};

}  // namespace vantorel
