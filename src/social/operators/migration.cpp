/*
 * Works out, without touching the store, which documents the players of the old layout still need.
 * Each old player is matched first with the present mappings, then with the old ones, and
 * otherwise gets a new save id if the platform can be told. A mapping that is taken over joins the
 * known ones, so that further accounts of the same save find it. The constructor must have seen
 * all ids before the first new one is drawn. The batch is moved out at the end, so an object
 * serves for one call of writes().
 */
#include "social/operators/migration.h"

#include <algorithm>
#include <set>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {
namespace {

struct Mapping {
    std::string saveId;
    std::vector<std::pair<std::string, std::vector<std::string>>> platforms;  // the ids of each

    bool names(const std::string& account) const {
        return saveId == account || std::ranges::any_of(platforms, [&](const auto& platform) {
                   return std::ranges::count(platform.second, account) > 0;
               });
    }
    Data::Map fields() const {
        Data::Map all;
        for (const auto& [platform, ids] : platforms) {
            if (platform == MappingDeviceField)
                all[platform] = ids.empty() ? "" : ids.front();
            else
                all[platform] = Data::List(ids.begin(), ids.end());
        }
        return all;
    }
};

Mapping mappingIn(const Document& document) {
    Mapping mapping{document.id(), {}};
    for (const auto& [platform, value] : document.fields.map()) {
        std::vector<std::string> ids;
        if (value.isText()) ids.push_back(value.text());
        if (value.isList())
            for (const Data& id : value.list())
                if (id.isText()) ids.push_back(id.text());
        mapping.platforms.emplace_back(platform, std::move(ids));
    }
    return mapping;
}

bool isMailAddress(const std::string& id) { return id.ends_with(".com"); }

/// Returns the platform that an old document's name belongs to, or nothing when it can't be told.
std::string platformOf(const Document& player) {
    const std::string& id = player.id();
    if (isMailAddress(id)) return "Google";
    const bool isNumber = std::ranges::all_of(id, [](char c) { return c >= '0' && c <= '9'; });
    // Digits alone don't prove a Facebook account: the document's own field has to agree.
    return isNumber && player["FBUserID"] == id ? "Facebook" : "";
}

class Migration {
public:
    explicit Migration(const MigrationSource& source) : source_(source), lastId_(lastSaveId(source.counter)) {
        // Ids in documents can be above the counter. With a counter of 40 and a highest document
        // id of 42, the first new player gets 43 and the counter is raised to 43. Names that
        // aren't numbers count as 0.
        for (const auto* documents : {&source.oldMappings, &source.mappings, &source.players})
            for (const Document& document : *documents)
                lastId_ = std::max(lastId_, numberIn<int64_t>(document.id()).value_or(0));
        for (const Document& document : source.mappings) known_.push_back(mappingIn(document));
        for (const Document& document : source.oldMappings) old_.push_back(mappingIn(document));
    }

    Batch writes() {
        const int64_t counted = lastSaveId(source_.counter);
        for (const Document& player : source_.oldPlayers) move(player);
        if (batch_.writes.empty() || lastId_ <= counted) return std::move(batch_);
        // The counter comes first, so that a new player never draws one of these ids.
        Batch all = Batch().set(saveIdCounter(), {{SaveIdCounterField, lastId_}});
        // FirebaseTeamChatAdmin::migrate expects the counter, if it is written, at the front of
        // the batch.
        std::ranges::move(batch_.writes, std::back_inserter(all.writes));
        return all;
    }

private:
    void move(const Document& player) {
        const auto names = [&](const Mapping& mapping) { return mapping.names(player.id()); };
        const std::string& wanted = source_.onlySaveId;
        if (const auto known = std::ranges::find_if(known_, names); known != known_.end()) {
            // The mapping is there, but the player's document may still be missing, for example
            // after a run that broke off.
            if (wanted.empty() || known->saveId == wanted) movePlayer(*known);
            return;
        }
        const auto old = std::ranges::find_if(old_, names);
        // With a wanted id, a player without an old mapping is left out, having no id in the old
        // layout to compare.
        if (!wanted.empty() && (old == old_.end() || old->saveId != wanted)) return;
        Mapping mapping;
        if (old != old_.end()) {
            mapping = *old;
        } else {
            const std::string platform = platformOf(player);
            if (platform.empty()) return;
            mapping = {std::to_string(++lastId_), {{platform, {player.id()}}}};
        }
        // A second old document of this save then takes the first branch, and the mapping isn't
        // written twice.
        known_.push_back(mapping);
        batch_.set(saveMappings() / mapping.saveId, mapping.fields());
        movePlayer(mapping);
    }

    /// A save with several old documents takes that of its first mail address, or else that with its own id.
    void movePlayer(const Mapping& mapping) {
        const DocumentPath target = FirebaseDocumentPaths::GetLBUserData(mapping.saveId);
        const auto isTarget = [&](const Document& each) { return each.path == target; };
        // A target that exists stays as it is, and a save named by several old documents is moved
        // once.
        if (std::ranges::any_of(source_.players, isTarget) || !moved_.insert(mapping.saveId).second) return;
        std::vector<std::string> accounts{mapping.saveId};
        for (const auto& platform : mapping.platforms) std::ranges::copy(platform.second, std::back_inserter(accounts));
        // For a save 7 with the accounts 7, 123 and a mail address, the order is the mail address,
        // 7, 123. The first with an old document wins.
        for (const bool wantsMail : {true, false})
            for (const std::string& account : accounts) {
                const auto found = std::ranges::find(source_.oldPlayers, account, &Document::id);
                if (isMailAddress(account) != wantsMail || found == source_.oldPlayers.end()) continue;
                batch_.set(target, LBUserDetail(found->fields, mapping.saveId).ToDictionary());
                return;
            }
    }

    const MigrationSource& source_;
    std::vector<Mapping> old_, known_;
    std::set<std::string> moved_;
    int64_t lastId_;
    Batch batch_;
};

}  // namespace

Batch migratePlayers(const MigrationSource& source) { return Migration(source).writes(); }

}  // namespace vantorel
