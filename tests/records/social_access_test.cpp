/*
 * Plays nine people against both kinds of store and checks who may read or change the documents of
 * players, teams, chats, lives and playmates. The helpers build documents in their stored form,
 * and the fixture writes the start through an operator's client, which isn't bound by the players'
 * rules. Tests then choose a caller with actAs and wait for each answer. Two large tables say who
 * may do what. The later tests look at what the store does of its own: it corrects times, drops
 * old messages, tidies up other documents and hides fields. For that, get reads as the caller and
 * stored as the operator.
 */
#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <ranges>

#include "engine/base/random.h"
#include "records/access/save_access.h"
#include "records/access/social_rules.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "records/players/friends_records.h"
#include "records/players/won_for_teams.h"
#include "records/teams/team_detail.h"
#include "support/game_test.h"
#include "support/store_under_test.h"

using namespace vantorel;
using Error = Reply::Error;
using Paths = FirebaseDocumentPaths;

namespace {

// Lea leads the team, Cole is its co-leader, Mia and Max are members. Rita has asked to join. Gus is still listed but
// has left. Fay is Mia's friend, Sam is a stranger, and Ned is nobody: he doesn't prove who he is.
const std::vector<std::string> People = {"lea", "cole", "mia", "max", "rita", "gus", "fay", "sam"};

DocumentPath user(const std::string& id) { return Paths::GetLBUserData(id); }
DocumentPath team(const std::string& id = "team") { return Paths::GetLBTeamData(id); }
// A sender has one document in the chat of each team, and its fields are the messages, named by
// their time. The sender comes first here and the team second, the other way round than in Paths.
DocumentPath chat(const std::string& sender, const std::string& id = "team") {
    return Paths::GetChatUserDoc(id, sender);
}
DocumentPath mail(const std::string& id) { return Paths::GetLBLifeUserData(id); }
DocumentPath friendsOf(const std::string& id) { return FriendDocuments::UserGameFriendDataBase() / id; }
DocumentPath friendship(const std::string& id) { return FriendDocuments::UserGameFriendshipDataBase() / id; }

// insert leaves keys that are already there, so what the caller passes in more wins over the
// values here. The number of members is counted from the list, because the two would otherwise
// contradict each other. A score has to be given, as it depends on the levels.
FieldValues members(const std::string& ids, int score, FieldValues more = {}) {
    more.insert({{"TeamUserIDs", ids},
                 {"Member", int(splitIds(ids).size())},
                 {"TeamScore", score},
                 {"TeamRequest", 0},
                 {"LastUpdateTime", 9}});
    return more;
}
/// A notice of a player whose name is the id.
std::string notice(MessageType type, const std::string& id) { return nameOf(type) + ":" + id + storedNoticeOf(type); }
// A team is founded by one commit that writes the team, the founder's record and a notice in the
// chat. The score of 20 is the level that the fixture gives to all players. Fields passed in form
// win over the usual ones, so {"TeamIcon", 0} really gives a team without a badge.
Batch founds(const std::string& who, const std::string& id, FieldValues form = {}) {
    form.insert({{"TeamID", id}, {"Leader", who}, {"TeamName", "New"}, {"TeamDESC", "We cook"}, {"TeamIcon", 1}});
    return Batch()
        .set(team(id), members(who, 20, form))
        .update(user(who), {{"TeamID", id}})
        .merge(chat(who, id), {{"9", notice(MessageType::StartNewTeamType, who)}});
}
// Both lists belong to one player's document. A request is stored in the document of the sender
// and in that of the receiver, which is why tests write it twice.
FieldValues friends(std::vector<GameFriendRequest> requests, std::vector<GameFriend> list = {}) {
    return FriendDocuments::fields(UserGameFriendsData{std::move(requests), std::move(list)});
}
// Builds the friendship f between Mia and Fay as a whole document. The read marks stand in the
// order of the ids, so the first is Mia's and the second Fay's.
FieldValues talk(std::vector<GameFriendChatData> messages, std::vector<int64_t> seen = {0, 0}) {
    return FriendDocuments::fields(GameFriendshipData{"f", {"mia", "fay"}, 1, std::move(messages), std::move(seen)});
}
const GameFriendChatData MiasText{"mia", 10, 2, "hi"}, FaysText{"fay", 11, 2, "ho"};
// The third value is the type: 2 stands for words and 3 for a request for lives. The text of the
// request goes from 0 of 1 to 1 of 1 when Fay helps, while sender and time stay, since that is how
// an answer finds its request.
const GameFriendChatData MiasRequest{"mia", 12, 3, "0/1/"}, MiasAnswered{"mia", 12, 3, "1/1/{1_fay:5},"};
// Asked is open with 0 of 5 helps and Full has its single one. HelpedByMax is Asked with one help
// by Max, dated when the program starts, and it is what his game would write over the request in
// field 6.
const std::string Asked = "RequestingHeartType:0/5/", Full = "RequestingHeartType:1/1/{1_max:3},";
const std::string HelpedByMax = "RequestingHeartType:1/5/{1_max:" + std::to_string(Date::now().ticks) + "},";

// A request to join ends after a week, so a fixed time would let the tests fail one day. An hour
// ago is also clearly before anything that the tests write as new.
const std::string AskedAt = std::to_string(Date::now().unixSeconds() - 3600);  // to join the team

const std::string NewTeam = "7000000", EndedTeam = "8000000";  // games draw such ids

const std::string Long(3000, 'x');
// In JSON each of these control characters takes six, so the 500 letters need 3'000. They pass a
// limit on letters and have to fail one on the written size.
const std::string LongInJson(500, '\1');

std::string times(int count, const std::string& text) {
    std::string all;
    for (int i = 0; i < count; i++) all += text;
    return all;
}
const std::string Unseen = times(60, "\u200B");

// Each test has its own store, filled by reset. Tests that go through a table call reset again
// between the cases, because a commit that passed would change the start of the next one.
struct SocialAccess : WithBothStores, GameTest {
    std::unique_ptr<Documents> store;
    Mortal owner;

    SocialAccess() {
        // The game's clock would otherwise differ from the real time that a server uses, and the
        // rules about old or future times would give different results in the two stores.
        game.clock.utc = Date::now();  // as on the server
        reset();
    }
    void reset() {
        bothStores.clear();
        store = bothStores.client();
        // The whole start is one commit, so no rule or tidying up sees a half-filled store, such
        // as a team whose members have no records yet.
        Batch all;
        for (const std::string& id : People) {
            // Gus stays in the team's list below but his record names no team. The store has to go
            // by both documents, and several tests depend on his being a member on paper and not
            // in fact.
            const bool inTeam = id == "lea" || id == "cole" || id == "mia" || id == "max";
            all.set(saveMappings() / id, {{"Device", deviceIdOf(id)}});
            all.set(user(id), {{"TeamID", inTeam ? "team" : ""},
                               {"DisplayName", id},
                               {"ReachLevel", 20},
                               {"Request", 1},
                               {"FBUserID", ""},
                               {"FBProfilePicUrl", "https://example.com/old"}});  // which can no longer be written
        }
        // The score of 90 is deliberately not the sum of the levels: the four real members have 20
        // each, which makes 80. So 80 can be tested as a correction, 70 as the result of a member
        // leaving, and 110 as that of one joining.
        all.set(team(),
                members("lea,cole,mia,max,gus", 90,
                        {{"TeamID", "team"}, {"Leader", "lea"}, {"CoLeader", "cole"}, {"TeamType", "Private"}}));
        // All players have level 20, so the first of these teams lets them in and the one that
        // requires 21 doesn't. The team "plain" has neither a type nor a required level, and
        // "stale" lists Sam, whose record doesn't name it.
        all.set(team("open"), members("gus", 5, {{"Leader", "gus"}, {"TeamType", "Public"}, {"RequiredLevel", 20}}));
        all.set(team("hard"), members("gus", 5, {{"Leader", "gus"}, {"TeamType", "Public"}, {"RequiredLevel", 21}}));
        all.set(team("plain"), members("gus", 5, {{"Leader", "gus"}}));
        all.set(team("stale"), members("sam,gus", 5, {{"Leader", "gus"}}));  // as an earlier server left it
        // Fay has asked as well as Rita. Without her request, the case of admitting two at once
        // would be refused for another reason and would prove nothing.
        for (const char* id : {"rita", "fay"})
            all.set(chat(id), {{AskedAt, "RequestToJoinTeamType:" + std::string(id)}});
        // The tables refer to these by their time: 5 is words, 6 an open request, 7 a finished one
        // and 8 a gift that Mia herself has claimed.
        all.set(chat("mia"), {{"5", "ChatType:hi"}, {"6", Asked}, {"7", Full}, {"8", "CookPassType:Coin/250/mia"}});
        all.set(chat("gus"), {{"6", Asked}, {"8", "CookPassType:Coin/250/gus"}});
        // Lives that wait for a player are named by their time and say who has given them: the id
        // in front of the colon and the name behind it. Mia has one from her team and one from a
        // playmate.
        all.set(mail("mia"), {{"5", "max:Max"}, {"6", "fay:Fay"}});
        all.set(mail("cole"), {{"5", "max:Max"}});
        all.set(chat("gus", EndedTeam), {{"5", "ChatType:hi"}});
        // Fills Cole's list to the last request that he may have open. One more then fails because
        // of the limit alone.
        std::vector<GameFriendRequest> sent(UserGameFriendsData::MostSent, {"cole", "", 1});
        for (size_t i = 0; i < sent.size(); i++) sent[i].sentToUser = std::to_string(i);
        all.set(friendsOf("cole"), friends(sent));
        all.set(friendsOf("mia"), friends({{"mia", "sam", 1}}, {{"fay", "f"}}));
        all.set(friendsOf("sam"), friends({{"mia", "sam", 1}}));
        all.set(friendsOf("fay"), friends({}, {{"mia", "f"}}));
        all.set(friendship("f"), talk({MiasText, FaysText, MiasRequest}));
        ASSERT_TRUE(commit(*bothStores.operatorClient(), all));
    }
    // Waits until the answer has come, because the callback writes into a local variable. The
    // client is a parameter so that the same code serves the players and the operator. Without an
    // answer it returns a failure with its own text, which a test can tell from a refusal.
    Reply commit(Documents& client, const Batch& batch) {
        std::optional<Reply> result;
        client.commit(owner, batch, [&](const Reply& reply) { result = reply; });
        EXPECT_TRUE(bothStores.stepUntil([&] { return result.has_value(); }));
        return result.value_or(Reply{Error::Failed, "no answer"});
    }
    void actAs(const std::string& who) {
        // The device key is the name of the player, as reset has bound it in the mappings. Ned
        // sends a key that no mapping knows and still claims to be Mia, so whatever he gets shows
        // what a mere claim is worth.
        store->actAs({who == "ned" ? "nobody" : who, {}, who == "ned" ? "mia" : who});
    }
    // Returns what the present caller sees, with hidden fields left out and times made coarser.
    // Use stored to check what was really written.
    std::pair<Reply, Document> get(const DocumentPath& path) {
        std::optional<std::pair<Reply, Document>> found;
        store->get(owner, path, [&](const Reply& reply, const Document& document) { found = {reply, document}; });
        EXPECT_TRUE(bothStores.stepUntil([&] { return found.has_value(); }));
        return found.value_or(std::pair(Reply{Error::Failed, "no answer"}, Document()));
    }
    /// Returns Mia's request for lives with one more help.
    std::string withHelp(const std::string& who, Date time) {
        // Reads the request as it is now and adds to it, so earlier helps are kept. The present
        // caller must be able to read Mia's chat, and field 6 must still be there, since the
        // message is used without asking whether it was found.
        LifeRequest request = LifeRequest::read(StoredMessage::read(get(chat("mia")).second["6"])->text);
        request.addHelp(who, time.ticks);
        return "RequestingHeartType:" + request.text();
    }
    /// Returns the document as it is stored, whoever may read it.
    Document stored(const DocumentPath& path) {
        // Uses a client of its own, so the caller chosen with actAs stays the same and a test can
        // look at the store between two commits.
        const auto operators = bothStores.operatorClient();
        std::optional<Document> result;
        operators->get(owner, path, [&](const Reply&, const Document& found) { result = found; });
        EXPECT_TRUE(bothStores.stepUntil([&] { return result.has_value(); }));
        return result.value_or(Document());
    }
    bool isStored(const DocumentPath& path) { return stored(path).exists(); }
    /// Returns the lists of playmates as they are stored, if the batch writes nothing else.
    std::string listsOf(const Batch& batch) {
        std::string all;
        for (const Batch::Write& write : batch.writes) {
            // A batch with any other document gives an empty text. The table test takes that as a
            // sign that the batch can't be excused as a change without effect.
            if (write.document.collection() != FriendDocuments::UserGameFriendDataBase()) return "";
            all += stored(write.document).fields.toJson();
        }
        return all;
    }
    bool reads(const std::string& who, const DocumentPath& path) {
        actAs(who);
        // Says whether the answer was free of an error, not whether the document exists. A
        // document that is missing but permitted therefore counts as readable.
        return bool(get(path).first);
    }
};

INSTANTIATE_TEST_SUITE_P(, SocialAccess, BothStores, nameOfStore);

/// Everybody can found a team or begin a chat that has the save id of another player.
TEST(Chats, TakeWordsOfAnyLanguageAndNoShortRowsOfManyBytes) {
    // The limit of 500 counts code points: 125 times four for Thai and 100 times five for Tibetan
    // reach it exactly, and a family of seven fits 71 times with 497. Marks and joiners are
    // welcome where a script or a picture needs them. Rows of them are not: 45 times eleven stays
    // below the limit with 495, but it hides ten unseen letters behind each one that is seen.
    const struct {
        const char* what;
        std::string words;
        bool areTyped;
    } cases[] = {
        {"500 letters", times(500, "ж"), true},
        {"501 letters", times(501, "ж"), false},
        {"Hebrew with points and accents", times(100, "בְּ֭ר"), true},
        {"Thai", times(125, "ที่น"), true},
        {"Tibetan", times(100, "བསྒྲུ"), true},
        {"Hindi", times(83, "क्षि़ं"), true},
        {"Persian", times(60, "می\u200Cخواهم"), true},
        {"families", times(71, "👨\u200D👩\u200D👧\u200D👦"), true},
        {"eyes in speech bubbles", times(100, "👁\uFE0F\u200D🗨\uFE0F"), true},
        {"flags of Wales", times(71, "🏴\U000E0067\U000E0062\U000E0077\U000E006C\U000E0073\U000E007F"), true},
        {"unseen letters", "ok" + times(400, "\U000E0067"), false},
        {"a few seen ones between them", times(45, "i" + times(10, "\U000E0067")), false},
        {"accents on one letter", "a" + times(499, "\u0301"), false},
        {"wide blanks", "a" + times(499, "\u2003"), false},
        {"nothing but blanks", times(9, " ") + "\u2800", false},
    };
    for (const auto& [what, words, expected] : cases) EXPECT_EQ(areTyped(words), expected) << what;
}

TEST(OwnDocuments, AreThoseWhoseOwnerIsThePlayer) {
    // The owner may be the name of the document or a part of its path. Save 8 has a document named
    // 7 that isn't the player's, and in a chat the sender owns the document while the team
    // doesn't. Player 77 shows that an id has to match as a whole.
    const struct {
        DocumentPath path;
        bool isOwn;
    } cases[] = {
        {saveMappings() / "7", true},
        {saveDocuments("7") / "GlobalData", true},
        {saveDocuments("8") / "7", false},
        {user("7"), true},
        {user("77"), false},
        {mail("7"), true},
        {friendsOf("7"), true},
        {Paths::getLBVisitors("7"), true},
        {Paths::getInboxClaims("7"), true},
        {friendship("7"), false},
        {team("7"), false},
        {Paths::GetLBTeamChatHistoryRoot("7"), false},
        {chat("8", "7"), false},
        {chat("7", "8"), true},
    };
    // The same question is asked of the patterns with which a database finds a player's documents.
    // Both ways must agree, or deleting an account would miss a document or take one too many.
    const auto isFoundByDatabase = [](const DocumentPath& path) {
        return std::ranges::any_of(ownDocuments("7"), [&](const auto& each) { return matches(each, path.text()); });
    };
    for (const auto& [path, isExpected] : cases) {
        EXPECT_EQ(isOwn(path, "7"), isExpected) << path.text();
        EXPECT_EQ(isFoundByDatabase(path), isExpected) << path.text();
    }
    // An asterisk is the wild card of the patterns, so a player with that name would own
    // everything if the id were put in without a check.
    for (const char* nobody : {"", "*"}) EXPECT_FALSE(isOwn(user("7"), nobody)) << nobody;
}

TEST_P(SocialAccess, OnlyTheseReadEachDocument) {
    // An empty list of readers means nobody. Rita's chat document is open to the real members and
    // to herself, since it holds her request, but not to Gus. Mia's waiting lives are open to her
    // team and to those who have given one, which is why Fay is among the readers.
    const struct {
        DocumentPath path;
        std::string readers;
    } cases[] = {
        {user("mia"), "lea cole mia max rita gus fay sam ned"},
        {team(), "lea cole mia max rita gus fay sam ned"},
        {Paths::GetSpinJackpotUserRoot(), "lea cole mia max rita gus fay sam ned"},
        {chat("rita"), "lea cole mia max rita"},
        {mail("mia"), "lea cole mia max fay"},
        {friendsOf("mia"), "lea cole mia max rita gus fay sam"},
        {Paths::GetOldLBUser("mia"), ""},
        {Paths::GetGlobalChatUserDoc("mia"), ""},
    };
    // Asks for all nine people, so a reader too many is noticed as well as one too few. The blanks
    // around the list and the name make sure that a name is found as a whole word.
    for (const auto& each : cases)
        for (const std::string who : {"lea", "cole", "mia", "max", "rita", "gus", "fay", "sam", "ned"})
            EXPECT_EQ(reads(who, each.path), (" " + each.readers + " ").find(" " + who + " ") != std::string::npos)
                << who << " " << each.path.text();
}

TEST_P(SocialAccess, OnlyTheseWritesAreAllowed) {
    using enum MessageType;
    // Joining changes the team, the own record and the chat in one commit. With the stored 5 and
    // Sam's level of 20 the new score has to be 25. The team and the score are parameters, since
    // the same three writes must fail where the required level is 21.
    const auto joins = [](const std::string& id, int score) {
        return Batch()
            .update(team(id), members("gus,sam", score))
            .update(user("sam"), {{"TeamID", id}})
            .merge(chat("sam", id), {{"9", notice(JoinedTeamType, "sam")}});
    };
    // The score of 70 is the stored 90 without the 20 of the one who goes. The record loses its
    // team and says which team has removed the player. The caller passes the remaining list, so a
    // case can also leave in somebody or forget a co-leader.
    const auto removes = [](const std::string& id, const std::string& others) {
        return Batch()
            .update(team(), members(others, 70))
            .update(user(id), {{"TeamID", ""}, {"IsUserRemovedBytheLeader", "team:"}})
            .merge(chat(id), {{"9", notice(LeaveType, id)}});
    };
    // Beyond the writes of joining, the request has to vanish in the same commit. Otherwise it
    // would stay, and the leader could use it a second time after the player has left. The 110 are
    // the stored 90 and a level of 20.
    const auto admits = [](const std::string& id) {
        return Batch()
            .update(team(), members("lea,cole,mia,max,gus," + id, 110))
            .update(user(id), {{"TeamID", "team"}})
            .merge(chat(id), {{AskedAt, removed()}, {"9", notice(JoinedTeamType, id)}});
    };
    // Both lists get the other player and lose the request, and the chat is created with them. For
    // Mia the friendship with Fay is put in front, because her whole list is written and would
    // otherwise lose it. The document is always g, so another id in its field makes a chat with a
    // wrong name.
    const auto befriends = [](const std::string& a, const std::string& b, const std::string& id) {
        UserGameFriendsData first{{}, {{b, "g"}}}, second{{}, {{a, "g"}}};
        if (a == "mia") first.gameFriends.insert(first.gameFriends.begin(), {"fay", "f"});
        return Batch()
            .merge(friendsOf(a), FriendDocuments::fields(first))
            .merge(friendsOf(b), FriendDocuments::fields(second))
            .set(friendship("g"), FriendDocuments::fields(GameFriendshipData{id, {a, b}, 1, {}, {0, 0}}));
    };
    // Puts the request into both lists, as many times as asked for. Mia's list also has to repeat
    // what was there before. For Cole the requests that fill his list are added, so the new one is
    // the one above the limit.
    const auto asks = [](const std::string& from, int times) {
        std::vector<GameFriendRequest> asked(size_t(times), {from, "mia", 2}), open { {"mia", "sam", 1} };
        open.insert(open.end(), asked.begin(), asked.end());
        if (from == "cole")
            for (int i = 0; i < UserGameFriendsData::MostSent; i++) asked.push_back({"cole", std::to_string(i), 1});
        return Batch().merge(friendsOf("mia"), friends(open, {{"fay", "f"}})).merge(friendsOf(from), friends(asked));
    };
    // Makes notices at the times 10, 11 and so on. One fits a promotion and two don't, even though
    // both would have the right words.
    const auto promotes = [](int times) {
        FieldValues notices;
        for (int i = 0; i < times; i++) notices.insert({std::to_string(10 + i), notice(PromoteType, "mia")});
        return notices;
    };
    const Batch parts =
        Batch().merge(friendsOf("mia"), friends({{"mia", "sam", 1}})).merge(friendsOf("fay"), friends({}));
    // Without the chat's removal the two would no longer be friends but still have a place to
    // write, so parts alone has to fail. helps is incomplete in the same way: it marks Mia's
    // request as answered without giving her the life.
    const Batch partsWithChat = Batch(parts).remove(friendship("f"));
    const Batch helps = Batch().merge(chat("mia"), {{"6", HelpedByMax}});
    // Each batch is tried by all nine people, and writers names those for whom it has to pass. An
    // empty text means that even the most obvious candidate is refused. Many cases come in pairs
    // that differ in one detail, such as a life with and without its request, or one notice and
    // two. So when a rule is changed, the neighbours of a failing case usually show where its
    // limit lies. Batches are written as a game would send them, with all documents that belong
    // together.
    const struct {
        const char* what;
        Batch batch;
        std::string writers;
    } cases[] = {
        // ---- players
        {"their own record", Batch().update(user("mia"), {{"ReachLevel", 30}, {"Slogan", "hi"}}), "mia"},
        {"a number as the own team", Batch().update(user("mia"), {{"TeamID", 7}}), ""},
        {"a text as the time", Batch().update(user("mia"), {{"LastUpdateTime", "x"}}), ""},
        {"a record without room for others", Batch().update(user("mia"), {{"a", std::string(60'000, 'x')}}), ""},
        {"a list in a record", Batch().update(user("mia"), {{"a", Data::List{1, 2}}}), ""},
        {"no longer in a team that lists them",
         Batch().update(user("mia"), {{"TeamID", ""}, {"IsUserRemovedBytheLeader", "team:"}}), "lea cole mia"},
        {"in a team that doesn't list them", Batch().update(user("sam"), {{"TeamID", "team"}}), ""},
        {"back in a private team that still lists them", Batch().update(user("gus"), {{"TeamID", "team"}}), ""},
        {"a visit", Batch().update(user("mia"), {{"ViewedUsers", "sam"}, {"LastUpdateTime", 9}}), "mia sam"},
        {"a visit in a list of others", Batch().update(user("mia"), {{"ViewedUsers", "sam,max"}}), "mia max"},
        {"a visit and more", Batch().update(user("mia"), {{"ViewedUsers", "sam"}, {"Slogan", "x"}}), "mia"},
        {"a received life that nobody gives", Batch().update(user("mia"), {{"Request", increment(1)}}), "mia"},
        {"a received life",
         Batch(helps).update(user("mia"), {{"Request", increment(1)}}).merge(mail("mia"), {{"9", "max:max"}}), "max"},
        {"a received life and a guess at a hidden field",
         Batch(helps)
             .update(user("mia"), {{"Request", increment(1)}, {"FBProfilePicUrl", "https://example.com/old"}})
             .merge(mail("mia"), {{"9", "max:max"}}),
         ""},
        {"a received life and a guess who has given another",
         Batch(helps)
             .update(user("mia"), {{"Request", increment(1)}})
             .merge(mail("mia"), {{"9", "max:max"}, {"6", "fay:Fay"}}),
         ""},
        {"two received lives",
         Batch(helps).update(user("mia"), {{"Request", increment(2)}}).merge(mail("mia"), {{"9", "max:max"}}), ""},
        {"a player's document", Batch().remove(user("mia")), "mia"},
        // ---- teams
        {"founding a team", founds("sam", NewTeam), "sam"},
        {"founding a team that has a chat", founds("sam", EndedTeam), ""},
        {"founding a team whose id looks like another", founds("sam", NewTeam + "\u200B"), ""},
        {"founding a team with a letter in its id", founds("sam", "O" + NewTeam), ""},
        {"founding a team with a zero in front of its id", founds("sam", "0" + NewTeam), ""},
        {"founding a team with a long id", founds("sam", std::string(41, '7')), ""},
        {"founding a team that a search for the name 2024 shows first", founds("sam", "2024"), ""},
        {"founding a team without a badge", founds("sam", NewTeam, {{"TeamIcon", 0}}), ""},
        {"joining", joins("open", 25), "sam"},
        {"joining a team above their level", joins("hard", 25), ""},
        {"joining a team without a type, which looks public", joins("plain", 25), "sam"},
        {"joining a team that still lists the player, behind all others", joins("stale", 25), "sam"},
        {"joining only the list", Batch().update(team("open"), members("gus,sam", 25)), ""},
        {"joining a private team",
         Batch().update(team(), members("lea,cole,mia,max,gus,sam", 110)).update(user("sam"), {{"TeamID", "team"}}),
         ""},
        {"admitting who has asked", admits("rita"), "lea"},
        {"admitting who hasn't asked", admits("sam"), ""},
        {"admitting without removing the request",
         Batch().update(team(), members("lea,cole,mia,max,gus,rita", 110)).update(user("rita"), {{"TeamID", "team"}}),
         ""},
        {"admitting two at once",
         admits("rita")
             .update(team(), members("lea,cole,mia,max,gus,rita,fay", 130))
             .update(user("fay"), {{"TeamID", "team"}})
             .merge(chat("fay"), {{AskedAt, removed()}, {"9", notice(JoinedTeamType, "fay")}}),
         ""},
        {"admitting somebody as the heir of a team that the leader leaves at once",
         admits("rita")
             .update(team(), members("cole,mia,max,gus,rita", 110, {{"Leader", "cole"}}))
             .update(user("lea"), {{"TeamID", ""}}),
         ""},
        {"admitting somebody as the heir of a leader whose account ends at once",
         admits("rita").remove(saveMappings() / "lea"), ""},
        {"admitting somebody as the heir of a leader whom no game shows any more",
         admits("rita").set(user("lea"), {{"TeamID", "team"}}), ""},
        {"removing a member, or leaving", removes("max", "lea,cole,mia,gus"), "lea cole max"},
        {"removing the co-leader without demoting", removes("cole", "lea,mia,max,gus"), "lea cole"},
        {"removing the leader", removes("lea", "cole,mia,max,gus"), ""},
        {"removing only from the list", Batch().update(team(), members("lea,cole,mia,gus", 70)), ""},
        {"removing who has left", Batch().update(team(), members("lea,cole,mia,max", 90)),
         "lea cole mia max rita gus fay sam"},
        {"leaving and demoting the co-leader",
         Batch()
             .update(team(), members("lea,cole,max,gus", 70, {{"CoLeader", ""}}))
             .update(user("mia"), {{"TeamID", ""}}),
         ""},
        {"leaving a team to somebody else than the co-leader",
         Batch()
             .update(team(), members("mia,cole,max,gus", 70, {{"Leader", "mia"}}))
             .update(user("lea"), {{"TeamID", ""}}),
         ""},
        {"leaving a team to the co-leader, who reads that this is a demotion",
         Batch()
             .update(team(), members("cole,mia,max,gus", 70, {{"Leader", "cole"}, {"CoLeader", ""}}))
             .update(user("lea"), {{"TeamID", ""}})
             .merge(chat("cole"), {{"9", notice(DemoteType, "cole")}}),
         ""},
        {"emptying the own record, with a demotion of the one who leads then",
         Batch()
             .set(user("lea"), {{"TeamID", "team"}})
             .update(team(), {{"CoLeader", ""}})
             .merge(chat("cole"), {{"9", notice(DemoteType, "cole")}}),
         ""},
        {"deposing the leader", Batch().update(team(), {{"Leader", "cole"}}), ""},
        {"another co-leader", Batch().update(team(), {{"CoLeader", "mia"}}), "lea"},
        {"a co-leader from outside", Batch().update(team(), {{"CoLeader", "sam"}}), ""},
        {"the points of a team", Batch().update(team(), {{"TrmScore", 4}}), "lea cole mia max"},
        {"a help that nobody has given", Batch().update(team(), {{"Help", 1}}), ""},
        {"a long text as a counter", Batch().update(team(), {{"TrmScore", Long}}), ""},
        {"the sum of the levels", Batch().update(team(), {{"TeamScore", 80}}), "lea cole mia max rita gus fay sam"},
        {"another score", Batch().update(team(), {{"TeamScore", 81}}), ""},
        {"the time of a team, which then changes nothing", Batch().update(team(), {{"LastUpdateTime", 10}}),
         "lea cole mia max rita gus fay sam"},
        {"another order of the members", Batch().update(team(), {{"TeamUserIDs", "cole,lea,mia,max,gus"}}), ""},
        {"the team's name", Batch().update(team(), {{"TeamName", "New"}}), "lea"},
        {"a name that no screen can show", Batch().update(team(), {{"TeamName", Long}}), ""},
        {"a name that nobody sees", Batch().update(team(), {{"TeamName", ""}}), ""},
        {"the longest name", Batch().update(team(), {{"TeamName", times(6, "😀")}}), "lea"},
        {"a longer one than the form takes", Batch().update(team(), {{"TeamName", "Cooks of Rome"}}), ""},
        {"a description that is too short for the form", Batch().update(team(), {{"TeamDESC", "Cook"}}), ""},
        {"the id of another team", Batch().update(team(), {{"TeamID", "open"}}), ""},
        {"a field that no team has", Batch().update(team(), {{"a", 1}}), ""},
        {"deleting a team with members", Batch().remove(team()), ""},
        {"deleting a team without members", Batch().remove(team("open")), "lea cole mia max rita gus fay sam"},
        {"the roots of chats", Batch().set(Paths::GetLBTeamChatHistoryRoot("team"), {{"a", 1}}), ""},
        // ---- team chats
        {"a message", Batch().merge(chat("mia"), {{"9", "ChatType:hi"}}), "mia"},
        {"two messages at once", Batch().merge(chat("mia"), {{"9", "ChatType:hi"}, {"10", "ChatType:ho"}}), ""},
        {"a message from outside", Batch().merge(chat("sam"), {{"9", "ChatType:hi"}}), ""},
        {"a document without messages", Batch().merge(chat("sam", "new"), {}), ""},
        {"no change of another's messages", Batch().merge(chat("mia"), {}), "lea cole mia max"},
        {"asking to join", Batch().merge(chat("sam"), {{"9", notice(RequestToJoinTeamType, "sam")}}), "sam"},
        {"asking to join without a record, so that no game shows the request",
         Batch().remove(user("sam")).merge(chat("sam"), {{"9", notice(RequestToJoinTeamType, "sam")}}), ""},
        {"asking to join in the commit that ends the account",
         Batch().remove(saveMappings() / "sam").merge(chat("sam"), {{"9", notice(RequestToJoinTeamType, "sam")}}), ""},
        {"asking to join a public team",
         Batch().merge(chat("sam", "open"), {{"9", notice(RequestToJoinTeamType, "sam")}}), ""},
        {"asking to join twice", Batch().merge(chat("rita"), {{"9", notice(RequestToJoinTeamType, "rita")}}), ""},
        {"refusing a request", Batch().merge(chat("rita"), {{AskedAt, removed()}}), "lea"},
        {"two requests at once",
         Batch().merge(chat("sam"),
                       {{"8", notice(RequestToJoinTeamType, "sam")}, {"9", notice(RequestToJoinTeamType, "sam")}}),
         ""},
        {"a long message", Batch().merge(chat("mia"), {{"9", "ChatType:" + Long}}), ""},
        {"words behind a long type that doesn't exist",
         Batch().merge(chat("mia"), {{"9", std::string(2000, 'x') + ":ok"}}), ""},
        {"a message of letters that nobody sees", Batch().merge(chat("mia"), {{"9", "ChatType:ok" + Unseen}}), ""},
        {"a message that takes much room in JSON", Batch().merge(chat("mia"), {{"9", "ChatType:" + LongInJson}}), ""},
        {"words with an id", Batch().merge(chat("mia"), {{"9", "ChatType#12:hi"}}), "mia"},
        {"words with a long id", Batch().merge(chat("mia"), {{"9", "ChatType#" + std::string(2000, '0') + "1:hi"}}),
         ""},
        {"a text that is no message", Batch().merge(chat("mia"), {{"x", "ChatType:hi"}}), ""},
        {"a message that no game shows", Batch().merge(chat("mia"), {{"9", "HelpType:mia"}}), ""},
        {"an invitation, as in a private chat", Batch().merge(chat("mia"), {{"9", "RequestInviteToJoinTeam:open"}}),
         ""},
        {"a long sticker, which could push out messages",
         Batch().merge(chat("mia"), {{"9", "EmojiType:" + std::string(200, '0') + "1"}}), ""},
        {"a request for lives", Batch().merge(chat("mia"), {{"9", Asked}}), "mia"},
        {"a finished request, which the others' games would delete at once",
         Batch().merge(chat("mia"), {{"9", "RequestingHeartType:0/0/"}}), ""},
        {"a request that a single help would finish", Batch().merge(chat("mia"), {{"9", "RequestingHeartType:0/1/"}}),
         ""},
        {"a request with an invented help", Batch().merge(chat("mia"), {{"9", HelpedByMax}}), ""},
        {"a help without a life", helps, ""},
        {"a help", Batch(helps).merge(mail("mia"), {{"9", "max:max"}}), "max"},
        {"a gift", Batch().merge(chat("mia"), {{"9", "CookPassType:Coin/250/mia"}}), "mia"},
        {"an empty gift", Batch().merge(chat("mia"), {{"9", "CookPassType:Coin/0/mia"}}), ""},
        {"a gift in place of a text", Batch().merge(chat("mia"), {{"5", "CookPassType:Coin/250/mia"}}), ""},
        {"a claim", Batch().merge(chat("mia"), {{"8", "CookPassType:Coin/250/mia,max"}}), "max"},
        {"a larger gift", Batch().merge(chat("mia"), {{"8", "CookPassType:Coin/900/mia,max"}}), ""},
        {"another text in place of one", Batch().merge(chat("mia"), {{"5", "ChatType:bye"}}), ""},
        {"deleting a full request", Batch().merge(chat("mia"), {{"7", removed()}}), "lea cole mia max"},
        {"deleting an open request, which others may have answered with words",
         Batch().merge(chat("mia"), {{"6", removed()}}), ""},
        {"deleting the request of who has left", Batch().merge(chat("gus"), {{"6", removed()}}),
         "lea cole mia max gus"},
        {"deleting a message", Batch().merge(chat("mia"), {{"5", removed()}}), "lea"},
        {"taking back what was answered, by leaving the team",
         Batch().update(user("mia"), {{"TeamID", ""}}).remove(chat("mia")), ""},
        {"deleting the account with all messages", Batch().remove(user("mia")).remove(chat("mia")), "mia"},
        {"deleting a gift", Batch().merge(chat("mia"), {{"8", removed()}}), ""},
        {"deleting the gift of who has left", Batch().merge(chat("gus"), {{"8", removed()}}), "lea"},
        {"a notice of nothing", Batch().merge(chat("mia"), {{"9", notice(PromoteType, "mia")}}), ""},
        {"a notice of a change", Batch().update(team(), {{"CoLeader", "mia"}}).merge(chat("mia"), promotes(1)), "lea"},
        {"two notices, which could push out messages",
         Batch().update(team(), {{"CoLeader", "mia"}}).merge(chat("mia"), promotes(2)), ""},
        {"a notice in other words",
         Batch().update(team(), {{"CoLeader", "mia"}}).merge(chat("mia"), {{"9", "PromoteType:Send me your password"}}),
         ""},
        // ---- lives
        {"a life that nobody has asked for", Batch().merge(mail("mia"), {{"9", "max:Max"}}), ""},
        {"a friend's life that nobody has asked for", Batch().merge(mail("mia"), {{"9", "fay:Fay"}}), ""},
        {"a life in the second of a hidden one", Batch(helps).merge(mail("mia"), {{"6", "max:max"}}), "max"},
        {"a life from another", Batch(helps).merge(mail("mia"), {{"9", "lea:lea"}}), ""},
        {"taking a life", Batch().merge(mail("mia"), {{"5", removed()}}), "mia"},
        // ---- playmates
        {"a request", asks("max", 1), "max"},
        {"a request twice", asks("max", 2), ""},
        {"another time of a request", Batch().merge(friendsOf("mia"), friends({{"mia", "sam", 2}}, {{"fay", "f"}})),
         ""},
        {"more requests than the sender may have", asks("cole", 1), ""},
        {"a request to nobody",
         Batch()
             .merge(friendsOf("new"), friends({{"sam", "new", 2}}))
             .merge(friendsOf("sam"), friends({{"mia", "sam", 1}, {"sam", "new", 2}})),
         ""},
        {"an empty list of another player", Batch().merge(friendsOf("new"), friends({})), ""},
        {"a request in one list", Batch().merge(friendsOf("lea"), friends({{"max", "lea", 2}})), ""},
        {"a field beside the list", Batch().merge(friendsOf("fay"), {{"x", 1}}), ""},
        {"accepting a request", befriends("mia", "sam", "g"), "sam"},
        {"accepting a request that stays",
         befriends("mia", "sam", "g")
             .merge(friendsOf("mia"), friends({{"mia", "sam", 1}}, {{"fay", "f"}, {"sam", "g"}}))
             .merge(friendsOf("sam"), friends({{"mia", "sam", 1}}, {{"mia", "g"}})),
         ""},
        {"asking somebody who has asked before",
         Batch()
             .merge(friendsOf("mia"), friends({{"mia", "sam", 1}, {"sam", "mia", 2}}, {{"fay", "f"}}))
             .merge(friendsOf("sam"), friends({{"mia", "sam", 1}, {"sam", "mia", 2}})),
         ""},
        {"a request to a friend",
         Batch()
             .merge(friendsOf("mia"), friends({{"mia", "sam", 1}, {"fay", "mia", 2}}, {{"fay", "f"}}))
             .merge(friendsOf("fay"), friends({{"fay", "mia", 2}}, {{"mia", "f"}})),
         ""},
        {"a chat with another name", befriends("mia", "sam", "h"), ""},
        {"a friend who hasn't asked", befriends("cole", "max", "g"), ""},
        {"ending a friendship", partsWithChat, "mia fay"},
        {"ending a friendship without its chat", parts, ""},
        {"deleting the chat of friends", Batch().remove(friendship("f")), ""},
        {"ending a friendship in the own list", Batch().merge(friendsOf("mia"), friends({{"mia", "sam", 1}})), "mia"},
        {"deleting the friends", Batch().remove(friendsOf("mia")), "mia"},
        // ---- private chats
        {"a new chat of nobody", Batch().set(friendship("g"), talk({})), ""},
        {"a private message",
         Batch().merge(friendship("f"), talk({MiasText, FaysText, MiasRequest, {"fay", 13, 2, "x"}})), "fay"},
        {"two private messages at once",
         Batch().merge(friendship("f"),
                       talk({MiasText, FaysText, MiasRequest, {"fay", 13, 2, "x"}, {"fay", 14, 2, "y"}})),
         ""},
        {"a long private message",
         Batch().merge(friendship("f"), talk({MiasText, FaysText, MiasRequest, {"fay", 13, 2, Long}})), ""},
        {"a field beside the private chat", Batch().merge(friendship("f"), {{"x", 1}}), ""},
        {"a private message above those of the friend",
         Batch().merge(friendship("f"), talk({{"fay", 9, 2, "x"}, MiasText, FaysText, MiasRequest})), ""},
        {"changing a private message",
         Batch().merge(friendship("f"), talk({{"mia", 10, 2, "no"}, FaysText, MiasRequest})), ""},
        {"deleting a private message", Batch().merge(friendship("f"), talk({FaysText, MiasRequest})), ""},
        {"deleting a private request for a life", Batch().merge(friendship("f"), talk({MiasText, FaysText})), ""},
        {"private messages in another order", Batch().merge(friendship("f"), talk({MiasRequest, FaysText, MiasText})),
         ""},
        {"the same private message again",
         Batch().merge(friendship("f"), talk({MiasText, FaysText, MiasRequest, MiasText})), "mia"},
        {"a friend's help without a life", Batch().merge(friendship("f"), talk({MiasText, FaysText, MiasAnswered})),
         ""},
        {"a friend's help",
         Batch()
             .merge(friendship("f"), talk({MiasText, FaysText, MiasAnswered}))
             .merge(mail("mia"), {{"9", "fay:fay"}}),
         "fay"},
        {"another friendship's id",
         Batch().merge(friendship("f"), FriendDocuments::fields(GameFriendshipData{
                                            "g", {"mia", "fay"}, 1, {MiasText, FaysText, MiasRequest}, {0, 0}})),
         ""},
        {"a read mark", Batch().merge(friendship("f"), talk({MiasText, FaysText, MiasRequest}, {0, 11})), "fay"},
        {"adding a message", Batch().update(friendship("f"), FriendDocuments::added({"fay", 13, 2, "x"})), "fay"},
        {"adding a long message", Batch().update(friendship("f"), FriendDocuments::added({"fay", 13, 2, Long})), ""},
        {"adding a message of letters that nobody sees",
         Batch().update(friendship("f"), FriendDocuments::added({"fay", 13, 2, "ok" + Unseen})), ""},
        {"adding a message that takes much room in JSON",
         Batch().update(friendship("f"), FriendDocuments::added({"fay", 13, 2, LongInJson})), ""},
        {"an invitation to the own team",
         Batch().update(friendship("f"), FriendDocuments::added({"mia", 13, 13, "team"})), "mia"},
        {"an invitation to a team that may be founded later",
         Batch().update(friendship("f"), FriendDocuments::added({"mia", 13, 13, "later"})), ""},
        {"a request that has all its lives, so no chat shows it",
         Batch().update(friendship("f"), FriendDocuments::added({"mia", 13, 3, "0/0/"})), ""},
        {"adding a gift, as in a team",
         Batch().update(friendship("f"), FriendDocuments::added({"fay", 13, 10, "Coin/250/"})), ""},
        {"adding what is no message", Batch().update(friendship("f"), {{FriendDocuments::AddedMessage, "{"}}), ""},
        {"adding a friend's help",
         Batch()
             .update(friendship("f"), FriendDocuments::addedAnswer(MiasAnswered))
             .merge(mail("mia"), {{"9", "fay:fay"}}),
         "fay"},
        {"adding a friend's help without a life",
         Batch().update(friendship("f"), FriendDocuments::addedAnswer(MiasAnswered)), ""},
        {"adding an answer to nothing",
         Batch().update(friendship("f"), FriendDocuments::addedAnswer({"mia", 13, 3, "1/1/{1_fay:1},"})), ""},
        {"adding a read mark", Batch().update(friendship("f"), FriendDocuments::addedLastSeen("fay", 11)), "fay"},
        // ---- the rest
        {"the jackpot", Batch().set(Paths::GetSpinJackpotUserRoot(), {{"UserId", "sam"}, {"Time", 1}}), "sam"},
        {"a long jackpot", Batch().set(Paths::GetSpinJackpotUserRoot(), {{"UserId", "sam"}, {"DisplayName", Long}}),
         ""},
        {"old records", Batch().set(Paths::GetOldLBUser("mia"), {{"a", 1}}), ""},
        {"the global chat", Batch().set(Paths::GetGlobalChatUserDoc("mia"), {{"a", 1}}), ""},
    };
    for (const auto& each : cases)
        for (const std::string who : {"lea", "cole", "mia", "max", "rita", "gus", "fay", "sam", "ned"}) {
            actAs(who);
            const bool allowed = (" " + each.writers + " ").find(" " + who + " ") != std::string::npos;
            // A refused commit must leave the store as it was, so the next person can go on
            // without a reset. If one did change something, later results would be wrong too.
            const Reply reply = commit(*store, each.batch);
            // Others see just their own entries in a list of playmates, so the store can accept a
            // write there and ignore what isn't theirs. For a success that the table doesn't
            // expect, the stored lists are kept here, before reset puts back the start.
            const std::string lists = reply && !allowed ? listsOf(each.batch) : "";
            if (reply) reset();
            // What others write there without naming themselves has no effect.
            if (!lists.empty() && lists == listsOf(each.batch)) continue;
            EXPECT_EQ(reply.error, allowed ? Error::None : Error::Denied)
                << who << ": " << each.what << " " << reply.text;
        }
}

TEST_P(SocialAccess, TheWinnerOfTheJackpotHasWonJustNow) {
    actAs("sam");
    const DocumentPath path = Paths::GetSpinJackpotUserRoot();
    const Date now = Date::now();
    // One time is in the distant past and the other 300 days ahead. Neither is refused, as the
    // clock of a device may be wrong, but the store puts its own time in place of both.
    for (const int64_t time : {int64_t(1), (now + Span::days(300)).ticks}) {
        ASSERT_TRUE(commit(*store, Batch().set(path, {{"UserId", "sam"}, {"DisplayName", "Mia"}, {"Time", time}})));
        const Document winner = get(path).second;
        // The commit says "Mia", but name and portrait are taken from Sam's own record. Nobody can
        // win in the name of another.
        EXPECT_EQ(winner["DisplayName"], "sam");
        EXPECT_EQ(winner["AvtarPic"], 0);
        EXPECT_LT(std::abs(winner["Time"].asInt() - now.ticks), Span::days(1).ticks) << time;
    }
}

TEST_P(SocialAccess, AFullChatLosesOnlyItsOldestMessages) {
    std::vector<GameFriendChatData> chat;
    // The chat is filled to its limit with both players in turn, so one more message needs a
    // place.
    for (int i = 0; i < int(GameFriendshipData::LongestChat); i++) chat.push_back({i % 2 ? "fay" : "mia", i, 2, "hi"});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendship("f"), talk(chat))));
    chat.push_back({"fay", 1000, 2, "new"});
    auto withoutOldest = chat, withoutAnother = chat;
    withoutOldest.erase(withoutOldest.begin());
    // This version drops the eleventh message instead of the first. It has the right length and
    // still has to be refused, or a player could remove single words of the other. It is tried
    // first, while the stored chat still has the state that both versions are made from.
    withoutAnother.erase(withoutAnother.begin() + 10);
    actAs("fay");
    EXPECT_EQ(commit(*store, Batch().merge(friendship("f"), talk(withoutAnother))).error, Error::Denied);
    EXPECT_EQ(commit(*store, Batch().merge(friendship("f"), talk(withoutOldest))).error, Error::None);

    // A game of today sends just the new message and leaves it to the store to make room. Field
    // AddedMessage must not be left in the document afterwards, so a single field is expected.
    EXPECT_EQ(commit(*store, Batch().update(friendship("f"), FriendDocuments::added({"fay", 1000, 2, "!"}))).error,
              Error::None);
    const Document stored = get(friendship("f")).second;
    EXPECT_EQ(stored.fields.map().size(), 1U) << "earlier games know only the whole chat";
    const auto talked = FriendDocuments::friendship(stored);
    ASSERT_TRUE(talked);
    EXPECT_EQ(talked->gameFriendChatDatas.size(), GameFriendshipData::LongestChat);
    EXPECT_EQ(talked->gameFriendChatDatas.back().chatMessage, "!");
}

/// Otherwise an answer would belong to another question.
TEST_P(SocialAccess, AFullChatOfTwoFriendsLosesItsBeginning) {
    constexpr int Words = int(MessageType::ChatType), Request = int(MessageType::RequestingHeartType);
    std::vector<GameFriendChatData> chat;
    // Each text is its own number, so the comparison below shows which message is gone. Fay writes
    // one in five and Mia the others, so the first messages to go belong to both players.
    for (int i = 0; i < int(GameFriendshipData::LongestChat); i++)
        chat.push_back({i % 5 ? "mia" : "fay", i + 1, Words, std::to_string(i)});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendship("f"), talk(chat))));
    // Throws if the chat can't be read, so it may be used just after actAs has chosen one of the
    // two friends.
    const auto now = [&] { return FriendDocuments::friendship(get(friendship("f")).second).value(); };
    const std::pair<const char*, int> sent[] = {{"mia", Request}, {"fay", Words}, {"mia", Words}, {"fay", Words}};
    for (const auto& [who, type] : sent) {
        actAs(who);
        // A changed game leaves out the oldest message, and gives its time to the new one.
        GameFriendshipData written = now();
        written.gameFriendChatDatas.erase(written.gameFriendChatDatas.begin());
        FieldValues changed = FriendDocuments::added({who, chat[0].chatTime, type, "0/1/"});
        // merge adds what changed doesn't have yet. The commit thus holds the new message and,
        // beside it, a whole chat without the oldest one, as if two ways of writing were mixed.
        // The store must not lose a second message because of that.
        changed.merge(FriendDocuments::fields(written));
        ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), changed)));
        const auto stored = now().gameFriendChatDatas;
        chat.erase(chat.begin());
        // The time is taken from the store, because the one that was sent belongs to the oldest
        // message and can't be kept. All else is predicted: the first message goes and the new one
        // stands at the end, whatever type it has and whoever sends it.
        chat.push_back({who, stored.back().chatTime, type, "0/1/"});
        EXPECT_EQ(stored, chat) << who << type;
    }
}

/// No chat shows them when the team has ended. But Mia can still answer all that Fay has asked in a day.
TEST_P(SocialAccess, InvitationsPushOutNoWords) {
    // The chat holds 300 words first, then invitations up to the last 48 places, and requests for
    // lives in those. It is full, so the new message has to push something out.
    constexpr int Words = 300, Requests = 48, Length = int(GameFriendshipData::LongestChat);
    std::vector<GameFriendChatData> chat;
    for (int i = 0; i < Length; i++) {
        if (i < Words)
            chat.push_back({i % 2 ? "fay" : "mia", i + 1, int(MessageType::ChatType), "hi"});
        else if (i < Length - Requests)
            chat.push_back({"fay", i + 1, int(MessageType::RequestInviteToJoinTeam), "open"});
        else
            chat.push_back({"fay", i + 1, int(MessageType::RequestingHeartType), "0/1/"});
    }
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendship("f"), talk(chat))));
    actAs("mia");
    ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), FriendDocuments::added({"mia", 1000, 2, "hi"}))));
    const auto stored = FriendDocuments::friendship(get(friendship("f")).second)->gameFriendChatDatas;
    // All words and the new one are left, and all 48 requests too. These make 349, so the limit of
    // 360 shows that nearly all of the invitations are gone and not just the one whose place was
    // needed.
    EXPECT_EQ(std::ranges::count(stored, "hi", &GameFriendChatData::chatMessage), Words + 1);
    EXPECT_EQ(std::ranges::count(stored, "0/1/", &GameFriendChatData::chatMessage), Requests);
    EXPECT_LT(stored.size(), 360U);
}

TEST_P(SocialAccess, AFriendDoesNotFillAChatWithRequestsForLives) {
    // Sends a request with the present time and tells whether it was accepted. It can be repeated,
    // as the store finds a time for each one.
    const auto asks = [&] {
        const int64_t now = Date::now().unixSeconds();
        const GameFriendChatData request{"fay", now, int(MessageType::RequestingHeartType), "0/1/"};
        return bool(commit(*store, Batch().update(friendship("f"), FriendDocuments::added(request))));
    };
    actAs("fay");
    // The first three pass and the next two don't. Refused ones don't count, and Mia hasn't
    // answered in between.
    for (int requests = 0; requests < 5; requests++) EXPECT_EQ(asks(), requests < 3);

    // These replace the whole chat, so the three requests from above are gone. The new ones are
    // answered and lie more than five hours ahead. They must not be taken for recent ones, or Fay
    // couldn't ask until the clock has caught up.
    std::vector<GameFriendChatData> old;  // as an earlier server stored them from a device whose clock was ahead
    for (int i = 0; i < 3; i++)
        old.push_back(
            {"fay", Date::now().unixSeconds() + 20'000 + i, int(MessageType::RequestingHeartType), "1/1/{1_mia:5},"});
    // The operator can write these times, while a player's commit would have them corrected.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendship("f"), talk(old))));
    EXPECT_TRUE(asks());
}

/// "Yes" would answer what is above the request.
TEST_P(SocialAccess, BlanksTakeBackNoRequest) {
    // The answer "Yes" belongs to the request above it. If the chat lost its first message, the
    // answer would stand under nothing or under something else.
    std::vector<GameFriendChatData> chat{{"fay", 1, 3, "0/1/"}, {"mia", 2, 2, "Yes"}};
    for (int i = 0; i < 100; i++) chat.push_back({"fay", 3 + i, 3, "0/1/"});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendship("f"), talk(chat))));
    actAs("fay");
    // JSON allows blanks behind a value, so the text is valid and very long. If its length were
    // counted as the length of the message, the store would drop old messages to make room. It has
    // to measure the message after reading it: 102 messages become 103.
    const std::string message = toJson(GameFriendChatData{"fay", 1000, 2, "!"}) + std::string(300'000, ' ');
    ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), {{FriendDocuments::AddedMessage, message}})));
    const auto stored = FriendDocuments::friendship(get(friendship("f")).second)->gameFriendChatDatas;
    EXPECT_EQ(stored.size(), chat.size() + 1);
}

TEST_P(SocialAccess, WhoGetsNoAnswerRemovesOnlyOwnMessages) {
    // The first case has 500 messages of one letter, the second 215, most of them with 500
    // letters. Such a letter takes four bytes, so a long message has 2'000 and the chat more than
    // 200'000. The first meets a limit on the number and the second one on the size.
    const struct {
        int talked, unanswered, letters;
    } cases[] = {{340, 160, 1}, {100, 115, 500}};  // many messages, or long ones
    for (const auto& [talked, unanswered, letters] : cases) {
        std::string words;
        for (int i = 0; i < letters; i++) words += "😀";
        std::vector<GameFriendChatData> chat;
        for (int i = 0; i < talked; i++) chat.push_back({i % 2 ? "mia" : "fay", i + 1, 2, "talked"});
        // The first message of Fay's row answers what was said before, so it is part of the talk.
        // Those behind it are what she has added without getting an answer, and they alone may go.
        chat.push_back({"fay", 900, 2, "answer"});
        for (int i = 1; i < unanswered; i++) chat.push_back({"fay", 900 + i, 2, words});
        ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendship("f"), talk(chat))));
        actAs("fay");
        for (const size_t padding : {0, 0, 0, 300'000}) {
            FieldValues added = FriendDocuments::added({"fay", 2'000, 2, words});
            // Adds blanks behind the JSON of the message. Three commits have none and the last has
            // 300'000, which must not cost the others their place.
            for (auto& [field, value] : added) value.data = value.data.text() + std::string(padding, ' ');
            ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), added)));
        }
        const auto left = FriendDocuments::friendship(get(friendship("f")).second)->gameFriendChatDatas;
        // Four messages were added, so fewer than four more means that some were dropped. The
        // counts below then show that none of these belonged to the talk and that the first answer
        // is still there.
        EXPECT_LT(left.size(), chat.size() + 4);
        for (const auto& [text, count] : {std::pair("talked", talked), {"answer", 1}})
            EXPECT_EQ(std::ranges::count(left, text, &GameFriendChatData::chatMessage), count) << text << letters;
    }
}

TEST_P(SocialAccess, StrangersWhoClaimAGiftAndLeaveKeepNoMemberFromIt) {
    std::string gift = "CookPassType:Coin/250/mia";
    // The claims come from 100 ids that aren't in the team, as if players had joined, taken the
    // gift and left. If a gift could have just so many claims, Max would come too late.
    for (int stranger = 0; stranger < 100; stranger++) gift += "," + std::to_string(1'000'000 + stranger);
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().merge(chat("mia"), {{"8", gift}})));
    actAs("max");
    ASSERT_TRUE(commit(*store, Batch().merge(chat("mia"), {{"8", gift + ",max"}})));
    // With Max's claim the store also removes those who aren't members. His commit had to send
    // them back, since a claim may be added but the others not changed.
    EXPECT_EQ(get(chat("mia")).second["8"], "CookPassType:Coin/250/mia,max");
}

/// Each game in the team would delete the finished requests, one after the other. Notices would push out all else.
TEST_P(SocialAccess, AMemberHasOnlyAFewRequestsGiftsAndNotices) {
    using enum MessageType;
    std::vector<std::string> texts{"RequestingHeartType:0/0/", "CookPassType:Coin/250/max"};
    // There are six kinds of texts that nobody has typed: a finished request, a gift and four
    // notices. The loop gives 150 of each, in turn and second by second.
    for (const MessageType type : {PromoteType, DemoteType, JoinedTeamType, LeaveType})
        texts.push_back(notice(type, "max"));
    FieldValues messages{{"5", "ChatType:hi"}};
    for (int time = 1000; time < 1900; time++)
        messages.insert({std::to_string(time), texts[size_t(time) % texts.size()]});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(chat("max"), messages)));
    actAs("max");
    // A single harmless message is enough to make the store tidy up what was there before.
    ASSERT_TRUE(commit(*store, Batch().merge(chat("max"), {{"6", "ChatType:ho"}})));
    const Data::Map left = get(chat("max")).second.fields.map();
    // The words at 5 and 6 stay, and of the 900 others the newest 60, which are those from 1840 to
    // 1899. As the texts take turns, that makes ten of each kind.
    EXPECT_EQ(left.size(), 62U);
    EXPECT_TRUE(left.contains("5") && left.contains("1840") && left.contains("1899"));

    // Others get coins for each, so deleting one makes no room for the next.
    actAs("lea");
    // A member may ask for lives twice and give six gifts in a certain time. The operator removes
    // each one at once, so the store can't count what is in the chat but has to remember what was
    // sent.
    for (const auto& [text, most] : {std::pair(Asked, 2), std::pair(std::string("CookPassType:Coin/250/lea"), 6)}) {
        int posted = 0;
        while (posted < 10 && commit(*store, Batch().merge(chat("lea"), {{"7", text}}))) {
            posted++;
            // The message may have been stored under another time than 7, so its name is read
            // back. Lea's document has no other message, which makes the first one the right one.
            // The loop ends at ten even if there were no limit.
            const std::string time = get(chat("lea")).second.fields.map().begin()->first;
            ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().merge(chat("lea"), {{time, removed()}})));
        }
        EXPECT_EQ(posted, most) << text;
    }
}

/// Games start again when a document that they have read has another version. On a slow line, whoever could give it one
/// all the time would keep others from changing it.
TEST_P(SocialAccess, WhoChangesNothingGivesNoNewVersion) {
    // This is Mia's list with the keys in another order than toJson writes them. As a text it
    // differs from the stored one, but it says the same, so a comparison of texts wouldn't be
    // enough.
    const std::string list = R"({"gameFriends":[{"friendshipUniqueID":"f","userID":"fay"}],"gameFriendRequests":)"
                             R"([{"sentToUser":"sam","sentFromUser":"mia","requestDateTime":1}]})";
    const std::string talked = R"({"lastSeenMessageTime":[0,0],"gameFriendChatDatas":[)" + toJson(MiasText) + "," +
                               toJson(FaysText) + "," + toJson(MiasRequest) +
                               R"(],"friendshipUniqueID":"f","friendshipStartDateTime":1,"friendIds":["mia","fay"]})";
    const struct {
        const char *what, *who;
        DocumentPath document;
        FieldValues fields;
    } cases[] = {
        {"nothing", "sam", friendsOf("mia"), {}},
        {"the same in another order", "sam", friendsOf("mia"), {{FriendDocuments::DocumentGameFriendsData, list}}},
        {"a chat in another order", "fay", friendship("f"), {{FriendDocuments::DocumentGameFriendShipData, talked}}},
        {"what one has written", "gus", chat("gus"), {{"6", Asked}}},
        {"the own record", "mia", user("mia"), {{"ReachLevel", 20}}},
    };
    // The fixture's photo address can no longer be written, and the store would remove it with the
    // next change. It is emptied first, so that repeating the level really changes nothing.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(user("mia"), {{"FBProfilePicUrl", ""}})));
    for (const auto& each : cases) {
        actAs(each.who);
        const Document before = get(each.document).second;
        EXPECT_TRUE(commit(*store, Batch().merge(each.document, each.fields))) << each.what;
        // The version is what other commits are compared with. It has to stay although the commit
        // was accepted, and in some of the cases the writer sees just a part of the document.
        EXPECT_EQ(get(each.document).second.version, before.version) << each.what;
    }
}

TEST_P(SocialAccess, AMessageFromTheFutureIsStoredAsSentNow) {
    // Three hours are more than a clock that is a little fast would explain. The largest 64-bit
    // number is used as well, since adding one second to it would overflow.
    const int64_t now = Date::now().unixSeconds(), later = now + 3 * 3600;
    // As earlier versions may have stored them.
    const FieldValues early = talk({{"fay", later - 1, 2, "0"},
                                    MiasText,
                                    FaysText,
                                    MiasRequest,
                                    {"mia", INT64_MAX, 2, "1"},
                                    {"mia", later, 2, "2"}},
                                   {INT64_MAX, 0});
    ASSERT_TRUE(commit(
        *bothStores.operatorClient(),
        Batch()
            .merge(friendship("f"), early)
            .merge(chat("mia"), {{std::to_string(later), "ChatType:1"}, {std::to_string(INT64_MAX), "ChatType:2"}})));
    actAs("mia");
    // These two commits have nothing to do with the wrong times. Any change by a player is the
    // occasion on which the store corrects what else it finds in the document.
    ASSERT_TRUE(commit(*store, Batch().update(chat("mia"), {{"7", removed()}})));
    ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), FriendDocuments::addedLastSeen("mia", later))));
    const Data::Map fields = get(chat("mia")).second.fields.map();
    const std::vector<std::pair<std::string, Data>> messages(fields.begin(), fields.end());
    // Mia had four messages, got two and has deleted the one at 7, which leaves five. The map
    // sorts names as texts, so the corrected times with ten digits and a 1 in front come before
    // "5", "6" and "8". That is why the two are expected at the first places.
    ASSERT_EQ(messages.size(), 5U);
    EXPECT_EQ(messages[0].second, "ChatType:1") << "in the order of their times";
    EXPECT_EQ(messages[1].second, "ChatType:2");
    // The time is limited to the present with a minute to spare for the correction of several
    // messages. The two still need different times, as one would otherwise replace the other.
    EXPECT_LE(numberIn<int64_t>(messages[1].first), now + 60);

    const auto talked = FriendDocuments::friendship(get(friendship("f")).second);
    ASSERT_TRUE(talked);
    ASSERT_EQ(talked->gameFriendChatDatas.size(), 6U);
    EXPECT_LE(talked->gameFriendChatDatas[5].chatTime, now + 60);
    // The order within the chat has to survive the correction, so the later message gets the later
    // time. The read mark was ahead too and must not leave Mia's own messages unread.
    EXPECT_LT(talked->gameFriendChatDatas[4].chatTime, talked->gameFriendChatDatas[5].chatTime);
    EXPECT_EQ(talked->GetNewMessagesCount("mia"), 0) << "she has seen what she wrote";
}

/// Fay would like to have said something long ago, or in the second up to which Mia has read.
TEST_P(SocialAccess, ANewPrivateMessageGetsNoOldTime) {
    // Both have read up to second 12, the time of Mia's request. A message of Fay's that got this
    // time or an earlier one would never be shown to Mia as new.
    const int64_t now = Date::now().unixSeconds(), lastRead = MiasRequest.chatTime;
    for (const char* reader : {"mia", "fay"}) {
        actAs(reader);
        ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), FriendDocuments::addedLastSeen(reader, lastRead))));
    }
    const auto chat = [&] { return FriendDocuments::friendship(get(friendship("f")).second).value(); };
    int written = 0;
    int64_t newest = now - 50;
    for (const bool writesWholeChat : {false, true})  // as earlier games do
        for (const int64_t time : {now - 60 - written, now - 300 * 24 * 3600, lastRead}) {
            const GameFriendChatData message{"fay", time, 2, std::to_string(++written)};
            GameFriendshipData whole = chat();
            whole.gameFriendChatDatas.push_back(message);
            // A game that writes the whole chat also sets Fay's own mark to the time it has
            // chosen. If the store moves the message, it has to move this mark with it.
            whole.lastSeenMessageTime[1] = time;
            const FieldValues fields =
                writesWholeChat ? FriendDocuments::fields(whole) : FriendDocuments::added(message);
            ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), fields)));
            const GameFriendshipData stored = chat();
            const int64_t storedTime = stored.gameFriendChatDatas.back().chatTime;
            // A time within the last three minutes is kept as it is. Older ones are replaced, and
            // the replacement has to be behind all that was stored before, so newest is carried on
            // from one message to the next.
            if (time > now - 180) {
                EXPECT_EQ(storedTime, time) << "sent again after an outage";
            } else {
                EXPECT_GT(storedTime, newest) << message.chatMessage;
                newest = storedTime;
            }
            if (time != lastRead) EXPECT_EQ(stored.lastSeenBy("fay"), storedTime);
            // Mia hasn't read anything since, so each message raises her count by one. A message
            // with an old time would be missing from it.
            EXPECT_EQ(stored.GetNewMessagesCount("mia"), written);
        }
    EXPECT_EQ(chat().gameFriendChatDatas[0], MiasText) << "what was there stays";

    for (const char* who : {"mia", "fay"}) {
        actAs(who);
        newest = chat().gameFriendChatDatas.back().chatTime;
        // Now 30 seconds ago isn't accepted either, though it is recent, because each time the
        // other player has written something later. An answer would otherwise slip in above what
        // it follows.
        const GameFriendChatData message{who, now - 30, 2, "Yes"};
        ASSERT_TRUE(commit(*store, Batch().update(friendship("f"), FriendDocuments::added(message))));
        EXPECT_GT(chat().gameFriendChatDatas.back().chatTime, newest) << "the other one has written since";
    }
}

/// Earlier games also read the chat before they end a friendship.
TEST_P(SocialAccess, AFriendWhoGoesOnWritingCanBeRemoved) {
    actAs("mia");
    std::vector<Document> known;
    // These are the versions from before Fay writes again. Mia's commit names all three as known,
    // and the chat's is out of date by then.
    for (const DocumentPath& path : {friendsOf("mia"), friendsOf("fay"), friendship("f")})
        known.push_back(get(path).second);
    actAs("fay");
    EXPECT_TRUE(commit(*store, Batch().update(friendship("f"), FriendDocuments::added({"fay", 13, 2, "Stay!"}))));
    actAs("mia");
    std::optional<Reply> reply;
    // In other cases an outdated version means a conflict. Here the chat is just deleted and its
    // contents don't matter, so the commit has to pass at the first try. Otherwise Fay could stay
    // her friend by writing without a pause.
    store->commit(owner,
                  Batch()
                      .merge(friendsOf("mia"), friends({{"mia", "sam", 1}}))
                      .merge(friendsOf("fay"), friends({}))
                      .remove(friendship("f")),
                  known, [&](const Reply& answer) { reply = answer; });
    ASSERT_TRUE(bothStores.stepUntil([&] { return reply.has_value(); }));
    EXPECT_TRUE(*reply) << reply->text;
}

/// Strangers could ask for friendship and withdraw that all the time, and many playmates could leave one after the
/// other. Games read the list before they change it.
TEST_P(SocialAccess, StrangersAndFormerPlaymatesAreInNoPlaymatesWay) {
    const GameFriendRequest ritas{"rita", "mia", 1}, guss{"gus", "mia", 1};
    const GameFriend fay{"fay", "f"};
    // The three commits are built from the state in which Rita has asked and Fay is a friend. Each
    // stands for another relation to the list: removal and acceptance rewrite it, while words
    // leave it alone and just rely on Fay being in it.
    const Batch removal = Batch().merge(friendsOf("mia"), friends({ritas})),
                words = Batch().update(friendship("f"), FriendDocuments::added({"mia", 13, 2, "Only for Fay"})),
                acceptance =
                    Batch()
                        .merge(friendsOf("mia"), friends({}, {fay, {"rita", "new"}}))
                        .merge(friendsOf("rita"), friends({}, {{"mia", "new"}}))
                        .set(friendship("new"),
                             FriendDocuments::fields(GameFriendshipData{"new", {"rita", "mia"}, 1, {}, {0, 0}}));
    // meanwhile is Mia's list when her commit arrives and after is what has to be stored. The
    // store takes what the commit changes compared with the list that was read, and applies it to
    // the present one. For example, with requests of Rita and Gus, an acceptance of Rita leaves
    // that of Gus. There is a conflict just if the entry that the commit is about has changed: the
    // request is withdrawn, or f is now the chat with Sam.
    const struct {
        const char* what;
        UserGameFriendsData meanwhile;
        Batch commit;
        Error error;
        UserGameFriendsData after;
    } cases[] = {
        {"a removal, another request", {{ritas, guss}, {fay}}, removal, Error::None, {{ritas, guss}, {}}},
        {"a removal, a request is withdrawn", {{}, {fay}}, removal, Error::None, {}},
        {"words, another request", {{ritas, guss}, {fay}}, words, Error::None, {{ritas, guss}, {fay}}},
        {"words, Sam has Fay's place", {{ritas}, {{"sam", "f"}}}, words, Error::Conflict, {{ritas}, {{"sam", "f"}}}},
        {"an acceptance, another request",
         {{ritas, guss}, {fay}},
         acceptance,
         Error::None,
         {{guss}, {fay, {"rita", "new"}}}},
        {"an acceptance, Fay leaves", {{ritas}, {}}, acceptance, Error::None, {{}, {{"rita", "new"}}}},
        {"an acceptance, Sam comes",
         {{ritas}, {fay, {"sam", "s"}}},
         acceptance,
         Error::None,
         {{}, {fay, {"sam", "s"}, {"rita", "new"}}}},
        {"words, Sam comes", {{ritas}, {fay, {"sam", "s"}}}, words, Error::None, {{ritas}, {fay, {"sam", "s"}}}},
        {"an acceptance, the request is withdrawn", {{}, {fay}}, acceptance, Error::Conflict, {{}, {fay}}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        reset();
        const auto operators = bothStores.operatorClient();
        ASSERT_TRUE(
            commit(*operators,
                   Batch().set(friendsOf("mia"), friends({ritas}, {fay})).set(friendsOf("rita"), friends({ritas}))));
        actAs("mia");
        const Document known = get(friendsOf("mia")).second;
        // Rita's list has to agree with Mia's, so her request is there or gone in both. Otherwise
        // the case would test a contradiction and not a change.
        const bool hasAsked = each.meanwhile.hasRequest(ritas);
        ASSERT_TRUE(commit(*operators, Batch()
                                           .set(friendsOf("mia"), FriendDocuments::fields(each.meanwhile))
                                           .set(friendsOf("rita"), hasAsked ? friends({ritas}) : friends({}))));
        Batch batch = each.commit;
        // Tells the store on which field of the list the commit depends. Words don't write the
        // list at all, so without this the store couldn't know that they are meant for the friend
        // whom Mia saw.
        batch.dependsOn(known.path, {FriendDocuments::DocumentGameFriendsData});
        std::optional<Reply> reply;
        store->commit(owner, batch, {known}, [&](const Reply& answer) { reply = answer; });
        ASSERT_TRUE(bothStores.stepUntil([&] { return reply.has_value(); }));
        EXPECT_EQ(reply->error, each.error) << reply->text;
        // Compared as JSON and read as the operator, since Mia's own view is no proof of what is
        // stored.
        EXPECT_EQ(toJson(*FriendDocuments::friends(stored(friendsOf("mia")))), toJson(each.after));
    }
}

/// Max would like another question to stand above Mia's answer.
TEST_P(SocialAccess, AnAnswerKeepsItsQuestion) {
    const int64_t now = Date::now().unixSeconds();
    // Writes into the document of the sender, so a question by Max and an answer by Mia are in
    // different documents. The store has to compare the times across both.
    const auto writes = [&](const std::string& who, int64_t time, const std::string& text) {
        actAs(who);
        EXPECT_TRUE(commit(*store, Batch().merge(chat(who), {{std::to_string(time), "ChatType:" + text}}))) << text;
    };
    // The time is the name of the field, so a message is found by its text and the texts have to
    // be unique. 0 means that it isn't there, which fails each of the comparisons below.
    const auto timeOf = [&](const std::string& text) {
        for (const char* who : {"max", "mia"}) {
            const Document messages = get(chat(who)).second;
            if (!messages.exists()) continue;
            for (const auto& [time, value] : messages.fields.map())
                if (value == "ChatType:" + text) return numberIn<int64_t>(time).value_or(0);
        }
        return int64_t(0);
    };
    // Nobody has written since, so a message that is two minutes late keeps its time. Mia's answer
    // a minute later does so too.
    writes("max", now - 120, "Shall we go on?");
    EXPECT_EQ(timeOf("Shall we go on?"), now - 120) << "sent again after an outage";
    writes("mia", now - 60, "Yes");
    EXPECT_EQ(timeOf("Yes"), now - 60);
    // These times are before, at or long before Mia's answer, or ahead of the real time. None may
    // be stored as it is if it isn't behind all messages so far.
    const struct {
        const char* text;
        int64_t time;
    } late[] = {{"above the answer", now - 90},
                {"in the same second", now - 60},
                {"an hour late", now - 3600},
                {"from a fast clock", now + 50},
                {"after a fast clock", now + 10}};
    int64_t newest = timeOf("Yes");
    for (const auto& [text, time] : late) {
        writes("max", time, text);
        EXPECT_GT(timeOf(text), newest) << text;
        newest = timeOf(text);
        // Mia answers with the very second of the question, and this answer has to move behind it.
        // Her game can't choose a better time if it has just read the question.
        writes("mia", newest, std::string("answer to what was ") + text);
        newest = timeOf(std::string("answer to what was ") + text);
    }
    // Five rounds and a clock that is 50 seconds fast may push the times ahead by 70 seconds at
    // most. Without a limit, the chat would run ever further away from the real time.
    EXPECT_LE(newest, now + 70);
}

TEST_P(SocialAccess, WhoWritesMuchTakesBackNoQuestionAndNoGift) {
    const int64_t now = Date::now().unixSeconds();
    const std::string gift = "CookPassType:" + PassGift{RewardType::Coin, PassGift::MostCoins, {"max"}}.text();
    std::string words;
    // The sign takes four bytes, so a message has 2'000 and the 40 below have 80'000. That is more
    // than the 64'000 which the document may have.
    for (int i = 0; i < 500; i++) words += "\U0001D11E";  // drawn on top of each other, as a single clef
    const auto at = [&](int64_t seconds) { return std::to_string(now + seconds); };
    // Replaces the document, adds one long message as Max and checks what holds in both calls: the
    // size is within its limit, the gift and the notice from more than a day ago are there, and so
    // are the latest words. at counts in seconds from now, so -90'000 is 25 hours ago.
    const auto writes = [&](const FieldValues& before) {
        EXPECT_TRUE(commit(*bothStores.operatorClient(), Batch().set(chat("max"), before)));
        actAs("max");
        EXPECT_TRUE(commit(*store, Batch().merge(chat("max"), {{at(0), "ChatType:" + words}})));
        const Document left = stored(chat("max"));
        EXPECT_LE(left.fields.toJson().size(), 64'000u);
        EXPECT_EQ(left[at(-90'000)], gift);
        EXPECT_EQ(left[at(-89'500)], notice(MessageType::JoinedTeamType, "max"));
        EXPECT_EQ(left[at(-1)], "ChatType:" + words);
        return left;
    };
    FieldValues messages{{at(-90'000), gift},
                         {at(-89'500), notice(MessageType::JoinedTeamType, "max")},
                         {at(-89'000), "ChatType:what he said yesterday"},
                         {at(-300), "RequestingHeartType:" + LifeRequest().text()},
                         {at(-200), "EmojiType:3"},
                         {at(-100), "ChatType#7:Do you like our new team?"}};
    for (int i = 1; i <= 40; i++) messages.emplace(at(-i), "ChatType:" + words);
    const Document left = writes(messages);
    // Of 47 messages one is gone, and the rest of the room comes from shortening. Max's question
    // at -100 has become a mere ellipsis but keeps its place, so an answer of Mia's can't seem to
    // belong to what stands above it. Requests and stickers are short and stay.
    EXPECT_EQ(left.fields.map().size(), 46u);
    EXPECT_EQ(left[at(-300)], "RequestingHeartType:" + LifeRequest().text());
    EXPECT_EQ(left[at(-200)], "EmojiType:3");
    EXPECT_EQ(left[at(-100)], "ChatType:…");

    // Now the number is the problem: a thousand short messages come on top. The document is cut to
    // 1'000 fields, again without losing the gift or the notice.
    for (int i = 0; i < 1'000; i++) messages.emplace(at(-2'000 + i), "ChatType:a");
    EXPECT_EQ(writes(messages).fields.map().size(), 1'000u);
}

TEST_P(SocialAccess, WhatIsSentWhileALeaderClearsTheChatStays) {
    int64_t now = Date::now().unixSeconds();
    // Says something in the next second and returns the sender's document as it is right
    // afterwards. The time is counted up by hand, so two messages can't fall into the same second.
    const auto say = [&](const std::string& who, const std::string& text) {
        actAs(who);
        EXPECT_TRUE(commit(*store, Batch().merge(chat(who), {{std::to_string(now++), "ChatType:" + text}})));
        return get(chat(who)).second;
    };
    // The leader's game works with these two documents, each of which has just the first message.
    // What is said afterwards is unknown to it.
    const std::vector<Document> read{say("max", "Hello"), say("mia", "Hi")};
    say("max", "Who brings the cake?");
    say("mia", "I do!");
    actAs("lea");
    for (const Document& sender : read) {  // as games do, one after the other
        // Deletes by naming the messages that were read and not by removing the documents. That is
        // why later messages stay. isTalkIn leaves out requests and gifts, which clearing the chat
        // doesn't touch.
        FieldValues talk;
        for (const auto& [time, text] : sender.fields.map())
            if (isTalkIn(text)) talk.emplace(time, removed());
        EXPECT_TRUE(commit(*store, Batch().update(sender.path, talk)));
    }
    std::vector<Data> left;
    for (const char* who : {"max", "mia"})
        std::ranges::copy_if(std::views::values(get(chat(who)).second.fields.map()), std::back_inserter(left),
                             isTalkIn);
    EXPECT_EQ(left, (std::vector<Data>{"ChatType:Who brings the cake?", "ChatType:I do!"}));
}

TEST_P(SocialAccess, WhoAsksToComeBackKeepsAllMessages) {
    FieldValues messages;
    // The 20 messages of 3'000 letters come close to the size that the document may have. Gus
    // isn't in the team any more, and his request is the one thing that he may write.
    for (int i = 0; i < 20; i++) messages.insert({std::to_string(1'700'000'000 + i), "ChatType:" + Long});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(chat("gus"), messages)));
    actAs("gus");
    const Document before = get(chat("gus")).second;
    const std::string request = notice(MessageType::RequestToJoinTeamType, "gus");
    ASSERT_TRUE(commit(*store, Batch().merge(chat("gus"), {{"1700000020", request}})));
    Document after = get(chat("gus")).second;
    EXPECT_TRUE(hasRequestToJoin(after, Date::now()));
    // The request is found by its text, because the store may have given it another time. Without
    // it, the document has to be the same as before.
    std::erase_if(after.fields.map(), [&](const auto& message) { return message.second == request; });
    EXPECT_EQ(after.fields, before.fields);
}

/// Otherwise nobody else in the team could help, and get the coins for it.
TEST_P(SocialAccess, AMemberAnswersARequestOnceADay) {
    const Date now = Date::now();
    // Each life needs a time of its own, or a refusal could come from two lives with the same name
    // rather than from the second help.
    int64_t life = 10;
    const auto helps = [&](int day) {
        return bool(commit(*store, Batch()
                                       .merge(chat("mia"), {{"6", withHelp("max", now + Span::days(day))}})
                                       .merge(mail("mia"), {{std::to_string(life++), "max:max"}})));
    };
    // The day in a help is set by the device, from three days behind to three ahead. After any
    // first help, all five second ones have to fail. The store therefore goes by its own clock and
    // by what it knows of the helper, not by the days in the text.
    for (const int first : {-3, 0, 3}) {  // by the clock of the device
        actAs("max");
        EXPECT_TRUE(helps(first)) << first;
        for (const int second : {-3, -1, 0, 1, 3}) EXPECT_FALSE(helps(second)) << first << " " << second;
        reset();
    }
}

/// The store adds only to numbers, and games read none below 0 or over a million.
TEST_P(SocialAccess, AMemberWithAnImpossibleCountGetsLives) {
    constexpr int Most = 1'000'000;
    const std::pair<Data, int> cases[] = {{"x", 0}, {"7", 7},  {-5, 0},     {2 * Most, Most}, {INT64_MAX, Most},
                                          {1.5, 0}, {true, 0}, {Data(), 0}, {Most, Most}};
    // The count is written once by Mia herself, where the store can correct it at once, and once
    // by the operator, where it stays wrong until the next change.
    for (const auto& [written, count] : cases)
        for (const bool isOld : {false, true}) {
            const Batch spoils = Batch().update(user("mia"), {{"Request", written}, {"Help", written}});
            actAs("mia");
            ASSERT_TRUE(commit(isOld ? *bothStores.operatorClient() : *store, spoils));
            // A change to another field is the occasion for the correction. The text "7" is read
            // as 7, while a fraction, a truth value, a null or a negative number becomes 0.
            ASSERT_TRUE(commit(*store, Batch().update(user("mia"), {{"Slogan", "hi"}})));
            EXPECT_EQ(stored(user("mia"))["Help"], count) << written.toJson();
            actAs("max");
            EXPECT_TRUE(commit(*store, Batch()
                                           .merge(chat("mia"), {{"6", HelpedByMax}})
                                           .update(user("mia"), {{"Request", increment(1)}})
                                           .merge(mail("mia"), {{"9", "max:max"}})))
                << written.toJson();
            // Max's help adds one to the corrected number: "7" becomes 8 and "x" becomes 1. At a
            // million it stays a million, and the help is accepted all the same, so a full count
            // doesn't stop others from helping.
            EXPECT_EQ(stored(user("mia"))["Request"], std::min(count + 1, Most)) << written.toJson();
            reset();
        }
}

TEST_P(SocialAccess, ALifeComesInTheNameOfItsGiverAndNow) {
    const Batch helps = Batch().merge(chat("mia"), {{"6", HelpedByMax}});
    // Max's game proposes a time half a minute ahead and a name of its choice: none, that of the
    // leader or a very long one. None of that may reach Mia.
    const std::string chosen = std::to_string(Date::now().unixSeconds() + 30);
    for (const std::string& name : {std::string(), std::string("Lea"), Long}) {
        actAs("max");
        ASSERT_TRUE(commit(*store, Batch(helps).merge(mail("mia"), {{chosen, "max:" + name}}))) << name;
        const Data::Map fields = stored(mail("mia")).fields.map();
        // Two lives were there and one is new. It carries the name from Max's record, and the one
        // he gave before keeps its old spelling, as just the new entry is corrected.
        ASSERT_EQ(fields.size(), 3U);
        EXPECT_FALSE(fields.contains(chosen)) << "games take two lives with the same time for one";
        EXPECT_EQ(fields.at("5"), "max:Max") << "an older one stays as it is";
        EXPECT_EQ(std::ranges::count(fields, Data("max:max"), &Data::Map::value_type::second), 1) << name;
        reset();
    }
}

/// Games couldn't remove what has such a name.
TEST_P(SocialAccess, AnImpossibleTimeIsStoredAsNow) {
    const Date now = Date::now();
    // A number is the name of the message, so it has to be written in the usual way. A zero in
    // front, a minus sign and zero itself aren't names that a game would produce again from the
    // number it has read.
    for (const auto& [who, time] : {std::pair("max", "07"), std::pair("lea", "-7"), std::pair("cole", "0")}) {
        actAs(who);
        ASSERT_TRUE(commit(*store, Batch()
                                       .merge(chat("mia"), {{"6", withHelp(who, now)}})
                                       .merge(mail("mia"), {{time, who + std::string(":") + who}})));
        ASSERT_TRUE(commit(*store, Batch().merge(chat(who), {{time, "ChatType:hi"}})));
        EXPECT_FALSE(stored(mail("mia")).fields.has(time)) << time;
        EXPECT_FALSE(get(chat(who)).second.fields.has(time)) << time;
        EXPECT_EQ(get(chat(who)).second.fields.map().size(), 1U);
    }
    // Two lives from the start and three new ones. The three may well be stored within the same
    // second, so the store also has to give them different times.
    EXPECT_EQ(stored(mail("mia")).fields.map().size(), 5U);
}

/// Ned says that he is Mia.
TEST_P(SocialAccess, NobodyFindsOutHiddenFields) {
    // The field is written by the operator so that it is there for certain. Mia sees it, and Ned,
    // who claims to be her with another key, gets the same view as Sam.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(user("mia"), {{"Bought", 7}})));
    for (const std::string who : {"mia", "sam", "ned"}) {
        actAs(who);
        EXPECT_EQ(get(user("mia")).second.fields.has("Bought"), who == "mia") << who;
    }
}

/// Their ids can be guessed, and would tell when somebody finds a playmate.
TEST_P(SocialAccess, APrivateChatLooksMissingToOthers) {
    for (const std::string who : {"mia", "fay", "sam", "ned"}) {
        actAs(who);
        // The answer to others has to be the same as for a chat that doesn't exist, error or not.
        // Just the two friends are told that there is one.
        const auto [reply, found] = get(friendship("f"));
        EXPECT_EQ(found.exists(), who == "mia" || who == "fay") << who;
        EXPECT_EQ(bool(reply), bool(get(friendship("missing")).first)) << who;
    }
}

/// Others see only the day on which Mia has played. Max helps her, and adds so much to the time that it may overflow.
/// Nothing is stored, because a document is missing.
TEST_P(SocialAccess, AnOverflowTellsNoHiddenNumber) {
    // The sum stays within 64 bits with 98, which gives one less than the largest number, and
    // passes it with 100. The last write needs a document that doesn't exist, so the commit fails
    // in both cases. The text of the answer must not tell the two apart, or Max could find the
    // exact time by trying.
    const auto answer = [&](int64_t time) {
        EXPECT_TRUE(commit(*bothStores.operatorClient(), Batch().update(user("mia"), {{"LastUpdateTime", time}})));
        actAs("max");
        return commit(*store, Batch()
                                  .merge(chat("mia"), {{"6", HelpedByMax}})
                                  .merge(mail("mia"), {{"9", "max:max"}})
                                  .update(user("mia"), {{"Request", 2}, {"LastUpdateTime", increment(INT64_MAX - 99)}})
                                  .update(saveDocuments("max") / "TruckDoc_1", {{"a", 1}}))
            .text;
    };
    EXPECT_EQ(answer(98), answer(100));
}

/// Tournaments have the opponents whose members have played last and won most, and playmates are sorted by the same
/// time.
TEST_P(SocialAccess, NobodyHidesATeamOrItsMembersBehindOthers) {
    const int64_t now = Date::now().unixSeconds();
    // Mia's 30 points are from today. Cole's 5'000 are dated 20 days ahead and so can't have been
    // won yet, which is why the team's right score is 30.
    ASSERT_TRUE(
        commit(*bothStores.operatorClient(),
               Batch()
                   .update(user("mia"), {{"TrmScrore", 30}, {"TrmScoreDate", Date::now().midnight().ticks}})
                   .update(user("cole"), {{"TrmScrore", 5000}, {"TrmScoreDate", (Date::now() + Span::days(20)).ticks}})
                   .update(team(), {{"TrmScore", 30}})));
    actAs("max");
    // Max tries to set the score and the time of the team to 0. The commit passes, since a game
    // may know no better, but the score stays at what the members have won.
    ASSERT_TRUE(commit(*store, Batch().update(team(), {{"TrmScore", 0}, {"LastUpdateTime", 0}})));
    // A help is one of the few occasions on which Max may write to Mia's record. The time that he
    // sets is more than eleven days ahead and has to be replaced by the present one.
    ASSERT_TRUE(commit(*store, Batch()
                                   .merge(chat("mia"), {{"6", HelpedByMax}})
                                   .update(user("mia"), {{"Request", 2}, {"LastUpdateTime", now + 1'000'000}})
                                   .merge(mail("mia"), {{"9", "max:max"}})));
    EXPECT_EQ(stored(team())["TrmScore"], 30);
    // Here the stored score is too low and Max writes the right one. This has to pass, so the
    // store compares with the members' points and not just with the old score.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(team(), {{"TrmScore", 0}, {"LastUpdateTime", 0}})));
    ASSERT_TRUE(commit(*store, Batch().update(team(), {{"TrmScore", 30}}))) << "before a game counts it";
    for (const DocumentPath& path : {team(), user("mia")})
        EXPECT_NEAR(double(stored(path)["LastUpdateTime"].asInt()), double(now), 60) << path.text();
    actAs("sam");
    // The stored time is exact to the second, but Sam isn't in the team. He gets a multiple of
    // 86'400 seconds, which is a midnight.
    EXPECT_EQ(get(team()).second["LastUpdateTime"].asInt() % (24 * 60 * 60), 0) << "others get only the day";
}

/// They see how many lives each player has given, and would learn who the player's playmates are.
TEST_P(SocialAccess, OthersSeeOnlyTheLivesThatTheyHaveGiven) {
    // Asks by query and by path and expects that either both or none find something. The version
    // is returned with the fields, because a version that changes would also tell that something
    // has happened.
    const auto seenBy = [&](const std::string& who) {
        actAs(who);
        std::optional<std::vector<Document>> found;
        store->find(owner, Query(mail("mia")), [&](const Reply&, const auto& documents) { found = documents; });
        EXPECT_TRUE(bothStores.stepUntil([&] { return found.has_value(); }));
        const Document seen = get(mail("mia")).second;
        EXPECT_EQ(found->size(), size_t(seen.exists())) << who;
        return std::pair(seen.fields.toJson(), seen.version);
    };
    EXPECT_EQ(seenBy("mia").first, R"({"5":"max:Max","6":"fay:Fay"})");
    EXPECT_EQ(seenBy("max").first, R"({"5":"max:Max"})");
    const auto fays = seenBy("fay"), leas = seenBy("lea");
    EXPECT_EQ(fays.first, R"({"6":"fay:Fay"})");
    // Lea has given nothing and sees exactly what she would see of a missing document: no fields
    // and version 0.
    EXPECT_EQ(leas, std::pair(Data().toJson(), int64_t(0)));

    actAs("max");  // whose game takes the second of Fay's life for a free one
    // Fay's life at second 6 is hidden from Max, so his game can't avoid it. The store puts his
    // life at another time instead of refusing it or replacing hers, and three lives are there
    // afterwards. Fay's and Lea's views stay the same as before, including their versions.
    ASSERT_TRUE(commit(*store, Batch().merge(chat("mia"), {{"6", HelpedByMax}}).merge(mail("mia"), {{"6", "max:"}})));
    EXPECT_EQ(stored(mail("mia")).fields.map().size(), 3U);
    EXPECT_EQ(seenBy("fay"), fays) << "also the version";
    EXPECT_EQ(seenBy("lea"), leas);
}

/// Strangers could follow whom a player befriends. But games write back another's list with their own entry.
TEST_P(SocialAccess, PlayersSeeOnlyTheirOwnEntriesInAnothersList) {
    // Returns another player's list as the given caller sees it. Sam finds the request between him
    // and Mia, Fay the friendship with her, and Lea none of the entries.
    const auto listOf = [&](const std::string& who, const std::string& owner) {
        actAs(who);
        return toJson(FriendDocuments::friends(get(friendsOf(owner)).second).value());
    };
    const GameFriendRequest asked{"mia", "sam", 1};
    const GameFriend fay{"fay", "f"};
    EXPECT_EQ(listOf("mia", "mia"), toJson(UserGameFriendsData{{asked}, {fay}}));
    EXPECT_EQ(listOf("sam", "mia"), toJson(UserGameFriendsData{{asked}, {}}));
    EXPECT_EQ(listOf("fay", "mia"), toJson(UserGameFriendsData{{}, {fay}}));
    EXPECT_EQ(listOf("lea", "mia"), toJson(UserGameFriendsData()));

    actAs("sam");
    EXPECT_NE(get(friendsOf("mia")).second.version, get(friendsOf("sam")).second.version)
        << "the version of a common commit would name the other player";

    UserGameFriendsData full{{asked}, {fay}};
    // Fills the list up to the most friends that a player may have, each with the same
    // recognizable id of a chat.
    while (full.gameFriends.size() < UserGameFriendsData::MostFriends)
        full.gameFriends.push_back({"friend" + std::to_string(full.gameFriends.size()), "secret"});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(friendsOf("mia"), FriendDocuments::fields(full))));
    actAs("lea");
    const Document seen = get(friendsOf("mia")).second;
    const std::string text = seen.fields.toJson();
    // Lea's game has to know that Mia can't take another friend, so the entries are counted but
    // have no names. Their number is right and the text holds none of the four words.
    EXPECT_EQ(FriendDocuments::friends(seen)->gameFriends.size(), full.gameFriends.size()) << "games count them";
    for (const char* name : {"fay", "friend1", "secret", "sam"}) EXPECT_EQ(text.find(name), std::string::npos) << name;
    // A game writes the list back as it has read it, here with entries that say nothing. The store
    // has to accept that and keep the real ones.
    EXPECT_TRUE(commit(*store, Batch().merge(seen.path, {{FriendDocuments::DocumentGameFriendsData,
                                                          seen[FriendDocuments::DocumentGameFriendsData]}})));
    EXPECT_EQ(stored(friendsOf("mia"))[FriendDocuments::DocumentGameFriendsData], toJson(full))
        << "what others don't see stays";
}

/// Games of earlier versions delete only the record.
TEST_P(SocialAccess, WhoChangesOnlyTheRecordLeavesTheTeam) {
    // Commits as the given player and returns the team as it is afterwards. The steps build on
    // each other: the team loses one member at a time until nobody is left.
    const auto leaves = [&](const std::string& who, const Batch& batch) {
        actAs(who);
        EXPECT_TRUE(commit(*store, batch));
        return get(team()).second;
    };
    const auto deletes = [&](const std::string& who) { return leaves(who, Batch().remove(user(who))); };
    const Document left = leaves("lea", Batch().update(user("lea"), {{"TeamID", ""}}));
    // The record alone was changed, and the store has adapted the team to it. Three members of
    // level 20 make 60, and the co-leader leads. When Cole goes as well there is no co-leader, and
    // Mia, who comes next in the list, takes over.
    EXPECT_EQ(left["TeamUserIDs"], "cole,mia,max") << "Gus had left before";
    EXPECT_EQ(left["Member"], 3);
    EXPECT_EQ(left["TeamScore"], 60);
    EXPECT_EQ(left["Leader"], "cole");
    EXPECT_EQ(deletes("cole")["Leader"], "mia");
    Batch others;  // many teams in which she was before
    // There are many more documents than a commit would usually touch. Leaving or deleting has to
    // work for a player with a long history, too.
    for (int i = 0; i < 400; i++) others.set(chat("mia", std::to_string(i)), {{"5", "ChatType:hi"}});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), others));
    // Writes a record that has nothing but the team, then leaves the team, then deletes record and
    // chat. None of the three may remove what Mia has said, as long as her account exists.
    leaves("mia", Batch().set(user("mia"), {{"TeamID", "team"}}));
    leaves("mia", Batch().update(user("mia"), {{"TeamID", ""}}));
    leaves("mia", Batch().remove(user("mia")).remove(chat("mia")));
    EXPECT_EQ(stored(chat("mia"))["5"], "ChatType:hi") << "an answer would seem to belong to the question above it";
    EXPECT_TRUE(isStored(user("mia"))) << "no game would show whose words these are";
    EXPECT_FALSE(isStored(Paths::getPayingMessages("mia"))) << "her gift was there before";
    // Without the mapping the account itself is gone, and now chat and record have to go with it.
    // When Max, the last member, deletes his record, the team ends as well.
    leaves("mia", Batch().remove(saveMappings() / "mia"));
    EXPECT_FALSE(isStored(chat("mia")) || isStored(user("mia"))) << "the account has ended";
    EXPECT_FALSE(deletes("max").exists());
}

/// Otherwise, a stranger could read a public team's chat every day, and nobody would know.
TEST_P(SocialAccess, TheChatSaysWhoHasVisitedTheTeamUntilTheAccountEnds) {
    const auto operators = bothStores.operatorClient();
    // Gus has to be a real member, or the team would end as soon as Sam leaves. Two players of
    // level 20 make the 40 with which she joins.
    ASSERT_TRUE(commit(*operators, Batch().update(user("gus"), {{"TeamID", "open"}})));
    actAs("sam");
    ASSERT_TRUE(commit(*store, Batch()
                                   .update(team("open"), members("gus,sam", 40))
                                   .update(user("sam"), {{"TeamID", "open"}})
                                   .merge(chat("sam", "open"), {{"9", notice(MessageType::JoinedTeamType, "sam")}})));
    // This is what a game sends to delete a player. It is used twice, before and after the
    // operator has removed the record.
    const Batch deletes = Batch().remove(user("sam")).remove(chat("sam", "open"));
    ASSERT_TRUE(commit(*store, deletes));
    // The team no longer lists her, but the chat has the notices of her coming and going, and her
    // record is kept so that her name can be shown with them.
    EXPECT_EQ(stored(team("open"))["TeamUserIDs"], "gus");
    EXPECT_EQ(stored(chat("sam", "open")).fields.map().size(), 2U) << "she has joined, and left";
    EXPECT_EQ(stored(user("sam"))["DisplayName"], "sam");

    ASSERT_TRUE(commit(*operators, Batch().remove(user("sam"))));
    EXPECT_FALSE(isStored(user("sam")));
    // Repeating the deletion must not bring back a record that the operator has removed. Removing
    // the mapping then takes the notices away as well.
    ASSERT_TRUE(commit(*store, deletes));
    EXPECT_FALSE(isStored(user("sam"))) << "an operator has deleted it";
    ASSERT_TRUE(commit(*store, Batch().remove(saveMappings() / "sam")));
    EXPECT_FALSE(isStored(chat("sam", "open")) || isStored(user("sam")));
}

TEST_P(SocialAccess, WhoEmptiesTheRecordLeavesTheTeamButNotTheGift) {
    const struct {
        const char* what;
        std::string player, team;
        Batch batch;
        bool endsAccount = false;
    } cases[] = {{"a member", "max", "team", Batch().set(user("max"), {{"TeamID", "team"}})},
                 {"the leader", "lea", "team", Batch().set(user("lea"), {{"TeamID", "team"}})},
                 {"with the account", "cole", "team",
                  Batch().set(user("cole"), {{"TeamID", "team"}}).remove(saveMappings() / "cole"), true}};
    for (const auto& [what, player, teamId, batch, endsAccount] : cases) {
        SCOPED_TRACE(what);
        reset();
        // The gift is the only message in this document. If the document is still there
        // afterwards, the gift has outlived the membership. It goes just when the mapping is
        // removed in the same commit.
        ASSERT_TRUE(commit(*bothStores.operatorClient(),
                           Batch().set(chat(player, teamId), {{"8", "CookPassType:Coin/250/" + player}})));
        actAs(player);
        ASSERT_TRUE(commit(*store, batch));
        EXPECT_NE(isStored(chat(player, teamId)), endsAccount);
        const Document left = stored(team(teamId));
        // The team must not list the player or be led by him, and his record must not name it. The
        // three are checked together, because a state where just one has changed would be a
        // contradiction.
        EXPECT_EQ(std::ranges::count(splitIds(textOf(left["TeamUserIDs"])), player), 0);
        EXPECT_NE(left["Leader"], player);
        EXPECT_NE(stored(user(player))["TeamID"], teamId);
    }
}

/// Old invitations would lead to the new team. Whoever has written in the ended one may have deleted the account.
TEST_P(SocialAccess, NobodyFoundsATeamWithTheIdOfAnother) {
    const auto canFound = [&](const std::string& who) {
        actAs(who);
        return bool(commit(*store, founds(who, NewTeam)));
    };
    const DocumentPath chatRoot = Paths::GetLBTeamChatHistoryRoot(NewTeam);
    // A team can end when its founder deletes the record, when the account ends, or when a game
    // deletes all the documents itself. The last batch names even the root of the chat, which
    // could be the one trace of the team.
    const Batch endings[] = {
        Batch().remove(user("sam")), Batch().remove(saveMappings() / "sam"),
        Batch().remove(user("sam")).remove(team(NewTeam)).remove(chatRoot).remove(chat("sam", NewTeam)),  // as games do
    };
    for (const Batch& ends : endings) {
        reset();
        ASSERT_TRUE(canFound("sam"));
        ASSERT_TRUE(commit(*store, ends));
        ASSERT_FALSE(isStored(team(NewTeam)) || isStored(chat("sam", NewTeam)));
        actAs("fay");
        // Fay may ask for the root's deletion and gets no error, but the id has to stay taken. If
        // this really removed the trace, she could found the team right afterwards.
        ASSERT_TRUE(commit(*store, Batch().remove(chatRoot)));
        EXPECT_FALSE(canFound("fay"));
    }
}

/// Games don't show the words of a player whose record is missing or shows nothing. An answer to them would seem to
/// belong to the question above. Earlier versions may have left any record. COMMITS=100000 makes a longer run.
TEST_P(SocialAccess, NoRecordHidesWhatItsPlayerHasSaid) {
    const char* const wanted = std::getenv("COMMITS");
    const int commits = wanted ? std::atoi(wanted) : bothStores.isEmbedded() ? 3'000 : 20;
    // The text nearly fills a record, as 60'000 letters are refused in the table above. Adding
    // anything to such a record may then fail for lack of room, which is one way in which a
    // player's name could get lost.
    const std::string photo = "https://lh3.googleusercontent.com/a", full(59'950, 'x');
    const std::vector<std::pair<std::string, Data>> fields{
        {"TeamID", "team"},          {"TeamID", ""},        {"TeamID", "plain"},
        {"DisplayName", "\u2003"},   {"DisplayName", full}, {"TeamQuestPrefsDatastring", "x"},
        {"GoogleProfileUrl", photo}, {"ReachLevel", 0},     {"ReachLevel", 5},
        {"Slogan", Data::List{"a"}}, {"TeamTrmScore", 5},   {"TeamTrmScoreDate", Span::days(9).ticks}};
    // In the first two a field can be shown to others, and in the third the name is a list, so it
    // can't be read as a text. All three have the same words in the chat.
    const std::vector<FieldValues> first{{{"TeamID", "team"}, {"DisplayName", "Mia"}},
                                         {{"TeamID", "team"}, {"TeamQuestPrefsDatastring", "x"}},
                                         {{"TeamID", "team"}, {"DisplayName", Data::List{"Mia"}}}};
    const auto operators = bothStores.operatorClient();
    Random random;
    std::string before;
    for (int i = 0; i < commits; i++) {
        // Four commits follow each other from one start, so states that take several steps are
        // reached as well. before then holds just the commits of this start, and a failure can be
        // repeated from it.
        if (i % 4 == 0) {
            ASSERT_TRUE(commit(*operators, Batch()
                                               .set(user("mia"), random.pick(first))
                                               .set(chat("mia"), {{"5", "ChatType:hi"}})
                                               .merge(team(), members("lea,cole,mia,max,gus", 90))
                                               .set(team("plain"), members("gus", 5, {{"Leader", "gus"}}))));
            before = "";
        }
        FieldValues written;
        for (int n = random.range(0, 4); n > 0; n--) {
            const auto& [name, value] = random.pick(fields);
            // A name may be drawn twice, and then the later value counts. One in ten is a removal
            // instead of a value.
            written.insert_or_assign(name, random.chance(.1f) ? removed() : FieldValue(value));
        }
        Batch batch;
        batch.writes.push_back({Batch::Kind(random.range(0, 4)), user("mia"), written});
        if (batch.writes[0].kind == Batch::Kind::Remove) batch.writes[0].fields.clear();
        if (random.chance(.2f)) batch.remove(chat("mia"));
        // A record that names another team is accepted just if that team lists the player in the
        // same commit. Without this, these draws would all be refused and test nothing.
        if (const auto named = written.find("TeamID"); named != written.end() && named->second.data == "plain")
            batch.update(team("plain"), members("gus,mia", 5));
        const bool isRemoved = random.chance(.2f), hasAccount = random.chance(.3f);
        // In a fifth of the cases the leader removes Mia instead, and what was drawn before is
        // dropped. The commit then has to come from Lea.
        if (isRemoved) batch = Batch().update(user("mia"), {{"TeamID", ""}, {"IsUserRemovedBytheLeader", "team:"}});
        const std::string who = isRemoved ? "lea" : "mia";
        store->actAs({who, {}, who});
        // With an account Mia may show a photo, and without one it is taken out. So both ways are
        // needed to reach the records in which the photo is all that could be seen.
        if (hasAccount) store->actAs({who, {{"Facebook", who, who}}, who});
        // Refused commits are no failure here. The question is what the accepted ones leave
        // behind.
        if (!commit(*store, batch)) continue;
        before += "\n" + toMessage(batch).toJson().substr(0, 300);

        actAs("max");
        // Max's view counts, not the stored record. Apart from the team there must be something to
        // show, and the words in the chat have to be there still.
        Data::Map shown = get(user("mia")).second.fields.map();
        shown.erase("TeamID");
        ASSERT_FALSE(shown.empty()) << before;
        ASSERT_EQ(stored(chat("mia"))["5"], "ChatType:hi") << before;
    }
}

TEST_P(SocialAccess, ATeamFindsWhoHasLeftItButNobodyElse) {
    // The points are dated today, so they belong to the present event. The name is built from the
    // team and the day, and the game of a teammate looks for it to find those who have left.
    const FieldValues won{{"TeamTrmScore", 5}, {"TeamTrmScoreDate", Date::now().midnight().ticks}};
    const std::string name = WonForTeam::nameOf("team", Date::now());
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(user("mia"), won)));
    actAs("lea");
    ASSERT_TRUE(commit(*store, Batch().update(user("mia"), {{"TeamID", ""}, {"IsUserRemovedBytheLeader", "team:"}})));
    actAs("sam");
    // Sam writes the same text into his own record, first as an update and then into a new one.
    // Both commits pass, but he hasn't won anything for the team and must not appear among those
    // who left it.
    ASSERT_TRUE(commit(*store, Batch().update(user("sam"), {{"LastTreasureTeam", name}})));
    ASSERT_TRUE(commit(*store, Batch().remove(user("sam"))));
    ASSERT_TRUE(commit(*store, Batch().set(user("sam"), {{"DisplayName", "Sam"}, {"LastTreasureTeam", name}})));
    std::vector<std::string> found;
    store->find(owner, Query(Paths::GetLBDataPath()).equal("LastTreasureTeam", name),
                [&](const Reply&, const auto& documents) {
                    for (const Document& document : documents) found.push_back(document.id());
                });
    ASSERT_TRUE(bothStores.stepUntil([&] { return !found.empty(); }));
    // The store itself has written the field into Mia's record when Lea removed her, as no commit
    // here names it for her. It can be searched for but isn't shown, as the next line checks.
    EXPECT_EQ(found, std::vector<std::string>{"mia"});
    EXPECT_FALSE(get(user("mia")).second.fields.has("LastTreasureTeam")) << "on no screen";
}

/// Games find the network's friends by it, which no server's provider names.
TEST_P(SocialAccess, AServerTellsNobodyElseWhoAPlayerIsOnTheSocialNetwork) {
    const Data id = "10001234567890";
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(user("mia"), {{"FBUserID", id}})));
    for (const char* who : {"mia", "max", "fay", "sam"}) {
        actAs(who);
        // An embedded store hands out the field to everybody, a server just to the player. Both
        // ways of reading have to agree, so the query by name is tried as well as the path.
        const bool isTold = who == std::string("mia") || GetParam() == StoreKind::Embedded;
        EXPECT_EQ(get(user("mia")).second["FBUserID"], isTold ? id : Data()) << who;
        std::vector<Document> found;
        store->find(owner, Query(Paths::GetLBDataPath()).equal("DisplayName", "mia"),
                    [&](const Reply&, const auto& documents) { found = documents; });
        ASSERT_TRUE(bothStores.stepUntil([&] { return !found.empty(); })) << who;
        EXPECT_EQ(found[0]["FBUserID"], isTold ? id : Data()) << who;
    }
}

/// Earlier games take some blanks for a name.
TEST_P(SocialAccess, WhoHasABlankNameJoinsATeamWithAnEarlierGame) {
    // This is a wide blank that some games don't recognize as one. The notice repeats it as the
    // name, and the commit has to pass although nobody could see it, because the player can't know
    // what is wrong.
    const std::string blank = "\u2003";
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(user("sam"), {{"DisplayName", blank}})));
    actAs("sam");
    EXPECT_TRUE(commit(*store, Batch()
                                   .update(team("open"), members("gus,sam", 25))
                                   .update(user("sam"), {{"TeamID", "open"}})
                                   .merge(chat("sam", "open"), {{"9", notice(MessageType::JoinedTeamType, blank)}})));
}

/// Its leader could answer as soon as the player has left the team.
TEST_P(SocialAccess, WhoJoinsATeamWithdrawsAllRequests) {
    ASSERT_TRUE(commit(*bothStores.operatorClient(),
                       Batch()
                           .set(chat("sam", "open"), {{"5", "RequestToJoinTeamType:sam"}})  // it was private
                           .set(chat("sam", "a"), {{"5", "RequestToJoinTeamType:sam"}})
                           .set(chat("sam", "b"), {{"5", "RequestToJoinTeamType:sam"}, {"6", "ChatType:hi"}})));
    actAs("sam");
    ASSERT_TRUE(commit(*store, Batch()
                                   .update(team("open"), members("gus,sam", 25))
                                   .update(user("sam"), {{"TeamID", "open"}})
                                   .merge(chat("sam", "open"), {{"9", notice(MessageType::JoinedTeamType, "sam")}})));
    EXPECT_EQ(stored(chat("sam", "open")).fields.toJson().find("RequestToJoin"), std::string::npos);
    EXPECT_FALSE(isStored(chat("sam", "a")));
    EXPECT_EQ(stored(chat("sam", "b")).fields, (Data::Map{{"6", "ChatType:hi"}}));
}

/// Otherwise, the leader could take in somebody who has long forgotten it, and then rename the team.
TEST_P(SocialAccess, ALeaderAcceptsARequestToJoinOnlyForAWeek) {
    const std::string request = notice(MessageType::RequestToJoinTeamType, "rita");
    // Returns the second that lies so long ago, as a name for a message. Fixed times wouldn't do,
    // as the limit is counted from the present.
    const auto after = [](Span time) { return std::to_string((Date::now() - time).unixSeconds()); };
    // Tries to admit Rita with all that belongs to it, so that a refusal can come just from the
    // age of the request.
    const auto accepts = [&](const std::string& sent) {
        actAs("lea");
        return bool(commit(
            *store, Batch()
                        .update(team(), members("lea,cole,mia,max,gus,rita", 110))
                        .update(user("rita"), {{"TeamID", "team"}})
                        .merge(chat("rita"), {{sent, removed()}, {"9", notice(MessageType::JoinedTeamType, "rita")}})));
    };
    // Exactly seven days are already too many. The cases that admit her after an hour are in the
    // table above.
    for (const Span time : {Span::days(7), Span::days(400)}) {
        const std::string sent = after(time);
        ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(chat("rita"), {{sent, request}})));
        EXPECT_FALSE(accepts(sent)) << time.totalDays();
    }
    const std::string old = after(Span::days(8)), now = after({});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch()
                                                         .set(chat("rita"), {{old, request}})
                                                         .set(Paths::GetLBTeamChatHistoryRoot("team"),
                                                              {{"NewestMessage", Date::now().unixSeconds() + 3600}})));
    actAs("rita");
    // The old request no longer counts but is still there, so a second one beside it is refused.
    // Taking it out and asking again in one commit passes.
    EXPECT_FALSE(commit(*store, Batch().merge(chat("rita"), {{now, request}}))) << "the leader would see two";
    EXPECT_TRUE(commit(*store, Batch().merge(chat("rita"), {{old, removed()}, {now, request}})));
    const std::string sent = stored(chat("rita")).fields.map().begin()->first;
    EXPECT_LT(std::stoll(sent), std::stoll(now) + 60) << "members who have put the chat's times ahead don't prolong it";
    EXPECT_TRUE(accepts(sent));
}

TEST_P(SocialAccess, WhoHasLeftATeamCanAskToJoinItAgain) {
    const std::string request = notice(MessageType::RequestToJoinTeamType, "rita");
    // First the times are right, then they are an hour ahead. In the second case both notices of
    // Rita lie in the future, and so does the newest message of the chat.
    for (const int ahead : {0, 3600}) {  // seconds, by which the members have put the times of the chat ahead
        const int64_t now = Date::now().unixSeconds();
        const std::string joined = std::to_string(now + ahead - 1), left = std::to_string(now + ahead);
        ASSERT_TRUE(commit(*bothStores.operatorClient(),
                           Batch()
                               .set(chat("rita"), {{joined, notice(MessageType::JoinedTeamType, "rita")},
                                                   {left, notice(MessageType::LeaveType, "rita")}})
                               .set(Paths::GetLBTeamChatHistoryRoot("team"), {{"NewestMessage", now + ahead}})));
        actAs("rita");
        EXPECT_TRUE(commit(*store, Batch().merge(chat("rita"), {{std::to_string(now - 5), request}})));
        const Document messages = stored(chat("rita"));
        // The two notices and the request are there, so asking again has replaced neither. The
        // request has a time near the present even where the notices are later, as its week is
        // counted from it.
        EXPECT_EQ(messages.fields.map().size(), 3U) << ahead;
        EXPECT_TRUE(messages.fields.has(joined) && messages.fields.has(left)) << ahead;
        for (const auto& [time, text] : messages.fields.map())
            if (time != joined && time != left) {
                EXPECT_EQ(text, request) << ahead;
                EXPECT_LE(std::stoll(time), now + 60) << "it would last longer than a week";
            }
    }
}

TEST_P(SocialAccess, TheChatSaysWhoHasLeftEvenIfNoGameDoes) {
    // Neither batch has a notice, as might come from a game that fails to write one. The first is
    // Max leaving and the second his removal by the leader.
    const Batch leaves = Batch().update(user("max"), {{"TeamID", ""}}),
                isRemoved = Batch(leaves).update(user("max"), {{"IsUserRemovedBytheLeader", "team:"}});
    for (const std::string who : {"max", "lea"}) {
        reset();
        actAs(who);
        ASSERT_TRUE(commit(*store, who == "max" ? leaves : isRemoved));
        // The store adds the notice itself, in the same words that a game would use. The others
        // thus learn who can no longer answer in the chat.
        EXPECT_NE(stored(chat("max")).fields.toJson().find(notice(MessageType::LeaveType, "max")), std::string::npos);
    }
}

/// Games of earlier versions choose any member.
TEST_P(SocialAccess, TheCoLeaderLeadsWhoeverRepairsATeam) {
    // The operator deletes the leader's record without touching the team, so it is led by somebody
    // who isn't there. Any member may repair that, and Max's game picks Mia.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().remove(user("lea"))));
    actAs("max");
    ASSERT_TRUE(commit(*store, Batch().update(team(), members("cole,mia,max", 60, {{"Leader", "mia"}}))));
    // The commit passes, but the co-leader comes first in the succession. Otherwise whoever
    // repairs the team could choose its leader.
    EXPECT_EQ(stored(team())["Leader"], "cole");
}

/// She stays the co-leader until she names another one. Earlier games then also write that she has been demoted.
TEST_P(SocialAccess, ALeaderWhoHasInheritedTheTeamNamesACoLeaderWithAnEarlierGame) {
    // After inheriting, Lea is both leader and co-leader. Naming Mia takes the second role from
    // her, and an earlier game reports that as a demotion. This notice about the leader herself
    // must not make the commit fail.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(team(), {{"CoLeader", "lea"}})));
    actAs("lea");
    EXPECT_TRUE(commit(*store, Batch()
                                   .update(team(), {{"CoLeader", "mia"}})
                                   .merge(chat("lea"), {{"9", notice(MessageType::DemoteType, "lea")}})
                                   .merge(chat("mia"), {{"9", notice(MessageType::PromoteType, "mia")}})));
}

/// Her leader could answer only when she has left the last team.
TEST_P(SocialAccess, AMemberOfAnotherTeamDoesNotAskToJoin) {
    ASSERT_TRUE(commit(*bothStores.operatorClient(),
                       Batch().set(team("12"), members("gus", 5, {{"Leader", "gus"}, {"TeamType", "Private"}}))));
    // Mia is in a team and Sam isn't, and all else is the same. The team is private, since a
    // public one takes no requests at all.
    for (const std::string player : {"mia", "sam"}) {
        actAs(player);
        const Batch asks =
            Batch().merge(chat(player, "12"), {{"9", notice(MessageType::RequestToJoinTeamType, player)}});
        EXPECT_EQ(bool(commit(*store, asks)), player == "sam");
    }
}

TEST_P(SocialAccess, WhoAsksToJoinDoesNotLearnWhenMembersHaveWritten) {
    const int64_t now = Date::now().unixSeconds();
    const std::string sent = std::to_string(now - 100);
    // The newest message of the members is older than the request, between the request and now, or
    // ahead. If the request were moved behind it, as other messages are, Sam could tell from its
    // time when they have written.
    for (const int64_t newest : {now - 1000, now - 50, now + 3600}) {
        reset();
        ASSERT_TRUE(commit(*bothStores.operatorClient(),
                           Batch().set(Paths::GetLBTeamChatHistoryRoot("team"), {{"NewestMessage", newest}})));
        actAs("sam");
        ASSERT_TRUE(
            commit(*store, Batch().merge(chat("sam"), {{sent, notice(MessageType::RequestToJoinTeamType, "sam")}})));
        EXPECT_TRUE(stored(chat("sam")).fields.has(sent)) << newest - now;
    }
}

TEST_P(SocialAccess, AVisitorDoesNotLearnThatAProfileHasThousands) {
    FieldValues visitors;
    // So many visitors mean that no more are added. The visit passes twice all the same, as an
    // error would tell Sam how well known Mia is, and the number stays at 5'000.
    for (int i = 0; i < 5000; i++) visitors.emplace(std::to_string(i), true);
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(Paths::getLBVisitors("mia"), visitors)));
    actAs("sam");
    for (int visits = 0; visits < 2; visits++)
        EXPECT_TRUE(commit(*store, Batch().update(user("mia"), {{"ViewedUsers", "sam"}})));
    EXPECT_EQ(stored(Paths::getLBVisitors("mia")).fields.map().size(), visitors.size());
}

/// Games follow their team with a query for this text.
TEST_P(SocialAccess, ALeaderWhoAdmitsSomebodyNamesTheTeamByAText) {
    ASSERT_TRUE(commit(
        *bothStores.operatorClient(),
        Batch()
            .set(team("12"), members("lea", 20, {{"TeamName", "New"}, {"Leader", "lea"}, {"TeamType", "Private"}}))
            .update(user("lea"), {{"TeamID", "12"}})
            .set(chat("rita", "12"), {{AskedAt, "RequestToJoinTeamType:rita"}})));
    actAs("lea");
    // All three values print as 12, but a query for the text finds just the last. The two numbers
    // are refused first and leave the store unchanged, so the text can still pass with the same
    // request.
    for (const Data& id : {Data(12), Data(12.), Data("12")})
        EXPECT_EQ(
            bool(commit(*store, Batch()
                                    .update(team("12"), members("lea,rita", 40))
                                    .update(user("rita"), {{"TeamID", id}})
                                    .merge(chat("rita", "12"), {{AskedAt, removed()},
                                                                {"9", notice(MessageType::JoinedTeamType, "rita")}}))),
            id.isText());
}

TEST_P(SocialAccess, LongNamesDoNotFillAChatWithNotices) {
    actAs("sam");
    const std::string name = Long.substr(0, 1'000);
    ASSERT_TRUE(commit(*store, Batch().update(user("sam"), {{"DisplayName", name}})));
    // The name is stored in full, so a notice with all 1'000 letters would be true but far too
    // long. It is refused, and then the same commit passes with the first 24 letters.
    for (const size_t letters : {name.size(), size_t(24)})
        EXPECT_EQ(
            bool(commit(*store, Batch()
                                    .update(team("open"), members("gus,sam", 25))
                                    .update(user("sam"), {{"TeamID", "open"}})
                                    .merge(chat("sam", "open"),
                                           {{"9", notice(MessageType::JoinedTeamType, name.substr(0, letters))}}))),
            letters == 24);
}

/// An old one stays, because earlier games write it back.
TEST_P(SocialAccess, ALeaderRequiresAtLeastLevelTen) {
    actAs("lea");
    // The number isn't refused but raised: 3 becomes 10, while 11 stays. The operator then stores
    // a 3 as it may be left from before, and Lea writes it back with another change. As it isn't
    // new, it stays.
    for (const auto& [required, stays] : {std::pair(3, 10), {11, 11}}) {
        ASSERT_TRUE(commit(*store, Batch().update(team(), {{"RequiredLevel", required}})));
        EXPECT_EQ(stored(team())["RequiredLevel"], stays);
    }
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().update(team(), {{"RequiredLevel", 3}})));
    ASSERT_TRUE(commit(*store, Batch().update(team(), {{"RequiredLevel", 3}, {"TeamName", "New"}})));
    EXPECT_EQ(stored(team())["RequiredLevel"], 3);
}

/// Games subtract the level that a player has when leaving, whatever it was before.
TEST_P(SocialAccess, NobodyTakesPointsFromATeam) {
    actAs("max");
    // Max raises his own level to a million and then leaves, with a score of 0 as his game would
    // compute it. The store works out the score from those who stay: three times 20 are 60.
    ASSERT_TRUE(commit(*store, Batch().update(user("max"), {{"ReachLevel", 1'000'000}})));
    ASSERT_TRUE(
        commit(*store, Batch().update(team(), members("lea,cole,mia", 0)).update(user("max"), {{"TeamID", ""}})));
    EXPECT_EQ(get(team()).second["TeamScore"], 60);
}

TEST_P(SocialAccess, WhoHasNoAccountShowsNoPhoto) {
    actAs("max");
    // The address would be accepted from a player with an account, but Max has just a device. The
    // commit passes with its other field, and the photo alone is left out.
    ASSERT_TRUE(commit(*store, Batch().update(user("max"), {{"GoogleProfileUrl", "https://lh3.googleusercontent.com/a"},
                                                            {"Slogan", "Hi"}})));
    EXPECT_EQ(stored(user("max"))["Slogan"], "Hi");
    EXPECT_FALSE(stored(user("max")).fields.has("GoogleProfileUrl"));
}

/// Games read no number over a million, and would take any of them for the same.
TEST_P(SocialAccess, ATeamsNumbersAlsoCountOverAMillion) {
    constexpr int Million = 1'000'000;
    const Batch helpsMia = Batch()
                               .merge(chat("mia"), {{"6", HelpedByMax}})
                               .update(user("mia"), {{"Request", 2}})
                               .merge(mail("mia"), {{"9", "max:max"}});
    const struct {
        std::string who, field;
        int value;
        bool isAllowed;
        // The stored number of helps is 1'000'001. One real help allows that number or one more,
        // but not two millions, although a game reads all of them as one million. For the score,
        // Max counts with a million and the three others with 20 each, so 1'000'060 is right and
        // three millions aren't.
        Batch batch;
    } cases[] = {{"max", "Help", 2 * Million, false, helpsMia},
                 {"max", "Help", Million + 1, true, helpsMia},
                 {"max", "Help", Million + 2, true, helpsMia},
                 {"sam", "TeamScore", 3 * Million, false, {}},
                 {"sam", "TeamScore", Million + 60, true, {}}};
    for (const auto& [who, field, value, isAllowed, batch] : cases) {
        reset();
        ASSERT_TRUE(commit(*bothStores.operatorClient(),
                           Batch()
                               .update(user("max"), {{"ReachLevel", Million}})
                               .update(team(), {{"Help", Million + 1}, {"TeamScore", 2 * Million}})));
        actAs(who);
        // The batch from the table is copied and gets the team's number in addition, so the help
        // and its count are in one commit. The cases for the score have an empty batch, as
        // correcting it needs nothing else.
        EXPECT_EQ(bool(commit(*store, Batch(batch).update(team(), {{field, value}}))), isAllowed)
            << field << " " << value;
    }
}

/// What the store changes beyond a commit keeps both documents in agreement, too.
TEST_P(SocialAccess, NobodyIsListedWhoseRecordNamesNoTeam) {
    actAs("sam");
    ASSERT_TRUE(commit(*store, Batch()
                                   .update(team("open"), members("gus,sam", 25))
                                   .update(user("sam"), {{"TeamID", "open"}})
                                   .merge(chat("sam", "open"), {{"9", notice(MessageType::JoinedTeamType, "sam")}})));
    ASSERT_TRUE(commit(*store, Batch().remove(saveMappings() / "sam")));
    // When Sam's account ends, the store takes him out of the list. Gus is still listed there but
    // his record names no team, so nobody is left and the team ends too.
    EXPECT_FALSE(get(team("open")).second.exists()) << "Sam has deleted the account, and Gus had left before";

    // A record with so many fields couldn't be written by a player now. Max's help changes it, and
    // whatever the store drops to make it fit, the team has to stay. Otherwise the team would list
    // Mia while her record says that she has none.
    FieldValues full{{"TeamID", "team"}};  // as earlier versions allowed
    for (int i = 0; i < 6'200; i++) full.insert({"a" + std::to_string(i), 1});
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().set(user("mia"), full)));
    actAs("max");
    ASSERT_TRUE(commit(*store, Batch()
                                   .update(user("mia"), {{"Request", increment(1)}})
                                   .merge(chat("mia"), {{"6", HelpedByMax}})
                                   .merge(mail("mia"), {{"9", "max:max"}})));
    const Document record = get(user("mia")).second;
    EXPECT_EQ(record["TeamID"], "team");
}

TEST_P(SocialAccess, AMemberWithFullDocumentsCanBeRemoved) {
    // The removal has to write to all three documents and even adds a message to the chat. It is
    // used for each of the states below.
    const Batch removal = Batch()
                              .update(team(), members("lea,cole,max,gus", 60))
                              .update(user("mia"), {{"TeamID", ""}, {"IsUserRemovedBytheLeader", "team:"}})
                              .merge(chat("mia"), {{"9", notice(MessageType::LeaveType, "mia")}});
    actAs("mia");
    for (const DocumentPath& path : {user("mia"), chat("mia")}) {
        int field = 100;
        const auto adds = [&](const std::string& text) {
            return bool(commit(*store, Batch().merge(path, {{std::to_string(field++), text}})));
        };
        // Fills the document with ever smaller pieces until nothing more is accepted, so there is
        // hardly room for a single value. The names count up from 100, as they have to be possible
        // times in a chat.
        for (const size_t values : {2'000, 200, 20, 2})  // a text that looks like JSON counts as many
            while (adds("[" + std::string(values, ',') + ":")) continue;
        while (adds("x:")) continue;
    }
    actAs("lea");
    EXPECT_TRUE(commit(*store, removal));

    // Earlier servers didn't count the values.
    for (const Data& many : {Data("[" + std::string(50'000, ',')), Data(Data::List(30'000, 0))})
        for (const DocumentPath& path : {user("mia"), team(), chat("mia")}) {
            SCOPED_TRACE(path.text());
            reset();
            ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().merge(path, {{"TeamRequest", many}})));
            actAs("lea");
            EXPECT_TRUE(commit(*store, removal));
        }
    reset();
    actAs("mia");
    // This refusal shows that the values above really are too many. Without it, the removals could
    // pass because the limit is higher than thought.
    EXPECT_FALSE(commit(*store, Batch().merge(user("mia"), {{"a", "[" + std::string(50'000, ',')}})));
}

/// Earlier games say only which versions they have read.
TEST_P(SocialAccess, AMemberIsRemovedWhileOthersChangeTheTeam) {
    const Batch removal = Batch()
                              .update(team(), members("lea,cole,max,gus", 60))
                              .update(user("mia"), {{"TeamID", ""}, {"IsUserRemovedBytheLeader", "team:"}})
                              .merge(chat("mia"), {{"9", notice(MessageType::LeaveType, "mia")}});
    // A commit that knows older versions normally ends in a conflict. If the member could cause
    // that by playing on, nobody could remove him. So just changes to the list of members or to
    // the leader count here, because the commit writes a list that was made from the old one.
    const struct {
        const char* meanwhile;
        Batch change;
        Error error;
    } cases[] = {
        {"the member writes and plays on",
         Batch()
             .update(team(), {{"Help", 3}})
             .update(user("mia"), {{"Slogan", "hi"}})
             .merge(chat("mia"), {{"7", "x:y"}}),
         Error::None},
        {"another member has left",
         Batch().update(team(), members("lea,cole,mia,gus", 70)).update(user("max"), {{"TeamID", ""}}),
         Error::Conflict},
        {"somebody has joined",
         Batch().update(team(), members("lea,cole,mia,max,gus,sam", 110)).update(user("sam"), {{"TeamID", "team"}}),
         Error::Conflict},
        {"somebody else leads the team", Batch().update(team(), {{"Leader", "max"}}), Error::Conflict},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.meanwhile);
        reset();
        actAs("lea");
        std::vector<Document> known;
        for (const DocumentPath& path : {team(), user("mia"), chat("mia")}) known.push_back(get(path).second);
        ASSERT_TRUE(commit(*bothStores.operatorClient(), each.change));
        std::optional<Reply> reply;
        store->commit(owner, removal, known, [&](const Reply& answer) { reply = answer; });
        ASSERT_TRUE(bothStores.stepUntil([&] { return reply.has_value(); }));
        EXPECT_EQ(reply->error, each.error) << reply->text;
        if (each.error != Error::None) continue;
        // The removal didn't write these two, so they have to keep what came in the meantime. The
        // commit is applied to the present documents and doesn't put back the old ones.
        EXPECT_EQ(get(team()).second["Help"], 3);
        EXPECT_EQ(get(chat("mia")).second["7"], "x:y");
    }
}

TEST_P(SocialAccess, TwoWhoAnswerARequestAtOnceBothCount) {
    // Builds the whole help from the request as it is at this moment. The count in Mia's record is
    // an increment and can't overwrite another one, but the text of the request is written as a
    // whole and can.
    const auto help = [&](const std::string& who) {
        const std::string time = std::to_string(Date::now().unixSeconds() + (who == "cole" ? 20 : 0));  // one life each
        return Batch()
            .update(user("mia"), {{"Request", increment(1)}})
            .merge(chat("mia"), {{"6", withHelp(who, Date::now())}})
            .merge(mail("mia"), {{time, who + ":" + who}});
    };
    actAs("cole");
    const Document known = get(chat("mia")).second;
    // Cole's commit is built before Max has helped, so its text knows of no other help. If it were
    // stored, Max's would be lost while his life had arrived.
    const Batch late = help("cole");
    actAs("max");
    ASSERT_TRUE(commit(*store, help("max")));
    actAs("cole");
    std::optional<Reply> reply;
    store->commit(owner, late, {known}, [&](const Reply& answer) { reply = answer; });
    ASSERT_TRUE(bothStores.stepUntil([&] { return reply.has_value(); }));
    EXPECT_EQ(reply->error, Error::Conflict);
    // After the conflict the help is built anew, now from a text that has Max in it. Both names
    // are then in the request.
    EXPECT_TRUE(commit(*store, help("cole")));
    const LifeRequest request = LifeRequest::read(StoredMessage::read(get(chat("mia")).second["6"])->text);
    EXPECT_TRUE(request.isHelpedBy("max") && request.isHelpedBy("cole"));
}

TEST_P(SocialAccess, ALeaderWhoIsAloneDeletesTheTeam) {
    // Taking the others' teams out of their records leaves Lea as the single real member. Cole,
    // who has just left, tries first and must not succeed, and his refusal changes nothing for
    // her.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch()
                                                         .update(user("cole"), {{"TeamID", ""}})
                                                         .update(user("mia"), {{"TeamID", ""}})
                                                         .update(user("max"), {{"TeamID", ""}})));
    const Batch deletes =
        Batch().remove(team()).remove(Paths::GetLBTeamChatHistoryRoot("team")).update(user("lea"), {{"TeamID", ""}});
    actAs("cole");
    EXPECT_EQ(commit(*store, deletes).error, Error::Denied);
    actAs("lea");
    EXPECT_EQ(commit(*store, deletes).error, Error::None);
}

TEST_P(SocialAccess, MembersOfATeamThatAnOperatorDeletesCanFoundAnother) {
    const DocumentPath chatRoot = Paths::GetLBTeamChatHistoryRoot("team");
    // Gus names the team in his record without being an active member, and Sam names another one
    // without being listed here. They show whether the store goes by the records.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch()
                                                         .set(chatRoot, {{"NewestMessage", 8}})
                                                         .update(user("gus"), {{"TeamID", "team"}})  // only the record
                                                         .update(user("sam"), {{"TeamID", "open"}})));
    // Max's change of team is in the same commit that removes the old one. The store must not
    // overwrite it when it clears the records of the members.
    ASSERT_TRUE(commit(*bothStores.operatorClient(), Batch().remove(team()).update(user("max"), {{"TeamID", "open"}})));
    EXPECT_TRUE(isStored(chatRoot)) << "somebody could found a team with its id";
    for (const char* id : {"lea", "cole", "mia", "gus"}) EXPECT_EQ(stored(user(id))["TeamID"], "") << id;
    for (const char* id : {"max", "sam"}) EXPECT_EQ(stored(user(id))["TeamID"], "open") << id;
    // Just the team is taken from the records. Mia's level is still there, and she can found a
    // team at once, as nothing ties her to the old one.
    EXPECT_EQ(stored(user("mia"))["ReachLevel"], 20);
    actAs("mia");
    EXPECT_TRUE(commit(*store, founds("mia", NewTeam)));
}

/// Old games delete only the mapping and the record, and a sign-in only unbinds the device from its guest's save.
TEST_P(SocialAccess, AllOfAPlayerGoesWhenNobodyHoldsTheSaveAnyMore) {
    const DocumentPath mapping = saveMappings() / "mia", save = saveDocuments("mia") / "GlobalData";
    // These documents mention Mia or lie beside hers but belong to others, so they have to
    // survive. own has all that is hers, including her part of the chat of a team that has ended
    // and the chat with Fay.
    const std::vector others{user("max"), chat("gus", EndedTeam), mail("cole"), friendsOf("sam"), friendsOf("fay")};
    const std::vector own{mapping,
                          save,
                          user("mia"),
                          chat("mia"),
                          mail("mia"),
                          chat("mia", EndedTeam),
                          friendsOf("mia"),
                          friendship("f"),
                          Paths::getLBVisitors("mia"),
                          Paths::getPayingMessages("mia"),
                          Paths::getInboxClaims("mia")};
    const Batch unbinds = Batch().update(mapping, {{MappingDeviceField, removed()}});
    // The first case leaves the mapping with no device and no account, which is the same as
    // deleting it. In the last one the same commit leaves an account that can still open the save,
    // so nothing may be deleted.
    const struct {
        const char* what;
        FieldValues mapping;
        Batch batch;
        bool isDeleted;
    } cases[] = {
        {"a guest's device is unbound", {}, unbinds, true},
        {"the mapping is deleted", {{"Google", Data::List{"mia@example.com"}}}, Batch().remove(mapping), true},
        {"an account still has the save", {{"Google", Data::List{"mia@example.com"}}}, unbinds, false},
    };
    for (const auto& each : cases) {
        reset();
        const auto operators = bothStores.operatorClient();
        // The fixture has made the other documents already. Those that are missing are added here,
        // so each path in own exists before the commit and its absence afterwards proves
        // something.
        ASSERT_TRUE(commit(*operators, Batch()
                                           .merge(mapping, each.mapping)
                                           .set(save, {{"GameTotalCoins", 5}})
                                           .set(chat("mia", EndedTeam), {{"5", "ChatType:hi"}})
                                           .set(Paths::getLBVisitors("mia"), {{"sam", true}})
                                           .set(Paths::getPayingMessages("mia"), {{"CookPassType", 5}})
                                           .set(Paths::getInboxClaims("mia"), {{"letter", true}})));
        actAs("mia");
        ASSERT_TRUE(commit(*store, each.batch)) << each.what;
        for (const DocumentPath& path : own) EXPECT_EQ(isStored(path), !each.isDeleted) << each.what << path.text();
        for (const DocumentPath& path : others) EXPECT_TRUE(isStored(path)) << each.what << path.text();
        for (const std::string friendOfMia : {"sam", "fay"})
            EXPECT_EQ(stored(friendsOf(friendOfMia)).fields.toJson().find("mia") == std::string::npos, each.isDeleted)
                << each.what;
    }
}

}  // namespace
