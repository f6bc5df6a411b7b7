/*
 * Ranks the players by their stars in the main season pass and shows them in a popup. `OpenPopup`
 * loads the users first; the popup then shows its loader, and `fill` stores the result of
 * `cookPassRanking` in `players_`, from which the list fills its rows through `SetData`. The
 * ranking starts with the player's own record, adds others from the loaded users, tops up a short
 * list with players of a similar level and sorts at the end.
 */
#include "events/seasonpass/cook_pass_leaderboard.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <set>

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "engine/data/data.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_keys.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/leaderboard_rows.h"
#include "social/teams/view_team_button.h"
#include "ui/language/localization.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(CookPass_LbUserDetails)
DEFINE_COMPONENT(CookPass_LBPopupController)

namespace {

int starsOf(const Player& player) { return player->seasonPassCollectedKeyCount; }

/// True when the player's season began in this month or one of the two before it.
bool IsLastOrCurrentMonth(const std::string& start) {
    const auto began = Date::parse(start);
    const Date now = GameUtilities::Now();
    // In March 2027 the limit is 1 January 2027. A start that can't be parsed counts as too old.
    return began && *began >= Date::of(now.year(), now.month(), 1).addMonths(-2);
}

/// The player's own record with the stars of the save, which may not have reached the store yet.
Player me() {
    const auto stored = [](const char* key) { return SPrefs::GetString(std::string(key) + SeasonPassKeys::CookPass); };
    // A copy, so that the values of the save don't overwrite the shared record of the current
    // user.
    auto own = std::make_shared<LBUserDetail>(*CurrentUser::User());
    own->seasonPassCollectedKeyCount = mainPass().GetTotalCollectedKeys();
    own->SeasonPassStartTime = stored(SeasonPassKeys::seasonPassStartTime);
    own->SeasonPassCompleteTime = stored(SeasonPassKeys::seasonPassCompleteTime);
    return own;
}

/// Returns the players whose level is the closest to `level`. Players without stars only help when others are few.
std::vector<Player> GetNearerUsers(int level, size_t most) {
    std::vector<Player> others = AllUsers::Users().all();
    std::erase_if(others, [](const Player& player) { return player->ID == CurrentUser::User()->ID; });
    const auto hasNoStars = [](const Player& player) { return starsOf(player) < 1; };
    // Players without stars are dropped if enough others remain. With `most` at 20, 20 players
    // with stars push them out, while 19 let them stay.
    if (others.size() - size_t(std::ranges::count_if(others, hasNoStars)) >= most) std::erase_if(others, hasNoStars);
    sortBestFirst(others, [](const Player& player) { return player->ReachLevel; });
    // Distances are grouped in pairs: 1 and 2 give 1, 3 and 4 give 2. The minus puts the smallest
    // first. For level 50, the levels 48, 49, 51 and 52 are thus equally near, and the sort by
    // level above decides between them as long as `sortBestFirst` keeps the order of equals.
    sortBestFirst(others, [&](const Player& player) { return -((std::abs(player->ReachLevel - level) + 1) / 2); });
    if (others.size() > most) others.resize(most);
    return others;
}

}  // namespace

std::vector<Player> cookPassRanking() {
    constexpr size_t MostRows = 100, FewRows = 9, NearerRows = 20;
    std::vector<Player> rows{me()};
    // Holds the ids already in `rows`. It begins with the player's own, so the stored copy of that
    // record isn't listed a second time.
    std::set<std::string> listed{rows[0]->ID};
    for (const Player& player : AllUsers::Users().all()) {
        if (rows.size() >= MostRows) break;
        if (player->ID.empty() || starsOf(player) < 1 || !IsLastOrCurrentMonth(player->SeasonPassStartTime)) continue;
        if (listed.insert(player->ID).second) rows.push_back(player);
    }
    // The count includes the player. Nine rows can grow to 29 at most, and fewer if some of the
    // nearer players are listed already.
    if (rows.size() <= FewRows)
        for (const Player& player : GetNearerUsers(SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked), NearerRows))
            if (!player->ID.empty() && listed.insert(player->ID).second) rows.push_back(player);
    // Needed because the rows were collected by source, the player first, and not by stars.
    sortBestFirst(rows, starsOf);
    return rows;
}

std::string passedTime(Date start, Date end) {
    const Span span = end - start;
    const auto& units = service<TimeUnits>();
    const auto text = [](int number) { return std::to_string(number); };
    // Also catches an `end` before `start`, whose span is negative.
    if (span < Span::seconds(1)) return "";
    // The two largest units are enough: 3 days, 4 hours and 50 minutes give 3 and 4, and the
    // minutes are dropped.
    if (span.wholeDays() > 0) return units.daysAndHours(text(span.wholeDays()), text(span.hour()));
    if (span.hour() > 0) return units.hoursAndMinutes(text(span.hour()), text(span.minute()));
    if (span.minute() > 0) return units.minutesAndSeconds(text(span.minute()), text(span.second()));
    return GetLocalizedString("{0}s", span.second() + 1);
}

// ---- one player

void CookPass_LbUserDetails::SetData(const Player& player, int index) {
    // Kept for `OnClick`, which needs the team of the player this row shows.
    user_ = player;
    const TeamModuleScriptable& pictures = socialScreens();
    // `index` counts from 0, so it picks the medal directly, while the rank shown is one higher.
    // Rows beyond the last sprite have no medal.
    const bool isMe = CurrentUser::User()->ID == player->ID, hasMedal = size_t(index) < pictures.RankSpriteList.size();
    card->picture = isMe ? "panel_card#selected" : "panel_card#normal";
    rankText->text = std::to_string(index + 1);
    highestRankBlock->object().setActive(hasMedal);
    if (hasMedal) highestRankBlock->picture = pictures.RankSpriteList[size_t(index)];

    profilePictureController->SetData(player);
    VipTag->setActive(player->IsVIP);
    DisplayName->text = player->DisplayName.empty() && isMe ? GetLocalizedString("You") : player->DisplayName;
    DisplayName->colour = Colour::hex(player->IsPurchasedCookPass ? 0xD9780E : 0x4A2030);
    Gender->object().setActive(!player->Gender.empty() && player->Gender != "None");
    Gender->picture = pictures.GetGenderSprite(player->Gender == "Male" ? 1 : 2);

    const Team team = TeamManager::findOrFetch(player->TeamID);
    Team_icon->object().setActive(bool(team));
    if (team) Team_icon->picture = TeamModuleScriptable::pick(pictures.TeamIconList, team->TeamIcon);
    // The name of the team takes the place of a blank slogan, and one made of spaces counts as
    // blank.
    const bool showsTeam = team && trimmed(player->Slogan).empty();
    Slogan->text = showsTeam ? team->TeamName : player->Slogan;
    Slogan->colour = Colour::hex(showsTeam ? TeamNameColour : SloganColour);
    constexpr float Middle = .5f, Top = 1;
    // With no second line below it, the name moves to the middle of the row.
    DisplayName->verticalAlign = Slogan->text.empty() ? Middle : Top;

    level->text = std::to_string(starsOf(player));
    const auto start = Date::parse(player->SeasonPassStartTime), end = Date::parse(player->SeasonPassCompleteTime);
    // Needs stars and two readable dates; a pass that isn't complete may lack the second one, and
    // then the line stays empty.
    const std::string time = starsOf(player) > 0 && start && end ? passedTime(*start, *end) : "";
    CookPassTime->text = time.empty() ? "" : GetLocalizedString("Completed in: ", time);
}

void CookPass_LbUserDetails::OnClick() {
    if (!state<SignInState>().IsLoggedIn) return ToastMessageController::ShowToastMessage("Please log-In first!");
    if (const Team team = TeamManager::GetTeamDetails(user_->TeamID))
        state<ViewTeamButtonController>().ViewTeamClick(*team, Team_icon->object());
}

// ---- the popup

void CookPass_LBPopupController::OpenPopup() {
    if (mainPass().GetTotalCollectedKeys() < 1) {
        DynamicConfirmationPopupController::instance->OpenPopup(
            translatable("Info"), translatable("Collect cook pass star by playing levels"), {[] {}},
            "season_pass_star");
        return;
    }
    run(world().scene(), []() -> Routine {
        co_await state<APIHandler>().load(true);
        // Asked after the loading, because the scene may have changed in the meantime and no
        // longer offer this popup.
        if (hasPopup<CookPass_LBPopupController>()) openPopup<CookPass_LBPopupController>();
    });
}

void CookPass_LBPopupController::onCreated() {
    GameDelegates::onUpdateLeaderBoardTeams().listen(*this, [this] {
        // A closed popup needs no refresh, since `fill` builds the list anew at the next opening.
        if (isOpen()) leaderBoard->refresh();
    });
}

void CookPass_LBPopupController::onOpening() {
    leaderBoard->object().setActive(false);
    empty->setActive(false);
    Loader->setActive(true);
    // Returns at its first wait, so the loader set above is visible until `fill` goes on.
    fill();
}

Routine CookPass_LBPopupController::fill() {
    co_await seconds(.4);
    Loader->setActive(false);
    // Kept in a member because the list calls back for its rows while the popup is open. With
    // social features off or users not loaded, the ranking is skipped and `empty` is shown.
    players_ = isSocialOff() || !APIHandler::IsLoadedUsersAndTeams() ? std::vector<Player>() : cookPassRanking();
    empty->setActive(players_.empty());
    leaderBoard->object().setActive(true);
    leaderBoard->show(int(players_.size()), [this](Object& row, int index) {
        row.need<CookPass_LbUserDetails>().SetData(players_[size_t(index)], index);
    });
    leaderBoard->scrollTo(0);
}

}  // namespace vantorel
