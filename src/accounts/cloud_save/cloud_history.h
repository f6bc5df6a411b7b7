// What a device remembers of one cloud save, so that it doesn't merge its own older write back.
#pragma once
#include <string>

#include "accounts/cloud_save/field_history.h"
#include "accounts/cloud_save/local_save.h"

namespace vantorel {

/// It covers the fields of "GlobalData" that aren't progress, and is kept in the local save. It is empty until the
/// device has merged the save, or has sent it the first write.
class CloudHistory : public FieldHistory {
public:
    CloudHistory() = default;
    static CloudHistory load(const LocalSave&, const std::string& saveId);  // empty if it is missing or unreadable
    void store(LocalSave&, const std::string& saveId) const;
    /// Lets the next sync merge the balances in the cloud, as on a device that has never merged the save.
    static void forget(const std::string& saveId);

    void sent(const Data::Map& fields);
    void confirmed(const Data::Map& fields);

private:
    explicit CloudHistory(FieldHistory history) : FieldHistory(std::move(history)) {}
};

}  // namespace vantorel
