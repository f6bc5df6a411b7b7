/*
 * Adds the script commands that sign in and out, and the values by which a script reads the
 * account's state. A scripted sign-in queues its result in ScriptedProvider and then starts
 * SignInFlow, so the script replaces the provider's answer and not the flow.
 */
#include "accounts/sign_in/script_commands.h"

#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "core/platform.h"
#include "engine/script/script.h"

namespace vantorel {

namespace {

void queueResult(const std::string& account, const std::string& name) {
    // The setting isn't turned back here, and ScriptedProvider cancels when its queue is empty, so
    // a later sign-in needs a result of its own.
    UseScriptedProvider.set(true);
    SignInResult result{SignInStatus::SignedIn, {account, name}};
    // "cancel" and "fail" are reserved words, not ids; they replace the whole result, so that it
    // carries no user.
    if (account == "cancel") result = {SignInStatus::Cancelled};
    if (account == "fail") result = {SignInStatus::Failed};
    state<ScriptedProvider>().results.push_back(result);
}

SignInPlatform platformAt(const Arguments& arguments, size_t index) {
    return fromData<SignInPlatform>(arguments.text(index, "Google"));
}

void signIn(const Arguments& arguments) {
    const std::string& account = arguments.at(1, "an account id");
    queueResult(account, account.substr(0, account.find('@')));
    state<SignInFlow>().signIn(platformAt(arguments, 2));
    while (state<SignInFlow>().isSigningIn()) playFrame();
}

void setSystem(const Arguments& arguments) {
    // This also decides whether Apple can be used, since providerOf returns null for it on any
    // system but iOS.
    platform().system = arguments.either(1, "ios", "android") ? Platform::System::iOS : Platform::System::Android;
}

}  // namespace

void addSignInCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add(
        "provider ACCOUNT|cancel|fail [NAME]", "Queues the provider's answer to the next sign-in.",
        [](const Arguments& arguments) { queueResult(arguments.at(1, "an account id"), arguments.text(2, "")); });
    commands.add("sign_in ACCOUNT [PLATFORM]", "Signs in without a tap, and waits until the save id is settled.",
                 signIn);
    commands.add("sign_out [PLATFORM]", "Signs out without a tap.",
                 [](const Arguments& arguments) { state<SignInFlow>().signOut(platformAt(arguments, 1)); });
    commands.add("system android|ios", "Sets the device's operating system until the next restart.", setSystem);
    commands.addValue("account:signedIn|saveId", "Whether the player is signed in, or the id of the cloud save.",
                      [](const std::string& name) -> Data {
                          if (name == "signedIn") return Identity::isSignedIn();
                          if (name == "saveId") return Identity::saveId();
                          throw ScriptError("an account has no '" + name + "'");
                      });
}

}  // namespace vantorel
