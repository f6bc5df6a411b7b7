// Tells whether a write has happened whose answer got lost. Each one has an id, which the same commit notes in the
// player's record. So other writes of the player, also from another device, can't be taken for it:
//
//     const std::string id = WriteIds::create();  // save it before the first attempt
//     batch.update(record.path, {WriteIds::noted(record, id)});
//     if (WriteIds::has(record, id) == true) pay();  // later, with the record as it is then
#pragma once
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

struct WriteIds {
    static std::string create();
    /// Returns nothing while a server takes the player for somebody else, and shows only a part of the record.
    static std::optional<bool> has(const Document& record, const std::string& id);
    /// Returns the field of the record with the id added.
    static FieldValues::value_type noted(const Document& record, const std::string& id);
};

}  // namespace vantorel
