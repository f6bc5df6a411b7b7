// Invites playmates to the player's team. The team's screen opens it:
//
//     openPopup<FriendsInviteToTeamPopUpController>();
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text_field.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

class FriendsInviteToTeamPopUpController : public PopOpenCloseAnim {
    COMPONENT_FROM(FriendsInviteToTeamPopUpController, PopOpenCloseAnim, list, inputField, NoRecordFound)
    ACTIONS(FindClick, findPlayers)

    Ref<LongList> list;
    Ref<TextField> inputField;
    Ref<EmptyNotice> NoRecordFound;

    void FindClick();
    void findPlayers();

    void onCreated() override;
    void onOpening() override;

    /// Returns the loaded friends who are not in the player's team, also those of the social network.
    static std::vector<std::string> GetCurrentExistedAddedUsers();

private:
    void show(const std::string& search);

    std::string search_;
    std::vector<std::string> ids_;
};

}  // namespace vantorel
