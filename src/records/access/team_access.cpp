// Who may write the documents of players and teams. See social_rules.h.
#include <algorithm>
#include <functional>
#include <map>
#include <utility>

#include "records/access/social_rules.h"
#include "records/documents/document_cascade.h"
#include "records/documents/document_field.h"
#include "records/documents/document_index.h"
#include "records/documents/document_paths.h"
#include "records/players/shown_fields.h"
#include "records/players/won_for_teams.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

/// The team as players see it.
TeamDetail teamIn(const Document& document) {
    return {document.exists() ? TeamDetail::fitting(document.fields, document.id()) : Data(), document.id()};
}
int countOf(const Data& value) {
    int count = 0;
    if (!value.isNull()) readField(value, count);
    return std::max(count, 0);
}
int countIn(const DocumentLookup& look, const std::string& player, const char* field) {
    return countOf(look(Paths::GetLBUserData(player))[field]);
}
int levelOf(const DocumentLookup& look, const std::string& player) { return countIn(look, player, "ReachLevel"); }

// ---- who is in a team

/// Adds up the levels of the members. Others may still be listed.
int scoreOf(const DocumentLookup& look, const TeamDetail& team) {
    int score = 0;
    for (const std::string& id : team.memberIds())
        if (teamOf(look, id) == team.TeamID) score += levelOf(look, id);
    return score;
}
/// Adds up what the members have won in the present tournament.
int tournamentScoreOf(const DocumentLookup& look, const TeamDetail& team, Date now) {
    const TeamEventFields& fields = TeamEventScores[1];
    int score = 0;
    for (const std::string& id : team.memberIds()) {
        const Document& record = look(Paths::GetLBUserData(id));
        const Date begun{record.exists() ? fieldIn<int64_t>(record.fields.map(), fields.date) : 0};
        if (teamOf(look, id) == team.TeamID && begun > now - UsualWindow && begun < now + Span::days(1))
            score += countOf(record[fields.score]);
    }
    return score;
}
/// Counts only members. Who has deleted the account may still be listed.
bool hasRoom(const Access& access, const TeamDetail& team) {
    const auto ids = team.memberIds();
    const auto isFull = [](int64_t members) { return members >= TeamDetail::capacityFor(int(members)); };
    return !isFull(int64_t(ids.size())) || !isFull(std::ranges::count_if(ids, [&](const std::string& id) {
        return isMember(access.otherBefore, id, team.TeamID);
    }));
}
/// Nobody reads the chat or claims gifts unseen.
bool saysWhoEnters(const Access& access, const std::string& player, const std::string& id) {
    const DocumentPath path = Paths::GetChatUserDoc(id, player);
    const Document &before = access.otherBefore(path), &after = access.other(path);
    return after.exists() && std::ranges::any_of(after.fields.map(), [&](const auto& each) {
               const auto message = StoredMessage::read(each.second);
               return message && message->type == MessageType::JoinedTeamType && before[each.first] != each.second;
           });
}
bool mayEnter(const Access& access, const std::string& player, const std::string& id) {
    const Document& document = access.otherBefore(Paths::GetLBTeamData(id));
    const bool isSelf = access.player == player;
    if (!document.exists()) return isSelf;  // mayFound decides
    const TeamDetail team = teamIn(document);
    if (!hasRoom(access, team) || !saysWhoEnters(access, player, id)) return false;
    if (isSelf)
        return team.TeamType != nameOf(SelectTeamType::Private) &&
               levelOf(access.otherBefore, player) >= team.RequiredLevel;
    if (!staysShown(access, access.player)) return false;  // or the newcomer would lead the team at once
    const DocumentPath messages = Paths::GetChatUserDoc(id, player);
    return isLeader(access, access.player, id) && isMember(access.other, access.player, id) &&
           teamOf(access.otherBefore, player).empty() && hasRequestToJoin(access.otherBefore(messages), access.now) &&
           !hasRequestToJoin(access.other(messages), access.now);
}
bool mayRemove(const Access& access, const std::string& player, const std::string& team) {
    return access.player == player ||
           ((isLeader(access, access.player, team) || isCoLeader(access, access.player, team)) &&
            !isLeader(access, player, team));
}
/// Both documents must agree about a player whom the commit moves.
bool mayMove(const Access& access, const std::string& player, const std::string& team) {
    const bool isListed = std::ranges::count(listedBy(access.other, team), player) > 0;
    if (isListed != (teamOf(access.other, player) == team)) return false;
    const bool was = isMember(access.otherBefore, player, team);
    return was == isListed || (isListed ? mayEnter(access, player, team) : mayRemove(access, player, team));
}

// ---- a player's document

// A game writes about a hundred numbers and texts. Others read the records of whole teams at once.
constexpr size_t MostFields = 500;
constexpr size_t LongestRecord = 60'000;  // bytes as JSON; the store takes a few more, which others can write

bool isSingle(const Data& value) { return !value.isList() && !value.isMap(); }

bool mayChangeOwnRecord(const Access& access) {
    const auto changed = changedFields(access);
    const auto isKept = [&](const char* field, bool hasKind) {
        return !changed.contains(field) || !access.after.fields.has(field) || hasKind;
    };
    return isKept("TeamID", access.after["TeamID"].isText()) &&
           isKept("LastUpdateTime", access.after["LastUpdateTime"].isInt()) &&
           std::ranges::all_of(changed, [&](const auto& field) { return isSingle(access.after[field]); }) &&
           access.after.fields.map().size() <= MostFields && access.after.fields.toJson().size() <= LongestRecord;
}
bool countsGivenLife(const Access& access) {
    return changesOnly(access, {"Request"}) && access.after["Request"].isInt() &&
           access.after["Request"].asInt() == countIn(access.otherBefore, access.names[0], "Request") + 1 &&
           areTeamMates(access, access.player, access.names[0]) && livesGivenTo(access, access.names[0]) > 0;
}
/// The store then takes the player out of the team, see leaveTeam. A game that does it must read documents that members
/// could change all the time, to keep the player or to stay themselves.
bool leavesTeamToStore(const Access& access, const std::string& team) {
    const DocumentPath path = Paths::GetLBTeamData(team);
    return access.other(path).fields == access.otherBefore(path).fields;
}
/// The removed player reads the name of the team.
bool saysWhoRemoves(const Access& access, const std::string& team) {
    return changesOnly(access, {"TeamID", "IsUserRemovedBytheLeader"}) && access.after["TeamID"] == "" &&
           access.after["IsUserRemovedBytheLeader"] ==
               team + ":" + teamIn(access.otherBefore(Paths::GetLBTeamData(team))).TeamName &&
           mayRemove(access, access.names[0], team);
}

bool mayChangePlayer(const Access& access) {
    const std::string& player = access.names[0];
    const bool isOwn = access.player == player;
    if (access.player.empty() || !access.after.exists()) return isOwn && !player.empty();
    if (isOwn ? !mayChangeOwnRecord(access) : !mayWriteToOthers(access)) return false;
    const std::string before = teamOf(access.otherBefore, player), after = teamOf(access.other, player);
    if (before == after) return isOwn || countsGivenLife(access);
    if (!before.empty() && !leavesTeamToStore(access, before) && !mayMove(access, player, before)) return false;
    if (!after.empty() && !mayMove(access, player, after)) return false;
    return isOwn || (after.empty() ? saysWhoRemoves(access, before)
                                   : changesOnly(access, {"TeamID"}) && access.after["TeamID"].isText());
}

/// Others add to these counts. The store can't add to a text, and countsGivenLife expects a number that games can read.
bool putCountsRight(Data::Map& fields) {
    bool isChanged = false;
    for (const char* name : {"Help", "Request"})
        if (const auto field = fields.find(name); field != fields.end()) {
            const Data count = countOf(field->second);
            isChanged |= std::exchange(field->second, count) != count;
        }
    return isChanged;
}

/// Playmates are sorted by who has played last, and a tournament's opponents by whose team has. So the store notes the
/// time itself when others write it with something else.
bool correctUpdateTime(Data::Map& fields, const Document& before, Date now) {
    const auto time = fields.find("LastUpdateTime");
    const Data& known = before["LastUpdateTime"];
    if (time == fields.end() || time->second == known) return false;
    const Data written = std::exchange(time->second, known);
    if (fields != before.fields) time->second = now.unixSeconds();
    return time->second != written;
}

/// Earlier versions let players fill their records, so that others could write nothing there. The longest fields go,
/// but never the team, which lists the player, or what others see, which is short. A photo comes from the sign-in
/// provider. Guests could show everybody any picture, and nobody would know who they are.
bool tidyRecord(Document& record, size_t bytes, const Caller& writer, const DocumentLookup& stored, Date now) {
    Data::Map& fields = record.fields.map();
    const bool isOfGuest =
        record.id() == writer.claimedPlayer && (writer.accounts.empty() || !hasSignedIn(writer, record.id(), stored));
    const bool hasRemoved = std::erase_if(fields, [&](const auto& field) {
                                const auto& [name, value] = field;
                                return !isSingle(value) || (isOfGuest && value != "" &&
                                                            (name == "GoogleProfileUrl" || name == "FBProfilePicUrl"));
                            }) > 0;
    static const Data::Map none;
    const Document& before = stored(record.path);
    const bool hasOtherTeam = noteTeamChange(fields, before.exists() ? before.fields.map() : none, now);
    const bool isAhead = fieldIn<int64_t>(fields, "LastUpdateTime") > (now + Span::days(1)).unixSeconds();
    const bool isDated = (isAhead || record.id() != writer.claimedPlayer) && correctUpdateTime(fields, before, now);
    const bool isCorrected = putCountsRight(fields) || hasRemoved || hasOtherTeam || isDated;
    if (isCorrected) bytes = record.fields.toJson().size();
    if (bytes <= LongestRecord) return isCorrected;
    const Data::Map shown = shownOfPlayer(fields);
    std::multimap<size_t, std::string, std::greater<>> lengths;
    for (const auto& [field, value] : fields)
        if (field != "TeamID") lengths.emplace(field.size() + value.toJson().size(), field);
    for (const auto& [length, field] : lengths) {
        if (bytes <= LongestRecord) break;
        fields.erase(field);
        bytes -= std::min(bytes, length);
    }
    fields.insert(shown.begin(), shown.end());
    return true;
}

/// Reads the records of all who are listed. On a server of an earlier version, a team may list hundreds.
void readListed(const TeamDetail& team, StoredDocuments& stored) {
    std::set<DocumentPath> records;
    for (const std::string& id : team.memberIds()) records.insert(Paths::GetLBUserData(id));
    stored.readTogether(records);
}

/// Games may change or delete the record alone. A player who stayed listed would take a place in the team, or still
/// lead it.
std::vector<Document> leaveTeam(const DocumentCascade::Change& record, const DocumentLookup& committed,
                                StoredDocuments& stored) {
    if (record.isByOperator) return {};  // a migration may bring the player back
    const std::string& player = record.before.id();
    const DocumentLookup before = [&](const DocumentPath& path) -> const Document& {
        return path == record.before.path ? record.before : committed(path);
    };
    const std::string id = teamOf(before, player);
    if (id.empty() || id == teamOf(committed, player)) return {};
    Document document = committed(Paths::GetLBTeamData(id));
    TeamDetail team = teamIn(document);
    if (!team.lists(player)) return {};
    readListed(team, stored);
    std::vector<std::string> members;
    for (const std::string& each : team.memberIds())
        if (each != player && isMember(committed, each, id)) members.push_back(each);
    const auto best = std::ranges::max_element(members, {}, [&](const auto& each) { return levelOf(committed, each); });
    if (best != members.end()) std::rotate(members.begin(), best, best + 1);
    team.leave(levelOf(before, player), countIn(before, player, "Request"), members);
    document.fields = members.empty() ? Data() : Data(team.ToDictionary());
    return {document};
}

/// Entering a team ends all requests to join one. Otherwise, their leaders could take the player in as soon as she
/// leaves.
std::vector<Document> withdrawRequests(const DocumentCascade::Change& record, const DocumentLookup& committed,
                                       StoredDocuments& stored) {
    const std::string& player = record.before.id();
    const std::string team = teamOf(committed, player);
    if (record.isByOperator || team.empty() || record.before["TeamID"] == team) return {};
    std::vector<Document> changed;
    for (const DocumentPath& path : stored.readGroup("Messages", player)) {
        Document messages = committed(path);
        if (!messages.exists()) continue;
        if (std::erase_if(messages.fields.map(), [](const auto& each) { return isRequestToJoin(each.second); }) > 0)
            changed.push_back(messages.fields.map().empty() ? Document{path, {}} : messages);
    }
    return changed;
}

const PublicCollection playersArePublic(Paths::GetLBDataPath());
const DocumentRule players("FBLeaderBoardNew/LeaderBoard/LBDataNewTST/{player}", mayChangePlayer, tidyRecord);
const DocumentCascade formerMembers(Paths::GetLBDataPath(), leaveTeam);
const DocumentCascade newMembers(Paths::GetLBDataPath(), withdrawRequests);

// The leaderboards, the search and the members of a team.
Query ofPlayers() { return Query(Paths::GetLBDataPath()); }
Query scoredBetween(const char* date, const char* score) {
    return ofPlayers().greater(date, 0).less(date, 0).orderByDescending(score);
}
const DocumentIndex playersIndexes[] = {
    DocumentIndex(ofPlayers().equal("DisplayName", "")),
    DocumentIndex(ofPlayers().equal("TeamID", "")),
    DocumentIndex(ofPlayers().equal(TeamEventScores[0].lastTeam, "")),
    DocumentIndex(ofPlayers().equal(TeamEventScores[1].lastTeam, "")),
    DocumentIndex(ofPlayers().orderByDescending("ReachLevel")),
    DocumentIndex(ofPlayers().equal("Country", "").orderByDescending("ReachLevel")),
    DocumentIndex(scoredBetween("DailyLeaderBoardDate", "DailyLeaderBoardScore"), Span::days(1)),
    DocumentIndex(scoredBetween("DailyLeaderBoardDate", "DailyLeaderBoardScore").equal("Country", ""), Span::days(1)),
    DocumentIndex(scoredBetween("WeeklyLeaderBoardDate", "WeeklyLeaderBoardScore"), Span::days(7)),
    DocumentIndex(scoredBetween("WeeklyLeaderBoardDate", "WeeklyLeaderBoardScore").equal("Country", ""), Span::days(7)),
};

// ---- a team's document

/// Games draw numbers. With letters or zeros in front, an id could look like that of another team. And a search for
/// "2024" would show a team with this id before all that have the name.
bool isTeamId(const std::string& id) {
    const auto number = numberIn<int64_t>(id);
    return number && *number >= TeamDetail::LowestId && *number <= TeamDetail::HighestId &&
           std::to_string(*number) == id;
}
/// Whoever inherits the team could change nothing before putting right what the form doesn't take.
bool fitsForm(const TeamDetail& team, std::string_view field) {
    using Limits = TeamFormLimits;
    const auto hasLength = [](const std::string& text, int shortest, int longest) {
        return utf16Length(text) >= shortest && utf16Length(text) <= longest;
    };
    if (field == "TeamName") return hasLength(team.TeamName, Limits::ShortestName, Limits::LongestName);
    if (field == "TeamDESC") return hasLength(team.TeamDESC, Limits::ShortestDescription, Limits::LongestDescription);
    return field != "TeamIcon" || team.TeamIcon > 0;
}
/// The root of a team's chat outlives it, so nobody founds another one with its id. Old invitations would lead there.
/// Each team begins with a notice, for which the store writes the root. Earlier servers deleted it, but no messages.
bool mayFound(const Access& access, const TeamDetail& team) {
    const auto fits = [&](const char* field) { return fitsForm(team, field); };
    return isTeamId(team.TeamID) && std::ranges::all_of(EditedTeamFields, fits) && team.Leader == access.player &&
           team.Member == 1 && team.memberIds() == std::vector{access.player} &&
           mayMove(access, access.player, team.TeamID) &&
           team.TeamScore <= levelOf(access.otherBefore, access.player) && team.Help == 0 && team.TeamRequest == 0 &&
           team.TrmScore == 0 && access.other(Paths::GetChatUserDoc(team.TeamID, access.player)).exists() &&
           !access.otherBefore(Paths::GetLBTeamChatHistoryRoot(team.TeamID)).exists() &&
           !access.anyStored(Query(Paths::GetLBTeamChatHistory(team.TeamID)));
}

/// How one commit changes a team.
class TeamChange {
public:
    explicit TeamChange(const Access& access)
        : access_(access), id_(access.names[0]), before_(teamIn(access.before)), after_(teamIn(access.after)) {}

    bool isAllowed() const {
        return concernsWriter() && movesMembers() && keepsRoles() && keepsCounts() && keepsForm();
    }

private:
    bool wasMember(const std::string& player) const { return isMember(access_.otherBefore, player, id_); }
    /// Also who was removed only from the list, as earlier versions allowed.
    bool wasIn(const std::string& player) const { return teamOf(access_.otherBefore, player) == id_; }
    bool isNowMember(const std::string& player) const { return isMember(access_.other, player, id_); }

    /// Others only put right who is listed, who leads and what the score is. More would disturb what members write.
    bool concernsWriter() const {
        const auto changed = changedFields(access_);
        if (changed.empty() || changed == std::set<std::string>{"LastUpdateTime"})
            return true;  // see correctUpdateTime
        return wasIn(access_.player) || isNowMember(access_.player) || after_.Leader != before_.Leader ||
               after_.memberIds().size() != before_.memberIds().size() ||
               access_.after["TeamScore"] != access_.before["TeamScore"];
    }
    bool movesMembers() const {
        const auto before = before_.memberIds(), after = after_.memberIds();
        const auto agreesUnless = [&](const auto& others) {
            return
                [&](const std::string& id) { return std::ranges::count(others, id) > 0 || mayMove(access_, id, id_); };
        };
        const Data& count = access_.after["Member"];
        // The order says nothing, and whoever changed it all the time would keep others from joining. Games put
        // newcomers last, though, and an earlier server may have listed one already.
        const auto stays = [&](const std::string& id) { return wasMember(id) == isNowMember(id); };
        if (after != before && after_.Leader == before_.Leader && std::ranges::is_permutation(after, before) &&
            std::ranges::all_of(after, stays))
            return false;
        // Players enter one by one, because each needs a place that was free before.
        const auto isNew = [&](const std::string& id) { return std::ranges::count(before, id) == 0; };
        return (count == int(after.size()) || (count == access_.before["Member"] && before.size() == after.size())) &&
               after.size() <= std::max(before.size(), size_t(TeamDetail::capacityFor(int(before.size())))) &&
               std::ranges::count_if(after, isNew) <= 1 && std::ranges::all_of(before, agreesUnless(after)) &&
               std::ranges::all_of(after, agreesUnless(before));
    }
    bool keepsRoles() const {
        const std::string &leader = after_.Leader, &coLeader = after_.CoLeader;
        if (leader == before_.Leader) {
            if (wasMember(leader) && !isNowMember(leader)) return false;
        } else {
            const auto isOther = [&](const std::string& id) { return id != access_.player && isNowMember(id); };
            if (isNowMember(before_.Leader) || !isNowMember(leader)) return false;
            if (leader == access_.player && std::ranges::any_of(after_.memberIds(), isOther)) return false;
            if (access_.player == before_.Leader && !isHeir(leader)) return false;  // see putRight
        }
        const bool staysLeader = isLeader(access_, access_.player, id_) && isNowMember(access_.player);
        return coLeader == before_.CoLeader || staysLeader || (coLeader.empty() && !isNowMember(before_.CoLeader));
    }
    /// Returns whether this is the co-leader or, without one, a member with the highest level.
    bool isHeir(const std::string& player) const {
        if (isNowMember(before_.CoLeader)) return player == before_.CoLeader;
        return std::ranges::none_of(after_.memberIds(), [&](const std::string& id) {
            return isNowMember(id) && levelOf(access_.other, id) > levelOf(access_.other, player);
        });
    }
    /// When somebody enters or leaves, the store counts the score itself.
    bool keepsCounts() const {
        const int request = countIn(access_.otherBefore, access_.player, "Request");
        const bool leaves = wasIn(access_.player) && !isNowMember(access_.player);
        return (keeps("Help", before_.Help) || (countsHelp() && wasMember(access_.player))) &&
               (keeps("TrmScore", before_.TrmScore) || wasMember(access_.player)) &&
               (keeps("TeamRequest", before_.TeamRequest) ||
                (leaves && after_.TeamRequest == std::max(0, before_.TeamRequest - request))) &&
               (keeps("TeamScore", before_.TeamScore) || after_.TeamUserIDs != before_.TeamUserIDs ||
                access_.after["TeamScore"] == scoreOf(access_.other, after_));
    }
    /// A game may also write what it has read, which is never over a million. More must not count as the same, or
    /// anybody could raise a number from there to the greatest, and nobody could add to it any more.
    bool keeps(const char* field, int read) const {
        return access_.after[field] == access_.before[field] || access_.after[field] == read;
    }
    bool countsHelp() const {
        const Data& helps = access_.before["Help"];
        return access_.after["Help"] == (helps.isInt() ? helps.asInt() : before_.Help) + 1 &&
               access_.countWritten(Query(Paths::getLBLives()).greater(NewLife, "")) > 0;
    }
    /// What is written must be as players see it, and only the leader edits.
    bool keepsForm() const {
        const Data::Map fitting = TeamDetail::fitting(access_.after.fields, id_);
        return std::ranges::all_of(changedFields(access_), [&](const std::string& field) {
            if (access_.guessed.contains(field)) return true;  // a team hides nothing
            const auto found = fitting.find(field);
            if (found == fitting.end())
                return !access_.after.fields.has(field) && !before_.ToDictionary().contains(field);
            return found->second == access_.after[field] && field != "Country" && fitsForm(after_, field) &&
                   (std::ranges::count(EditedTeamFields, field) == 0 || isLeader(access_, access_.player, id_));
        });
    }

    const Access& access_;
    const std::string& id_;
    const TeamDetail before_, after_;
};

bool mayChangeTeam(const Access& access) {
    if (!mayWriteToOthers(access)) return false;
    if (!access.after.exists())  // the last member leaves
        return access.before.exists() && std::ranges::none_of(teamIn(access.before).memberIds(), [&](const auto& id) {
                   return teamOf(access.other, id) == access.names[0];
               });
    if (access.before.exists()) return TeamChange(access).isAllowed();
    Data::Map fields = access.after.fields.map();
    std::erase_if(fields, [](const auto& field) { return field.second.isNull(); });
    const TeamDetail team = teamIn(access.after);
    return fields == TeamDetail::fitting(fields, access.names[0]) && mayFound(access, team);
}

/// Earlier versions let players write anything. Their games also choose any member when the leader has gone, but the
/// co-leader takes the lead.
bool putRight(Document& team, size_t, const Caller& writer, const DocumentLookup& stored, Date now) {
    Data fitting = TeamDetail::fitting(team.fields, team.id());
    const TeamDetail before = teamIn(stored(team.path));
    const std::string& me = writer.claimedPlayer;
    if (!before.Leader.empty() && fitting["Leader"] != before.Leader && me != before.Leader && me != before.CoLeader &&
        isMember(stored, before.CoLeader, team.id()))
        fitting["Leader"] = before.CoLeader;
    // This is not refused, because earlier games write back a lower one that they have read.
    const int level = countOf(team["RequiredLevel"]), lowest = TeamFormLimits::LowestRequiredLevel;
    if (level < lowest && (level != before.RequiredLevel || !stored(team.path).exists()))
        fitting["RequiredLevel"] = lowest;
    correctUpdateTime(fitting.map(), stored(team.path), now);
    // A commit that left out the time would hide the team from its rivals.
    if (countOf(fitting["TrmScore"]) != before.TrmScore) fitting["LastUpdateTime"] = now.unixSeconds();
    if (fitting == team.fields) return false;
    team.fields = std::move(fitting);
    return true;
}

/// Games only add and subtract the level of who enters and leaves. So whoever raised the own one in between could take
/// all points from a team. Nor can a member hide the team from its opponents, who are those with the most points.
std::vector<Document> countScore(const DocumentCascade::Change& change, const DocumentLookup& committed,
                                 StoredDocuments& stored) {
    const TeamDetail team = teamIn(change.after), before = teamIn(change.before);
    if (change.isByOperator || !change.after.exists() ||
        (team.TeamUserIDs == before.TeamUserIDs && team.TrmScore >= before.TrmScore))
        return {};
    readListed(team, stored);
    Document counted = change.after;
    counted.fields["TeamScore"] = scoreOf(committed, team);
    if (const int won = tournamentScoreOf(committed, team, change.time); won > team.TrmScore)
        counted.fields["TrmScore"] = won;
    return {counted};
}

/// Nobody could found or join another team whose record went on naming one that an operator has deleted.
std::vector<Document> freeMembers(const DocumentCascade::Change& team, const DocumentLookup& committed,
                                  StoredDocuments& stored) {
    if (!team.isByOperator || team.after.exists()) return {};
    const std::string& id = team.after.id();
    const Query members = ofPlayers().equal("TeamID", id);
    std::set<DocumentPath> records;
    stored.scan(*indexFor(members), members, [&](const StoredDocument& record) {
        records.insert(record->path);
        return true;
    });
    stored.readTogether(records);
    std::vector<Document> changed;
    for (const DocumentPath& path : records) {
        if (teamOf(committed, path.id()) != id) continue;  // the same commit moves the player
        changed.push_back(committed(path));
        changed.back().fields["TeamID"] = "";
    }
    return changed;
}

const PublicCollection teamsArePublic(Paths::GetLBTeamPath());
const DocumentRule teams("FBLeaderBoardNew/LeaderBoard/LBTeam/*", mayChangeTeam, putRight);
const DocumentCascade countedTeams(Paths::GetLBTeamPath(), countScore);
const DocumentCascade deletedTeams(Paths::GetLBTeamPath(), freeMembers);

Query ofTeams() { return Query(Paths::GetLBTeamPath()); }
const DocumentIndex teamsIndexes[] = {
    DocumentIndex(ofTeams().equal("TeamName", "")),
    DocumentIndex(ofTeams().orderByDescending("TeamScore")),
    DocumentIndex(ofTeams().equal("Country", "").orderByDescending("TeamScore")),
    DocumentIndex(ofTeams().less("RequiredLevel", 0).less("Member", 0).orderByDescending("TeamScore")),  // to join
    DocumentIndex(ofTeams().orderByDescending("TrmScore")),  // the opponents in a tournament
};

}  // namespace

bool mayAskToJoin(const Access& access, const std::string& player, const std::string& id) {
    const TeamDetail team = teamIn(access.other(Paths::GetLBTeamData(id)));
    return teamOf(access.other, player).empty() && team.TeamType == nameOf(SelectTeamType::Private) && !team.isFull() &&
           levelOf(access.otherBefore, player) >= team.RequiredLevel;
}

}  // namespace vantorel
