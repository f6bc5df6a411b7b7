// The lives that other players have sent to the player. Each is a field of the player's lives document:
// {"1767000000": "GIVER_ID:NAME"}.
#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "core/online/documents.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"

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

/// The lives of the current player, kept up to date. state<LifeDocListener>()
class LifeDocListener : public Mortal {
public:
    struct Life {
        std::string userId, userName;  // of the giver
    };

    void ListenLivesMails();  // does nothing for a guest, or when it already listens
    void stop();
    /// Adds the life to the player's and removes it from the mail. It stays there, and a toast says why, while the
    /// player has no use for it.
    void accept(int64_t time);
    int GetLivesDocDataCount() const { return int(lives.size()); }

    std::map<int64_t, Life> lives;  // by the time of sending
    Signal<> changed;

private:
    void receive(const Snapshot&);

    Listening listening_;
    std::string LastLoadMailUserID;
};

}  // namespace vantorel
