// Checks and unpacks a pack's zip archive. These functions may run on any thread.
#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

inline constexpr int64_t LargestUnpackedSize = 200'000'000;

struct PackInfo {
    int64_t size = 0;    // of the archive, in bytes
    std::string sha256;  // in lower-case hexadecimal
    RECORD(PackInfo, size, sha256)
};
/// The content of the server's list of packs, by their names.
using PackList = std::map<std::string, PackInfo>;

PackInfo packInfoOf(const std::string& archive);

/// Unpacks the archive's bytes into a folder. Returns Damaged unless they match `expected` and hold only plain files
/// and folders with relative paths, within the size limit. After an error the folder may be half filled.
TransferError unpack(const std::string& archive, const PackInfo& expected, const std::filesystem::path& folder);

/// Returns false when a file of an unpacked pack has changed since unpack(), which leaves a checksum beside the files.
bool isIntact(const std::filesystem::path& folder);

}  // namespace vantorel
