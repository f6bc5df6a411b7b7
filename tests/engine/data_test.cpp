/*
 * Checks Data with its JSON reader and writer, and the ENUM and RECORD descriptions that turn C++
 * types into Data and back. Dish and Customer are sample records with many kinds of fields, from
 * numbers and enumerations to lists, maps, an optional and a colour. The reader is strict about
 * JSON's grammar, but records are read leniently unless strict is set: unknown fields are skipped
 * and missing ones keep their defaults. The error texts are compared word for word.
 */
#include "engine/data/data.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/data/describe.h"

using namespace engine;

namespace {

// The values have gaps and a repetition: Angry follows Hurried and is 51, Left follows Gone and is
// -1, and Serene has the same value as Calm.
ENUM(Mood, Calm, Hurried = 50, Angry, Gone = -2, Left, Serene = Calm)

struct Dish {
    // These defaults are what a dish keeps when its JSON leaves a field out; a test below relies
    // on the price of 5.
    std::string code = "none";
    int price = 5;
    RECORD(Dish, code, price)
    bool operator==(const Dish&) const = default;
};

struct Customer {
    float patience = 24.1f;
    Mood mood = Mood::Calm;
    std::vector<Dish> order;
    std::map<Mood, int> tips;
    std::optional<int> seat;
    Vec2 place;
    Box reach;
    Colour shirt;
    std::array<bool, 2> hands{};
    // Holds 0 to 255, which makes it the field to test numbers that are whole but too large.
    uint8_t age = 30;
    RECORD(Customer, patience, mood, order, tips, seat, place, reach, shirt, hands, age)
    bool operator==(const Customer&) const = default;
};

// Gives the message of a DataError, or a fixed text if the action succeeds. Exceptions of other
// types aren't caught and fail the test.
template <class Action>
std::string errorOf(Action action) {
    try {
        action();
    } catch (const DataError& error) {
        return error.what();
    }
    return "no error";
}

}  // namespace

TEST(Data, JsonComesBackAsItWas) {
    // These texts are already in the writer's own form, without spaces, so they must return byte
    // for byte. That includes the difference between 1 and 1.0, the sign of -0.0 and the largest
    // signed 64-bit number.
    for (const char* text : {"null", "[]", "{}", "[true,false,null]", "[1,1.0,-0.0,0.1,1e+300]",
                             "[9223372036854775807]", R"({"a":{"b":[{"c":"\"\\\n\u0001é"}]},"z":""})"})
        EXPECT_EQ(Data::fromJson(text).toJson(), text);
    EXPECT_TRUE(Data::fromJson("7").isInt());
    EXPECT_FALSE(Data::fromJson("7.0").isInt());
    // This is 2 to the power of 64 minus 1, too large for a signed 64-bit number, so it is read as
    // a floating-point one.
    EXPECT_EQ(Data::fromJson("18446744073709551615").asNumber(), 18446744073709551615.);
}

TEST(Data, JsonIsReadInAllItsForms) {
    struct Case {
        const char *text, *plain;
    };
    // A byte order mark and spaces are dropped, keys come out sorted, and of two equal keys the
    // last one counts. A surrogate pair becomes one character. -0 without a point is the whole
    // number 0, and a number just below the 64-bit range becomes a floating-point one.
    for (auto [text, plain] : std::initializer_list<Case>{
             {"\xEF\xBB\xBF\t{ \"b\" : [ ] ,\r\n\"a\":{ } } ", R"({"a":{},"b":[]})"},
             {R"({"a":1,"b":2,"a":[3]})", R"({"a":[3],"b":2})"},
             {R"("\/\b\f\r\t\u000a\u00E9\ud83d\ude00 \u0022")", R"("/\b\f\r\t\né😀 \"")"},
             {"[-0,-0.5,1E2,1e-999,-9223372036854775809]", "[0,-0.5,100.0,0.0,-9.223372036854776e+18]"}})
        EXPECT_EQ(Data::fromJson(text).toJson(), plain) << text;
    // Among the refused texts are leading zeros, a raw tab inside a string, half a surrogate pair
    // and bytes that aren't valid UTF-8.
    for (const char* text : {"01", "-01.5", "1.", ".5", "1e", "+1", "nan", "nulll", "[1,]", "[1 2]", "{a:1}", "\"a",
                             "\"\t\"", "\"\\x\"", "\"\\ud83d\"", "\"\\ude00\"", "\"\xff\"", "\"\xed\xa0\x80\""})
        EXPECT_THROW(Data::fromJson(text), DataError) << text;
}

TEST(Data, JsonHasAFormForEachValue) {
    const double infinity = std::numeric_limits<double>::infinity();
    // JSON has no infinity, so null is written. 1e14 gets a .0 so that it is read back as a
    // floating-point number, and the invalid byte is replaced by the character U+FFFD.
    EXPECT_EQ(Data(Data::List{infinity, 1e20, 1e14, 1e-5, "a\x1F\xff/\x7F"}).toJson(),
              "[null,1e+20,100000000000000.0,1e-05,\"a\\u001f\xEF\xBF\xBD/\x7F\"]");
    EXPECT_EQ(Data(Data::Map{{"a", Data::List{1, Data::Map()}}}).toJson(2), "{\n  \"a\": [\n    1,\n    {}\n  ]\n}");
}

TEST(Data, InvalidJsonReportsThePosition) {
    struct Case {
        const char *text, *place;
    };
    // The place is where reading had to stop: the x in column 8 of the second line, or the end of
    // the text when something is still open there.
    for (auto [text, place] : std::initializer_list<Case>{{"", "line 1, column 1: "},
                                                          {"{\"a\": 1,\n  \"b\": x}", "line 2, column 8: "},
                                                          {"[1,\n2\n", "line 3, column 1: "},
                                                          {"[1] 2", "line 1, column 5: "},
                                                          {"[1e999]", "line 1, column 6: "}})
        EXPECT_TRUE(errorOf([&] { Data::fromJson(text); }).starts_with(place))
            << text << " -> " << errorOf([&] { Data::fromJson(text); });
    // A reader that followed the nesting without a limit would run out of stack; it has to give up
    // with a DataError.
    EXPECT_THROW(Data::fromJson(std::string(1'000'000, '[')), DataError);
}

TEST(Data, TextsReadAsOtherKinds) {
    EXPECT_TRUE(Data("true").asBool() && Data("1").asBool() && Data(1).asBool());
    EXPECT_FALSE(Data("false").asBool() || Data("0").asBool());
    EXPECT_EQ(Data("-12").asInt(), -12);
    EXPECT_EQ(Data("3.0").asInt(), 3);
    EXPECT_EQ(Data("2.5").asNumber(), 2.5);
    EXPECT_EQ(Data(2.5).asText(), "2.5");
    // None of these is accepted by any of the three conversions, not even the empty text as false
    // or 0.
    for (const char* wrong : {"", " ", "yes", "1x", "0,5", "nan", "1e999"}) {
        EXPECT_THROW(Data(wrong).asBool(), DataError) << wrong;
        EXPECT_THROW(Data(wrong).asInt(), DataError) << wrong;
        EXPECT_THROW(Data(wrong).asNumber(), DataError) << wrong;
    }
    // 3.0 passes as a whole number above, but 2.5 isn't whole, and 1e30 is beyond 64 bits.
    EXPECT_THROW(Data("2.5").asInt(), DataError);
    EXPECT_THROW(Data(1e30).asInt(), DataError);
}

TEST(Data, NumbersAreWrittenPlainlyAndExactly) {
    struct Case {
        double number;
        const char* text;
    };
    for (auto [number, text] : std::initializer_list<Case>{
             {0, "0"}, {100000, "100000"}, {-0.1, "-0.1"}, {1e300, "1e+300"}, {1. / 3, "0.3333333333333333"}}) {
        // Unlike toJson, numberText adds no .0 to whole numbers. A third gets as many digits as
        // are needed to read the very same double back.
        EXPECT_EQ(numberText(number), text);
        EXPECT_EQ(Data(text).asNumber(), number);
    }
}

TEST(Describe, RecordsComeBackAsTheyWere) {
    Customer customer{.patience = 0.1f,
                      .mood = Mood::Angry,
                      .order = {{"burger", 12}, {"cola", 3}},
                      .tips = {{Mood::Calm, 4}, {Mood::Left, -1}},
                      .seat = 3,
                      .place = {1.5f, -2},
                      .reach = {{0, 1}, {2, 3.25f}},
                      .shirt = Colour::hex(0xF4574A, 128 / 255.f),
                      .hands = {true, false},
                      .age = 255};
    // Keys are sorted, points and boxes become one text, and map keys use the names of the
    // enumeration. The float is written as 0.1, without the extra digits it has as a double, and
    // the alpha of 128 appears as the final 80.
    EXPECT_EQ(toJson(customer),
              R"({"age":255,"hands":[true,false],"mood":"Angry","order":[{"code":"burger","price":12},)"
              R"({"code":"cola","price":3}],"patience":0.1,"place":"1.5 -2","reach":"0 1 2 3.25","seat":3,)"
              R"("shirt":"#F4574A80","tips":{"Calm":4,"Left":-1}})");
    EXPECT_EQ(fromJson<Customer>(toJson(customer)), customer);
    // Enumerations can also be written as numbers, 51 for Angry, and the same reader takes both
    // forms.
    EXPECT_EQ(fromJson<Customer>(toJson(customer, Enums::AsNumbers)), customer);
    EXPECT_EQ(fromJson<Customer>(toJson(Customer{}), {.strict = true}), Customer{});
}

TEST(Describe, StoredTextsOfOtherVersionsAreRead) {
    // The unknown hat is ignored, null leaves patience at its default, 51 is read as Angry, and
    // the pie without a price gets 5.
    Customer customer =
        fromJson<Customer>(R"({"hat": "red", "order": [{"code": "pie"}], "mood": 51, "patience": null})");
    EXPECT_EQ(customer.patience, 24.1f);
    EXPECT_EQ(customer.mood, Mood::Angry);
    EXPECT_EQ(customer.order, (std::vector<Dish>{{"pie", 5}}));
}

TEST(Describe, MistakesAreExplained) {
    struct Case {
        const char *json, *error;
    };
    // Messages lead from the record through the field to the element, and elements are counted
    // from 1, so the second dish is element 2. A name is suggested only when one is close enough:
    // xylophone gets none.
    for (auto [json, error] : std::initializer_list<Case>{
             {R"({"patiense": 3})", "<Customer> has no field 'patiense' (did you mean 'patience'?)"},
             {R"({"xylophone": 3})", "<Customer> has no field 'xylophone'"},
             {R"({"mood": "angri"})", "Customer.mood: <Mood> has no member 'angri' (did you mean 'Angry'?)"},
             {R"({"order": [{}, {"price": "x"}]})",
              "Customer.order: element 2: Dish.price: expected a whole number, found \"x\""},
             {R"({"tips": {"Calm": 1.5}})", "Customer.tips: 'Calm': expected a whole number, found 1.5"},
             {R"({"age": 256})", "Customer.age: expected a number of this size, found 256"},
             {R"({"shirt": "#F4574"})", "Customer.shirt: expected a colour such as \"#F4574A\", found \"#F4574\""},
             {R"({"place": "1 2 3"})", "Customer.place: expected a point such as \"3 4\", found \"1 2 3\""},
             {R"([])", "expected a map, found []"}})
        EXPECT_EQ(errorOf([&] { fromJson<Customer>(json, {.strict = true}); }), error);
}

TEST(Describe, EnumerationsKnowTheirValues) {
    struct Case {
        const char* name;
        Mood mood;
    };
    for (auto [name, mood] : std::initializer_list<Case>{{"Calm", Mood::Calm},
                                                         {"Hurried", Mood::Hurried},
                                                         {"Angry", Mood::Angry},
                                                         {"Gone", Mood::Gone},
                                                         {"Left", Mood::Left}}) {
        EXPECT_EQ(nameOf(mood), name);
        EXPECT_EQ(enumOf<Mood>(name), mood);
    }
    // Both names lead to the same value, but its name is always given as Calm. Looking up a name
    // needs the full text, and a value without a member has an empty name.
    EXPECT_EQ(enumOf<Mood>("Serene"), Mood::Calm);
    EXPECT_EQ(enumOf<Mood>("Cal"), std::nullopt);
    EXPECT_EQ(nameOf(Mood(7)), "");
}

TEST(Describe, AttributesHoldLists) {
    // A list may be written as one text: repeated and trailing spaces add no elements, a single
    // number is a list of one, and an empty text an empty list. A single number for a point fills
    // both coordinates.
    EXPECT_EQ(fromData<std::vector<int>>("1  2 3 "), (std::vector<int>{1, 2, 3}));
    EXPECT_EQ(fromData<std::vector<int>>(4), std::vector<int>{4});
    EXPECT_EQ(fromData<std::vector<int>>(""), std::vector<int>{});
    EXPECT_EQ(fromData<Vec2>("0.5"), (Vec2{.5f, .5f}));
}
