// Finds, draws and deletes save ids:
//
//     const std::string id = co_await state<FirebaseUniqueIDManager>().CheckUniqueID_WithDeivce();
//
// Operations run one at a time. Each answers once, within 20 seconds, and at once when the device is offline. An empty
// id means that it failed. An operation on an account needs that account in Identity's credentials.
#pragma once
#include <functional>
#include <string>

#include "core/session/static_game_variables.h"
#include "engine/scene/routine.h"
#include "records/documents/documents.h"

namespace vantorel {

struct PlatformAccount {
    SignInPlatform platform = SignInPlatform::Google;
    std::string id;
};

/// state<FirebaseUniqueIDManager>()
class FirebaseUniqueIDManager : public Mortal {
public:
    /// Returns the account's save id. An account without one joins this device's save, or else gets a new id.
    Answer<std::string> ConfigureLoginWithUniqueID(const PlatformAccount&);
    /// Adds the account to a save that the caller holds, unless this device knows it to be registered. Returns the id.
    /// A tester's device then looks the account up, and logs what it finds.
    Answer<std::string> AddPlatformEntryInUniqueID(const std::string& saveId, const PlatformAccount&);
    /// Returns the save id that is bound to this device, and draws one when there is none.
    Answer<std::string> CheckUniqueID_WithDeivce();
    /// Deletes the mapping document. Nobody can reach the save afterwards, so delete its documents first.
    Answer<Reply> Delete(const std::string& saveId);

private:
    /// `body` changes the result that it is given. If it doesn't finish in time, the answer is `failure`.
    template <class T>
    Answer<T> request(T failure, std::function<Routine(Documents&, T& result)> body);

    Routine latest_;
};

}  // namespace vantorel
