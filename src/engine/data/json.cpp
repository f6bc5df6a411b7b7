// Boost reads JSON in half the time of the other library. That one writes what isn't simple, and describes errors best.
#include <algorithm>
#include <boost/json/basic_parser_impl.hpp>
#include <boost/json/src.hpp>
#include <cmath>
#include <nlohmann/json.hpp>
#include <utility>

#include "engine/base/work_meter.h"
#include "engine/data/data.h"

namespace engine {

namespace {

using nlohmann::json;
using Problem = boost::json::error;

// Also limits how deep write below recurses for data that came from fromJson.
constexpr size_t DeepestNesting = 200;  // a hostile text must not exhaust the stack

std::string place(std::string_view text, size_t position) {
    std::string_view before = text.substr(0, position ? position - 1 : 0);
    size_t lineStart = before.rfind('\n') + 1;
    return "line " + std::to_string(1 + std::count(before.begin(), before.end(), '\n')) + ", column " +
           std::to_string(before.size() - lineStart + 1);
}

/// Builds the Data from the parser's events.
class JsonReader {
    using Error = boost::system::error_code;
    using Text = boost::json::string_view;

public:
    // -1 becomes the largest size_t, so sizes are unlimited; only the depth is bounded, by
    // fromJson.
    static constexpr size_t max_object_size = -1, max_array_size = -1, max_key_size = -1, max_string_size = -1;
    Data result;

    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_object_begin(Error&) { return open(Data::Map()); }
    bool on_object_end(size_t, Error&) { return close(); }
    bool on_array_begin(Error&) { return open(Data::List()); }
    bool on_array_end(size_t, Error&) { return close(); }
    // A key can arrive in several pieces, so each is appended, and on_key brings the last. The
    // views belong to the parser, hence the copy.
    bool on_key_part(Text part, size_t, Error&) { return append(key_, part); }
    bool on_key(Text part, size_t, Error&) { return append(key_, part); }
    bool on_string_part(Text part, size_t, Error&) { return append(text_, part); }
    bool on_string(Text part, size_t, Error&) { return append(text_, part) && put(std::exchange(text_, {})); }
    bool on_number_part(Text, Error&) { return true; }
    bool on_int64(int64_t v, Text, Error&) { return put(v); }
    // Comes for integers above the range of int64_t. As a double they keep their size but may lose
    // their last digits.
    bool on_uint64(uint64_t v, Text, Error&) { return put(double(v)); }
    bool on_double(double rounded, Text number, Error& error) {
        // Boost's default conversion is fast but may be slightly off, so the number's text is
        // converted again.
        const double exact = numberIn<double>(number).value_or(rounded);
        if (!std::isfinite(exact)) error = Problem::exponent_overflow;
        return std::isfinite(exact) && put(exact);
    }
    bool on_bool(bool v, Error&) { return put(v); }
    bool on_null(Error&) { return put({}); }
    bool on_comment_part(Text, Error&) { return false; }
    bool on_comment(Text, Error&) { return false; }

private:
    static bool append(std::string& text, Text part) {
        text.append(part.data(), part.size());
        return true;
    }
    // Stores the value in the innermost open container, or as the result if none is open, and
    // returns the place where it now lives, which open needs.
    Data& add(Data&& value) {
        WorkMeter::count(1);
        if (open_.empty()) return result = std::move(value);
        if (open_.back()->isList()) return open_.back()->list().emplace_back(std::move(value));
        Data::Map& map = open_.back()->map();  // most keys are sorted
        // Assigning after the insertion lets the last of several equal keys win: {"a":1,"a":2}
        // gives 2. Taking key_ empties it for the next key.
        return map.emplace_hint(map.end(), std::exchange(key_, {}), Data())->second = std::move(value);
    }
    bool put(Data&& value) {
        add(std::move(value));
        return true;
    }
    // The container goes into its parent while still empty and is filled there. Its address stays
    // valid because the parent gets no further element until close has removed it from open_.
    bool open(Data&& value) {
        open_.push_back(&add(std::move(value)));
        return true;
    }
    bool close() {
        open_.pop_back();
        return true;
    }

    // The path from the outermost open container to the innermost, which alone receives values.
    std::vector<Data*> open_;
    std::string key_, text_;
};

// Parses the rejected text a second time, just for the better message. If that parse finds no
// error, the given position and reason stand.
[[noreturn]] void throwErrorIn(std::string_view text, size_t position, std::string reason) {
    try {
        (void)json::parse(text);
    } catch (const json::parse_error& error) {
        position = error.byte;
        reason = error.what();
        // Drops the library's own prefix, up to the first ": ", since place gives the position.
        reason.erase(0, reason.find(": ") + 2);
    }
    throw DataError(place(text, position) + ": " + reason);
}

void write(const std::string& text, std::string& result) {
    // The unsigned type matters: as a signed char, bytes from 0x80 up would be negative.
    const auto isPlain = [](unsigned char c) { return c >= ' ' && c < 0x80 && c != '"' && c != '\\'; };
    if (std::ranges::all_of(text, isPlain))
        result.append(1, '"').append(text).append(1, '"');
    else
        result += json(text).dump(-1, ' ', false, json::error_handler_t::replace);
}

// Doubles come last, through nlohmann: 3.0 becomes "3.0" and so stays apart from the integer 3,
// while infinities and NaN become null.
void write(const Data& data, std::string& result) {
    const char* separator = "";
    if (data.isInt()) {
        result += std::to_string(data.asInt());
    } else if (data.isText()) {
        write(data.text(), result);
    } else if (data.isList()) {
        result += '[';
        for (const Data& element : data.list()) {
            // Yields "" for the first element and "," from then on.
            result += std::exchange(separator, ",");
            write(element, result);
        }
        result += ']';
    } else if (data.isMap()) {
        result += '{';
        for (const auto& [key, value] : data.map()) {
            result += std::exchange(separator, ",");
            write(key, result);
            result += ':';
            write(value, result);
        }
        result += '}';
    } else if (data.isBool()) {
        result += data.asBool() ? "true" : "false";
    } else {
        result += data.isNull() ? "null" : json(data.asNumber()).dump();
    }
}

}  // namespace

Data Data::fromJson(std::string_view text) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    const size_t begin = text.starts_with(ByteOrderMark) ? ByteOrderMark.size() : 0;
    boost::json::basic_parser<JsonReader> parser({.max_depth = DeepestNesting});
    boost::system::error_code error;
    // The false says that no more text follows, so an unfinished document is an error. Adding
    // begin makes end a position in the whole text, mark included.
    const size_t end = begin + parser.write_some(false, text.data() + begin, text.size() - begin, error);
    // This and the next error must be caught before throwErrorIn: nlohmann has no such depth
    // limit, and reports a number that is too large with an exception other than parse_error.
    if (error == Problem::too_deep) throw DataError("lists and maps are nested too deeply");
    if (error == Problem::exponent_overflow) throw DataError(place(text, end) + ": the number is too large");
    // Text after the document is an error too, unless a NUL comes first, which counts as the end.
    if (error || (end < text.size() && text[end] != '\0')) throwErrorIn(text, end, error.message());
    return std::move(parser.handler().result);
}

std::string Data::toJson(int indent) const {
    std::string text;
    write(*this, text);
    // Parsing the compact text again leaves the layout to nlohmann, which sorts the keys. An
    // indent of 0 still breaks the lines.
    if (indent >= 0) text = json::parse(text).dump(indent);
    return text;
}

}  // namespace engine
