#include "engine/loading/scenes.h"
#include "engine/ui/button.h"
#include "engine/ui/long_list.h"
#include "rewards/start.h"
#include "rewards/tooltip/user_action_popup.h"
#include "rewards/widgets/milestone_bar.h"
#include "rewards/widgets/reward_row.h"
#include "support/interface_test.h"

using namespace vantorel;

namespace {

struct RewardWidgets : InterfaceTest {
    RewardWidgets() { startRewards(); }
};

TEST_F(RewardWidgets, CardsStayInsideTheRowAndApart) {
    auto& row = create("rewards/row", canvas).need<RewardRow>();
    for (Vec2 size : {Vec2{872, 216}, Vec2{500, 460}, Vec2{1600, 120}})
        for (size_t count : {8, 0, 1, 2, 3, 4, 5, 6, 7}) {
            SCOPED_TRACE(testing::Message() << count << " cards in " << size.x << " x " << size.y);
            row.object().size = size;
            row.show(std::vector<RewardDataType>(count, {RewardType::Coin, 5}));
            ASSERT_EQ(row.object().allInChildren<RewardView>().size(), count);
            std::vector<Box> earlier;
            for (const auto& card : row.cards()) {
                const Transform toRow = card->object().parent()->local();
                const Box box{toRow(card->object().box().min), toRow(card->object().box().max)};
                const Box limit{size * -.501f, size * .501f};
                EXPECT_TRUE(limit.contains(box.min) && limit.contains(box.max));
                EXPECT_GT(box.size().x, 90);
                for (const Box& other : earlier) EXPECT_TRUE(other.max.x < box.min.x || other.min.y > box.max.y);
                earlier.push_back(box);
            }
        }
}

TEST_F(RewardWidgets, TheBarFillsEvenlyBetweenUnevenThresholds) {
    auto& bar = create("rewards/milestone_bar", canvas).need<MilestoneBar>();
    for (auto [value, filled] : {std::pair{-5, 0.f}, {5, .25f}, {10, .5f}, {60, .75f}, {500, 1.f}}) {
        bar.show({{.threshold = 10}, {.threshold = 110}}, value);
        EXPECT_FLOAT_EQ(bar.fill->amount, filled) << value;
    }
    EXPECT_EQ(bar.count->text, "110 / 110");
    EXPECT_THROW(bar.show({{.threshold = 10}, {.threshold = 10}}, 0), std::invalid_argument);
}

TEST_F(RewardWidgets, OnlyAReachedMilestoneCanBeClaimedAndOnlyOnce) {
    auto& bar = create("rewards/milestone_bar", canvas).need<MilestoneBar>();
    std::vector<int> claimed;
    bar.claimTapped.listen([&](int index) {
        claimed.push_back(index);
        bar.setClaimed(index);
    });
    bar.show({{.threshold = 1, .claimed = true}, {.threshold = 2}, {.threshold = 3}}, 0);
    bar.animateTo(2);
    steps(2);
    for (int index : {0, 1, 1, 2}) tap(bar.marker(index).worldPosition() * 100);
    EXPECT_EQ(claimed, std::vector{1});
}

TEST_F(RewardWidgets, TheActionsForARowCloseBeforeTheyPointAtAnother) {
    Object& view = add(canvas, "List", {}, {800, 300});
    Object& content = add(view, "Content", {}, {800, 300});
    Object& pattern = add(content, "Pattern", {}, {800, 100});
    pattern.setActive(false);
    view.add<ScrollView>().setContent(content);
    auto& list = view.add<LongList>();
    list.pattern = &pattern;
    const auto show = [&](std::vector<std::string> ids) { list.show(std::move(ids), [](Object&, int) {}); };
    auto& actions = create("rewards/user_actions", canvas).need<UserActionPopup>();
    actions.object().size = {2424, 1080};
    Object& kick = actions.bubble->need("Kick");
    int kicked = 0;
    const std::function<void()> changes[] = {[] {}, [&] { show({"Ann", "Bob", "Cy", "Dee", "Eve", "Flo"}); },
                                             [&] { show({"Bob", "Cy", "Dee", "Eve"}); },
                                             [&] { state<Input>().wheel({}, {0, -1}); }};
    for (size_t i = 0; i < std::size(changes); i++) {
        SCOPED_TRACE(i);
        const bool staysBob = i < 2;
        show({"Ann", "Bob", "Cy", "Dee", "Eve"});
        list.scrollTo(0);
        actions.ShowUserActionPopup({{UserPossibleAction::kick, [&] { kicked++; }}}, *list.rowOf(1));
        steps(.5);
        changes[i]();
        steps(.1);
        EXPECT_TRUE(actions.bubble->active());
        tap(kick.worldPosition() * 100);
        EXPECT_EQ(std::exchange(kicked, 0), staysBob);
        steps(.5);
        EXPECT_FALSE(actions.bubble->active());
    }
}

}  // namespace
