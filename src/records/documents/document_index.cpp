/*
 * Collects the declared indexes, finds the one that serves a query, and picks the document fields
 * that they cover. A query is compared with an index's example by its form, not by its values; an
 * index with a period also checks that the dates enclose exactly one period. Documents are held to
 * the same kinds of values as the examples, so a field of another kind is left out.
 */
#include "records/documents/document_index.h"

#include <algorithm>
#include <limits>

namespace vantorel {

namespace {

constexpr size_t LongestText = 256;  // PostgreSQL refuses index entries of over 2,700 bytes

// A later declaration can move the elements, so pointers from indexFor hold only until then.
std::vector<DocumentIndex>& indexes() {
    static std::vector<DocumentIndex> all;
    return all;
}

// The kind of the value belongs to the form: a query for the number 5 doesn't fit an example with
// an empty text.
bool haveSameForm(const Query::Condition& a, const Query::Condition& b) {
    return a.field == b.field && a.test == b.test && a.value.isText() == b.value.isText() &&
           a.value.isInt() == b.value.isInt();
}
bool areSame(const Query::Order& a, const Query::Order& b) {
    return a.field == b.field && a.descending == b.descending;
}

/// Returns null if the value counts as absent where the example has this condition.
Data fitting(const Query::Condition& example, const Data& value) {
    // For a list, unfit elements are dropped one by one, and the field is absent only if none
    // remain.
    if (example.test == Query::Test::Contains) {
        Data::List texts;
        if (value.isList())
            std::ranges::copy_if(value.list(), std::back_inserter(texts),
                                 [](const Data& element) { return element.isText() && isIndexable(element); });
        return texts.empty() ? Data() : Data(std::move(texts));
    }
    return value.isText() == example.value.isText() && isIndexable(value) ? value : Data();
}

}  // namespace

DocumentIndex::DocumentIndex(Query example, Span period) : example_(std::move(example)), period_(period) {
    indexes().push_back(*this);
}

bool DocumentIndex::serves(const Query& query) const {
    // Conditions may come in any order, but the orders must agree in sequence, since sorting by
    // one field and then another differs from the reverse. Testing the period last keeps periodOf
    // from dividing by an empty one.
    return query.collection == example_.collection &&
           std::ranges::is_permutation(query.conditions, example_.conditions, haveSameForm) &&
           std::ranges::equal(query.orders, example_.orders, areSame) && (period_ == Span{} || periodOf(query));
}

// Call it only for a query that the index serves: the search result is used without a check for
// the end. The reference points into the query, which must outlive it.
const Data& DocumentIndex::valueFor(const Query::Condition& ofExample, const Query& query) {
    return std::ranges::find_if(query.conditions,
                                [&](const auto& condition) {
                                    return condition.field == ofExample.field && condition.test == ofExample.test;
                                })
        ->value;
}

std::optional<int64_t> DocumentIndex::periodOf(const Query& query) const {
    using Limits = std::numeric_limits<int64_t>;
    // The extreme values mark a missing limit. Returning on them also keeps the addition below
    // from overflowing.
    int64_t after = Limits::max(), before = Limits::min();
    for (const auto& [field, test, value] : query.conditions) {
        if (test == Query::Test::Greater) after = value.asInt();
        if (test == Query::Test::Less) before = value.asInt();
    }
    if (after == Limits::max() || before == Limits::min()) return {};
    // Both limits are exclusive. With a period of 10 ticks, Greater 19 and Less 30 give the start
    // 20 and the number 2, and 30 / 10 is 3, so the result is 2. Less 40 would enclose two periods
    // and give nullopt.
    const int64_t start = after + 1, number = start / period_.ticks;
    const bool isWhole = start >= 0 && start % period_.ticks == 0 && before % period_.ticks == 0;
    return isWhole && before / period_.ticks == number + 1 ? std::optional(number) : std::nullopt;
}

const std::vector<DocumentIndex>& documentIndexes() { return indexes(); }

bool isIndexed(const CollectionPath& collection) {
    return std::ranges::any_of(indexes(), [&](const auto& index) { return index.example().collection == collection; });
}

const DocumentIndex* indexFor(const Query& query) {
    const auto found = std::ranges::find_if(indexes(), [&](const auto& index) { return index.serves(query); });
    return found == indexes().end() ? nullptr : &*found;
}

bool isIndexable(const Data& value) {
    // PostgreSQL can't keep a zero character in a text.
    if (value.isText()) return value.text().size() <= LongestText && value.text().find('\0') == std::string::npos;
    return value.isInt();
}

Data::Map indexedFields(const Document& document) {
    Data::Map fields;
    const auto add = [&](const Query::Condition& example) {
        if (Data value = fitting(example, document[example.field]); !value.isNull())
            fields[example.field] = std::move(value);
    };
    for (const DocumentIndex& index : indexes()) {
        if (index.example().collection != document.path.collection()) continue;
        for (const auto& condition : index.example().conditions) add(condition);
        // An order has no example value, so the 0 stands in to admit whole numbers only.
        for (const auto& order : index.example().orders) add({order.field, Query::Test::Less, 0});
    }
    return fields;
}

}  // namespace vantorel
