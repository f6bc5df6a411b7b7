// The popup that lists the sample gifts.
#pragma once
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "playtest/gifts/gifts.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SampleGiftRow : public Component {
    COMPONENT(SampleGiftRow, icon, name, rewards, claimButton, claimedMark)
    ACTIONS(claim)

    Ref<Image> icon;
    Ref<Text> name;
    Ref<RewardRow> rewards;
    // show() turns on one of the two and turns off the other.
    Ref<Object> claimButton, claimedMark;

    void show(const SampleGift&);
    void claim();

private:
    // A copy that show() sets, so claim() needs an earlier show().
    SampleGift gift_;
};

class SampleGiftsPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(SampleGiftsPopup, PopOpenCloseAnim, list)

    Ref<LongList> list;

private:
    // Makes one row for each sample gift and starts at the top.
    void onOpening() override;
};

}  // namespace vantorel
