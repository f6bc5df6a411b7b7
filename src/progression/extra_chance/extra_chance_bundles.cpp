/*
 * Sells bundles of extra chances and shows them as a strip of pages. At start-up each bundle
 * registers its grant with Purchases, so paying out needs no page or popup. SetData fills the
 * pages with the bundles for one type of chance and opens the strip on a random page. From then on
 * each scroll event updates the dots and restarts the idle time, after which onUpdate may scroll
 * the strip by itself.
 */
#include "progression/extra_chance/extra_chance_bundles.h"

#include <utility>

#include "core/services/purchases.h"
#include "engine/assets/resource.h"
#include "engine/scene/setting.h"
#include "rewards/claim.h"
#include "ui/language/localization.h"
#include "ui/time/time_texts.h"

namespace vantorel {

DEFINE_COMPONENT(ExtraChanceBundleUIReference)
DEFINE_COMPONENT(ExtraChanceScroller)

namespace {

const Setting<bool> BundleAutoScroll("progression.bundleAutoScroll", false,
                                     "Scrolls through the bundles of extra chances while the player does nothing.");

struct ExtraChanceBundleData {
    std::vector<ExtraChanceBundle> bundles;
    RECORD(ExtraChanceBundleData, bundles)
};

const std::vector<ExtraChanceBundle>& allBundles() {
    return resource<ExtraChanceBundleData>("progression/extra_chance_bundles").bundles;
}

/// Pays the bundle that was bought, whatever is on the screen by then.
std::vector<RewardDataType> grant(const ExtraChanceBundle& bundle, int quantity) {
    // This is a copy, so that the bundle keeps its amounts: buying 2 of a bundle with 3 chances
    // claims 6, while the returned list still says 3.
    std::vector<RewardDataType> rewards = bundle.extraChanceDatas;
    for (RewardDataType& reward : rewards) reward.Amount *= quantity;
    claim({.header = translatable("Extra Chance Rewards!"), .box = RewardBoxType::None}, rewards, NoMark);
    return bundle.extraChanceDatas;
}

}  // namespace

void startExtraChanceBundles() {
    // The grant captures its own copy of the bundle, because it runs long after this loop.
    for (const ExtraChanceBundle& bundle : allBundles())
        state<Purchases>().add(bundle.product,
                               {.grant = [bundle](const Purchase& bought) { return grant(bundle, bought.quantity); }});
}

// For example, 90 gives 1 and 30, so "1h 30m"; 120 leaves no rest, so "2 hr"; 45 has no full hour
// and goes to minutesText. Days aren't split off: 1500 is "25 hr".
std::string GetTimeText(int minutes) {
    const int hours = minutes / 60, rest = minutes % 60;
    if (hours == 0) return minutesText(rest);
    return rest == 0 ? GetLocalizedString("hr", hours) : GetLocalizedString("{0}h {1}m", hours, rest);
}

// ---- a page

void ExtraChanceBundleUIReference::show(const ExtraChanceBundle& bundle) {
    product_ = bundle.product;
    BundleName->text = GetLocalizedString(bundle.BundleName);
    rewards->show(bundle.extraChanceDatas);
    const auto cards = rewards->cards();
    // Cards and rewards are matched by index, so the row must be filled first and have no more
    // cards than the bundle has rewards. An InfiniteHeartTime amount is in minutes and is
    // rewritten as a time.
    for (size_t i = 0; i < cards.size(); i++)
        if (const auto& [type, amount, config] = bundle.extraChanceDatas[i]; type == RewardType::InfiniteHeartTime)
            cards[i]->amount->text = GetTimeText(amount);
    price->SetPriceText(product_);
}

void ExtraChanceBundleUIReference::buy() { state<Purchases>().buy(product_); }

// ---- the strip

void ExtraChanceScroller::onWake() {
    myScrollBar->scrolled.listen(*this, [this] { OnChnageOnScroll(); });
}

void ExtraChanceScroller::SetData(ExtraChanceType type) {
    auto page = pages.begin();
    // Bundles keep the order of the data file. If there are more of this type than pages, the last
    // ones are left out.
    for (const ExtraChanceBundle& bundle : allBundles())
        if (bundle.type == type && page != pages.end()) (*page++)->show(bundle);
    // The first bundle's product stands for them all: if the store doesn't find it, the strip is
    // hidden. The data must hold at least one bundle.
    object().setActive(service<Store>().find(allBundles().front().product));
    // Routines from an earlier opening are stopped, so that two of them never move the strip at
    // once.
    autoScroll_.stop();
    opening_.stop();
    opening_ = SetScrollToRandom();
}

Routine ExtraChanceScroller::SetScrollToRandom() {
    constexpr double LockSeconds = .2;  // a tap that was meant for the kitchen must not scroll
    myScrollBar->interactable = false;
    co_await nextFrame();  // the scroll view needs its size
    myScrollBar->showPage(game().random.range(0, int(pages.size())), 0);
    OnChnageOnScroll();
    co_await realSeconds(LockSeconds);
    myScrollBar->interactable = true;
}

void ExtraChanceScroller::OnChnageOnScroll() {
    const Colour WhiteColor{1, 1, 1, 1}, GreyColor{.5f, .5f, .5f, 1};
    for (size_t i = 0; i < RoundImages.size(); i++)
        RoundImages[i]->colour = int(i) == myScrollBar->currentPage() ? WhiteColor : GreyColor;
    // With a gap of 4, a movement at 100 seconds keeps the strip still until 104.
    IdleTime_ = gameClock().realTime + IdleTimeGap;
}

void ExtraChanceScroller::onUpdate(float) {
    // The check for a running routine keeps a new one from starting in each frame once the idle
    // time is over.
    if (BundleAutoScroll.get() && !autoScroll_.running() && gameClock().realTime > IdleTime_)
        autoScroll_ = StartAutoScroll();
}

/// Scrolls to the last page and back. A touch interrupts the movement.
Routine ExtraChanceScroller::StartAutoScroll() {
    myScrollBar->showPage(int(pages.size()) - 1, ScrollSpeed);
    // The wait covers the movement as well as the stay: 1.2 + 1.5 = 2.7 seconds with the default
    // values.
    co_await realSeconds(ScrollSpeed + ReversScrollGap);
    myScrollBar->showPage(0, ScrollSpeed);
    co_await realSeconds(ScrollSpeed);
}

}  // namespace vantorel
