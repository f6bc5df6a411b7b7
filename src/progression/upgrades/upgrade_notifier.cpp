/*
 * Decides whether the upgrade badge is shown, and animates it. The check runs at the start, when
 * the side buttons appear and when the truck changes, and each run restarts the animation from
 * nothing. The second component pops its own object in, after a delay, if a suggestion is visible.
 */
#include "progression/upgrades/upgrade_notifier.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(ItsTimeToUpgradeNotify)
DEFINE_COMPONENT(UpgradeNotifyAnim)

static constexpr int NotifiedAfterLevel = 5;

void ItsTimeToUpgradeNotify::onStart() {
    state<PopupEvents>().sideButtons.listen(*this, [this](bool shown) {
        if (shown) CheckForUpgradeNotity();
    });
    AlwaysAliveScript::TruckIndexChanged().listen(*this, [this](int) { CheckForUpgradeNotity(); });
    CheckForUpgradeNotity();
}

// Needs a reached level of at least 6 and a current menu. The item's level must lie below the
// reached one, so an item for level 8 counts from 9. When coins cover the price, its diamond part
// is 0 and the last test passes.
bool ItsTimeToUpgradeNotify::CheckForLeftUpgrade() {
    const int reached = highestLevelUnlocked();
    const TruckMenu* menu = reached > NotifiedAfterLevel ? currentMenu() : nullptr;
    const int diamonds = MyDB::GetRewardData(RewardType::Diamond);
    return menu && std::ranges::any_of(menu->items, [&](const ItemMaster& item) {
               return item._MinimumLevelRequiredForUpgrade() < reached && !isFullyUpgraded(item) &&
                      priceOfUpgrade(item).diamonds <= diamonds;
           });
}

void ItsTimeToUpgradeNotify::CheckForUpgradeNotity() {
    jumping_.kill();
    const bool canUpgrade = CheckForLeftUpgrade();
    AnimateObject->setActive(canUpgrade);
    if (canUpgrade) AnimateJumpIfUpgradeAvailable();
}

void ItsTimeToUpgradeNotify::AnimateJumpIfUpgradeAvailable() {
    AnimateObject->scale = {};
    jumping_ = Sequence(*AnimateObject)
                   .wait(.7f)
                   .append(scaleTo(*AnimateObject, 1.5f, .4f))
                   .append(scaleTo(*AnimateObject, 1.1f, .2f))
                   .call([this] { jumping_ = scaleTo(*AnimateObject, 1, .5f).yoyo().endless().realTime(); })
                   .realTime();
}

void UpgradeNotifyAnim::onEnable() {
    popping_.kill();
    object().scale = {};
    popping_ =
        Sequence(*this)
            .wait(1)
            .call([this] {
                // The suggestion is tested after the delay, not on enabling. Without one, the
                // object stays at scale zero until it is enabled again.
                if (!SuggestImage->activeInTree()) return;
                popping_ =
                    Sequence(*this).append(scaleTo(object(), 1.2f, .4f)).append(scaleTo(object(), 1, .4f)).realTime();
            })
            .realTime();
}

}  // namespace vantorel
