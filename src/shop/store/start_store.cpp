#include "shop/store/start_store.h"

#include <memory>
#include <utility>

#include "accounts/cloud_save/game_sync_device.h"
#include "ads_analytics/analytics/analytics_records.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "connection/cloud.h"
#include "core/services/purchases.h"
#include "core/session/always_alive_script.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "records/documents/document_paths.h"
#include "shop/store/local_store.h"
#include "social/data/api_handler.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

void explain(Purchases::Refusal refusal) {
    using enum Purchases::Refusal;
    if (refusal == AlreadyOwned) ToastMessageController::ShowToastMessage("Already Purchased!");
    if (refusal == Failed) ToastMessageController::ShowToastMessage("The purchase failed. You haven't paid anything.");
    if (refusal == Pending)
        ToastMessageController::ShowToastMessage("Your payment is being checked. You get your purchase right after.");
    if (refusal == SignedOut)
        ToastMessageController::ShowToastMessage(
            "A purchase is waiting for the account that has paid. Sign in to get it.");
}

/// An account may have been deleted on another device, and then nobody can fetch its purchases any more. The next scene
/// grants them.
void releaseDeleted() {
    if (isSocialOff() || ChooseFlusData.get()) return;  // no account has a record then
    for (const std::string& account : state<Purchases>().awaited())
        documents()->get(lastingHost(), FirebaseDocumentPaths::GetLBUserData(account.substr(0, account.find('@'))),
                         [account](const Reply& reply, const Document& record) {
                             if (reply && !record.exists()) state<Purchases>().release(account);
                         });
}

void sendPurchase(const Purchase& purchase, const std::vector<RewardDataType>& contents) {
    const AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    PurchaseBalance record{.Truck = player.CurrentTruckIndex, .Level = player.ThiscurrentLevel};
    record.InApp_Id = purchase.product.substr(purchase.product.rfind('.') + 1);
    for (const RewardDataType& reward : contents) record.boosters.add(reward.rewardType, reward.Amount);
    ByteBrewEvents::InAppPurchaseEvent(record.ToDictionary());
}

}  // namespace

void startStore() {
    provide<Store>(std::make_unique<LocalStore>());
    state<Purchases>().refused.listen(explain);
    state<Purchases>().granted.listen(sendPurchase);
    // The title can't show rewards, so the first scene after it grants what an earlier run has left over.
    state<Scenes>().loaded.listen([started = false](const std::string& scene) mutable {
        if (scene == "MainScene") return;
        std::exchange(started, true) ? state<Purchases>().grantWaiting() : state<Purchases>().start();
        releaseDeleted();
    });
    // After a sign-in on the map, the game may stay there.
    state<CloudSaveMerged>().listen([] {
        run(lastingHost(), []() -> Routine {
            co_await nextFrame();
            if (state<Scenes>().name() != "MainScene") state<Purchases>().grantWaiting();
        });
    });
}

}  // namespace vantorel
