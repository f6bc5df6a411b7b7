// Lets the operators' programs work on the server's database as on a store of their own.
#pragma once
#include <memory>

#include "server/server_store.h"

namespace vantorel {

/// Creates a client that no access rule and no limit restricts. Each request blocks. It can't listen to documents.
std::unique_ptr<Documents> operatorOf(std::shared_ptr<ServerStore>);

}  // namespace vantorel
