// The real content server: libcurl, polled at the end of every frame.
#pragma once
#include <memory>

#include "leveldata/content/content_server.h"

namespace vantorel {

inline const Setting<float> TransferTimeout("content.timeout", 30, "Seconds without data until a download fails.");

std::unique_ptr<ContentServer> makeCurlContentServer();

}  // namespace vantorel
