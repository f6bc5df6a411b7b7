#include "accounts/cloud_save/cloud_history.h"

#include "accounts/cloud_save/cloud_fields.h"
#include "connection/cloud.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

SAVE_KEYS(CloudSaveHistory)

std::string keyOf(const std::string& saveId) { return keyForStore(CloudSaveHistory + ("_" + saveId)); }

/// Leaves out the fields that are progress.
Data::Map remembered(const Data::Map& fields) {
    Data::Map all;
    for (const CloudField& field : cloudFields())
        if (const auto found = fields.find(field.name); found != fields.end() && field.rule != CloudField::Progress)
            all.insert(*found);
    return all;
}

}  // namespace

CloudHistory CloudHistory::load(const LocalSave& save, const std::string& saveId) {
    return CloudHistory(fromText(save.text(keyOf(saveId)).value_or("")));
}

void CloudHistory::store(LocalSave& save, const std::string& saveId) const { save.setText(keyOf(saveId), text()); }

void CloudHistory::forget(const std::string& saveId) { SPrefs::DeleteKey(keyOf(saveId)); }

void CloudHistory::sent(const Data::Map& fields) { FieldHistory::sent(remembered(fields)); }

// No earlier write can arrive after this one, because each requires the version of the document that it has read.
void CloudHistory::confirmed(const Data::Map& fields) { FieldHistory::confirmed(remembered(fields)); }

}  // namespace vantorel
