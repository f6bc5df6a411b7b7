/*
 * Shows a customer's words about the newest truck, and answers either button by opening an outside
 * page and closing the popup. The words come from a table that is searched by truck number each
 * time the popup opens.
 */
#include "progression/map/feedback_popup_controller.h"

#include <algorithm>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "leveldata/trucks_level_maintain.h"
#include "ui/language/localization.h"
#include "ui/outside_pages.h"

namespace vantorel {

DEFINE_COMPONENT(FeedbackPopupController)

namespace {

struct FeedbackTable {
    std::vector<FeedbacData> feedbacDatas;
    RECORD(FeedbackTable, feedbacDatas)
};

/// Falls back to the first truck's.
const FeedbacData& feedbackOf(int truck) {
    const auto& all = resource<FeedbackTable>("progression/feedback").feedbacDatas;
    const auto found = std::ranges::find(all, truck, &FeedbacData::TruckNo);
    // The table needs at least one entry, because the fallback returns a reference to the first.
    return found == all.end() ? all.front() : *found;
}

}  // namespace

void FeedbackPopupController::onOpening() {
    const int newest = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    const FeedbacData& feedback = feedbackOf(newest);
    // The English text from the table is itself what gets looked up for the translation.
    HeaderText->text = GetLocalizedString(feedback.Header);
    QuoteText->text = GetLocalizedString(feedback.Quote);
    // Follows the newest truck even when the words had to fall back to another one's.
    truck->picture = state<TrucksLevelMaintain>().GetTruckTabSprite(newest);
}

void FeedbackPopupController::YesClick() {
    service<OutsidePages>().open(ExtentionMethods::GetRateUsLink());
    ClosePanel();
}

void FeedbackPopupController::NoClick() {
    service<OutsidePages>().open(ExtentionMethods::getCommunityLink());
    ClosePanel();
}

}  // namespace vantorel
