// Follows several live queries of one collection, and applies their changes over the next frames.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

/// A document may match several queries, and each of its versions is applied once. One that leaves a limited query
/// still exists, so it is read again before it counts as removed, unless another query still finds it. On a busy
/// server, players enter and leave the leaderboards all the time, faster than a slow line answers single questions. So
/// all that have left are read together, and nothing else waits for the answer.
class LiveDocuments : public Mortal {
public:
    static constexpr int PerFrame = 20;

    struct Handler {
        virtual ~Handler() = default;
        virtual void apply(const DocumentChange&) = 0;
        /// Whether another query than this one brings the document.
        virtual bool ignores(const std::string& /*query*/, const Document&) const { return false; }
        virtual void applied() = 0;  // called after the last of the waiting changes, and every second until then
    };
    explicit LiveDocuments(Handler& handler) : handler_(handler) {}

    /// Follows the query in place of the one that had this name. Does nothing if that one had the same `version`.
    void follow(const std::string& name, const std::string& version, const Query&);
    void stop(const std::string& name) { followed_.erase(name); }
    /// Stops each query whose name begins with this, except those that end with one of the ids.
    void stopAll(const std::string& prefix, const std::vector<std::string>& except = {});

    /// True when the first documents of every query have been applied. Later changes may be waiting.
    bool hasLoaded() const;

private:
    struct Followed {
        std::string version;
        Listening listening;
        bool isLimited = false;
        std::optional<size_t> firstEnd = {};  // how many changes have come when its first documents are there
        std::set<std::string> found = {};     // the ids of its documents
    };
    void receive(const std::string& name, const Snapshot&);
    bool isFound(const std::string& id) const;
    void enqueue(const DocumentChange&);
    Routine work();
    Routine readLeft();
    void applyOnce(const DocumentChange&);

    Handler& handler_;
    std::map<std::string, Followed> followed_;
    std::deque<DocumentChange> waiting_;
    std::vector<DocumentChange> left_;                   // the removals of documents that may still exist
    size_t received_ = 0;                                // the number of all changes
    size_t applied_ = 0;                                 // the number of those that the handler knows to be applied
    std::unordered_map<std::string, int64_t> versions_;  // of the applied documents, by id
    bool working_ = false;
    Routine reading_;
};

}  // namespace vantorel
