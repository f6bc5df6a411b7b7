// A document store in a local file, for playing without a server.
#pragma once
#include <filesystem>
#include <memory>

#include "records/documents/documents.h"

namespace vantorel {

class DocumentStore;

/// Without a file, the store is kept in memory. Killing the process never corrupts the file.
std::shared_ptr<DocumentStore> openDocumentStore(const std::filesystem::path& file = {});  // throws on failure

/// Creates a client. Several clients may share a store, each acting as a different player.
std::unique_ptr<Documents> clientOf(std::shared_ptr<DocumentStore>);
/// Creates a client that no access rule restricts, for tools and sample data.
std::unique_ptr<Documents> operatorOf(std::shared_ptr<DocumentStore>);

}  // namespace vantorel
