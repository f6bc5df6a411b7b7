#include "engine/base/error_log.h"

#include <climits>
#include <cstdio>
#include <ctime>
#include <utility>

#include "engine/base/guard.h"
#include "engine/base/log_times.h"

namespace engine {

namespace {

ErrorLog* current = nullptr;
bool hasTimes = false;

void increment(int& count) { count += count < INT_MAX; }

bool isPowerOfTen(int number) {
    while (number >= 10 && number % 10 == 0) number /= 10;
    return number == 1;
}

std::string errorText(std::string_view where, std::string_view what) {
    return std::string(where) + ": " + std::string(what);
}

}  // namespace

void addTimesToLog() { hasTimes = true; }

void log(std::string_view line) {
    char time[32] = "";
    if (hasTimes) {
        const std::time_t now = std::time(nullptr);
        std::tm utc{};
        std::strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%SZ ", gmtime_r(&now, &utc));
    }
    std::fprintf(stderr, "%s%.*s\n", time, int(line.size()), line.data());
}

void reportError(std::string_view where, std::string_view what) {
    if (current)
        current->add(where, what);
    else
        log("error: " + errorText(where, what));
}

ErrorLog::ErrorLog() : previous_(std::exchange(current, this)) {}
ErrorLog::~ErrorLog() {
    ErrorLog** link = &current;  // logs may end in any order
    while (*link != this) link = &(*link)->previous_;
    *link = previous_;
}

void ErrorLog::add(std::string_view where, std::string_view what) {
    increment(count_);
    last_ = errorText(where, what);
    if (auto known = countByText_.find(last_); known != countByText_.end()) {
        increment(known->second);
        if (isPowerOfTen(known->second)) log("error (" + std::to_string(known->second) + " times): " + last_);
    } else if (texts_.size() < MaxTexts && textsBySource_[std::string(where)] < MaxTextsPerSource) {
        textsBySource_[std::string(where)]++;
        countByText_[last_] = 1;
        texts_.push_back(last_);
        log("error: " + last_);
    } else {
        increment(unstored_);
        if (isPowerOfTen(unstored_)) log("error (" + std::to_string(unstored_) + " over the limit): " + last_);
    }
}

void ErrorLog::clear() {
    count_ = unstored_ = 0;
    last_.clear();
    texts_.clear();
    countByText_.clear();
    textsBySource_.clear();
}

}  // namespace engine
