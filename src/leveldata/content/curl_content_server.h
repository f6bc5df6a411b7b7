// The real content server: libcurl, polled at the end of every frame.
#pragma once
#include <memory>

#include "leveldata/content/content_server.h"

namespace vantorel {

inline const Setting<int> TransferTimeout("content.timeout", 30,
                                          "Seconds without an answer, or below 1 KB/s, until a download fails.");

std::unique_ptr<ContentServer> makeCurlContentServer();

}  // namespace vantorel
