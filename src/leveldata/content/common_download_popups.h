// The popups that any feature on the map can use for its packs: a question with the download's size, and a progress
// bar. askAndDownload in script_commands.cpp uses both with BundleDownloadManager.
#pragma once
#include <functional>
#include <string>

#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

/// Returns "1.25 MB" in the player's language, or "Unknown" for the result of a failed query.
std::string downloadSizeText(float megabytes);

class CommonDownloadPopUpController : public ConfimationPopupController {
    COMPONENT_FROM(CommonDownloadPopUpController, ConfimationPopupController, DownloadSizeText)

    static inline const PopupRef<CommonDownloadPopUpController> instance;

    Ref<Text> DownloadSizeText;

    /// The caller translates the text. The size reads "Loading" until OnDownloadSizeSet.
    void ShowConfimationPopUp(const std::string& infoText, std::function<void()> yesClickAction,
                              std::function<void()> noClickAction = {});
    void OnDownloadSizeSet(const std::string& downloadSize);
};

/// The player may close it. The download then goes on.
class CommonDownloadingProgressView : public PopOpenCloseAnim {
    COMPONENT_FROM(CommonDownloadingProgressView, PopOpenCloseAnim, progressText, progressSlider)

    static inline const PopupRef<CommonDownloadingProgressView> Instance;

    Ref<Text> progressText;
    Ref<RisingBar> progressSlider;

    void OnShowPanel();
    void OnSetProgress(float percent);  // closes the popup at 100
    void OnHidePanel() { ClosePanel(); }
};

}  // namespace vantorel
