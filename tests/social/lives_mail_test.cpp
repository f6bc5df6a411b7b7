// The lives that other players have sent, with a store that can fail and a game that can be killed.
#include "social/teams/lives_mail.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "records/documents/document_paths.h"
#include "social/teams/lives_mail_popup.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

struct LivesMail : SocialTest {
    // Declared before mail, since members are initialised in order of declaration and mail needs
    // ann.id.
    SocialDevice ann{*this, "Ann"};
    const DocumentPath mail = FirebaseDocumentPaths::GetLBLifeUserData(ann.id);
    LifeDocListener& listener = state<LifeDocListener>();

    LivesMail() {
        SPrefs::SetInt(DBKeys::LifeStorage, 2);
        // Only the first two entries become lives: "soon" is no number and "Bob" has no colon.
        // "8:Cy:x" is cut at its first colon, which leaves the name "Cy:x".
        write(
            Batch().merge(mail, {{"1767000000", "7:Bob"}, {"1767000050", "8:Cy:x"}, {"soon", "7:Bob"}, {"9", "Bob"}}));
        listener.ListenLivesMails();
        steps(.2);
    }
    static int lives() { return SPrefs::GetInt(DBKeys::LifeStorage); }
};

TEST_F(LivesMail, GivesEachLifeOnceWhateverTheStoreDoes) {
    ASSERT_EQ(listener.lives().size(), 2u);
    EXPECT_EQ(listener.lives().at(1767000050).userName, "Cy:x");

    // Enough refusals to keep the entry in the store, yet the life counts at once: 2 becomes 3,
    // and a second accept of the same key adds nothing.
    ann.connection->failures = 1000;
    EXPECT_TRUE(listener.accept(1767000000));
    EXPECT_EQ(lives(), 3);
    EXPECT_FALSE(listener.accept(1767000000));
    steps(1);
    EXPECT_TRUE(stored(mail).has("1767000000")) << "the store has refused";

    listener.stop();  // as after a kill: the save knows what the store doesn't
    ann.connection->failures = 0;
    listener.ListenLivesMails();
    // The store still had the entry when listening began again, so without the record in the save
    // this life would be given twice.
    EXPECT_FALSE(listener.accept(1767000000));
    steps(.5);
    EXPECT_FALSE(stored(mail).has("1767000000"));
    EXPECT_TRUE(stored(mail).has("1767000050"));
    EXPECT_EQ(listener.lives().size(), 1u);
    EXPECT_EQ(lives(), 3);
    EXPECT_FALSE(SPrefs::HasKey("AcceptedLives_" + ann.id));
}

TEST_F(LivesMail, KeepsWhatThePlayerCannotUse) {
    SPrefs::SetInt(DBKeys::LifeStorage, 5);
    EXPECT_FALSE(listener.accept(1767000000));
    // One below full, so that here it is unlimited play alone that refuses. Neither refusal may
    // use up the mail.
    SPrefs::SetInt(DBKeys::LifeStorage, 4);
    SPrefs::SetInt(DBKeys::UnlimitedPlayTime, 1);
    EXPECT_FALSE(listener.accept(1767000000));
    SPrefs::DeleteKey(DBKeys::UnlimitedPlayTime);
    EXPECT_EQ(listener.lives().size(), 2u);
    EXPECT_TRUE(listener.accept(1767000000));
    EXPECT_FALSE(listener.accept(1767000050)) << "lives are full now";
    EXPECT_EQ(lives(), 5);
}

TEST_F(LivesMail, TheMailboxOpensAtTheLatestLife) {
    FieldValues many;
    for (int i = 0; i < 20; i++) many.emplace(std::to_string(1767000100 + i), "7:Bob");
    write(Batch().merge(mail, many));
    steps(.3);
    auto& mailbox = state<Scenes>().create("social/teams/lives_mail", world().scene()).need<LifeSendGetManager>();
    mailbox.OpenPanel();
    steps(2);
    // The 20 new keys are later than the fixture's two, so index 21 is the latest life and index 0
    // the oldest.
    ASSERT_EQ(mailbox.list->count(), 22);
    EXPECT_TRUE(mailbox.list->rowOf(21));
    EXPECT_FALSE(mailbox.list->rowOf(0));
}

}  // namespace
