// What the guide needs to know about the running level.
#pragma once
#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// A service that the module levelplay provides.
class GuidedLevel {
public:
    virtual ~GuidedLevel() = default;
    virtual bool isRunning() const { return false; }
    virtual bool isIntroOver() const { return false; }
    virtual void setInstantCooking(bool) {}
};

}  // namespace vantorel
