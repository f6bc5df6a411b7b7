#include "social/data/former_members.h"

#include "connection/cloud.h"
#include "records/documents/document_paths.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"

namespace vantorel {

Answer<bool> FormerMembers::load() {
    Answer<bool> loaded;
    run(lastingHost(), [loaded]() -> Routine {
        constexpr int Most = 200;
        std::vector<Search> searches;
        state<SocialSignals>().listingFormerMembers.raise(searches);
        for (const Search& search : searches) {
            if (isSocialOff()) co_return loaded.give(false);
            const auto [reply, members] = co_await documents()->find(
                Query(FirebaseDocumentPaths::GetLBDataPath()).equal(search.first, search.second).limit(Most));
            if (reply.error == Reply::Error::Offline) co_return loaded.give(false);
            if (!reply) continue;
            std::vector<std::string>& ids = state<FormerMembers>().found_[search];
            ids.clear();
            for (const Document& member : members) {
                ids.push_back(member.id());
                if (!CurrentUser::isMe(member.id()))  // the own record is newer here
                    AllUsers::AddOrUpdateUserToAllUser(UserManager::recordOf(member));
            }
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
