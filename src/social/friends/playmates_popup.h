// The friends panel of the Social tab: requests, suggestions and the player's playmates.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "social/friends/player_row.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

class GamePlayMatesPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(GamePlayMatesPopupController, PopOpenCloseAnim, list, row, header, popUpTarget, ConnectPanel,
                   noPlaymatesMessage, me)
    ACTIONS(OnButtonClick_AddMates, OnButtonClick_Invite, onButtonClickLeaderboard, onButtonClickConnect)

    static constexpr int maxSuggestedPlayersCount = 5, maxfriendRequestCount = 5;

    Ref<LongList> list;
    Ref<Object> row, header;  // the patterns
    Ref<Object> popUpTarget, ConnectPanel;
    Ref<EmptyNotice> noPlaymatesMessage;
    Ref<ProfilePictureController> me;  // opens the player's own profile

    void OnButtonClick_AddMates();
    void OnButtonClick_Invite();
    void onButtonClickLeaderboard();
    void onButtonClickConnect();

    void onCreated() override;
    void onOpening() override;

private:
    struct Entry {
        std::string header;  // of a block; empty for a player
        Player player;
        FriendRequestType type = FriendRequestType::Chat;
        int rank = -1;
    };
    Routine load();
    void InitView();
    Object& patternOf(const Entry&) const;
    void addBlock(const char* title, size_t most, const std::vector<Entry>& players);

    bool paysConnection_ = false;         // the player is about to connect the social network for the first time
    std::vector<std::string> suggested_;  // the same for a whole showing
    std::vector<Player> playmates_;       // in the order of the rows
    bool hasLoaded_ = false;              // since the popup has opened
    std::vector<Entry> entries_;
};

}  // namespace vantorel
