// The rating popup. Four or five stars lead to the store page, and fewer lead to the community.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class RateUsScript : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(RateUsScript, PopOpenCloseAnimInstance, m_4to5StarPanel, m_3orLessStarPanel, m_allStars, m_blankStar,
              m_Star, RateUsBtn, m_Discordlink, chef)
    ACTIONS(OpenRateusPanel, SetRateUsStar, OpenRateUseForSelectedStar, CloseRateusPanel, ComplainButtonClick,
            FiveStarButtonClick, OpenDiscordLink)

    static inline const PopupRef<RateUsScript> instance;
    static constexpr int showRateUsAfterMin = 5,
                         showRateUsTimeHold = 90;  // minutes: play time before asking; pause after

    /// Get it with playerState<RateUsScript::LastLevel>(). Winning a level sets the flag.
    struct LastLevel {
        bool IsLevelComplete = false;
    };
    /// Returns whether to ask now. It clears the flag, so it returns true at most once for each won level.
    static bool CheckRateUsPopupOn();

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void OpenRateusPanel();
    void SetRateUsStar(int index);  // 0 is one star
    void OpenRateUseForSelectedStar();
    void CloseRateusPanel();
    void ComplainButtonClick();
    void FiveStarButtonClick();
    void OpenDiscordLink();

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;
    Ref<Object> m_4to5StarPanel, m_3orLessStarPanel;
    std::vector<Ref<Image>> m_allStars;
    PictureName m_blankStar = "icon_star#empty|6E1628>D9A468,A8243A>FADDAE", m_Star = "icon_star#won";
    Ref<Button> RateUsBtn;
    Ref<Text> m_Discordlink;  // shows the community's address
    Ref<Image> chef;          // reacts to the chosen stars

    void onWake() override { ResetPanels(); }

private:
    void ResetPanels();
    void showStars(int index);
    int currentStar = -1;
};

}  // namespace vantorel
