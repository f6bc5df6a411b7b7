/*
 * Shows what ComboHandler counts and pays. ComboBar redraws on its changed signal and reads the
 * remaining time in each late update; ComboPrize reacts to prizePaid and sums up prizes that
 * arrive while its label is visible.
 */
#include "levelplay/serving/combo_look.h"

#include <algorithm>

#include "levelplay/hud/board_flights.h"
#include "levelplay/serving/combo_handler.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(ComboBar)
DEFINE_COMPONENT(ComboPrize)

namespace {

constexpr int FirstPrize = 3;  // dishes

}  // namespace

void ComboBar::onStart() {
    ComboHandler::instance->changed.listen(*this, [this] { showCount(); });
    showCount();
}

void ComboBar::showCount() {
    const int count = ComboHandler::instance->boostCount;
    panel->setActive(count > 0);
    // Ends an earlier scaling, which would otherwise compete with the new one.
    killTweens(*panel);
    if (count == 0) {
        panel->scale = {};
        return;
    }
    scaleTo(*panel, count < FirstPrize ? .58f : 1, .25f).ease(Ease::OutBack);
    ComboCountText->text = "x" + std::to_string(count);
    badge->picture = comboSprites.at(size_t(count - 1));
    // Finishes the previous jump first, so that the new one starts from the badge's resting scale.
    jump_.complete();
    jump_ = punch(badge->object(), badge->object().scale, {.3f, .3f}, .45f, 3);
}

void ComboBar::onLateUpdate(float) {
    // With 1.5 of the 3 seconds left, the bar is half full.
    ProgressFiller->amount = ComboHandler::instance->progressValue / ComboHandler::ComboSpeed;
}

void ComboPrize::onStart() {
    ComboHandler::instance->prizePaid.listen(*this, [this](int prize) { add(prize); });
}

void ComboPrize::add(int prize) {
    // A hidden label starts a new sum. If 10 coins for 3 dishes are followed by 25 for 4 while it
    // stands, it shows x4 and +35.
    if (!label->active()) dishes_ = coins_ = 0;
    dishes_ = std::max(dishes_, ComboHandler::instance->MaxComboReach);
    coins_ += prize;
    dishes->text = GetLocalizedString("Combo x{0}", dishes_);
    coins->text = "+" + std::to_string(coins_);
    ribbon->picture = ribbons.at(size_t(dishes_ - FirstPrize));
    sparks->emit(6 * dishes_);

    // Otherwise the earlier sequence would hide the label too soon.
    showing_.kill();
    label->setActive(true);
    // The label has its full size while the coin's position is read, and shrinks to .6 only
    // afterwards for its entrance.
    label->scale = {1, 1};
    flyCoinsToBoard(prize, coin->worldPosition(), .2f, TweenMovement::MovementType::Sequence);
    label->scale = {.6f, .6f};
    showing_ = Sequence(*this)
                   .append(scaleTo(*label, 1, .25f).ease(Ease::OutBack))
                   .wait(.95f)
                   .append(scaleTo(*label, 0, .2f).ease(Ease::InBack))
                   .call([this] { label->setActive(false); })
                   .realTime();
}

}  // namespace vantorel
