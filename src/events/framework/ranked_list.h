// The ranked list of an event: players or teams, with their scores and the prizes of their ranks. Its template is
// events/ranked_list, or events/ranked_teams:
//
//     std::vector<RankedEntry> entries;  // the best come first
//     for (const Player& player : sorted)
//         entries.push_back({.id = player->ID, .player = player, .score = starsOf(*player)});
//     list->show(entries);
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "engine/motion/tween.h"
#include "engine/ui/scroll_view.h"
#include "engine/view/draw_tree.h"
#include "social/teams/leaderboard_rows.h"

namespace vantorel {

struct RankedEntry {
    std::string id;   // an id keeps its row, which slides when the rank changes
    Player player{};  // shown with its team, if that is loaded and `showsTeam` is set
    Team team{};      // shown when there is no player
    int score = 0;
    bool isOwn = false;
    bool showsTeam = true;
    bool isPaid = true;                   // false for those below the line "No reward"
    bool hasMedal = true;                 // the first ranks have medals in place of their numbers
    std::vector<RewardDataType> prize{};  // of the rank
    std::string note{};                   // for testers
};

/// A prize: a gift that stands for several rewards, or a single reward with its amount.
class RankedPrize : public Component {
    COMPONENT(RankedPrize, gift, single, amount)
    ACTIONS(GiftInfoClick)

    Ref<Object> gift;
    Ref<Image> single;
    Ref<Text> amount;

    void show(const std::vector<RewardDataType>&);  // hides itself without a reward
    void GiftInfoClick();                           // shows what the gift holds

private:
    std::vector<RewardDataType> rewards_;
};

/// The templates events/ranked_player and events/ranked_team.
class RankedRow : public CommonCell {
    COMPONENT_FROM(RankedRow, CommonCell, portrait, scoreIcon, prize, note)
    ACTIONS(OnClick, AboutClick)

    Ref<ProfilePictureController> portrait;  // a team has only its badge
    Ref<Image> scoreIcon;
    Ref<RankedPrize> prize;
    Ref<Text> note;

    /// `place` counts from 0. The score counts up to its new value in so many seconds.
    void show(const RankedEntry&, int place, float seconds);
    const std::string& id() const { return entry_.id; }

    void OnClick();     // offers to open the team
    void AboutClick();  // opens the player's profile over the event

private:
    void showPlayer(const Player&);
    void showTeam(const TeamDetail&);

    RankedEntry entry_;
    int score_ = 0;
};

/// On each object of the list. It hides the part that would lie behind the player's own row at the edge of the view.
class RankedPart : public Component {
    COMPONENT(RankedPart)

    /// Hides so much at the upper and at the lower edge.
    void hide(float above, float below) {
        above_ = above;
        below_ = below;
    }

    void surround(Drawing&) override;
    void drawn(Drawing&) override;

private:
    float above_ = 0, below_ = 0;
    bool clips_ = false;
};

class RankedList : public Component {
    COMPONENT(RankedList, view, content, noReward, rowTemplate, scoreIcon, rowHeight, gap, keepsOwnInSight)

    Ref<ScrollView> view;
    Ref<Object> content;
    Ref<Object> noReward;  // the line above those who get no reward
    std::string rowTemplate = "events/ranked_player";
    PictureName scoreIcon;  // what is counted
    float rowHeight = 112, gap = 10;
    bool keepsOwnInSight = false;  // the own row stays at the edge of the view when its place is scrolled away

    /// Rows and scores move to their new places in so many seconds. The list scrolls to the own row, or to the top when
    /// that row is in sight anyway.
    void show(const std::vector<RankedEntry>&, float seconds = 0);
    /// For what other players change while the list is open. It moves the rows only if somebody has come or gone: a tap
    /// could otherwise reach whoever has just moved under the finger.
    void update(const std::vector<RankedEntry>&);

    void onUpdate(float) override;

private:
    void arrange(const std::vector<RankedEntry>&, float seconds);
    RankedRow& rowFor(const std::string& id, const std::vector<RankedEntry>&);
    void place(RankedRow&, float top, float seconds);
    void hideBehindOwn(float top);

    std::vector<Ref<RankedRow>> rows_;
    Ref<RankedRow> own_;
    float ownTop_ = 0;
};

}  // namespace vantorel
