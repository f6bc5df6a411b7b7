// Indexes for collections that grow with the number of players. There, a store answers only the queries that an index
// serves. Declare an index beside the collection's rule, with an example of the query:
//
//     const DocumentIndex byName(Query(players()).equal("DisplayName", ""));
//     const DocumentIndex bestOfCountry(Query(players()).equal("Country", "").orderByDescending("Score"));
//     const DocumentIndex bestOfDay(Query(players()).greater("Date", 0).less("Date", 0).orderByDescending("Score"),
//                                   Span::days(1));
//
// The example's values show the kinds of the fields: a text or a whole number. A field to order by is a whole number.
// For these queries, a field counts as absent when it has another kind, over 256 bytes or a zero character.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/base/date.h"
#include "records/documents/documents.h"

namespace vantorel {

class DocumentIndex {
public:
    /// With a `period`, the example has a Greater and a Less for the same date. The index then serves only queries for
    /// one whole period, counted from Date 0, and reads no other documents. With any two dates, players could find out
    /// the time of a date of which they see only the day.
    explicit DocumentIndex(Query example, Span period = {});

    const Query& example() const { return example_; }
    Span period() const { return period_; }
    bool serves(const Query&) const;

    /// Returns the query's value for a condition of the example.
    static const Data& valueFor(const Query::Condition& ofExample, const Query&);
    /// Returns the number of the period that the query's dates enclose, or nullopt when they enclose anything else.
    std::optional<int64_t> periodOf(const Query&) const;

private:
    Query example_;
    Span period_;
};

// Stores call these.
const std::vector<DocumentIndex>& documentIndexes();
bool isIndexed(const CollectionPath&);
const DocumentIndex* indexFor(const Query&);  // null when no index serves it
bool isIndexable(const Data&);                // whether a text or a number isn't too long or otherwise unfit
/// Returns the fields that the indexes of the document's collection name, without the values that count as absent.
Data::Map indexedFields(const Document&);

}  // namespace vantorel
