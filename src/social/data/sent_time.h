// When other players have sent something. Their devices choose the times, and the clock of one may be ahead. A store
// corrects new messages (records/chat/message_times.h), but may hold older ones.
#pragma once
#include <cstdint>
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// Takes and returns Unix seconds. A time far in the future counts as five minutes after the moment when this run has
/// first asked for it. So what arrives later doesn't stay above it, and messages that come one after the other keep
/// their order.
int64_t sentTime(const std::string& sender, int64_t time);

}  // namespace vantorel
