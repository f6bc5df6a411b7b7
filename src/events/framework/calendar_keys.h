// The save keys of the event calendar.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct CalendarKeys {
    SAVE_KEYS(StartDateForSignatureEvent)
};

}  // namespace vantorel
