// The popup of the flower garden.
#pragma once
#include <vector>

#include "events/framework/event_progress.h"
#include "events/solo/flower/flower_event.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The plant on the popup's stage: template events/flower/plant.
class FlowerPlant : public Component {
    COMPONENT(FlowerPlant, stages, butterflies)

    std::vector<Ref<Object>> stages;
    Ref<Object> butterflies;  // visit the plant when it is complete

    void show(int paintedStages);
    /// Paints one more stage.
    void PaintBoard(int stage);

private:
    void showNext(int paintedStages);
};

class FlowerPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(FlowerPanel, PopOpenCloseAnim, plant, progress, introduction)
    ACTIONS(CloseFlowerEventPanel, CloseStartPanel, TestFlower, TestDeleteKey)

    Ref<FlowerPlant> plant;
    Ref<EventProgress> progress;
    Ref<Object> introduction;

    /// Collects a gift that waits, and closes only when there is none.
    void CloseFlowerEventPanel();
    void CloseStartPanel();
    void TestFlower(int count);
    void TestDeleteKey() { FlowerEvent::TestDeleteKey(); }

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    static FlowerEvent& event() { return *state<StartChecks>().find<FlowerEvent>(); }
    void InitFlower();
    void showIntroduction(bool shown);
    void collect();
    Routine GenerateGiftInfos(int gift, std::shared_ptr<Payout>);

    bool isRewardCollecting = false;
};

}  // namespace vantorel
