/*
 * Lets a player edit their profile on a working copy and writes it to the save. Opening reads the
 * save into the fields, the dropdowns and the two current choices, and the list then draws its
 * cells from those choices. A tap on a cell comes back through choose, which updates the preview
 * and redraws the list. Saving checks the texts, stores everything and starts a routine that
 * publishes it, while closing without saving stores just the pictures, gender and sign.
 * Comparisons with the save must come before the writes, or no change would be found.
 */
#include "social/profiles/edit_profile_popup.h"

#include <algorithm>
#include <span>

#include "accounts/identity/identity.h"
#include "accounts/profile_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/draw/letters.h"
#include "records/players/shown_fields.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/typed_text.h"
#include "social/teams/popup_manager.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(SelectBlock)
DEFINE_COMPONENT(EditProfilePopup)

namespace {

constexpr int ShortestName = 3, LongestName = LongestShownName, LevelsForEach = 10;
constexpr double ToastDelay = .2;
// Refused on saving, so that players pick a name of their own.
constexpr const char* NoName = "UserName";  // what a player without a name is called

// The save holds the position in this list, so a changed order would give players another sign.
// Position 0 is the prompt and means that none is chosen.
constexpr const char* Signs[] = {translatable("Sign"),        translatable("Aries"),     translatable("Taurus"),
                                 translatable("Gemini"),      translatable("Cancer"),    translatable("Leo"),
                                 translatable("Virgo"),       translatable("Libra"),     translatable("Scorpio"),
                                 translatable("Sagittarius"), translatable("Capricorn"), translatable("Aquarius"),
                                 translatable("Pisces")};
// In the order of the Gender enum, because the dropdown's position is cast to it.
constexpr const char* Genders[] = {translatable("Gender"), translatable("Male"), translatable("Female")};

std::vector<std::string> translated(std::span<const char* const> texts) {
    std::vector<std::string> options;
    for (const char* text : texts) options.push_back(GetLocalizedString(text));
    return options;
}

// A missing or unknown name in the save reads as None.
Gender storedGender() { return Gender(namesOf(Gender::None).find(SPrefs::GetString(ProfileKeys::Gender)).value_or(0)); }

bool isSignedInWith(SignInPlatform platform) {
    return Identity::isSignedIn() && StaticGameVariables::CheckIsLoggedInId(platform);
}

const std::string& photoOf(SelectBlock::WhichBlock kind) {
    const LBUserDetail& me = *CurrentUser::User();
    return kind == SelectBlock::FaceBook ? me.FBProfilePicUrl : me.GoogleProfileUrl;
}

/// Publishes the saved profile, and then redraws everything that shows it.
Routine publish(const Mortal&, bool isGuest) {
    // Meanwhile SaveChangesClick goes on to close the popup.
    co_await realSeconds(ToastDelay);
    ToastMessageController::ShowToastMessage("Your Profile has been Updated!");
    // A guest's upload is awaited, so the events below are raised after it. For a signed-in player
    // they follow at once.
    if (isGuest)
        co_await UserManager::CreateOrUpdateCurrentUserDetails(Identity::saveId());
    else
        UserManager::UpdatedUserIfRequire();
    GameDelegates::RaiseOnUserProfileChange();
    GameDelegates::RaiseOnUpdateLeaderBoardUsers();
}

}  // namespace

// ---- one choice

void SelectBlock::SetData(const Choice& choice, bool islocked, bool isselected, const PictureName& portrait) {
    const TeamModuleScriptable& pictures = socialScreens();
    const bool isFrame = choice.kind == FrameBlock, isPhoto = choice.kind == Google || choice.kind == FaceBook;
    choice_ = choice;
    islocked_ = islocked;
    // A frame is shown around the portrait chosen at the moment, so that the player sees the two
    // together.
    Profile_img->picture = isFrame ? portrait : pictures.pick(pictures.AvtarSpritePicList, choice.index);
    Frame_img->object().setActive(isFrame);
    if (isFrame) Frame_img->picture = pictures.pick(pictures.AvtarFrameList, choice.index);
    Profile_img->grey = Frame_img->grey = islocked ? 1 : 0;
    ProfileIcon->object().setActive(isPhoto);
    newProfile->object().setActive(isPhoto);
    if (isPhoto) newProfile->LoadImageUsingTask(photoOf(choice.kind));
    card->picture = islocked ? "panel_card#locked" : isselected ? "panel_card#selected" : "panel_card";
    select->setActive(isselected);
    locked->setActive(islocked);
    // Picture 3 shows level 31, and picture 0 level 1.
    level->text = std::to_string(1 + LevelsForEach * choice.index);
}

void SelectBlock::OnClick() {
    // A locked picture only names its level and leaves the current choice as it is.
    if (islocked_)
        ToastMessageController::ShowToastMessage(
            GetLocalizedString("It will Unlocked at level", 1 + LevelsForEach * choice_.index), false);
    else
        getPopup<EditProfilePopup>().choose(choice_);
}

// ---- the popup

void EditProfilePopup::open() {
    if (Identity::isSignedIn())
        PopupManager::EditProfileOn();
    else
        openPopup<EditProfilePopup>();
}

int EditProfilePopup::openIndex(int highestLevel, int current, bool isGuest) {
    // The largest of three limits counts. At level 47 the pictures 0 to 4 are open, since 47 / 10
    // is 4. At level 5 a guest still has 0 and 1, and a signed-in player 0 to 2. A stored choice
    // of 7 keeps everything up to 7 open.
    return std::max({highestLevel / LevelsForEach, current, isGuest ? 1 : 2});
}

void EditProfilePopup::onOpening() {
    GameUtilities::HideBannerAD();
    isGuest_ = !Identity::isSignedIn();
    // Has to precede UpdateProfile, which reads this flag to decide whose photo is the current
    // choice.
    if (!StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook))
        SPrefs::SetBool(ProfileKeys::IsSelectFBPhoto, false);
    UpdateProfile();
    // What the save holds is already on show. Only a signed-in player whose data isn't loaded yet
    // waits for it and gets the fields filled a second time.
    if (isGuest_ || APIHandler::IsLoadedUsersAndTeams()) return;
    run(*this, [this]() -> Routine {
        co_await state<APIHandler>().load(true);  // behind the spinner, so nothing can be typed meanwhile
        UpdateProfile();
    });
}

void EditProfilePopup::UpdateProfile() {
    m_name = SPrefs::GetString(DBKeys::Login_UserName);
    // A guest sees the stored name in full. Others may see a shortened one, so both forms are kept
    // for SaveChangesClick to tell an untouched field from an edited one.
    shownName_ = isGuest_ && !trimmed(m_name).empty() ? m_name : GameUtilities::GetPlayerLoginName(m_name);
    EditName->set(shownName_);
    EditSlogan->set(SPrefs::GetString(ProfileKeys::SloganKey));
    genderIndex = storedGender();
    // Keeps a damaged save within the list: -1 becomes 0, and 99 becomes 12, the last sign.
    zodiacSignIndex = std::clamp(SPrefs::GetInt(ProfileKeys::ZodiacSigns), 0, int(std::size(Signs)) - 1);
    genderDropdown->pictures = socialScreens().GenderList;
    genderDropdown->setOptions(translated(Genders), int(genderIndex));
    zodiacDropdown->pictures = socialScreens().ZodiacSignList;
    zodiacDropdown->setOptions(translated(Signs), zodiacSignIndex);

    // Set before choose is called below, because that draws the frame along with the portrait.
    frame_.index = std::max(SPrefs::GetInt(ProfileKeys::FrameKey), 0);
    const int avatar = std::max(SPrefs::GetInt(ProfileKeys::AvtarKey), 0);
    // A stored 0 means the photo for a signed-in player, but the first portrait for a guest.
    const bool isPhoto = avatar == 0 && !isGuest_;
    const bool isSocialPhoto = SPrefs::GetBool(ProfileKeys::IsSelectFBPhoto);
    choose({!isPhoto        ? SelectBlock::ProfileBlock
            : isSocialPhoto ? SelectBlock::FaceBook
                            : SelectBlock::Google,
            avatar});
    SetView(true);
    GameDelegates::RaiseOnUserProfileChange();  // choices that an earlier visit has left unsaved are published now
}

// Called by a tapped cell and by UpdateProfile. The kind decides which of the two choices is
// replaced, and nothing is written to the save here.
void EditProfilePopup::choose(const SelectBlock::Choice& choice) {
    const TeamModuleScriptable& pictures = socialScreens();
    (choice.kind == SelectBlock::FrameBlock ? frame_ : avatar_) = choice;
    profileImg->picture = pictures.wrap(pictures.AvtarSpritePicList, avatar_.index);
    FrameImg->picture = pictures.pick(pictures.AvtarFrameList, frame_.index);
    const bool isPhoto = avatar_.kind != SelectBlock::ProfileBlock;
    newProfile->object().setActive(isPhoto);
    if (isPhoto) newProfile->LoadImageUsingTask(photoOf(avatar_.kind));
    // Skipped until the player's document is loaded, and for guests, who have none to compare with
    // here.
    if (!isGuest_ && CurrentUser::IsCurrentUserLoaded()) UserManager::UpdatedUserIfRequire();
    // Moves the selection mark, and gives the frames' cells the new portrait.
    list->refresh();
}

void EditProfilePopup::SetView(bool isAvtar) {
    showsAvatars_ = isAvtar;
    AvtarBtn->SetTheme(isAvtar ? 1 : 0);
    FrameBtn->SetTheme(isAvtar ? 0 : 1);
    showChoices();
    list->scrollTo(0);
}

// Rebuilds the choices for the current tab. They depend on the sign-in, so they are made anew each
// time and the photos come first.
void EditProfilePopup::showChoices() {
    const TeamModuleScriptable& pictures = socialScreens();
    choices_.clear();
    if (showsAvatars_ && isSignedInWith(SignInPlatform::Google)) choices_.push_back({SelectBlock::Google});
    if (showsAvatars_ && isSignedInWith(SignInPlatform::Facebook)) choices_.push_back({SelectBlock::FaceBook});
    const auto kind = showsAvatars_ ? SelectBlock::ProfileBlock : SelectBlock::FrameBlock;
    const size_t count = (showsAvatars_ ? pictures.AvtarSpritePicList : pictures.AvtarFrameList).size();
    // For a player who is signed in, portrait 0 stands for the photo.
    for (size_t index = showsAvatars_ && !isGuest_ ? 1 : 0; index < count; index++)
        choices_.push_back({kind, int(index)});

    const int stored = SPrefs::GetInt(showsAvatars_ ? ProfileKeys::AvtarKey : ProfileKeys::FrameKey);
    // Based on the stored choice and not on the one just tapped, so trying out a picture doesn't
    // unlock others. Photos have index 0 and are never locked.
    const int unlocked = openIndex(highestLevelUnlocked(), stored, isGuest_);
    // The list calls this whenever it draws a cell, also after this method has returned. The
    // choices are therefore read from the members at that time, while the limit stays as it was
    // when the list was built.
    list->show(int(choices_.size()), [this, unlocked](Object& cell, int index) {
        const SelectBlock::Choice& choice = choices_[size_t(index)];
        const SelectBlock::Choice& selected = showsAvatars_ ? avatar_ : frame_;
        cell.need<SelectBlock>().SetData(choice, choice.index > unlocked, choice == selected, profileImg->picture);
    });
}

// ---- saving

/// Returns the toast that refuses these texts or choices, or an empty text. Emoji leave their field.
std::string EditProfilePopup::refusal(const std::string& name, const std::string& slogan) {
    // The order of the checks decides which toast a player sees first when several things are
    // wrong.
    const std::string plainName = withoutEmoji(name), plainSlogan = withoutEmoji(slogan);
    if (plainName != name) EditName->set(plainName);
    if (plainSlogan != slogan) EditSlogan->set(plainSlogan);
    // Compares with the text as typed, so a text with emoji is refused even though its field has
    // just been cleaned. Saving again then takes the cleaned text.
    if (trimmed(name).empty() || plainName != name || plainSlogan != slogan) return translatable("Invalid Characters!");
    // Counts letters and not bytes, so that a name in another script isn't refused as too long.
    const int letters = int(lettersOf(name).size());
    if (letters < ShortestName || letters > LongestName)
        return translatable("Please EnterName in upto 3-15 Characters!");
    if (InternetConnection::isStoreOff()) return translatable("Please Check Your Internet Connection");
    if (name == NoName) return translatable("Please Update Your Name First!");
    if (genderIndex == Gender::None) return translatable("Please Select Your Gender!");
    return zodiacSignIndex == 0 ? translatable("Please Select Your Sign!") : "";
}

// Compares with the save as it is now, except for the name, which is compared with the one read on
// opening.
bool EditProfilePopup::isChanged(const std::string& name, const std::string& slogan) const {
    return name != m_name || slogan != SPrefs::GetString(ProfileKeys::SloganKey) ||
           avatar_.index != SPrefs::GetInt(ProfileKeys::AvtarKey) ||
           frame_.index != SPrefs::GetInt(ProfileKeys::FrameKey) || genderIndex != storedGender() ||
           zodiacSignIndex != SPrefs::GetInt(ProfileKeys::ZodiacSigns);
}

void EditProfilePopup::SaveChangesClick() {
    // A click that arrives when the popup is no longer open must not save again.
    if (!isOpen()) return;
    // The field may show a long name shortened.
    const std::string name(EditName->text == shownName_ && !m_name.empty() ? m_name : trimmed(EditName->text));
    const std::string slogan(trimmed(EditSlogan->text));
    if (const std::string toast = refusal(name, slogan); !toast.empty())
        return ToastMessageController::ShowToastMessage(toast);
    DebugClass::DebugNormalMessage("EditName: " + name + "," + slogan);
    // Worked out before the writes below, after which nothing would differ. A signed-in player
    // publishes even without changes, a guest only with them.
    const bool changes = isChanged(name, slogan), publishes = !isGuest_ || changes;
    if (changes) CurrentUserDataManager::profileEdited();
    SPrefs::SetString(DBKeys::Login_UserName, name);
    SPrefs::SetString(ProfileKeys::SloganKey, slogan);
    // With a drawn portrait the flag keeps its value, since it matters only for index 0.
    if (avatar_.index == 0) SPrefs::SetBool(ProfileKeys::IsSelectFBPhoto, avatar_.kind == SelectBlock::FaceBook);
    keepChoices();
    // Runs on another host than this popup, which closes right after.
    if (publishes) publish(lastingHost(), isGuest_);
    ClosePanel();
}

/// The choices are kept without saving too, but not a typed name or slogan.
void EditProfilePopup::onClosed() {
    // Passing the stored name and slogan back in leaves only the pictures, gender and sign to
    // differ. This must come before keepChoices.
    if (isChanged(m_name, SPrefs::GetString(ProfileKeys::SloganKey))) CurrentUserDataManager::profileEdited();
    keepChoices();
    if (isGuest_) GameDelegates::RaiseOnUserProfileChange();  // the settings show what the save has
}

void EditProfilePopup::keepChoices() {
    SPrefs::SetInt(ProfileKeys::AvtarKey, avatar_.index);
    SPrefs::SetInt(ProfileKeys::FrameKey, frame_.index);
    // An unset gender or sign isn't written, so it can't erase a stored one.
    if (genderIndex != Gender::None) SPrefs::SetString(ProfileKeys::Gender, nameOf(genderIndex));
    if (zodiacSignIndex != 0) SPrefs::SetInt(ProfileKeys::ZodiacSigns, zodiacSignIndex);
}

// Returning to the game without a connection closes the editor for a signed-in player. Guests can
// stay.
void EditProfilePopup::onFocus(bool focused) {
    if (!focused || isGuest_ || !isOpen() || !InternetConnection::isStoreOff()) return;
    state<InternetConnection>().OpenNoInternetConnectionPanel();
    ClosePanel();
}

}  // namespace vantorel
