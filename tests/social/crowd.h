// A crowd of accounts, and what players do to others. Add each new operation that changes what others may read before
// their own commits.
#pragma once
#include "social/operations.h"

namespace operations_test {

struct Crowd;

// Eve stands for whichever account of the crowd has its turn. Leader and CoLeader are looked up
// anew for each act in the stored team, so the actor can change during a run.
enum class By { Eve, Leader, CoLeader, Bob };

/// What the accounts of a crowd, which are all called Eve, do one after the other. Or the team's leader or Bob does it,
/// perhaps to one of them.
struct Deed {
    const char* name;
    // Runs once for each account, with Ann's device in use and before gather loads the account's
    // user and friends, so what it stores is there when they load.
    std::function<void(Crowd&, SocialDevice& eve)> prepare;
    // Runs with the actor's device in use. eve is the account whose turn it is, even when somebody
    // else acts.
    std::function<Answer<bool>(Crowd&, SocialDevice& eve)> act;
    By by = By::Eve;
    /// What Ann has begun with some of them just before her operation, which may have to wait for it.
    std::function<void(Crowd&, SocialDevice& eve)> begin = {};
};

// The order of calls matters: choose sets player and team, which the deeds read; gather creates,
// prepares and loads the accounts; then each act gives one of them a turn. An act that runs to its
// end leaves Ann's device in use.
struct Crowd : Community {
    Crowd() : Community(false) {}

    std::string player, team;  // whom the deed is for
    std::vector<std::unique_ptr<SocialDevice>> crowd;
    // acts counts the turns begun, also those that found no actor. successes counts the answers
    // that came in time and were true.
    int acts = 0, successes = 0;

    // One word picks both targets: "Bob" means Bob and the cooks, "Bakers" means Ann and the
    // bakers, and anything unknown means Ann and the cooks.
    void choose(const std::string& whom) {
        player = whom == "Bob" ? bob.id : ann.id;
        team = whom == "Bakers" ? bakers : whom == "Ann's team" ? annsTeam : cooks;
    }
    void gather(const Deed& deed, int accounts) {
        for (int i = 0; i < accounts; i++) {
            crowd.push_back(std::make_unique<SocialDevice>(*this, "Eve" + std::to_string(i), 15));
            devices.pop_back();  // it steps only when it acts
            ann.use();
            deed.prepare(*this, *crowd.back());
        }
        // The accounts load only after all of them are prepared, so each starts from the final
        // lists and team. use() comes first in the loop, since the lines after it reach the
        // preferences, random numbers and managers of the device in use.
        for (const auto& eve : crowd) {
            eve->use();
            SPrefs::SetInt("LifeStorage", 3);                                   // enough to help others
            engine::game().random = Random(std::hash<std::string>()(eve->id));  // or all draw the same ids
            UserManager::CreateOrUpdateCurrentUserDetails(eve->id);
            state<GameFriendsManager>().InitializeGameFriendsManagerData();
            for (int frame = 0; frame < 8; frame++) eve->step(.02);
        }
        steps(.3);
    }
    void act(const Deed& deed) {
        constexpr size_t MostActs = 10;  // of each account in a day
        // Three accounts get 30 acts in all, and later calls do nothing. An empty crowd also
        // returns here, before its size would divide by zero below.
        if (size_t(acts) >= MostActs * crowd.size()) return;
        // The accounts take turns. acts is raised before the deed runs, so a deed sees 1 during
        // the first act, while the account acting is the one at index 0.
        SocialDevice& eve = *crowd[size_t(acts++) % crowd.size()];
        SocialDevice* const actor = deed.by == By::Eve   ? &eve
                                    : deed.by == By::Bob ? &bob
                                                         : leader(deed.by == By::Leader ? "Leader" : "CoLeader");
        // Nobody acts when the role belongs to someone whom leader() doesn't look for, such as
        // Ann, but the turn has been counted.
        if (!actor) return;
        ann.use();
        // Each change comes at another second, or what is withdrawn and sent again would look the same.
        const Date now = engine::game().clock.utc + Span::seconds(acts);
        actor->use();
        // The time was read on Ann's device, so the third act happens at least three seconds after
        // her time. max keeps an actor whose clock is ahead from going back.
        engine::game().clock.utc = std::max(engine::game().clock.utc, now);
        const Answer<bool> answer = deed.act(*this, eve);
        for (int frame = 0; frame < 200 && !answer.given(); frame++) actor->step(.02);
        for (int frame = 0; frame < 3; frame++) actor->step(.02);  // others hear of it
        // resultOf may run only for an answer that has been given, which the order of the two
        // conditions ensures.
        successes += answer.given() && resultOf(answer);
        ann.use();
    }
    static bool resultOf(const Answer<bool>& answer) {
        bool result = false;
        // The routine writes to a local variable through a reference, so it has to end within run.
        // That is why only answers already given may come here.
        run(lastingHost(), [&]() -> Routine { result = co_await answer; });
        return result;
    }

    // ---- what the accounts are

    void befriend(const SocialDevice& eve, const std::vector<GameFriendChatData>& messages = {}) {
        // There is one chat per account: its id is derived from Eve's, and both friend lists and
        // the chat document carry it.
        const std::string chat = "20260101" + eve.id;
        Batch batch;
        for (const auto& [owner, other] : {std::pair(player, eve.id), std::pair(eve.id, player)}) {
            UserGameFriendsData list = friendsIn(owner);
            list.gameFriends.push_back({other, chat});
            batch.set(FriendDocuments::UserGameFriendDataBase() / owner, FriendDocuments::fields(list));
        }
        batch.set(FriendDocuments::UserGameFriendshipDataBase() / chat,
                  FriendDocuments::fields(GameFriendshipData{chat, {eve.id, player}, 1, messages, {0, 0}}));
        write(batch);
    }
    void addRequest(const std::string& from, const std::string& to) {
        Batch batch;
        // The same entry goes into both lists, with sender and receiver in the same order, so
        // either side can tell who asked.
        for (const std::string& owner : {from, to}) {
            UserGameFriendsData list = friendsIn(owner);
            list.gameFriendRequests.push_back({from, to, 1});
            batch.set(FriendDocuments::UserGameFriendDataBase() / owner, FriendDocuments::fields(list));
        }
        write(batch);
    }
    void enter(const SocialDevice& eve, FieldValues fields = {}) {
        // Member is counted from the new id list, not raised by one, so the two agree: "a,b" and
        // Eve's "c" give "a,b,c" and 3.
        const std::string ids = stored(Paths::GetLBTeamData(team))["TeamUserIDs"].text() + "," + eve.id;
        fields.insert({{"TeamUserIDs", ids}, {"Member", int(splitIds(ids).size())}});
        write(Batch()
                  .update(Paths::GetLBTeamData(team), fields)
                  .update(Paths::GetLBUserData(eve.id), {{"TeamID", team}}));
    }
    static Team teamOf(const std::string& id) {
        const auto found = std::make_shared<TeamDetail>();
        found->TeamID = id;
        return found;
    }
    Team thisTeam() const { return teamOf(team); }
    SocialDevice* leader(const char* role) {
        // The role is read from the store at each call, so it follows changes made during the run.
        // Anyone but the crowd, Bob and Cy gives null, which makes act skip its turn.
        const Data id = stored(Paths::GetLBTeamData(team))[role];
        for (const auto& eve : crowd)
            if (id == eve->id) return eve.get();
        return id == bob.id ? &bob : id == cy.id ? &cy : nullptr;
    }
};

// This is the manager of the device in use, so call it only after the right use().
inline GameFriendsManager& friends() { return state<GameFriendsManager>(); }

inline const auto nothing = [](Crowd&, SocialDevice&) {};
inline const auto isPlaymate = [](Crowd& c, SocialDevice& eve) { c.befriend(eve); };
inline const auto isMember = [](Crowd& c, SocialDevice& eve) { c.enter(eve); };

/// Ann's team is private, or strangers could enter before an operation begins.
inline const auto isStranger = [](Crowd& c, SocialDevice&) {
    if (c.team == c.annsTeam) c.write(Batch().update(Paths::GetLBTeamData(c.team), {{"TeamType", "Public"}}));
};

inline Answer<bool> askOrWithdraw(const std::string& player) {
    // As long as nobody answers, each account alternates: with two of them, acts 1 and 2 send
    // requests, and acts 3 and 4 withdraw them.
    return friends().IsAlreadyRequestSent(player) ? friends().DeleteGameFriendRequest(player)
                                                  : friends().SendFriendRequest(player);
}
inline Answer<bool> post(const std::string& team, MessageType type, const std::string& text) {
    auto message = MessageSendHalper::notice(type, *CurrentUser::User(), team);
    message.Message = text;
    return Team_Chat_Operations::PostMessage(message);
}

inline const Deed towardsPlayers[] = {
    {"AskAndWithdraw", nothing, [](Crowd& c, SocialDevice&) { return askOrWithdraw(c.player); }},
    {"WithdrawAndAsk", [](Crowd& c, SocialDevice& eve) { c.addRequest(eve.id, c.player); },
     [](Crowd& c, SocialDevice&) { return askOrWithdraw(c.player); }},
    {"AcceptAndPart", [](Crowd& c, SocialDevice& eve) { c.addRequest(c.player, eve.id); },
     [](Crowd& c, SocialDevice&) {
         // The first turn of an account accepts the request from prepare, and the next one ends
         // the friendship.
         return friends().IsUserFriend(c.player) ? friends().RemoveFriend(c.player)
                                                 : friends().AcceptGameFriendRequest(c.player);
     }},
    {"Reject", [](Crowd& c, SocialDevice& eve) { c.addRequest(c.player, eve.id); },
     [](Crowd& c, SocialDevice&) { return friends().DeleteGameFriendRequest(c.player); }},
    {"Part", isPlaymate, [](Crowd& c, SocialDevice&) { return friends().RemoveFriend(c.player); }},
    {"Write", isPlaymate,
     [](Crowd& c, SocialDevice&) {
         return friends().SendChatToGameFriend(friends().userGameFriendsData.friendOf(c.player)->friendshipUniqueID,
                                               MessageType::ChatType, "hi " + std::to_string(c.acts));
     }},
    {"GiveLife",
     [](Crowd& c, SocialDevice& eve) {
         // The chat starts with a single message, the player's request for a life, which act finds
         // at the front.
         c.befriend(eve, {GameFriendChatData{c.player, 5, int(MessageType::RequestingHeartType), "0/1/"}});
     },
     [](Crowd& c, SocialDevice&) {
         // Without a chat, the act answers false at once and counts as no success.
         const auto* const chat = friends().GetGameFriendshipDataWithUser(c.player);
         return chat ? friends().helpFriend(chat->friendshipUniqueID, chat->gameFriendChatDatas.front())
                     : Answer(false);
     }},
    {"EndAccount", isPlaymate, [](Crowd&, SocialDevice& eve) { return UserManager::DeleteUserRecord(eve.id); }},
    {"Visit", nothing,
     [](Crowd& c, SocialDevice& eve) { return UserManager::updateUserFields(c.player, {{"ViewedUsers", eve.id}}); }},
    {"BobAsks", nothing, [](Crowd& c, SocialDevice&) { return askOrWithdraw(c.player); }, By::Bob},
    {"BobAsksOthers", nothing, [](Crowd&, SocialDevice& eve) { return askOrWithdraw(eve.id); }, By::Bob},
    {"BobWrites", nothing,
     [](Crowd& c, SocialDevice&) {
         // Bob needs no preparation here, so whether he can write depends on a chat that he
         // already has with the player.
         const auto* const chat = friends().GetGameFriendshipDataWithUser(c.player);
         return chat ? friends().SendChatToGameFriend(chat->friendshipUniqueID, MessageType::ChatType, "hi")
                     : Answer(false);
     },
     By::Bob},
    {"BobRenames", nothing,
     [](Crowd& c, SocialDevice&) {
         return UserManager::updateUserFields(c.bob.id, {{"DisplayName", "Bob" + std::to_string(c.acts)}});
     },
     By::Bob},
    {"BobWritesToTeam", nothing,
     [](Crowd&, SocialDevice&) { return post(CurrentUser::User()->TeamID, MessageType::ChatType, "hi"); }, By::Bob},
    {"BobAsksTeamForLives", nothing,
     [](Crowd&, SocialDevice&) {
         // The team is the one in Bob's own record, which need not be the one that choose has set.
         return post(CurrentUser::User()->TeamID, MessageType::RequestingHeartType, LifeRequest().text());
     },
     By::Bob},
};

// Enters the team, claims the gift and leaves again whatever the claim gives, so the next turn
// starts outside. The answer comes only after leaving and tells about the claim alone.
inline Answer<bool> enterClaimAndLeave(const Team& team, const std::string& giver, int64_t time) {
    Answer<bool> done;
    // The routine may outlast this function, so it captures the arguments by value. Copies of done
    // share one result, which is how the caller hears of give.
    run(lastingHost(), [=]() -> Routine {
        co_await TeamMembership::join(team);
        const bool isClaimed =
            co_await ChatAnswers::claimGift({team->TeamID, giver, "", time, MessageType::CookPassType, ""}, {});
        co_await TeamMembership::leave();
        done.give(isClaimed);
    });
    return done;
}

inline const Deed towardsTeams[] = {
    {"EnterAndLeave", isStranger,
     [](Crowd& c, SocialDevice&) {
         return CurrentUser::User()->TeamID == c.team ? TeamMembership::leave() : TeamMembership::join(c.thisTeam());
     }},
    {"EnterClaimAndLeave", isStranger,
     [](Crowd& c, SocialDevice&) { return enterClaimAndLeave(c.thisTeam(), c.bob.id, 5); }},
    {"EnterClaimAnnsAndLeave",
     [](Crowd& c, SocialDevice&) {
         isStranger(c, c.ann);
         // The gift is stored under "4", and the claim below names time 4; the two must match.
         c.write(Batch().merge(Paths::GetChatUserDoc(c.team, c.ann.id), {{"4", "CookPassType:Coin/250/" + c.ann.id}}));
     },
     [](Crowd& c, SocialDevice&) { return enterClaimAndLeave(c.thisTeam(), c.ann.id, 4); }},
    {"AskAndEnterAnother", nothing,
     [](Crowd& c, SocialDevice&) {
         Answer<bool> done;
         // The teams are taken out of the crowd before the routine starts. The other team always
         // differs from the one asked: the cooks if that is the bakers, else the bakers. The
         // answer reports the request only.
         run(lastingHost(),
             [done, team = c.thisTeam(), other = Crowd::teamOf(c.team == c.bakers ? c.cooks : c.bakers)]() -> Routine {
                 const bool hasAsked = co_await TeamMembership::ask(team);
                 co_await TeamMembership::join(other);
                 co_await TeamMembership::leave();
                 done.give(hasAsked);
             });
         return done;
     }},
    {"LeaveAndEnter", isMember,
     [](Crowd& c, SocialDevice&) {
         // The condition is the same as in EnterAndLeave, but these accounts are members, so they
         // begin by leaving.
         return CurrentUser::User()->TeamID == c.team ? TeamMembership::leave() : TeamMembership::join(c.thisTeam());
     }},
    {"LeadAndLeave",
     [](Crowd& c, SocialDevice& eve) {
         // Each account makes itself leader on entering, so the last one gathered leads at first.
         // In Ann's team nobody enters.
         if (c.team != c.annsTeam) c.enter(eve, {{"Leader", eve.id}});
     },
     [](Crowd& c, SocialDevice&) {
         const std::string& me = CurrentUser::User()->ID;
         // Bob and Cy stay when they hold the lead, so only accounts of the crowd leave by this
         // deed.
         return me == c.bob.id || me == c.cy.id ? Answer(false) : TeamMembership::leave();
     },
     By::Leader},
    {"Ask", nothing, [](Crowd& c, SocialDevice&) { return TeamMembership::ask(c.thisTeam()); }},
    {"Repair", nothing, [](Crowd& c, SocialDevice&) { return TeamMembership::repair(c.team); }},
    {"Write", isMember,
     [](Crowd& c, SocialDevice&) { return post(c.team, MessageType::ChatType, "hi " + std::to_string(c.acts)); }},
    {"AskForLives", isMember,
     [](Crowd& c, SocialDevice&) { return post(c.team, MessageType::RequestingHeartType, LifeRequest().text()); }},
    {"Help", isMember,
     [](Crowd& c, SocialDevice&) {
         return ChatAnswers::help({c.team, c.bob.id, "", 5, MessageType::RequestingHeartType, ""}, {});
     }},
    {"HelpAnn",
     [](Crowd& c, SocialDevice& eve) {
         c.enter(eve);
         // The account is already in the crowd here, so size() is its number counted from 1.
         // Accounts 1 to 4 share the request at 100, accounts 5 to 9 the one at 101.
         const std::string time = std::to_string(100 + c.crowd.size() / 5);  // each request gets five lives
         c.write(Batch().merge(Paths::GetChatUserDoc(c.team, c.ann.id), {{time, "RequestingHeartType:0/5/"}}));
     },
     [](Crowd& c, SocialDevice&) {
         if (c.acts > 10) return Answer(false);  // two requests a day, and five lives for each
         // This repeats the sum from prepare for the account whose turn it is. With six accounts,
         // act 5 gives 100 + 5 / 5 = 101, while act 7 is account 1 again and gives 100.
         const int64_t time = 100 + (size_t(c.acts - 1) % c.crowd.size() + 1) / 5;
         return ChatAnswers::help({c.team, c.ann.id, "", time, MessageType::RequestingHeartType, ""}, {});
     }},
    {"RaiseLevel", isMember,
     [](Crowd& c, SocialDevice& eve) { return UserManager::updateUserFields(eve.id, {{"ReachLevel", 20 + c.acts}}); }},
    {"EndAccount", isMember, [](Crowd&, SocialDevice& eve) { return UserManager::DeleteUserRecord(eve.id); }},
    {"Rename", isMember,
     [](Crowd& c, SocialDevice&) {
         return TeamMembership::edit(teamForm("Cooks" + std::to_string(c.acts)), teamForm("Cooks"));
     },
     By::Leader},
    {"OpenAndClose", isMember,
     [](Crowd& c, SocialDevice&) {
         // Odd acts ask for Private with Public in the second form, even acts the reverse, so
         // consecutive acts ask for opposite types.
         return TeamMembership::edit(teamForm("Cooks", c.acts % 2 ? SelectTeamType::Private : SelectTeamType::Public),
                                     teamForm("Cooks", c.acts % 2 ? SelectTeamType::Public : SelectTeamType::Private));
     },
     By::Leader},
    {"Promote", isMember, [](Crowd&, SocialDevice& eve) { return TeamMembership::promote(eve.id); }, By::Leader},
    {"ClearChat", isMember,
     [](Crowd& c, SocialDevice&) { return Team_Chat_Operations::DeleteAllChatTypeMessages(c.team); }, By::Leader},
    {"Found", nothing,
     [](Crowd&, SocialDevice&) {
         return CurrentUser::User()->TeamID.empty() ? TeamMembership::create(teamForm("Eves"))
                                                    : TeamMembership::leave();
     }},
    {"RemoveAsCoLeader", [](Crowd& c, SocialDevice& eve) { c.enter(eve, {{"CoLeader", eve.id}}); },
     [](Crowd&, SocialDevice& eve) { return TeamMembership::remove(eve.id); }, By::CoLeader},
    {"Remove", isMember, [](Crowd&, SocialDevice& eve) { return TeamMembership::remove(eve.id); }, By::Leader},
};

/// Withdraws the request and asks again, also after a friendship.
inline Answer<bool> askAgain(const std::string& player) {
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        // Either branch first clears what is between the two players; when there is nothing, the
        // request goes out directly. The results of clearing are ignored, and only the new request
        // counts.
        if (friends().IsUserFriend(player))
            co_await friends().RemoveFriend(player);
        else if (friends().IsAlreadyRequestSent(player))
            co_await friends().DeleteGameFriendRequest(player);
        done.give(co_await friends().SendFriendRequest(player));
    });
    return done;
}

/// They withdraw what Ann answers, or change what she does with them.
inline const Deed towardsAnswers[] = {
    {"AskWhoeverAccepts", [](Crowd& c, SocialDevice& eve) { c.addRequest(eve.id, c.ann.id); },
     [](Crowd& c, SocialDevice&) { return askAgain(c.ann.id); }, By::Eve,
     [](Crowd&, SocialDevice& eve) { friends().AcceptGameFriendRequest(eve.id); }},
    {"AskWhoeverRejects", [](Crowd& c, SocialDevice& eve) { c.addRequest(eve.id, c.ann.id); },
     [](Crowd& c, SocialDevice&) { return askAgain(c.ann.id); }, By::Eve,
     [](Crowd&, SocialDevice& eve) { friends().DeleteGameFriendRequest(eve.id); }},
    {"WriteToWhoeverParts", isPlaymate,
     [](Crowd& c, SocialDevice&) {
         // Once Ann has parted there is no entry any more, and the account goes over to asking and
         // withdrawing.
         const auto* const entry = friends().userGameFriendsData.friendOf(c.ann.id);
         return entry ? friends().SendChatToGameFriend(entry->friendshipUniqueID, MessageType::ChatType, "stay")
                      : askOrWithdraw(c.ann.id);
     },
     By::Eve, [](Crowd&, SocialDevice& eve) { friends().RemoveFriend(eve.id); }},
    {"LeaveWhoeverHelps",
     [](Crowd& c, SocialDevice& eve) {
         c.enter(eve);
         c.write(Batch().merge(Paths::GetChatUserDoc(c.team, eve.id), {{"7", "RequestingHeartType:0/5/"}}));
     },
     [](Crowd& c, SocialDevice&) {
         return CurrentUser::User()->TeamID == c.team ? TeamMembership::leave() : TeamMembership::join(c.thisTeam());
     },
     By::Eve,
     [](Crowd& c, SocialDevice& eve) {
         // Ann's lives are set again for each account, or helping several could use them up. Her
         // answer isn't awaited, so the account's act can come in between.
         SPrefs::SetInt("LifeStorage", 3);
         ChatAnswers::help({c.team, eve.id, "", 7, MessageType::RequestingHeartType, ""}, {});
     }},
    {"HelpWhoeverIsHelped",
     [](Crowd& c, SocialDevice& eve) {
         c.enter(eve);
         c.write(Batch().merge(Paths::GetChatUserDoc(c.team, eve.id), {{"7", "RequestingHeartType:0/5/"}}));
     },
     [](Crowd& c, SocialDevice&) {
         // At most the first five accounts are helped. acts is one ahead of the index of the
         // acting account, so in the first round of three accounts Eve0 helps Eve1, and Eve2 helps
         // Eve0.
         const std::string& other = c.crowd[size_t(c.acts) % std::min<size_t>(c.crowd.size(), 5)]->id;
         return ChatAnswers::help({c.team, other, "", 7, MessageType::RequestingHeartType, ""}, {});
     },
     By::Eve,
     [](Crowd& c, SocialDevice& eve) {
         SPrefs::SetInt("LifeStorage", 3);
         ChatAnswers::help({c.team, eve.id, "", 7, MessageType::RequestingHeartType, ""}, {});
     }},
    {"LeaveWhoeverClaims",
     [](Crowd& c, SocialDevice& eve) {
         c.enter(eve);
         // The account offers this gift itself, under the time 7 that Ann's claim names, and may
         // leave while she claims it.
         c.write(Batch().merge(Paths::GetChatUserDoc(c.team, eve.id), {{"7", "CookPassType:Coin/250/" + eve.id}}));
     },
     [](Crowd& c, SocialDevice&) {
         return CurrentUser::User()->TeamID == c.team ? TeamMembership::leave() : TeamMembership::join(c.thisTeam());
     },
     By::Eve,
     [](Crowd& c, SocialDevice& eve) {
         ChatAnswers::claimGift({c.team, eve.id, "", 7, MessageType::CookPassType, ""}, {});
     }},
    {"LeaveWhoeverPromotes", isMember,
     [](Crowd& c, SocialDevice&) {
         // Leaving can come between the start of Ann's promotion and its commit, so she may be
         // promoting somebody who is no longer a member.
         return CurrentUser::User()->TeamID == c.team ? TeamMembership::leave() : TeamMembership::join(c.thisTeam());
     },
     By::Eve, [](Crowd&, SocialDevice& eve) { TeamMembership::promote(eve.id); }},
    {"LeaveWhoeverRemoves", isMember,
     [](Crowd& c, SocialDevice&) {
         return CurrentUser::User()->TeamID == c.team ? TeamMembership::leave() : TeamMembership::join(c.thisTeam());
     },
     By::Eve, [](Crowd&, SocialDevice& eve) { TeamMembership::remove(eve.id); }},
};

}  // namespace operations_test
