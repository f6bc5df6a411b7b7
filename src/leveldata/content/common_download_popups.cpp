/*
 * Turns sizes and progress into localized text for two popups. The question opens with a
 * placeholder that OnDownloadSizeSet replaces later, and the progress view closes itself once it
 * is told 100 percent.
 */
#include "leveldata/content/common_download_popups.h"

#include <algorithm>
#include <utility>

#include "ui/language/formats.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(CommonDownloadPopUpController)
DEFINE_COMPONENT(CommonDownloadingProgressView)

std::string downloadSizeText(float megabytes) {
    if (megabytes < 0) return GetLocalizedString("Unknown");
    // Two decimals would show 0.002 MB as nothing, so it becomes 0.01. An exact 0 stays 0.
    if (megabytes > 0) megabytes = std::max(megabytes, .01f);
    return GetLocalizedString("{0} MB", shownNumber(megabytes, 2));
}

void CommonDownloadPopUpController::ShowConfimationPopUp(const std::string& infoText,
                                                         std::function<void()> yesClickAction,
                                                         std::function<void()> noClickAction) {
    OnDownloadSizeSet(GetLocalizedString("Loading"));
    ConfimationPopupController::ShowConfimationPopUp(GetLocalizedString("Download"), infoText,
                                                     std::move(yesClickAction), std::move(noClickAction),
                                                     "icon_download#cloud");
}

void CommonDownloadPopUpController::OnDownloadSizeSet(const std::string& downloadSize) {
    DownloadSizeText->text = GetLocalizedString("Download Size:{0}", downloadSize);
}

void CommonDownloadingProgressView::OnShowPanel() {
    // Resets the bar first, so it does not open with the last download's progress.
    OnSetProgress(0);
    OpenPanel();
}

void CommonDownloadingProgressView::OnSetProgress(float percent) {
    progressSlider->set(percent / 100);
    // The cast drops the fraction, so 99.9 reads as 99 percent, and 100 appears only at the end.
    progressText->text = shownPercent(int(percent) / 100.);
    if (percent >= 100) OnHidePanel();
}

}  // namespace vantorel
