/*
 * Tracks for each field the last value confirmed or merged, and a list of the values sent since
 * without an answer. sent() extends the list, confirmed() settles it, and contains() looks in
 * both; text() and fromText() carry both maps through JSON.
 */
#include "accounts/cloud_save/field_history.h"

#include <algorithm>

namespace vantorel {
namespace {

bool lists(const Data& values, const Data& value) {
    return values.isList() && std::ranges::find(values.list(), value) != values.list().end();
}

}  // namespace

FieldHistory FieldHistory::fromText(const std::string& json) {
    try {
        Data stored = Data::fromJson(json);
        FieldHistory history;
        history.known_ = std::move(stored["known"].map());
        history.unanswered_ = std::move(stored["unanswered"].map());
        return history;
    } catch (const DataError&) {
        return {};
    }
}

std::string FieldHistory::text() const {
    return Data(Data::Map{{"known", known_}, {"unanswered", unanswered_}}).toJson();
}

bool FieldHistory::contains(const std::string& field, const Data& value) const {
    const auto known = known_.find(field), unanswered = unanswered_.find(field);
    return (known != known_.end() && known->second == value) ||
           (unanswered != unanswered_.end() && lists(unanswered->second, value));
}

void FieldHistory::sent(const Data::Map& fields) {
    // A value sent twice is listed once, so retries don't lengthen the list.
    for (const auto& [name, value] : fields)
        if (!value.isNull() && !lists(unanswered_[name], value)) unanswered_[name].list().push_back(value);
}

void FieldHistory::confirmed(const Data::Map& fields) {
    for (const auto& [name, value] : fields) {
        // A removed field becomes known as null, although sent() skips it.
        known_[name] = value;
        // Sent 5, then 7: once 7 is confirmed, 5 is dropped too.
        unanswered_.erase(name);
    }
}

}  // namespace vantorel
