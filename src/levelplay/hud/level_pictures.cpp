/*
 * Translates a level's target and constraints into pictures and texts. The arrays are indexed by
 * the enum's value, so a new or moved enum value needs the same change in each array here that
 * uses it. For the main constraint, whatever isn't TIME is treated as customers. The heading
 * depends on the session as well as on the chosen level.
 */
#include "levelplay/hud/level_pictures.h"

#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "levelplay/driver/event_levels.h"
#include "ui/language/localization.h"

namespace vantorel {

PictureName pictureOf(LevelTarget target) {
    const char* const pictures[] = {"icon_coin", "icon_dish", "icon_like"};
    return pictures[int(target)];
}
PictureName pictureOf(MainConstraint constraint) {
    return constraint == MainConstraint::TIME ? "icon_hud#clock" : "icon_customer";
}
PictureName pictureOf(SpecialConstraint rule) {
    // The empty first entry belongs to NO_CONSTRAINT and keeps the others at their enum values.
    const char* const pictures[] = {"", "icon_forbidden#no_burn", "icon_forbidden#no_bin",
                                    "icon_forbidden#no_lost_customer"};
    return pictures[int(rule)];
}

const char* nameOfTarget(LevelTarget target) {
    const char* const names[] = {translatable("Coins"), translatable("Dishes"), translatable("Likes")};
    return names[int(target)];
}
const char* nameOfConstraint(MainConstraint constraint) {
    return constraint == MainConstraint::TIME ? translatable("Time") : translatable("Customers");
}
const char* ruleOf(SpecialConstraint rule) {
    const char* const rules[] = {"", translatable("Do not Burn Food!"), translatable("Do not Throw Item in Dustbin!"),
                                 translatable("Do not Lose customers!")};
    return rules[int(rule)];
}

std::string levelHeader(const LevelChoice& level) {
    // The bonus flag is tested first and wins: during a bonus round the passed level isn't used at
    // all.
    if (state<StaticGameVariables>().BonusLevelOn)
        return GetLocalizedString("Round", BonusLevelStaticVariables::GetCurrentLevel());
    // An event's level has its own numbering, so its stored number is converted before it is
    // shown.
    if (level.IsBuildEvent)
        return GetLocalizedString("Level : {0}", service<EventLevels>().numberOf(level.ThiscurrentLevel));
    return GetLocalizedString("Level : {0} - {1}", level.ThiscurrentLevel, level.SubLevel);
}

}  // namespace vantorel
