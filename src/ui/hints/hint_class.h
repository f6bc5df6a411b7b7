// One step of a hint sequence.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/object.h"

namespace vantorel {

struct HintClass {
    Ref<Object> obj;            // the element to point at
    bool IsCompulsory = false;  // true: a tap on the dark background doesn't close the hint
    bool WantCircle = false;    // draws a circle around the element
    Vec2 CircleScale{1, 1};
    std::string message{};  // an English text for the callout; empty for no callout
    RECORD(HintClass, obj, IsCompulsory, WantCircle, CircleScale, message)
};

}  // namespace vantorel
