#include "accounts/cloud_save/cloud_history.h"

#include <algorithm>

#include "accounts/cloud_save/cloud_fields.h"
#include "core/store/save_key.h"

namespace vantorel {
namespace {

SAVE_KEYS(CloudSaveHistory)

std::string keyOf(const std::string& saveId) { return CloudSaveHistory + ("_" + saveId); }

bool lists(const Data& values, const Data& value) {
    return values.isList() && std::ranges::find(values.list(), value) != values.list().end();
}

/// Calls `use` with the name and value of each field that isn't progress.
void eachRemembered(const Data::Map& fields, const auto& use) {
    for (const CloudField& field : cloudFields())
        if (const auto found = fields.find(field.name); found != fields.end() && field.rule != CloudField::Progress)
            use(found->first, found->second);
}

}  // namespace

CloudHistory CloudHistory::load(const LocalSave& save, const std::string& saveId) {
    const auto json = save.text(keyOf(saveId));
    if (!json) return {};
    try {
        Data stored = Data::fromJson(*json);
        CloudHistory history;
        history.known_ = std::move(stored["known"].map());
        history.unanswered_ = std::move(stored["unanswered"].map());
        return history;
    } catch (const DataError&) {
        return {};
    }
}

void CloudHistory::store(LocalSave& save, const std::string& saveId) const {
    save.setText(keyOf(saveId), Data(Data::Map{{"known", known_}, {"unanswered", unanswered_}}).toJson());
}

bool CloudHistory::contains(const std::string& field, const Data& value) const {
    const auto known = known_.find(field), unanswered = unanswered_.find(field);
    return (known != known_.end() && known->second == value) ||
           (unanswered != unanswered_.end() && lists(unanswered->second, value));
}

void CloudHistory::sent(const Data::Map& fields) {
    eachRemembered(fields, [this](const std::string& name, const Data& value) {
        if (!value.isNull() && !lists(unanswered_[name], value)) unanswered_[name].list().push_back(value);
    });
}

// No earlier write can arrive after this one, because each requires the version of the document that it has read.
void CloudHistory::confirmed(const Data::Map& fields) {
    eachRemembered(fields, [this](const std::string& name, const Data& value) {
        known_[name] = value;
        unanswered_.erase(name);
    });
}

}  // namespace vantorel
