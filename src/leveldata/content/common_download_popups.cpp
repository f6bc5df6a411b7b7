#include "leveldata/content/common_download_popups.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(CommonDownloadPopUpController)
DEFINE_COMPONENT(CommonDownloadingProgressView)

std::string downloadSizeText(float megabytes) {
    if (megabytes < 0) return GetLocalizedString("Unknown");
    if (megabytes > 0) megabytes = std::max(megabytes, .01f);
    std::array<char, 32> number{};
    std::snprintf(number.data(), number.size(), "%.2f", megabytes);
    return GetLocalizedString("{0} MB", number.data());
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
    OnSetProgress(0);
    OpenPanel();
}

void CommonDownloadingProgressView::OnSetProgress(float percent) {
    progressSlider->set(percent / 100);
    progressText->text = std::to_string(int(percent)) + "%";
    if (percent >= 100) OnHidePanel();
}

}  // namespace vantorel
