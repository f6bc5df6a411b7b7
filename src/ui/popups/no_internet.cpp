/*
 * Implements the two connection views on top of PopOpenCloseAnim popups. Calls from the online
 * code come in through open and close, while the buttons and the back key go the other way, into
 * InternetConnection and NoInternetActionPopUp, which decide what happens next. The popups are
 * created on demand and reused afterwards, so the views must be opened successfully before they
 * are closed.
 */
#include "ui/popups/no_internet.h"

#include "core/online/internet.h"
#include "core/service.h"
#include "engine/loading/scenes.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/no_internet_action.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

namespace {

/// Creates the popup at its first use. It outlives scenes, because the caller that waits for it may do so too.
PopOpenCloseAnim* panel(Ref<PopOpenCloseAnim>& made, const std::string& look, const std::string& id,
                        std::function<void()> accepted) {
    // This check comes first, so even a popup that already exists isn't shown in a scene without a
    // popup layer. The caller then gets false from open.
    const auto& scene = OpenPopupContainer::instance;
    if (!scene) return nullptr;
    if (!made) {
        made = &create(look, *scene->popupParent, id).need<PopOpenCloseAnim>();
        // With this event set, Back runs the callback instead of ClosePanel, so closing is left to
        // the service.
        made->BackCloseEvent.set(std::move(accepted));
        keep(made->object());
    }
    return made.get();
}

// The close method uses the popup without a check, so it needs an earlier open that returned true.
struct Notice : NoInternetView {
    Ref<PopOpenCloseAnim> made;

    bool open(std::function<void()> closed) override {
        auto* popup = panel(made, "ui/no_internet", "NoInternet",
                            [] { state<InternetConnection>().CloseNoInternetConnectionPanel(); });
        if (!popup) return false;
        popup->CloseAction = std::move(closed);
        popup->OpenPanel();
        return true;
    }
    // The flag isOpenClose is also set during the closing animation, so this is true in both
    // directions.
    bool opening() const override { return made && made->isOpenClose; }
    void close() override { made->ClosePanel(); }
    void toast(const std::string& text) override { ToastMessageController::ShowToastMessage(text); }
};

struct RetryPrompt : NoInternetActionView {
    Ref<PopOpenCloseAnim> needsNetwork, worksOffline, current;

    bool open(bool isInternetMust) override {
        const auto enter = [] { state<NoInternetActionPopUp>().OnButtonClick_Enter(); };
        auto* popup = isInternetMust ? panel(needsNetwork, "ui/no_internet_retry", "NoInternetTry", enter)
                                     : panel(worksOffline, "ui/no_internet_offline", "NoInternetOffline", enter);
        if (!popup) return false;
        // Switching between the variants closes the previous one. If needsNetwork is showing and
        // open(false) is called, needsNetwork gets its close request before worksOffline opens.
        if (current && current != popup) current->ClosePanel();
        current = popup;
        popup->object().need("Try").need<Button>().click.set(
            [] { state<NoInternetActionPopUp>().OnButtonClick_TryAgain(); });
        popup->OpenPanel();
        return true;
    }
    void close() override { current->ClosePanel(); }
    void setLoading(bool loading) override {
        if (CommonLoadingObject::Instance) CommonLoadingObject::Instance->SetLoading(loading);
    }
};

}  // namespace

// The views start with empty references, so creating them needs no scene.
void provideNoInternetPanels() {
    provide<NoInternetView>(std::make_unique<Notice>());
    provide<NoInternetActionView>(std::make_unique<RetryPrompt>());
}

}  // namespace vantorel
