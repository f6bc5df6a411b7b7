// Downloads a text once, and reads it from a file afterwards.
#pragma once
#include <functional>
#include <string>

#include "engine/scene/routine.h"
#include "leveldata/cache/download_cacher.h"

namespace vantorel {

struct TextLoadProcessResult {
    bool isLoadSuccessfull = false;
    std::string text;
};

class DownloadTextCacher : public DownloadCacher {
    COMPONENT(DownloadTextCacher, clearCacheTime)

    static inline Ref<DownloadTextCacher> Instance;
    using Callback = std::function<void(const TextLoadProcessResult&)>;

    DownloadTextCacher() : DownloadCacher("TextCache") {}

    /// Calls back once, inside this call if the text is cached. The callback may outlive the caller, so capture a Ref.
    Routine OnStartDownloadText(std::string url, Callback, std::string folderName = "");

    void onWake() override;
};

}  // namespace vantorel
