/*
 * Checks that parseOptions matches arguments with a table of options and calls the function of
 * each, that mistakes end in a UsageError with an exact message, and that describeOptions writes
 * the help from the same table.
 */
#include "engine/platform/command_line.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct CommandLine : testing::Test {
    std::string seen;
    // A function returns false to refuse its value; the comma operator records the value first. An
    // empty second text marks an option without a value, and an empty third one keeps it out of
    // the help.
    const std::vector<Option> options = {
        {"--name", "TEXT", "Sets the name.", [this](const std::string& v) { return seen += v + ";", v != "bad"; }},
        {"--fast", "", "Runs fast.", [this](const std::string&) { return seen += "fast;", true; }},
        {"--inner", "N", "", [](const std::string&) { return true; }}};
};

}  // namespace

TEST_F(CommandLine, AppliesOptionsInOrder) {
    // Only the first equals sign after an option's name separates its value, so c=d stays whole. A
    // value given as the next argument isn't split at all, and a lone dash is accepted as one.
    parseOptions(options, {"--name", "a=b", "--fast", "--name=c=d", "--name", "-"});
    EXPECT_EQ(seen, "a=b;fast;c=d;-;");
}

TEST_F(CommandLine, SaysWhatIsWrong) {
    // An option without a value doesn't use up the next argument, so the a after --fast is read as
    // an option and found unknown.
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{"--nam", "a"}, "unknown option '--nam'"}, {{"--fast", "a"}, "unknown option 'a'"},
        {{"--fast=1"}, "--fast takes no value"},    {{"--name"}, "--name needs TEXT"},
        {{"--name="}, "--name needs TEXT"},         {{"--name", "bad"}, "--name needs TEXT, not 'bad'"}};
    for (const auto& [arguments, message] : cases) {
        try {
            parseOptions(options, arguments);
            ADD_FAILURE() << "accepted, instead of: " << message;
        } catch (const UsageError& error) {
            EXPECT_EQ(error.what(), message);
        }
    }
}

TEST_F(CommandLine, HelpListsOnlyPublicOptions) {
    // The left column is as wide as its longest entry, which lines the descriptions up. --inner
    // can be used but isn't listed.
    EXPECT_EQ(describeOptions(options), "  --name TEXT  Sets the name.\n  --fast       Runs fast.\n");
}
