#include "accounts/simulation/server.h"

#include "connection/document_store.h"
#include "engine/base/thread_pool.h"
#include "engine/scene/current_game.h"
#include "records/access/save_access.h"

using namespace vantorel;

namespace simulation {

std::string saveIdOf(const DocumentPath& path) {
    const std::string& collection = path.collection().text();
    const size_t first = collection.find('/'), last = collection.rfind('/');
    return first == last ? "" : collection.substr(first + 1, last - first - 1);
}

Server::Server(Referee& referee) : referee_(referee) {
    makeCurrent(nullptr);
    game_ = std::make_unique<Game>();
    client_ = clientOf(openDocumentStore());
}

Server::~Server() { makeCurrent(game_.get()); }

void Server::call(const Credentials& sender, const std::function<void()>& request) {
    Game* const device = makeCurrent(game_.get());
    client_->actAs(sender);
    request();
    state<ThreadPool>().step();
    makeCurrent(device);
}

Server::Found Server::get(const Credentials& sender, const std::vector<DocumentPath>& paths) {
    Found found;
    call(sender, [&] { client_->get(*client_, paths, [&](const Reply& r, const auto& all) { found = {r, all}; }); });
    return found;
}

Server::Found Server::find(const Credentials& sender, const Query& query) {
    Found found;
    call(sender, [&] { client_->find(*client_, query, [&](const Reply& r, const auto& all) { found = {r, all}; }); });
    return found;
}

Reply Server::commit(const Write& write) {
    Reply reply;
    call(write.sender,
         [&] { client_->commit(*client_, write.batch, write.unchanged, [&](const Reply& r) { reply = r; }); });
    const DocumentPath& last = write.batch.writes.back().document;
    referee_.note("    the store gets " + write.sender.deviceKey + "'s write to " + last.text() + ": " +
                  (reply ? "done" : reply.text));
    if (!reply) return reply;

    for (const Batch::Write& each : write.batch.writes)
        if (each.document.collection() == saveMappings()) checkMapping(each);
    if (const std::string saveId = saveIdOf(last); !saveId.empty()) checkSave(saveId, write);
    return reply;
}

void Server::checkMapping(const Batch::Write& write) {
    const std::string& saveId = write.document.id();
    if (write.kind == Batch::Kind::Set && !drawnIds_.insert(saveId).second)
        referee_.fail("the id " + saveId + " was drawn twice");
    if (!write.fields.contains("Google")) return;
    if (!saveOfAccount_.empty() && saveOfAccount_ != saveId)
        referee_.fail("the account has the saves " + saveOfAccount_ + " and " + saveId);
    saveOfAccount_ = saveId;
}

void Server::checkSave(const std::string& saveId, const Write& write) {
    writes_[saveId][write.sender.deviceKey]++;
    Values now;
    for (Document& document : find(write.sender, Query(saveDocuments(saveId))).value) now.merge(document.fields.map());
    const std::string where = "cloud save " + saveId;
    referee_.expectProgressKept(where, saves_[saveId], now);
    referee_.expectBalancesEarned(where, now);
    saves_[saveId] = std::move(now);
}

int Server::writesOfOthers(const std::string& saveId, const std::string& deviceKey) {
    int total = 0;
    for (const auto& [sender, count] : writes_[saveId])
        if (sender != deviceKey) total += count;
    return total;
}

}  // namespace simulation
