// The popup that offers to download the build-up event, and shows the progress.
#pragma once
#include <functional>
#include <string>

#include "core/store/save_key.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class BuildupEventDownloaderScript : public PopOpenCloseAnim {
    COMPONENT_FROM(BuildupEventDownloaderScript, PopOpenCloseAnim, progressBar, progressText, sizeText, needTodownload,
                   downloadRunning)
    ACTIONS(StartDownload, CloseDownloadPanel)

    SAVE_KEY_NAMED(updateVesionKey, "BuilupEventUpdateVersion")  // the update marker: 0 unless the pack is outdated

    static inline const PopupRef<BuildupEventDownloaderScript> instance;

    /// Returns whether the pack can be used. An outdated one is deleted first.
    static bool IsEventDownloaded();
    static bool IsUpdateAvailable();
    /// Clears the update marker.
    static void UpdateVersion();

    /// Opens the popup, or says that there is no internet. The action gets true when the pack has arrived, and false
    /// when the download has failed. The popup itself tells the player why.
    void OpenDownloadPanel(std::function<void(bool)> action);
    void StartDownload();
    void CloseDownloadPanel();  // does nothing while the download runs

    Ref<RisingBar> progressBar;
    Ref<Text> progressText, sizeText;
    Ref<Object> needTodownload, downloadRunning;  // the views before and during the download

    void onClosed() override { isDownloading = false; }  // closing has stopped its routines

private:
    Routine GetFileSize();
    Routine DownloadEvent();

    std::function<void(bool)> completeAction;
    bool isSizeNoted = false, isDownloading = false;
};

}  // namespace vantorel
