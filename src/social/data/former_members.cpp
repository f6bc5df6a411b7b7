/*
 * Asks the listeners of a signal for pairs of a field and a value, queries the store for each pair
 * in turn, and keeps the ids of the matches that have no team. Their records go through
 * LoadUsersData() into the shared list of players before the ids are stored. A lost connection
 * ends the whole load, but the results of earlier searches stay.
 */
#include "social/data/former_members.h"

#include "connection/cloud.h"
#include "engine/scene/game.h"
#include "records/documents/document_paths.h"
#include "records/players/lb_user_detail.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/social_signals.h"

namespace vantorel {

Answer<bool> FormerMembers::load(bool again) {
    Answer<bool> loaded;
    run(lastingHost(), [loaded, again]() -> Routine {
        constexpr int Most = 200;
        std::vector<Search> searches;
        state<SocialSignals>().listingFormerMembers.raise(searches);
        for (const Search& search : searches) {
            if (isSocialOff()) co_return loaded.give(false);
            const auto [reply, members] = co_await documents()->find(Query(FirebaseDocumentPaths::GetLBDataPath())
                                                                         .equal(search.first, search.second)
                                                                         .limit(Most)
                                                                         .only({"TeamID"}));
            if (reply.error == Reply::Error::Offline) co_return loaded.give(false);
            // A refusal skips just this search. Its entry in found_ stays as it was, so found()
            // still returns nothing if there was none.
            if (!reply) continue;
            std::vector<std::string> ids, read;
            const auto before = state<FormerMembers>().found(search);
            for (const Document& member : members) {
                if (!LBUserDetail(member.fields, member.id()).TeamID.empty()) continue;  // counts there
                ids.push_back(member.id());
                if (CurrentUser::isMe(member.id())) continue;  // the own record is newer here
                // If the last search gave a and b and this one gives a, b and c, load(true) reads
                // only c, while load(false) reads all three.
                if (!again || !before || std::ranges::count(*before, member.id()) == 0) read.push_back(member.id());
            }
            // `read` is passed as the outdated list too, so even players who are already loaded
            // are fetched again.
            if (!co_await LoadTeamUsersFromFirebase::LoadUsersData(read, read)) co_return loaded.give(false);
            state<FormerMembers>().found_[search] = std::move(ids);
        }
        loaded.give(true);
    });
    return loaded;
}

std::optional<std::vector<std::string>> FormerMembers::found(const Search& search) const {
    const auto ids = found_.find(search);
    return ids == found_.end() ? std::nullopt : std::optional(ids->second);
}

}  // namespace vantorel
