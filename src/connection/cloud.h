// Connects to the online back-end, once in a run.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <vector>

#include "connection/document_store.h"
#include "engine/base/signal.h"
#include "records/documents/documents.h"

namespace vantorel {

/// The service that opens the connection. This default connects immediately to the store on this device.
class CloudBackEnd {
public:
    using Connected = std::function<void(std::unique_ptr<Documents>, const std::string& error)>;
    virtual ~CloudBackEnd() = default;
    /// Calls back on the main thread, possibly inside this call, with the documents or with null and an error.
    virtual void connect(Connected);
    /// Returns the address of the server, such as "wss://play.example.org:8443". The store on this device has none.
    virtual std::string server() const { return ""; }
    bool isEmbedded() const { return server().empty(); }
    /// Returns a client of the store on this device that no access rule restricts, or null for a server.
    std::unique_ptr<Documents> operatorClient() const { return store_ ? operatorOf(store_) : nullptr; }

    std::filesystem::path storeFolder;          // of the store on this device; empty for the save's folder
    std::filesystem::path localFolder() const;  // where that store is; empty when nothing is saved

private:
    std::shared_ptr<DocumentStore> store_;
};

/// Get it with state<FirebaseCommonInitilizer>(). The boot sequence calls InitializeFirebaseAgain.
class FirebaseCommonInitilizer {
public:
    enum State { NotInitialised, Ready, Failed };  // a failure is final for the run

    /// Makes the run's only attempt to connect. `done` gets whether the back-end is ready, immediately on later calls.
    void InitializeFirebase(std::function<void(bool ready)> done = {});
    /// Like InitializeFirebase, but while offline it reports false without using up the attempt.
    void InitializeFirebaseAgain(std::function<void(bool ready)> done = {});
    static bool IsFirebaseInitDone();

    /// Runs the action when the back-end becomes ready, or immediately if it is. Actions run in the order in which they
    /// were added. An owner can add only one, which is dropped when the owner is destroyed.
    static void AddFirebaseInitAction(const Mortal& owner, std::function<void()>);

    State IsInitSuccess = NotInitialised;
    bool IsProcessRunning = false;  // an attempt was made
    std::unique_ptr<Documents> db;  // null until Ready
    /// The fields of this read-only document are the remote configuration.
    const DocumentPath remoteConfig = CollectionPath("RemoteConfiguration") / "Values";

private:
    void start(std::unique_ptr<Documents>, const std::string& error);
    Signal<> OnFirebaseInit;
    std::vector<Ref<const Mortal>> registered_;
};

/// Returns the run's connection to the document store, or null while the back-end isn't ready.
Documents* documents();

/// Returns the save key under which to note something about this store's documents. Each server has keys of its own,
/// because the ids of its players and teams are also those of others in other stores.
std::string keyForStore(const std::string& key);

/// Write serverTime() to this document and read it back to get the server's time, or to check the connection. Each
/// device has its own, which no other can read or write.
DocumentPath serverTimeDocument();
inline constexpr const char* ServerTimeField = "myTimestamp";

}  // namespace vantorel
