// A player as the others see them: profile, team and scores. It is also the content of the player's user document.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// The members are what other players see. Features declare the other fields of the document: see published_field.h.
/// Dates are in ticks, unless a comment says otherwise.
struct LBUserDetail {
    std::string ID, DisplayName, EmailId;
    bool IsSelectFBPhoto = false;  // shows the social network's photo and not Google's
    std::string Country = "India";
    int ReachLevel = 0, ReachTruck = 0;  // the highest that are unlocked
    std::string TeamID;                  // empty without a team
    int AvtarPic = 0;                    // 0 shows the player's photo
    int AvtarFrame = 0;
    int Help = 0, Request = 0;  // lives given and received
    bool IsActive = true;
    int TeamTournamentScore = 0;
    int64_t TeamTournamentScore_Date = 0;
    int TeamTreasureScore = 0;
    int64_t TeamTreasureScore_Date = 0;
    bool IsPurchasedCookPass = false;  // has the golden name and frame
    std::string FBUserID, FBDisplayName;
    std::string FBProfilePicUrl, GoogleProfileUrl;  // empty unless it is a photo address: see photo_address.h
    std::string Gender;                             // "Male", "Female" or empty
    bool IsAllLevelCompleted = false;
    int SetCompleted = 0, CardFound = 0;  // of the card collection
    int MaxWinStreak = 0;
    int64_t SinceLoginDate = 0;  // the first sign-in
    std::string ViewedUsers;     // the ids of those who opened this profile, joined by ","
    int ZodiacSigns = 0;         // 0 for none
    std::string Slogan;
    bool IsVIP = false;
    int64_t LastUpdateTime = 0;  // in Unix seconds
    int seasonPassCollectedKeyCount = 0;
    std::string SeasonPassStartTime, SeasonPassCompleteTime;
    std::string IsUserRemovedBytheLeader;  // "id:name" of the team whose leader removed the player
    int64_t DailyLeaderBoardDate = 0;
    int DailyLeaderBoardScore = 0;  // levels completed on that day
    int64_t WeeklyLeaderBoardDate = 0;
    int WeeklyLeaderBoardScore = 0;

    LBUserDetail() = default;
    /// Reads a document. A value of the wrong type counts as 0, false or its text.
    LBUserDetail(const Data& fields, const std::string& id);

    /// Returns all fields of the document.
    Data::Map ToDictionary() const;
    std::string ToString() const;  // for the log

    /// Returns a field by its key in the document, or null if there is none.
    Data value(std::string_view key) const;
    void setValue(std::string_view key, const Data&);

private:
    void dropUnknownPhotos();

    Data::Map published_;  // what features publish, without the values that are 0, false or empty
};

/// Everything that shows or changes a player shares one record. It is null for a player who isn't loaded.
using Player = std::shared_ptr<LBUserDetail>;

}  // namespace vantorel
