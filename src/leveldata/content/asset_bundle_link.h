// The content base: the address under which every downloadable file lies.
#pragma once
#include <filesystem>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<std::string> ContentBase(
    "content.base", "content", "Where content is downloaded from: a URL, or a folder relative to the build folder.");

std::filesystem::path buildFolder();

/// All platforms share one base. It is a URL that ends with "/"; a folder is given as a file URL.
struct AssetBundleLink {
    static std::string GetAndroidBundleLink();
    static std::string GetiOSBundleLink() { return GetAndroidBundleLink(); }
};

/// Returns the address of a file under the content base, such as "truck7".
std::string contentUrl(const std::string& name);
/// True when the base is a folder on this device.
bool isContentLocal();
/// Returns the file that an address names. Returns nothing unless the base is a folder and the address is inside it.
std::optional<std::filesystem::path> localContentFile(const std::string& url);

}  // namespace vantorel
