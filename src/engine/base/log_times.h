// Puts the time before each line of the log, for programs that run for months.
#pragma once

namespace engine {

void addTimesToLog();

}  // namespace engine
