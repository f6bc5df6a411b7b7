/*
 * Gives the game documents that talk to a server, and keeps the choice of server in a file between
 * starts.
 */
#include "connection/server_back_end.h"

#include "connection/server_documents.h"
#include "engine/base/guard.h"
#include "engine/platform/storage.h"

namespace vantorel {

namespace {

std::filesystem::path fileIn(const std::filesystem::path& folder) { return folder / "server"; }

}  // namespace

void ServerBackEnd::connect(Connected connected) {
    auto documents = std::make_unique<ServerDocuments>(address_);
    documents->slowsFrames = slowsFrames;
    connected(std::move(documents), "");
}

bool rememberServer(const std::filesystem::path& folder, const std::optional<ServerAddress>& server) {
    return writeFile(fileIn(folder), server ? server->text() : NoServer);
}

std::optional<ServerAddress> rememberedServer(const std::filesystem::path& folder) {
    std::string text;
    // An unreadable file and the word for the store on this device give nullopt silently. Text
    // that isn't an address gives the same result but is logged.
    if (!readFile(fileIn(folder), text) || text == NoServer) return std::nullopt;
    const auto server = ServerAddress::parse(text);
    if (!server) log("The remembered server has no valid address: " + fileIn(folder).string());
    return server;
}

}  // namespace vantorel
