/*
 * Fetches a small JSON file from the content server and turns the version in it into an update
 * state. The caller gets its answer object at once, and a routine fills it when the transfer ends.
 * A failed transfer gives Unknown.
 */
#include "leveldata/content/published_version.h"

#include <charconv>
#include <stdexcept>
#include <vector>

#include "core/platform.h"
#include "leveldata/content/content_server.h"

namespace vantorel {
namespace {

std::vector<int> numbersOf(const std::string& version) {
    std::vector<int> numbers;
    const char *at = version.data(), *end = at + version.size();
    while (true) {
        // An empty part is an error: after the dot of "1." nothing is left to read, so from_chars
        // fails.
        const auto [next, error] = std::from_chars(at, end, numbers.emplace_back());
        if (error != std::errc() || (next != end && *next != '.'))
            throw std::invalid_argument("'" + version + "' is no version");
        if (next == end) return numbers;
        at = next + 1;
    }
}

UpdateState stateFor(const TransferResult& file) {
    UpdateState state = UpdateState::Unknown;
    if (!file) return state;
    guard("the published version", [&] {
        const std::string published = Data::fromJson(file.text)["version"].asText();
        const bool isNewer = isNewerVersion(published, platform().appVersion);
        state = isNewer ? UpdateState::Available : UpdateState::None;
    });
    return state;
}

}  // namespace

bool isNewerVersion(const std::string& version, const std::string& than) {
    // Vectors compare number by number, and a longer one wins a tie, so 1.2.0 counts as newer than
    // 1.2.
    return numbersOf(version) > numbersOf(than);
}

Answer<UpdateState> PublishedVersion::find() {
    constexpr int64_t LongestFile = 100;
    Answer<UpdateState> answer;
    run(lastingHost(), [answer]() -> Routine {
        answer.give(stateFor(co_await contentServer().getText(contentUrl(FileName), LongestFile)));
    });
    return answer;
}

}  // namespace vantorel
