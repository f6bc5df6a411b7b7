// Lets tutorials draw larger circles around things that a tall window shows larger.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// A component that shows the things below its object larger than they were designed.
class Enlargement {
public:
    virtual ~Enlargement() = default;
    virtual float enlargement() const = 0;
};

}  // namespace vantorel
