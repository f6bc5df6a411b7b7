// Lets the leader choose the team's badge.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class TeamBadgePopup : public PopOpenCloseAnim {
    COMPONENT_FROM(TeamBadgePopup, PopOpenCloseAnim, BadgeList, preview)
    ACTIONS(ChangeClick)

    Ref<LongList> BadgeList;
    Ref<Image> preview;

    /// Opens it with this badge selected. `chosen` gets another one.
    void choose(int badge, std::function<void(int badge)> chosen);
    void ChangeClick();

    void onOpening() override;

private:
    void SelectClick(int badge);

    int SelectedIndex = 1;
    std::function<void(int)> chosen_;
};

}  // namespace vantorel
