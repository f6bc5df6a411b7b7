#include "ui/start.h"

#include "core/online/internet.h"
#include "engine/play/script.h"
#include "ui/outside_pages.h"
#include "ui/popups/app_rating.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/no_internet.h"
#include "ui/popups/shortage_popups.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

void startUi() {
    provideNoInternetPanels();

    auto& vocabulary = state<Vocabulary>();
    auto& commands = vocabulary.commands;
    auto toast = [](std::string text) {
        return [text = std::move(text)] { ToastMessageController::ShowToastMessage(text); };
    };
    commands["toast"] = [toast](const Words& words) {
        const std::string& text = words.at(1, "words");
        toast(text)();
    };
    commands["question"] = [toast](const Words& words) {
        const std::string &title = words.at(1, "a title"), &text = words.at(2, "words");
        ConfimationPopupController::instance->ShowConfimationPopUp(title, text, toast("Yes"), toast("No"));
    };
    commands["choice"] = [toast](const Words& words) {
        const std::string &title = words.at(1, "a title"), &text = words.at(2, "words");
        std::vector<std::function<void()>> actions;
        for (int i = 1; i <= int(words.number(3, "the number of buttons")); i++)
            actions.push_back(toast(std::to_string(i)));
        DynamicConfirmationPopupController::instance->OpenPopup(title, text, actions);
    };
    commands["loading"] = [](const Words& words) {
        CommonLoadingObject::Instance->SetLoading(words.at(1, "on or off") == "on");
    };
    commands["no_internet"] = [toast](const Words& words) {
        if (words.at(1, "panel or try") == "try")
            state<NoInternetActionPopUp>().PerformActionIfInternet(toast("Yes"), true);
        else
            state<InternetConnection>().OpenNoInternetConnectionPanel(toast("OK"));
    };
    commands["rate"] = [](const Words&) { state<AppRating>().RateAndReview(); };
    commands["not_enough"] = [](const Words& words) {
        if (words.at(1, "coins or diamonds") == "diamonds")
            return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
        NotEnoughCoinsController::instance->InitPanelData(int(words.number(2, "the coins owned")),
                                                          int(words.number(3, "the coins needed")),
                                                          int(words.number(4, "the diamonds for the rest")));
        NotEnoughCoinsController::instance->OpenPanel();
    };
    vocabulary.values["page"] = [](const std::string&) { return service<OutsidePages>().lastOpened; };
}

}  // namespace vantorel
