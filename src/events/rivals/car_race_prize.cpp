/*
 * Pays the car race's prize from a trophy that opens, and shows cards with a rank's rewards or the
 * player's own standing. OpenPopup prepares the trophy for a rank, a tap starts RewardGift, and
 * that takes the prize, waits for the lid and closes both the trophy and the track. Ranks count
 * from 1 to 3 throughout and pick the colour, the words and the rewards.
 */
#include "events/rivals/car_race_prize.h"

#include <array>

#include "accounts/identity/identity.h"
#include "engine/motion/animator.h"
#include "events/rivals/car_race_popup.h"
#include "rewards/box/reward_sounds.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(CarRace_ClaimPopup)
DEFINE_COMPONENT(CarRace_RewardInfoPop)
DEFINE_COMPONENT(CarRace_Hint)

namespace {

constexpr std::array Colours{"gold", "silver", "bronze"};
constexpr float SquashSeconds = .16f;

// Needs the event to exist and to be a CarRace: the pointer is followed unchecked, and a wrong
// type throws.
CarRace& carRace() { return dynamic_cast<CarRace&>(*timedEvent("CarRace")); }

}  // namespace

// Rank 2 gives "race_trophy#silver". A rank outside 1 to 3 makes at() throw.
PictureName trophyOf(int rank) { return std::string("race_trophy#") + Colours.at(size_t(rank - 1)); }

namespace {

std::string prizeText(int rank) {
    return rank == 1   ? GetLocalizedString("First place will get these rewards!")
           : rank == 2 ? GetLocalizedString("Second place will get these rewards!")
                       : GetLocalizedString("Third place will get these rewards!");
}

}  // namespace

void popIn(Object& thing, float delay) {
    // Starts from full size, then runs three steps of .16 seconds, so the whole move takes .48
    // seconds after the delay.
    thing.scale = {1, 1};
    Sequence(thing)
        .wait(delay)
        .append(scaleTo(thing, {1.1f, .85f}, SquashSeconds))
        .append(scaleTo(thing, {.85f, 1.2f}, SquashSeconds))
        .append(scaleTo(thing, 1, SquashSeconds))
        .realTime();
}

// ---- the trophy

void CarRace_ClaimPopup::OpenPopup(int rank) {
    cup->picture = trophyOf(rank);
    lid->picture = std::string("race_trophy_lid#") + Colours.at(size_t(rank - 1));
    // The popup can be opened again, so the lid, the light, the button and the back action are
    // reset from what TapToClaimClick left behind.
    lid->object().need<Animator>().play("TopPartIdle");
    light->setActive(false);
    words->text = prizeText(rank);
    rewards->show(carRace().rewards().ranks.at(size_t(rank - 1)).givenRewards);
    ClaimBtn->interactable = true;
    BackCloseEvent = {};
    OpenPanel();
    popIn(cup->object());
}

void CarRace_ClaimPopup::TapToClaimClick() {
    // Locked first, so that a second tap can't start another payout while the lid opens.
    ClaimBtn->interactable = false;
    BackCloseEvent.set([] {});  // it stays until the prize was shown
    lid->object().need<Animator>().play("OpenTopPart");
    light->setActive(true);
    SoundManager::PlayGameplayAudios(RewardSounds::daily_reward_collect_spk);
    RewardGift();
}

/// The rewards are stored at once, and shown when the lid is off.
Routine CarRace_ClaimPopup::RewardGift() {
    constexpr double LidSeconds = .9;
    auto payout = carRace().take(carRace().rules().prize);
    co_await realSeconds(LidSeconds);
    const auto close = [this] {
        ClosePanel();
        // Calls ClosePanel directly and so passes by ClosePlayAreaPopup with its question about
        // giving up the prize.
        if (auto* track = builtPopup<CarRace_PlayAreaPopup>()) track->ClosePanel();
    };
    // With a payout, both popups stay until it has been shown. Without one there is nothing to
    // wait for, and they close right away.
    if (payout)
        Payout::show(std::exchange(payout, nullptr))->listen(*this, close);
    else
        close();
}

// ---- the cards

void CarRace_RewardInfoPop::SetData(int rank, const std::vector<RewardDataType>& prize) {
    Header->text = prizeText(rank);
    trophy->picture = trophyOf(rank);
    rewards->show(prize);
    showForAMoment();
}

Routine CarRace_RewardInfoPop::showForAMoment() {
    constexpr float ShownSeconds = 1.6f;
    Group& group = object().need<Group>();
    group.alpha = 0;
    fadeTo(group, 1, SquashSeconds).realTime();
    popIn(object());
    co_await realSeconds(ShownSeconds);
    fadeTo(group, 0, SquashSeconds).realTime();
    scaleTo(object(), 0, SquashSeconds).realTime();
    // Lets the card fade and shrink before it is removed. It lives for 1.76 seconds in all, after
    // which ShowRewards can make a new one.
    co_await realSeconds(SquashSeconds);
    destroy(object());
}

void CarRace_Hint::SetData() {
    const auto group = carRace().group();
    const bool isKnown = Identity::isSignedIn() && CurrentUser::IsCurrentUserLoaded();
    // The rows below read both the loaded user and the group, so the hint hides if either is
    // lacking.
    object().setActive(isKnown && group);
    if (!object().active()) return;
    const Player player = CurrentUser::User();
    const TeamModuleScriptable& pictures = socialScreens();
    ProfileImg->picture = TeamModuleScriptable::wrap(pictures.AvtarSpritePicList, player->AvtarPic);
    UserNameText->text = player->DisplayName;
    ScoreText->text = std::to_string(carRace().standing(group->player()));
    const int rank = group->player().Rank;
    RankImg->object().setActive(rank >= 1 && rank <= 3);
    if (RankImg->object().active()) RankImg->picture = pictures.RankSpriteList.at(size_t(rank - 1));
}

}  // namespace vantorel
