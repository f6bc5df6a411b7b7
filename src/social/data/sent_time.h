// When other players have sent something. Their devices choose the times, and the clock of one may be ahead. A store
// corrects new messages (records/chat/message_times.h), but may hold older ones.
#pragma once
#include <cstdint>
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// Takes and returns Unix seconds. A time in the future counts as the moment when this run has first asked for it, so
/// that what arrives later comes after it.
int64_t sentTime(const std::string& sender, int64_t time);
/// Returns the Unix time from which the age of a message counts. Others' messages have the server's times and new own
/// ones the device's, so it is the earlier of the two.
int64_t timeForAges();

}  // namespace vantorel
