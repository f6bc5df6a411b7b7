// Each operation that players can start, on a slow line, while others change what it reads, just before each of its
// commits. However many they are, they must not hold up an honest player for long.
//
// ./test runs a sample. For all pairs, which take four minutes of one processor: CROWDS=all ./test Crowd
#include <cstdlib>

#include "social/crowd.h"
#include "social/teams/season_pass_gifts.h"

using namespace operations_test;

namespace {

constexpr double Delay = .3;       // seconds between a request of Ann's game and the store
constexpr double LongestWait = 3;  // seconds, compared with the same operation without the crowd
constexpr double GivesUp = 30;     // seconds until the test stops
constexpr int Few = 5, Many = 30;  // accounts. Each acts a few times, as the server's daily limits allow.
constexpr size_t Sample = 30;      // ./test tries one pair of so many

/// These have held up players once, so ./test tries them, too.
constexpr std::pair<std::string_view, std::string_view> alwaysTried[] = {{"PostMessage", "Part"},
                                                                         {"PostMessage", "AcceptAndPart"},
                                                                         {"ClaimGift", "EnterClaimAndLeave"},
                                                                         {"AcceptRequest", "AskAndWithdraw"},
                                                                         {"JoinTeam", "EnterAndLeave"},
                                                                         {"LeaveTeam", "HelpAnn"},
                                                                         {"LeaveTeam", "EndAccount"},
                                                                         {"AcceptRequest", "AskWhoeverAccepts"},
                                                                         {"AskToJoin", "Rename"},
                                                                         {"ClearChat", "EnterAndLeave"}};

/// Why an operation may take longer, or never happen. A star stands for all.
struct Excuse {
    const char *operations, *deeds, *why;
};
const Excuse excuses[] = {
    {"SendRequest,AcceptRequest", "BobAsks", "it is about Bob's own request"},
    {"JoinTeam,SwitchTeam,AskToJoin", "OpenAndClose", "the leader lets in whom he likes"},
    {"RemoveMemberAsCoLeader", "Promote,RemoveAsCoLeader", "somebody else has the role now"},
    {"RemoveMemberAsCoLeader", "Rename,OpenAndClose", "the leader could take the role from her"},
    {"RemoveAnsweredRequest", "OpenAndClose", "nobody waits for it"},
    {"RepairTeam", "EnterAndLeave,RemoveAsCoLeader", "nobody waits for it"},
    {"LeaveAndEndTeam,LeaveAndPassOnTheLead", "LeaveAndEnter,EndAccount",
     "the store names another heir after five seconds"},
    {"CountScore", "*", "the crowd changes the score"},
    {"HelpTeamMate", "Help", "a request gets five lives"},
};
bool isExcused(const std::string& operation, const std::string& deed) {
    const auto names = [](const char* list, const std::string& name) {
        return list == std::string("*") || std::ranges::count(splitIds(list), name) > 0;
    };
    return std::ranges::any_of(
        excuses, [&](const Excuse& each) { return names(each.operations, operation) && names(each.deeds, deed); });
}

const SocialOperation more[] = {
    {"EndAccount",
     [](Community& c) {
         c.befriend();
         c.joinCooks();
     },
     [](Community& c) {
         run(lastingHost(), [me = c.ann.id]() -> Routine {
             co_await TeamMembership::leaveForGood(me);
             co_await GameFriendsManager::endAllFriendships(me);
         });
         return std::nullopt;
     },
     [](Community& c) { return !c.isIn(c.cooks) && !c.friendsIn(c.bob.id).friendOf(c.ann.id); }},
    {"ShareGift", [](Community& c) { c.joinCooks(); },
     [](Community&) { return ChatHandler::SendCookPassMessage(RewardType::Coin, 250); },
     [](Community& c) {
         return c.stored(Paths::GetChatUserDoc(c.cooks, c.ann.id)).toJson().find("Coin/250/") != std::string::npos;
     }},
};

struct Outcome {
    double seconds = 0;    // until Ann's operation has happened
    int successes = 0;     // of the crowd
    bool hasTeam = false;  // which Ann has founded
};
/// Ann tries it again after an error.
Outcome perform(const SocialOperation& operation, const Deed* deed = nullptr, const std::string& whom = "",
                int accounts = 0, bool acts = true) {
    Crowd c;
    operation.prepare(c);
    c.choose(whom);
    if (deed) c.gather(*deed, accounts);
    c.ann.use();
    UnsteadyDocuments& line = *c.ann.connection;
    line.delay = Delay;
    if (deed && deed->begin)
        for (const auto& eve : c.crowd) deed->begin(c, *eve);
    std::optional<Answer<bool>> answer = operation.start(c);
    const auto isDone = [&] {
        if (answer && !answer->given()) return false;
        return (answer && Crowd::resultOf(*answer)) || operation.hasHappened(c);
    };
    double passed = 0;
    for (int sent = 0; passed < GivesUp && !isDone(); passed += .1) {
        // What Ann has begun fails only if it changes between the read and the commit.
        const int requests = line.commits + (deed && deed->begin ? 0 : line.reads + line.queries);
        if (deed && acts && std::exchange(sent, requests) != requests)
            for (size_t i = 0; i < (deed->begin ? c.crowd.size() : 1); i++) c.act(*deed);
        c.steps(.1);
        c.ann.use();
        if (answer && answer->given() && !isDone()) answer = operation.start(c);
    }
    return {passed, c.successes, !c.annsTeam.empty()};
}

struct CrowdTest : testing::TestWithParam<SocialOperation> {};

TEST_P(CrowdTest, HoldsNobodyUp) {
    const SocialOperation& operation = GetParam();
    const Outcome alone = perform(operation);
    const bool triesAll = std::getenv("CROWDS");
    size_t pair = std::hash<std::string_view>()(operation.name);
    const auto isTried = [&](const Deed& deed) {
        const bool isInSample = ++pair % Sample == 0 || triesAll;
        const std::pair<std::string_view, std::string_view> names(operation.name, deed.name);
        return (isInSample || std::ranges::count(alwaysTried, names) > 0) && !isExcused(operation.name, deed.name);
    };
    const auto tryEach = [&](const auto& deeds, const std::vector<const char*>& all) {
        for (const Deed& deed : deeds)
            for (const char* whom : all) {
                if (!isTried(deed)) continue;
                const auto secondsWith = [&](int accounts, bool acts = true) {
                    return perform(operation, &deed, whom, accounts, acts).seconds;
                };
                const double without = deed.begin ? secondsWith(Few, false) : alone.seconds;
                double with = secondsWith(Few);
                // If they have held her up at all, more of them may do it for longer.
                if (with > without + .2 && !deed.begin) with = secondsWith(Many);
                EXPECT_LT(with, without + LongestWait) << deed.name << ", " << whom;
            }
    };
    tryEach(towardsPlayers, {"Ann", "Bob"});
    tryEach(towardsAnswers, {alone.hasTeam ? "Ann's team" : "Cooks"});
    tryEach(towardsTeams,
            alone.hasTeam ? std::vector{"Cooks", "Bakers", "Ann's team"} : std::vector{"Cooks", "Bakers"});
}

/// Otherwise the test would prove nothing.
TEST(Crowd, DoesWhatItSays) {
    const auto expectSuccess = [](const auto& deeds) {
        for (const Deed& deed : deeds)
            EXPECT_TRUE(std::ranges::any_of(operations, [&](const SocialOperation& operation) {
                static const std::set<std::string> some{"PostMessage", "AskToJoin", "HelpTeamMate", "ClaimGift",
                                                        "RepairTeam"};
                return some.contains(operation.name) && perform(operation, &deed, "", 2).successes > 0;
            })) << deed.name;
    };
    expectSuccess(towardsPlayers);
    expectSuccess(towardsTeams);
}

const auto nameOf = [](const auto& test) { return std::string(test.param.name); };
INSTANTIATE_TEST_SUITE_P(, CrowdTest, testing::ValuesIn(operations), nameOf);
INSTANTIATE_TEST_SUITE_P(More, CrowdTest, testing::ValuesIn(more), nameOf);

}  // namespace
