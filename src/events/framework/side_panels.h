// The boards of an event that has several: the main one, and one each for boosters and gems.
#pragma once
#include <algorithm>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/sheets/sheet_enums.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

/// One board with its tab at the side of the popup.
template <class Board>
struct PanelDatas {
    SidePanels panel{};
    Ref<Board> controller;
    Ref<Image> GlowImg;  // shown on the selected tab
    Ref<Text> ButtonText;
    Ref<Object> Notification;
    std::vector<Ref<ThemeChanger>> themeChangers;
    RECORD(PanelDatas, panel, controller, GlowImg, ButtonText, Notification, themeChangers)

    bool Is(SidePanels wanted) const { return panel == wanted; }
};

template <class Board>
class ISidePanelHandler {
public:
    virtual ~ISidePanelHandler() = default;
    virtual void SetCurrentPanel(SidePanels) = 0;
    void SetCurrentPanel(int panel) { SetCurrentPanel(SidePanels(panel)); }
    virtual SidePanels GetCurrentPanel() const = 0;
    virtual const std::vector<PanelDatas<Board>>& panels() const = 0;
    virtual void SetSideNotification() = 0;  // shows the dots of the tabs

    /// Returns the current board, or null.
    const PanelDatas<Board>* GetCurrentPanelData() const {
        const auto found = std::ranges::find(panels(), GetCurrentPanel(), &PanelDatas<Board>::panel);
        return found == panels().end() ? nullptr : &*found;
    }
};

}  // namespace vantorel
