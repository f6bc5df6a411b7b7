// What every document store must do. Each test runs with the store on the device, and with two server processes.
#include <limits>

#include "support/documents_fixture.h"

using namespace test_documents;

namespace {

struct Conformance : WithBothStores, DocumentsFixture {
    Conformance() : DocumentsFixture(bothStores) {}
};
INSTANTIATE_TEST_SUITE_P(, Conformance, BothStores, nameOfStore);

std::string summaryOf(const Snapshot& snapshot) {
    std::string text;
    for (const DocumentChange& change : snapshot.changes) text += "+~-"[int(change.kind)] + change.document.id() + " ";
    text += "|";
    for (const Document& document : snapshot.documents) text += " " + document.id();
    return text;
}

TEST_P(Conformance, WritesChangeTheFieldsTheyName) {
    const DocumentPath team = Teams / "t1";
    EXPECT_EQ(write(ann, Batch().update(team, {{"Name", "Chefs"}})), Error::Missing);
    EXPECT_EQ(write(ann, Batch().merge(team, {{"Name", "Chefs"}, {"Score", increment(2)}, {"Old", 1}})), Error::None);
    EXPECT_EQ(write(bob, Batch().update(team, {{"Score", increment(1.5)}, {"Old", removed()}, {"At", serverTime()}})),
              Error::None);
    const Document found = read(ann, team);
    EXPECT_EQ(found["Name"], "Chefs");
    EXPECT_EQ(found["Score"], 3.5);
    EXPECT_FALSE(found.fields.has("Old"));
    EXPECT_LE(Date{found["At"].asInt()}, store.time());
    EXPECT_GT(Date{found["At"].asInt()}, store.time() - Span::minutes(1));

    // A batch that can't be carried out as a whole leaves everything as it was.
    EXPECT_EQ(write(ann, Batch().set(team, {{"Name", "Cooks"}}).update(Teams / "none", {{"Name", "x"}})),
              Error::Missing);
    EXPECT_EQ(write(ann, Batch().remove(team).merge(Teams / "t2", {{"Score", "much"}, {"Name", increment("x")}})),
              Error::None);
    EXPECT_EQ(write(ann, Batch().set(team, {{"Name", "Cooks"}}).update(Teams / "t2", {{"Score", increment(1)}})),
              Error::Failed);
    EXPECT_FALSE(read(ann, team).exists());
}

TEST_P(Conformance, AQueryCanLeaveOutFields) {
    ASSERT_EQ(write(ann, Batch().set(Teams / "a", {{"Name", "Cooks"}, {"Score", 3}}).set(Teams / "b", {{"Score", 3}})),
              Error::None);
    const auto found = find(bob, Query(Teams).equal("Score", 3).only({"Name", "Members"}));
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0].fields, (Data::Map{{"Name", "Cooks"}}));
    EXPECT_EQ(found[1].fields, Data::Map());
}

TEST_P(Conformance, ValuesComeBackExactly) {
    constexpr int64_t Most = std::numeric_limits<int64_t>::max(), Least = std::numeric_limits<int64_t>::min();
    const std::string zero("a\0b", 3);
    const Data::Map fields = {{"most", Most},
                              {"least", Least},
                              {"doubles", Data::List{1e308, -5e-324, 0.1, -0., 3., 9007199254740993.}},
                              {"zero", zero},
                              {zero, true},
                              {"", Data::Map{{"'; DROP TABLE documents; --", "\\ \" \x7f \u2028 雪 🍲"}}},
                              {"null", Data()},
                              {"lists", Data::List{Data::List(), Data::Map(), false}}};
    ASSERT_EQ(write(ann, Batch().set(Teams / "'); DROP TABLE \"x\" {雪}", fields)), Error::None);
    EXPECT_EQ(read(bob, Teams / "'); DROP TABLE \"x\" {雪}").fields.toJson(), Data(fields).toJson());

    EXPECT_EQ(write(ann, Batch().set(Teams / "sum", {{"whole", Most}, {"double", 1e308}})), Error::None);
    EXPECT_EQ(write(ann, Batch().merge(Teams / "sum", {{"whole", increment(1)}})), Error::Failed);
    EXPECT_EQ(write(ann, Batch().merge(Teams / "sum", {{"double", increment(1e308)}})), Error::Failed);
    // These have no form in JSON.
    const double infinite = std::numeric_limits<double>::infinity();
    EXPECT_EQ(write(ann, Batch()
                             .set(Teams / "odd", {{"a", infinite}, {"b", "x\xff"}, {"c", infinite}})
                             .merge(Teams / "odd", {{"c", increment(2)}})),
              Error::None);
    EXPECT_EQ(read(bob, Teams / "odd").fields, Data(Data::Map{{"a", Data()}, {"b", "x\ufffd"}, {"c", 2}}));
}

TEST_P(Conformance, QueriesFilterOrderAndLimit) {
    Batch batch;
    batch.set(Teams / "a", {{"Land", "India"}, {"Score", 5}, {"Members", Data::List{"ann", "bob"}}});
    batch.set(Teams / "b", {{"Land", "India"}, {"Score", 7.5}, {"Members", Data::List{"cem"}}});
    batch.set(Teams / "c", {{"Land", "Peru"}, {"Score", 7}, {"Members", Data::List{"ann"}}});
    batch.set(Teams / "d", {{"Land", "India"}, {"Score", 5}});
    batch.set(Teams / "e", {{"Land", "India"}});
    batch.set(Teams / "f", {{"Land", "' OR 1=1 --"}, {"Score", "9"}});
    ASSERT_EQ(write(ann, batch), Error::None);

    EXPECT_EQ(ids(bob, Query(Teams).equal("Land", "India")), "a b d e ");
    EXPECT_EQ(ids(bob, Query(Teams).equal("Land", "' OR 1=1 --")), "f ");
    EXPECT_EQ(ids(bob, Query(Teams).greater("Score", 5)), "b c ");
    EXPECT_EQ(ids(bob, Query(Teams).contains("Members", "ann")), "a c ");
    EXPECT_EQ(ids(bob, Query(Teams).equal("Land", "India").orderByDescending("Score")), "b a d ");
    EXPECT_EQ(ids(bob, Query(Teams).orderBy("Score").orderByDescending("Land").limit(3)), "a d c ");
    EXPECT_EQ(ids(bob, Query(Teams / "c")), "c ");
}

TEST_P(Conformance, ListenersHearOrderedChangesOfOthers) {
    ASSERT_EQ(write(ann, Batch().set(Teams / "a", {{"Score", 1}}).set(Teams / "b", {{"Score", 2}})), Error::None);
    std::vector<std::string> received;
    const auto untilReceived = [&](size_t count) { until([&] { return received.size() == count; }); };
    Listening top = bob.listen(Query(Teams).orderByDescending("Score").limit(2),
                               [&](const Snapshot& snapshot) { received.push_back(summaryOf(snapshot)); });
    EXPECT_TRUE(received.empty());
    untilReceived(1);
    write(ann, Batch().set(Teams / "c", {{"Score", 3}}));
    untilReceived(2);
    write(ann, Batch().set(Teams / "d", {{"Score", 0}}));  // not among the two
    write(ann, Batch().update(Teams / "b", {{"Score", 5}}).remove(Teams / "c"));
    untilReceived(3);
    bob.offline = true;
    write(ann, Batch().remove(Teams / "b").update(Teams / "d", {{"Score", 9}}));
    EXPECT_EQ(received.size(), 3u);
    bob.offline = false;
    untilReceived(4);
    EXPECT_EQ(received, (std::vector<std::string>{"+b +a | b a", "-a +c | c b", "-c ~b +a | b a", "-b +d | d a"}));
    top.stop();
    write(ann, Batch().remove(Teams / "a"));
    read(bob, Teams / "a");
    EXPECT_EQ(received.size(), 4u);
}

TEST_P(Conformance, ConcurrentWritersLoseNothing) {
    const DocumentPath counter = Teams / "counter";
    ann.delay = .03;
    int written = 0;
    for (int i = 0; i < 50; i++)
        for (Documents* client : {(Documents*)&ann, (Documents*)&bob})
            client->commit(owner, Batch().merge(counter, {{"Likes", increment(1)}}), [&](const Reply& reply) {
                EXPECT_TRUE(reply) << reply.text;
                written++;
            });
    until([&] { return written == 100; });
    EXPECT_EQ(read(bob, counter)["Likes"], 100);

    // Both may read the same number. The second to write must then decide again.
    for (Documents* client : {(Documents*)&ann, (Documents*)&bob})
        client->transact(
            owner, {counter},
            [&](const std::vector<Document>& found) {
                const int64_t last = found[0]["Ticket"].isNull() ? 0 : found[0]["Ticket"].asInt();
                return Batch().merge(counter, {{"Ticket", last + 1}});
            },
            [&](const Reply& reply) {
                EXPECT_TRUE(reply) << reply.text;
                written++;
            });
    until([&] { return written == 102; });
    EXPECT_EQ(read(bob, counter)["Ticket"], 2);
}

TEST_P(Conformance, ACommitDependsOnTheFieldsThatItNames) {
    const DocumentPath team = Teams / "busy";
    EXPECT_EQ(write(ann, Batch().set(team, {{"Name", "Cooks"}, {"Score", 1}})), Error::None);
    const Document known = read(ann, team);
    EXPECT_EQ(write(bob, Batch().update(team, {{"Score", 2}})), Error::None);
    const auto rename = [&](const std::set<std::string>& fields) {
        return write(ann, Batch().merge(team, {{"Name", "Bakers"}}).dependsOn(team, fields), {known});
    };
    EXPECT_EQ(rename({"Name", "Score"}), Error::Conflict);
    EXPECT_EQ(rename({"Name", "Slogan"}), Error::None);  // both times without a slogan
    EXPECT_EQ(rename({"Name"}), Error::Conflict);
    EXPECT_EQ(write(bob, Batch().remove(team)), Error::None);
    EXPECT_EQ(rename({}), Error::Conflict);
}

TEST_P(Conformance, RulesHoldForEveryWayIn) {
    ASSERT_EQ(write(ann, Batch().set(Players / "ann", {{"Team", "t1"}})), Error::None);
    const DocumentPath message = Teams / "t1" / "Messages" / "ann";
    ASSERT_EQ(write(ann, Batch().set(message, {{"1", "Chat:hello"}})), Error::None);

    EXPECT_EQ(write(bob, Batch().merge(Players / "ann", {{"Team", "t2"}})), Error::Denied);
    EXPECT_EQ(write(bob, Batch().set(Players / "bob", {{"Team", "t1"}}).remove(Players / "ann")), Error::Denied);
    EXPECT_FALSE(read(ann, Players / "bob").exists());
    read(bob, message, Error::Denied);
    EXPECT_EQ(ids(bob, Query(message.collection())), "");
    int received = 0;
    const Listening listening =
        bob.listen(Query(message), [&](const Snapshot& s) { received += int(s.documents.size()); });
    EXPECT_EQ(write(ann, Batch().merge(message, {{"2", "Chat:again"}})), Error::None);
    read(bob, Players / "ann");
    EXPECT_EQ(received, 0);
    EXPECT_EQ(write(ann, Batch().set(CollectionPath("TestUnknown") / "x", {{"a", 1}})), Error::Denied);

    // Denied comes before any answer that would reveal what is stored.
    EXPECT_EQ(write(bob, Batch().update(Players / "none", {{"a", 1}})), Error::Denied);
    EXPECT_EQ(write(bob, Batch().merge(Players / "ann", {{"Team", increment(1)}})), Error::Denied);
    EXPECT_EQ(write(bob, Batch(), {{Players / "ann", {}, 0}, {message, {}, 0}}), Error::Denied);
    EXPECT_EQ(write(bob, Batch(), {{Players / "ann", {}, 0}}), Error::Conflict);

    ASSERT_EQ(write(bob, Batch().set(Players / "bob", {{"Team", "t1"}})), Error::None);
    EXPECT_EQ(ids(bob, Query(message.collection())), "ann ");
    EXPECT_EQ(write(bob, Batch().remove(message)), Error::Denied);
}

TEST_P(Conformance, AnIndexServesOnlyItsQueries) {
    const std::string zero("Ann\0", 4), longest(256, 'a');
    Batch batch;
    batch.set(Ranks / "a", {{"Name", "Ann"}, {"Land", "Peru"}, {"Score", 5}, {"Date", 19}});
    batch.set(Ranks / "b", {{"Name", longest}, {"Land", "Peru"}, {"Score", 7}, {"Date", 10}});
    batch.set(Ranks / "c", {{"Name", "Ann"}, {"Land", "Peru"}, {"Score", 5}, {"Date", 20}});
    batch.set(Ranks / "d", {{"Land", "Peru"}, {"Score", 9}, {"Date", 15}, {"Secret", true}});
    // These values count as absent.
    batch.set(Ranks / "e", {{"Name", 5}, {"Land", "Peru"}, {"Score", 6.5}, {"Date", 15.}});
    batch.set(Ranks / "f", {{"Name", zero}, {"Land", Data::List{"Peru"}}, {"Score", "7"}});
    batch.set(Ranks / "g", {{"Name", longest + "a"}, {"Friends", "ann"}});
    batch.set(Ranks / "h", {{"Friends", Data::List{1, longest + "a", zero, "bob", "ann"}}});
    batch.set(Ranks / "i", {{"Land", ""}, {"Score", std::numeric_limits<int64_t>::max()}});
    batch.set(Ranks / "j", {{"Land", ""}, {"Score", std::numeric_limits<int64_t>::min()}, {"Date", -3}});
    ASSERT_EQ(write(ann, batch), Error::None);

    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", "Ann")), "a c ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", zero)), "");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", longest)), "b ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", longest + "a")), "");
    EXPECT_EQ(ids(bob, Query(Ranks).contains("Friends", "ann")), "h ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Land", "Peru").orderByDescending("Score")), "b a c ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Land", "Peru").orderByDescending("Score").limit(2)), "b a ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Land", "").orderByDescending("Score")), "i j ");
    EXPECT_EQ(ids(bob, Query(Ranks).less("Date", 20).greater("Date", 9).orderBy("Score")), "a b ");
    EXPECT_EQ(ids(bob, Query(Ranks).less("Date", 10).greater("Date", -1).orderBy("Score")), "");

    const Query refused[] = {Query(Ranks),
                             Query(Ranks).equal("Name", 5),
                             Query(Ranks).equal("Name", "Ann").orderBy("Score"),
                             Query(Ranks).equal("Land", "Peru"),
                             Query(Ranks).equal("Land", "Peru").orderBy("Score"),
                             Query(Ranks).greater("Date", 9).less("Date", 30).orderBy("Score"),
                             Query(Ranks).greater("Date", 10).less("Date", 20).orderBy("Score"),
                             Query(Ranks).greater("Date", 9).less("Date", 19).orderBy("Score"),
                             Query(Ranks).greater("Date", -11).less("Date", 0).orderBy("Score"),
                             Query(Ranks).equal("Name", "Ann").limit(501)};
    for (const Query& query : refused) find(bob, query, Error::Failed);
    int snapshots = 0;
    const Listening listening = bob.listen(refused[0], [&](const Snapshot&) { snapshots++; });
    read(bob, Ranks / "a");
    EXPECT_EQ(snapshots, 0);
    EXPECT_EQ(find(*store.operatorClient(), refused[0]).size(), 10u);
}

TEST_P(Conformance, QueriesAndCommitsHaveLimits) {
    const auto fill = [&](int from, int to, const FieldValues& fields) {
        Batch batch;
        for (int i = from; i < to; i++) batch.set(Ranks / std::to_string(i), fields);
        return write(ann, batch);
    };
    const Query anns = Query(Ranks).equal("Name", "Ann");
    EXPECT_EQ(fill(0, 501, {{"Name", "Ann"}}), Error::Failed);
    ASSERT_EQ(fill(0, 500, {{"Name", "Ann"}}), Error::None);
    EXPECT_EQ(find(bob, anns).size(), 500u);
    ASSERT_EQ(fill(500, 501, {{"Name", "Ann"}}), Error::None);
    EXPECT_EQ(find(bob, anns).size(), 500u);

    // A limit counts what the player may see, but reading the others costs too.
    const Query best = Query(Ranks).equal("Land", "Peru").orderByDescending("Score").limit(1);
    const FieldValues secret = {{"Land", "Peru"}, {"Score", 2}, {"Secret", true}};
    ASSERT_EQ(fill(9999, 10000, {{"Land", "Peru"}, {"Score", 1}}), Error::None);
    for (int i = 0; i < 4500; i += 500) ASSERT_EQ(fill(i, i + 500, secret), Error::None);
    ASSERT_EQ(fill(4500, 4999, secret), Error::None);
    EXPECT_EQ(ids(bob, best), "9999 ");
    ASSERT_EQ(fill(4999, 5000, secret), Error::None);
    find(bob, best, Error::Failed);

    const std::string large(1'000'000 - std::string_view(R"({"a":""})").size(), 'x');
    EXPECT_EQ(write(ann, Batch().set(Teams / "t", {{"a", large}})), Error::None);
    EXPECT_EQ(write(ann, Batch().merge(Teams / "t", {{"b", 1}})), Error::Failed);
    EXPECT_EQ(write(ann, Batch().remove(Teams / "t")), Error::None);
}

TEST_P(Conformance, OnlySingleNamesArePaths) {
    const std::string longest(1500, 'a');
    const DocumentPath fits = Teams / longest / std::string(484, 'a') / "last";
    EXPECT_EQ(fits.text().size(), 2000u);
    EXPECT_FALSE(Teams / longest / std::string(484, 'a') / "last1");
    EXPECT_FALSE(Teams / longest / std::string(490, 'a'));
    EXPECT_FALSE(read(*store.operatorClient(), fits).exists());
    EXPECT_EQ(write(*store.operatorClient(), Batch().set(fits, {{"a", 1}})), Error::None);
    for (const std::string& name :
         {std::string(), std::string("  "), std::string("a/b"), std::string(".."), std::string("a\nb"),
          std::string("a\0b", 3), std::string("a\xff"), std::string("\xed\xa0\x80"), longest + "a"}) {
        EXPECT_FALSE(Teams / name) << name;
        EXPECT_FALSE(Teams / "t" / name / "x") << name;
        EXPECT_EQ(write(ann, Batch().set(Teams / "t", {{"a", 1}}).set(Teams / name, {{"a", 1}})), Error::BadPath);
    }
    EXPECT_FALSE(read(ann, Teams / "t").exists());
}

}  // namespace
