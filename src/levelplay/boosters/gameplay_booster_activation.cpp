/*
 * Shows up to four booster icons over the stopped level, then sends them to their places in the
 * booster bar. Control passes from SetObjects, which stops the clock and locks input, through
 * appear, MoveObjs and end to EndCall, which undoes both and lets the bar show its own pictures.
 * The animation therefore has to run in real time. BoosterActivatedAimation is set when the object
 * is enabled and cleared at the end, and presentChosenBoosters waits on it. Boosters added during
 * play reuse the object of an earlier presentation if there is one.
 */
#include "levelplay/boosters/gameplay_booster_activation.h"

#include <algorithm>
#include <utility>

#include "engine/input/focus.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "engine/scene/world.h"
#include "levelplay/boosters/booster_handler.h"
#include "levelplay/boosters/booster_sounds.h"
#include "levelplay/driver/game_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GameplayBoosterActivation)

namespace {

const Setting<bool> ShowPresentation("levelplay.boosterPresentation", false,
                                     "Presents the selected boosters before a level's intro.");

/// The icons' positions, for one to four icons.
const std::vector<Vec2> Places[] = {{{0, -155}},
                                    {{-200, -155}, {200, -155}},
                                    {{-370, -155}, {0, -155}, {370, -155}},
                                    {{-550, -123}, {-200, -123}, {200, -123}, {550, -123}}};

}  // namespace

Routine GameplayBoosterActivation::presentChosenBoosters(const Mortal&) {
    if (!ShowPresentation.get()) co_return;
    const GameController& level = *GameController::instance;
    make().SetObjects(level.InstaCookBooster, level.NoBurnBooster, level.TwoXBooster, level.AutoServeBooster);
    co_await until([] { return !instance->BoosterActivatedAimation; });
}

void GameplayBoosterActivation::presentAddedBoosters(const std::vector<SelectBoosterKey>& added) {
    using enum SelectBoosterKey;
    constexpr float Brisk = .4f;  // the customers are waiting
    const auto isAdded = [&](SelectBoosterKey key) { return std::ranges::count(added, key) > 0; };
    // A pop-in already under way would show the pictures in the bar before the icons land. EndCall
    // lets them appear.
    BoosterHandler::instance->holdNewIcons();
    GameplayBoosterActivation& presentation = instance ? *instance : make();
    presentation.offset = Brisk;
    presentation.SetObjects(isAdded(InstaCookBoosterStorage), isAdded(NoBurnBoosterStorage),
                            isAdded(TwoXBoosterStorage), isAdded(AutoServeBoosterStorage));
}

GameplayBoosterActivation& GameplayBoosterActivation::make() {
    instance = &create("levelplay/booster_presentation", world().scene()).need<GameplayBoosterActivation>();
    return *instance;
}

void GameplayBoosterActivation::SetObjects(bool isInstaCook, bool isNoBurn, bool isDoubleCoins, bool isAutoServe) {
    std::vector<PictureName> sprites;
    if (isInstaCook) sprites.push_back(instaCook);
    if (isNoBurn) sprites.push_back(noBurn);
    if (isDoubleCoins) sprites.push_back(doubleCoin);
    if (isAutoServe) sprites.push_back(autoServe);
    SetObjects(sprites);
}

void GameplayBoosterActivation::SetObjects(const std::vector<PictureName>& sprites) {
    count_ = std::min(sprites.size(), std::size(Places));
    if (count_ == 0) return EndCall();  // nothing else would ever let time run again
    // EndCall left a reused object inactive, so activating it here runs onEnable, which sets the
    // flag again.
    object().setActive(true);
    gameClock().holds.take(*this);
    state<Input>().locks.take(*this);
    for (size_t i = 0; i < objs.size(); i++) objs[i]->setActive(i < count_);
    for (size_t i = 0; i < count_; i++) {
        objs.at(i)->position = Places[count_ - 1][i];
        // A reused icon still has the small scale and the faded background of its last flight, so
        // both are reset. With full width and no height, it unfolds vertically.
        objs.at(i)->scale = {1, 0};
        imgs.at(i)->picture = sprites[i];
        bgImg.at(i)->colour.a = 1;
    }
    appear();
}

// With an offset of 0.8, the icons start to unfold at 0.48, 0.6, 0.72 and 0.84 s and take 0.4 s
// each, so even the fourth is open at 1.24 s, before MoveObjs starts at 1.68 s.
Routine GameplayBoosterActivation::appear() {
    title->alpha = object().need<Image>().colour.a = 0;
    fadeTo(object().need<Image>(), .7f, offset * .4f).realTime();
    fadeTo(*title, 1, offset * .4f).realTime();
    for (size_t i = 0; i < count_; i++)
        scaleTo(*objs[i], 1, offset * .5f).ease(Ease::OutBack).delay(offset * (.6f + .15f * float(i))).realTime();
    co_await realSeconds(offset * 1.3);
    SoundManager::PlayGameplayAudios(BoosterSounds::BOOSTER_IMAGE_APPEAR);
    co_await realSeconds(offset * .8);
    MoveObjs();
}

void GameplayBoosterActivation::MoveObjs() {
    afterReal(*this, offset * .8, [] { SoundManager::PlayGameplayAudios(BoosterSounds::BOOSTER_IMAGE_SPARKLE); });
    fadeTo(*title, 0, offset).realTime();
    for (size_t i = 0; i < count_; i++) {
        Object& icon = *objs[i];
        Sequence flight(*this);
        // At an offset of 0.8, the icon changes size and waits for 0.6 s, then jumps for one
        // second, which the offset doesn't scale. The joined shrinking and fading take 0.8 and
        // 0.72 s, so they finish before the particles start at 1.6 s.
        flight.append(scaleTo(icon, .6f, offset * .35f))
            .append(scaleTo(icon, .8f, offset * .15f))
            .wait(offset * .25f)
            .append(jumpTo(icon, GetPos(imgs[i]->picture), .2f, 1).ease(Ease::OutQuad))
            .join(scaleTo(icon, .4f, offset))
            .join(fadeTo(*bgImg[i], 0, offset * .9f))
            .call([this, i] { appearParticle.at(i)->play(); });
        // All flights last equally long, so the last icon's flight alone can close the
        // presentation without cutting off another.
        if (i + 1 == count_)
            flight.append(fadeTo(object().need<Image>(), .1f, offset * .6f)).wait(offset * .4f).then([this] { end(); });
        flight.realTime();
    }
}

// Works back from the picture to the key, since SetObjects passes on only pictures.
Vec2 GameplayBoosterActivation::GetPos(const PictureName& sprite) const {
    using Key = SelectBoosterKey;
    for (const auto& [icon, key] : {std::pair{&instaCook, Key::InstaCookBoosterStorage},
                                    {&noBurn, Key::NoBurnBoosterStorage},
                                    {&doubleCoin, Key::TwoXBoosterStorage},
                                    {&autoServe, Key::AutoServeBoosterStorage}})
        if (*icon == sprite) return BoosterHandler::instance->GetPosition(key)->worldPosition();
    return {};
}

Routine GameplayBoosterActivation::end() {
    if (!hasFocus()) co_await until(hasFocus);  // the pause popup can't open before time runs again
    EndCall();
}

/// The level goes on to its intro when it sees the flag cleared.
void GameplayBoosterActivation::EndCall() {
    gameClock().holds.drop(*this);
    state<Input>().locks.drop(*this);
    object().setActive(false);
    BoosterHandler::instance->ShowChildObject(true);
    // Cleared last, so that a waiting level finds this hold and lock gone and the bar already told
    // to show its icons.
    BoosterActivatedAimation = false;
}

}  // namespace vantorel
