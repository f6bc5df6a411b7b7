// Keeps the player's record and the save in step, by the rules that each feature declares: see published_field.h.
#pragma once
#include "core/vantorel.h"
#include "engine/data/data.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

class CurrentUserDataManager {
public:
    /// Combines the save and the record wherever a field has a rule for that, and gives both the result. Returns
    /// whether the record has changed.
    static bool merge(LBUserDetail&);

    /// Call this with each change of the profile. The player's other devices take the one that was edited last.
    static void profileEdited();
    /// Adds the whole profile to the changed fields if it was edited. Another device may have edited other parts of it,
    /// and each device would take the mixture for its own profile.
    static void completeEdit(Data::Map& changed, const Data::Map& all);
    /// Takes the profile if another device has edited it since. Otherwise this one would write its older profile back.
    static void takeProfile(const LBUserDetail&);
    /// Lays the save's values over a document that was just read or created.
    static void GetLocalUpdatedUser(LBUserDetail&);
    /// Takes the document's values into the save. `documentFields` are those that the store has. A value that this
    /// device has itself written or taken before is not newer than the save, and is left out.
    static void SetCurrentUserIntegerKeysOnLocal(const LBUserDetail&, const Data::Map& documentFields);
    /// Brings the record up to date with the save, and returns whether anything has changed.
    static bool IsUpdateRequireWithLocalDB(LBUserDetail&);
    /// Does this only with what belongs to the player's team, in a record that was just read from the store.
    static void publishForTeam(LBUserDetail&);

    /// Note a write before it is sent and when it has succeeded.
    static void sent(const std::string& userId, const Data::Map& documentFields);
    static void confirmed(const std::string& userId, const Data::Map& documentFields);
    /// Deletes what the save has for the last team, and takes what another device has already won for the next one.
    static void changeTeam(const LBUserDetail&, const std::string& next);
    /// Lets the save take all values of the document again, because it now has another player's.
    static void forget(const std::string& userId);
};

}  // namespace vantorel
