// The back-end that players share, started once in a run.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "core/online/documents.h"
#include "engine/base/signal.h"

namespace vantorel {

/// What a run connects to: the store on this device, which is there at once, until another one is provided.
class CloudBackEnd {
public:
    using Connected = std::function<void(std::unique_ptr<Documents>, const std::string& fault)>;
    virtual ~CloudBackEnd() = default;
    /// Answers on the main thread, possibly inside the call: with the documents, or with none and the reason.
    virtual void connect(Connected);
};

/// state<FirebaseCommonInitilizer>(). The boot driver starts it with InitializeFirebaseAgain.
class FirebaseCommonInitilizer {
public:
    enum State { NotInitialised, Ready, Failed };  // a failure is final for the run

    /// Starts the one attempt. `done` hears whether the back-end is ready: at once when the attempt was made before.
    void InitializeFirebase(std::function<void(bool ready)> done = {});
    /// The same, but offline it answers false and leaves the attempt for later.
    void InitializeFirebaseAgain(std::function<void(bool ready)> done = {});
    static bool IsFirebaseInitDone();

    /// Runs it when the back-end gets ready, in the order of registration; at once when it is. An owner has one action,
    /// which ends with it.
    static void AddFirebaseInitAction(const Mortal& owner, std::function<void()>);
    static void RemoveFirebaseInitAction(const Mortal& owner);

    State IsInitSuccess = NotInitialised;
    bool IsProcessRunning = false;  // an attempt was made
    std::unique_ptr<Documents> db;  // none before Ready
    /// Its fields are the values of the remote configuration. Players only read it.
    const DocumentPath remoteConfig = CollectionPath("RemoteConfiguration") / "Values";

private:
    void start(std::unique_ptr<Documents>, const std::string& fault);
    Signal<> OnFirebaseInit;
    std::vector<Ref<const Mortal>> registered_;
};

/// The documents of this run, or none while the back-end isn't ready.
Documents* documents();

/// Whoever writes the server's time here and reads it back knows it, and knows that the cloud answers.
DocumentPath serverTimeDocument();
inline constexpr const char* ServerTimeField = "myTimestamp";

}  // namespace vantorel
