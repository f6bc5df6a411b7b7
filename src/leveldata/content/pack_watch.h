// Finds the pack that crashed or hung the game, so that the next start can leave it out.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/assets/asset_search.h"
#include "engine/platform/risk_mark.h"

namespace vantorel {

/// While the game reads from a pack, and for a few seconds after that, a file holds the pack's name. A start that finds
/// the file knows which pack the last run ended with.
///
/// After a crash, an error or a hang, that one pack is to blame. A process that was merely killed, or lost its power,
/// may have ended for any reason, so a pack is blamed only when that happens three times in a row.
class PackWatch : public Mortal {
public:
    PackWatch();

    /// Returns the pack to blame for the end of the last run, or "". Call it before packs are used.
    std::string findCulprit();
    static void forgetLastRun();  // call it when the culprit is gone

private:
    void use(const std::string& pack);
    void endFrame();

    RiskMark mark_;
    std::string pack_;         // the one that was used last
    int unexplainedEnds_ = 0;  // in a row, all while this pack was used
    double provenAt_ = 0;      // the real time from which its use has gone well
};

}  // namespace vantorel
