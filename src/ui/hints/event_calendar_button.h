// Lets info overlays and help panels offer their event's dates.
#pragma once
#include <string>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

class HintInfo;

/// A service for the events' calendar popup to provide. The default shows nothing.
class EventCalendarButton {
public:
    virtual ~EventCalendarButton() = default;
    virtual void SetStartAndEndTime(const std::string& /*start*/, const std::string& /*end*/) {}
    virtual void ActivateBtn(HintInfo*) {}  // a help panel passes null
    virtual void DeActivateBtn() {}
};

}  // namespace vantorel
