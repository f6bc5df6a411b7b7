// Downloads texts and files. Await a transfer in a routine, or give it an owner and a callback:
//
//     const TransferResult tuning = co_await contentServer().getText(contentUrl("tuning.json"));
//     if (tuning) use(tuning.text);
//
//     contentServer().getSize(url).then(*this, [this](const TransferResult& answer) { show(answer.size); });
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/scene/routine.h"
#include "leveldata/content/asset_bundle_link.h"

namespace vantorel {

ENUM(TransferError, None, BadAddress, Connection, NotFound, Server, Timeout, TooLarge, Disk, Aborted, Damaged)

/// The outcome of a transfer; false when it failed.
struct TransferResult {
    TransferError error = TransferError::None;
    std::string text = {};  // of getText
    int64_t size = -1;      // in bytes; -1 after a failure, and 0 when getSize got no length

    explicit operator bool() const { return error == TransferError::None; }
};

/// A handle to a running or finished transfer. Copies share it, and dropping them does not stop it.
class Transfer {
public:
    bool done() const { return state_->result.has_value(); }
    const TransferResult& result() const { return state_->result.value(); }  // throws until it is done
    float progress() const { return state_->progress; }  // from 0 to 1; it stays 0 while the length is unknown
    void abort() const { finish({TransferError::Aborted}); }

    /// Calls back once when the transfer is done, unless the owner's routines have stopped by then.
    Routine then(const Mortal& owner, std::function<void(const TransferResult&)>) const;
    auto operator co_await() const {
        struct Awaiter : Until {
            std::shared_ptr<State> state;
            explicit Awaiter(std::shared_ptr<State> s) : Until([s] { return s->result.has_value(); }), state(s) {}
            TransferResult await_resume() const { return state->result.value(); }
        };
        return Awaiter(state_);
    }

    // For implementations of ContentServer. Only the first result counts.
    void setProgress(float progress) const { state_->progress = progress; }
    void finish(TransferResult) const;

private:
    struct State {
        float progress = 0;
        std::optional<TransferResult> result;
    };
    std::shared_ptr<State> state_ = std::make_shared<State>();
};

/// Accepts HTTP, HTTPS and addresses under the content base. No transfer ends in the call that starts it.
class ContentServer : public Mortal {
public:
    static constexpr int64_t LargestText = 20'000'000, LargestFile = 200'000'000;

    /// With `mayFollow`, the transfer fails if the server leads to any other address.
    Transfer getText(const std::string& url, int64_t maxBytes = LargestText,
                     std::function<bool(std::string_view url)> mayFollow = {}) {
        return start({Request::Text, url, {}, maxBytes, std::move(mayFollow)});
    }
    /// The file is replaced only by a complete download. Missing folders are created.
    Transfer getFile(const std::string& url, const std::filesystem::path& file, int64_t maxBytes = LargestFile) {
        return start({Request::File, url, file, maxBytes, {}});
    }
    Transfer getSize(const std::string& url) { return start({Request::Size, url, {}, 0, {}}); }
    /// A local folder is always reachable, and a remote base while the device is online.
    virtual bool isReachable() const = 0;

    struct Request {
        enum Kind { Text, File, Size } kind;
        std::string url;
        std::filesystem::path file;
        int64_t maxBytes;
        std::function<bool(std::string_view url)> mayFollow;
    };

private:
    virtual Transfer start(Request) = 0;
};

/// Returns the run's server, which uses libcurl unless another one was set.
ContentServer& contentServer();
/// Replaces the server. The transfers of the old one are aborted.
void setContentServer(std::unique_ptr<ContentServer>);

}  // namespace vantorel
