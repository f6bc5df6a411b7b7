// What operators do with single documents from the command line. No access rule restricts them.
#pragma once
#include <string>

#include "server/server_store.h"

namespace vantorel {

enum class OperatorCommand { Get, Set, Remove };

/// Get prints the document's fields as JSON. Set replaces the document with the JSON on the standard input. Throws
/// std::runtime_error when it isn't done.
void runOperatorCommand(ServerStore&, OperatorCommand, const std::string& path);

}  // namespace vantorel
