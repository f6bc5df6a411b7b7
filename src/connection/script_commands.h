// Adds the script commands of the connection to a server.
#pragma once

namespace vantorel {

void addServerCommands();

}  // namespace vantorel
