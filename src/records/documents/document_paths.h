// Where the documents of players, teams, chats and mail are kept.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

struct FirebaseDocumentPaths {
    static CollectionPath GetLBDataPath() { return root() / "LBDataNewTST"; }  // the players
    static DocumentPath GetLBUserData(const std::string& userID) { return GetLBDataPath() / userID; }
    /// Has a field for each player who has opened the profile. A player's own ViewedUsers lists them.
    static DocumentPath getLBVisitors(const std::string& userID) { return root() / "LBVisitors" / userID; }
    /// Remembers how often the player has posted what pays coins to others. Only the store uses it.
    static DocumentPath getPayingMessages(const std::string& userID) { return root() / "PayingMessages" / userID; }
    static DocumentPath GetOldLBUser(const std::string& userID) { return root() / "LBData" / userID; }

    static CollectionPath GetLBTeamPath() { return root() / "LBTeam"; }
    static DocumentPath GetLBTeamData(const std::string& teamID) { return GetLBTeamPath() / teamID; }

    static CollectionPath GetLBTeamChatPath() { return root() / "LBChat"; }
    static DocumentPath GetLBTeamChatHistoryRoot(const std::string& teamID) { return GetLBTeamChatPath() / teamID; }
    static CollectionPath GetLBTeamChatHistory(const std::string& teamID) {
        return GetLBTeamChatHistoryRoot(teamID) / "Messages";
    }
    /// One sender's messages in a team's chat.
    static DocumentPath GetChatUserDoc(const std::string& teamID, const std::string& userID) {
        return GetLBTeamChatHistory(teamID) / userID;
    }

    static CollectionPath getLBLives() { return root() / "LBLivesData"; }
    static DocumentPath GetLBLifeUserData(const std::string& userID) { return getLBLives() / userID; }
    static CollectionPath GetInboxCollection() { return root() / "Inbox"; }
    static DocumentPath GetInboxDocument(const std::string& messageID) { return GetInboxCollection() / messageID; }
    /// Has a field for each message whose rewards the player has claimed. The player's view of claimedBy shows it.
    static DocumentPath getInboxClaims(const std::string& userID) { return root() / "InboxClaims" / userID; }
    static DocumentPath GetSpinJackpotUserRoot() { return CollectionPath("FBLeaderBoardNew") / "SpinRootData"; }

    /// The global chat. No screen uses it yet.
    static CollectionPath GetGlobalChatCollection() {
        return CollectionPath("GlobalChatDataBase") / "GlobalChatDocumentData" / "GlobalChatMessagesData";
    }
    static DocumentPath GetGlobalChatUserDoc(const std::string& chatUserID) {
        return GetGlobalChatCollection() / chatUserID;
    }

private:
    static DocumentPath root() { return CollectionPath("FBLeaderBoardNew") / "LeaderBoard"; }
};

}  // namespace vantorel
