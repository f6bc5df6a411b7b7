// Lets the popup for full lives offer the season pass, which raises their limit.
#pragma once
#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// A service that the season pass provides. The default offers nothing.
class SeasonPassOffer {
public:
    virtual ~SeasonPassOffer() = default;
    virtual bool isOffered() const { return false; }
    virtual void open() {}
};

}  // namespace vantorel
