// The popup of the dice event: the picnic cloth with its 24 places, the player, the dice and the basket.
#pragma once
#include <functional>
#include <vector>

#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text_field.h"
#include "events/solo/dice/dice_event.h"
#include "social/friends/profile_picture_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// A place on the cloth: template events/dice/cell.
class DiceCell : public Component {
    COMPONENT(DiceCell, plate, reward, amount, index)

    Ref<Image> plate, reward;
    Ref<Text> amount;
    Ref<Text> index;  // only testers see it

    void show(const RewardObjectStruct&);
};

class DiceEventPlayScript : public PopOpenCloseAnim {
    COMPONENT_FROM(DiceEventPlayScript, PopOpenCloseAnim, path, playerAnchor, profilePictureController, dicesObject,
                   dice1, dice2, keys, keyCountText, centerChest, sparks, spoonDetailText, moveParent, moveTarget,
                   moveAmountText, testing, numberOfjumps)
    ACTIONS(RollButtonClick, CloseDiceEventPanel, OnClickSpoonBalanceBar, OnClickCenterChest, _CheatRemoveSpoons,
            ResetKeyDetails)

    Ref<Object> path;  // gets the 24 places
    Ref<Object> playerAnchor;
    Ref<ProfilePictureController> profilePictureController;
    Ref<Object> dicesObject;
    Ref<Image> dice1, dice2;
    std::vector<Ref<Image>> keys;
    Ref<Text> keyCountText, spoonDetailText;
    Ref<Image> centerChest;
    Ref<Particles> sparks;               // when the basket opens
    Ref<Object> moveParent, moveTarget;  // the spoons that fly, and where they land
    Ref<Text> moveAmountText;
    Ref<Toggle> testing;  // a tester's rolls are free, and as long as the field says
    Ref<TextField> numberOfjumps;

    void RollButtonClick();
    void CloseDiceEventPanel();
    void OnClickSpoonBalanceBar();
    void OnClickCenterChest();
    void _CheatRemoveSpoons();
    void ResetKeyDetails() { setKeyProgress(0); }
    /// Lets spoons that are already stored fly to their counter.
    void PlaySpoonMoveAnimation(int amount, Vec2 start);

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    static DiceEvent& event() { return *state<StartChecks>().find<DiceEvent>(); }
    void showBoard(const DiceBoard&);
    void setKeyProgress(int keyCount);
    void setSpoonTexts();
    Routine PlayDice(int from, DiceEvent::Roll);
    Routine rollDice(int sum);
    Routine flyKey(Object& cell, int keyCount);
    Routine openChest(std::shared_ptr<Payout>);

    std::vector<Ref<DiceCell>> cells_;
    bool isPlayingAnimation = false;  // spoons are flying
};

}  // namespace vantorel
