/*
 * Moves values between Data and C++ objects whose fields are known by name, offset and codec, and
 * converts enum members, points, boxes and colours to and from Data. A record passes through
 * Fields, which finds each member at its offset and leaves the conversion to that member's codec.
 * Codecs for several numbers take their input through Elements, so a list and a text with spaces
 * look alike to them. Bad input ends in a DataError, and Fields puts the type and field in front
 * of its message.
 */
#include "engine/data/describe.h"

namespace engine {

namespace {

[[noreturn]] void unknown(const std::string& type, const char* kind, std::string_view name,
                          const std::vector<std::string>& known) {
    throw DataError("<" + type + "> has no " + kind + " '" + std::string(name) + "'" + suggestion(name, known));
}

float number(const Data& data) { return float(data.asNumber()); }

// Uses asWritten so that 0.1f gives "0.1". Elements splits at the same spaces when the text is
// read back.
std::string joined(std::initializer_list<float> values) {
    std::string text;
    for (float value : values) text += (text.empty() ? "" : " ") + numberText(asWritten(value));
    return text;
}

}  // namespace

// ---- fields

std::vector<std::string> Fields::split(const char* names) {
    std::vector<std::string> all;
    std::string_view rest = names;
    // "code, price" gives "code" and "price". An empty text gives no names, which a record without
    // fields relies on.
    while (!rest.empty()) {
        size_t comma = std::min(rest.find(','), rest.size());
        all.emplace_back(trimmed(rest.substr(0, comma)));
        // The last name has no comma after it, so the step is capped: remove_prefix beyond the end
        // is undefined.
        rest.remove_prefix(std::min(comma + 1, rest.size()));
    }
    return all;
}

// Pairs names and members by position, so both must come in the same order. Too few names make
// at() throw. What is kept is the distance from the owner, not the address, so the owner may be a
// temporary example.
void Fields::addAll(const void* owner, const char* names, std::initializer_list<Member> members) {
    std::vector<std::string> each = split(names);
    all_.reserve(all_.size() + members.size());
    size_t i = 0;
    for (const Member& member : members)
        all_.push_back({std::move(each.at(i++)),
                        static_cast<const char*>(member.address) - static_cast<const char*>(owner), member.codec});
}

// The pointer leads into all_, so adding more fields can invalidate it.
const Field* Fields::find(std::string_view name) const {
    for (const Field& field : all_)
        if (field.name == name) return &field;
    return nullptr;
}

// Tries the endings in turn: "price" finds "prices", "dish" finds "dishes" and "entry" finds
// "entries".
const Field* Fields::findPlural(std::string_view one) const {
    std::string word(one);
    if (const Field* field = find(word + "s")) return field;
    if (const Field* field = find(word + "es")) return field;
    return word.ends_with('y') ? find(word.substr(0, word.size() - 1) + "ies") : nullptr;
}

// Fields are read in the order of their declaration, whatever the order in the data. A field that
// the data lacks keeps the value it has in the owner.
void Fields::read(const Data& data, void* owner, const char* type, const Reading& how) const {
    const Data::Map& given = data.map();
    auto readField = [&](const Field& field, const Data& value) {
        try {
            field.codec->read(value, field.in(owner), how);
        } catch (const DataError& error) {
            // Nested records each add their part, outermost first, as in "Menu.dishes: Dish.price:
            // ...".
            rethrowWithLocation(std::string(type) + "." + field.name, error);
        }
    };
    for (const Field& field : all_)
        if (auto found = given.find(field.name); found != given.end()) readField(field, found->second);
    if (!how.strict) return;
    for (const auto& [name, value] : given) {
        if (find(name)) continue;
        if (const Field* list = findPlural(name)) {
            // The list's codec expects the whole list, so a single value is wrapped: one "dish"
            // becomes a list of one for "dishes".
            readField(*list, value.isList() ? value : Data::List{value});
            continue;
        }
        std::vector<std::string> known(all_.size());
        std::ranges::transform(all_, known.begin(), &Field::name);
        unknown(type, "field", name, known);
    }
}

Data Fields::write(const void* owner, Enums enums) const {
    Data::Map map;
    for (const Field& field : all_) map[field.name] = field.codec->write(field.in(owner), enums);
    return map;
}

void Fields::copy(const void* from, void* to, const Copies& copies) const {
    for (const Field& field : all_) field.codec->copy(field.in(from), field.in(to), copies);
}

// ---- enumerations

EnumNames::EnumNames(const char* type, const char* members) : type_(type) {
    int next = 0;
    // Counts as the compiler does: "Calm, Hurried = 5, Angry" gives 0, 5 and 6.
    for (const std::string& member : Fields::split(members)) {
        size_t equals = member.find('=');
        if (equals != std::string::npos) {
            std::string_view value = trimmed(std::string_view(member).substr(equals + 1));
            std::optional<int> number = numberIn<int>(value);
            if (!number) number = find(value);  // an earlier member
            // A logic_error and not a DataError, as the fault lies in the declaration and not in
            // the data read.
            if (!number) throw std::logic_error(type_ + ": '" + member + "' needs a plain number");
            next = *number;
        }
        all_.emplace_back(trimmed(std::string_view(member).substr(0, equals)), next++);
    }
}

// Names go first, then numbers written as text, which map keys need since they are text. A number
// isn't compared with the members; it only has to fit an int.
int EnumNames::value(const Data& data) const {
    if (data.isText()) {
        if (auto found = find(data.text())) return *found;
        if (auto number = numberIn<int>(data.text())) return *number;
        std::vector<std::string> known(all_.size());
        std::ranges::transform(all_, known.begin(), &std::pair<std::string, int>::first);
        unknown(type_, "member", data.text(), known);
    }
    int64_t number = data.asInt();
    if (!std::in_range<int>(number)) throwWrongType(data, type_.c_str());
    return int(number);
}

std::optional<int> EnumNames::find(std::string_view name) const {
    for (const auto& [known, value] : all_)
        if (known == name) return value;
    return std::nullopt;
}

// If members share a value, the first one declared gives the name.
const std::string& EnumNames::name(int value) const {
    static const std::string none;
    for (const auto& [name, known] : all_)
        if (known == value) return name;
    return none;
}

// ---- codecs

double asWritten(float value) {
    // to_chars writes the shortest text that gives the same float again. Read as a double, that is
    // the decimal a person would write, where plain widening would show the float's rounding
    // error.
    char text[64];
    return numberIn<double>({text, std::to_chars(text, text + sizeof text, value).ptr}).value_or(value);
}

void rethrowWithLocation(const std::string& part, const DataError& error) {
    throw DataError(part + ": " + error.what());
}

// A list is referred to and not copied, so the data must outlive this object. Null gives no
// elements; a single number or map gives one.
Elements::Elements(const Data& data) : all_(data.isList() ? data.list() : split_) {
    if (data.isText())
        for (std::string_view rest = trimmed(data.text()); !rest.empty(); rest = trimmed(rest)) {
            size_t end = std::min(rest.find(' '), rest.size());
            split_.emplace_back(rest.substr(0, end));
            rest.remove_prefix(end);
        }
    else if (!data.isList() && !data.isNull())
        split_.push_back(data);
}

void Codec<Vec2>::read(const Data& data, Vec2& value, const Reading&) {
    Elements all(data);
    if (all.size() != 1 && all.size() != 2) throwWrongType(data, "a point such as \"3 4\"");
    // With one element both indices are 0, so "5" gives (5, 5).
    value = {number(all[0]), number(all[all.size() - 1])};
}
Data Codec<Vec2>::write(const Vec2& value, Enums) { return joined({value.x, value.y}); }

void Codec<Box>::read(const Data& data, Box& value, const Reading&) {
    Elements all(data);
    if (all.size() != 4) throwWrongType(data, "a box such as \"0 0 30 40\"");
    value = {{number(all[0]), number(all[1])}, {number(all[2]), number(all[3])}};
}
Data Codec<Box>::write(const Box& value, Enums) { return joined({value.min.x, value.min.y, value.max.x, value.max.y}); }

std::optional<Colour> colourIn(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    auto bits = numberIn<uint32_t>(text.substr(1), 16);
    if (!bits) return {};
    // In "#F4574A80" the upper 24 bits are the colour F4574A, and the low byte 80 is the alpha,
    // 128 / 255 or about 0.5.
    return text.size() == 7 ? Colour::hex(*bits) : Colour::hex(*bits >> 8, float(*bits & 255) / 255);
}

void Codec<Colour>::read(const Data& data, Colour& value, const Reading&) {
    auto colour = data.isText() ? colourIn(data.text()) : std::nullopt;
    if (!colour) throwWrongType(data, "a colour such as \"#F4574A\"");
    value = *colour;
}
Data Codec<Colour>::write(const Colour& value, Enums) {
    std::string text = "#";
    auto add = [&](float part) {
        // Clamping keeps the byte within 0 to 255 and so both digits within the table. A part of
        // 0.5 gives 127.5, rounded to 128, written "80".
        int byte = int(std::lround(clamp01(part) * 255));
        text += "0123456789ABCDEF"[byte / 16];
        text += "0123456789ABCDEF"[byte % 16];
    };
    add(value.r), add(value.g), add(value.b);
    // Full opacity is left out, which gives the short form with six digits.
    if (value.a < 1) add(value.a);
    return text;
}

}  // namespace engine
