// Owns the season passes, and starts their seasons.
#pragma once
#include <memory>
#include <string>
#include <vector>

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

    static bool isUnlocked();
    /// Starts the current season of all passes if it hasn't begun. Call it before anything counts for the season.
    void InitializeAllController();
    /// Adds the star of a won level. A level that was won before the map has started the passes counts for none.
    void addStar();
    /// Pays a purchase, for the season that runs now.
    std::shared_ptr<Payout> grant(SeasonPassController&);

    /// Raises the limit of lives while a pass that does so is bought.
    void applyLifeLimit(bool refill = false);

    /// What the last season still owed, until it is shown to the player. Null when there is nothing to show.
    struct Owed {
        SeasonPassController* pass;
        std::shared_ptr<Payout> payout;
    };
    std::vector<Owed> owed;

    void Update();  // call it in every frame on the map; notices the end of the season

private:
    void foldPendingStars();

    std::vector<std::unique_ptr<SeasonPassController>> passes_;
    bool isRunning_ = false;  // a season ran when Update was last called
};

}  // namespace vantorel
