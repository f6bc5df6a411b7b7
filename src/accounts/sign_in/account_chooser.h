// The desktop's sign-in provider: a popup in which the player picks a local account, makes one, or cancels.
#pragma once
#include "accounts/sign_in/local_accounts.h"
#include "accounts/sign_in/provider.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text_field.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// An account's id is its address, on every platform.
class ChooserProvider : public SignInProvider {
public:
    Answer<SignInResult> signIn(SignInPlatform, SignInMode) override;
};

class AccountChooserPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(AccountChooserPopup, PopOpenCloseAnim, title, listPage, list, formPage, address, name, problem)
    ACTIONS(showForm, leaveForm, editName, create)

    Ref<Text> title;
    Ref<Object> listPage, formPage;
    Ref<LongList> list;
    Ref<TextField> address, name;
    Ref<Text> problem;  // says what is wrong with the form

    /// Opens the popup. It answers when it has closed, with Cancelled unless an account was chosen.
    Answer<SignInResult> ask();
    void choose(const LocalAccount&);

    void showForm();
    void leaveForm();  // returns to the list, or cancels when there is none to return to
    void editName();
    void create();

    void onUpdate(float) override;
    void onOpening() override;
    void onClosed() override { answer_.give(result_); }
    void onDestroyed() override { answer_.give({SignInStatus::Cancelled}); }

private:
    void showList();
    void refuse(TextField&, const std::string& reason);
    Routine editNextFrame(Ref<TextField>);

    Answer<SignInResult> answer_;
    SignInResult result_;
};

class AccountChooserRow : public Component {
    COMPONENT(AccountChooserRow, disc, initial, name, address)
    ACTIONS(choose)

    Ref<Image> disc;
    Ref<Text> initial, name, address;

    void show(const LocalAccount&);
    void choose();

private:
    LocalAccount account_;
};

}  // namespace vantorel
