/*
 * Shows the unlocked boosters as a grid of cells in a popup, and details of one booster in a
 * second popup. Opening the backpack rebuilds the cells and fits the grid to their number; a click
 * on a cell passes its booster type to the info popup. Names and pictures come from the reward
 * catalogue and quantities from MyDB, read when a cell or popup is filled.
 */
#include "levelplay/boosters/booster_backpack.h"

#include <algorithm>

#include "core/service.h"
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/view/layout.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterBackPackPopupController)
DEFINE_COMPONENT(BoosterBackPackCell)
DEFINE_COMPONENT(BoosterInfoPopupController)

void BoosterBackPackPopupController::OpenPopup() {
    constexpr int FitIn = 8;
    // SetBoosters fills the list and returns how many cells it made. Eight fill two rows of four,
    // so scrolling starts with the ninth.
    scrollView->interactable = SetBoosters() > FitIn;
    panel->OpenPanel();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
    // A list that scrolls starts at 1 and then glides to 0, which shows that there is more to see.
    // A list that fits is just put at 0.
    scrollView->scrollTo({0, scrollView->interactable ? 1.f : 0.f});
    if (scrollView->interactable) scrollView->scrollTo({0, 0}, .3f);
}

void BoosterBackPackPopupController::ClosePopup() {
    panel->ClosePanel();
    service<MoreAppsPanel>().CloseMoreAppsPanel();
}

// The cells are made anew at each opening, so newly unlocked boosters and changed quantities show
// up.
int BoosterBackPackPopupController::SetBoosters() {
    Object& list = *scrollView->content;
    for (Object* old : list.children()) {
        old->setActive(false);
        destroy(*old);
    }
    int count = 0;
    for (RewardType booster : boosterInfos) {
        if (!service<RewardCatalogue>().IsBoosterUnlocked(booster)) continue;
        create("levelplay/backpack_cell", list, nameOf(booster)).need<BoosterBackPackCell>().SetInfo(booster);
        count++;
    }
    arrange(count);
    return count;
}

void BoosterBackPackPopupController::arrange(int boosters) {
    constexpr int MostInRow = 4;
    constexpr float Widest = 420, LowRow = 254, HighRow = 460;
    auto& grid = scrollView->content->need<Layout>();
    const bool isOneRow = boosters <= MostInRow;
    // Three boosters get three columns in one row. Five get (5 + 1) / 2 = 3 columns, so rows of
    // three and two. Nine would get five, are held to four and need a third row. The lower bound
    // of 1 keeps an empty backpack from dividing by 0 below.
    grid.columns = std::clamp(isOneRow ? boosters : (boosters + 1) / 2, 1, MostInRow);
    // Columns have one gap fewer than their number. For example, a width of 1000 with gaps of 20
    // leaves 940 for four columns, or 235 for each cell; a single column would get 1000 and is cut
    // to 420.
    const float width = scrollView->object().box().size().x - float(grid.columns - 1) * grid.gap.x;
    grid.cell = {std::min(Widest, width / float(grid.columns)), isOneRow ? HighRow : LowRow};
}

void BoosterBackPackCell::SetInfo(RewardType booster) {
    const auto& catalogue = service<RewardCatalogue>();
    // Kept for OnClick, which has no other way to know the cell's booster.
    boosterType = booster;
    HeaderText->text = GetLocalizedString(catalogue.GetRewardName(booster));
    QuanntityText->text = GetLocalizedString("You have: {0}", MyDB::GetRewardData(booster));
    BoosterSprite->picture = catalogue.GetRewardSprite(booster);
}

void BoosterBackPackCell::OnClick() {
    // Without an info popup in the scene, a click does nothing.
    if (BoosterInfoPopupController::instance) BoosterInfoPopupController::instance->OpenPopup(boosterType);
}

void BoosterInfoPopupController::OpenPopup(RewardType booster) {
    const auto& catalogue = service<RewardCatalogue>();
    BoosterImg->picture = catalogue.GetRewardSprite(booster);
    HeaderText->text = GetLocalizedString(catalogue.GetRewardName(booster));
    InfoText->text = GetLocalizedString(catalogue.GetRewardDescription(booster));
    quantity->text = GetLocalizedString("You have: {0}", MyDB::GetRewardData(booster));
    // Comes last, so the panel opens with its texts and picture already set.
    OpenPanel();
}

}  // namespace vantorel
