// The mailbox: the lives that other players have sent, each with a button to take it.
#pragma once
#include <cstdint>
#include <functional>
#include <set>

#include "core/vantorel.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "social/friends/profile_picture_controller.h"
#include "social/teams/lives_mail.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

/// One life. The template social/teams/life_row.
class LivesData : public Component {
    COMPONENT(LivesData, avatar, userNameText, DateTimeText)
    ACTIONS(AccecptClick)

    Ref<ProfilePictureController> avatar;
    Ref<Text> userNameText, DateTimeText;
    std::function<void()> accepted;

    void SetMailNew(int64_t msgTime, const LifeDocListener::Life&);
    void AccecptClick() { accepted(); }
};

class LifeSendGetManager : public PopOpenCloseAnim {
    COMPONENT_FROM(LifeSendGetManager, PopOpenCloseAnim, list, TotalMailText, EmptyMailText, livesText, picture)

    Ref<LongList> list;
    Ref<Text> TotalMailText;  // the number of lives in the mail
    Ref<EmptyNotice> EmptyMailText;
    Ref<Text> livesText;  // the lives that the player has
    Ref<Image> picture;

    void onCreated() override;
    void onOpening() override;
    void onUpdate(float) override;

private:
    void UpdateLives();
    void accept(Object& row, int64_t time);

    std::set<int64_t> fading_;  // the taken lives whose rows still fade out
};

}  // namespace vantorel
