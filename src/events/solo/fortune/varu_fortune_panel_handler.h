// The popup of the chef's fortune.
#pragma once
#include <functional>
#include <vector>

#include "events/framework/side_panels.h"
#include "events/solo/fortune/varu_fortune_board.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class VaruFortunePanelHandler : public PopOpenCloseAnim,
                                public IBasePanelOpenConditionInterface,
                                public ISidePanelHandler<VaruFortuneEventController> {
    COMPONENT_FROM(VaruFortunePanelHandler, PopOpenCloseAnim, AllDatas, boards, startPanel)
    ACTIONS(CloseMainPanel, CloseStartPanel, selectBoard, TestButton, testRewardBox)

    std::vector<PanelDatas<VaruFortuneEventController>> AllDatas;
    Ref<Object> boards, startPanel;  // one of them is shown

    /// Opens the chests that are due instead, and closes only when there are none.
    void CloseMainPanel();
    void CloseStartPanel();  // leads on to the boards
    void selectBoard(int board) { ISidePanelHandler::SetCurrentPanel(board); }

    void SetCurrentPanel(SidePanels) override;
    SidePanels GetCurrentPanel() const override { return CurrentPanel; }
    const std::vector<PanelDatas<VaruFortuneEventController>>& panels() const override { return AllDatas; }
    void SetSideNotification() override;
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    // For testers. They do nothing on other devices.
    void TestButton(int increaseValue);
    void testRewardBox();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    static VaruFortuneEvent& event() { return *state<StartChecks>().find<VaruFortuneEvent>(); }
    VaruFortuneEventController& board() const { return *GetCurrentPanelData()->controller; }
    void OpenMainPanel();
    void select(const PanelDatas<VaruFortuneEventController>&, bool isSelected);
    void collect();
    Routine showOpened(VaruFortuneEvent::Opened);
    Routine leadOn();

    SidePanels CurrentPanel = SidePanels::MainPanel;
    bool isCollecting_ = false;
};

}  // namespace vantorel
