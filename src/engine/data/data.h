// A dynamically typed value, as in JSON. Scene files, tables, saved values and documents are all parsed into Data.
#pragma once
#include <charconv>
#include <cstdint>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

/// Reports invalid input. The message is meant for the author of the file.
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Data {
public:
    using List = std::vector<Data>;
    using Map = std::map<std::string, Data, std::less<>>;

    Data() = default;
    Data(const Data&);  // these five are in data.cpp, because each file that uses them would compile them again
    Data(Data&&) noexcept;
    Data& operator=(const Data&);
    Data& operator=(Data&&) noexcept;
    ~Data();
    Data(bool v) : value_(v) {}
    Data(int v) : value_(int64_t(v)) {}
    Data(unsigned v) : value_(int64_t(v)) {}
    Data(long v) : value_(int64_t(v)) {}
    Data(long long v) : value_(int64_t(v)) {}
    Data(double v) : value_(v) {}
    Data(const char* v) : value_(std::string(v)) {}
    Data(std::string_view v) : value_(std::string(v)) {}
    Data(std::string v) : value_(std::move(v)) {}
    Data(List v) : value_(std::move(v)) {}
    Data(Map v) : value_(std::move(v)) {}

    bool isNull() const { return value_.index() == 0; }
    bool isBool() const { return std::holds_alternative<bool>(value_); }
    bool isInt() const { return std::holds_alternative<int64_t>(value_); }
    bool isNumber() const { return isInt() || std::holds_alternative<double>(value_); }
    bool isText() const { return std::holds_alternative<std::string>(value_); }
    bool isList() const { return std::holds_alternative<List>(value_); }
    bool isMap() const { return std::holds_alternative<Map>(value_); }

    // These also parse strings, because XML attributes are strings. They throw DataError for any other type.
    bool asBool() const;
    int64_t asInt() const;
    double asNumber() const;
    std::string asText() const;  // formats numbers and booleans as JSON does
    const std::string& text() const;
    const List& list() const;
    const Map& map() const;
    List& list();  // turns a null into an empty list; map() does the same
    Map& map();

    /// Returns the member, or a null value if there is none.
    const Data& operator[](std::string_view key) const;
    Data& operator[](std::string_view key);
    bool has(std::string_view key) const { return isMap() && map().find(key) != map().end(); }

    bool operator==(const Data&) const = default;

    static Data fromJson(std::string_view text);  // throws DataError with line and column
    std::string toJson(int indent = -1) const;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, List, Map> value_;
};

/// Throws "expected a number, found ...".
[[noreturn]] void throwWrongType(const Data&, const char* wanted);

/// Returns " (did you mean 'patience'?)" for an error message, or "" if no known word is close.
std::string suggestion(std::string_view word, const std::vector<std::string>& known);

/// Formats a number so that it parses back to the same value, in every locale.
std::string numberText(double);

/// Parses the whole text as a number, or returns nullopt. Only integers take a `base`.
template <class Number, class... Base>
std::optional<Number> numberIn(std::string_view text, Base... base) {
    Number value{};
    const char *begin = text.data(), *end = begin + text.size();
    const auto [rest, error] = std::from_chars(begin, end, value, base...);
    return error == std::errc{} && rest == end ? std::optional(value) : std::nullopt;
}

std::string_view trimmed(std::string_view);  // removes leading and trailing white space
inline bool isBlank(std::string_view text) { return trimmed(text).empty(); }

}  // namespace engine
