// The documents in one file on this device, for a game without a server.
#pragma once
#include <filesystem>
#include <memory>

#include "core/online/documents.h"

namespace vantorel {

class DocumentStore;

/// Without a file the store lives in memory. It is never emptied, and a process that is killed leaves it whole.
std::shared_ptr<DocumentStore> openDocumentStore(const std::filesystem::path& file = {});  // throws when it cannot

/// One client of it. Several clients may share one store, each acting as another player.
std::unique_ptr<Documents> clientOf(std::shared_ptr<DocumentStore>);

}  // namespace vantorel
