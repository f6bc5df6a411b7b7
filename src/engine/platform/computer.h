// What the operating system says about this computer.
#pragma once
#include <filesystem>
#include <optional>

namespace engine {

struct Memory {
    int total = 0, available = 0;  // megabytes (2^20 bytes), rounded up; 0: unknown
};
/// `source` has the form of /proc/meminfo.
Memory readMemory(const std::filesystem::path& source = "/proc/meminfo");

/// Returns the whole megabytes (10^6 bytes) that the user may still write on the folder's disk.
std::optional<double> freeMegabytes(const std::filesystem::path& folder);

/// Returns whether the system sets its clock from the network, or nothing when it doesn't say. Takes up to 0.5 s.
std::optional<bool> isTimeAutomatic();

}  // namespace engine
