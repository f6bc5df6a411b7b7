/*
 * Converts between a player's record and the fields of her document. One table links document keys
 * to members, and reading, writing and access by key all go through it. Fields that features
 * declare have no member: their values lie in published_, which leaves out empty ones, and
 * PublishedField supplies the type and the empty value when they are read. Members take precedence
 * wherever a key is known to both. Photo addresses are checked after reading a document and after
 * setting a member by its key.
 */
#include "records/players/lb_user_detail.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "records/players/photo_address.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Member = FieldOf<LBUserDetail>;

// A member that is missing here is neither read from the document nor written to it. The keys are
// those of stored documents and sometimes differ from the member names: "TrmScrore" belongs to
// TeamTournamentScore and "TeamTrmScore" to TeamTreasureScore. Changing a key would cut off the
// values already stored under it.
const std::map<std::string_view, Member>& members() {
    using U = LBUserDetail;
    static const std::map<std::string_view, Member> all{
        {"ID", &U::ID},
        {"DisplayName", &U::DisplayName},
        {"EmailId", &U::EmailId},
        {"IsSelectFBPhoto", &U::IsSelectFBPhoto},
        {"Country", &U::Country},
        {"ReachLevel", &U::ReachLevel},
        {"ReachTruck", &U::ReachTruck},
        {"TeamID", &U::TeamID},
        {"AvtarPic", &U::AvtarPic},
        {"AvtarFrame", &U::AvtarFrame},
        {"Help", &U::Help},
        {"Request", &U::Request},
        {"IsActive", &U::IsActive},
        {"TrmScrore", &U::TeamTournamentScore},
        {"TrmScoreDate", &U::TeamTournamentScore_Date},
        {"TeamTrmScore", &U::TeamTreasureScore},
        {"TeamTrmScoreDate", &U::TeamTreasureScore_Date},
        {"IsPurchasedCookPass", &U::IsPurchasedCookPass},
        {"FBUserID", &U::FBUserID},
        {"FBDisplayName", &U::FBDisplayName},
        {"FBProfilePicUrl", &U::FBProfilePicUrl},
        {"GoogleProfileUrl", &U::GoogleProfileUrl},
        {"Gender", &U::Gender},
        {"IsAllLevelCompleted", &U::IsAllLevelCompleted},
        {"SetCompleted", &U::SetCompleted},
        {"CardFound", &U::CardFound},
        {"MaxWinStreak", &U::MaxWinStreak},
        {"SinceLoginDate", &U::SinceLoginDate},
        {"ViewedUsers", &U::ViewedUsers},
        {"ZodiacSigns", &U::ZodiacSigns},
        {"Slogan", &U::Slogan},
        {"IsVIP", &U::IsVIP},
        {"LastUpdateTime", &U::LastUpdateTime},
        {"seasonPassStartTime", &U::SeasonPassStartTime},
        {"seasonPassCompleteTime", &U::SeasonPassCompleteTime},
        {"seasonPassCollectedKeyCount", &U::seasonPassCollectedKeyCount},
        {"IsUserRemovedBytheLeader", &U::IsUserRemovedBytheLeader},
        {"DailyLeaderBoardDate", &U::DailyLeaderBoardDate},
        {"DailyLeaderBoardScore", &U::DailyLeaderBoardScore},
        {"WeeklyLeaderBoardDate", &U::WeeklyLeaderBoardDate},
        {"WeeklyLeaderBoardScore", &U::WeeklyLeaderBoardScore},
    };
    return all;
}

// The constructor and setValue both keep such values out of published_, so there a missing entry
// stands for an empty one.
bool isEmpty(const Data& value) { return value == Data(0) || value == Data(false) || value == Data(""); }

}  // namespace

// Country and IsActive start without the defaults of the header, so a document that lacks them
// doesn't make the player Indian or active.
LBUserDetail::LBUserDetail(const Data& fields, const std::string& id) : Country(""), IsActive(false) {
    try {
        for (const auto& [key, member] : members()) readField(fields[key], member, *this);
        for (const PublishedField* field : PublishedField::all()) {
            const Data& value = fields[field->key];
            // A key that is also a member has been read above. A second copy in published_ would
            // never be seen, because value() looks among the members first.
            if (value.isNull() || members().contains(field->key)) continue;
            // PublishedField::all() is sorted by key, so each new entry belongs at the end, and
            // the hint spares a search.
            if (Data read = field->read(value); !isEmpty(read))
                published_.emplace_hint(published_.end(), field->key, std::move(read));
        }
        // This looks at the document and not at the member, which is empty in two cases: a stored
        // "" becomes "India", while a null stays empty. ToDictionary relies on the difference.
        if (fields["Country"] == "") Country = "India";
    } catch (const DataError& error) {
        // The record stays usable after an error: what was read before it is kept, and the rest
        // has its initial values.
        log("LBUserDetails Error here " + id + ": " + error.what());
    }
    // This stands outside the try block so that addresses read before an error are checked too.
    dropUnknownPhotos();
    // The id that the caller passes wins over the one in the document, even after an error.
    ID = id;
}

void LBUserDetail::dropUnknownPhotos() {
    for (std::string* photo : {&FBProfilePicUrl, &GoogleProfileUrl})
        if (!isPhotoAddress(*photo)) photo->clear();
}

// The result depends on the fields declared at the time of the call. A value that setValue has
// stored under an undeclared key can be read back by value(), but isn't written here.
Data::Map LBUserDetail::ToDictionary() const {
    Data::Map fields;
    for (const auto& [key, member] : members()) fields.emplace(key, valueOf(member, *this));
    // in() also gives a value for a field that published_ lacks. So a score that has fallen to 0
    // is written as 0 and not left out. Where a member has the same key, emplace keeps the
    // member's value.
    for (const PublishedField* field : PublishedField::all())
        if (field->isWritten()) fields.emplace(field->key, field->in(*this));
    if (Country.empty()) fields["Country"] = {};  // an empty text would be read as the default country
    // A TeamID made of spaces only, such as " ", is written as no team. The test also holds for an
    // empty text, which stays the same.
    if (std::ranges::all_of(TeamID, [](char c) { return c == ' '; })) fields["TeamID"] = "";
    return fields;
}

// A published value that is 0, false or empty comes back as null, since it isn't stored.
// PublishedField::in turns that null into the field's own empty value.
Data LBUserDetail::value(std::string_view key) const {
    if (const auto member = members().find(key); member != members().end()) return valueOf(member->second, *this);
    const auto found = published_.find(key);
    return found == published_.end() ? Data() : found->second;
}

// A member takes the value converted to its type, but any other key stores it as it is.
// PublishedField::set therefore converts it beforehand.
void LBUserDetail::setValue(std::string_view key, const Data& value) {
    if (const auto member = members().find(key); member != members().end()) {
        readField(value, member->second, *this);
        dropUnknownPhotos();
    } else if (isEmpty(value)) {
        // Storing the empty value would break the rule that published_ has none, so an older value
        // is removed instead.
        published_.erase(std::string(key));
    } else {
        published_.insert_or_assign(std::string(key), value);
    }
}

std::string LBUserDetail::ToString() const {
    // The order here is the order in the log line, and each label brings its own separator. The
    // second text is the document key, which can differ from the label, as in "TrmScore" and
    // "TrmScrore".
    static constexpr std::pair<const char*, const char*> shown[] = {
        {"ID: ", "ID"},
        {", DisplayName: ", "DisplayName"},
        {",Slogan: ", "Slogan"},
        {", EmailId: ", "EmailId"},
        {", IsSelectFBPhoto: ", "IsSelectFBPhoto"},
        {", Country: ", "Country"},
        {", ReachLevel: ", "ReachLevel"},
        {", ReachTruck: ", "ReachTruck"},
        {", TeamID: ", "TeamID"},
        {", AvtarPic: ", "AvtarPic"},
        {", AvtarFrame: ", "AvtarFrame"},
        {", Help: ", "Help"},
        {", Request: ", "Request"},
        {", IsActive: ", "IsActive"},
        {", TrmScore: ", "TrmScrore"},
        {", TeamTrmScore: ", "TeamTrmScore"},
        {", KeyLeagueScore: ", "KeyLeagueScore"},
        {", IsPurchasedCookPass: ", "IsPurchasedCookPass"},
        {", SpringScore: ", "SpringScore"},
        {", LikeScore: ", "LikeScore"},
        {", WeeklyContestPrefsDataString: ", "WeeklyContestPrefsDataString"},
        {", FBUserID: ", "FBUserID"},
        {", FBDisplayName: ", "FBDisplayName"},
        {", FBProfilePicUrl: ", "FBProfilePicUrl"},
        {", LightningClashScore: ", "LightningClashScore"},
        {", TeamQuestPrefsData: ", "TeamQuestPrefsDatastring"},
        {", GoogleProfileUrl: ", "GoogleProfileUrl"},
        {", Gender: ", "Gender"},
        {", BonusLevelScore: ", "BonusLevelScore"},
        {", IsAllLevelCompleted: ", "IsAllLevelCompleted"},
        {", SetCompleted: ", "SetCompleted"},
        {", CardFound: ", "CardFound"},
        {", MaxWinStreak: ", "MaxWinStreak"},
        {", SinceLoginDate: ", "SinceLoginDate"},
        {", ViewUsers: ", "ViewedUsers"},
        {", ZodiacSigns: ", "ZodiacSigns"},
        {", Slogan: ", "Slogan"},
        {", SeasonPassCollectedKeyCount: ", "seasonPassCollectedKeyCount"},
        {", SeasonPassStartTime: ", "seasonPassStartTime"},
        {", SeasonPassCompleteTime: ", "seasonPassCompleteTime"},
        {", IsVIP: ", "IsVIP"},
        {", vipOfferPlayerDataKeyNew: ", "vipOfferPlayerDataKeyNew"},
        {", CarRaceScore : ", "CarRaceScore"},
        {", LastUpdateTime : ", "LastUpdateTime"},
        {", IsUserLeftBytheLeader : ", "IsUserRemovedBytheLeader"},
        {", DailyLeaderBoardScore : ", "DailyLeaderBoardScore"},
        {", WeeklyLeaderBoardScore : ", "WeeklyLeaderBoardScore"},
    };
    // Going through the dictionary also brings in the published fields. Those that aren't declared
    // or aren't written are skipped with their labels.
    const Data::Map fields = ToDictionary();
    std::string line;
    for (const auto& [label, key] : shown)
        if (const auto field = fields.find(key); field != fields.end()) line += label + logText(field->second);
    return line;
}

}  // namespace vantorel
