// Reads and writes the players' documents:
//
//     SPrefs::SetInt(WheelSpins, spins);
//     UserManager::UpdatedUserIfRequire();    // publishes what has changed in the save
//
//     const auto [reply, player] = co_await UserManager::FetchUser(id);
//
// Every operation answers. While offline, switched off or locked, it answers with a failure.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "records/documents/documents.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

class UserManager {
public:
    // ---- the player's own document

    /// Takes over the document of this save id, or creates it if there is none. An unreadable one is left alone.
    static Answer<bool> CreateOrUpdateCurrentUserDetails(const std::string& userid);
    /// Writes what differs from the save. Call it after saving a value that other players see. `OnDataUpdate` is called
    /// when the comparison is done.
    static void UpdatedUserIfRequire(std::function<void()> OnDataUpdate = {});
    /// Writes what was changed in the player's own record.
    static Answer<bool> UpdateUserToServer(const Player&);
    /// Loads the player's own record, unless that was done before.
    static Answer<bool> loadCurrentUser();
    /// Removes the social network's id and photo from the document, after the player has unlinked it.
    static Answer<bool> clearSocialProfile();
    /// Deletes the document, the list of friends and the lives from others. The local data stays until
    /// GameDelegates::deleteUserDataInvoke, because the rest of the deletion may still fail.
    static Answer<bool> DeleteUserRecord(const std::string& userid);

    // ---- any player's document

    /// Writes single fields, as far as the access rules allow it.
    static Answer<bool> updateUserFields(const std::string& userId, FieldValues);
    static Answer<bool> AddUser(const Player&);  // replaces the whole document
    static Answer<bool> RemoveUser(const std::string& userId);

    /// The player is null if there is no such document, and then `reply` is still true.
    static Answer<ReadResult<Player>> FetchUser(const std::string& ID);
    /// These also add the players to AllUsers.
    static Answer<Player> GetUserFromServerByID(const std::string& UserID);
    static Answer<std::vector<Player>> GetUsersFromServerByName(const std::string& UserName);  // the exact name
    static Player GetUserFromFBUserId(const std::string& fbuserId);  // among the loaded players

    static std::string RandomName();
    static int64_t unixNow();  // for LastUpdateTime and the times of messages

    // ---- for the listeners

    /// Reads a record. A player without a name gets one.
    static Player recordOf(const Document&);
    /// Returns false if the player's own document doesn't exist, or was emptied by a deletion that has failed since.
    /// The game may have added single values to that one.
    static bool isComplete(const Document& own);
    /// Notes what the player's own document contains, so that later writes send only what differs.
    static void ownDocumentRead(const Document&);

private:
    static Routine createOrUpdate(const Mortal& host, std::string userid, Answer<bool> done);
    static Answer<bool> create(const Player&, const Document& missing);
    static void takeOver(const Player&, const Data::Map& read);

    Data::Map ownFields_;  // of the player's document, as last read or written
    int timesRead_ = 0;
    bool hasUnsent_ = false;  // a write has failed since the last one was begun
    std::string updating_;
    Answer<bool> updated_;
};

}  // namespace vantorel
