// Those who have left the player's team or were removed, and still count in its events, because they have no other
// team. The store finds them by a field of their records:
//
//     co_await FormerMembers::load();
//     if (const auto ids = state<FormerMembers>().found({"LastTreasureTeam", name})) count(*ids);
#pragma once
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"

namespace vantorel {

class FormerMembers {
public:
    using Search = std::pair<std::string /*field*/, std::string /*value*/>;

    /// Loads their records for all events of SocialSignals::listingFormerMembers. Answers false without a connection.
    /// When it loads them `again`, it reads only the records of new ones.
    static Answer<bool> load(bool again = false);
    /// Returns their ids, or nothing if the search wasn't made, or if an earlier server has refused it.
    std::optional<std::vector<std::string>> found(const Search&) const;

private:
    std::map<Search, std::vector<std::string>> found_;
};

}  // namespace vantorel
