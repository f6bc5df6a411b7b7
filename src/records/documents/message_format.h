// Describes what a JSON message may contain: which fields, and how much of each.
//
//     using Format = MessageFormat;
//     const Format letter = Format::record({{"to", Format::name()}, {"text", Format::text(200)}});
//     fit(message, letter);
//
// The server checks each request in this way before anything else reads it, and build/server_endurance makes up its
// requests from the same description. `requestFormats` in messages.h has all requests.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

struct MessageFormat {
    enum class Kind { Value, Number, Flag, Text, Name, Path, Word, List, Parts, Map, Record };
    struct Field;

    Kind kind = Kind::Value;
    size_t most = 0;                          // bytes of a text, elements of a list, values in a value; 0 is any number
    std::span<const std::string_view> words;  // one of which is meant
    std::vector<Field> fields;                // of a record. The elements of lists, maps and parts have no names.

    static MessageFormat value(size_t most = 0);
    static MessageFormat number();
    static MessageFormat flag();
    static MessageFormat text(size_t most);
    static MessageFormat name(size_t most = 0);  // that a document can have, or empty
    static MessageFormat path();
    static MessageFormat word(std::span<const std::string_view>);
    static MessageFormat list(const MessageFormat& of, size_t most = 0);
    static MessageFormat map(const MessageFormat& of);
    /// A list whose elements have different formats.
    static MessageFormat parts(const std::vector<MessageFormat>&);
    static MessageFormat record(const std::vector<Field>&);
};
struct MessageFormat::Field {
    std::string name;
    MessageFormat format;
};

/// Throws DataError when the message has too much of something. Removes the fields that a record doesn't have, so that
/// nothing can read what isn't described. Whoever reads a number, a word or a path checks what it is.
void fit(Data& message, const MessageFormat&);

}  // namespace vantorel
