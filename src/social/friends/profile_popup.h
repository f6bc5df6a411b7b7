// The profile card of any player, with the buttons to befriend, chat with or remove them.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/text.h"
#include "social/friends/profile_picture_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class NewAboutProfilePopup : public PopOpenCloseAnim {
    COMPONENT_FROM(NewAboutProfilePopup, PopOpenCloseAnim, ProfilePic, ProfileName, goldenName, UserID, SinceLoginText,
                   LevelText, TruckCompleted, SetCompleted, CardFound, WinStreak, HelpsMade, HelpsReceived, Country,
                   slogan, genderImage, zodiacImage, TeamBlock, noTeam, TeamIcon, TeamName, TeamDescription, Views,
                   ViewsText, AddBtn, RequestSentBtn, RemoveBtn, ChatBtn, EditBtn, ViewUsersPop, profilePictures)
    ACTIONS(OnCopyButtonCLick, editClick, AddFriendClick, RemoveFriendClick, ChatClick, ViewsClick, TeamIconClick)

    Ref<ProfilePictureController> ProfilePic;
    Ref<Text> ProfileName, goldenName, UserID, SinceLoginText, LevelText, TruckCompleted, SetCompleted, CardFound;
    Ref<Text> WinStreak, HelpsMade, HelpsReceived, Country, slogan, TeamName, TeamDescription, ViewsText;
    Ref<Image> genderImage, zodiacImage, TeamIcon;
    Ref<Object> TeamBlock, noTeam, AddBtn, RequestSentBtn, RemoveBtn, ChatBtn;
    Ref<Object> EditBtn;                                         // of the player's own card
    Ref<Object> Views, ViewUsersPop;                             // the same: how many have visited it, and who
    std::vector<Ref<ProfilePictureController>> profilePictures;  // the visitors

    /// OpenPanel alone shows the player's own card. `opened` and `closed` are called once each, for a screen that makes
    /// room for the card.
    void OpenPopup(const Player&, std::function<void()> opened = {}, std::function<void()> closed = {});

    void OnCopyButtonCLick();
    void editClick();
    void AddFriendClick();
    void RemoveFriendClick();
    void ChatClick();
    void ViewsClick();
    void TeamIconClick();

    void onCreated() override;
    void onOpening() override;
    void onOpened() override;
    void onShown() override { SetData(); }  // also when the editor has closed
    void onClosed() override;

    /// Returns who has opened the player's card, each of them once.
    static std::vector<std::string> GetViewsUserList(const LBUserDetail&);
    /// Adds a visitor to a list of ids, once.
    static std::string AddViewedUser(const std::string& ids, const std::string& visitor);

private:
    Routine load();
    void SetData();
    void showPlayer();
    void RefreshProfile();
    void recordVisit();
    void showResult(const Answer<bool>&, const std::string& done);

    Player user;
    std::function<void()> opened_, closed_;
    Tween bubble_;  // of the visitors
};

}  // namespace vantorel
