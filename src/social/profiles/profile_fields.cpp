// What a player's profile publishes of the save.
#include "accounts/profile_keys.h"
#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "records/players/published_field.h"
#include "social/data/card_collection_keys.h"

namespace vantorel {
namespace {

using Keys = ProfileKeys;

// A photo or id left over from an earlier link no longer counts once the Facebook sign-in is gone.
bool isLinked(const Data& saved, const Data&) {
    return !saved.isNull() && StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook);
}

/// The published name is shortened.
bool isOtherName(const Data& saved, const Data& published) {
    // The saved name has to go through the same shortening first, or a long name would always
    // differ from its own published form. The null check comes before, so that no text is asked of
    // a missing value.
    return ifNotBlank(saved, published) &&
           (saved.isNull() || published != GameUtilities::GetPlayerLoginName(saved.text()));
}

// No code here reads these constants. Constructing one is what puts its rule into effect, so each
// must stay even though nothing mentions it.
const Published<int> level(DBKeys::LastHighestLevelUnlocked, {.key = "ReachLevel", .wins = always});
const Published<int> truck(DBKeys::LastTruckUnlocked, {.key = "ReachTruck", .wins = always});

const Published<std::string> country(DBKeys::Country, {.publishes = ifSavedText});
const Published<std::string> name(
    DBKeys::Login_UserName, {.key = "DisplayName", .wins = ifSavedText, .takes = isOtherName, .publishes = never});
const Published<std::string> slogan(Keys::SloganKey,
                                    {.key = "Slogan", .wins = ifSavedText, .takes = always, .publishes = ifSaved});
// Only the two exact names win, so a stored "None" or an unknown text can't replace a published
// gender.
const Published<std::string> gender(Keys::Gender,
                                    {.wins = [](const Data& saved,
                                                const Data&) { return saved == "Male" || saved == "Female"; },
                                     .takes = ifNotBlank,
                                     .publishes = ifSavedText});
// A saved 0 means that no sign is chosen and doesn't win, while a saved 5 does.
const Published<int> zodiacSign(
    Keys::ZodiacSigns,
    {.wins = [](const Data& saved, const Data&) { return !saved.isNull() && saved.asInt() > 0; }, .takes = always});

// Here 0 is a real choice, the photo or the first portrait, so unlike the sign it isn't tested
// against 0.
const Published<int> avatar(Keys::AvtarKey,
                            {.key = "AvtarPic", .wins = ifSaved, .takes = always, .publishes = ifSaved});
const Published<int> frame(Keys::FrameKey,
                           {.key = "AvtarFrame", .wins = ifSaved, .takes = always, .publishes = ifSaved});
const Published<bool> showsLinkedPhoto(Keys::IsSelectFBPhoto);
const Published<std::string> googlePhoto(Keys::GoogleProfileUrl, {.wins = ifSavedText, .publishes = ifSaved});
const Published<std::string> linkedPhoto(Keys::FBProfilePicURL,
                                         {.key = "FBProfilePicUrl", .wins = isLinked, .publishes = never});
// The save keeps this id under the platform's own name.
const Published<std::string> linkedId(nameOf(SignInPlatform::Facebook),
                                      {.key = "FBUserID", .wins = isLinked, .publishes = never});

SAVE_KEY_NAMED(LastGlobalRequest, "AskHeart_TimerGlobalChat")  // for lives, in ticks
const Published<int64_t> globalRequest(LastGlobalRequest, {.key = "GlobalLifeTime", .publishes = ifSaved});

// Both counts merge to the greater one, so 12 and 9 give 12 and progress isn't lost.
const Published<int> cards(CardCollectionKeys::CardFound, {.merges = greater});
const Published<int> cardSets(CardCollectionKeys::SetCompleted, {.merges = greater});

}  // namespace
}  // namespace vantorel
