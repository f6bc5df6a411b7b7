// Publishes a value of the save in the player's document, for other players and for the player's other devices. Declare
// it beside its feature:
//
//     const Published<int> publishedStreak(StreakKeys::BestStreak, {.merges = greater});
//
//     SPrefs::SetInt(StreakKeys::BestStreak, 12);
//     UserManager::UpdatedUserIfRequire();                          // writes it
//     streak->text = std::to_string(publishedStreak.of(*player));   // another player's
//
// The type is bool, int or std::string, or int64_t for a number that the save has as a text, such as a date in ticks.
#pragma once
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/data.h"
#include "records/documents/document_field.h"

namespace vantorel {

struct LBUserDetail;
struct PublishedGroup;

/// Combines the values that two devices have of a field, and gives the same result in either order, so that all devices
/// agree. A value is null when a device has none.
using MergeRule = Data (*)(const Data&, const Data&);

Data greater(const Data&, const Data&);   // of two numbers
Data unite(const Data&, const Data&);     // the parts of two texts such as "a$b"
Data laterEnd(const Data&, const Data&);  // of two dates or timers, which are texts

/// Converts a date or a timer, in any form that the save has, to ticks. Returns 0 for anything else.
int64_t ticksOf(const Data&);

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
    std::string key{};           // in the document, if it isn't the save key
    MergeRule merges = nullptr;  // the save and the document both get the result; the other rules don't count then
    /// For a merged date: how far ahead it can lie. A later one is from a device whose clock was wrong, and counts as
    /// none. Allow a day more where a clock that is a time zone ahead must not cost the player anything.
    std::optional<Span> mostAhead{};
    PublishedRule wins = never;        // the document takes the save's value as soon as it has been read
    PublishedRule takes = never;       // then the save takes the document's value, if another device has written it
    PublishedRule publishes = always;  // the document takes the save's value later; without a value, 0, false or ""
    bool endsWithTeam = false;         // both are deleted when the player leaves the team
    bool endsWithPlayer = false;       // the save's is deleted when another player signs in on the device
    const PublishedGroup* group = nullptr;
};

/// Rules for fields that belong together, such as the score and the date of one event.
struct PublishedGroup {
    /// Replaces the fields' own `merges`. See the rules for groups below.
    std::function<Data::Map(const Data::Map&, const Data::Map&)> merges{};
    /// Replaces `takes`. It's called when another device has written one of the fields. `takeEach` takes those by their
    /// own rules.
    std::function<void(const LBUserDetail& published, const std::function<void()>& takeEach)> takes{};
    /// Replaces `publishes`, and returns whether the document has changed. `publishEach` follows the fields' own rules.
    /// It's called again before the write, with what the document has by then.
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
    /// True if the save and the document both get what a rule makes of their two values.
    bool isMerged() const { return rules.merges || (rules.group && rules.group->merges); }
    /// True if a write first needs to know what the player's other devices have stored since the document was read.
    bool dependsOnStored() const { return isMerged() || rules.endsWithTeam || (rules.group && rules.group->publishes); }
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

    T of(const LBUserDetail& player) const { return typed(in(player)); }
    T of(const Data::Map& values) const {
        const auto found = values.find(key);
        return found == values.end() ? T() : typed(found->second);
    }

private:
    static T typed(const Data& stored) {
        T value{};
        readField(stored, value);
        return value;
    }
};

// ---- rules for groups. Their maps have the fields' keys in the document, without the values that are 0, false or
// empty.

/// Combines each field by its own rule.
Data::Map mergeEach(const Data::Map&, const Data::Map&);

/// For what belongs to one period, such as the stars of a season. The values of the later period count: `period`
/// returns a greater number for it, such as its end in ticks. `within` combines those of the same period.
PublishedGroup ofPeriod(std::function<int64_t(const Data::Map&)> period,
                        std::function<Data::Map(const Data::Map&, const Data::Map&)> within = mergeEach);

/// Returns the values of the device that is further. The numbers are compared in turn until two differ, such as the
/// player's crate and the dishes for the next one.
const Data::Map& further(const Data::Map&, const Data::Map&, std::initializer_list<const Published<int>*>);

}  // namespace vantorel
