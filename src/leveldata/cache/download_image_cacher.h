// Downloads a PNG or JPEG picture once, and reads it from a file afterwards.
#pragma once
#include <deque>
#include <functional>
#include <string>

#include "engine/assets/picture_name.h"
#include "engine/scene/routine.h"
#include "leveldata/cache/download_cacher.h"

namespace vantorel {

struct ImageLoadProcessResult {
    std::string loadURL;
    bool isLoadSuccessfull = false;
    PictureName loadedImage;  // for an Image or a Sprite
};

class DownloadImageCacher : public DownloadCacher {
    COMPONENT(DownloadImageCacher, clearCacheTime, maxDownloadProcessCount)

    static inline Ref<DownloadImageCacher> Instance;
    static constexpr int LargestFile = 5'000'000, LongestSide = 4096;  // larger pictures fail
    using Callback = std::function<void(const ImageLoadProcessResult&)>;

    DownloadImageCacher() : DownloadCacher("ImageCache") {}

    int maxDownloadProcessCount = 1;  // further requests wait in order

    /// Calls back once, possibly inside this call. The callback may outlive the caller, so capture a Ref.
    void OnStartDownloadImage(std::string url, Callback, std::string folderName = "");

    void onWake() override;

private:
    struct LoadImageProcess {
        std::string imageURLPath, folderName;
        Callback callback;
    };
    Routine work();

    std::deque<LoadImageProcess> waiting_;
    int workers_ = 0;
};

}  // namespace vantorel
