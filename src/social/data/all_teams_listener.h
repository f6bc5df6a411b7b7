// Keeps the loaded teams up to date. It follows the best 100 worldwide and in the player's country, the best 100 that
// the player may join, and the player's own.
#pragma once
#include "core/vantorel.h"
#include "social/data/live_documents.h"

namespace vantorel {

/// state<AllTeamsListener>()
class AllTeamsListener : LiveDocuments::Handler {
public:
    /// Starts the queries that aren't running, and replaces those for another country, level or team.
    void follow();
    bool hasLoaded() const { return live_.hasLoaded(); }

private:
    void apply(const DocumentChange&) override;
    void applied() override;

    LiveDocuments live_{*this};
};

}  // namespace vantorel
