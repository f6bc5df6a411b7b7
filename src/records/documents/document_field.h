// Reads and writes the fields of player and team records. Other clients write these documents too, so a value of any
// type is accepted, and becomes one that screens can show.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <type_traits>
#include <variant>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// A field of the record, of one of the types that documents have.
template <class Record>
using FieldOf = std::variant<std::monostate, int Record::*, int64_t Record::*, bool Record::*, std::string Record::*>;

/// Numbers stay so small that sums of many players don't overflow. Texts are put on one line.
void readField(const Data& value, int& field);
void readField(const Data& value, int64_t& field);
void readField(const Data& value, bool& field);
void readField(const Data& value, std::string& field);

/// Returns the map's field, or 0, false or an empty text without one.
template <class Value>
Value fieldIn(const Data::Map& fields, const char* name) {
    Value value{};
    if (const auto field = fields.find(name); field != fields.end()) readField(field->second, value);
    return value;
}

/// Replaces line breaks and other control characters, which the game's text fields don't accept, by spaces. A text in
/// which nothing can be seen becomes empty.
std::string oneLine(const std::string& text);

/// Returns the text, or as many letters as it begins with.
std::string firstLetters(const std::string& text, size_t count);

/// Returns the length in UTF-16 units, in which the limits for names are given.
int utf16Length(const std::string& text);

/// Reads the beginning of a text. Players can store 60 KB in a field that others see, and a server reads the records of
/// whole teams while others wait, so the rest costs nothing.
std::string readShort(const Data& value, size_t letters);

/// Returns how many bytes the text takes in a message. A control character takes six.
size_t lengthInJson(const std::string& text);

/// Returns the value as log lines show it.
std::string logText(const Data&);

/// Calls `use` with the record's field, unless there is none.
template <class Record>
void withField(const FieldOf<std::remove_const_t<Record>>& field, Record& record, const auto& use) {
    std::visit(
        [&](auto member) {
            if constexpr (!std::is_same_v<decltype(member), std::monostate>) use(record.*member);
        },
        field);
}
template <class Record>
void readField(const Data& value, const FieldOf<Record>& field, Record& record) {
    if (value.isNull()) return;
    withField(field, record, [&]<class Value>(Value& member) {
        readField(value, member);
        if constexpr (std::is_arithmetic_v<Value>) member = std::max(member, Value());  // counts, indexes and dates
    });
}
template <class Record>
Data valueOf(const FieldOf<Record>& field, const Record& record) {
    Data value;
    withField(field, record, [&](const auto& member) { value = member; });
    return value;
}

}  // namespace vantorel
