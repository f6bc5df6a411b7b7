#include "records/players/lb_user_detail.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "records/players/user_fields.h"

namespace vantorel {

LBUserDetail::LBUserDetail(const Data& fields, const std::string& id) : ID(id), Country(""), IsActive(false) {
    try {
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
    if (std::ranges::all_of(TeamID, [](char c) { return c == ' '; })) fields["TeamID"] = "";
    return fields;
}

std::string LBUserDetail::ToString() const {
    using U = LBUserDetail;
    static const std::pair<const char*, FieldOf<U>> shown[] = {
        {"ID: ", &U::ID},
        {", DisplayName: ", &U::DisplayName},
        {",Slogan: ", &U::Slogan},
        {", EmailId: ", &U::EmailId},
        {", IsSelectFBPhoto: ", &U::IsSelectFBPhoto},
        {", Country: ", &U::Country},
        {", ReachLevel: ", &U::ReachLevel},
        {", ReachTruck: ", &U::ReachTruck},
        {", TeamID: ", &U::TeamID},
        {", AvtarPic: ", &U::AvtarPic},
        {", AvtarFrame: ", &U::AvtarFrame},
        {", Help: ", &U::Help},
        {", Request: ", &U::Request},
        {", IsActive: ", &U::IsActive},
        {", TrmScore: ", &U::TeamTournamentScore},
        {", TeamTrmScore: ", &U::TeamTreasureScore},
        {", KeyLeagueScore: ", &U::KeyLeagueScore},
        {", IsPurchasedCookPass: ", &U::IsPurchasedCookPass},
        {", SpringScore: ", &U::SpringScore},
        {", LikeScore: ", &U::LikeScore},
        {", WeeklyContestPrefsDataString: ", &U::WeeklyContestPrefsDataString},
        {", FBUserID: ", &U::FBUserID},
        {", FBDisplayName: ", &U::FBDisplayName},
        {", FBProfilePicUrl: ", &U::FBProfilePicUrl},
        {", LightningClashScore: ", &U::LightningClashScore},
        {", TeamQuestPrefsData: ", &U::TeamQuestPrefsDatastring},
        {", GoogleProfileUrl: ", &U::GoogleProfileUrl},
        {", Gender: ", &U::Gender},
        {", BonusLevelScore: ", &U::BonusLevelScore},
        {", IsAllLevelCompleted: ", &U::IsAllLevelCompleted},
        {", SetCompleted: ", &U::SetCompleted},
        {", CardFound: ", &U::CardFound},
        {", MaxWinStreak: ", &U::MaxWinStreak},
        {", SinceLoginDate: ", &U::SinceLoginDate},
        {", ViewUsers: ", &U::ViewedUsers},
        {", ZodiacSigns: ", &U::ZodiacSigns},
        {", Slogan: ", &U::Slogan},
        {", SeasonPassCollectedKeyCount: ", &U::seasonPassCollectedKeyCount},
        {", SeasonPassStartTime: ", &U::SeasonPassStartTime},
        {", SeasonPassCompleteTime: ", &U::SeasonPassCompleteTime},
        {", IsVIP: ", &U::IsVIP},
        {", vipOfferPlayerDataKeyNew: ", &U::vipOfferPlayerDataKeyNew},
        {", CarRaceScore : ", &U::CarRaceScore},
        {", LastUpdateTime : ", &U::LastUpdateTime},
        {", IsUserLeftBytheLeader : ", &U::IsUserRemovedBytheLeader},
        {", DailyLeaderBoardScore : ", &U::DailyLeaderBoardScore},
        {", WeeklyLeaderBoardScore : ", &U::WeeklyLeaderBoardScore},
    };
    std::string line;
    for (const auto& [label, field] : shown) line += label + logText(valueOf(field, *this));
    return line;
}

}  // namespace vantorel
