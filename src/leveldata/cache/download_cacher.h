// The base of the picture cache and the text cache: a folder of downloads that is emptied daily, weekly or monthly.
#pragma once
#include <filesystem>
#include <string>
#include <utility>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

ENUM(ClearCacheTime, DAILY = 0, WEEKLY = 1, MONTHLY = 2)

class DownloadCacher : public Component {
public:
    ClearCacheTime clearCacheTime = ClearCacheTime::WEEKLY;

    /// Returns the name of an address's file: its MD5 digest in upper-case hexadecimal.
    static std::string CreateMD5(const std::string& url);
    /// Returns an empty path in a run without a data folder, which caches nothing.
    std::filesystem::path GetMainPath() const;
    /// An empty name, or one that leads out of the cache, means "DownloadCache".
    std::filesystem::path GetPath(const std::string& folderName) const;
    bool isCacheAvailable(const std::string& url, const std::string& folderName = "") const;

    /// Empties the cache if the day, week or month number differs from that of the last time either cache was emptied.
    void CheckForCacheClear() const;
    void clearCache() const;

    void onStart() override { CheckForCacheClear(); }

protected:
    explicit DownloadCacher(std::string mainFolder) : mainFolder_(std::move(mainFolder)) {}

    std::string readCache(const std::string& url, const std::string& folderName) const;  // empty without a file
    /// A failure is only reported, since the caller still has the download.
    void saveCache(const std::string& url, const std::string& folderName, const std::string& bytes) const;

private:
    std::string mainFolder_;
};

}  // namespace vantorel
