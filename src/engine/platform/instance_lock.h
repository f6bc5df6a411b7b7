// Keeps a second process from running on the same data folder.
#pragma once
#include <filesystem>

namespace engine {

/// The system releases the lock when the process ends, even when it is killed.
class InstanceLock {
public:
    explicit InstanceLock(const std::filesystem::path& folder);  // never waits
    ~InstanceLock();
    InstanceLock(const InstanceLock&) = delete;
    InstanceLock& operator=(const InstanceLock&) = delete;

    /// Also false on a disk that supports no locks, so that the game still starts there.
    bool heldByAnother() const { return heldByAnother_; }

private:
    int handle_;
    bool heldByAnother_;
};

}  // namespace engine
