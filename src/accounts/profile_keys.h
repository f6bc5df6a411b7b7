// The save keys of the player's public profile.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct ProfileKeys {
    SAVE_KEYS(IsProfileSavedOnce, FBDisplayName, GoogleProfileUrl, ZodiacSigns, SloganKey, AvtarKey, FrameKey,
              IsSelectFBPhoto, Gender, IsVIP, TwoLetterISORegionName, IsTier1Country)
    SAVE_KEYS(IsNameOfAccount)  // "Login_UserName" gives way to the name in the player's document
    SAVE_KEYS(LastProfileEdit)  // in ticks, on any device
    SAVE_KEY_NAMED(FBProfilePicURL, "ProfilePicURL")

    static constexpr const char* DefaultCountry = "India";
};

}  // namespace vantorel
