// Finds players by name or id, and lists the open requests and some suggestions.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text_field.h"
#include "social/friends/player_row.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

class FriendsRequestPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(FriendsRequestPopupController, PopOpenCloseAnim, list, inputField, NoRecordFound)
    ACTIONS(FindClick, showSuggestions)

    static constexpr int MostShown = 20;

    Ref<LongList> list;
    Ref<TextField> inputField;
    Ref<EmptyNotice> NoRecordFound;

    void FindClick();
    void showSuggestions();

    void onCreated() override;
    void onOpening() override;

private:
    Routine load();
    Routine find(std::string name);
    void UpdateUsers();  // the requests, and suggestions up to 20
    void addNewRequests();
    static std::vector<std::string> GetCurrentExistedAskToAddUsers();  // the latest first
    void show(std::vector<std::string> ids);

    std::vector<std::string> ids_;
    bool showsResults_ = false;
    Routine searching_;
};

}  // namespace vantorel
