// The sample players and teams that someone who plays without a server finds. They never write or answer.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/documents/documents.h"

namespace vantorel {

/// Returns the same 200 players and 10 teams each time.
Batch sampleCommunity();

/// Writes them into the store on this device, unless it has them. A server never gets them. Answers when that is done.
Answer<bool> addSampleCommunity();

}  // namespace vantorel
