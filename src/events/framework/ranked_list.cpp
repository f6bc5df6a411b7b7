/*
 * Shows a ranking as a column of rows that are kept between calls and matched by id, so that a
 * changed rank slides its row instead of building it anew. arrange does the layout for show, which
 * then scrolls, and for update, which calls it only when the set of ids differs. Tops are counted
 * downwards from the upper edge of the content and become negative y positions. With
 * keepsOwnInSight, place only notes where the own row belongs; onUpdate then positions it in each
 * frame and tells the RankedPart of the other objects how much to hide.
 */
#include "events/framework/ranked_list.h"

#include <algorithm>

#include "core/online/internet.h"
#include "engine/loading/scenes.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/view_team_button.h"
#include "ui/effects/counting.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(RankedPrize)
DEFINE_COMPONENT(RankedRow)
DEFINE_COMPONENT(RankedPart)
DEFINE_COMPONENT(RankedList)

// ---- the prize

void RankedPrize::show(const std::vector<RewardDataType>& rewards) {
    rewards_ = rewards;
    object().setActive(!rewards.empty());
    gift->setActive(rewards.size() > 1);
    single->object().setActive(rewards.size() == 1);
    // Without this return, an empty list would be read at index 0 below.
    if (rewards.size() != 1) return;
    single->picture = service<RewardCatalogue>().GetRewardSprite(rewards[0].rewardType);
    amount->text = rewards[0].GetAmountString();
}

void RankedPrize::GiftInfoClick() {
    RewardPopController::ViewRewardsInfo(rewards_, object(), CommonRewardPop::SetAnchor::Top);
}

// ---- a row

void RankedRow::show(const RankedEntry& entry, int place, float seconds) {
    entry_ = entry;
    showRank(place, entry.isOwn);
    if (!entry.hasMedal) {
        highestRankBlock->object().setActive(false);
        card->picture = entry.isOwn ? "panel_card#selected" : "panel_card#normal";
    }
    if (entry.player)
        showPlayer(entry.player);
    else if (entry.team)
        showTeam(*entry.team);
    // The count starts from score_, the number shown last, so a count that was cut short goes on
    // from where it stood.
    const Tween counting = countTo(*this, score_, entry.score, seconds, [this](double score) {
        score_ = int(score);
        ScoreText->text = std::to_string(score_);
    });
    // A row taken over from another entry comes here with 0 seconds and so doesn't count up from
    // the score of its predecessor.
    if (seconds == 0) counting.complete();
    prize->show(entry.prize);
    note->text = entry.note;
}

void RankedRow::showPlayer(const Player& player) {
    portrait->SetData(player);
    showName(*player);
    // The team found here replaces the one in the entry, so that OnClick opens the team whose
    // badge is shown. It is null when showsTeam is off or the team isn't there yet, and then badge
    // and slogan stay empty.
    entry_.team = entry_.showsTeam ? TeamManager::findOrFetch(player->TeamID) : nullptr;
    Team_icon->object().setActive(bool(entry_.team));
    if (entry_.team)
        Team_icon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, entry_.team->TeamIcon);
    showSlogan(entry_.team ? entry_.team->TeamName : "", TeamNameColour);
}

void RankedRow::showTeam(const TeamDetail& team) {
    Name->text = team.TeamName;
    Team_icon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team.TeamIcon);
    Slogan->text = memberCount(team.Member);
}

void RankedRow::OnClick() {
    if (entry_.team) state<ViewTeamButtonController>().ViewTeamClick(*entry_.team, Team_icon->object());
}

void RankedRow::AboutClick() {
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!");
    else if (entry_.player && (CurrentUser::isMe(entry_.player->ID) || AllUsers::Users().has(entry_.player->ID)))
        portrait->OnButtonClick();
}

// ---- the list

void RankedPart::surround(Drawing& drawing) {
    // The decision is kept in clips_ so that drawn ends a clip exactly when one was begun here.
    clips_ = above_ > 0 || below_ > 0;
    if (!clips_) return;
    Box shown = drawing.area;
    // The upper edge is cut first and the lower one then stops at it, so the box can become empty
    // but never turns inside out. With y from 0 to 112, 40 hidden above and 100 below, both edges
    // end at 72.
    shown.max.y = std::max(shown.min.y, shown.max.y - above_);
    shown.min.y = std::min(shown.max.y, shown.min.y + below_);
    drawing.painter.beginClip(drawing.transform, shown);
}

void RankedPart::drawn(Drawing& drawing) {
    if (clips_) drawing.painter.endClip();
}

/// Returns the row that shows this id already, or one that none of the entries needs.
RankedRow& RankedList::rowFor(const std::string& id, const std::vector<RankedEntry>& entries) {
    const auto known = std::ranges::find_if(rows_, [&](const auto& row) { return row->id() == id; });
    if (known != rows_.end()) return **known;
    // Rows handed out earlier in the same pass carry the id of an entry by now, so they can't be
    // taken twice. This needs ids that differ: two entries with the same id would share one row.
    const auto free = std::ranges::find_if(rows_, [&](const auto& row) {
        return std::ranges::find(entries, row->id(), &RankedEntry::id) == entries.end();
    });
    if (free != rows_.end()) return **free;
    return *rows_.emplace_back(&create(rowTemplate, *content).need<RankedRow>());
}

void RankedList::place(RankedRow& row, float top, float seconds) {
    // The own row gets no tween here, because onUpdate sets its position in each frame and the two
    // would work against each other.
    if (&row == own_ && keepsOwnInSight) {
        ownTop_ = top;
        return;
    }
    moveToY(row.object(), -top, seconds).ease(Ease::InOutQuad).realTime();
    if (seconds == 0) row.object().position.y = -top;
}

void RankedList::arrange(const std::vector<RankedEntry>& entries, float seconds) {
    // Rows that aren't needed are hidden but stay in rows_, where rowFor can take them for new
    // entries.
    for (const auto& row : rows_)
        row->object().setActive(std::ranges::find(entries, row->id(), &RankedEntry::id) != entries.end());
    noReward->setActive(false);
    own_ = nullptr;
    float top = 0;
    for (size_t i = 0; i < entries.size(); i++) {
        const RankedEntry& entry = entries[i];
        // The line goes above the first unpaid entry. Its active flag, cleared above, also marks
        // that it has been placed, so paid entries must come before unpaid ones. After three paid
        // rows of 112 with gaps of 10 it stands at 366.
        if (!noReward->active() && !entry.isPaid) {
            noReward->setActive(true);
            noReward->position.y = -top;
            top += noReward->size.y + gap;
        }
        RankedRow& row = rowFor(entry.id, entries);
        // This has to be read before show, which overwrites the row's id. A row that is new to its
        // entry jumps to its place, since its old position and score belonged to someone else.
        const bool isNew = row.id() != entry.id;
        row.object().setActive(true);
        // A slide left over from the previous call would go on pulling the row to its old place.
        killTweens(row.object());
        row.show(entry, int(i), isNew ? 0 : seconds);
        row.scoreIcon->picture = scoreIcon;
        if (entry.isOwn) {
            own_ = &row;
            ownTop_ = top;
        }
        place(row, top, isNew ? 0 : seconds);
        top += rowHeight + gap;
    }
    if (own_) own_->object().setIndex(-1);  // it passes in front of the others
    // The last gap is taken off again: three rows without the line make 3 * 122 - 10 = 356.
    // Without entries this would be negative, hence the 0.
    content->size.y = std::max(0.f, top - gap);
}

void RankedList::show(const std::vector<RankedEntry>& entries, float seconds) {
    arrange(entries, seconds);
    const float height = view->object().box().size().y, hidden = content->size.y - height;
    const float middle = own_ && !keepsOwnInSight ? ownTop_ + rowHeight / 2 : 0;
    // The scroll position is a fraction of the hidden height, with 0 at the top. It puts the
    // middle of the own row in the middle of the view: with 1210 of content, a view of 610 and the
    // own row at 610, it is (666 - 305) / 600, about 0.6.
    view->scrollTo({0, hidden > 0 ? std::clamp((middle - height / 2) / hidden, 0.f, 1.f) : 0}, seconds);
}

void RankedList::update(const std::vector<RankedEntry>& entries) {
    const auto shown = std::ranges::count_if(rows_, [](const auto& row) { return row->object().active(); });
    const bool areSame = std::ranges::all_of(entries, [&](const RankedEntry& entry) {
        return std::ranges::any_of(rows_,
                                   [&](const auto& row) { return row->object().active() && row->id() == entry.id; });
    });
    // If each entry has an active row and the numbers agree, nobody has come or gone.
    if (!areSame || size_t(shown) != entries.size()) arrange(entries, 0);
}

void RankedList::onUpdate(float) {
    if (!keepsOwnInSight || !own_) return;
    const float height = view->object().box().size().y, hidden = std::max(0.f, content->size.y - height);
    const float first = view->scrollPosition().y * hidden;
    // The own row keeps its place while that is in view and otherwise stops at the nearer edge.
    // With a view of 600 scrolled to 300, its top stays between 300 and 788. The inner max keeps
    // the upper limit from falling below the lower one in a view smaller than a row.
    const float top = std::clamp(ownTop_, first, first + std::max(0.f, height - rowHeight));
    own_->object().position.y = -top;
    hideBehindOwn(top);
}

/// The own row at the edge of the view has its place to itself, like a footer or a header.
void RankedList::hideBehindOwn(float top) {
    const auto hide = [&](Object& part) {
        const float partTop = -part.position.y, partBottom = partTop + part.box().size().y;
        const bool isHeader = top > ownTop_, isFooter = top < ownTop_;
        // A header at 300 reaches down to 422 with its gap, so a row at 366 loses its upper 56. A
        // footer at 788 takes 66 from a row that ends at 844. Parts further away get a negative
        // number, which becomes 0.
        part.need<RankedPart>().hide(isHeader ? std::max(0.f, top + rowHeight + gap - partTop) : 0,
                                     isFooter ? std::max(0.f, partBottom - top + gap) : 0);
    };
    for (const auto& row : rows_)
        if (row != own_) hide(row->object());
    // This clears what the row may still hide from a time when it wasn't the own one.
    own_->object().need<RankedPart>().hide(0, 0);
    hide(*noReward);
}

}  // namespace vantorel
