/*
 * Filters events by the player's consent, counts them and writes them as JSON lines away from the
 * caller's thread. An added event joins the Writer's queue, and the first one in an empty queue
 * schedules a flush that takes the whole batch. The log and its pool jobs share the Writer, so a
 * job can finish after the log has gone. When consent shrinks, the files are deleted or filtered
 * to match.
 */
#include "ads_analytics/analytics/analytics_log.h"

#include <fstream>
#include <mutex>
#include <sstream>
#include <utility>
#include <vector>

#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "core/game_utilities.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;

// The time is taken when the event is added, so a late flush doesn't shift it. The text is built
// only during the flush.
struct LoggedEvent {
    Date time;
    AnalyticsChannel channel;
    std::string name;
    AnalyticsParameters parameters;

    std::string line() const {
        // The name goes through Data so that quotes and other special characters in it are
        // escaped.
        return R"({"time":")" + time.text("yyyy-MM-ddTHH:mm:ssZ") + R"(","service":")" + nameOf(channel) +
               R"(","name":)" + Data(name).toJson() + R"(,"parameters":)" + parameters.toJson() + "}\n";
    }
};

bool isAllowed(const std::string& service, const std::string& name, const Consent& allowed) {
    // A watched ad counts as an ad event on any channel, so it needs the consent for ads and not
    // the one for analytics.
    const bool isAboutAds = service == nameOf(AnalyticsChannel::Ads) || name == ByteBrewEvents::WatchAds;
    return isAboutAds ? allowed.adStorage : allowed.analyticsStorage;
}
/// A line that a kill has cut short isn't allowed.
bool isAllowed(const std::string& line, const Consent& allowed) {
    try {
        const Data event = Data::fromJson(line);
        return isAllowed(event["service"].asText(), event["name"].asText(), allowed);
    } catch (const DataError&) {
        return false;
    }
}

/// Returns true when a kill or a full disk has cut the file's last line short.
bool endsInTornLine(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    // A missing or empty file leaves this value unchanged, and so isn't taken for a torn one.
    char last = '\n';
    stream.seekg(-1, std::ios::end).get(last);
    return last != '\n';
}

}  // namespace

class AnalyticsLog::Writer {
public:
    explicit Writer(fs::path folder) : folder_(std::move(folder)) {}

    /// Returns true for the first event since the last flush, which the caller must then schedule.
    bool push(LoggedEvent event) {
        const std::lock_guard lock(queueLock_);
        queue_.push_back(std::move(event));
        // If three events arrive before the flush, only the first returns true, and one job writes
        // all three.
        return queue_.size() == 1;
    }

    /// Any thread may call it.
    void flush() {
        const std::lock_guard lock(fileLock_);
        std::string lines;
        for (const LoggedEvent& event : takeQueue()) lines += event.line();
        if (lines.empty() || areWritesDiscarded()) return;

        const fs::path file = folder_ / FileName;
        std::error_code error;
        // On an error file_size returns the largest possible number, which would pass the size
        // test, so the error has to be checked too. The size is tested before the batch is added,
        // so a file can end up somewhat above MaxBytes.
        if (fs::file_size(file, error) >= MaxBytes && !error) fs::rename(file, folder_ / OlderFileName, error);
        // Without the line break, the first new event would be joined to the torn line and be lost
        // with it.
        if (endsInTornLine(file)) lines.insert(0, "\n");
        appendToFile(file, lines);
    }

    void deleteFiles() {
        const std::lock_guard lock(fileLock_);
        // Queued events must go too, or a flush that is already scheduled would write them to a
        // new file.
        takeQueue();
        if (areWritesDiscarded()) return;
        std::error_code error;
        for (const char* name : {FileName, OlderFileName}) fs::remove(folder_ / name, error);
    }

    void keepOnly(const Consent& allowed) {
        // Brings queued events into the file so that they are filtered as well. It must come
        // before the lock, because flush takes the same mutex, which can't be locked twice by one
        // thread.
        flush();
        const std::lock_guard lock(fileLock_);
        if (areWritesDiscarded()) return;
        std::error_code error;
        for (const char* name : {FileName, OlderFileName}) {
            std::string text, kept;
            if (!readFile(folder_ / name, text)) continue;
            std::istringstream lines(text);
            for (std::string line; std::getline(lines, line);)
                if (isAllowed(line, allowed)) kept += line + '\n';
            // A file with nothing left is removed. One that lost no line is not rewritten.
            if (kept.empty())
                fs::remove(folder_ / name, error);
            else if (kept.size() < text.size())
                writeFile(folder_ / name, kept, /*onlyForUser=*/true);
        }
    }

private:
    std::vector<LoggedEvent> takeQueue() {
        const std::lock_guard lock(queueLock_);
        return std::exchange(queue_, {});
    }

    const fs::path folder_;
    std::mutex fileLock_;   // taken before the queue is emptied, so that batches reach the file in order
    std::mutex queueLock_;  // never held during disk access
    std::vector<LoggedEvent> queue_;
};

AnalyticsLog::AnalyticsLog() {
    if (!game().options.data.empty()) writer_ = std::make_shared<Writer>(game().options.data);
}

AnalyticsLog::~AnalyticsLog() {
    if (writer_) guard("the analytics log", [this] { writer_->flush(); });
}

void AnalyticsLog::add(AnalyticsChannel channel, const std::string& name, AnalyticsParameters parameters) {
    // Refused events aren't counted either, so count() doesn't include them.
    if (!isAllowed(nameOf(channel), name, GoogleMobileAdsConsentController::allowed())) return;
    counts_[name]++;
    if (writer_ && writer_->push({GameUtilities::Now(), channel, name, std::move(parameters)}))
        state<ThreadPool>().run([writer = writer_] { writer->flush(); });
}

void AnalyticsLog::deleteFiles() {
    if (writer_) writer_->deleteFiles();
}

void AnalyticsLog::deleteRefused() {
    const Consent allowed = GoogleMobileAdsConsentController::allowed();
    if (!writer_ || (allowed.adStorage && allowed.analyticsStorage)) return;
    // With everything refused there is nothing to sort, so the files go at once, on the caller's
    // thread.
    if (!allowed.adStorage && !allowed.analyticsStorage) return writer_->deleteFiles();
    state<ThreadPool>().run([writer = writer_, allowed] { writer->keepOnly(allowed); });  // long files take a while
}

int AnalyticsLog::count(const std::string& name) const {
    const auto found = counts_.find(name);
    return found == counts_.end() ? 0 : found->second;
}

}  // namespace vantorel
