// Owns the season passes, and starts their seasons.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/game.h"
#include "events/seasonpass/season_pass_controller.h"

namespace vantorel {

/// Use state<SeasonPassControllerHandler>().
class SeasonPassControllerHandler : public Mortal {
public:
    SeasonPassControllerHandler();

    const std::vector<std::unique_ptr<SeasonPassController>>& GetAllController() const { return passes_; }
    SeasonPassController& GetDefaultController() const { return *passes_.front(); }
    /// Finds a pass by its English name. Throws when there is none.
    SeasonPassController& GetSeasonPassController(const std::string& name) const;

    void arrive();  // call it when the map opens
    /// Starts the current season of all passes if it hasn't begun. Call it before anything counts for the season.
    void InitializeAllController();
    /// False until the player's first arrival on the map at the level that unlocks the passes.
    bool countsStars() const;
    bool addStar();  // of a won level; returns whether it counts
    /// Pays a purchase, for the season that runs now. Returns what was paid. Throws while no season runs, so that the
    /// store delivers the purchase again later.
    std::vector<RewardDataType> grant(SeasonPassController&);

    /// Raises the limit of lives while a pass that does so is bought.
    void applyLifeLimit(bool refill = false);

    /// Rewards that a pass has collected in one go. They are paid, and wait to be shown in a summary.
    struct Summary {
        SeasonPassController* pass;
        std::vector<RewardDataType> rewards;
        bool isLastSeason;
    };
    std::vector<Summary> summaries;

    /// Call it when the calendar's window is over. Rewards can still be claimed until the next season begins.
    void OnSeasonPassEnded();

private:
    void foldPendingStars();

    std::vector<std::unique_ptr<SeasonPassController>> passes_;
};

inline SeasonPassController& mainPass() { return state<SeasonPassControllerHandler>().GetDefaultController(); }

}  // namespace vantorel
