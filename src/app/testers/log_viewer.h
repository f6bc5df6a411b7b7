// Shows a tester the game's log in any scene. Several quick taps on the tab at the edge of the screen open it.
#pragma once
#include <vector>

#include "core/diagnostics/log_lines.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Destroys the log viewer on all devices but testers'.
class ReporterController : public Component {
    COMPONENT(ReporterController, Reporter)

    Ref<Object> Reporter;

    void DetectPlatForm();
    static bool CheckIsTester();

    void onStart() override { DetectPlatForm(); }
};

/// Counts the taps that open the log viewer.
class ReporterClickChecker : public Component {
    COMPONENT(ReporterClickChecker, totaleClicksAfterReporterOn, authorized)
    ACTIONS(BtnClicked, ResetClick)

    int totaleClicksAfterReporterOn = 3;
    Action authorized;  // runs when the taps are complete

    void BtnClicked();  // a pause between two taps resets the count
    void ResetClick() { clicke_ = 0; }
    bool IsUserAuthorized() const { return clicke_ == totaleClicksAfterReporterOn; }

private:
    int clicke_ = 0;
    Routine pause_;
};

class LogViewerRow : public Component {
    COMPONENT(LogViewerRow, text)
    ACTIONS(Select)

    Ref<Text> text;

    void show(const LogLines::Line&);
    void Select();

private:
    std::string whole_;
};

class LogViewer : public Component {
    COMPONENT(LogViewer, list, selected, information, warnings, errors)
    ACTIONS(Clear, Filter)

    static inline Ref<LogViewer> instance;

    Ref<LongList> list;
    Ref<Text> selected;  // the whole text of the line that was tapped
    Ref<Toggle> information, warnings, errors;

    void Clear();
    void Filter();  // applies the three switches
    void Select(const std::string& text) { selected->text = text; }

    void onWake() override { instance = this; }
    void onEnable() override;
    void onUpdate(float) override;

private:
    bool isWanted(LogKind) const;
    std::vector<LogLines::Line> shown_;
    int changes_ = -1;  // LogLines::changes() when the list was filled
};

}  // namespace vantorel
