// Presents boosters: their icons unfold side by side and jump to the booster bar. It runs when the player switches
// boosters on in a pause and, with the setting levelplay.boosterPresentation, also before the level's intro.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"
#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

/// Its template is levelplay/booster_presentation. It stops game time and locks input while it runs.
class GameplayBoosterActivation : public Component {
    COMPONENT(GameplayBoosterActivation, instaCook, noBurn, doubleCoin, autoServe, objs, imgs, bgImg, appearParticle,
              title, offset)

    static inline Ref<GameplayBoosterActivation> instance;  // null in a level without a presentation

    /// Presents the boosters of the running level and waits for the end. It does nothing while the setting is off.
    static Routine presentChosenBoosters(const Mortal& host);
    /// Presents boosters that were switched on during play. The bar shows them when they have landed.
    static void presentAddedBoosters(const std::vector<SelectBoosterKey>&);

    PictureName instaCook, noBurn, doubleCoin, autoServe;
    // One of each for the four places.
    std::vector<Ref<Object>> objs;
    std::vector<Ref<Image>> imgs, bgImg;
    std::vector<Ref<Particles>> appearParticle;
    Ref<Group> title;
    float offset = .8f;                     // seconds; most steps last a multiple of this
    bool BoosterActivatedAimation = false;  // true while it runs

    /// Ends at once when no booster is on.
    void SetObjects(bool isInstaCook, bool isNoBurn, bool isDoubleCoins, bool isAutoServe);
    /// Presents the first four of these icons.
    void SetObjects(const std::vector<PictureName>& sprites);
    /// Returns the world position of the icon's place in the booster bar, or {0, 0} for any other picture.
    Vec2 GetPos(const PictureName& sprite) const;

    void onEnable() override { BoosterActivatedAimation = true; }

private:
    static GameplayBoosterActivation& make();
    Routine appear();
    void MoveObjs();
    Routine end();
    void EndCall();
    size_t count_ = 0;
};

}  // namespace vantorel
