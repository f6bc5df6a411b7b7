// What a device remembers of one cloud save, so that it doesn't merge its own older write back.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "accounts/cloud_save/local_save.h"
#include "engine/data/data.h"

namespace vantorel {

/// It covers the fields of "GlobalData" that aren't progress, and is kept in the local save.
class CloudHistory {
public:
    CloudHistory() = default;
    static CloudHistory load(const LocalSave&, const std::string& saveId);  // empty if it is missing or unreadable
    void store(LocalSave&, const std::string& saveId) const;

    /// True until the device has merged the save, or has sent it the first write.
    bool empty() const { return known_.empty() && unanswered_.empty(); }
    /// True for the value last known to be in the cloud, and for those sent since without an answer.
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
