// Converts field values to and from Data, and copies them. describe.h includes this header.
#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/math.h"
#include "engine/data/describe.h"

namespace engine {

// Converts values between C++ types and Data, with one Codec specialisation for each kind of type.
// A read fills a value that already exists, a write builds a Data, and a copy goes on into the
// elements or fields. Containers hand `how`, `enums` and `copies` down to their elements, so
// nested types are converted by recursion. A DataError thrown inside an element or a map entry
// picks up its location on the way out.
double asWritten(float);  // converts 0.1f to 0.1 rather than 0.10000000149
/// Throws the error again, adding the element or key in which it occurred.
[[noreturn]] void rethrowWithLocation(const std::string& part, const DataError&);

/// The elements of a list. A string is split at its spaces, as in levels="1 2 3".
class Elements {
public:
    explicit Elements(const Data&);
    // A copy's all_ would still refer to the list that the first object used, which may be gone by
    // then.
    Elements(const Elements&) = delete;

    size_t size() const { return all_.size(); }
    const Data& operator[](size_t i) const { return all_[i]; }
    template <class T>
    void read(size_t i, T& value, const Reading& how) const {
        try {
            engine::read(all_[i], value, how);
        } catch (const DataError& error) {
            // With a single element the position tells the reader nothing, so the message stays as
            // it is.
            if (size() == 1) throw;
            // Positions count from 1 in messages: index 0 is "element 1".
            rethrowWithLocation("element " + std::to_string(i + 1), error);
        }
    }

private:
    // Declared before all_, so that it already exists when the constructor binds all_.
    Data::List split_;
    const Data::List& all_;
};

template <class T>
    requires std::is_arithmetic_v<T>
struct Codec<T> {
    static void read(const Data& data, T& value, const Reading& how) {
        if (data.isNull() && !how.strict) return;  // saved JSON holds null in place of NaN
        if constexpr (std::is_same_v<T, bool>)
            value = data.asBool();
        else if constexpr (std::is_integral_v<T>) {
            int64_t number = data.asInt();
            // Without this check a number that is too large would wrap: 300 read into a uint8_t
            // would become 44.
            if (!std::in_range<T>(number)) throwWrongType(data, "a number of this size");
            value = T(number);
        } else
            value = T(data.asNumber());
    }
    static Data write(T value, Enums) {
        // Tested before the integers, because bool counts as an integral type too and would be
        // written as 1 or 0.
        if constexpr (std::is_same_v<T, bool>) return value;
        if constexpr (std::is_integral_v<T>) return int64_t(value);
        if constexpr (std::is_same_v<T, float>) return asWritten(value);
        return double(value);
    }
};

template <>
struct Codec<std::string> {
    static void read(const Data& data, std::string& value, const Reading& how) {
        // A null keeps the old text, except in strict reading, where asText() throws. Numbers and
        // booleans are accepted: 5 is read as "5".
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
        // A value without a name is written as its number even if names were asked for, so that it
        // is not lost.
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
        // The assignment brings over every member, described or not; the fields then apply
        // `copies` to the described ones.
        to = from;
        fieldsOf<T>().copy(&from, &to, copies);
    }
};

template <Described T>
struct Codec<std::vector<T>> {
    static void read(const Data& data, std::vector<T>& value, const Reading& how) {
        // Built before the clear, so that an error in splitting the data leaves the old list
        // alone. An error in a later element leaves the elements before it.
        Elements all(data);
        value.clear();
        value.reserve(all.size());
        for (size_t i = 0; i < all.size(); i++) {
            // Each element starts from its defaults rather than from what the list held before. A
            // local variable also works for vector<bool>, whose elements can't be bound to a
            // bool&.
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
        // Gives `to` the same size, which the loop below needs before it indexes into it.
        to = from;
        // A vector<bool> packs its elements, so to[i] is no bool& that could be filled. The
        // assignment has already copied them.
        if constexpr (!std::is_same_v<T, bool>)
            for (size_t i = 0; i < from.size(); i++) copyValue(from[i], to[i], copies);
    }
};

template <Described T, size_t N>
struct Codec<std::array<T, N>> {
    static void read(const Data& data, std::array<T, N>& value, const Reading& how) {
        Elements all(data);
        // Checked before any element is read, so a list of the wrong length leaves the array
        // untouched.
        if (all.size() != N) throwWrongType(data, "a list of the right length");
        // Reads into the existing elements, so a number that is null in the data keeps its old
        // value unless reading is strict.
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

// Data::Map has text keys, so Key is limited to types that can be turned into text and back.
template <class Key, Described T>
    requires(std::is_same_v<Key, std::string> || std::is_integral_v<Key> || NamedEnum<Key>)
struct Codec<std::map<Key, T>> {
    static void read(const Data& data, std::map<Key, T>& value, const Reading& how) {
        value.clear();
        for (const auto& [key, element] : data.map()) {
            try {
                // The key is converted inside the try as well, so an invalid key is reported with
                // its location. The entry is created before its value is read, and stays in the
                // map if that read throws.
                engine::read(element, value[fromData<Key>(key)], how);
            } catch (const DataError& error) {
                rethrowWithLocation("'" + key + "'", error);
            }
        }
    }
    static Data write(const std::map<Key, T>& value, Enums enums) {
        Data::Map map;
        // Keys go through asText() because toData may give a number: the key 7 is stored as "7".
        for (const auto& [key, element] : value) map[toData(key, enums).asText()] = toData(element, enums);
        return map;
    }
    static void copy(const std::map<Key, T>& from, std::map<Key, T>& to, const Copies& copies) {
        // Must come first: it creates every key of `from`, so that at() finds each one.
        to = from;
        for (const auto& [key, element] : from) copyValue(element, to.at(key), copies);
    }
};

template <Described T>
struct Codec<std::optional<T>> {
    static void read(const Data& data, std::optional<T>& value, const Reading& how) {
        // Here null means "no value", in strict reading too, unlike a plain number, which keeps
        // its old value or throws.
        value.reset();
        if (!data.isNull()) engine::read(data, value.emplace(), how);
    }
    // An empty optional becomes null, which read turns back into an empty one.
    static Data write(const std::optional<T>& value, Enums enums) { return value ? toData(*value, enums) : Data(); }
    static void copy(const std::optional<T>& from, std::optional<T>& to, const Copies& copies) {
        to = from;
        if (from) copyValue(*from, *to, copies);
    }
};

template <>
struct Codec<Vec2> {  // "3 4", or one number for both x and y
    static void read(const Data&, Vec2&, const Reading&);
    static Data write(const Vec2&, Enums);
};
template <>
struct Codec<Box> {  // left, bottom, right, top
    static void read(const Data&, Box&, const Reading&);
    static Data write(const Box&, Enums);
};
std::optional<Colour> colourIn(std::string_view);  // "#F4574A", "#F4574A80"
template <>
struct Codec<Colour> {
    static void read(const Data&, Colour&, const Reading&);
    static Data write(const Colour&, Enums);
};

}  // namespace engine
