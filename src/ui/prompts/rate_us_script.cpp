/*
 * Asks for a star rating and acts on the answer. The arrival check runs first and uses up the
 * won-level flag, and opening then saves a time before which the check refuses to ask again.
 * Tapping a star changes only the pictures, the button and currentStar. The choice reaches the
 * save when it is submitted, and the popup then closes or turns to the page for low ratings.
 */
#include "ui/prompts/rate_us_script.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/session/player_state.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "ui/outside_pages.h"
#include "ui/popups/app_rating.h"

namespace vantorel {

DEFINE_COMPONENT(RateUsScript)

namespace {

// Save keys
SAVE_KEYS(UserRatedStar)                             // 0 is one star
SAVE_KEYS(IsRatusDone)                               // 1: never ask again
SAVE_KEY_NAMED(RateUsShowTime, "RateUsShowTimeNew")  // don't ask before this time
SAVE_KEY_NAMED(ActiveOnce, "ActiveOnce_RateUsPopup")

constexpr int FourStars = 3, FiveStars = 4, LevelThatAlwaysAsks = 4;

// -1 stands for no rating, since 0 already means one star.
int ratedStar() { return SPrefs::GetInt(UserRatedStar, -1); }

}  // namespace

bool RateUsScript::CheckRateUsPopupOn() {
    auto notBefore = Date::parse(SPrefs::GetString(RateUsShowTime));
    // A time that has passed or does not parse is deleted, so a key that is still present on the
    // next line means that the pause is running.
    if (!notBefore || *notBefore <= GameUtilities::Now()) SPrefs::DeleteKey(RateUsShowTime);
    if (ratedStar() == FiveStars || SPrefs::HasKey(RateUsShowTime) || SPrefs::GetInt(IsRatusDone) == 1) return false;
    // The flag is cleared only after the checks above have passed, so a win during the pause is
    // kept for later. It is spent even when the play time below is still too short.
    if (!std::exchange(playerState<LastLevel>().IsLevelComplete, false)) return false;
    return state<GameTimeRecord>().TimeInMin() >= showRateUsAfterMin || highestLevelUnlocked() == LevelThatAlwaysAsks;
}

void RateUsScript::InitialPanelOpenCall(std::function<void()> closeCallback) {
    PopOpenCloseAnimInstance->CloseAction = std::move(closeCallback);
    OpenRateusPanel();
    // The pause counts from the opening, not from the closing: a popup opened at 12:00 blocks the
    // check until 13:30. OpenRateusPanel alone does not start it.
    SPrefs::SetString(RateUsShowTime, (GameUtilities::Now() + Span::minutes(showRateUsTimeHold)).text());
}

void RateUsScript::OpenRateusPanel() {
    ResetPanels();
    SPrefs::SetInt(ActiveOnce, highestLevelUnlocked());
    PopOpenCloseAnimInstance->OpenPanel();
}

void RateUsScript::ResetPanels() {
    m_Discordlink->text = ExtentionMethods::getCommunityLink();
    currentStar = ratedStar();
    // With no rating there is nothing to submit. A saved five stars also leaves the button off
    // until a star is tapped.
    RateUsBtn->interactable = currentStar >= 0 && currentStar <= FourStars;
    showStars(currentStar);
    m_4to5StarPanel->setActive(true);
    m_3orLessStarPanel->setActive(false);
}

void RateUsScript::showStars(int index) {
    for (int i = 0; i < int(m_allStars.size()); i++) m_allStars[size_t(i)]->picture = i <= index ? m_Star : m_blankStar;
    chef->picture = index < 0 ? "chef#friendly" : index < FourStars ? "chef#worried" : "chef#excited";
}

void RateUsScript::SetRateUsStar(int index) {
    currentStar = index;
    showStars(index);
    // The stars pop up one after another, .05 s apart, so the fifth starts after .2 s. The index
    // must be below the number of stars.
    for (int i = 0; i <= index; i++) {
        Object& star = m_allStars[size_t(i)]->object();
        star.scale = {.7f, .7f};
        scaleTo(star, 1, .3f).delay(.05f * float(i)).ease(Ease::OutBack).realTime();
    }
    RateUsBtn->interactable = index >= 0;
}

void RateUsScript::OpenRateUseForSelectedStar() {
    // Saved before the branch, so low ratings are remembered too. Index 3 goes to the store, 2
    // stays in the popup, and only 4 stops CheckRateUsPopupOn.
    SPrefs::SetInt(UserRatedStar, currentStar);
    if (currentStar >= FourStars) {
        state<AppRating>().RateAndReview();
        CloseRateusPanel();
    } else {
        chef->picture = "chef#listening";
        m_4to5StarPanel->setActive(false);
        m_3orLessStarPanel->setActive(true);
    }
}

void RateUsScript::CloseRateusPanel() { PopOpenCloseAnimInstance->ClosePanel(); }

void RateUsScript::ComplainButtonClick() {
    OpenDiscordLink();
    CloseRateusPanel();
}

void RateUsScript::FiveStarButtonClick() {
    SPrefs::SetInt(IsRatusDone, 1);
    state<AppRating>().RateAndReview();
    CloseRateusPanel();
}

void RateUsScript::OpenDiscordLink() { service<OutsidePages>().open(ExtentionMethods::getCommunityLink()); }

}  // namespace vantorel
