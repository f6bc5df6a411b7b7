/*
 * Fills the target, main constraint and special constraint from a LevelConfig, and explains an
 * icon on demand. Show doesn't keep the level: InitializePopInfos recognises the icon by comparing
 * its current picture with a table. AnimatePop then opens the bubble, which hides itself when its
 * tween ends.
 */
#include "progression/start/level_target_info.h"

#include "levelplay/hud/level_pictures.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LevelTargetInfoDisplayer)

namespace {

struct Explanation {
    PictureName picture;
    const char* text;
};

// The first entry with an equal picture wins, so each entry needs a picture of its own. A new
// target or constraint needs an entry here to be explained.
const char* explanationOf(const PictureName& picture) {
    static const Explanation explanations[] = {
        {pictureOf(LevelTarget::COINS), translatable("Collect Coins To Complete level!")},
        {pictureOf(LevelTarget::DISHES), translatable("Collect Dishes To Complete level!")},
        {pictureOf(LevelTarget::LIKES), translatable("Collect Likes To Complete level!")},
        {pictureOf(MainConstraint::TIME), translatable("Complete Level Within Given Time!")},
        {pictureOf(MainConstraint::CUSTOMERS), translatable("Make Sure You Serve All Customer!")},
        {pictureOf(SpecialConstraint::NO_CUSTOMER_LEFT), translatable("Make Sure You Don't Loose Customer!")},
        {pictureOf(SpecialConstraint::NO_DUSTBIN), translatable("Don't Throw Dish In Dustbin!")},
        {pictureOf(SpecialConstraint::NO_BURN), translatable("Do not Let Your Dish Burn!")}};
    for (const Explanation& each : explanations)
        if (each.picture == picture) return each.text;
    return "";
}

}  // namespace

void LevelTargetInfoDisplayer::Show(const LevelConfig& level) {
    // A bubble that is still open would explain an icon of the level shown before.
    InfoPop->setActive(false);
    CLevelTargetImage->picture = pictureOf(level._levelTarget());
    targetName->text = GetLocalizedString(nameOfTarget(level._levelTarget()));
    CLevelTargetText->text = std::to_string(level._targetValue());

    const MainConstraint constraint = level._mainConstraint();
    CMainConstraintTargetImage->picture = pictureOf(constraint);
    constraintName->text = GetLocalizedString(nameOfConstraint(constraint));
    CMainConstraintTargetText->text = std::to_string(level._constraintValue());

    const SpecialConstraint rule = level._specialConstraint();
    CLevelConstraintImage->object().parent()->setActive(rule != SpecialConstraint::NO_CONSTRAINT);
    CLevelConstraintImage->picture = pictureOf(rule);
    ruleText->text = GetLocalizedString(ruleOf(rule));
}

void LevelTargetInfoDisplayer::InitializePopInfos(Ref<Image> TargetSprite) {
    ItemPopText->text = GetLocalizedString(explanationOf(TargetSprite->picture));
    // The offset is in the icon's own space: an icon 80 high puts the bubble 50 above its centre.
    // The world transform then converts that point.
    const Vec2 above{0, TargetSprite->object().size.y / 2 + 10};
    InfoPop->setWorldPosition(TargetSprite->object().world()(above));
    SoundManager::PlayGameplayAudios(SoundManager::SMALL_POPUP_IN);
    AnimatePop();
}

void LevelTargetInfoDisplayer::AnimatePop() {
    // Without this, the closing call of an earlier tap's tween could hide the new bubble too soon.
    sequence.kill();
    InfoPop->setActive(true);
    InfoPop->scale = {};
    // Three steps of 0.15 s and a wait of 1 s hide the bubble after 1.45 s.
    sequence = Sequence(*InfoPop)
                   .append(scaleTo(*InfoPop, 1.3f, .15f))
                   .append(scaleTo(*InfoPop, .85f, .15f))
                   .append(scaleTo(*InfoPop, 1, .15f))
                   .wait(1)
                   .call([this] { InfoPop->setActive(false); })
                   .realTime();
}

}  // namespace vantorel
