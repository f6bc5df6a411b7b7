// The connection to the documents that players share, for the clock and the check of the network.
#pragma once
#include <functional>
#include <optional>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/ref.h"

namespace vantorel {

/// The module `connection` provides this service. Later modules use its documents() instead.
class DocumentConnection {
public:
    virtual ~DocumentConnection() = default;
    virtual bool isReady() const { return false; }
    virtual bool isPending() const { return true; }   // no attempt to connect has ended yet
    virtual bool isAway() const { return false; }     // ready, but the server can't be reached at the moment
    virtual bool hasServer() const { return false; }  // and not only a store on this device
    virtual void open() {}                            // tries to connect, at most once in a run
    /// Runs the action when the connection is ready, or immediately if it is.
    virtual void whenReady(const Mortal& /*owner*/, std::function<void()>) {}
    /// Reads the server's time, which needs a ready connection. Calls back only when that succeeds.
    virtual void readTime(const Mortal& /*owner*/, std::function<void(Date)>) {}
};

}  // namespace vantorel
