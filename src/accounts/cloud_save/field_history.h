// What a device remembers of a document that it shares with other devices, so that it doesn't take its own older value
// for a newer one.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

class FieldHistory {
public:
    /// An unreadable text gives an empty history.
    static FieldHistory fromText(const std::string& json);
    std::string text() const;

    bool empty() const { return known_.empty() && unanswered_.empty(); }
    /// True for the value last known to be in the document, and for those sent since without an answer.
    bool contains(const std::string& field, const Data& value) const;

    void merged(const std::string& field, const Data& value) { known_[field] = value; }
    /// These take the fields of a write. A null value is a field that the write removes.
    void sent(const Data::Map& fields);
    void confirmed(const Data::Map& fields);

private:
    Data::Map known_;
    Data::Map unanswered_;  // a list for each field
};

}  // namespace vantorel
