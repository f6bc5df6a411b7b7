/*
 * Starts a level after the program has been replaced by a newer one. The level must not open and
 * no life may be spent; instead a popup asks, and the restart comes only once the player says yes.
 */
#include "progression/start/level_start.h"

#include "core/services/running_program.h"
#include "core/store/db_keys.h"
#include "progression/lives/heart_refill_timer.h"
#include "support/whole_game_test.h"
#include "ui/popups/confirmation_popups.h"

using namespace vantorel;

namespace {

struct UpdatedProgram : RunningProgram {
    // Static, because the object itself is handed over to the services and the test still has to
    // read the count.
    static inline int restarts = 0;
    bool isReplaced() const override { return true; }
    void restart() override { restarts++; }
};

}  // namespace

TEST_F(WholeGameTest, AfterAnUpdateTheNextLevelAsksForARestart) {
    skipFirstStart();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 4);
    ASSERT_TRUE(boot());
    tapStart();
    ASSERT_EQ(scene(), "LevelScene");
    provide<RunningProgram>(std::make_unique<UpdatedProgram>());
    const int lives = SPrefs::GetInt(DBKeys::LifeStorage);
    EXPECT_FALSE(PlayLevel({.ThiscurrentLevel = 4, .SubLevel = 1}));
    steps(1);
    EXPECT_EQ(scene(), "LevelScene");
    EXPECT_EQ(SPrefs::GetInt(DBKeys::LifeStorage), lives);
    EXPECT_EQ(UpdatedProgram::restarts, 0);
    ConfimationPopupController::instance->YesButtonClicked();
    EXPECT_EQ(UpdatedProgram::restarts, 1);
}
