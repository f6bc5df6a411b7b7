/*
 * Signs the player in with an account from the LocalAccounts list. A silent sign-in looks up the
 * saved address and shows nothing, while any other opens the popup and returns an answer to wait
 * for. The popup starts with the list of accounts, or with the form for a new one if there are
 * none. A tap on a row and a completed form both end in choose, which records the result and
 * closes the popup.
 */
#include "accounts/sign_in/account_chooser.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "core/store/sprefs.h"
#include "engine/draw/letters.h"
#include "engine/input/input.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(AccountChooserPopup)
DEFINE_COMPONENT(AccountChooserRow)

namespace {

SignInResult signedInAs(const LocalAccount& account) {
    return {SignInStatus::SignedIn, {account.address, account.name}};
}

// The name is cut as whole letters and not as UTF-8 bytes, which could split a character. An empty
// name gives an empty initial.
std::string initialOf(const std::string& name) {
    std::u32string letters = lettersOf(name).substr(0, 1);
    for (char32_t& letter : letters) letter = upperCase(letter);
    return toUtf8(letters);
}

/// An account keeps its colour, wherever it is in the list.
std::string discOf(const std::string& address) {
    constexpr std::array Colours{"coral", "teal", "violet", "gold"};
    // The sum of the characters picks the colour: "ab" gives 97 + 98 = 195, and 195 % 4 = 3 is
    // "gold". Adding or reordering colours would change the discs of existing accounts.
    return std::string("icon_account#") + Colours[std::accumulate(address.begin(), address.end(), 0U) % Colours.size()];
}

}  // namespace

Answer<SignInResult> ChooserProvider::signIn(SignInPlatform platform, SignInMode mode) {
    if (mode == SignInMode::Silent) {
        const auto& accounts = state<LocalAccounts>().all();
        // The address is stored under the platform's name. If it is missing there or no longer in
        // the list, the silent sign-in fails without asking the player.
        const auto known = std::ranges::find(accounts, SPrefs::GetString(nameOf(platform)), &LocalAccount::address);
        return Answer<SignInResult>(known == accounts.end() ? SignInResult{SignInStatus::Failed} : signedInAs(*known));
    }
    // Without the popup nobody could ever answer, so the caller gets a failure at once.
    if (!hasPopup<AccountChooserPopup>()) return Answer<SignInResult>({SignInStatus::Failed});
    return getPopup<AccountChooserPopup>().ask();
}

Answer<SignInResult> AccountChooserPopup::ask() {
    // Each question needs a fresh answer, since the old one may already have been given. The
    // result starts as cancelled, which stands if the player closes the popup without choosing.
    answer_ = {};
    result_ = {SignInStatus::Cancelled};
    OpenPanel();
    return answer_;
}

void AccountChooserPopup::onOpening() {
    if (state<LocalAccounts>().all().empty())
        showForm();
    else
        showList();
}

void AccountChooserPopup::onUpdate(float) {
    // Tab moves from the address to the name, and otherwise to the address. While the list is
    // showing, editNextFrame doesn't start any editing.
    if (state<Input>().pressed("tab")) editNextFrame(address->editing() ? name : address);
}

void AccountChooserPopup::showList() {
    title->text = GetLocalizedString("Choose an account");
    formPage->setActive(false);
    listPage->setActive(true);
    // The row callback keeps its own copy, so a later change to LocalAccounts can't make its
    // indices wrong.
    const std::vector<LocalAccount> accounts = state<LocalAccounts>().all();
    list->show(int(accounts.size()),
               [accounts](Object& row, int index) { row.need<AccountChooserRow>().show(accounts[size_t(index)]); });
    list->scrollTo(0);
}

void AccountChooserPopup::showForm() {
    title->text = GetLocalizedString("New account");
    listPage->setActive(false);
    formPage->setActive(true);
    address->set("");
    name->set("");
    problem->text.clear();
    editNextFrame(address);
}

// The form leads back to the list only if there is an account to list. Otherwise leaving it closes
// the popup.
void AccountChooserPopup::leaveForm() {
    if (formPage->active() && !state<LocalAccounts>().all().empty())
        showList();
    else
        ClosePanel();
}

void AccountChooserPopup::editName() { editNextFrame(name); }

/// In this frame the field would handle the same return key or tap, and stop editing again.
Routine AccountChooserPopup::editNextFrame(Ref<TextField> field) {
    co_await nextFrame();
    // Both fields stop first, so that two are never edited at once. The form may have been left
    // during the frame, hence the check that follows.
    address->finish();
    name->finish();
    if (formPage->active()) field->edit();
}

// The address is checked first, so only its problem is shown when both fields are wrong. The
// account gets the parsed address and the trimmed name, so "  Ann " becomes "Ann".
void AccountChooserPopup::create() {
    const std::optional<std::string> parsed = parseAddress(address->text);
    if (!parsed) return refuse(*address, GetLocalizedString("Please enter a valid email address."));
    if (trimmed(name->text).empty()) return refuse(*name, GetLocalizedString("Please enter your name."));
    choose({*parsed, std::string(trimmed(name->text))});
}

// Shows the reason and puts the player back into the field that needs correcting.
void AccountChooserPopup::refuse(TextField& field, const std::string& reason) {
    problem->text = reason;
    editNextFrame(&field);
}

void AccountChooserPopup::choose(const LocalAccount& account) {
    if (result_) return;  // a second tap while the popup closes
    // The result is set before the popup starts to close, because the check above relies on it.
    result_ = signedInAs(account);
    state<LocalAccounts>().use(account);
    ClosePanel();
}

void AccountChooserRow::show(const LocalAccount& account) {
    // The row keeps a copy for the tap that may come later.
    account_ = account;
    disc->picture = discOf(account.address);
    initial->text = initialOf(account.name);
    name->text = account.name;
    address->text = account.address;
}

void AccountChooserRow::choose() { getPopup<AccountChooserPopup>().choose(account_); }

}  // namespace vantorel
