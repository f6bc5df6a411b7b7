// The popup of the spin wheels. Their rules are in SpinWheels.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engagement/wheel/spin_wheel_controller_script.h"
#include "engagement/wheel/spin_wheels.h"
#include "engagement/wheel/spinner_jacpot_user_handler.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/entrances.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

/// It opens above the free rewards. It can't be closed while the wheel turns.
class SpinnerEventHandler : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(SpinnerEventHandler, PopOpenCloseAnim, popIn, wheel, tabs, m_headerText, m_jackpotText,
                   m_jackpotImage, luckySpinnerPanel, buySpinPanel, price, timerText, hand, winner, likeBar, likeButton,
                   likeCount)
    ACTIONS(OpenSpinnerPanel, CloseSpinnerPanel, spinnerSwitch, LuckySpinTheWheel, buySpin, InfoOpen,
            OnLikeButtonClicked, testData4Purchase)

    static inline const PopupRef<SpinnerEventHandler> instance;

    Ref<ObjectsPopInUIAnimation> popIn;  // plays when another wheel is chosen
    Ref<SpinWheelControllerScript> wheel;
    std::vector<Ref<Image>> tabs;  // Premium, Diamond, Booster; the first one also leads to the free spin
    Ref<Text> m_headerText, m_jackpotText;
    Ref<Text> timerText;  // the time until the next free spin
    Ref<Image> m_jackpotImage;
    Ref<Object> luckySpinnerPanel, buySpinPanel;  // the buttons that spin
    Ref<SetInAppPrice> price;
    Ref<Object> hand;  // points at the free spin
    Ref<SpinnerJacpotUserHandler> winner;
    Ref<Image> likeBar;
    Ref<Text> likeCount;
    Ref<Object> likeButton;

    void OpenSpinnerPanel() { OpenPanel(); }
    void CloseSpinnerPanel();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void spinnerSwitch(SpinnerType);  // the tab of a wheel
    void LuckySpinTheWheel();         // the free spin
    void buySpin();                   // a spin of the shown wheel
    void InfoOpen();                  // the odds
    void OnLikeButtonClicked();
    void testData4Purchase();  // makes each wheel's next spin its jackpot, for testers; does nothing on other devices

    void onCreated() override;
    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    void ResetSpinner();
    void ChangeSpinner(SpinnerType);
    void spinNext();
    void giveReward(Spin);

    SpinnerType type_ = SpinnerType::None;
    std::deque<Spin> waiting_;      // paid, but not shown yet. The first one may be turning.
    std::weak_ptr<Payout> onShow_;  // the latest reward, until the player has seen it
};

/// One slice in the list of odds.
class SpinnerOddsRow : public Component {
    COMPONENT(SpinnerOddsRow, picture, name, amount, chance)

    Ref<Image> picture;
    Ref<Text> name, amount, chance;
};

class SpinnerOdds : public PopOpenCloseAnim {
    COMPONENT_FROM(SpinnerOdds, PopOpenCloseAnim, header, rows)

    Ref<Text> header;
    std::vector<Ref<SpinnerOddsRow>> rows;

    void show(SpinnerType);
};

/// Shows the messages in turn.
class SpinnerRewardScreenHandler : public Component {
    COMPONENT(SpinnerRewardScreenHandler, textHead, textBlock)

    Ref<Text> textHead, textBlock;

    void onWake() override;
    void onEnable() override;

private:
    void ChangeText();
    size_t currentMSGIndex_ = 0;
};

void startSpinWheels();

}  // namespace vantorel
