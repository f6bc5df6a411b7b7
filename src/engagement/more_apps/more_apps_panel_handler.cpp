// The icon that hangs on the title and shows the maker's other games in turn.
#include "engagement/more_apps/app_list.h"
#include "engine/motion/tween.h"
#include "engine/scene/setting.h"
#include "engine/ui/image.h"
#include "ui/outside_pages.h"

namespace vantorel {

const Setting<bool> ShowHangingApp("moreApps.hangingIcon", false, "Shows an icon with our other games on the title.");

class MoreAppsPanelHandler : public Component {
    COMPONENT(MoreAppsPanelHandler, hanger, iconImage)
    ACTIONS(On_MoreAppsClicked)

    Ref<Object> hanger;  // drops in from above the screen
    Ref<Image> iconImage;

    void On_MoreAppsClicked() {
        // currentIndex_ moves only while the icon is faded out, so a click opens the game whose
        // picture was last visible.
        const MoreAppsInfo& app = apps_.at(currentIndex_);
        service<OutsidePages>().open(ExtentionMethods::getStorePageOf(app.package_name, app.ios_url));
    }

    void onWake() override {
        for (const MoreAppsInfoSection& section : knownApps())
            apps_.insert(apps_.end(), section.apps.begin(), section.apps.end());
        // ShowMoreApps() takes the first app and divides by the number of apps, so the icon is of
        // use only with at least one.
        object().setActive(ShowHangingApp.get() && !apps_.empty());
    }
    void onStart() override { ShowMoreApps(); }

private:
    // Runs in real time, so a change of the game's time scale doesn't affect it. After the drop,
    // one round takes 3 seconds of rest and three steps of .2 seconds, 3.6 in all.
    Routine ShowMoreApps() {
        constexpr float Above = 350, Grown = 1.4f, Step = .2f;
        Object& icon = iconImage->object();
        iconImage->picture = apps_.front().picture;
        hanger->position.y = Above;
        co_await realSeconds(1);
        co_await moveToY(*hanger, 0, .3f).ease(Ease::OutBack).realTime();
        for (;;) {
            co_await realSeconds(3);
            // Not awaited, so the icon grows while the next line fades it out. Both take the same
            // time.
            scaleTo(icon, Grown, Step).realTime();
            co_await fadeTo(*iconImage, 0, Step).realTime();
            co_await scaleTo(icon, 1, Step).realTime();
            // The picture changes while the icon is transparent and back at its normal size. With
            // three apps the index runs 0, 1, 2, 0; with one app the same picture returns.
            currentIndex_ = (currentIndex_ + 1) % apps_.size();
            iconImage->picture = apps_[currentIndex_].picture;
            co_await fadeTo(*iconImage, 1, Step).realTime();
        }
    }

    std::vector<MoreAppsInfo> apps_;
    size_t currentIndex_ = 0;
};

DEFINE_COMPONENT(MoreAppsPanelHandler)

}  // namespace vantorel
