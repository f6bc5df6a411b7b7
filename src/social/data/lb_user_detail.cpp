/*
 * Converts a player's record from and to the fields of its document by the table userFields(), in
 * which the use of each entry decides whether it is read, written or both.
 */
#include "social/data/lb_user_detail.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "social/data/user_fields.h"

namespace vantorel {

LBUserDetail::LBUserDetail(const Data& fields, const std::string& id) : ID(id), Country(""), IsActive(false) {
    try {
        // The first DataError ends this loop. Fields earlier in the table keep what was read, and
        // later ones keep their initial values.
        for (const UserField& field : userFields())
            if (field.use == UserField::Both || field.use == UserField::OnlyRead)
                readField(fields[field.key], field.field, *this);
        if (fields["Country"] == "") Country = "India";
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage("LBUserDetails Error here " + id + ": " + error.what());
    }
}

Data::Map LBUserDetail::ToDictionary() const {
    Data::Map fields;
    for (const UserField& field : userFields())
        if (field.use == UserField::Both || field.use == UserField::OnlyWritten)
            fields[field.key] = valueOf(field.field, *this);
    if (Country.empty()) fields["Country"] = {};  // an empty text would be read as the default country
    // This is also true for an empty text, so "" and "   " are both written as "".
    if (std::ranges::all_of(TeamID, [](char c) { return c == ' '; })) fields["TeamID"] = "";
    return fields;
}

std::string LBUserDetail::ToString() const { return Data(ToDictionary()).toJson(); }

}  // namespace vantorel
