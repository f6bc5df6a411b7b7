/*
 * Lays out reward cards on the number of lines that lets them be largest, and explains a card's
 * reward when it is tapped. show stores the rewards, adds missing cards and switches spare ones
 * off, and arrange then sizes and places those in use. Card i shows reward i.
 */
#include "rewards/widgets/reward_row.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/ui/button.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/tooltip/reward_info_popup.h"

namespace vantorel {

DEFINE_COMPONENT(RewardRow)

void RewardRow::show(const std::vector<RewardDataType>& rewards) {
    rewards_ = rewards;
    while (cards_.size() < rewards_.size()) addCard();
    for (size_t i = 0; i < cards_.size(); i++) {
        cards_[i]->object().parent()->setActive(i < rewards_.size());
        if (i < rewards_.size()) cards_[i]->Show(rewards_[i]);
    }
    arrange();
}

std::vector<Ref<RewardView>> RewardRow::cards() const {
    return {cards_.begin(), cards_.begin() + std::ssize(rewards_)};
}

// Each card stands in a slot. The row moves and scales the slot, which leaves the card free for animations.
void RewardRow::addCard() {
    const size_t index = cards_.size();
    Object& card = create(cardTemplate, object().add("Reward-" + std::to_string(index + 1)));
    cardSize_ = card.size;
    cards_.emplace_back(&card.need<RewardView>());
    // Only the index is captured. explain looks up the reward at the tap, so a reused card tells
    // about its present one.
    if (auto* button = card.get<Button>()) button->click.add(*this, [this, index] { explain(index); });
}

void RewardRow::arrange() {
    const int count = int(rewards_.size());
    const Box area = object().box();
    // Gaps shrink with the cards, so all lengths here are measured before scaling.
    auto length = [this](int cards, float each) { return float(cards) * (each + gap) - gap; };
    auto linesFor = [count](int columns) { return (count + columns - 1) / columns; };

    int columns = 0;
    float scale = 0;
    for (int lines = 1; lines <= count; lines++) {
        // The same rounding up turns lines into columns: five cards on two lines need three
        // columns.
        const int tried = linesFor(lines);
        const float fitting = std::min({1.f, area.size().x / length(tried, narrowest > 0 ? narrowest : cardSize_.x),
                                        area.size().y / length(lines, cardSize_.y)});
        // On a tie, the fewer lines stay.
        if (fitting > scale) scale = fitting, columns = tried;
    }
    if (columns == 0) return;

    // Cards that were fitted at their narrowest take back spare width. Four cards with a narrowest
    // width of 80 and gaps of 20, in an area 400 wide at scale 1, become 420 / 4 - 20 = 85 wide.
    const Vec2 size{std::min(cardSize_.x, (area.size().x / scale + gap) / float(columns) - gap), cardSize_.y};
    for (int i = 0; i < count; i++) {
        // A last line that isn't full is centred: with five cards in three columns, its two stand
        // half a step left and right of the middle.
        const int line = i / columns, inLine = std::min(columns, count - line * columns);
        const Vec2 steps{float(i % columns) - float(inLine - 1) / 2, float(linesFor(columns) - 1) / 2 - float(line)};
        Object &card = cards_[size_t(i)]->object(), &slot = *card.parent();
        card.size = size;
        slot.scale = {scale, scale};
        slot.setLocalPosition(area.centre() + steps * (size + Vec2{gap, gap}) * scale);
    }
}

void RewardRow::explain(size_t index) const {
    showRewardInfo(cards_[index]->object(),
                   {.text = service<RewardCatalogue>().GetRewardDescription(rewards_[index].rewardType)});
}

}  // namespace vantorel
