// Data without a type: what scene files, tables, stored texts and documents are made of.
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

/// Something in a text or file was not as expected; the message is for the person who wrote it.
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Data {
public:
    using List = std::vector<Data>;
    using Map = std::map<std::string, Data, std::less<>>;

    Data() = default;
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

    // Each takes a text that reads as the wanted kind too, since attributes are texts; else it throws DataError.
    bool asBool() const;
    int64_t asInt() const;
    double asNumber() const;
    std::string asText() const;  // numbers and truth values as they are written in JSON
    const std::string& text() const;
    const List& list() const;
    const Map& map() const;
    List& list();  // a null becomes an empty list; likewise a map
    Map& map();

    /// The member, or null.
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
[[noreturn]] void wrongData(const Data&, const char* wanted);

/// The end of a message: " (did you mean 'patience'?)", or nothing when no word is close.
std::string suggestion(std::string_view word, const std::vector<std::string>& known);

/// Decimal text that reads back as the same number, whatever the region.
std::string numberText(double);

/// The number that the whole text is; nothing for other texts. A `base` is for whole numbers.
template <class Number, class... Base>
std::optional<Number> numberIn(std::string_view text, Base... base) {
    Number value{};
    const char *begin = text.data(), *end = begin + text.size();
    const auto [rest, error] = std::from_chars(begin, end, value, base...);
    return error == std::errc{} && rest == end ? std::optional(value) : std::nullopt;
}

std::string_view trimmed(std::string_view);  // without the white space around it

}  // namespace engine
