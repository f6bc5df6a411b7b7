// What the operating system says about this computer.
#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>

#include "engine/base/date.h"

namespace engine {

struct Memory {
    int total = 0, available = 0;  // megabytes (2^20 bytes), rounded up; 0: unknown
};
/// `source` has the form of /proc/meminfo.
Memory readMemory(const std::filesystem::path& source = "/proc/meminfo");

/// What the process has allocated and not freed, and what the allocator got from the system for it, in bytes.
struct HeapUse {
    int64_t used = 0, reserved = 0;
};
HeapUse heapUse();
/// Returns the memory that was freed to the system. The allocator keeps most of it otherwise. Takes some milliseconds.
void returnFreedMemory();

/// Returns the whole megabytes (10^6 bytes) that the user may still write on the folder's disk.
std::optional<double> freeMegabytes(const std::filesystem::path& folder);

/// How the system sets its clock. After a start without a network, it may be automatic and still have a wrong date.
struct TimeSetting {
    bool isAutomatic = false;     // from the network, as soon as there is one
    bool isSynchronised = false;  // that has happened
};
/// Returns nothing when the system doesn't say. Takes up to 0.5 s.
std::optional<TimeSetting> readTimeSetting();

/// Returns what a clock in the user's time zone shows at this date.
Date inLocalTime(Date utc);

}  // namespace engine
