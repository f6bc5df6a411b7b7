// The pictures that players choose for themselves and their teams, and the names of made-up players.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/random.h"
#include "engine/data/describe.h"

namespace vantorel {

/// Use socialScreens(). Documents store an index into these lists, so new pictures go to the end.
struct TeamModuleScriptable {
    std::vector<PictureName> AvtarSpritePicList;  // the first stands for the player's own photo
    std::vector<PictureName> TeamIconList;        // the first is for a team without a badge
    std::vector<PictureName> AvtarFrameList, EmojiList, RankSpriteList, ZodiacSignList, GenderList;
    PictureName GoldenFrame;  // of those who own the season pass
    std::vector<std::string> NameList;
    RECORD(TeamModuleScriptable, AvtarSpritePicList, AvtarFrameList, TeamIconList, EmojiList, RankSpriteList,
           ZodiacSignList, GenderList, GoldenFrame, NameList)

    /// An index outside the list gives the first picture.
    static const PictureName& pick(const std::vector<PictureName>& list, int index);
    /// An index past the end begins anew, and a negative one gives the first picture.
    static const PictureName& wrap(const std::vector<PictureName>& list, int index);
    const PictureName& GetGenderSprite(int id) const { return pick(GenderList, id); }
    const PictureName& GetZodiacSprite(int id) const { return pick(ZodiacSignList, id); }

    /// Returns four random letters if there are no names.
    std::string GetRandomName(Random&) const;

    /// Returns the text of a random number that no loaded player or team has as its id.
    static std::string GetUniqueId();
    static std::string GetRandomTeamId(Random&);
    static bool CheckUserIdIsExist(const std::string& Id);
    /// 0 and unknown numbers give "India".
    static std::string GetCountryFromIndex(int country);
};

const TeamModuleScriptable& socialScreens();  // assets/data/social/screens.json

}  // namespace vantorel
