// Countdowns that are saved under any key. The timers of TimerKeys have another format: see MyDB.
#pragma once
#include <cstdint>
#include <string>

#include "core/store/my_db.h"
#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

class GlobalTimerScript {
public:
    static void SetTimer(const std::string& key, double minutes);
    static void SetTimer(const std::string& key, Date end);

    struct Timer {
        std::string text = "00";  // minutes and seconds, "02:03 "
        bool expired = true;
        Span left;
    };
    static Timer GetTimer(const std::string& key);
    /// Returns the end that a timer's stored text has, or the first date for any other text.
    static Date endIn(std::string_view text);
    static Span GetRemainningTime(const std::string& key);  // 0 without a timer

    static bool HasStartTime(const std::string& key) { return MyDB::HasStartTime(key); }
    static Date GetStartTime(const std::string& key) { return MyDB::GetStartTime(key); }
    static void SetStartTime(const std::string& key) { MyDB::SetStartTime(key); }
    /// The start time in ticks, or 0 when the timer was set by its end date.
    static int64_t GetStartDateTime(const std::string& key);

    /// The time until the next midnight. At midnight it is 24 hours, not 0.
    static Span GetTimer24();
};

}  // namespace vantorel
