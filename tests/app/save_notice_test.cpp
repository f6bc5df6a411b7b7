/*
 * Damages the save folder before the boot, or fills the disk during play, and checks what the
 * player is told. The first three tests prepare the files before boot() and give expectOnly() the
 * message that fits. The last one watches a toast, which has to go away again once saving works.
 */
#include <gtest/gtest.h>

#include "app/boot/save_notice_popup.h"
#include "core/store/save_files.h"
#include "support/full_disk.h"
#include "support/whole_game_test.h"
#include "ui/language/language_panel.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

using namespace vantorel;

struct SaveNotice : WholeGameTest {
    const std::filesystem::path folder = game.options.data;

    void expectOnly(Ref<Object> SaveNoticePopup::* message) {
        auto* notice = builtPopup<SaveNoticePopup>();
        ASSERT_TRUE(notice && notice->isOpen());
        // Compares each of the three messages with the expected one, so a second active message
        // fails as well as a missing one.
        for (auto each : {&SaveNoticePopup::restored, &SaveNoticePopup::lost, &SaveNoticePopup::unavailable})
            EXPECT_EQ((notice->*each)->active(), each == message);
        // Closing the notice must also clear the problem.
        notice->Back();
        steps(1);
        EXPECT_EQ(state<SaveFiles>().problem(), SaveProblem::None);
    }
};

TEST_F(SaveNotice, SaysThatTheBackupWasUsed) {
    // Only the backup is written and no save beside it, so the boot has nothing else to restore
    // from.
    writeFile(folder / "save.backup", SaveBackup{StoreSettings::random(), 1, {{"name", "value"}}}.serialise());
    expectedErrors = 1;
    skipFirstStart();
    ASSERT_TRUE(boot());
    expectOnly(&SaveNoticePopup::restored);
}

TEST_F(SaveNotice, ExplainsAFreshStartOnceTheLanguageIsChosen) {
    writeFile(folder / "save", "damaged");
    expectedErrors = 1;
    boot();
    EXPECT_FALSE(builtPopup<SaveNoticePopup>());
    MultiLangPanelController::instance->ClosePanel();
    steps(2);
    expectOnly(&SaveNoticePopup::lost);
}

TEST_F(SaveNotice, WarnsWhenNothingCanBeSaved) {
    // A folder can't be read or replaced as a file.
    std::filesystem::create_directory(folder / "save.settings");  // makes it unreadable
    expectedErrors = 1;
    skipFirstStart();
    ASSERT_TRUE(boot());
    expectOnly(&SaveNoticePopup::unavailable);
}

TEST_F(SaveNotice, WarnsWhenTheDiskFillsUpDuringTheGame) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    const Object& toast = *ToastMessageController::THIS->toastMessage;
    EXPECT_FALSE(toast.active());
    expectedErrors = 1;
    {
        const FullDisk full;
        // Any change will do: it gives the next step something to save.
        SPrefs::SetInt("value", 1);
        steps(1);
        EXPECT_TRUE(toast.active());
    }
    steps(30);
    EXPECT_TRUE(state<SaveFiles>().isSaved());
    EXPECT_FALSE(toast.active());
}
