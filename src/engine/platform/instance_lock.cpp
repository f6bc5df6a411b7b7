#include "engine/platform/instance_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

namespace engine {

// O_CLOEXEC: a browser that the game opens must not keep the lock.
InstanceLock::InstanceLock(const std::filesystem::path& folder)
    : handle_(::open((folder / "lock").c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0600)),
      heldByAnother_(flock(handle_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {}

InstanceLock::~InstanceLock() { close(handle_); }

}  // namespace engine
