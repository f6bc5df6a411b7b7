/*
 * Works out what a participant has earned and converts a race's group to and from the data in the
 * save. The rest of the code uses ReachScore and StartScore, whatever names a race gives them
 * there. For that, stored() and read() rename the two fields in each row, in opposite directions.
 */
#include "events/rivals/rival_group.h"

#include <algorithm>

#include "accounts/profile_keys.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

void rename(Data::Map& fields, const std::string& from, const std::string& to) {
    auto field = fields.extract(from);
    if (field.empty()) return;
    field.key() = to;
    fields.insert(std::move(field));
}

}  // namespace

// A score that has fallen below its start counts as 0, and a negative start adds nothing. From 40
// to 52 it is min(52, 12) = 12, from 40 to 30 it is 0, and from -5 to 10 it is 10, not 15.
int Rival::gain() const { return std::max(0, std::min(ReachScore, ReachScore - StartScore)); }

void Rival::takeOverProfile() {
    const std::string name = SPrefs::GetString(DBKeys::Login_UserName);
    const bool isNamed = !name.empty() && name != "UserName";
    DisplayName = isNamed ? GameUtilities::GetPlayerLoginName(name) : GetLocalizedString("You");
    Avtar = SPrefs::GetInt(ProfileKeys::AvtarKey);
    Frame = SPrefs::GetInt(ProfileKeys::FrameKey);
    IsSelectedFBPhoto = SPrefs::GetBool(ProfileKeys::IsSelectFBPhoto);
    FBProfileLink = SPrefs::GetString(ProfileKeys::FBProfilePicURL);
    GoogleProfileLink = SPrefs::GetString(ProfileKeys::GoogleProfileUrl);
}

double RivalGroup::secondsSince(Date now) const { return (now - Date{StartDate}).totalSeconds(); }

Data RivalFields::stored(const RivalGroup& group) const {
    Data data = toData(group);
    for (Data& row : data["eventGrpUsers"].list()) {
        // `missing` lists fields by their names in Rival, so they have to be erased before the
        // renaming.
        for (const std::string& field : missing) row.map().erase(field);
        rename(row.map(), "ReachScore", score);
        rename(row.map(), "StartScore", start);
    }
    return data;
}

RivalGroup RivalFields::read(const std::string& json) const {
    Data data = Data::fromJson(json);
    for (Data& row : data["eventGrpUsers"].list()) {
        rename(row.map(), score, "ReachScore");
        rename(row.map(), start, "StartScore");
    }
    return fromData<RivalGroup>(data);
}

}  // namespace vantorel
