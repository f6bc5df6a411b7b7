// Both kinds of store must give equal answers to the same random requests. OPERATIONS=20000 makes a longer run.
#include <cstdlib>
#include <limits>

#include "engine/base/random.h"
#include "support/documents_fixture.h"

using namespace test_documents;

namespace {

// Draws batches and queries from one seeded generator, so a run with the same seed repeats the
// same requests. Documents, field names and values come from small pools, so that requests keep
// meeting what earlier ones have written.
class RandomRequests {
public:
    explicit RandomRequests(uint64_t seed) : random_(seed) {}

    Batch batch() {
        Batch batch;
        for (int i = random_.range(1, 4); i > 0; i--) {
            const auto kind = Batch::Kind(random_.range(0, 4));
            const DocumentPath path = anyPath();
            FieldValues fields;
            // The count is drawn for a Remove as well, but the loop then ends before its first
            // pass, so a removal has no fields. A name picked twice keeps its last value.
            for (int n = random_.range(0, 4); n > 0 && kind != Batch::Kind::Remove; n--)
                fields.insert_or_assign(random_.pick(names_), anyFieldValue());
            batch.writes.push_back({kind, path, std::move(fields)});
        }
        return batch;
    }
    DocumentPath anyPath() { return (random_.chance(.5f) ? Teams : Ranks) / std::to_string(random_.range(0, 8)); }

    /// Mostly one that is allowed.
    Query query() {
        switch (random_.range(0, 6)) {
            case 0:
                return Query(Ranks).equal("Name", anySingleValue()).limit(random_.range(0, 4));
            case 1:
                return Query(Ranks).contains("Friends", anySingleValue());
            case 2:
                return Query(Ranks)
                    .orderByDescending("Score")
                    .equal("Land", anySingleValue())
                    .limit(random_.range(0, 4));
            case 3: {
                // With first = 0 the date must be above -1 and below 10, which 0, 1, 2 and 7 of
                // `values_` fulfil among the whole numbers. With first = -10 it must be above -11
                // and below 0, which lets in -1 but not -12.
                const int first = 10 * random_.range(-1, 2);
                return Query(Ranks).greater("Date", first - 1).less("Date", first + 10).orderBy("Score");
            }
            default:
                return anyQuery();
        }
    }

private:
    // Conditions and orders are pushed without a look at whether they fit together, so the stores
    // may refuse the query. That is a useful case too, since both must then refuse with the same
    // error.
    Query anyQuery() {
        Query query = random_.chance(.1f) ? Query(anyPath()) : Query(Teams);
        for (int n = random_.range(0, 3); n > 0; n--)
            query.conditions.push_back({random_.pick(names_), Query::Test(random_.range(0, 4)), anySingleValue()});
        for (int n = random_.range(0, 3); n > 0; n--)
            query.orders.push_back({random_.pick(names_), random_.chance(.5f)});
        return query.limit(random_.range(0, 4));
    }
    /// The server refuses conditions with lists and maps, which no game has.
    Data anySingleValue() {
        const Data value = anyValue();
        return value.isList() || value.isMap() ? Data("a") : value;
    }
    // Two draws in a row: about 20 of 100 values are increments, 8 are removals (a tenth of the
    // other 80) and 72 are plain. An increment may get a text or a list as its amount, and both
    // stores must treat that alike.
    FieldValue anyFieldValue() {
        if (random_.chance(.2f)) return increment(anyValue());
        return random_.chance(.1f) ? removed() : FieldValue(anyValue());
    }
    Data anyValue() { return random_.pick(values_); }

    using Whole = std::numeric_limits<int64_t>;
    using Double = std::numeric_limits<double>;
    Random random_;
    std::vector<std::string> names_ = {"Name", "Land", "Score", "Date", "Friends"};
    // Values at which two implementations may part: both ends of int64_t, 2^63 as a double just
    // beyond them, both zeros, NaN, and a byte that isn't UTF-8. The strings with a zero byte are
    // given their length, since a plain literal would end before it.
    std::vector<Data> values_ = {Data(),
                                 true,
                                 false,
                                 0,
                                 1,
                                 2,
                                 7,
                                 -1,
                                 -12,
                                 Whole::max(),
                                 Whole::min(),
                                 Whole::max() - 1,
                                 0.,
                                 -0.,
                                 1.,
                                 1.5,
                                 9223372036854775808.,
                                 Double::max(),
                                 Double::denorm_min(),
                                 Double::infinity(),
                                 Double::quiet_NaN(),
                                 "",
                                 "a",
                                 "b",
                                 "Zoë",
                                 "\xff",
                                 std::string("a\0", 2),
                                 std::string(256, 'x'),
                                 std::string(257, 'x'),
                                 Data::List(),
                                 Data::List{"a", 1, "b"},
                                 Data::List{Data::List{"a"}, "Zoë", std::string("a\0", 2)},
                                 Data::Map{{"a", 1}}};
};

/// What a request has given, without what may differ.
std::string textOf(const Reply& reply, const std::vector<Document>& found) {
    // The error's name leads the text, so that different refusals differ. Documents follow in the
    // order found, which makes another order a failure. Left out are the reply's own text and the
    // versions.
    std::string text(nameOf(reply.error));
    for (const Document& document : found) text += "\n" + document.path.text() + " " + document.fields.toJson();
    return text;
}

}  // namespace

TEST(BothStoresTogether, GiveEqualAnswersToRandomRequests) {
    StoreUnderTest stores[] = {StoreUnderTest(StoreKind::Embedded), StoreUnderTest(StoreKind::Servers)};
    const char* const wanted = std::getenv("OPERATIONS");
    const int operations = wanted ? std::atoi(wanted) : 300;
    const Game game;
    std::unique_ptr<Documents> clients[] = {stores[0].client(), stores[1].client()};
    for (const auto& client : clients) client->actAs({"key", {{"Test", "ann", "ann"}}, "ann"});

    const auto answers = [&](const auto& request) {
        std::optional<std::string> results[2];
        for (int i : {0, 1})
            request(*clients[i], [&results, i](const Reply& reply, const std::vector<Document>& found) {
                results[i] = textOf(reply, found);
            });
        // EXPECT and not ASSERT, which would need a function without a result. A store that hasn't
        // answered shows up as "none" in the comparison.
        EXPECT_TRUE(stores[1].stepUntil([&] { return results[0] && results[1]; }));
        return std::pair(results[0].value_or("none"), results[1].value_or("none"));
    };
    RandomRequests random(26);
    for (int i = 0; i < operations; i++) {
        const Batch batch = random.batch();
        const Query query = random.query();
        const auto [embedded, servers] = answers([&](Documents& client, auto done) {
            client.commit(client, batch, [done](const Reply& reply) { done(reply, {}); });
        });
        // The first difference ends the test, because the stores may then hold different documents
        // and later answers would differ for that reason alone.
        ASSERT_EQ(embedded, servers) << i << ": " << toMessage(batch).toJson();
        const auto [embeddedFinds, serversFind] =
            answers([&](Documents& client, auto done) { client.find(client, query, done); });
        ASSERT_EQ(embeddedFinds, serversFind) << i << ": " << toMessage(query).toJson();
    }
    const auto [embedded, servers] =
        answers([](Documents& client, auto done) { client.find(client, Query(Teams), done); });
    EXPECT_EQ(embedded, servers);
    EXPECT_NE(embedded, "");
}
