// The last lines of the log, which the log viewer on testers' devices shows.
#pragma once
#include <deque>
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(LogKind, Information, Warning, Error)

/// Use state<LogLines>(). It stays empty on other devices.
class LogLines {
public:
    static constexpr size_t Most = 500;
    struct Line {
        LogKind kind;
        std::string text;
        std::string colour;  // a name such as "yellow", or empty
    };

    void add(Line);
    void clear();
    const std::deque<Line>& all() const { return lines_; }
    int changes() const { return changes_; }  // differs after each change

private:
    std::deque<Line> lines_;
    int changes_ = 0;
};

}  // namespace vantorel
