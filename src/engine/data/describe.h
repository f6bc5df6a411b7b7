// Reflection. A type lists its fields once, and can then be read from scene files, serialised as JSON and copied:
//
//     struct Dish { std::string code; int price = 0; RECORD(Dish, code, price) };
//     ENUM(Mood, Calm, Hurried = 5, Angry)
//
// Components list their fields with COMPONENT; see engine/scene/component.h.
#pragma once
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/math.h"
#include "engine/base/ref.h"
#include "engine/data/data.h"

namespace engine {

class Object;

/// Options for reading a value from Data.
struct Reading {
    Object* from = nullptr;  // the object that relative paths start at; null outside scenes
    bool strict = false;     // makes an unknown field an error; use it for asset files, not for saves
    bool thorough = false;   // also checks that the pictures that are named exist
};
enum class Enums { AsNames, AsNumbers };
/// Maps each object and component of a copied tree to its copy.
using Copies = std::unordered_map<const Mortal*, Mortal*>;

/// Converts a T to and from Data. Specialise it to support a new field type.
template <class T>
struct Codec;
template <class T>
concept Described = requires { sizeof(Codec<T>); };

template <Described T>
void read(const Data& data, T& value, const Reading& how = {}) {
    Codec<T>::read(data, value, how);
}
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
template <class T>
void copyValue(const T& from, T& to, const Copies& copies) {
    if constexpr (requires { Codec<T>::copy(from, to, copies); })
        Codec<T>::copy(from, to, copies);
    else
        to = from;
}

// ---- fields

struct AnyCodec {
    void (*read)(const Data&, void*, const Reading&);
    Data (*write)(const void*, Enums);
    void (*copy)(const void*, void*, const Copies&);
};
template <class T>
inline constexpr AnyCodec anyCodec{
    [](const Data& data, void* value, const Reading& how) { read(data, *static_cast<T*>(value), how); },
    [](const void* value, Enums enums) { return toData(*static_cast<const T*>(value), enums); },
    [](const void* from, void* to, const Copies& copies) {
        copyValue(*static_cast<const T*>(from), *static_cast<T*>(to), copies);
    }};

struct Field {
    std::string name;
    std::ptrdiff_t offset;
    const AnyCodec* codec;

    void* in(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* in(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

class Fields {
public:
    template <Described... Members>
    void add(const void* owner, const char* names, const Members&... members) {
        addAll(owner, names, {{&members, &anyCodec<Members>}...});
    }
    const std::vector<Field>& all() const { return all_; }
    const Field* find(std::string_view name) const;
    const Field* findPlural(std::string_view one) const;  // "dishes" for "dish"

    /// In strict mode, a list may also be given element by element: several "dish" entries fill the field "dishes".
    void read(const Data&, void* owner, const char* type, const Reading&) const;
    Data write(const void* owner, Enums) const;
    void copy(const void* from, void* to, const Copies&) const;

    static std::vector<std::string> split(const char* names);  // splits at commas

private:
    struct Member {
        const void* address;
        const AnyCodec* codec;
    };
    void addAll(const void* owner, const char* names, std::initializer_list<Member>);

    std::vector<Field> all_;
};

template <class T>
concept Record = requires(const T& t, Fields& f) { t.describeRecord(f); };

template <Record T>
const Fields& fieldsOf() {
    static const Fields fields = [] {
        Fields f;
        T example{};
        example.describeRecord(f);
        return f;
    }();
    return fields;
}

// The list of fields is a template, so only files that read, write or copy the record compile its codecs.
#define RECORD(Type, ...)                                          \
    static constexpr const char* recordName = #Type;               \
    template <class FieldList>                                     \
    void describeRecord(FieldList& fields) const {                 \
        fields.add(this, #__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__); \
    }

// ---- enumerations

class EnumNames {
public:
    EnumNames(const char* type, const char* members);
    int value(const Data&) const;  // accepts a name or a number, and throws if it is unknown
    std::optional<int> find(std::string_view name) const;
    const std::string& name(int value) const;  // empty when no member has it
    const std::vector<std::pair<std::string, int>>& all() const { return all_; }

private:
    std::string type_;
    std::vector<std::pair<std::string, int>> all_;
};

#define ENUM(Type, ...)                    \
    enum class Type : int { __VA_ARGS__ }; \
    ENUM_NAMES(inline, Type, __VA_ARGS__)
/// Declares an ENUM inside a class.
#define INNER_ENUM(Type, ...)              \
    enum class Type : int { __VA_ARGS__ }; \
    ENUM_NAMES(friend inline, Type, __VA_ARGS__)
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
template <NamedEnum T>
std::optional<T> enumOf(std::string_view name) {
    auto found = namesOf(T{}).find(name);
    return found ? std::optional<T>(T(*found)) : std::nullopt;
}

}  // namespace engine

#include "engine/data/codecs.h"  // the codecs of the standard types
