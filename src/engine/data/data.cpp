/*
 * Implements the conversions, lookups and error messages of Data, with helpers for numbers and
 * spelling. asBool(), asInt() and asNumber() try the stored type first and then accept suitable
 * text, while list() and map() demand their own type but take null as empty. Values that don't fit
 * go to throwWrongType, which quotes them as JSON. A const lookup never inserts, whereas a mutable
 * one adds the missing key.
 */
#include "engine/data/data.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <utility>

namespace engine {

namespace {

std::optional<int64_t> whole(double number) {
    // This is 2^63, which a double holds exactly, unlike the largest int64_t. So the upper bound
    // is exclusive and the lower one inclusive. NaN fails the first comparison and infinity the
    // range: 3.0 gives 3, 3.5 gives nothing.
    constexpr double limit = 9223372036854775808.;
    return number == std::trunc(number) && number >= -limit && number < limit ? std::optional(int64_t(number))
                                                                              : std::nullopt;
}

// Counts the single-letter insertions, deletions and replacements that turn a into b, keeping one
// row of the usual table. After each round, row[j] is the distance from the letters of a read so
// far to the first j of b. For "ab" and "b" the row goes from 0 1 to 1 1 to 2 1, so the result is
// 1.
size_t distance(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);
    for (size_t j = 0; j <= b.size(); j++) row[j] = j;
    for (size_t i = 0; i < a.size(); i++) {
        size_t diagonal = row[0]++;
        for (size_t j = 0; j < b.size(); j++) {
            size_t replaced = diagonal + (a[i] != b[j]);
            // Saves the old value before it is overwritten: it serves as the deletion case below
            // and as the diagonal for the next j.
            diagonal = row[j + 1];
            row[j + 1] = std::min({replaced, row[j] + 1, diagonal + 1});
        }
    }
    return row.back();
}

std::string lowered(std::string_view text) {
    std::string low(text);
    // Changes ASCII letters only, whatever the locale, so the bytes of longer UTF-8 letters stay
    // intact.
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
    // Equality compares the stored type too, so the text "1" and the integer 1 are tested
    // separately. A double 1.0 or the text "True" matches nothing and throws.
    if (*this == Data("true") || *this == Data("1") || *this == Data(1)) return true;
    if (*this == Data("false") || *this == Data("0") || *this == Data(0)) return false;
    throwWrongType(*this, "true or false");
}

int64_t Data::asInt() const {
    if (auto* v = std::get_if<int64_t>(&value_)) return *v;
    std::optional<int64_t> number;
    if (auto* v = std::get_if<double>(&value_)) number = whole(*v);
    if (auto* v = std::get_if<std::string>(&value_)) {
        // Tried as an integer first, because a double would round large values. Text such as "1e3"
        // or "2.0" then passes as a double; .5 stands for a failed parse, since whole() rejects
        // it.
        number = numberIn<int64_t>(*v);
        if (!number) number = whole(numberIn<double>(*v).value_or(.5));
    }
    if (!number) throwWrongType(*this, "a whole number");
    return *number;
}

double Data::asNumber() const {
    if (auto* v = std::get_if<double>(&value_)) return *v;
    if (auto* v = std::get_if<int64_t>(&value_)) return double(*v);
    // from_chars also accepts "inf" and "nan", which the finite check turns away.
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
    // The const overload checks the type. Null has just become a real list, so the shared constant
    // `none` is never handed out for writing.
    return const_cast<List&>(std::as_const(*this).list());
}

Data::Map& Data::map() {
    if (isNull()) value_ = Map();
    return const_cast<Map&>(std::as_const(*this).map());
}

const Data& Data::operator[](std::string_view key) const {
    static const Data none;
    // Returning null for anything but a map lets lookups be chained, as in data["a"]["b"] where
    // "a" is missing.
    if (!isMap()) return none;
    auto found = map().find(key);
    return found == map().end() ? none : found->second;
}

Data& Data::operator[](std::string_view key) {
    // Searches with the view first, so a string is built only for a new key. On null, map() first
    // makes an empty map; on other types it throws.
    auto found = map().find(key);
    return found == map().end() ? map()[std::string(key)] : found->second;
}

std::string suggestion(std::string_view word, const std::vector<std::string>& known) {
    constexpr size_t LongestWord = 100;  // the search takes a time that grows with the word
    if (word.size() > LongestWord) return "";
    const std::string* best = nullptr;
    // One more than the changes allowed, because a candidate must stay below it: 8 letters allow 2
    // changes, 2 letters allow 1. On a tie the earlier candidate wins.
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
    // Fixed notation is kept to sizes whose digits fit in the buffer; 1e300 would need hundreds.
    // So 1500000 stays "1500000", while 1e15 becomes "1e+15".
    bool plain = size == 0 || (size >= 1e-5 && size < 1e15);
    auto format = plain ? std::chars_format::fixed : std::chars_format::general;
    return {text, std::to_chars(text, text + sizeof text, number, format).ptr};
}

// Returns a view into the same characters, so the result must not outlive them. The casts are
// needed because isspace is undefined for negative values, which a plain char can have.
std::string_view trimmed(std::string_view text) {
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
    return text;
}

}  // namespace engine
