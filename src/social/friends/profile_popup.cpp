/*
 * Shows one player's card, keeps it up to date while it is open, and carries out what its buttons
 * ask for. OpenPopup stores the player in `user`, onOpening draws the known record at once, and
 * load() then fetches player, team and visitors and draws again. Drawing has two halves:
 * showPlayer for the facts and RefreshProfile for the buttons. `user` is null while the card is
 * closed, and an opening without a player falls back to the own card. Requests that must outlive
 * the card run on lastingHost().
 */
#include "social/friends/profile_popup.h"

#include <algorithm>
#include <unordered_set>

#include "accounts/sign_in/social_login.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "engine/platform/computer.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/player_row.h"
#include "social/name_in_sentence.h"
#include "social/teams/popup_manager.h"
#include "social/teams/view_team_button.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(NewAboutProfilePopup)

namespace {

constexpr float VisitorSeconds = 3;  // long enough to tap one of them

/// Leaves a fact out until its value has reached `least`.
void showFrom(int least, int value, Text& number, int shown) {
    // `value` decides and `shown` is printed, as the two may differ by one. The parent is hidden,
    // so that the label and icon around the number go with it.
    number.text = value < least ? "---" : std::to_string(shown);
    number.object().parent()->setActive(value >= least);
}

}  // namespace

std::vector<std::string> NewAboutProfilePopup::GetViewsUserList(const LBUserDetail& player) {
    std::vector<std::string> visitors = splitIds(player.ViewedUsers);
    // Starting with the player's own id drops visits to the own card along with the duplicates.
    // For player A, the visitors B, A, C, B become B, C.
    std::unordered_set<std::string> known{player.ID};  // famous players have thousands
    std::erase_if(visitors, [&](const std::string& id) { return !known.insert(id).second; });
    return visitors;
}

// A known visitor gets the list back unchanged, and recordVisit compares the two strings to see
// whether there is anything to write. "B,C" with D gives "B,C,D", an empty list gives "D", and
// "B,C" with B stays as it is.
std::string NewAboutProfilePopup::AddViewedUser(const std::string& ids, const std::string& visitor) {
    const auto known = splitIds(ids);
    if (known.empty()) return visitor;
    return std::ranges::count(known, visitor) ? ids : ids + "," + visitor;
}

void NewAboutProfilePopup::OpenPopup(const Player& player, std::function<void()> opened, std::function<void()> closed) {
    // A refused call drops both callbacks without calling them, so the calling screen must not
    // count on `opened`.
    if (refusesFriends() || !player || trimmed(player->ID).empty()) return;
    user = player;
    opened_ = std::move(opened);
    closed_ = std::move(closed);
    // `user` and the callbacks are set before this, because onOpening reads `user`. When
    // openInFront returns false, onOpening is called by hand, so the card is filled for the new
    // player either way.
    if (!openInFront()) onOpening();
}

void NewAboutProfilePopup::onCreated() {
    // The listeners are set once for the life of the popup, hence the test for an open card in
    // each of them.
    const auto refresh = [this] {
        if (isOpen()) SetData();
    };
    GameDelegates::onUserDataChaged().listen(*this, refresh);
    GameDelegates::onUserProfileChange().listen(*this, refresh);
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this] {
        if (isOpen() && user) showPlayer();  // the buttons already show what the player has just tapped
    });
    state<GameFriendsManager>().onGameFriendsDataChanged.listen(*this, refresh);
}

void NewAboutProfilePopup::onOpening() {
    // The visitors' bubble may still be running from the player shown before, so it is stopped and
    // hidden first.
    bubble_.kill();
    ViewUsersPop->setActive(false);
    if (!user) user = CurrentUser::User();
    SetData();
    load();
}
void NewAboutProfilePopup::onOpened() {
    // The member is emptied before the callback runs. It is thus called once, and a callback that
    // opens the card again can store a new one.
    if (opened_) std::exchange(opened_, nullptr)();
}
void NewAboutProfilePopup::onClosed() {
    // Cleared before the callback, which may open the card for somebody else; the other order
    // would wipe out that new player. A null `user` also makes the next plain opening show the own
    // card.
    user = nullptr;
    if (closed_) std::exchange(closed_, nullptr)();
}

Routine NewAboutProfilePopup::load() {
    co_await state<APIHandler>().load(true);
    if (!CurrentUser::isMe(user->ID)) co_await UserManager::GetUserFromServerByID(user->ID);  // may be on no list
    // More than a redraw: showPlayer replaces `user` by the freshly loaded record, and the team
    // and visitors below are read from that one.
    SetData();
    if (!trimmed(user->TeamID).empty()) co_await TeamManager::GetTeamFromServerByTeamID(user->TeamID);
    // ViewsClick finds the visitors in AllUsers, so their records are fetched now, before anybody
    // taps.
    co_await LoadTeamUsersFromFirebase::LoadUsersData(splitIds(user->ViewedUsers));
    SetData();
    if (!CurrentUser::isMe(user->ID))
        recordVisit();
    else if (GetViewsUserList(*user).empty() && !user->ViewedUsers.empty())
        UserManager::updateUserFields(user->ID, {{"ViewedUsers", ""}});  // it lists only the player
}

void NewAboutProfilePopup::SetData() {
    // Events and onShown can come when no player is set, and both halves below use `user` without
    // asking.
    if (!user) return;
    showPlayer();
    RefreshProfile();
}

// Takes the newest record first, since loading may have replaced the one that `user` points to. A
// player on no list keeps the record that OpenPopup was given.
void NewAboutProfilePopup::showPlayer() {
    if (CurrentUser::isMe(user->ID))
        user = CurrentUser::User();
    else if (const Player fresh = AllUsers::GetUserDetail(user->ID))
        user = fresh;
    const LBUserDetail& player = *user;
    const TeamModuleScriptable& pictures = socialScreens();
    const std::string name = GameUtilities::GetPlayerLoginName(player.DisplayName);
    ProfilePic->SetData(user);
    // Two texts share the name: the golden one for holders of the pass and the plain one for the
    // rest. The unused one is emptied.
    ProfileName->text = player.IsPurchasedCookPass ? "" : name;
    goldenName->text = player.IsPurchasedCookPass ? name : "";
    slogan->text = player.Slogan;
    UserID->text = GetLocalizedString("UserID", player.ID);
    // A missing date counts as now, and a date in the future, as a wrong clock may give, is cut to
    // now.
    const Date now = GameUtilities::Now(),
               since = player.SinceLoginDate ? std::min(Date{player.SinceLoginDate}, now) : now;
    SinceLoginText->text = GetLocalizedString("Playing since", shownDate(inLocalTime(since)));

    // Some fields count the step the player is on, so one is taken off to show those completed:
    // ReachLevel 8 reads 7. ReachLevel 1 still shows 0, while ReachTruck 1 is left out because its
    // limit is 2. Streaks appear from 5.
    showFrom(1, player.ReachLevel, *LevelText, player.ReachLevel - 1);
    showFrom(2, player.ReachTruck, *TruckCompleted, player.ReachTruck - 1);
    showFrom(1, player.SetCompleted, *SetCompleted, player.SetCompleted - 1);
    showFrom(1, player.CardFound, *CardFound, player.CardFound);
    showFrom(5, player.MaxWinStreak, *WinStreak, player.MaxWinStreak);
    HelpsMade->text = std::to_string(player.Help);
    HelpsReceived->text = std::to_string(player.Request);
    Country->text = shownCountry(player.Country);
    Country->object().parent()->setActive(!player.Country.empty());
    // Any other text gives picture 0. An empty gender does too, but its image is hidden below.
    genderImage->picture = pictures.GetGenderSprite(player.Gender == "Male" ? 1 : player.Gender == "Female" ? 2 : 0);
    zodiacImage->picture = pictures.GetZodiacSprite(player.ZodiacSigns);

    genderImage->object().setActive(!player.Gender.empty());
    zodiacImage->object().setActive(player.ZodiacSigns > 0);

    const Team team = AllTeams::Teams().find(player.TeamID);
    TeamBlock->setActive(bool(team));
    noTeam->setActive(!team);
    if (team) {
        TeamIcon->picture = pictures.pick(pictures.TeamIconList, team->TeamIcon);
        TeamName->text = team->TeamName;
        TeamDescription->text = team->TeamDESC;
    }
}

void NewAboutProfilePopup::RefreshProfile() {
    const auto& friends = state<GameFriendsManager>();
    // No friend button appears on the own card, nor before the friends data is ready, when the
    // relation can't be told yet.
    const bool isMine = CurrentUser::isMe(user->ID), canAct = !isMine && friends.isInitialized;
    const bool isSocialFriend = state<facebookLoginScript>().IsFbFriend(user->ID);  // these can't be removed
    // A social friend counts as Chat whatever the friends data says, and so gets the chat button
    // but not the one to remove. Accept matches none of the buttons below.
    const FriendRequestType type = isSocialFriend ? FriendRequestType::Chat : friendRequestType(user->ID);
    AddBtn->setActive(canAct && (type == FriendRequestType::Add || type == FriendRequestType::AskToAdd));
    RequestSentBtn->setActive(canAct && type == FriendRequestType::RequestSent);
    RemoveBtn->setActive(canAct && type == FriendRequestType::Chat && !isSocialFriend);
    ChatBtn->setActive(canAct && type == FriendRequestType::Chat);
    EditBtn->setActive(isMine);
    const size_t visits = GetViewsUserList(*user).size();
    Views->setActive(isMine && visits > 0);
    ViewsText->text = visits ? std::to_string(visits) : "-";
}

/// Adds the player to the stored list, which others may have changed since this device has read it.
void NewAboutProfilePopup::recordVisit() {
    const std::string& me = CurrentUser::User()->ID;
    // A quick test on the local copy saves a write for a visitor who is already listed.
    if (me.empty() || CurrentUser::isMe(user->ID) || AddViewedUser(user->ViewedUsers, me) == user->ViewedUsers) return;
    // The same test is repeated on the stored document, because the local list may be old. The new
    // list is built from the stored one, so visitors added by other devices are kept. No batch is
    // returned for a missing document or a known visitor.
    const Answer<bool> recorded =
        changeDocuments("RecordVisit", {FirebaseDocumentPaths::GetLBUserData(user->ID)},
                        [me](const std::vector<Document>& found) -> std::optional<Batch> {
                            const std::string before = LBUserDetail(found[0].fields, "").ViewedUsers;
                            const std::string visitors = AddViewedUser(before, me);
                            if (!found[0].exists() || visitors == before) return {};
                            return Batch().update(
                                found[0].path, {{"ViewedUsers", visitors}, {"LastUpdateTime", UserManager::unixNow()}});
                        });
    // The local record is updated after the write has succeeded, so that the next visit ends at
    // the quick test above. The routine holds the player itself, as `user` is cleared when the
    // card closes.
    run(lastingHost(), [recorded, player = user, me]() -> Routine {
        if (co_await recorded) player->ViewedUsers = AddViewedUser(player->ViewedUsers, me);
    });
}

void NewAboutProfilePopup::showResult(const Answer<bool>& answer, const std::string& done) {
    // The toast is shown even if the card has closed meanwhile, so the card is held by a Ref and
    // tested again after the wait.
    run(lastingHost(), [answer, done, card = Ref(this)]() -> Routine {
        const bool succeeded = co_await answer;
        // The comparison ties this line to the text that AddFriendClick passes: whoever changes
        // "Request sent" there must change it here too.
        ToastMessageController::ShowToastMessage(succeeded ? done : "Something Went Wrong ! Please Try Again Later !",
                                                 !succeeded || done == "Request sent");
        if (!succeeded && card && card->user) card->RefreshProfile();  // offers the button again
    });
}

void NewAboutProfilePopup::OnCopyButtonCLick() {
    GameUtilities::CopyToClipboard(user->ID);
    ToastMessageController::ShowToastMessage("User ID copied");
}

void NewAboutProfilePopup::editClick() { PopupManager::EditProfileOn(); }

void NewAboutProfilePopup::AddFriendClick() {
    if (refusesFriends()) return;
    auto& friends = state<GameFriendsManager>();
    // This player has already asked, so the request should be answered rather than crossed by a
    // second one.
    if (friends.IsUserRequested(user->ID))
        return ToastMessageController::ShowToastMessage("Request Already Exist! Please Respond To Request!");
    // The buttons change before the answer is there, which also prevents a second tap. showResult
    // puts them right if the request fails.
    AddBtn->setActive(false);
    RequestSentBtn->setActive(true);
    showResult(friends.SendFriendRequest(user->ID), "Request sent");
}

void NewAboutProfilePopup::RemoveFriendClick() {
    if (refusesFriends()) return;
    // Chat goes together with Remove, since both belong to a friend. A failure brings them back
    // through showResult.
    RemoveBtn->setActive(false);
    ChatBtn->setActive(false);
    showResult(state<GameFriendsManager>().RemoveFriend(user->ID),
               GetLocalizedString("{0} has been removed", nameInSentence(user->DisplayName, NameOnDark)));
}

void NewAboutProfilePopup::ChatClick() {
    if (refusesFriends()) return;
    // Copied first, because closing the card clears `user`.
    const std::string id = user->ID;
    ClosePanel();
    openChatWith(id);
}

void NewAboutProfilePopup::TeamIconClick() {
    if (const Team team = user ? AllTeams::Teams().find(user->TeamID) : nullptr)
        state<ViewTeamButtonController>().ViewTeamClick(*team, *TeamBlock);
}

void NewAboutProfilePopup::ViewsClick() {
    if (refusesFriends()) return;
    const std::vector<std::string> ids = GetViewsUserList(*user);
    if (ids.empty()) return ToastMessageController::ShowToastMessage("No User viewed your Profile.");
    std::vector<Player> visitors;
    // Visitors whose record isn't loaded are skipped, so fewer may appear than the number on the
    // button says.
    for (const std::string& id : ids)
        if (const Player visitor = AllUsers::GetUserDetail(id)) visitors.push_back(visitor);
    if (visitors.empty()) return;
    // A random start lets different visitors appear when there are more than pictures. With 20
    // visitors, 5 pictures and a start of 18, the pictures show 18, 19, 0, 1 and 2. With 3
    // visitors the last two pictures are hidden, so nobody appears twice.
    const size_t first = size_t(game().random.range(0, int(visitors.size())));
    for (size_t i = 0; i < profilePictures.size(); i++) {
        profilePictures[i]->object().setActive(i < visitors.size());
        if (i < visitors.size()) profilePictures[i]->SetData(visitors[(i + first) % visitors.size()]);
    }

    // A second tap must stop the running bubble, or its last step would hide the new one too
    // early.
    bubble_.kill();
    ViewUsersPop->setActive(true);
    ViewUsersPop->scale = {0, 0};
    // Grows past its size to 1.3, settles at 1, stays for VisitorSeconds and shrinks again, about
    // 3.5 seconds in all. Kept in bubble_ so that a new tap or a new opening can stop it.
    bubble_ = Sequence(*this)
                  .wait(.12f)
                  .append(scaleTo(*ViewUsersPop, 1.3f, .15f))
                  .append(scaleTo(*ViewUsersPop, 1, .1f))
                  .wait(VisitorSeconds)
                  .append(scaleTo(*ViewUsersPop, 0, .12f))
                  .call([this] { ViewUsersPop->setActive(false); })
                  .realTime();
}

}  // namespace vantorel
