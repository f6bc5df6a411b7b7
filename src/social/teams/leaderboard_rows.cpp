/*
 * Fills the rows of players and teams and answers taps on them. A row can be filled again and
 * again with other records, so SetData also hides what the new record lacks. The helpers of
 * CommonCell set rank, name and slogan for both kinds of rows, and the cells add their own parts.
 * Only the width of the slogan depends on the filling before, which hasBadge_ remembers.
 */
#include "social/teams/leaderboard_rows.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "core/online/internet.h"
#include "core/services/login_prompt.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/popup_manager.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(CommonCell)
DEFINE_COMPONENT(PlayerCell)
DEFINE_COMPONENT(TeamCell)

namespace {

const Colour GoldenName = Colour::hex(0xA9552A), PlainName = Colour::hex(0x4A2030);

// Returns the untranslated word, or an empty text for an ordinary member. Without the check for an
// empty id, such a player would pass for the co-leader of a team that has none.
const char* roleOf(const LBUserDetail& player, const Team& team) {
    if (!team || player.ID.empty()) return "";
    return player.ID == team->Leader     ? translatable("Leader")
           : player.ID == team->CoLeader ? translatable("Co-Leader")
                                         : "";
}

}  // namespace

// Tells whether the ids of a list belong to teams or to players, and so which template and which
// records its rows need.
bool listsTeams(LeaderBoardType list) {
    return list == LeaderBoardType::TopTeams || list == LeaderBoardType::JoinTeams ||
           list == LeaderBoardType::FindTeams;
}

std::string memberCount(int members) {
    // The room is worked out from the number of members itself. The number shown stays between 1
    // and that room, so a team recorded with 0 members still shows 1. The room must be at least 1
    // for std::clamp.
    const int room = TeamDetail::capacityFor(members);
    return std::to_string(std::clamp(members, 1, room)) + "/" + std::to_string(room);
}

// ---- what both share

void CommonCell::showRank(int index, bool isOwn) {
    const auto& medals = socialScreens().RankSpriteList;
    // With three medals, the indexes 0 to 2 get one, index 3 shows just "4", and -1 shows neither
    // medal nor number.
    const bool hasMedal = index >= 0 && index < int(medals.size());
    highestRankBlock->object().setActive(hasMedal);
    if (hasMedal) highestRankBlock->picture = medals[size_t(index)];
    rankText->text = index >= 0 ? std::to_string(index + 1) : "";
    // The player's own row looks selected even on a medal rank. There may be fewer cards than
    // medals, hence the second check.
    card->picture = isOwn                                        ? "panel_card#selected"
                    : hasMedal && index < int(medalCards.size()) ? medalCards[size_t(index)]
                                                                 : "panel_card#normal";
}

void CommonCell::showName(const LBUserDetail& player) {
    Name->text = player.DisplayName.empty() ? GetLocalizedString("User{0}", player.ID) : player.DisplayName;
    Name->colour = player.IsPurchasedCookPass ? GoldenName : PlainName;
}

void CommonCell::showSlogan(const std::string& text, uint32_t colour) {
    constexpr float Middle = .5f, Top = 1;
    Slogan->text = text;
    Slogan->colour = Colour::hex(colour);
    Name->verticalAlign = text.empty() ? Middle : Top;
}

// ---- players

void PlayerCell::SetData(const Player& player, int index, LeaderBoardType list) {
    const TeamModuleScriptable& pictures = socialScreens();
    const bool isMember = list == LeaderBoardType::MyTeamMembers;
    user = player;
    showRank(index, CurrentUser::isMe(player->ID));
    profilePicture->SetData(player);
    showName(*player);
    GenderObj->object().setActive(player->Gender == "Male" || player->Gender == "Female");
    // Any other gender gets picture 2 as well, but the line above has hidden it.
    GenderObj->picture = pictures.GetGenderSprite(player->Gender == "Male" ? 1 : 2);
    VipTag->setActive(player->IsVIP);

    // This can be null. The row then shows no badge, and the slogan in place of the team's name.
    const Team team = TeamManager::findOrFetch(player->TeamID);
    const std::string role = isMember ? roleOf(*player, team) : "";
    // Among team members the badge marks the leader and co-leader, elsewhere anyone with a team.
    // Either way the team isn't null when its icon is picked.
    const bool hasBadge = isMember ? !role.empty() : bool(team);
    Team_icon->object().setActive(hasBadge);
    if (hasBadge) Team_icon->picture = TeamModuleScriptable::pick(pictures.TeamIconList, team->TeamIcon);
    constexpr float BadgeSpace = 54;  // the slogan also takes the place of a missing badge
    // The width changes by a difference, so only when the badge appears or goes. Starting from
    // true, a first filling without a badge adds 54, and a second one adds nothing.
    if (std::exchange(hasBadge_, hasBadge) != hasBadge) Slogan->object().size.x += hasBadge ? -BadgeSpace : BadgeSpace;
    const bool showsTeam = team && !(prefersSlogan && !trimmed(player->Slogan).empty());
    if (showsTeam && !isMember)
        showSlogan(team->TeamName, TeamNameColour);
    else
        showSlogan(isMember ? GetLocalizedString(role) : player->Slogan);

    // Score and level share one place, so exactly one of them is active. The score's text is also
    // set in the other lists, where it stays hidden.
    const bool isScore = list == LeaderBoardType::DailyLeaderBoard || list == LeaderBoardType::WeeklyLeaderBoard;
    scoreBlock->setActive(isScore);
    ScoreText->text = std::to_string(list == LeaderBoardType::DailyLeaderBoard ? player->DailyLeaderBoardScore
                                                                               : player->WeeklyLeaderBoardScore);
    levelBlock->setActive(!isScore);
    level->text = std::to_string(player->ReachLevel);
    HelpBlock->setActive(isMember);
    HelpText->text = std::to_string(player->Help);
}

// The first case that fits wins. A handler set from outside goes before everything, even before
// the check for a connection. A guest gets the player's team instead of the profile, or the login
// if there is no team.
void PlayerCell::OnClick() {
    if (tapped) return tapped();
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    else if (Identity::isSignedIn())
        profilePicture->OnButtonClick();
    else if (user->TeamID.empty())
        service<LoginPrompt>().OpenPopup();
    else
        PopupManager::openTeam(user->TeamID);
}

// ---- teams

void TeamCell::SetData(const Team& shown, int index, LeaderBoardType list) {
    const bool isRanked = list == LeaderBoardType::TopTeams;
    team = shown;
    // In unranked lists the -1 leaves out number and medal, but the player's own team is still
    // marked.
    showRank(isRanked ? index : -1, AllUsers::CheckIsCurrentTeamID(team->TeamID));
    Team_icon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team->TeamIcon);
    Name->text = team->TeamName;
    showSlogan(team->TeamDESC);
    MembersText->text = memberCount(team->Member);
    scoreBlock->setActive(isRanked);
    ScoreText->text = isRanked ? std::to_string(team->TeamScore) : "";
    joinButton->setActive(!isRanked);
}

void TeamCell::OnClick() { PopupManager::openTeam(team->TeamID); }

// Doesn't join by itself: after the checks it opens the team, just as a tap on the row does.
void TeamCell::JoinClick() {
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    else if (!Identity::isSignedIn())
        ToastMessageController::ShowToastMessage("Please log-In first!");
    else if (AllUsers::CheckIsCurrentTeamID(team->TeamID))
        ToastMessageController::ShowToastMessage("It's your Team!");
    else
        PopupManager::openTeam(team->TeamID);
}

}  // namespace vantorel
