// Keeps the loaded teams up to date. It follows the best 100 worldwide and in the player's country, the best 100 that
// the player may join, and the player's own.
#pragma once
#include "core/vantorel.h"
#include "social/data/live_documents.h"

namespace vantorel {

/// state<AllTeamsListener>()
class AllTeamsListener : LiveDocuments::Handler {
public:
    /// Follows the best teams and the player's own, or another than before.
    void followFirst();
    /// Also follows the other lists, and replaces those for another country or level.
    void follow();
    bool hasLoaded() const { return live_.hasLoaded(); }

private:
    void apply(const DocumentChange&) override;
    void applied() override;

    LiveDocuments live_{*this};
};

}  // namespace vantorel
