/*
 * Keeps the newest 500 lines, dropping the oldest, and counts changes so viewers notice them.
 */
#include "core/diagnostics/log_lines.h"

#include <utility>

namespace vantorel {

void LogLines::add(Line line) {
    lines_.push_back(std::move(line));
    if (lines_.size() > Most) lines_.pop_front();
    changes_++;
}

void LogLines::clear() {
    lines_.clear();
    changes_++;
}

}  // namespace vantorel
