/*
 * Runs transfers through libcurl's multi interface without blocking the frame. The server keeps
 * one job per transfer and polls them all when a frame ends: libcurl moves the data through the
 * job's callbacks, finished requests are completed, and jobs whose transfer is done are destroyed.
 * A job records its first error and passes it to the transfer only during a poll, so callers never
 * see a result inside the call that starts it. Files grow beside their target and are renamed at
 * the end.
 */
#include "leveldata/content/curl_content_server.h"

#include <curl/curl.h>

#include <algorithm>
#include <cctype>
#include <fstream>
#include <list>
#include <utility>

#include "core/online/url.h"
#include "core/platform.h"
#include "engine/data/data.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;
using Request = ContentServer::Request;

/// Nobody on the way may change a download. Of the programs on this computer, only the content server is asked, because
/// an address may come from a list that somebody else wrote.
bool isAllowed(const std::string& url) {
    // A private address also has to lie under the content base, so other local services are
    // refused.
    return url.starts_with("https://") || (isPrivateAddress(url) && url.starts_with(contentUrl("")));
}

/// One request, from its start until its result is known.
class Job {
public:
    // Only records an error when the request can't start; update() reports it at the next poll.
    // Local files skip the online check, so they load without a network.
    Job(CURLM* multi, Request request) : multi_(multi), request_(std::move(request)) {
        const bool isRemote = isAllowed(request_.url);
        const auto local = localContentFile(request_.url);
        std::error_code ignored;
        if (!isRemote && !local)
            error_ = TransferError::BadAddress;
        else if (local && !fs::is_regular_file(*local, ignored))
            error_ = TransferError::NotFound;
        else if (!curl_ || (isRemote && !platform().online))
            error_ = TransferError::Connection;
        else {
            // Only files are read in slices. For a local text this stays 0, and it arrives in one
            // request.
            if (local && request_.kind == Request::File) localSize_ = int64_t(fs::file_size(*local, ignored));
            send();
        }
    }
    Job(const Job&) = delete;
    ~Job() {
        // libcurl wants an easy handle taken out of its multi handle before the cleanup.
        curl_multi_remove_handle(multi_, curl_);
        curl_easy_cleanup(curl_);
        std::error_code ignored;
        // After a success the part file has been renamed, and this finds nothing to remove.
        if (hasPartFile_) fs::remove(partFile(), ignored);
        // Has no effect on a finished transfer. Otherwise whoever waits for it would wait forever.
        transfer.abort();
    }

    const Transfer transfer;

    bool uses(const CURL* curl) const { return curl == curl_; }

    void update() {
        if (const int64_t total = length(); total > 0) transfer.setProgress(std::min(1.f, float(size_) / float(total)));
        if (error_ != TransferError::None) transfer.finish({error_});
    }

    void complete(CURLcode code) {
        // An error from receive() is kept, because libcurl would only report that writing failed.
        if (error_ == TransferError::None) error_ = errorOf(code);
        // For remote transfers localSize_ is 0, so they never get here. A local file goes on with
        // its next slice as long as the last one brought any bytes.
        if (error_ == TransferError::None && size_ < localSize_) {
            if (size_ > sliceStart_) return sendNextSlice();
            error_ = TransferError::Connection;  // the file has shrunk
        }
        // The file must be in place before the transfer finishes, because callers open it as soon
        // as they see the result.
        if (error_ == TransferError::None && request_.kind == Request::File && !keepFile())
            error_ = TransferError::Disk;
        if (error_ != TransferError::None) return transfer.finish({error_});
        transfer.finish({.text = std::move(text_),
                         .size = request_.kind == Request::Size ? std::max<int64_t>(length(), 0) : size_});
    }

private:
    void send() {
        constexpr long SlowestBytesPerSecond = 1000;
        curl_easy_setopt(curl_, CURLOPT_URL, request_.url.c_str());
        curl_easy_setopt(curl_, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl_, CURLOPT_MAXREDIRS, 5L);
        // This covers redirects only. The first address was checked by isAllowed() or belongs to
        // the local folder.
        curl_easy_setopt(curl_, CURLOPT_REDIR_PROTOCOLS_STR, "https");
        curl_easy_setopt(curl_, CURLOPT_SSL_VERIFYPEER, 1L);
        curl_easy_setopt(curl_, CURLOPT_SSL_VERIFYHOST, 2L);
        curl_easy_setopt(curl_, CURLOPT_NOPROXY, "localhost,127.0.0.1,::1");
        curl_easy_setopt(curl_, CURLOPT_CONNECTTIMEOUT, long(TransferTimeout.get()));
        // Together with the next option: less than 1000 bytes per second for this many seconds
        // ends the transfer as a Timeout.
        curl_easy_setopt(curl_, CURLOPT_LOW_SPEED_TIME, long(TransferTimeout.get()));
        curl_easy_setopt(curl_, CURLOPT_LOW_SPEED_LIMIT, SlowestBytesPerSecond);
        // Without it, the page that comes with a status like 404 would be stored as the download.
        curl_easy_setopt(curl_, CURLOPT_FAILONERROR, 1L);
        curl_easy_setopt(curl_, CURLOPT_NOSIGNAL, 1L);
        // Asks for the headers alone, which is enough to learn the length.
        curl_easy_setopt(curl_, CURLOPT_NOBODY, long(request_.kind == Request::Size));
        curl_easy_setopt(curl_, CURLOPT_WRITEDATA, this);
        // The plus turns the lambda into the plain function pointer that a variadic C function
        // needs. Returning 0 instead of the count makes libcurl stop the transfer.
        curl_easy_setopt(
            curl_, CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t count, void* job) {
                return static_cast<Job*>(job)->receive({data, count}) ? count : 0;
            });
        curl_easy_setopt(curl_, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(
            curl_, CURLOPT_HEADERFUNCTION, +[](char* data, size_t, size_t count, void* job) {
                return static_cast<Job*>(job)->mayFollow({data, count}) ? count : 0;
            });
        sendNextSlice();
    }

    /// libcurl follows a redirect after it has read all headers.
    bool mayFollow(std::string_view header) const {
        constexpr std::string_view Name = "location:";
        // Header names may come in any case, so "Location:" matches as well.
        const bool isRedirect = std::ranges::equal(header.substr(0, Name.size()), Name, {},
                                                   [](unsigned char c) { return char(std::tolower(c)); });
        return !isRedirect || !request_.mayFollow || request_.mayFollow(trimmed(header.substr(Name.size())));
    }

    /// libcurl copies a local file in one call, which would stall the frame. So each frame asks for one slice.
    void sendNextSlice() {
        constexpr int64_t SliceBytes = 1'000'000;
        // A handle that is already in the multi handle can't be added again, so it is taken out
        // before it starts over.
        curl_multi_remove_handle(multi_, curl_);
        sliceStart_ = size_;
        if (localSize_ > SliceBytes) {
            // Both ends of a range are inclusive. A file of 2,500,000 bytes is read as 0-999999,
            // 1000000-1999999 and 2000000-2499999.
            const int64_t last = std::min(size_ + SliceBytes, localSize_) - 1;
            // The temporary string may go at once, since libcurl copies it.
            curl_easy_setopt(curl_, CURLOPT_RANGE, (std::to_string(size_) + "-" + std::to_string(last)).c_str());
        }
        curl_multi_add_handle(multi_, curl_);
    }

    bool receive(std::string_view data) {
        if (request_.kind == Request::Size) return true;
        size_ += std::ssize(data);
        // An announced length that is too large fails at the first block. Counting the bytes
        // catches a length that is missing or wrong.
        if (std::max(size_, length()) > request_.maxBytes)
            error_ = TransferError::TooLarge;
        else if (request_.kind == Request::Text)
            text_ += data;
        else if (!(file() << data))
            error_ = TransferError::Disk;
        return error_ == TransferError::None;
    }

    int64_t length() const {
        // For a slice, libcurl would give the length of the slice and not of the file.
        if (localSize_ > 0) return localSize_;
        curl_off_t bytes = -1;
        curl_easy_getinfo(curl_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &bytes);
        return bytes;
    }

    // Looks at the HTTP status before the code, because with CURLOPT_FAILONERROR a 503 also sets a
    // code, which would end up as Connection. The status stays 0 for local files.
    TransferError errorOf(CURLcode code) const {
        long status = 0;
        curl_easy_getinfo(curl_, CURLINFO_RESPONSE_CODE, &status);
        if (status == 404 || code == CURLE_FILE_COULDNT_READ_FILE) return TransferError::NotFound;
        if (status >= 300) return TransferError::Server;
        if (code == CURLE_URL_MALFORMAT) return TransferError::BadAddress;
        if (code == CURLE_OPERATION_TIMEDOUT) return TransferError::Timeout;
        return code == CURLE_OK ? TransferError::None : TransferError::Connection;
    }

    fs::path partFile() const { return request_.file.string() + ".part"; }

    std::ofstream& file() {
        // Opens the part file on the first call only.
        if (!std::exchange(hasPartFile_, true)) {
            std::error_code ignored;  // the stream reports it
            fs::create_directories(request_.file.parent_path(), ignored);
            file_.open(partFile(), std::ios::binary);
        }
        return file_;
    }

    bool keepFile() {
        // Going through file() creates the file even when the download was empty. Closing writes
        // out the buffer, so a full disk may show only now.
        file().close();
        if (!file_) return false;
        std::error_code error;
        // Both names are in one folder, so this replaces the old file in one step and never
        // copies.
        fs::rename(partFile(), request_.file, error);
        return !error;
    }

    CURLM* multi_;
    CURL* curl_ = curl_easy_init();
    Request request_;
    TransferError error_ = TransferError::None;
    int64_t size_ = 0;
    int64_t localSize_ = 0, sliceStart_ = 0;  // of a file from the local folder
    std::string text_;
    std::ofstream file_;
    bool hasPartFile_ = false;
};

class CurlContentServer : public ContentServer {
public:
    CurlContentServer() {
        game().frameEnded.listen(*this, [this] { poll(); });
    }

    bool isReachable() const override { return isContentLocal() || platform().online; }

private:
    Transfer start(Request request) override {
        if (!multi_) multi_.reset(curl_multi_init());
        // The returned copy shares its state with the job's, so it stays valid after the job is
        // gone.
        return jobs_.emplace_back(multi_.get(), std::move(request)).transfer;
    }

    void poll() {
        if (jobs_.empty() || areWritesDiscarded()) return;  // a forked copy must leave its parent's sockets alone
        // Drops transfers that were aborted since the last frame, so that libcurl does no more
        // work for them.
        removeFinished();
        int count = 0;
        curl_multi_perform(multi_.get(), &count);
        while (const CURLMsg* message = curl_multi_info_read(multi_.get(), &count)) {
            const auto job =
                std::ranges::find_if(jobs_, [&](const Job& each) { return each.uses(message->easy_handle); });
            // The code is passed by value, because complete() may remove the handle, and that
            // invalidates the message.
            if (job != jobs_.end()) job->complete(message->data.result);
        }
        for (Job& job : jobs_) job.update();
        removeFinished();
    }

    void removeFinished() {
        jobs_.remove_if([](const Job& job) { return job.transfer.done(); });
    }

    // Declared before the jobs, and so destroyed after them: each job's destructor still needs it.
    std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> multi_{nullptr, curl_multi_cleanup};
    // A list, because libcurl holds pointers to the jobs, which must not move.
    std::list<Job> jobs_;
};

}  // namespace

std::unique_ptr<ContentServer> makeCurlContentServer() { return std::make_unique<CurlContentServer>(); }

}  // namespace vantorel
