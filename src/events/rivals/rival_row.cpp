#include "events/rivals/rival_row.h"

#include "accounts/identity/identity.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "social/data/all_teams.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/view_team_button.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(RivalPrize)
DEFINE_COMPONENT(RivalRow)

Player asPlayer(const Rival& rival) {
    if (rival.isPlayer() && Identity::isSignedIn() && CurrentUser::IsCurrentUserLoaded()) return CurrentUser::User();
    auto player = std::make_shared<LBUserDetail>();
    player->ID = rival.UserID;
    player->DisplayName = rival.DisplayName;
    player->AvtarPic = rival.Avtar;
    player->AvtarFrame = rival.Frame;
    player->IsSelectFBPhoto = rival.IsSelectedFBPhoto;
    player->FBProfilePicUrl = rival.FBProfileLink;
    player->GoogleProfileUrl = rival.GoogleProfileLink;
    return player;
}

void RivalRow::SetData(const RivalEvent& event, const RivalGroup& group, const Rival& rival, int place, float seconds) {
    user_ = asPlayer(rival);
    showRank(place, rival.isPlayer());
    portrait->SetData(user_);
    showName(*user_);
    const Team team = AllTeams::Teams().find(user_->TeamID);
    Team_icon->object().setActive(bool(team));
    if (team) Team_icon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team->TeamIcon);
    showSlogan(team ? team->TeamName : "");

    const Tween counting = change(*this, float(score_), float(event.standing(rival)), seconds, [this](float score) {
        score_ = int(score);
        ScoreText->text = std::to_string(score_);
    });
    if (seconds == 0) counting.complete();
    prize->show(event, rival, place);

    const int secondsForAPoint = rival.LevelTime ? rival.LevelTime : group.PlayTimeAtStartTime;
    pace->text = CheckQNL_STORE::IsTester() ? std::to_string(secondsForAPoint) + " s" : "";
}

void RivalRow::OnClick() {
    if (const Team team = AllTeams::Teams().find(user_->TeamID))
        state<ViewTeamButtonController>().ViewTeamClick(*team, Team_icon->object());
}

void RivalRow::AboutClick() {
    if (InternetConnection::IsInternetOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection!");
    else if (CurrentUser::isMe(user_->ID))
        portrait->OnButtonClick();
}

// ---- the prize

void RivalPrize::show(const RivalEvent& event, const Rival& rival, int place) {
    const std::vector<EventsCommonRewardData> ranks = event.rewards().ranks;
    const bool isPaid =
        place >= 0 && place < int(ranks.size()) && (event.standing(rival) > 0 || !event.rules().ranksEverybody);
    rewards_ = isPaid ? ranks[size_t(place)].givenRewards : std::vector<RewardDataType>{};
    object().setActive(isPaid);
    gift->setActive(rewards_.size() > 1);
    single->object().setActive(rewards_.size() == 1);
    if (rewards_.size() != 1) return;
    single->picture = service<RewardCatalogue>().GetRewardSprite(rewards_[0].rewardType);
    amount->text = rewards_[0].GetAmountString();
}

void RivalPrize::GiftInfoClick() {
    RewardPopController::ViewRewardsInfo(rewards_, object(), CommonRewardPop::SetAnchor::Top);
}

}  // namespace vantorel
