// The script commands of the inbox.
#pragma once

namespace vantorel {

void addInboxCommands();

}  // namespace vantorel
