// Limits what each device stores and writes. All commits of this process share it, on any thread.
#pragma once
#include <chrono>
#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

#include "records/documents/stored_documents.h"
#include "server/address_limits.h"

namespace vantorel {

class DeviceStorage {
public:
    explicit DeviceStorage(const StoreLimits& limits)
        : most_(limits.deviceBytes), written_(limits.writtenBytesPerHour / 3600., limits.writtenBytesPerHour) {}

    /// Counts what a commit is about to write. Returns false when the device has written too much lately.
    bool mayWrite(const std::string& device, size_t bytes) {
        const std::lock_guard lock(mutex_);
        return written_.allows(device, std::chrono::steady_clock::now(), double(bytes));
    }

    /// Whether the device's documents may grow before the database adds them up again. That takes a while, and most
    /// commits add a few bytes.
    bool mayGrow(const std::string& device, int64_t bytes) {
        const std::lock_guard lock(mutex_);
        const auto room = room_.find(device);
        if (room == room_.end() || room->second < bytes) return false;
        room->second -= bytes;
        return true;
    }
    /// Call it when they have been added up. The device may use as many processes.
    void setStored(const std::string& device, int64_t bytes) {
        constexpr size_t MostKnown = 100'000;
        constexpr int MostProcesses = 10;
        const std::lock_guard lock(mutex_);
        if (room_.size() > MostKnown) room_.clear();
        room_[device] = (most_ - bytes) / MostProcesses;
    }

private:
    const int64_t most_;
    std::mutex mutex_;
    AddressRate written_;
    std::unordered_map<std::string, int64_t> room_;
};

}  // namespace vantorel
