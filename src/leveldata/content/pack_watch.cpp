/*
 * Each use of a pack writes its name to a mark file, and the end of a frame clears the mark once
 * five real seconds have passed without another use. A mark that is still there at the next start
 * names the suspect. findCulprit has to run before the first use, because it loads the count that
 * use writes back into the mark.
 */
#include "leveldata/content/pack_watch.h"

namespace vantorel {
namespace {

constexpr int MostUnexplainedEnds = 2;
constexpr double TrialSeconds = 5;
constexpr char EndMark = '?';  // the file has one for each unexplained end before this run

std::filesystem::path markFile() { return game().options.data / "packs/in_use"; }

}  // namespace

PackWatch::PackWatch() : mark_(markFile()) {
    state<AssetSearch>().packUsed.listen(*this, [this](const AssetRoot& root) { use(root.folder.filename()); });
    game().frameEnded.listen(*this, [this] { endFrame(); });
}

std::string PackWatch::findCulprit() {
    const auto failure = RiskMark::read(markFile());
    if (!failure) return "";
    pack_ = failure->what.substr(0, failure->what.find(EndMark));
    unexplainedEnds_ = int(failure->what.size() - pack_.size()) + 1;
    return failure->isCertain || unexplainedEnds_ > MostUnexplainedEnds ? pack_ : "";
}

void PackWatch::forgetLastRun() {
    std::error_code ignored;
    std::filesystem::remove(markFile(), ignored);
}

void PackWatch::use(const std::string& pack) {
    provenAt_ = gameClock().realTime + TrialSeconds;
    if (mark_.isSet() && pack == pack_) return;
    if (pack != pack_) unexplainedEnds_ = 0;
    pack_ = pack;
    mark_.set(pack_ + std::string(size_t(unexplainedEnds_), EndMark));
}

void PackWatch::endFrame() {
    mark_.keepAlive();
    if (!mark_.isSet() || gameClock().realTime < provenAt_) return;
    unexplainedEnds_ = 0;
    mark_.clear();
}

}  // namespace vantorel
