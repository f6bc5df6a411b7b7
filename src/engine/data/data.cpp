#include "engine/data/data.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/base/work_meter.h"

namespace engine {

namespace {

constexpr size_t DeepestNesting = 200;  // a hostile text must not exhaust the stack

std::optional<int64_t> whole(double number) {
    constexpr double limit = 9223372036854775808.;
    return number == std::trunc(number) && number >= -limit && number < limit ? std::optional(int64_t(number))
                                                                              : std::nullopt;
}

std::string place(std::string_view text, size_t position) {
    std::string_view before = text.substr(0, position ? position - 1 : 0);
    size_t lineStart = before.rfind('\n') + 1;
    return "line " + std::to_string(1 + std::count(before.begin(), before.end(), '\n')) + ", column " +
           std::to_string(before.size() - lineStart + 1);
}

/// Builds the Data from the JSON parser's events.
class JsonReader : public nlohmann::json_sax<nlohmann::json> {
public:
    explicit JsonReader(std::string_view text) : text_(text) {}
    Data result;

    bool null() override { return put({}); }
    bool boolean(bool v) override { return put(v); }
    bool number_integer(number_integer_t v) override { return put(v); }
    bool number_unsigned(number_unsigned_t v) override {
        return put(std::in_range<int64_t>(v) ? Data(int64_t(v)) : Data(double(v)));
    }
    bool number_float(number_float_t v, const string_t&) override { return put(v); }
    bool string(string_t& v) override { return put(std::move(v)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return open(Data::Map()); }
    bool key(string_t& v) override {
        key_ = std::move(v);
        return true;
    }
    bool end_object() override { return close(); }
    bool start_array(size_t) override { return open(Data::List()); }
    bool end_array() override { return close(); }
    bool parse_error(size_t position, const std::string&, const nlohmann::json::exception& error) override {
        std::string reason = error.what();
        reason.erase(0, reason.find("] ") + 2);
        if (reason.starts_with("parse error at")) reason.erase(0, reason.find(": ") + 2);
        throw DataError(place(text_, position) + ": " + reason);
    }

private:
    Data& add(Data value) {
        WorkMeter::count(1);
        if (open_.empty()) return result = std::move(value);
        if (open_.back()->isMap()) {
            Data::Map& map = open_.back()->map();
            return map.insert_or_assign(map.end(), key_, std::move(value))->second;  // most keys are sorted
        }
        return open_.back()->list().emplace_back(std::move(value));
    }
    bool put(Data value) {
        add(std::move(value));
        return true;
    }
    bool open(Data value) {
        if (open_.size() == DeepestNesting) throw DataError("lists and maps are nested too deeply");
        open_.push_back(&add(std::move(value)));
        return true;
    }
    bool close() {
        open_.pop_back();
        return true;
    }

    std::string_view text_;
    std::vector<Data*> open_;
    std::string key_;
};

nlohmann::json toLibrary(const Data& data) {
    if (data.isBool()) return data.asBool();
    if (data.isInt()) return data.asInt();
    if (data.isNumber()) return data.asNumber();
    if (data.isText()) return data.text();
    nlohmann::json all;
    if (data.isList()) {
        all = nlohmann::json::array();
        for (const Data& element : data.list()) all.push_back(toLibrary(element));
    } else if (data.isMap()) {
        all = nlohmann::json::object();
        auto& map = all.get_ref<nlohmann::json::object_t&>();
        for (const auto& [key, element] : data.map()) map.emplace_hint(map.end(), key, toLibrary(element));
    }
    return all;
}

size_t distance(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);
    for (size_t j = 0; j <= b.size(); j++) row[j] = j;
    for (size_t i = 0; i < a.size(); i++) {
        size_t diagonal = row[0]++;
        for (size_t j = 0; j < b.size(); j++) {
            size_t replaced = diagonal + (a[i] != b[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({replaced, row[j] + 1, diagonal + 1});
        }
    }
    return row.back();
}

std::string lowered(std::string_view text) {
    std::string low(text);
    for (char& c : low)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return low;
}

}  // namespace

void throwWrongType(const Data& data, const char* wanted) {
    std::string found = data.toJson();
    if (found.size() > 60) found = found.substr(0, 60) + "...";
    throw DataError(std::string("expected ") + wanted + ", found " + found);
}

Data::Data(const Data&) = default;
Data::Data(Data&&) noexcept = default;
Data& Data::operator=(const Data&) = default;
Data& Data::operator=(Data&&) noexcept = default;
Data::~Data() = default;

bool Data::asBool() const {
    if (auto* v = std::get_if<bool>(&value_)) return *v;
    if (*this == Data("true") || *this == Data("1") || *this == Data(1)) return true;
    if (*this == Data("false") || *this == Data("0") || *this == Data(0)) return false;
    throwWrongType(*this, "true or false");
}

int64_t Data::asInt() const {
    if (auto* v = std::get_if<int64_t>(&value_)) return *v;
    std::optional<int64_t> number;
    if (auto* v = std::get_if<double>(&value_)) number = whole(*v);
    if (auto* v = std::get_if<std::string>(&value_)) {
        number = numberIn<int64_t>(*v);
        if (!number) number = whole(numberIn<double>(*v).value_or(.5));
    }
    if (!number) throwWrongType(*this, "a whole number");
    return *number;
}

double Data::asNumber() const {
    if (auto* v = std::get_if<double>(&value_)) return *v;
    if (auto* v = std::get_if<int64_t>(&value_)) return double(*v);
    if (auto* v = std::get_if<std::string>(&value_))
        if (auto number = numberIn<double>(*v); number && std::isfinite(*number)) return *number;
    throwWrongType(*this, "a number");
}

std::string Data::asText() const {
    if (auto* v = std::get_if<bool>(&value_)) return *v ? "true" : "false";
    if (auto* v = std::get_if<int64_t>(&value_)) return std::to_string(*v);
    if (auto* v = std::get_if<double>(&value_)) return numberText(*v);
    return text();
}

const std::string& Data::text() const {
    if (auto* v = std::get_if<std::string>(&value_)) return *v;
    throwWrongType(*this, "a text");
}

const Data::List& Data::list() const {
    static const List none;
    if (isNull()) return none;
    if (auto* v = std::get_if<List>(&value_)) return *v;
    throwWrongType(*this, "a list");
}

const Data::Map& Data::map() const {
    static const Map none;
    if (isNull()) return none;
    if (auto* v = std::get_if<Map>(&value_)) return *v;
    throwWrongType(*this, "a map");
}

Data::List& Data::list() {
    if (isNull()) value_ = List();
    return const_cast<List&>(std::as_const(*this).list());
}

Data::Map& Data::map() {
    if (isNull()) value_ = Map();
    return const_cast<Map&>(std::as_const(*this).map());
}

const Data& Data::operator[](std::string_view key) const {
    static const Data none;
    if (!isMap()) return none;
    auto found = map().find(key);
    return found == map().end() ? none : found->second;
}

Data& Data::operator[](std::string_view key) {
    auto found = map().find(key);
    return found == map().end() ? map()[std::string(key)] : found->second;
}

Data Data::fromJson(std::string_view text) {
    JsonReader reader(text);
    nlohmann::json::sax_parse(text, &reader);
    return std::move(reader.result);
}

std::string Data::toJson(int indent) const {
    return toLibrary(*this).dump(indent, ' ', false, nlohmann::json::error_handler_t::replace);
}

std::string suggestion(std::string_view word, const std::vector<std::string>& known) {
    constexpr size_t LongestWord = 100;  // the search takes a time that grows with the word
    if (word.size() > LongestWord) return "";
    const std::string* best = nullptr;
    size_t least = std::max<size_t>(1, word.size() / 3) + 1;
    for (const std::string& candidate : known)
        if (size_t changes = distance(lowered(word), lowered(candidate)); changes < least) {
            least = changes;
            best = &candidate;
        }
    return best ? " (did you mean '" + *best + "'?)" : "";
}

std::string numberText(double number) {
    char text[32];
    double size = std::abs(number);
    bool plain = size == 0 || (size >= 1e-5 && size < 1e15);
    auto format = plain ? std::chars_format::fixed : std::chars_format::general;
    return {text, std::to_chars(text, text + sizeof text, number, format).ptr};
}

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
    return text;
}

}  // namespace engine
