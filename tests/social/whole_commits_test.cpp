// Each commit of the game must happen as a whole, because others rely on what it leaves behind. The test leaves out or
// changes one write after the other, and the rules must refuse what is left.
#include "accounts/cloud_save/firebase_data_save.h"
#include "accounts/cloud_save/game_sync_device.h"
#include "engagement/inbox/inbox_handler.h"
#include "engagement/inbox/operator_mail.h"
#include "engine/platform/storage.h"
#include "records/access/save_access.h"
#include "server/memory_store.h"
#include "social/data/spin_wheel_jackpot.h"
#include "social/operations.h"
#include "social/teams/season_pass_gifts.h"

using namespace operations_test;

namespace {

/// Why a part of a commit may be missing or different. A star stands for anything. A field's star doesn't stand for
/// TeamID, and an empty field for the whole document.
struct Harmless {
    // The first four texts are patterns that isHarmless compares with a Variant. Each may hold one
    // star, and why is there only for the reader.
    const char *operation, *document, *field, *change, *why;
};
// One matching row is enough to let a variant pass, so a broad row hides more than a narrow one. A
// document is named as nameOf returns it: "record" doesn't cover "own record", while "*list"
// covers both "list" and "own list".
const Harmless harmless[] = {
    {"*", "*", "LastUpdateTime", "*", "no screen shows it"},
    {"*", "own record", "*", "*", "players write their own scores and profile"},
    {"*", "own messages", "*", "*", "players choose what they say, and whether they say it"},
    {"*", "own messages", "", "left out", "others miss a notice"},
    {"*", "messages", "", "left out", "others miss a notice, or the leader removes less"},
    {"*", "messages", "message", "left out", "others miss a notice, or the leader removes less"},
    {"Post*", "private chat", "UserGameFriendShipData", "gameFriendChatDatas *, the last", "it is the own message"},
    {"AskForLife", "private chat", "UserGameFriendShipData", "gameFriendChatDatas *, the last",
     "it is the own message"},
    {"InviteToTeam", "private chat", "UserGameFriendShipData", "gameFriendChatDatas *, the last",
     "it is the own message"},
    {"*", "private chat", "UserGameFriendShipData", "friendIds reversed", "no screen shows who has asked"},
    {"*", "private chat", "UserGameFriendShipData", "lastSeenMessageTime *", "it is the own mark"},
    {"*", "private chat", "AddedMessage", "chatMessage*", "it is the own message"},
    {"*", "private chat", "AddedMessage", "chatTime *", "it is the own message"},
    {"*", "private chat", "UserGameFriendShipData", "friendshipStartDateTime *", "no screen shows it"},
    {"*", "*list", "UserGameFriendsData", "gameFriendRequests one with requestDateTime *", "no screen shows it"},
    {"*", "team", "TeamScore", "left out", "it is added up when a member looks at the team"},
    {"*", "*LBChat", "", "left out", "the root of a chat holds nothing"},
    {"Leave*", "team", "", "left out", "the store takes the player out of the team"},
    {"SwitchTeam", "team", "", "left out", "the store takes the player out of the old team"},
    {"RemoveMember*", "team", "", "left out", "the store takes the player out of the team"},
    {"*Request", "list", "*", "left out", "the store takes the player out of the other list"},
    {"*Request", "list", "", "left out", "the store takes the player out of the other list"},
    {"CreateTeam", "team", "*", "*", "founders describe their own team"},
    {"CreateTeam", "team", "TeamID", "left out", "games take the document's name"},
    {"EditTeam", "team", "*", "*", "leaders describe their own team"},
    {"RepairTeam", "team", "Leader", "left out", "the leader had gone before"},
    {"PlayTournament", "team", "TrmScore", "*", "members play for the own team, and can write their own points too"},
    {"HelpTeamMate", "own record", "", "left out", "only the own help isn't counted"},
    {"HelpTeamMate", "record", "", "left out", "a life arrives that isn't counted"},
    {"HelpTeamMate", "team", "*", "left out", "a life arrives that isn't counted"},
    {"HelpTeamMate", "team", "", "left out", "a life arrives that isn't counted"},
    {"SaveProgress", "save", "*", "*", "it is the player's own"},
    {"SaveProgress", "save", "", "*", "it is the player's own"},
    {"SignIn", "save's owner", "*", "left out", "players choose how they find their saves again"},
    {"SignIn", "save's owner", "", "left out", "an id is lost, and a device gets only a few in an hour"},
    {"SignIn", "own record", "TeamID", "left out", "a new player is in no team"},
    {"SignIn", "own record", "", "left out", "players write their own scores and profile"},
    {"AskToJoin", "own record", "", "left out", "players write their own scores and profile"},
    {"*Gift", "own record", "", "left out", "only the own game reads there what it has sent"},
    {"WinJackpot", "*", "*", "*", "the server corrects the name and the time"},
};

// These run in addition to the shared operations. What the first function commits is only replayed
// later; the commits of the second are varied. A start that returns nullopt leaves nothing to
// await, and the test then just runs one step.
const SocialOperation others[] = {
    {"SignIn", [](Community&) {},
     [](Community& c) {
         // The community keeps the new device, because the check afterwards still asks for its id.
         c.newcomer = std::make_unique<SocialDevice>(c, "Dan");
         return std::nullopt;
     },
     [](Community& c) { return c.stored(Paths::GetLBUserData(c.newcomer->id)).isMap(); }},
    {"SaveProgress", [](Community&) {},
     [](Community& c) {
         // The callback holds both pointers, so the device and the save that was built on it
         // outlive this function until the result has arrived.
         const auto device = std::make_shared<GameSyncDevice>();
         const auto save = std::make_shared<FirebaseDataSave>(*device);
         save->DoFullSyncReadWrite(c.ann.id, [device, save](const SyncResult& result) { EXPECT_TRUE(bool(result)); });
         return std::nullopt;
     },
     [](Community& c) { return c.stored(saveDocuments(c.ann.id) / "GlobalData").isMap(); }},
    {"PlayTournament", [](Community& c) { c.joinCooks(); },
     [](Community& c) {
         documents()->update(Paths::GetLBTeamData(c.cooks),
                             {{"TrmScore", 70}, {"LastUpdateTime", UserManager::unixNow()}});
         return std::nullopt;
     },
     [](Community& c) { return c.cooksField("TrmScore") == 70; }},
    {"ShareGift", [](Community& c) { c.joinCooks(); },
     [](Community&) { return ChatHandler::SendCookPassMessage(RewardType::Coin, 250); },
     [](Community& c) {
         return c.stored(Paths::GetChatUserDoc(c.cooks, c.ann.id)).toJson().find("Coin/250/") != std::string::npos;
     }},
    {"AddSocialFriend",
     [](Community& c) {
         // Ann's record gets the same Facebook id, fb1, that her caller shows below, and Bob's
         // gets one of his own. Both have to be stored before the request starts.
         c.write(Batch()
                     .update(Paths::GetLBUserData(c.ann.id), {{"FBUserID", "fb1"}})
                     .update(Paths::GetLBUserData(c.bob.id), {{"FBUserID", "fb2"}}));
         c.ann.use();
         documents()->actAs({"Ann's device", {{"Facebook", "fb1", ""}}, c.ann.id});
     },
     [](Community& c) { return state<GameFriendsManager>().AddNewGameFriend(c.bob.id); },
     [](Community& c) { return c.friendsIn(c.bob.id).friendOf(c.ann.id) != nullptr; }},
    {"WinJackpot", [](Community&) {},
     [](Community& c) {
         SpinWheelJackpot::AddSpinJackPotUser(c.ann.id);
         return std::nullopt;
     },
     [](Community& c) { return c.stored(Paths::GetSpinJackpotUserRoot())["UserId"] == c.ann.id; }},
    {"ClaimLetter",
     [](Community& c) {
         const InboxMessage letter{.messageSendTime = 5,
                                   .messageText = "Hello",
                                   .messageRewardData = {{int(RewardType::Coin), 50}},
                                   .sendTo = {"Android"}};
         c.write(Batch().set(letter.document(), toData(letter).map()));
     },
     [](Community&) {
         // The claim is stored in a field named after the send time, so the 5 here must be that of
         // the letter written above, and the check looks for the field "5".
         const InboxMessage letter{.messageSendTime = 5, .messageRewardData = {{int(RewardType::Coin), 50}}};
         state<InboxHandler>().MakeUserMessageRewardClaimed(letter);
         return std::nullopt;
     },
     [](Community& c) { return c.stored(Paths::getInboxClaims(c.ann.id)).has("5"); }},
    {"DeleteAccount", [](Community& c) { c.joinCooks(); },
     [](Community& c) { return UserManager::DeleteUserRecord(c.ann.id); },
     [](Community& c) {  // the chat shows until the account ends who has joined
         return c.stored(Paths::GetLBUserData(c.ann.id))["TeamID"] == "";
     }},
};

// ---- the parts of a commit

std::string nameOf(const DocumentPath& path, const std::string& player) {
    // Only the last part of the collection's path counts. Without a slash, rfind gives npos, and
    // adding 1 wraps to 0, so the whole text is taken.
    const std::string collection = path.collection().text().substr(path.collection().text().rfind('/') + 1);
    // The names on the right are the ones that the table of harmless changes uses, so renaming one
    // here means renaming it there too. A collection that isn't listed keeps its full path, which
    // is why a row such as "*LBChat" begins with a star.
    static const std::map<std::string, std::string> names{{"LBDataNewTST", "record"},
                                                          {"LBTeam", "team"},
                                                          {"Messages", "messages"},
                                                          {"LBLivesData", "mail"},
                                                          {"UserGameFriendDataBase", "list"},
                                                          {"UserGameFriendshipDataBase", "private chat"},
                                                          {"UniqueIDPlatformRootNewTST", "save's owner"},
                                                          {"Data", "save"}};
    const auto found = names.find(collection);
    // A document counts as the player's own when its id is the player's id, whatever collection it
    // is in.
    return (path.id() == player ? "own " : "") + (found == names.end() ? path.collection().text() : found->second);
}

struct Change {
    // Says where and how the value differs, in the words that the harmless rows match, such as
    // "friendIds reversed".
    std::string what;
    // The complete value with the one change in it, not just the changed part, so it can replace
    // the old value as it is.
    Data value;
};
/// Returns other values in place of this one, also of the parts of a JSON text.
std::vector<Change> changesOf(const Data& value) {
    std::vector<Change> changes;
    const auto change = [&](const std::string& what, Data to) { changes.push_back({what, std::move(to)}); };
    if (value.isNumber()) {
        // From 70 come 1070, -99'999'930 and a text of 60'000 characters, so the rules meet a
        // value slightly too high, one far too low and one of the wrong kind.
        change("raised", value.asInt() + 1'000);
        change("lowered", value.asInt() - 100'000'000);
        change("a text", std::string(60'000, 'x'));
    } else if (value.isText() && value.text().starts_with('{')) {
        const Data record = Data::fromJson(value.text());
        // The changed record is turned back into text, since the field holds text. The description
        // stays that of the part inside, so a row can't tell a JSON text from a real map.
        for (const Change& each : changesOf(record)) change(each.what, each.value.toJson());
        // Cuts off the closing brace and adds one more part: {"a":1} becomes {"a":1,"x":"xxx…"}
        // with 5000 characters in x.
        change("a long text",
               value.text().substr(0, value.text().size() - 1) + R"(,"x":")" + std::string(5000, 'x') + "\"}");
    } else if (value.isText()) {
        // An empty text stays the same here. That does no harm, because the test passes over
        // variants that lead to the same documents as the whole commit.
        change("emptied", "");
        change("another", value.text() + "7");
        change("a long text", value.text() + std::string(5000, 'x'));
        change("a number", 7);
    } else if (value.isMap()) {
        for (const auto& [name, part] : value.map())
            for (const Change& each : changesOf(part)) {
                // A fresh copy for each change keeps all other parts as they were, so an accepted
                // variant points to exactly one part. Parts inside a map are only changed, never
                // left out.
                Data all = value;
                all[name] = each.value;
                change(name + " " + each.what, all);
            }
    } else if (value.isList()) {
        // With the list [a, b], this branch gives [b, a], then [b] and [a, b, a] for the first
        // entry, and [a] and [a, b, b] for the last, followed by the changes within each entry.
        change("reversed", Data::List(value.list().rbegin(), value.list().rend()));
        for (size_t i = 0; i < value.list().size(); i++) {
            // Marks changes to the last entry, so that a row ending in ", the last" can allow them
            // there while the same change to an earlier entry still has to be refused. The only
            // entry of a list counts as the last.
            const std::string which = i + 1 == value.list().size() ? ", the last" : "";
            Data without = value, twice = value;
            without.list().erase(without.list().begin() + ptrdiff_t(i));
            twice.list().push_back(value.list()[i]);
            change("without one" + which, without);
            change("one twice" + which, twice);
            for (const Change& each : changesOf(value.list()[i])) {
                Data all = value;
                all.list()[i] = each.value;
                change("one with " + each.what + which, all);
            }
        }
    }
    // Values of other kinds, such as null, come out with no changes. Their field is still left out
    // once by variantsOf.
    return changes;
}

struct Variant {
    // The field is empty when the variant concerns the whole document.
    std::string document, field, change;
    Batch batch;
};
// Each variant is a copy of the whole commit with a single difference, made for one write after
// the other.
std::vector<Variant> variantsOf(const Batch& whole, const std::string& player) {
    std::vector<Variant> variants;
    for (size_t i = 0; i < whole.writes.size(); i++) {
        const Batch::Write& write = whole.writes[i];
        const std::string document = nameOf(write.document, player);
        // The change is made to the new copy, never to whole. That is why the functions passed in
        // reach their write by its index i and not through the reference write.
        const auto add = [&](const std::string& field, const std::string& change, const auto& act) {
            variants.push_back({document, field, change, whole});
            act(variants.back().batch);
        };
        add("", "left out", [&](Batch& batch) { batch.writes.erase(batch.writes.begin() + ptrdiff_t(i)); });
        // A removal has no fields to vary, so leaving it out is its only variant.
        if (write.kind == Batch::Kind::Remove) continue;
        // Here the write stays but carries no fields. It has the same description as the missing
        // write above, so one harmless row excuses both.
        add("", "left out", [&](Batch& batch) { batch.writes[i].fields.clear(); });
        add("unknown", "added", [&](Batch& batch) { batch.writes[i].fields.insert_or_assign("zz", "x"); });
        for (const auto& [field, value] : write.fields) {
            // Fields named by a number are all reported as "message", because a table row couldn't
            // foresee the number.
            const std::string name = numberIn<int64_t>(field) ? "message" : field;
            add(name, "left out", [&](Batch& batch) { batch.writes[i].fields.erase(field); });
            // Other kinds of field values hold no plain data to alter, so they are only left out.
            if (value.kind != FieldValue::Kind::Data) continue;
            for (const Change& change : changesOf(value.data))
                add(name, change.what,
                    [&](Batch& batch) { batch.writes[i].fields.insert_or_assign(field, change.value); });
        }
    }
    return variants;
}

// ---- the test

using Changes = std::map<std::string, Data>;  // the documents that a commit changes

/// Asks for a commit as the game did, which had read some documents before. It changes nothing.
Reply decide(MemoryStore& store, const LoggedCommit& commit, const Batch& batch, Changes& result) {
    // The rules have to judge by the time at which the commit was made, not by that of the
    // previous commit or of today.
    store.time = commit.time;
    std::vector<StoredDocument> read;
    // The documents are read with the caller's own rights. If that is refused, the commit counts
    // as refused too.
    if (const Reply reply = store.read()->get(commit.caller, commit.unchanged, read); !reply) return reply;
    std::vector<Document> unchanged;
    for (const StoredDocument& document : read) unchanged.push_back(*document);
    std::vector<ChangedDocument> changes;
    const Reply decided = store.decide(commit.caller, batch, unchanged, changes);
    // Reading the earlier state as an operator keeps the comparison from depending on what the
    // caller may read.
    Caller someOperator;
    someOperator.isOperator = true;
    for (const auto& [document, json] : changes) {
        std::vector<StoredDocument> before;
        EXPECT_TRUE(store.read()->get(someOperator, {document.path}, before));
        // A document written with the fields it already had isn't a change. A variant whose writes
        // all do that ends with an empty result, which the test ignores.
        if (document.fields != before.at(0)->fields) result[document.path.text()] = document.fields;
    }
    return decided;
}
Reply replay(MemoryStore& store, const LoggedCommit& commit) {
    Changes changes;
    // The commit below gets no list of unchanged documents, so this is where they are checked. It
    // also sets the store's time, which the commit then uses. After a refusal nothing is stored.
    const Reply reply = decide(store, commit, commit.batch, changes);
    return reply ? store.commit(commit.caller, commit.batch, {}, nullptr) : reply;
}

bool isHarmless(const std::string& operation, const Variant& variant) {
    const auto matches = [](std::string_view pattern, std::string_view text) {
        // Without a star, find gives npos, which min lowers to the pattern's size, and the texts
        // must then be equal. Otherwise the text must start with what is before the star and end
        // with what follows: "gameFriendChatDatas *, the last" fits "gameFriendChatDatas without
        // one, the last". A second star would be taken literally.
        const size_t star = std::min(pattern.find('*'), pattern.size());
        return star == pattern.size()
                   ? pattern == text
                   : text.starts_with(pattern.substr(0, star)) && text.ends_with(pattern.substr(star + 1));
    };
    // A row must name TeamID or the empty field itself to excuse it, so a general star can't hide
    // a lost team or a missing document by accident.
    const bool isAnyField = !variant.field.empty() && variant.field != "TeamID";
    return std::ranges::any_of(harmless, [&](const Harmless& each) {
        // The star is compared as a std::string, since comparing two const char* would compare
        // addresses.
        return matches(each.operation, operation) && matches(each.document, variant.document) &&
               (each.field == std::string("*") ? isAnyField : matches(each.field, variant.field)) &&
               matches(each.change, variant.change);
    });
}

struct WholeCommits : testing::TestWithParam<const SocialOperation*> {};

TEST_P(WholeCommits, AreRefusedInPart) {
    std::vector<LoggedCommit> log;
    // The log is a local vector, so the pointer has to be reset before this test ends. An early
    // return in between would leave it dangling.
    commitLog = &log;
    // Index of the first commit of the operation itself. If setting up takes 4 commits, it is 4,
    // and the commits 0 to 3 are replayed without variants.
    size_t from = 0;
    {
        Community community(false);
        GetParam()->prepare(community);
        from = log.size();
        // The preparation may have left another player's device in use.
        community.ann.use();
        const auto answer = GetParam()->start(community);
        if (answer) community.await(*answer);
        community.steps(1);
        EXPECT_TRUE(GetParam()->hasHappened(community));
    }
    commitLog = nullptr;

    // The log is played again from an empty store, so it must include the commits of the
    // preparation, on which the later ones build.
    MemoryStore store;
    for (size_t i = 0; i < log.size(); i++) {
        const LoggedCommit& commit = log[i];
        Changes whole;
        EXPECT_TRUE(decide(store, commit, commit.batch, whole));
        // Commits by operators aren't varied; they are only replayed.
        if (i >= from && !commit.caller.isOperator)
            for (const Variant& variant : variantsOf(commit.batch, commit.caller.claimedPlayer)) {
                Changes partly;
                // Deciding stores nothing, so all variants of a commit are judged against the same
                // state.
                const bool isAccepted = bool(decide(store, commit, variant.batch, partly));
                // A variant is a gap in the rules only if it is accepted, changes something,
                // leaves other documents than the whole commit, and no row excuses it. ADD_FAILURE
                // doesn't stop the test, so one run lists every gap.
                if (isAccepted && !partly.empty() && partly != whole && !isHarmless(GetParam()->name, variant))
                    ADD_FAILURE() << variant.document << "." << variant.field << " " << variant.change
                                  << " is accepted";
            }
        // The whole commit is stored only after its variants were tried, so that they meet the
        // state the game met, and the next commit finds this one done.
        const Reply reply = replay(store, commit);
        EXPECT_TRUE(reply) << "commit " << i << " by " << commit.caller.claimedPlayer << ": " << reply.text;
    }
}

/// An earlier version of the game has made these commits for the same operations. Its players go on playing on newer
/// servers, so the file never changes. (Only the request to join, which no game has sent, was given a date later.)
TEST(EarlierGames, CommitWhatIsStillAccepted) {
    std::string text;
    // The path is relative, so the test has to run in the directory that contains tests. Without
    // the file it stops here.
    ASSERT_TRUE(readFile("tests/social/earlier_commits.json", text));
    const Data recorded = Data::fromJson(text);
    for (const auto& [operation, numbers] : recorded["operations"].map()) {
        // Each operation begins with an empty store, so its numbers must list all the commits it
        // builds on, in their order. They are indices into the one shared list of commits.
        MemoryStore store;
        for (const Data& number : numbers.list()) {
            const auto commit = LoggedCommit::from(recorded["commits"].list().at(size_t(number.asInt())));
            const Reply reply = replay(store, commit);
            EXPECT_TRUE(reply) << operation << ", commit " << number.asInt() << ": " << reply.text;
        }
    }
}

// The pointers lead into the two tables themselves, so the loops must go by reference; a copy
// would be gone before the tests run.
std::vector<const SocialOperation*> all() {
    std::vector<const SocialOperation*> operations;
    for (const SocialOperation& each : operations_test::operations)
        if (each.name != std::string("Search")) operations.push_back(&each);  // it changes nothing
    for (const SocialOperation& each : others) operations.push_back(&each);
    return operations;
}
// GoogleTest accepts only letters, digits and underscores in these names, and no name twice, so a
// new operation needs a unique name without spaces.
INSTANTIATE_TEST_SUITE_P(, WholeCommits, testing::ValuesIn(all()),
                         [](const auto& test) { return std::string(test.param->name); });

}  // namespace
