// The parts of the inbox that run without its popup.
#pragma once

namespace vantorel {

void startInbox();

}  // namespace vantorel
