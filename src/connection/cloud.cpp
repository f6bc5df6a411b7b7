/*
 * Opens the run's connection to the document store and hands it to the rest of the game.
 * InitializeFirebase asks the CloudBackEnd service for a client, start() keeps it in db and runs
 * the waiting actions, and documents() returns it from then on. CloudConnection offers the same
 * state through the DocumentConnection interface. All this rests on the one
 * FirebaseCommonInitilizer in state.
 */
#include "connection/cloud.h"

#include <algorithm>

#include "connection/document_store.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/document_connection.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/service.h"
#include "engine/scene/game.h"
#include "records/documents/document_field.h"

namespace vantorel {

namespace {

FirebaseCommonInitilizer& initialiser() { return state<FirebaseCommonInitilizer>(); }

struct CloudConnection : DocumentConnection {
    bool isReady() const override { return documents(); }
    // Stays true while an attempt runs, because the state changes when the attempt ends. A failure
    // makes it false.
    bool isPending() const override { return initialiser().IsInitSuccess == FirebaseCommonInitilizer::NotInitialised; }
    bool isAway() const override { return documents() && documents()->isAway(); }
    bool hasServer() const override { return !service<CloudBackEnd>().isEmbedded(); }
    void open() override { initialiser().InitializeFirebaseAgain(); }
    void whenReady(const Mortal& owner, std::function<void()> action) override {
        FirebaseCommonInitilizer::AddFirebaseInitAction(owner, std::move(action));
    }
    // Commits the server's time to this device's document, then reads it back as ticks. `done`
    // isn't called if the write fails or the stamp isn't an integer. The connection must be ready,
    // because documents() is used without a check.
    void readTime(const Mortal& owner, std::function<void(Date)> done) override {
        const auto read = [&owner, done = std::move(done)](const Reply& written) {
            DebugClass::debug(RequestType::Update, "GetTimeFromServer");
            if (!written) return;
            documents()->get(owner, serverTimeDocument(), [done](const Reply&, const Document& time) {
                DebugClass::debug(RequestType::Read, "GetTimeFromServer");
                int64_t ticks = 0;
                if (const Data& stamp = time[ServerTimeField]; stamp.isInt()) {
                    readField(stamp, ticks);
                    done(Date{std::max<int64_t>(ticks, 0)});
                }
            });
        };
        documents()->commit(owner, Batch().set(serverTimeDocument(), {{ServerTimeField, serverTime()}}), read);
    }
};
const DefaultService<DocumentConnection, CloudConnection> connection;

}  // namespace

std::filesystem::path CloudBackEnd::localFolder() const {
    return storeFolder.empty() ? game().options.data : storeFolder;
}

void CloudBackEnd::connect(Connected connected) {
    const std::filesystem::path folder = localFolder();
    // An empty folder stays an empty path, which gives a store without a file. Appending the name
    // to it would instead give a file in the working directory.
    store_ = openDocumentStore(folder.empty() ? folder : folder / "documents.db");
    connected(clientOf(store_), "");
}

void FirebaseCommonInitilizer::InitializeFirebase(std::function<void(bool)> done) {
    if (!done) done = [](bool) {};
    if (IsInitSuccess == Ready || IsProcessRunning) return done(IsInitSuccess == Ready);

    // Set before connect(), which may call back inside the call, and not reset. A further call
    // during the attempt or after a failure therefore gets false and doesn't connect again.
    IsProcessRunning = true;
    DebugClass::DebugMessageWithColor("Initializing Firebase...", "yellow");
    try {
        service<CloudBackEnd>().connect([this, done](std::unique_ptr<Documents> documents, const std::string& error) {
            start(std::move(documents), error);
            // An exception from `done` that got as far as the catch below would mark a ready
            // connection as failed and call `done` a second time.
            guard("what follows the cloud's start", [&] { done(IsInitSuccess == Ready); });
        });
    } catch (const std::exception& error) {
        IsInitSuccess = Failed;
        DebugClass::DebugErrorMessage(std::string("Problem in fixing firebase init: ") + error.what());
        done(false);
    }
}

void FirebaseCommonInitilizer::start(std::unique_ptr<Documents> documents, const std::string& error) {
    if (!documents) {
        IsInitSuccess = Failed;
        DebugClass::DebugMessageWithColor("firebase faulted..." + error, "red");
        return;
    }
    // The documents and the state come before the signal, so that the actions it runs can already
    // use documents(). Later actions bypass the signal, so it can be cleared.
    db = std::move(documents);
    IsInitSuccess = Ready;
    DebugClass::DebugMessageWithColor("FirebaseInitSuccess", "cyan");
    OnFirebaseInit.raise();
    OnFirebaseInit.clear();
}

void FirebaseCommonInitilizer::InitializeFirebaseAgain(std::function<void(bool)> done) {
    if (!InternetConnection::IsInternetOff())
        InitializeFirebase(std::move(done));
    else if (done)
        done(false);
}

bool FirebaseCommonInitilizer::IsFirebaseInitDone() { return initialiser().IsInitSuccess == Ready; }

void FirebaseCommonInitilizer::AddFirebaseInitAction(const Mortal& owner, std::function<void()> action) {
    auto& registered = initialiser().registered_;
    std::erase_if(registered, [](const auto& known) { return !known; });
    // An owner's entry stays after its action has run, so a second action is dropped even then, as
    // long as the owner lives.
    if (std::ranges::any_of(registered, [&](const auto& known) { return known == &owner; })) return;
    registered.emplace_back(&owner);
    if (IsFirebaseInitDone())
        guard("an action for the ready cloud", action);
    else
        initialiser().OnFirebaseInit.listen(owner, std::move(action));
}

Documents* documents() { return initialiser().db.get(); }

std::string keyForStore(const std::string& key) {
    // With the server "s", the key "team" becomes "team@s"; for the store on this device it stays
    // "team".
    const std::string server = service<CloudBackEnd>().server();
    return server.empty() ? key : key + "@" + server;
}

DocumentPath serverTimeDocument() { return CollectionPath("TestTime") / platform().deviceId; }

}  // namespace vantorel
