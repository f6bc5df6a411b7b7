#include "server/server_store.h"

namespace vantorel {

std::unique_ptr<ServerStore> openServerStore(const ServerStoreOptions&) {
    throw std::runtime_error("the database is not supported yet");
}

}  // namespace vantorel
