/*
 * Feeds each stored input file to the reader of its kind, as one test per kind. The kind names
 * both the test and its folder, and the relative path resolves only from the project's folder.
 */
#include "support/untrusted_inputs.h"

#include <gtest/gtest.h>

#include <ctime>
#include <filesystem>

#include "engine/platform/storage.h"

struct UntrustedInputTest : testing::TestWithParam<UntrustedInput> {};

INSTANTIATE_TEST_SUITE_P(, UntrustedInputTest, testing::ValuesIn(untrustedInputs()),
                         [](const auto& input) { return std::string(input.param.kind); });

TEST_P(UntrustedInputTest, WhatTheFuzzerFoundDoesNoHarmAnyMore) {
    const std::filesystem::path folder = std::filesystem::path("tests/untrusted_inputs") / GetParam().kind;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        std::fprintf(stderr, "%s\n", file.path().c_str());  // the last one is the culprit when the test crashes
        std::string bytes;
        ASSERT_TRUE(engine::readFile(file.path(), bytes));
        // The file is already in memory and std::clock counts processor time, so the three seconds
        // apply to the reader's own work.
        const std::clock_t start = std::clock();
        GetParam().read(bytes);
        EXPECT_LT(std::clock() - start, 3 * CLOCKS_PER_SEC) << file.path();
    }
}
