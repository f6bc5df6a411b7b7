/*
 * Runs the popup with the ladder of a season pass and the tabs that switch between passes.
 * Selecting a pass sets its look, fills the list and draws the progress. While an animation is due
 * or running, shown_ holds an earlier state that is drawn instead of the real one, and
 * skipAnimation() drops it and draws the truth again. Both animations end through that same
 * method, so a tap that skips and a normal end leave the popup alike. Closing or changing tabs
 * first collects rewards that wait.
 */
#include "events/seasonpass/season_pass_ui_panel.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "events/framework/reward_sums.h"
#include "events/seasonpass/cook_pass_leaderboard.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/payout.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassHeaderTabUI)
DEFINE_COMPONENT(SeasonPassUIPanel)

namespace {

constexpr double IdleMaxTimeDuration = .4;  // seconds during which a second tap on a tab is ignored
constexpr float ChestLength = 420, StepLength = 228;

void showNumber(Object& badge, int number) { badge.find("Number")->need<Text>().text = std::to_string(number); }

/// True when the last star has completed a step that the player hasn't seen yet.
bool isStepNew(const SeasonPassController& pass) {
    // Compares the ladder with and without the last star. If step 1 needs 5 stars, a total of 5
    // gives steps 0 and 1, so the step is new. A total of 6 gives step 1 both times.
    const int stars = pass.GetTotalCollectedKeys();
    return state<StaticGameVariables>().IsSeasonPassKeyCollectedFromLevel &&
           SeasonPassProgress(pass.data, stars - 1).reachedStep < pass.progress().reachedStep;
}

}  // namespace

void SeasonPassHeaderTabUI::show(const SeasonPassController& pass, bool isSelected) {
    card->picture = inColours("panel_stage", pass.look().frame);
    picture->picture = pass.look().picture;
    caption->text = pass.GetPassName();
    caption->outline = outlineOf(pass.look().frame);
    constexpr float Raised = 20;
    object().position.y = isSelected ? Raised : 0;
}

// ---- opening and closing

void SeasonPassUIPanel::onCreated() {
    const auto& passes = state<SeasonPassControllerHandler>().GetAllController();
    for (size_t i = 0; i < passes.size(); i++) {
        SeasonPassController& pass = *passes[i];
        // The scene needs a tab for each pass, in the handler's order, since at() throws when one
        // is missing. The lambdas refer to the pass itself, not to its slot in the vector.
        tabs->children().at(i)->need<Button>().click.add([this, &pass] { onTabButtonClick(pass); });
        pass.changed.listen(*this, [this, &pass] {
            if (pass_ == &pass && isOpen()) RefreshUI();
        });
    }
    // The row after the last step is the chest, with a pattern and length of its own. Both
    // functions read pass_ when the list calls them, so they follow the selected tab, and pass_
    // must be set before the list is filled.
    rewardsList->patternOf = [this](int index) -> Object& {
        return index > pass_->data.lastStep() ? *chestPattern : *rewardsList->pattern;
    };
    rewardsList->lengthOf = [this](int index) { return index > pass_->data.lastStep() ? ChestLength : StepLength; };
}

void SeasonPassUIPanel::show(SeasonPassController& pass) {
    pass_ = &pass;
    // A closed popup only remembers the pass, and onOpening() selects it later.
    if (isOpen()) select(pass);
}

void SeasonPassUIPanel::InitialPanelOpenCall(std::function<void()> closeCallback) {
    CloseAction = std::move(closeCallback);
    show(state<SeasonPassControllerHandler>().GetDefaultController());
    OpenPanel();
}

void SeasonPassUIPanel::onOpening() {
    // Opened without show(), the popup falls back to the default pass.
    if (!pass_) pass_ = &state<SeasonPassControllerHandler>().GetDefaultController();
    select(*pass_);
}

void SeasonPassUIPanel::select(SeasonPassController& pass) {
    // Comes before pass_ changes, because shown_ still belongs to the pass that was on screen.
    skipAnimation();
    pass_ = &pass;
    const SeasonPassLook& look = pass.look();
    frame->picture = inColours("panel_popup", look.frame, ColourRow::Coral);
    ribbon->picture = inColours("panel_ribbon", look.ribbon, ColourRow::Coral);
    stage->picture = inColours("panel_stage", look.frame);
    freeLabel->setActive(pass.isMainPass());
    paidLabel->need<Image>().picture = stage->picture;
    paidLabel->find("Token")->need<Image>().picture = service<RewardCatalogue>().GetRewardSprite(look.token);
    hero->picture = look.picture;
    title->text = pass.GetPassName();
    title->outline = outlineOf(look.ribbon);
    for (const auto& text : stageTexts) text->outline = outlineOf(look.frame);
    seasonPassLeaderButton->setActive(pass.data.hasLeaderboard);
    const auto& passes = state<SeasonPassControllerHandler>().GetAllController();
    for (size_t i = 0; i < passes.size(); i++)
        tabs->children().at(i)->need<SeasonPassHeaderTabUI>().show(*passes[i], passes[i].get() == &pass);

    const SeasonPassPanelUIData now(pass);
    // Steps back by one star, so that the ladder first appears as it was before the step was
    // completed.
    if (isStepNew(pass)) shown_.emplace(pass, now.progress.stars - 1);
    // Steps 0 to lastStep() and the chest: with a last step of 30 there are 32 rows, and index 31
    // is the chest.
    rewardsList->show(pass.data.lastStep() + 2, [this](Object& row, int index) { fillRow(row, index); });
    RefreshUI();
    SnapToCurrentOpenLevel(shown_.value_or(now));
    // If the popup is already open, as after a change of tab, no opening follows that would call
    // onOpened(), so the celebration starts here.
    if (shown_ && isPopupOn && !isOpenClose) onOpened();
}

void SeasonPassUIPanel::onOpened() {
    // Does nothing without a step to celebrate, or if an animation already runs. The flag is
    // cleared once the animation starts, so the same star isn't celebrated again.
    if (!shown_ || playing_.running()) return;
    state<StaticGameVariables>().IsSeasonPassKeyCollectedFromLevel = false;
    shield->setActive(true);
    playing_ = OnPlayKeyClaimAnimation();
}

bool SeasonPassUIPanel::collectWaitingRewards() {
    // True tells the caller to stop, so the tap that collects rewards doesn't also close the popup
    // or change the tab.
    if (!pass_->HasClaimAvailableOnClose()) return false;
    if (auto payout = pass_->collectAllRewards()) service<RewardShow>().show(std::move(payout));
    return true;
}

void SeasonPassUIPanel::OnSeasonPassCloseButtonClick() {
    if (collectWaitingRewards()) return;
    ClosePanel();
    auto& ads = service<AdsService>();
    ads.intertitialAdType = "CookPass";
    // Reached only when the popup really closes, and asked for only within a session, which
    // supplies the level.
    if (const auto& session = AlwaysAliveScript::instance) ads.OnLevelWin(session->GetCurrentLevel().level, false);
}

void SeasonPassUIPanel::onTabButtonClick(SeasonPassController& pass) {
    const double now = game().clock.realTime;
    // Uses real time. After a switch at 10.0 seconds, taps are ignored until 10.4, and ignored
    // taps don't extend that wait.
    if (pass_ == &pass || now < nextTabClick_) return;
    nextTabClick_ = now + IdleMaxTimeDuration;
    if (!collectWaitingRewards()) select(pass);
}

void SeasonPassUIPanel::OnSeasonPassPurchaseButtonClick() { openSeasonPassPurchase(*pass_); }
void SeasonPassUIPanel::OnSeasonPassHelpButtonClick() { openSeasonPassHelp(*pass_); }
void SeasonPassUIPanel::openLeaderboard() { CookPass_LBPopupController::OpenPopup(); }

// ---- showing the progress

void SeasonPassUIPanel::onUpdate(float) { seasonPassTimerText->text = seasonPassTimeLeft(); }

void SeasonPassUIPanel::RefreshUI() {
    // A change of the pass during an animation also ends up here, and the earlier state keeps the
    // progress from jumping ahead. The two purchase objects below follow the real pass even then.
    const SeasonPassPanelUIData data = shown_.value_or(SeasonPassPanelUIData(*pass_));
    refreshProgress(data.progress);
    activatePassParentObject->setActive(pass_->CanPurchaseSeasonPass());
    activated->setActive(pass_->IsSeasonPassPurchased());
    rewardsList->refresh();
}

void SeasonPassUIPanel::refreshProgress(const SeasonPassProgress& progress) {
    // The larger number matters when a finished pass has no star groups for the chest: needed is
    // 0, so 7 stars read "7 / 7" rather than "7 / 0". The bar stays empty in that case, which also
    // avoids dividing by zero.
    currentPassProgressText->text =
        std::to_string(progress.collected) + " / " + std::to_string(std::max(progress.needed, progress.collected));
    seasonPassProgressFill->amount =
        progress.needed > 0 ? std::clamp(float(progress.collected) / float(progress.needed), 0.f, 1.f) : 0;
    showNextPrize(progress);
    nextStep->setActive(!progress.isComplete);
    nextChest->setActive(progress.isComplete);
    showNumber(progress.isComplete ? *nextChest : *nextStep,
               progress.isComplete ? progress.nextChestCoins : progress.reachedStep + 1);
}

/// Shows what the player gets at the next step: the paid track counts when its pass is bought, or has no free track.
void SeasonPassUIPanel::showNextPrize(const SeasonPassProgress& progress) {
    // A finished pass has no next step to look up, so the row shows the chest's coins after its
    // next filling.
    if (progress.isComplete) return nextPrize->show({{RewardType::Coin, progress.nextChestCoins}});
    const int step = progress.reachedStep + 1;
    std::vector<RewardDataType> rewards = pass_->data.rewards(step, SeasonPassState::NORMAL);
    if (pass_->IsSeasonPassPurchased() || !pass_->isMainPass())
        addRewards(rewards, pass_->data.rewards(step, SeasonPassState::PURCHASED));
    nextPrize->show(rewards);
}

void SeasonPassUIPanel::fillRow(Object& row, int index) {
    const SeasonPassPanelUIData data = shown_.value_or(SeasonPassPanelUIData(*pass_));
    if (index > pass_->data.lastStep())
        row.need<SeasonPassCoinChestUI>().show(*pass_, data);
    else
        row.need<SeasonPassRewardCellUI>().show(*pass_, index, data);
}

/// Brings the last completed step to the left end.
void SeasonPassUIPanel::SnapToCurrentOpenLevel(const SeasonPassPanelUIData& data, float seconds) {
    rewardsList->scrollTo(data.progress.isComplete ? pass_->data.lastStep() + 1 : data.progress.reachedStep, seconds);
}

// Null when the list has no row for the step, so callers check the result.
SeasonPassRewardCellUI* SeasonPassUIPanel::cell(int step) const {
    Object* row = rewardsList->rowOf(step);
    return row ? row->get<SeasonPassRewardCellUI>() : nullptr;
}

// ---- animations

void SeasonPassUIPanel::skipAnimation() {
    // Without shown_ there is nothing to undo. Otherwise the routine stops first, so it can't go
    // on changing objects that are being reset. shown_ is emptied before RefreshUI(), which then
    // draws the real progress.
    if (!shown_) return;
    playing_.stop();
    shown_.reset();
    shield->setActive(false);
    for (const auto& object : {fillbarParticles, nextTargetParticles}) object->setActive(false);
    for (Object* object : {&currentPassProgressText->object(), nextStep.get()}) {
        killTweens(*object);
        object->scale = {1, 1};
    }
    killTweens(*seasonPassProgressFill);
    RefreshUI();
}

/// Counts in the star that has completed a step, and then moves on to that step.
Routine SeasonPassUIPanel::OnPlayKeyClaimAnimation() {
    // Copied, because shown_ is replaced further down while these values are still in use.
    const SeasonPassProgress before = shown_->progress, after = pass_->progress();
    Object &count = currentPassProgressText->object(), &step = *nextStep;
    const auto both = [&](float scale) {
        scaleTo(count, scale, .1f);
        scaleTo(step, scale, .1f);
    };
    co_await seconds(.1);
    // Shows the old step as full before the bar moves on: from "4 / 5" the text goes to "5 / 5",
    // and only refreshProgress(after) starts the count for the next step.
    currentPassProgressText->text = std::to_string(before.needed) + " / " + std::to_string(before.needed);
    fillTo(*seasonPassProgressFill, 1, .4f);
    co_await seconds(.4);
    both(1.5f);
    co_await seconds(.1);
    fillbarParticles->setActive(true);
    nextTargetParticles->setActive(true);
    refreshProgress(after);
    both(1);
    co_await seconds(.3);

    // The row can disappear during the waits, so the Ref is tested again after each of them and
    // inside the callback.
    if (const Ref<SeasonPassRewardCellUI> reached = cell(after.reachedStep)) {
        reached->animation().OnPlayProgressFillAnimation([this, reached] {
            if (reached) reached->RefreshTargetCountBG(SeasonPassPanelUIData(*pass_));
        });
        reached->animation().OnPlayTargetOutAnimation();
        co_await seconds(1);
        if (reached)
            for (const auto& side : {reached->free, reached->paid}) side->popClaimButton();
        co_await seconds(.5);
    }
    // Brings the rows up to the real progress but keeps shown_ set. If it were reset here,
    // skipAnimation() would return at once and leave the shield up.
    shown_.emplace(*pass_);
    rewardsList->refresh();
    SnapToCurrentOpenLevel(*shown_, .6f);
    if (SeasonPassRewardCellUI* next = cell(after.reachedStep + 1)) next->animation().OnPlayTargetInAnimation();
    co_await seconds(1.2);
    skipAnimation();
}

void SeasonPassUIPanel::OnPlayPassClaimAnimations() {
    if (!isPopupOn) {  // it waits for its turn
        // Tries again when the popup opens. The test inside keeps the call from putting itself off
        // once more.
        OpenAction = [this] {
            if (isPopupOn) OnPlayPassClaimAnimations();
        };
        return;
    }
    skipAnimation();
    shown_.emplace(*pass_);
    // Draws the paid rewards as still locked, although the pass is bought, so that the animation
    // has locks to open.
    shown_->isSeasonPassPurchased = false;
    RefreshUI();
    shield->setActive(true);
    playing_ = celebratePurchase();
}

/// Opens the locks of all rewards in view, and then offers those that can be claimed.
Routine SeasonPassUIPanel::celebratePurchase() {
    std::vector<Ref<SeasonPassUICellRewardInfo>> opened;
    for (int step = 0; step <= pass_->data.lastStep(); step++)
        if (SeasonPassRewardCellUI* row = cell(step)) {
            opened.push_back(row->paid);
            // Passes other than the main one sell both tracks, so their free side opens as well.
            if (!pass_->isMainPass()) opened.push_back(row->free);
        }
    const auto each = [&opened](const auto& animate) {
        for (const auto& side : opened)
            if (side) animate(side->animation());
    };
    co_await seconds(.6);
    each([](auto& side) { side.OnPlayLockObjectOutAnimation(); });
    co_await seconds(1);
    each([](auto& side) {
        side.OnPlayTargetScaleAnimation();
        side.OnPlayBurstParticles();
    });
    co_await seconds(.4);
    // The first step's reward came with the purchase.
    if (const SeasonPassRewardCellUI* first = cell(0)) first->paid->animation().OnPlayTickObjectAnimation();
    float delay = 0;
    // Claim buttons appear one after another. Three of them start at 0, 0.15 and 0.3 seconds,
    // which leaves delay at 0.45, so the wait below lasts 0.95 seconds and the last one has time
    // to appear before the reset.
    for (const auto& side : opened) {
        if (!side || !side->canClaim()) continue;
        side->popClaimButton(delay);
        delay += .15f;
    }
    co_await seconds(.5 + delay);
    skipAnimation();
}

}  // namespace vantorel
