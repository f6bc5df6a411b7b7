/*
 * Writes escaped lines to the standard streams and passes reported errors to the newest living
 * ErrorLog, or straight to the log if there is none. The living ErrorLogs form a linked list from
 * `current` through `previous_`. An ErrorLog logs a text when it first stores it, and after that
 * only when its count reaches a power of ten, so a repeating error can't flood the output.
 */
#include "engine/base/error_log.h"

#include <climits>
#include <cstdio>
#include <ctime>
#include <utility>

#include "engine/base/guard.h"
#include "engine/base/log_times.h"
#include "engine/base/utf8.h"

namespace engine {

namespace {

ErrorLog* current = nullptr;
bool hasTimes = false;

// Stops at INT_MAX, since overflow of a signed int is undefined.
void increment(int& count) { count += count < INT_MAX; }

// Strips zeros from the end: 100 ends at 1, but 120 ends at 12.
bool isPowerOfTen(int number) {
    while (number >= 10 && number % 10 == 0) number /= 10;
    return number == 1;
}

/// JSON has line breaks between its values, and errors can take several lines.
bool isObeyedByTerminals(char32_t letter) {
    const auto isIn = [&](char32_t first, char32_t last) { return first <= letter && letter <= last; };
    return (letter < U' ' && letter != U'\n' && letter != U'\t') || isIn(0x7F, 0x9F) || letter == 0x61C ||
           isIn(0x200E, 0x200F) || isIn(0x2028, 0x202E) || isIn(0x2066, 0x2069);
}

void writeLine(std::FILE* file, std::string_view time, std::string_view text) {
    std::string line(time);
    while (!text.empty()) {
        const auto [letter, length] = firstLetter(text);
        if (isObeyedByTerminals(letter)) {
            // Holds a backslash, the u, four digits and the final zero. Four digits are enough
            // because no letter escaped here lies above 0x2069.
            char escape[8];
            std::snprintf(escape, sizeof escape, "\\u%04x", unsigned(letter));
            line += escape;
        } else {
            line += text.substr(0, length);
        }
        text.remove_prefix(length);
    }
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), file);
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
    writeLine(stderr, time, line);
}

void print(std::string_view line) { writeLine(stdout, "", line); }

void reportError(std::string_view where, std::string_view what) {
    if (current)
        current->add(where, what);
    else
        log("error: " + errorText(where, what));
}

ErrorLog::ErrorLog() : previous_(std::exchange(current, this)) {}
ErrorLog::~ErrorLog() {
    // `link` points to the pointer that leads to a log, so removing the newest log and one further
    // down the list works the same way.
    ErrorLog** link = &current;  // logs may end in any order
    while (*link != this) link = &(*link)->previous_;
    *link = previous_;
}

void ErrorLog::add(std::string_view where, std::string_view what) {
    increment(count_);
    last_ = errorText(where, what);
    if (auto known = countByText_.find(last_); known != countByText_.end()) {
        increment(known->second);
        // The first occurrence was logged when the text was stored, so this logs the 10th, the
        // 100th and so on.
        if (isPowerOfTen(known->second)) log("error (" + std::to_string(known->second) + " times): " + last_);
    } else if (texts_.size() < MaxTexts && textsBySource_[std::string(where)] < MaxTextsPerSource) {
        // Only stored texts use up a source's share; repeats don't.
        textsBySource_[std::string(where)]++;
        countByText_[last_] = 1;
        texts_.push_back(last_);
        log("error: " + last_);
    } else {
        // These texts are not remembered, so a repeat of one counts here again.
        increment(unstored_);
        if (isPowerOfTen(unstored_)) log("error (" + std::to_string(unstored_) + " over the limit): " + last_);
    }
}

void ErrorLog::clear() {
    // The log keeps its place in the list and goes on receiving errors. Texts it had already
    // stored count as new and are logged again.
    count_ = unstored_ = 0;
    last_.clear();
    texts_.clear();
    countByText_.clear();
    textsBySource_.clear();
}

}  // namespace engine
