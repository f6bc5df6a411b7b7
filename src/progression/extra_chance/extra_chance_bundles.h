// The packs of extra chances that the player can buy when a level is nearly lost.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "levelplay/driver/level_end.h"
#include "rewards/widgets/reward_row.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

/// One bundle of assets/data/progression/extra_chance_bundles.xml.
struct ExtraChanceBundle {
    std::string product;  // its id in the store
    ExtraChanceType type{};
    std::string BundleName;  // in English
    std::vector<RewardDataType> extraChanceDatas;
    RECORD(ExtraChanceBundle, product, type, BundleName, extraChanceDatas)
};

/// Registers what each bundle grants. It is paid out even if the level is over by then.
void startExtraChanceBundles();

/// A page of the strip.
class ExtraChanceBundleUIReference : public Component {
    COMPONENT(ExtraChanceBundleUIReference, BundleName, rewards, price)
    ACTIONS(buy)

    Ref<Text> BundleName;
    Ref<RewardRow> rewards;
    Ref<SetInAppPrice> price;

    void show(const ExtraChanceBundle&);
    void buy();

private:
    std::string product_;
};

/// Shows the bundles for one type of chance. It opens on a random page.
class ExtraChanceScroller : public Component {
    COMPONENT(ExtraChanceScroller, myScrollBar, pages, RoundImages, IdleTimeGap, ReversScrollGap, ScrollSpeed)

    Ref<ScrollView> myScrollBar;
    std::vector<Ref<ExtraChanceBundleUIReference>> pages;
    std::vector<Ref<Image>> RoundImages;  // the dots, one for each page

    // For the setting progression.bundleAutoScroll, in seconds: how long nothing must move before it scrolls to the
    // last page, how long it stays there, and how long it takes.
    float IdleTimeGap = 4, ReversScrollGap = 1.5f, ScrollSpeed = 1.2f;

    void SetData(ExtraChanceType);

    void onWake() override;
    void onUpdate(float) override;

private:
    Routine SetScrollToRandom();
    Routine StartAutoScroll();
    void OnChnageOnScroll();

    Routine opening_, autoScroll_;
    double IdleTime_ = 0;  // the real time at which it may scroll by itself
};

/// Returns "1h 30m", "2 hr" or "45 min".
std::string GetTimeText(int minutes);

}  // namespace vantorel
