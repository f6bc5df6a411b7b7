/*
 * Turns a path into a file address by making it absolute and escaping each step separately, which
 * keeps the slashes between the steps unescaped.
 */
#include "engine/platform/file_url.h"

#include <curl/curl.h>

#include <memory>

namespace engine {

std::string fileUrl(const std::filesystem::path& path) {
    using CurlText = std::unique_ptr<char, decltype(&curl_free)>;
    std::string url = "file://";
    for (const auto& step : std::filesystem::absolute(path).lexically_normal().relative_path())
        url += "/" + std::string(CurlText(curl_easy_escape(nullptr, step.c_str(), 0), curl_free).get());
    return url;
}

}  // namespace engine
