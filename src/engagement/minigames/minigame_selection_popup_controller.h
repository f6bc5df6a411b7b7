// The list of the mini-games: a card for each, in rows.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engagement/minigames/minigame_data.h"
#include "engine/ui/long_list.h"
#include "rewards/widgets/reward_row.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

class MinigamePanelCard : public Component {
    COMPONENT(MinigamePanelCard, holder, cardImage, tabImage, minigameText, lockObject, starsNeeded,
              fontLastPlayedColor, fontNormalColor, fontDarkColor, lastPlayedGreen, newIcon, tryAgainIcon, changer,
              prize)
    ACTIONS(OnClickCard, SetThemeData)

    static constexpr const char* unlockToast = translatable("You need {0} more levels to unlock this minigame!");

    Ref<Object> holder;  // everything that an empty slot hides
    Ref<Image> cardImage, tabImage;
    Ref<Text> minigameText, starsNeeded;
    Colour fontLastPlayedColor, fontNormalColor, fontDarkColor;
    Ref<Object> lockObject, lastPlayedGreen, newIcon, tryAgainIcon;
    std::vector<Ref<ThemeChanger>> changer;
    Ref<RewardRow> prize;

    void SetCardData(const std::optional<MinigameInfoScriptable>&);
    void SetThemeData(int index);  // 1 for the mini-game that was played last
    void OnClickCard();

private:
    MinigameInfoScriptable myDataSource;
    bool unlocked = false;
};

struct MinigameRowData {
    std::vector<std::optional<MinigameInfoScriptable>> rowCards;
};

class MinigamePanelRow : public Component {
    COMPONENT(MinigamePanelRow, myCards, fillers)

    std::vector<Ref<MinigamePanelCard>> myCards;
    std::vector<Ref<Object>> fillers;  // what takes the place of one or two empty slots

    void UpdateData(const MinigameRowData&);
};

class MinigameSelectionPopupController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(MinigameSelectionPopupController, PopOpenCloseAnim, panelInfiniteScroll, footer, totalCollums,
                   openMoveToIndex)
    ACTIONS(CloseBtnClicked, MoveToFirstIfFirstTimeOpne, FillMinigameSelectionPopupData)

    static inline const PopupRef<MinigameSelectionPopupController> instance;

    Ref<LongList> panelInfiniteScroll;
    Ref<Text> footer;  // how to unlock more, or how to play
    int totalCollums = 3;
    int openMoveToIndex = 0;  // the row that the first opening in a scene shows
    int totalStars = 0;       // when the list was filled

    /// Returns false when the player could see the list and never has.
    static bool IsOpenOnce();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void CloseBtnClicked() { ClosePanel(); }

    /// The first opening in a scene calls it. Call it again after a change of what is unlocked.
    void FillMinigameSelectionPopupData();
    void MoveToFirstIfFirstTimeOpne();

    void onOpening() override;

private:
    std::vector<MinigameRowData> rows_;
    bool isOpenedInSession = false;
};

}  // namespace vantorel
