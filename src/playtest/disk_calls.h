// Shows tests and benchmarks whether a piece of code reads or writes files.
#pragma once
#include <cstdint>
#include <functional>

namespace vantorel {

/// Runs `work` and returns how many system calls of this thread read or wrote meanwhile. Other threads don't count.
/// Throws std::runtime_error if the kernel doesn't keep these counts.
int64_t countDiskCalls(const std::function<void()>& work);

}  // namespace vantorel
