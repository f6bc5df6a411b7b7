// Limits what each device stores and writes, and what those of one account, or the guests of one network address, do
// together. All commits of this process share it, on any thread.
#pragma once
#include <algorithm>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

#include "records/documents/stored_documents.h"
#include "server/address_limits.h"

namespace vantorel {

inline const Reply WritesTooMuch{Reply::Error::Failed, "the device writes too much"};

class DeviceStorage {
public:
    explicit DeviceStorage(const StoreLimits& limits)
        : most_(limits.deviceBytes),
          written_(limits),
          ofOthers_(limits),
          grownFrom_(double(limits.deviceBytes) * DevicesOfAddress, std::chrono::hours(24), 1) {}

    /// Counts what a commit is about to write, and by how much the documents grow. `group` names all devices
    /// that are limited together; an empty one has no limit. Returns false when the device or its group has written
    /// too much lately. The device's next commits then aren't worth deciding.
    bool mayWrite(const std::string& device, const std::string& group, size_t bytes, int64_t growth) {
        const std::lock_guard lock(mutex_);
        const Time now = std::chrono::steady_clock::now();
        if (written_.allows(device, group, now, bytes) &&
            (group.empty() || grownFrom_.allows(group, device, now, double(std::max<int64_t>(0, growth)))))
            return true;
        std::erase_if(pausedUntil_, [&](const auto& entry) { return entry.second <= now; });
        pausedUntil_[device + " " + group] = now + std::chrono::minutes(1);
        return false;
    }
    /// Counts others' documents as a whole, however little the device changes there. This has a limit of its own.
    /// Otherwise whoever makes them long, and lets the games of others change them, could keep these players from
    /// saving.
    bool mayWriteToOthers(const std::string& device, const std::string& group, size_t bytes) {
        const std::lock_guard lock(mutex_);
        return bytes == 0 || ofOthers_.allows(device, group, std::chrono::steady_clock::now(), bytes);
    }
    /// A guest who may write no more can still sign in, and then belongs to another group.
    bool isPaused(const std::string& device, const std::string& group) {
        const std::lock_guard lock(mutex_);
        const auto paused = pausedUntil_.find(device + " " + group);
        return paused != pausedUntil_.end() && paused->second > std::chrono::steady_clock::now();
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
    using Time = std::chrono::steady_clock::time_point;
    // Anybody can make up device keys. So many devices of an address may write all that they may in each hour, and
    // store it in each day, because it stays for ever. A real guest stores 10 KB for the first sixty levels.
    static constexpr int DevicesOfAddress = 5;
    // Of what may be written in an hour. The database grows until its next vacuum, and may keep the room for itself.
    static constexpr double WrittenAtOnce = .2;

    struct WrittenBytes {
        explicit WrittenBytes(const StoreLimits& limits)
            : ofDevice(limits.writtenBytesPerHour / 3600., limits.writtenBytesPerHour * WrittenAtOnce),
              ofGroup(double(limits.writtenBytesPerHour) * DevicesOfAddress, std::chrono::hours(1), WrittenAtOnce) {}

        bool allows(const std::string& device, const std::string& group, Time now, size_t bytes) {
            return ofDevice.allows(device, now, double(bytes)) &&
                   (group.empty() || ofGroup.allows(group, device, now, double(bytes)));
        }
        AddressRate ofDevice;
        SharedRate ofGroup;
    };

    const int64_t most_;
    std::mutex mutex_;
    std::unordered_map<std::string, Time> pausedUntil_;  // by device and group
    WrittenBytes written_, ofOthers_;
    SharedRate grownFrom_;  // by group
    std::unordered_map<std::string, int64_t> room_;
};

}  // namespace vantorel
