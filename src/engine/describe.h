// One description of a type's fields serves scene files, JSON and copies:
//
//     struct Dish { std::string code; int price = 0; RECORD(Dish, code, price) };
//     ENUM(Mood, Calm, Hurried = 5, Angry)
//
// Components are described likewise, see object.h.
#pragma once
#include <array>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>

#include "engine/data.h"
#include "engine/math.h"
#include "engine/ref.h"

namespace engine {

class Object;

/// How a value is read.
struct Reading {
    Object* from = nullptr;  // where paths of references begin; none outside scenes
    bool strict = false;  // a field that the type lacks is an error: right for files of our own, wrong for stored texts
    bool thorough = false;  // pictures that are only named are looked up too
};
// Even with AsNames, a value that no member has is written as a number.
enum class Enums { AsNames, AsNumbers };
/// What the originals of a copied tree have become.
using Copies = std::unordered_map<const Mortal*, Mortal*>;

/// How values of one type travel. Specialise it for a new kind of value.
template <class T>
struct Codec;
// Codec is only declared in general, so sizeof fails for a type without a specialisation. The
// specialisation must be visible before the concept is first checked for that type.
template <class T>
concept Described = requires { sizeof(Codec<T>); };

// Changes the value in place, so the fields of a record that the data lacks keep what they hold.
template <Described T>
void read(const Data& data, T& value, const Reading& how = {}) {
    Codec<T>::read(data, value, how);
}
// Starts from T{}, so missing fields get the defaults of their declaration.
template <class T>
T fromData(const Data& data, const Reading& how = {}) {
    T value{};
    read(data, value, how);
    return value;
}
template <class T>
T fromJson(std::string_view text, const Reading& how = {}) {
    return fromData<T>(Data::fromJson(text), how);
}
template <Described T>
Data toData(const T& value, Enums enums = Enums::AsNames) {
    return Codec<T>::write(value, enums);
}
template <class T>
std::string toJson(const T& value, Enums enums = Enums::AsNames) {
    return toData(value, enums).toJson();
}
// A codec needs a copy of its own only where plain assignment isn't enough, for instance where
// something in the value must be looked up in copies. Codecs of containers pass the call on to
// their elements.
template <class T>
void copyValue(const T& from, T& to, const Copies& copies) {
    if constexpr (requires { Codec<T>::copy(from, to, copies); })
        Codec<T>::copy(from, to, copies);
    else
        to = from;
}

// ---- fields

struct AnyCodec {
    // The void pointers must point to the very type that the codec was made for; nothing checks
    // this at run time.
    void (*read)(const Data&, void*, const Reading&);
    Data (*write)(const void*, Enums);
    void (*copy)(const void*, void*, const Copies&);
};
// One table for each type. Lambdas without captures convert to plain function pointers, and the
// table lives as long as the program, so a Field can simply point to it.
template <class T>
inline constexpr AnyCodec anyCodec{
    [](const Data& data, void* value, const Reading& how) { read(data, *static_cast<T*>(value), how); },
    [](const void* value, Enums enums) { return toData(*static_cast<const T*>(value), enums); },
    [](const void* from, void* to, const Copies& copies) {
        copyValue(*static_cast<const T*>(from), *static_cast<T*>(to), copies);
    }};

struct Field {
    std::string name;
    // Counted from the start of the object that was passed to add, so it holds for every object of
    // that type.
    std::ptrdiff_t offset;
    const AnyCodec* codec;

    // The owner must point to the same type that add was given, or the offset leads elsewhere.
    void* in(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* in(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

class Fields {
public:
    // The names are one text, in the order of the members. RECORD makes both from the same list,
    // which keeps them in step.
    template <Described... Members>
    void add(const void* owner, const char* names, const Members&... members) {
        addAll(owner, names, {{&members, &anyCodec<Members>}...});
    }
    const std::vector<Field>& all() const { return all_; }
    const Field* find(std::string_view name) const;
    const Field* findPlural(std::string_view one) const;  // "dishes" for "dish"

    /// A strict reading also takes elements of a list one by one: several "dish" for the field "dishes".
    void read(const Data&, void* owner, const char* type, const Reading&) const;
    Data write(const void* owner, Enums) const;
    void copy(const void* from, void* to, const Copies&) const;

    static std::vector<std::string> split(const char* names);  // at commas

private:
    struct Member {
        // An address within the example object, needed only until addAll has turned it into an
        // offset.
        const void* place;
        const AnyCodec* codec;
    };
    void addAll(const void* owner, const char* names, std::initializer_list<Member>);

    // In the order of declaration, which is also the order of reading, writing and copying.
    std::vector<Field> all_;
};

template <class T>
concept Record = requires(const T& t, Fields& f) { t.describeRecord(f); };

template <Record T>
const Fields& fieldsOf() {
    // Built at the first use and then shared. The example object supplies addresses to measure and
    // is gone afterwards, so T must be default constructible. Just pointers to codecs are stored,
    // so a record may hold a list of its own type.
    static const Fields fields = [] {
        Fields f;
        T example{};
        example.describeRecord(f);
        return f;
    }();
    return fields;
}

// The list is used twice, as text for the names and as the members themselves. __VA_OPT__ drops
// the comma if the list is empty. recordName appears in error messages.
#define RECORD(Type, ...)                            \
    static constexpr const char* recordName = #Type; \
    void describeRecord(::engine::Fields& fields) const { fields.add(this, #__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__); }

// ---- enumerations

class EnumNames {
public:
    // Takes the text between the enum's braces, so a value may be a number or an earlier member,
    // but not an expression such as 1 << 2.
    EnumNames(const char* type, const char* members);
    int value(const Data&) const;  // from a name or a number; throws for others
    std::optional<int> find(std::string_view name) const;
    const std::string& name(int value) const;  // empty when no member has it
    const std::vector<std::pair<std::string, int>>& all() const { return all_; }

private:
    std::string type_;
    std::vector<std::pair<std::string, int>> all_;
};

// The compiler and EnumNames get the same list, so names and values can't drift apart.
#define ENUM(Type, ...)                    \
    enum class Type : int { __VA_ARGS__ }; \
    ENUM_NAMES(inline, Type, __VA_ARGS__)
/// The same inside a class.
#define INNER_ENUM(Type, ...)              \
    enum class Type : int { __VA_ARGS__ }; \
    ENUM_NAMES(friend inline, Type, __VA_ARGS__)
// The parameter only selects the overload, which argument-dependent lookup finds from the enum's
// type. Inside a class it has to be a friend, as a member function wouldn't be found that way.
#define ENUM_NAMES(Kind, Type, ...)                                  \
    [[maybe_unused]] Kind const ::engine::EnumNames& namesOf(Type) { \
        static const ::engine::EnumNames names(#Type, #__VA_ARGS__); \
        return names;                                                \
    }

template <class T>
concept NamedEnum = std::is_enum_v<T> && requires(T t) { namesOf(t); };

template <NamedEnum T>
std::string nameOf(T value) {
    return namesOf(value).name(int(value));
}
// Accepts names alone: "5" gives nothing here, though EnumNames::value would take it as a number.
template <NamedEnum T>
std::optional<T> enumOf(std::string_view name) {
    auto found = namesOf(T{}).find(name);
    return found ? std::optional<T>(T(*found)) : std::nullopt;
}

// ---- the kinds of values

double asWritten(float);  // 0.1f becomes 0.1 and not 0.10000000149
/// Tells also in which part of the data the error is.
[[noreturn]] void wrongPart(const std::string& part, const DataError&);

/// The elements of a list; a text is parted at its spaces, as in levels="1 2 3".
class Elements {
public:
    explicit Elements(const Data&);
    // all_ may refer to the object's own parted_, and a copy would still refer to that of the
    // original.
    Elements(const Elements&) = delete;

    size_t size() const { return all_.size(); }
    // Doesn't check the index, so callers compare size() first.
    const Data& operator[](size_t i) const { return all_[i]; }
    template <class T>
    void read(size_t i, T& value, const Reading& how) const {
        try {
            engine::read(all_[i], value, how);
        } catch (const DataError& error) {
            // With a single element its number would tell the reader nothing, so the error passes
            // unchanged.
            if (size() == 1) throw;
            wrongPart("element " + std::to_string(i + 1), error);
        }
    }

private:
    Data::List parted_;
    const Data::List& all_;
};

template <class T>
    requires std::is_arithmetic_v<T>
struct Codec<T> {
    static void read(const Data& data, T& value, const Reading& how) {
        // Keeps the present value. Data::toJson writes NaN and infinities as null, so such a field
        // falls back to its default.
        if (data.isNull() && !how.strict) return;  // stored texts hold null for what was no number
        if constexpr (std::is_same_v<T, bool>)
            value = data.asBool();
        else if constexpr (std::is_integral_v<T>) {
            int64_t number = data.asInt();
            // Without this check 300 would become 44 in a uint8_t, and -1 would become 255.
            if (!std::in_range<T>(number)) wrongData(data, "a number of this size");
            value = T(number);
        } else
            value = T(data.asNumber());
    }
    static Data write(T value, Enums) {
        if constexpr (std::is_same_v<T, bool>) return value;
        if constexpr (std::is_integral_v<T>) return int64_t(value);
        // Widening directly would write 0.1f with the digits of its rounding error.
        if constexpr (std::is_same_v<T, float>) return asWritten(value);
        return double(value);
    }
};

template <>
struct Codec<std::string> {
    static void read(const Data& data, std::string& value, const Reading& how) {
        if (!data.isNull() || how.strict) value = data.asText();
    }
    static Data write(const std::string& value, Enums) { return value; }
};

template <>
struct Codec<Data> {
    static void read(const Data& data, Data& value, const Reading&) { value = data; }
    static Data write(const Data& value, Enums) { return value; }
};

template <NamedEnum T>
struct Codec<T> {
    static void read(const Data& data, T& value, const Reading&) { value = T(namesOf(T{}).value(data)); }
    static Data write(T value, Enums enums) {
        // The number serves values without a name, and the reading side accepts it again.
        return enums == Enums::AsNames && !nameOf(value).empty() ? Data(nameOf(value)) : Data(int(value));
    }
};

template <Record T>
struct Codec<T> {
    static void read(const Data& data, T& value, const Reading& how) {
        fieldsOf<T>().read(data, &value, T::recordName, how);
    }
    static Data write(const T& value, Enums enums) { return fieldsOf<T>().write(&value, enums); }
    static void copy(const T& from, T& to, const Copies& copies) {
        // The assignment brings over members that RECORD doesn't list. It must come first:
        // afterwards it would overwrite what the fields' own copy functions have set.
        to = from;
        fieldsOf<T>().copy(&from, &to, copies);
    }
};

template <Described T>
struct Codec<std::vector<T>> {
    static void read(const Data& data, std::vector<T>& value, const Reading& how) {
        Elements all(data);
        // The data replaces the old elements and isn't added to them.
        value.clear();
        value.reserve(all.size());
        for (size_t i = 0; i < all.size(); i++) {
            // Read apart and then moved in, because a vector<bool> has no real bool to refer to.
            T element{};
            all.read(i, element, how);
            value.push_back(std::move(element));
        }
    }
    static Data write(const std::vector<T>& value, Enums enums) {
        Data::List list;
        for (const auto& element : value) list.push_back(toData<T>(element, enums));
        return list;
    }
    static void copy(const std::vector<T>& from, std::vector<T>& to, const Copies& copies) {
        to = from;
        // The bools are complete after the assignment, and to[i] would be a proxy that can't bind
        // to T&.
        if constexpr (!std::is_same_v<T, bool>)
            for (size_t i = 0; i < from.size(); i++) copyValue(from[i], to[i], copies);
    }
};

template <Described T, size_t N>
struct Codec<std::array<T, N>> {
    static void read(const Data& data, std::array<T, N>& value, const Reading& how) {
        Elements all(data);
        // An array can't grow or shrink, so for N = 3 both "1 2" and "1 2 3 4" are errors.
        if (all.size() != N) wrongData(data, "a list of the right length");
        for (size_t i = 0; i < N; i++) all.read(i, value[i], how);
    }
    static Data write(const std::array<T, N>& value, Enums enums) {
        Data::List list;
        for (const T& element : value) list.push_back(toData(element, enums));
        return list;
    }
    static void copy(const std::array<T, N>& from, std::array<T, N>& to, const Copies& copies) {
        for (size_t i = 0; i < N; i++) copyValue(from[i], to[i], copies);
    }
};

// Keys of Data are text, so a key type must convert to text and back: the integer 3 is stored
// under "3".
template <class Key, Described T>
    requires(std::is_same_v<Key, std::string> || std::is_integral_v<Key> || NamedEnum<Key>)
struct Codec<std::map<Key, T>> {
    static void read(const Data& data, std::map<Key, T>& value, const Reading& how) {
        value.clear();
        for (const auto& [key, element] : data.map()) {
            try {
                // Within the try, so a key that can't be converted is reported with its place too.
                // The index operator creates the element, which is then read in place.
                engine::read(element, value[fromData<Key>(key)], how);
            } catch (const DataError& error) {
                wrongPart("'" + key + "'", error);
            }
        }
    }
    static Data write(const std::map<Key, T>& value, Enums enums) {
        Data::Map map;
        for (const auto& [key, element] : value) map[toData(key, enums).asText()] = toData(element, enums);
        return map;
    }
    static void copy(const std::map<Key, T>& from, std::map<Key, T>& to, const Copies& copies) {
        to = from;
        // The assignment above has created every key, so at() finds it.
        for (const auto& [key, element] : from) copyValue(element, to.at(key), copies);
    }
};

template <Described T>
struct Codec<std::optional<T>> {
    static void read(const Data& data, std::optional<T>& value, const Reading& how) {
        value.reset();
        // Null means no value and doesn't reach the inner codec, which might ignore it. Writing an
        // empty optional gives null again.
        if (!data.isNull()) engine::read(data, value.emplace(), how);
    }
    static Data write(const std::optional<T>& value, Enums enums) { return value ? toData(*value, enums) : Data(); }
    static void copy(const std::optional<T>& from, std::optional<T>& to, const Copies& copies) {
        to = from;
        // Both hold a value here, as the assignment has just made them equal.
        if (from) copyValue(*from, *to, copies);
    }
};

template <>
struct Codec<Vec2> {  // "3 4"; one number stands for both
    static void read(const Data&, Vec2&, const Reading&);
    static Data write(const Vec2&, Enums);
};
template <>
struct Codec<Box> {  // left, bottom, right, top
    // Takes exactly four numbers, as a list or as a text with spaces.
    static void read(const Data&, Box&, const Reading&);
    static Data write(const Box&, Enums);
};
template <>
struct Codec<Colour> {  // "#F4574A", "#F4574A80"
    static void read(const Data&, Colour&, const Reading&);
    // Writes the alpha digits only for an alpha below 1.
    static Data write(const Colour&, Enums);
};

}  // namespace engine
