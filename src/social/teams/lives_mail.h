// The lives that other players have sent to the player. Each is a field of the player's lives document:
// {"1767000000": "GIVER_ID:NAME"}.
#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "records/documents/documents.h"

namespace vantorel {

class LifeReqSendGetFunctionality {
public:
    /// Sends a life. Both players must be loaded.
    static Answer<bool> AddLifeRequest(const std::string& userId, const std::string& helpUserId);
    static Answer<bool> RemoveLifeRequest(const std::string& userId, int64_t time);
    static Answer<bool> RemoveLifeRequests(const std::string& userId, int maxRemoveLives);  // the oldest
    static Answer<bool> DeleteLifeRequestOf(const std::string& userId);

    /// Adds the life to a commit. `mail` is the receiver's document.
    static void addLife(Batch&, const Document& mail, const std::string& giver);
};

/// The lives that wait for the current player. state<LifeDocListener>()
class LifeDocListener : public Mortal {
public:
    struct Life {
        std::string userId, userName;  // of the giver
    };

    void ListenLivesMails();  // does nothing for a guest, or when it already listens
    void stop();
    /// Gives the player the life, and removes it from the mail. Answers false, and a toast says why, while the player
    /// has no use for it. The save remembers an accepted life until the store has removed it, so it is never offered
    /// twice, also after a kill or offline.
    bool accept(int64_t time);

    std::map<int64_t, Life> lives() const;  // by the time of sending
    bool isLoaded() const { return IsMailsLoaded; }
    Signal<> changed;

private:
    void receive(const Snapshot&);
    void removeAccepted();

    Listening listening_;
    std::string LastLoadMailUserID;
    bool IsMailsLoaded = false;
    std::map<int64_t, Life> document_;
    bool removing_ = false;
};

}  // namespace vantorel
