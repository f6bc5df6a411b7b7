#include "server/indexed_query.h"

#include <algorithm>
#include <set>

namespace vantorel {

namespace {

using Test = Query::Test;

std::string textOf(const std::string& field) { return "(keys->>" + sqlText(field) + ")"; }
std::string numberOf(const std::string& field) { return "(" + textOf(field) + "::bigint)"; }
std::string valueOf(const Query::Condition& example) {
    return example.value.isText() ? textOf(example.field) : numberOf(example.field);
}
bool isRange(const Query::Condition& condition) {
    return condition.test == Test::Greater || condition.test == Test::Less;
}
bool isList(const Query::Condition& condition) { return condition.test == Test::Contains; }

/// Returns the number of the period in which the index's date lies.
std::string periodOf(const DocumentIndex& index) {
    const auto date = std::ranges::find(index.example().conditions, Test::Greater, &Query::Condition::test);
    return "(" + numberOf(date->field) + " / " + std::to_string(index.period().ticks) + ")";
}

/// Both the index and its statement have this condition. The planner compares the texts. A constant in place of a
/// parameter for the collection makes a query 3,000 times as fast.
std::string partOf(const DocumentIndex& index) {
    std::set<std::string> fields;
    for (const auto& condition : index.example().conditions)
        if (!isList(condition)) fields.insert(condition.field);
    for (const auto& order : index.example().orders) fields.insert(order.field);
    std::string where = " WHERE collection = " + sqlText(index.example().collection.text());
    for (const std::string& field : fields) where += " AND keys ? " + sqlText(field);
    return where;
}

std::string orderOf(const DocumentIndex& index) {
    std::string order;
    for (const auto& [field, descending] : index.example().orders)
        order += numberOf(field) + (descending ? " DESC, " : ", ");
    return order + "id";
}

}  // namespace

std::string definitionOf(const DocumentIndex& index) {
    const auto& conditions = index.example().conditions;
    if (const auto list = std::ranges::find_if(conditions, isList); list != conditions.end())
        return " ON documents USING gin ((keys->" + sqlText(list->field) + "))" + partOf(index);

    std::string columns;
    std::set<std::string> ranges;  // last, so that the order holds and yet no document is read in vain
    for (const auto& condition : conditions) {
        if (isRange(condition))
            ranges.insert(valueOf(condition));
        else
            columns += valueOf(condition) + ", ";
    }
    if (index.period() != Span{}) columns += periodOf(index) + ", ";
    columns += orderOf(index);
    for (const std::string& range : ranges) columns += ", " + range;
    return " ON documents (" + columns + ")" + partOf(index);
}

Database::Statement selectBy(const DocumentIndex& index, const Query& query, int count, int skipped,
                             std::optional<int> longestBody) {
    const std::string body =
        longestBody ? "CASE WHEN octet_length(body) <= " + std::to_string(*longestBody) + " THEN body END" : "body";
    Database::Statement select{"SELECT id, version, " + body + " FROM documents" + partOf(index), {}};
    const auto add = [&](const std::string& condition, const Data& value) {
        select.values.push_back(value.asText());
        select.sql += " AND " + condition + " $" + std::to_string(select.values.size());
    };
    for (const auto& condition : index.example().conditions) {
        const char* const signs[] = {" =", " >", " <", " ?"};
        const std::string value = isList(condition) ? "keys->" + sqlText(condition.field) : valueOf(condition);
        add(value + signs[size_t(condition.test)], DocumentIndex::valueFor(condition, query));
    }
    if (index.period() != Span{}) add(periodOf(index) + " =", *index.periodOf(query));
    // The planner would read a whole collection in the order of its ids rather than sort what a list's index finds.
    const bool hasList = std::ranges::any_of(index.example().conditions, isList);
    select.sql += " ORDER BY " + (hasList ? "id || ''" : orderOf(index)) + " LIMIT " + std::to_string(count);
    if (skipped > 0) select.sql += " OFFSET " + std::to_string(skipped);
    return select;
}

}  // namespace vantorel
