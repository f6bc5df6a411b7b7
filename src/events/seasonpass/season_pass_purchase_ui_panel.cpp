/*
 * Fills and runs the popup that sells one pass. The pass is stored before the popup opens, because
 * the opening step reads its look, rewards and price from it. Buying only hands the product to the
 * store. The popup then notices in its update that the pass can't be bought any more, and closes
 * itself.
 */
#include "events/seasonpass/season_pass_purchase_ui_panel.h"

#include <algorithm>
#include <functional>

#include "core/services/purchases.h"
#include "events/framework/reward_sums.h"
#include "events/seasonpass/season_pass_screens.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/colour_row.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassPurchaseUIPanel)

namespace {
constexpr std::ptrdiff_t LargeRewards = 3;
}  // namespace

void SeasonPassPurchaseUIPanel::show(SeasonPassController& pass) {
    pass_ = &pass;
    OpenPanel();
}

void SeasonPassPurchaseUIPanel::onOpening() {
    const SeasonPassData& data = pass_->data;
    const SeasonPassLook& look = pass_->look();
    frame->picture = inColours("panel_popup", look.frame, ColourRow::Coral);
    ribbon->picture = inColours("panel_ribbon", look.ribbon, ColourRow::Coral);
    stage->picture = inColours("panel_stage", look.frame);
    hero->picture = look.picture;
    seasonPassHeaderName->text = pass_->GetPassName();
    seasonPassHeaderName->outline = outlineOf(look.ribbon);
    seasonPassDiscriptionName->text =
        GetLocalizedString("After purchasing the {0}, you can have these rewards.", pass_->GetPassName());

    std::vector<RewardDataType> now = data.purchaseRewards, later;
    addRewards(now, data.rewards(0, SeasonPassState::PURCHASED));
    // The main pass lists only paid rewards, since its free track needs no purchase. Other passes
    // list both tracks. Step 0's paid rewards are left out here because they are already in the
    // row of what comes at once.
    for (int step = pass_->isMainPass() ? 1 : 0; step <= data.lastStep(); step++) {
        if (!pass_->isMainPass()) addRewards(later, data.rewards(step, SeasonPassState::NORMAL));
        if (step > 0) addRewards(later, data.rewards(step, SeasonPassState::PURCHASED));
    }
    atOnce->show(now);
    // The largest amounts come first, whatever their type. Of five rewards, three stay in the row
    // and two go to others_, shown as "+2". They must be copied before the erase, which destroys
    // them in later.
    std::ranges::sort(later, std::greater{}, &RewardDataType::Amount);
    const auto rest = later.begin() + std::min<std::ptrdiff_t>(LargeRewards, std::ssize(later));
    others_.assign(rest, later.end());
    later.erase(rest, later.end());
    onTheWay->show(later);
    others->object().parent()->setActive(!others_.empty());
    others->text = "+" + std::to_string(others_.size());
    moreLives->setActive(data.passPurchaseMaxLifeCount > 0);
    seasonPassDiscriptionName->object().setActive(!moreLives->active());
    price->SetPriceText(data.product);
}

void SeasonPassPurchaseUIPanel::onUpdate(float) {
    seasonPassTimerText->text = seasonPassTimeLeft();
    const bool isCovered = state<Purchases>().isBuying();  // by the store's question
    // Closing waits until the popup is on and not in the middle of opening or closing, and until
    // the store has finished, so the popup isn't pulled away beneath the store's question.
    if (!pass_->CanPurchaseSeasonPass() && isPopupOn && !isOpenClose && !isCovered) ClosePanel();
}

void SeasonPassPurchaseUIPanel::OnButtonClickPurchasePass() { state<Purchases>().buy(pass_->data.product); }

void SeasonPassPurchaseUIPanel::listOthers() { showRewardInfo(*others->object().parent(), {.rewards = others_}); }

void SeasonPassPurchaseUIPanel::OnSeasonPassPurchasePanelCloseButtonClick() {
    ClosePanel();
    openSeasonPass(*pass_);
}

}  // namespace vantorel
