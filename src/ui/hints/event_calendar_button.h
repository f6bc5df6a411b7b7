// Lets info overlays and help panels offer their event's dates.
#pragma once
#include <string>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

/// A service for the events' calendar popup to provide. The default shows nothing.
class EventCalendarButton {
public:
    virtual ~EventCalendarButton() = default;
    virtual void SetStartAndEndTime(const std::string& /*start*/, const std::string& /*end*/) {}
    virtual void ActivateBtn(Object& /*overlay*/) {}  // the button closes the overlay
    virtual void DeActivateBtn() {}
};

}  // namespace vantorel
