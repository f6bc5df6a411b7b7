/*
 * Reports thousands of errors and checks how few are logged and stored. Repeated texts and
 * changing texts are limited separately, so one noisy source cannot fill the log.
 */
#include "engine/base/error_log.h"

#include <algorithm>

#include "support/game_test.h"

using namespace engine;

namespace {

struct ErrorLogTest : GameTest {
    /// Reports an error for each frame of a minute, and returns the number of lines logged.
    int reportForAMinute(const std::function<void(int frame)>& report) {
        testing::internal::CaptureStderr();
        for (int frame = 0; frame < 3600; frame++) report(frame);
        // Each report counts for the fixture, including those that were not logged.
        expectedErrors += 3600;
        return int(std::ranges::count(testing::internal::GetCapturedStderr(), '\n'));
    }
};

TEST_F(ErrorLogTest, ARepeatedErrorIsCountedButStoredOnce) {
    EXPECT_EQ(reportForAMinute([](int) { reportError("Fryer", "burnt"); }), 4);  // the 1st, 10th, 100th and 1000th
    EXPECT_EQ(game.errorTexts(), std::vector<std::string>{"Fryer: burnt"});
}

TEST_F(ErrorLogTest, ChangingTextsAreLimitedAndLeaveSpaceForOtherSources) {
    EXPECT_LT(reportForAMinute([](int frame) { reportError("Fryer", std::to_string(frame)); }), 30);
    EXPECT_EQ(game.lastError(), "Fryer: 3599");

    reportForAMinute([](int frame) { reportError("Plate-" + std::to_string(frame), "dropped"); });
    // Fryer's texts fill the places below this index, so the first text of another source comes
    // right after them.
    EXPECT_EQ(game.errorTexts().at(ErrorLog::MaxTextsPerSource), "Plate-0: dropped");
    EXPECT_EQ(game.errorTexts().size(), ErrorLog::MaxTexts);
}

}  // namespace
