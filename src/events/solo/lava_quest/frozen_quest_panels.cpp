/*
 * Plays the two panels around a match: the search for players at its start and the sharing of the
 * prize at its end. Both go the same way: prepare shrinks the contents to nothing, enter brings in
 * the background, the decorations and the player, and the panel's own routine adds the rest. The
 * field to tap appears last, and the input is locked until then. A tap hides the panel and raises
 * continued. The result panel also keeps the prize until flyCoins hands it over.
 */
#include "events/solo/lava_quest/frozen_quest_panels.h"

#include <algorithm>
#include <utility>

#include "engine/motion/tween.h"
#include "events/solo/lava_quest/frozen_quest_data.h"
#include "events/solo/lava_quest/frozen_quest_player_ui.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "ui/effects/counting.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestPanel)
DEFINE_COMPONENT(FrozenQuestMatchmakingPanelUI)
DEFINE_COMPONENT(FrozenQuestResultPanelUI)

namespace {

// Seconds
constexpr float FadeTime = .5f, timeDelayBetweenObjects = .12f, scaleUpTime = .2f, delayBetweenProfilesShow = .14f;
constexpr float PulseTime = .22f, totalTextStringAnimationTime = 2.2f, rewardTextAnimationTime = 1.6f;
// Five pulses up and down at .22 seconds each way take 2.2 seconds, exactly as long as the count
// of the players. Change these values together.
constexpr int numberOfScaleUps = 5;
constexpr float SizeOfOthers = 1.35f;

}  // namespace

// ---- what both have

void FrozenQuestPanel::OnButtonClick_TapToContinue() {
    if (!MyInputController::CheckInputs()) return;
    object().setActive(false);
    continued.raise();
}

// The list is passed by value, so what is added here doesn't reach the caller's list. Everything
// in it starts at size 0, and stays unseen until popIn enlarges it.
void FrozenQuestPanel::prepare(std::vector<Object*> players) {
    object().setActive(true);
    for (Object* player : players)
        if (auto* figure = player->get<FrozenQuestPlayerUI>(); figure && !figure->isSelf)
            figure->SetRandomProfilePic(game().random);
    players.insert(players.end(), {myPlayerProfile.get(), tapToContinueObject.get()});
    for (const auto& decoration : scaleUpAnimationObjects) players.push_back(decoration.get());
    for (Object* hidden : players) {
        killTweens(*hidden);
        hidden->scale = {};
    }
    bgImage->colour.a = 0;
}

Routine FrozenQuestPanel::enter() {
    fadeTo(*bgImage, .85f, FadeTime).realTime();
    float delay = 0;
    for (const auto& decoration : scaleUpAnimationObjects) {
        popIn(*decoration, delay);
        delay += timeDelayBetweenObjects;
    }
    // Only the player's own figure is waited for. It starts after all decorations, so they are
    // done by then too.
    co_await popIn(*myPlayerProfile, delay);
}

Routine FrozenQuestPanel::popIn(Object& shown, float delay, float size) {
    co_await realSeconds(delay);
    // The size overshoots, dips and settles within .4 seconds. At 1.35 it goes to about 1.59, 1.28
    // and then 1.35.
    co_await scaleTo(shown, 1.18f * size, scaleUpTime).realTime();
    co_await scaleTo(shown, .95f * size, scaleUpTime / 2).realTime();
    co_await scaleTo(shown, size, scaleUpTime / 2).realTime();
}

// ---- finding the players

void FrozenQuestMatchmakingPanelUI::showFound(float part) {
    const int all = FrozenQuestData::get().totalNumberOfPlayersThatCanJoin;
    // The fraction is cut off, so the full number appears only when the part reaches 1.
    playersCountText->text = std::to_string(int(part * float(all))) + "/" + std::to_string(all);
}

void FrozenQuestMatchmakingPanelUI::ShowMatchmakingAnimation() {
    std::vector<Object*> players;
    for (const auto& group : {firstAnimationQueue, secondAnimationQueue, thirdAnimationQueue})
        for (Object* player : group->children()) players.push_back(player);
    prepare(players);
    showFound(0);
    play();
}

Routine FrozenQuestMatchmakingPanelUI::play() {
    const InputLock lock;
    co_await enter();
    co_await realSeconds(.2);

    // The second and the third group appear together.
    Routine counting = countPlayers();
    // Each group appears from its last child to its first. With 4 figures in the first group, the
    // other two both begin after .56 seconds.
    const int first = firstAnimationQueue->childCount();
    for (const auto& [group, before] :
         {std::pair{firstAnimationQueue, 0}, {secondAnimationQueue, first}, {thirdAnimationQueue, first}})
        for (int i = 0; i < group->childCount(); i++)
            popIn(group->child(group->childCount() - 1 - i), float(before + i) * delayBetweenProfilesShow,
                  SizeOfOthers);
    co_await realSeconds(float(first + thirdAnimationQueue->childCount()) * delayBetweenProfilesShow);
    // The count has run since before the figures appeared. Waiting for both keeps the particles
    // back until the slower one is done.
    co_await counting;
    matchMakeParticle->emit(matchMakeParticle->burst);
    co_await realSeconds(.4);
    co_await popIn(*tapToContinueObject, 0);
}

Routine FrozenQuestMatchmakingPanelUI::countPlayers() {
    Sequence pulses(*this);
    for (int i = 0; i < numberOfScaleUps; i++)
        pulses.append(scaleTo(playersCountText->object(), 1.2f, PulseTime))
            .append(scaleTo(playersCountText->object(), 1, PulseTime));
    pulses.realTime();
    co_await change(*this, 0, 1, totalTextStringAnimationTime, [this](float part) { showFound(part); })
        .ease(Ease::Linear)
        .realTime();
}

// ---- the prize

void FrozenQuestResultPanelUI::ShowEventWinAnimation(std::shared_ptr<Payout> prize, int others) {
    prize_ = std::move(prize);
    // Without a prize the count stays at 0. A prize needs at least one reward, as the first gives
    // the number of coins.
    const int coins = prize_ ? prize_->rewards().front().Amount : 0;
    std::vector<Object*> players = botsPlayersProfiles->children();
    prepare(players);
    // Figures beyond the number of other winners are hidden. With more winners than figures all
    // are shown, and the text still gives the full number.
    for (size_t i = 0; i < players.size(); i++) players[i]->setActive(int(i) < others);
    for (auto* player : object().allInChildren<FrozenQuestPlayerUI>()) player->PlayAnimation("Cheer");
    sharingTextObj->text = GetLocalizedString("You are sharing the reward with {0} other winners!", others);
    sharingTextObj->object().scale = {};
    coinsTextUI->text = "0";
    play(coins);
}

Routine FrozenQuestResultPanelUI::play(int coins) {
    const InputLock lock;
    co_await enter();
    co_await countTo(*this, 0, coins, rewardTextAnimationTime,
                     [this](double shown) { coinsTextUI->text = shownNumber(int(shown)); })
        .ease(Ease::OutCubic)
        .realTime();

    fadeTo(*bgImage, 0, FadeTime).realTime();
    popIn(*rewardParent, 0);
    coinsParticleSystem->emit(coinsParticleSystem->burst);
    co_await popIn(sharingTextObj->object(), 0);
    float delay = 0;
    // The delay grows before it is used, so the first figure waits .12 seconds. Hidden figures
    // take their turn as well: ten children always take 1.2 seconds, however many are seen.
    for (Object* player : botsPlayersProfiles->children())
        popIn(*player, delay += timeDelayBetweenObjects, SizeOfOthers);
    co_await realSeconds(delay);
    co_await popIn(*tapToContinueObject, 0);
}

// Works once for each prize, and a second call returns an empty list. The rewards are copied
// first, because the panel gives up its hold on the prize before it returns them. Without a
// balance panel no coins fly, but the list is still returned.
std::vector<RewardDataType> FrozenQuestResultPanelUI::flyCoins() {
    if (!prize_) return {};
    const std::vector<RewardDataType> rewards = prize_->rewards();
    if (const auto& balances = SideDiamondCoinPanel::instance)
        for (const RewardDataType& reward : rewards) balances->Move(prize_, reward, rewardParent->worldPosition());
    prize_.reset();
    return rewards;
}

}  // namespace vantorel
