/*
 * Keeps downloaded bytes in files named after the MD5 of their URL, in folders under one main
 * folder. Reading, writing and clearing all get their paths from GetMainPath(), and an empty path
 * turns the cache off. CheckForCacheClear() compares the stored time of the last clearing with the
 * present and empties the main folder when a new calendar period has begun.
 */
#include "leveldata/cache/download_cacher.h"

#include <openssl/evp.h>

#include <array>
#include <stdexcept>

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;

SAVE_KEYS(LastCacheClearTime)  // a plain preference

void storeClearTime() { SPrefs::plainPreferences().set(LastCacheClearTime, GameUtilities::Now().text()); }

/// Weeks start on Sunday, and week 1 is the one with 1 January.
int weekNumber(Date date) {
    const int daysBeforeNewYear = int(Date::of(date.year(), 1, 1).weekday());
    // If 1 January is a Wednesday, 3 days of its week come before it. The 4th gives (3 + 3) / 7 +
    // 1 = 1, and Sunday the 5th gives (4 + 3) / 7 + 1 = 2.
    return (date.dayOfYear() - 1 + daysBeforeNewYear) / 7 + 1;
}

int periodNumber(ClearCacheTime period, Date date) {
    if (period == ClearCacheTime::DAILY) return date.day();
    return period == ClearCacheTime::WEEKLY ? weekNumber(date) : date.month();
}

}  // namespace

std::string DownloadCacher::CreateMD5(const std::string& url) {
    std::array<unsigned char, 16> digest{};
    if (!EVP_Digest(url.data(), url.size(), digest.data(), nullptr, EVP_md5(), nullptr))
        throw std::runtime_error("MD5 is not available");
    constexpr std::string_view Digits = "0123456789ABCDEF";
    std::string name;
    // Two digits per byte make a name of 32 characters: 63 becomes 3F. Files already cached are
    // found only while this spelling stays the same.
    for (const unsigned char byte : digest) name += {Digits[byte / 16], Digits[byte % 16]};
    return name;
}

fs::path DownloadCacher::GetMainPath() const {
    const fs::path& data = game().options.data;
    return data.empty() ? data : data / mainFolder_;
}

fs::path DownloadCacher::GetPath(const std::string& folderName) const {
    const fs::path main = GetMainPath();
    // An empty folder name, or one that isAssetName refuses, ends up in the shared DownloadCache
    // folder.
    return main.empty() ? main : main / (!folderName.empty() && isAssetName(folderName) ? folderName : "DownloadCache");
}

bool DownloadCacher::isCacheAvailable(const std::string& url, const std::string& folderName) const {
    std::error_code error;
    return !GetMainPath().empty() && fs::is_regular_file(GetPath(folderName) / CreateMD5(url), error);
}

// An empty result can mean a missing file, a failed read or a file without content.
std::string DownloadCacher::readCache(const std::string& url, const std::string& folderName) const {
    std::string bytes;
    return isCacheAvailable(url, folderName) && readFile(GetPath(folderName) / CreateMD5(url), bytes) ? bytes : "";
}

void DownloadCacher::saveCache(const std::string& url, const std::string& folderName, const std::string& bytes) const {
    const fs::path folder = GetPath(folderName);
    if (folder.empty()) return;
    std::error_code error;
    fs::create_directories(folder, error);
    // A failed write is reported and not thrown, so the caller goes on without a cached copy.
    if (error || !writeFile(folder / CreateMD5(url), bytes))
        CrashlyticsInitializer::ReportCaughtException(std::runtime_error("can't write to " + mainFolder_));
}

void DownloadCacher::CheckForCacheClear() const {
    const std::string* stored = SPrefs::plainPreferences().find(LastCacheClearTime);
    const auto lastClear = stored ? Date::parse(*stored) : std::nullopt;
    // Without a readable time nothing is deleted, and the period is counted from now.
    if (!lastClear)
        storeClearTime();
    else if (periodNumber(clearCacheTime, *lastClear) != periodNumber(clearCacheTime, GameUtilities::Now()))
        clearCache();
}

void DownloadCacher::clearCache() const {
    if (const fs::path main = GetMainPath(); !main.empty()) {
        std::error_code ignored;  // what can't be deleted stays cached
        fs::remove_all(main, ignored);
        fs::create_directories(main, ignored);
    }
    // The time is stored even if some files couldn't be deleted, so the next attempt waits for
    // another period.
    storeClearTime();
}

}  // namespace vantorel
