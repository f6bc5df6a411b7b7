/*
 * Decides on arrival whether to queue one popup that has two uses: it sends the player to the
 * store for a newer version, or gives rewards for an update that is already installed.
 * UpdateCheckFirst asks the store and compares the saved version with the running one, and leaves
 * the outcome in OpenStatus. UpdateChecker::nextGift() copies that into isUpdateFound, which then
 * selects the texts and what the claim button does. The check therefore has to finish before the
 * popup asks for its gift.
 */
#include "rewards/arrival_gifts/update_checker.h"

#include <utility>

#include "core/online/internet.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/services/game_updates.h"
#include "core/store/receipts.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "rewards/feature_rewards.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/outside_pages.h"

namespace vantorel {

DEFINE_COMPONENT(UpdateChecker)

namespace {

SAVE_KEYS(lastUpdateVersion)  // the version that the player was last greeted with

std::string receipt() { return "Update " + platform().appVersion; }
void acknowledgeVersion() { SPrefs::SetString(lastUpdateVersion, platform().appVersion); }

}  // namespace

// ---- whether to open

void UpdateCheckFirst::start() {
    state<ArrivalPanels>().addQuestion(lastingHost(), [](std::function<void()> done) {
        state<UpdateCheckFirst>().CheckForGameUpdate([done = std::move(done)](bool isAvailable) {
            // The popup enters the queue before done() reports the question as answered. done() is
            // called in either case, so that a negative answer doesn't leave the question open.
            if (isAvailable && UpdateChecker::instance && UiPanelOpener::Instance)
                UiPanelOpener::Instance->InsertInQueue(&*UpdateChecker::instance);
            done();
        });
    });
}

Routine UpdateCheckFirst::CheckForGameUpdate(std::function<void(bool)> isAvailable) {
    constexpr double LongestWait = 3;
    const bool hasStore = platform().system == Platform::System::Android && !InternetConnection::IsInternetOff();
    // Without a store to ask, or before level 1 is unlocked, only the saved version decides.
    if (!hasStore || highestLevelUnlocked() < 1) co_return isAvailable(CheckIfNeedToInstantiatePanelForClaim());
    const Answer<UpdateState> update = service<GameUpdates>().find();
    co_await untilOrAtMost(LongestWait, [update] { return update.given(); });
    // An answer that misses the 3 s counts as Unknown, which opens nothing: neither the update
    // offer nor the claim.
    const UpdateState found = update.given() ? co_await update : UpdateState::Unknown;
    if (found == UpdateState::Available) OpenStatus = true;
    // The claim check runs only after a clear None, since it has side effects: it can store the
    // version, and it resets OpenStatus.
    isAvailable(found == UpdateState::Available ||
                (found == UpdateState::None && CheckIfNeedToInstantiatePanelForClaim()));
}

bool UpdateCheckFirst::CheckIfNeedToInstantiatePanelForClaim() {
    // A first run has nothing to compare with, and a receipt shows that this version's rewards
    // were already given. Both store the running version, so later checks return false until it
    // changes. With "1.4" stored and "1.5" running without a receipt, the rewards are due.
    if (!SPrefs::HasKey(lastUpdateVersion) || Receipts::has(receipt())) {
        acknowledgeVersion();
        return false;
    }
    if (SPrefs::GetString(lastUpdateVersion) == platform().appVersion) return false;
    OpenStatus = false;
    return true;
}

// ---- the popup

std::shared_ptr<ArrivalGift> UpdateChecker::nextGift() {
    isUpdateFound = state<UpdateCheckFirst>().OpenStatus;
    // Storing the installed version now makes the next version differ from it, which is what makes
    // the rewards due after the update.
    if (isUpdateFound) acknowledgeVersion();
    HeaderText->SetLocalizationTextKey(isUpdateFound ? translatable("A new version!") : translatable("Update Rewards"));
    infoText->SetLocalizationTextKey(
        isUpdateFound ? translatable("Update the game now. These gifts are waiting in the new version.")
                      : translatable("New Version of this app is Upgraded Successfully!"));
    buttonText->SetLocalizationTextKey(isUpdateFound ? translatable("Update Now") : translatable("Claim"));
    // The gift is built in both cases, but ClaimReward() doesn't hand it out while an update is
    // offered. The receipt contains the version, so each version has its own.
    return std::make_shared<ArrivalGift>(ArrivalGift{.rewards = rewardsOf(QNL_Events::UpdateRewards, giveRewards),
                                                     .header = translatable("Update Rewards!"),
                                                     .ad = WatchAdTypes::UpdateWatchAd,
                                                     .report = {ByteBrewEventsHeader::UpdateVersion},
                                                     .mark = [](bool) { acknowledgeVersion(); },
                                                     .receipts = {receipt()}});
}

void UpdateChecker::ClaimReward() {
    if (isUpdateFound)
        service<OutsidePages>().open(ExtentionMethods::GetRateUsLink());
    else
        ArrivalGiftPopup::ClaimReward();
}

}  // namespace vantorel
