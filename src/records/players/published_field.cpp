/*
 * Keeps the list of fields that features declare for the player's document, and the rules by which
 * two versions of such values become one. A field enters itself into the list when it is built and
 * leaves it when it is destroyed. LBUserDetail goes through the list to read and write documents,
 * and mergeEach goes through it to apply the rule of each field. Values pass through read(), which
 * gives them the field's type.
 */
#include "records/players/published_field.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <stdexcept>

#include "engine/base/date.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {
namespace {

// The list is created on first use, so static fields in other source files can register in any
// order of initialisation. It is also destroyed after them, because it is complete before the
// first constructor ends.
std::vector<const PublishedField*>& declared() {
    static std::vector<const PublishedField*> fields;
    return fields;
}

int64_t numberOf(const Data& value) { return value.isNull() ? 0 : value.asInt(); }

const Data& valueIn(const Data::Map& values, const std::string& key) {
    static const Data none;
    const auto found = values.find(key);
    return found == values.end() ? none : found->second;
}

}  // namespace

// ---- rules

int64_t ticksOf(const Data& value) {
    // Numbers count as ticks already. A text is tried as a date first and then as a plain number,
    // and 0 stands for anything else.
    if (value.isInt()) return value.asInt();
    if (!value.isText()) return 0;
    const auto date = Date::parse(value.text());
    return date ? date->ticks : numberIn<int64_t>(trimmed(value.text())).value_or(0);
}

// Null counts as 0, and a stays if both are equal.
Data greater(const Data& a, const Data& b) { return numberOf(a) < numberOf(b) ? b : a; }

// The set sorts the parts and drops repeated ones, so "b$a" and "a$c" give "a$b$c" whichever side
// comes first. Without any part the result is null.
Data unite(const Data& a, const Data& b) {
    std::set<std::string> parts;
    for (const Data* side : {&a, &b})
        if (side->isText())
            for (const auto part : side->text() | std::views::split('$')) parts.emplace(part.begin(), part.end());
    std::string all;
    for (const std::string& part : parts)
        if (!part.empty()) all += (all.empty() ? "" : "$") + part;
    return all.empty() ? Data() : Data(all);
}

Data laterEnd(const Data& a, const Data& b) {
    const int64_t first = ticksOf(a), second = ticksOf(b);
    if (first != second) return first < second ? b : a;
    // Two texts may mean the same time, or both count as 0. The greater text then wins, so the
    // order of the arguments doesn't matter for them.
    return a.isNull() || (b.isText() && a.text() < b.text()) ? b : a;
}

// Fields without a merge rule are missing from the result, and so are undeclared keys. A rule gets
// null for a side that lacks the field, and isn't called when both sides are equal.
Data::Map mergeEach(const Data::Map& a, const Data::Map& b) {
    Data::Map merged;
    for (const PublishedField* field : declared())
        if (field->rules.merges && (a.contains(field->key) || b.contains(field->key))) {
            const Data &first = valueIn(a, field->key), &second = valueIn(b, field->key);
            merged.emplace(field->key, first == second ? first : field->rules.merges(first, second));
        }
    return merged;
}

// The side with the later period wins as a whole: with periods 7 and 8, nothing of 7 is kept. Only
// values of the same period are merged.
PublishedGroup ofPeriod(std::function<int64_t(const Data::Map&)> period,
                        std::function<Data::Map(const Data::Map&, const Data::Map&)> within) {
    return {.merges = [period = std::move(period), within = std::move(within)](const Data::Map& a, const Data::Map& b) {
        const int64_t here = period(a), there = period(b);
        return here == there ? within(a, b) : here < there ? b : a;
    }};
}

// The first number that differs decides, so with level before score, level 4 and score 10 beat
// level 3 and score 50. The result refers to one of the arguments, which has to outlive it.
const Data::Map& further(const Data::Map& a, const Data::Map& b, std::initializer_list<const Published<int>*> numbers) {
    for (const Published<int>* number : numbers)
        if (const int here = number->of(a), there = number->of(b); here != there) return here < there ? b : a;
    return a != b && Data(a).toJson() < Data(b).toJson() ? b : a;  // any choice, but the same on all devices
}

// ---- fields

PublishedField::PublishedField(std::string savedAs, Value none, const PublishedRules& how)
    : saveKey(std::move(savedAs)), key(how.key.empty() ? saveKey : how.key), empty(std::move(none)), rules(how) {
    // Inserting at this place keeps the list sorted by key, which LBUserDetail relies on for its
    // hint. The list holds the address of the field, so the field must stay where it was built.
    const auto place = std::ranges::lower_bound(declared(), key, {}, &PublishedField::key);
    if (place != declared().end() && (*place)->key == key)
        throw std::logic_error("the player's document has two fields named " + key);
    declared().insert(place, this);
}
PublishedField::~PublishedField() { std::erase(declared(), this); }

const std::vector<const PublishedField*>& PublishedField::all() { return declared(); }

// The type held by the empty value decides how the value is read. The lambda works on a copy,
// which is returned unchanged for null.
Data PublishedField::read(const Data& value) const {
    return std::visit(
        [&](auto field) {
            if (!value.isNull()) readField(value, field);
            return Data(field);
        },
        empty);
}
Data PublishedField::in(const LBUserDetail& player) const { return read(player.value(key)); }
void PublishedField::set(LBUserDetail& player, const Data& value) const { player.setValue(key, read(value)); }

}  // namespace vantorel
