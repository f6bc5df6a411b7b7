// What everybody sees of players and teams whose documents are long. That is little, but reading a hundred of these
// takes a tenth of a second, and they may be on ten leaderboards.
#pragma once
#include <map>
#include <mutex>

#include "records/documents/stored_documents.h"

namespace vantorel {

/// Remembers it, so each version is read once. Any thread may use it.
class LongDocuments {
public:
    static constexpr int Length = 8'000;  // bytes; it costs little to read a shorter one each time

    /// Returns null if this version isn't known.
    StoredDocument find(const DocumentPath& path, int64_t version) {
        const std::lock_guard lock(mutex_);
        const auto known = shown_.find(path);
        return known != shown_.end() && known->second->version == version ? known->second : nullptr;
    }
    void remember(const StoredDocument& shown) {
        constexpr size_t MostKnown = 2'000;  // of up to 10 KB
        const std::lock_guard lock(mutex_);
        if (shown_.size() >= MostKnown) shown_.clear();
        shown_[shown->path] = shown;
    }

private:
    std::mutex mutex_;
    std::map<DocumentPath, StoredDocument> shown_;
};

}  // namespace vantorel
