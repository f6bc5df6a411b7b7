// Points at some elements of a screen, one after another, the first time that the player sees it:
//
//     <SequentialHintController HintName="WheelHint">
//         <HintObject obj="Spin" WantCircle="true" message="Spin the wheel!"/>
//     </SequentialHintController>
//
// Call ActivateHint when the screen opens.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/action.h"
#include "engine/scene/routine.h"
#include "ui/hints/hint_class.h"

namespace vantorel {

class SequentialHintController : public Component {
    COMPONENT(SequentialHintController, HintName, HintObjects, IsResetEveryTime, HintCompletedEvent)
    ACTIONS(ActivateHint)

    std::string HintName;  // the save key that marks the sequence as done
    std::vector<HintClass> HintObjects;
    bool IsResetEveryTime = false;  // true: it shows again at every ActivateHint
    Action HintCompletedEvent;

    /// Locks input for `delay` real seconds and then shows the hints, unless the sequence is done. It counts as done
    /// only when its last hint has closed.
    void ActivateHint(float delay);
    bool IsHintCompleted() const;  // also true while the setting ui.tutorials is off

    void onDisable() override { unlock(); }

private:
    Routine startAfter(float delay);
    void ActivateHintIndex(size_t index);
    void unlock();

    Routine starting_;
};

}  // namespace vantorel
