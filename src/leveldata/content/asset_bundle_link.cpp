/*
 * Turns the content.base setting into one base URL, and maps addresses under a folder base back to
 * files. A base without a scheme becomes a file URL below the build folder, so the other functions
 * can tell a local base by its prefix alone.
 */
#include "leveldata/content/asset_bundle_link.h"

#include <curl/curl.h>

#include <memory>

#include "engine/platform/asset_path.h"
#include "engine/platform/file_url.h"
#include "engine/scene/game.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;
using CurlText = std::unique_ptr<char, decltype(&curl_free)>;
const std::string FileScheme = "file://";

std::string unescaped(const std::string& text) {
    int length = 0;
    const CurlText plain(curl_easy_unescape(nullptr, text.c_str(), 0, &length), curl_free);
    // Uses curl's length, because a decoded "%00" would otherwise cut the text short.
    return {plain.get(), size_t(length)};
}

}  // namespace

fs::path buildFolder() { return game().options.sounds.parent_path(); }

std::string AssetBundleLink::GetAndroidBundleLink() {
    std::string base = ContentBase.get();
    if (base.find("://") == std::string::npos) base = fileUrl(buildFolder() / base);
    return base.ends_with('/') ? base : base + '/';
}

std::string contentUrl(const std::string& name) { return AssetBundleLink::GetAndroidBundleLink() + name; }

bool isContentLocal() { return contentUrl("").starts_with(FileScheme); }

std::optional<fs::path> localContentFile(const std::string& url) {
    const std::string base = contentUrl("");
    // The base ends with "/", so a neighbouring folder whose name merely begins the same doesn't
    // match.
    if (!base.starts_with(FileScheme) || !url.starts_with(base)) return {};
    // Drops a query or fragment: with a base of 20 characters and a "?" at position 26, the name
    // has 6. Without either, the count is so large that substr takes the whole rest.
    const std::string name = unescaped(url.substr(base.size(), url.find_first_of("?#") - base.size()));
    // Checked after unescaping, since "%2E%2E" shows itself as ".." only then.
    if (!isAssetName(name)) return {};
    return fs::path(unescaped(base.substr(FileScheme.size()))) / name;
}

}  // namespace vantorel
