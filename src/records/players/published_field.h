// Publishes a value of the save in the player's document, for other players and for the player's other devices. Declare
// it beside its feature:
//
//     const Published<int> publishedStreak(StreakKeys::BestStreak, {.takes = ifGreater});
//
//     SPrefs::SetInt(StreakKeys::BestStreak, 12);
//     UserManager::UpdatedUserIfRequire();                          // writes it
//     streak->text = std::to_string(publishedStreak.of(*player));   // another player's
//
// The type is bool, int or std::string, or int64_t for a number that the save has as a text, such as a date in ticks.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/data.h"
#include "records/documents/document_field.h"

namespace vantorel {

struct LBUserDetail;
struct PublishedGroup;

/// Decides between the save's value, which is null when there is none, and that of the document.
using PublishedRule = bool (*)(const Data& saved, const Data& published);

inline bool never(const Data&, const Data&) { return false; }
inline bool always(const Data&, const Data&) { return true; }
// For a value that goes from the save to the document.
inline bool ifSaved(const Data& saved, const Data&) { return !saved.isNull(); }
inline bool ifSavedText(const Data& saved, const Data&) { return !saved.isNull() && !trimmed(saved.text()).empty(); }
// For a value that goes from the document to the save.
inline bool ifNotBlank(const Data&, const Data& published) { return !trimmed(published.text()).empty(); }
inline bool ifGreater(const Data& saved, const Data& published) {
    return published.asInt() > (saved.isNull() ? 0 : saved.asInt());
}

/// What happens to the two values. The game reads the document when it starts, and when the player signs in.
struct PublishedRules {
    std::string key{};                 // in the document, if it isn't the save key
    PublishedRule wins = never;        // the document takes the save's value as soon as it has been read
    PublishedRule takes = never;       // then the save takes the document's value, if another device has written it
    PublishedRule publishes = always;  // the document takes the save's value later; without a value, 0, false or ""
    bool endsWithTeam = false;         // both are deleted when the player leaves the team
    const PublishedGroup* group = nullptr;
};

/// Rules for fields that belong together, such as the score and the date of one event.
struct PublishedGroup {
    /// Replaces `takes`. It's called when another device has written one of the fields. `takeEach` takes those by their
    /// own rules.
    std::function<void(const LBUserDetail& published, const std::function<void()>& takeEach)> takes{};
    /// Replaces `publishes`, and returns whether the document has changed. `publishEach` follows the fields' own rules.
    std::function<bool(LBUserDetail& published, const std::function<bool()>& publishEach)> publishes{};
};

/// A declared field of any type.
class PublishedField {
public:
    using Value = std::variant<int, int64_t, bool, std::string>;

    PublishedField(const PublishedField&) = delete;
    ~PublishedField();

    /// Returns all fields, sorted by key.
    static const std::vector<const PublishedField*>& all();

    const std::string saveKey, key;
    const Value empty;
    const PublishedRules rules;

    /// False for a field that is only read, from documents of other versions.
    bool isWritten() const { return rules.publishes != never; }
    /// Converts a document's value, which may have any type, to the field's type.
    Data read(const Data& value) const;
    /// Returns the value in a player's record.
    Data in(const LBUserDetail&) const;
    void set(LBUserDetail&, const Data& value) const;

protected:
    PublishedField(std::string savedAs, Value, const PublishedRules&);  // throws std::logic_error if the key is taken
};

template <class T>
class Published : public PublishedField {
public:
    explicit Published(std::string savedAs, const PublishedRules& how = {})
        : PublishedField(std::move(savedAs), T(), how) {}

    T of(const LBUserDetail& player) const {
        T value{};
        readField(in(player), value);
        return value;
    }
};

}  // namespace vantorel
