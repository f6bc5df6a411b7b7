/*
 * Each request runs on the calling thread, straight against the store and with a caller marked as
 * operator. The reply and the documents then go to the thread pool, which calls back, so a
 * callback may run on another thread than the request.
 */
#include "server/operator_client.h"

#include "engine/base/guard.h"
#include "engine/base/thread_pool.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

class OperatorClient : public Documents {
public:
    explicit OperatorClient(std::shared_ptr<ServerStore> store) : store_(std::move(store)) {
        caller_.isOperator = true;
    }

    // The caller stays the operator, whatever the credentials.
    void actAs(const Credentials&) override {}
    Listening listen(const Query&, OnSnapshot) override {
        log("A client for operators can't listen to documents");
        return {};
    }

private:
    void sendGet(const std::vector<DocumentPath>& paths, FoundAll found) override {
        std::vector<StoredDocument> documents;
        const Reply reply = store_->read()->get(caller_, paths, documents);
        answer(found, reply, documents);
    }
    void sendFind(const Query& query, FoundAll found) override {
        std::vector<StoredDocument> documents;
        const Reply reply = store_->read()->find(caller_, query, documents);
        answer(found, reply, documents);
    }
    void sendCommit(Batch batch, std::vector<Document> unchanged, Done done) override {
        const Reply reply = store_->commit(caller_, batch, unchanged, nullptr);
        // The task holds copies of the callback and the reply, because this call may have returned
        // before it runs.
        state<ThreadPool>().post([=] { done(reply); });
    }
    /// A sweep reads all players, so this keeps each of them only once.
    static void answer(const FoundAll& found, const Reply& reply, std::vector<StoredDocument>& documents) {
        std::vector<Document> copies;
        for (StoredDocument& document : documents) {
            copies.push_back(*document);
            // Letting go of each document right after copying it frees its memory, unless somebody
            // else holds it. For 10,000 players, about 10,000 documents are in memory at the peak,
            // and not 20,000.
            document.reset();
        }
        state<ThreadPool>().post([=, copies = std::move(copies)] { found(reply, copies); });
    }

    std::shared_ptr<ServerStore> store_;
    Caller caller_;
};

}  // namespace

std::unique_ptr<Documents> operatorOf(std::shared_ptr<ServerStore> store) {
    return std::make_unique<OperatorClient>(std::move(store));
}

}  // namespace vantorel
