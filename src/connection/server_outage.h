// Tells features when to send what has changed while a server was away:
//
//     state<ServerOutage>().ended.listen([] { UserManager::UpdatedUserIfRequire(); });
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"

namespace vantorel {

struct ServerOutage {
    Signal<> ended;
};

}  // namespace vantorel
