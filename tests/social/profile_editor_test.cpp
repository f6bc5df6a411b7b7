// The profile editor, for guests and for players who are signed in.
#include "accounts/profile_keys.h"
#include "core/online/internet.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "records/documents/document_paths.h"
#include "social/friends/typed_text.h"
#include "social/profiles/edit_profile_popup.h"
#include "support/social_test.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

using namespace vantorel;

namespace {

// Ann's name has 15 letters, the longest that may be saved, but more than the 12 that the editor
// shows. Her device comes first, so that it is in use when the popups are created.
struct ProfileEditor : SocialTest {
    SocialDevice ann{*this, "Annabelle the 1", 35};
    Object& object = create("social/profiles/editor", world().scene());
    EditProfilePopup& editor = object.need<EditProfilePopup>();
    Object& toast = create("ui/toast", world().scene());

    void open() {
        editor.OpenPanel();
        steps(1);
    }
    /// Returns the toast, or nothing when there is none.
    std::string save() {
        // The toast is read before time passes. The five seconds after it let the toast close and
        // the store answer before the next call.
        editor.SaveChangesClick();
        const auto& bubble = *ToastMessageController::THIS;
        const std::string text = bubble.toastMessage->active() ? bubble.message->text : "";
        steps(5);
        return text;
    }
    Data profile() { return stored(FirebaseDocumentPaths::GetLBUserData(ann.id)); }
};

/// What is left of some emoji is a letter that nobody sees, and chats refuse many of these.
TEST(TypedText, HasNothingOfAnEmoji) {
    // The joiners and the variation selector go with their emoji, which leaves the two blanks
    // around "and".
    EXPECT_EQ(withoutEmoji("Hello 👨\u200D👩\u200D👧 and 🏳\uFE0F\u200D🌈!"), "Hello  and !");
    // The same kind of invisible letter stays where it belongs to a word, and so does a heart that
    // is an ordinary symbol.
    EXPECT_EQ(withoutEmoji("می\u200Cخواهم ❤\uFE0F"), "می\u200Cخواهم ❤\uFE0F");
}

TEST_F(ProfileEditor, PublishesOnlyACompleteProfile) {
    open();
    EXPECT_EQ(editor.EditName->text, "Annabelle th") << "lists have room for 12 letters";
    const struct {
        const char *name, *toast;
    } cases[] = {
        {"  ", "Invalid Characters!"},
        {"Ann\xF0\x9F\x8D\xA9", "Invalid Characters!"},
        {"An", "Please EnterName in upto 3-15 Characters!"},
        {"Annabelle the 12", "Please EnterName in upto 3-15 Characters!"},
        {"UserName", "Please Update Your Name First!"},
        {"Ünä", "Please Select Your Gender!"},
    };
    // The checks run in a fixed order, name first, then gender, then sign. "Ünä" has 5 bytes but 3
    // letters, so it passes the check of the name and gets as far as the gender.
    for (const auto& each : cases) {
        editor.EditName->set(each.name);
        EXPECT_EQ(save(), GetLocalizedString(each.toast)) << each.name;
        EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Annabelle the 1");
    }
    editor.genderDropdown->choose(2);
    editor.OnGenderDropdownValueChanged();
    EXPECT_EQ(save(), GetLocalizedString("Please Select Your Sign!"));
    editor.zodiacDropdown->choose(5);
    editor.OnZodiacDropdownValueChanged();
    editor.EditName->set("Annabelle th");  // as it was shown, so the stored name stays whole
    editor.EditSlogan->set("<size=400>Yum: yum");
    editor.choose({SelectBlock::ProfileBlock, 3});
    // A refused save keeps what the form holds, so the second save succeeds without new input.
    state<InternetConnection>().setOnline(false);
    EXPECT_EQ(save(), GetLocalizedString("Please Check Your Internet Connection"));
    state<InternetConnection>().setOnline(true);
    save();
    EXPECT_FALSE(editor.isOpen());
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Annabelle the 1");
    EXPECT_EQ(profile()["AvtarPic"], 3);
    EXPECT_EQ(profile()["Gender"], "Female");
    EXPECT_EQ(profile()["ZodiacSigns"], 5);
    EXPECT_EQ(profile()["Slogan"], "<size=400>Yum: yum");
}

TEST_F(ProfileEditor, PublishesAGuestOnlyAfterAChange) {
    TestDevice phone(store, "a guest's phone");
    devices.push_back(&phone);
    const std::string guest = await(state<SignInFlow>().fetchGuestId());
    Object& popup = create("social/profiles/editor", world().scene());
    create("ui/toast", world().scene());
    auto& guests = popup.need<EditProfilePopup>();
    const auto choose = [&](const char* name) {
        guests.OpenPanel();
        steps(1);
        guests.EditName->set(name);
        guests.genderDropdown->choose(1);
        guests.OnGenderDropdownValueChanged();
        guests.zodiacDropdown->choose(1);
        guests.OnZodiacDropdownValueChanged();
        guests.SaveChangesClick();
        steps(2);
    };
    const auto document = [&] { return stored(FirebaseDocumentPaths::GetLBUserData(guest)); };
    choose("UserName");
    // The name that stands for "none chosen yet" is refused, so the guest has no document until a
    // real name is saved.
    EXPECT_TRUE(document().isNull());
    choose("Gus");
    EXPECT_EQ(document()["DisplayName"], "Gus");
    const Data written = document()["LastUpdateTime"];
    choose("Gus");
    // Saving the same values again writes nothing, which the unchanged time shows.
    EXPECT_EQ(document()["LastUpdateTime"], written);
    // The fixture's list outlives this local device, so the pointer has to go before the test
    // ends.
    devices.pop_back();
}

TEST_F(ProfileEditor, KeepsChoicesButNoTypedTextWhenItCloses) {
    open();
    editor.EditName->set("Somebody");
    editor.choose({SelectBlock::ProfileBlock, 2});
    editor.choose({SelectBlock::FrameBlock, 1});
    editor.onFocus(true);
    EXPECT_TRUE(editor.isOpen());
    // Returning to the game closes the editor only when the connection is gone. Closing keeps the
    // chosen picture and frame, but drops the typed name.
    state<InternetConnection>().setOnline(false);  // while the player was away
    editor.onFocus(true);
    steps(1);
    EXPECT_FALSE(editor.isOpen());
    EXPECT_EQ(SPrefs::GetString(DBKeys::Login_UserName), "Annabelle the 1");
    EXPECT_EQ(SPrefs::GetInt(ProfileKeys::AvtarKey), 2);
    EXPECT_EQ(SPrefs::GetInt(ProfileKeys::FrameKey), 1);
}

TEST_F(ProfileEditor, UnlocksAPictureForEveryTenLevels) {
    // Ten levels open one picture: 35 / 10 = 3. At level 12 the chosen picture 7 exceeds 1 and
    // counts instead. Level 5 would give 0, but the result is at least 2, or 1 when the last
    // argument is true.
    EXPECT_EQ(EditProfilePopup::openIndex(35, 0, false), 3);
    EXPECT_EQ(EditProfilePopup::openIndex(12, 7, false), 7) << "the chosen one stays open";
    EXPECT_EQ(EditProfilePopup::openIndex(5, 0, false), 2);
    EXPECT_EQ(EditProfilePopup::openIndex(5, 0, true), 1);
}

}  // namespace
