#include "ui/start.h"

#include "core/online/internet.h"
#include "engine/script/script.h"
#include "engine/ui/scroll_view.h"
#include "ui/outside_pages.h"
#include "ui/popups/app_rating.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/no_internet.h"
#include "ui/popups/shortage_popups.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/prompts/new_alert_popup_controller.h"
#include "ui/prompts/notification_popup_controller.h"
#include "ui/prompts/rate_us_script.h"

namespace vantorel {

void startUi() {
    state<ScrollStyle>().indicator = "bar_scroll";
    provideNoInternetPanels();
    auto& arrival = state<ArrivalPanels>();
    arrival.addPopup<NewAlertPopupController>(ArrivalPlace::ClockAlert, NewAlertPopupController::wantsToOpen);
    arrival.addPopup<RateUsScript>(ArrivalPlace::RateUs, RateUsScript::CheckRateUsPopupOn);
    arrival.addPopup<NotificationPopupController>(ArrivalPlace::Notifications,
                                                  NotificationPopupController::wantsToOpen);

    auto& script = state<ScriptCommands>();
    auto& commands = script.commands;
    auto toast = [](std::string text) {
        return [text = std::move(text)] { ToastMessageController::ShowToastMessage(text); };
    };
    commands["toast"] = [toast](const Arguments& arguments) {
        const std::string& text = arguments.at(1, "words");
        toast(text)();
    };
    commands["question"] = [toast](const Arguments& arguments) {
        const std::string &title = arguments.at(1, "a title"), &text = arguments.at(2, "words");
        ConfimationPopupController::instance->ShowConfimationPopUp(title, text, toast("Yes"), toast("No"));
    };
    commands["choice"] = [toast](const Arguments& arguments) {
        const std::string &title = arguments.at(1, "a title"), &text = arguments.at(2, "words");
        std::vector<std::function<void()>> actions;
        for (int i = 1; i <= int(arguments.number(3, "the number of buttons")); i++)
            actions.push_back(toast(std::to_string(i)));
        DynamicConfirmationPopupController::instance->OpenPopup(title, text, actions);
    };
    commands["loading"] = [](const Arguments& arguments) {
        CommonLoadingObject::Instance->SetLoading(arguments.at(1, "on or off") == "on");
    };
    commands["no_internet"] = [toast](const Arguments& arguments) {
        if (arguments.at(1, "panel or try") == "try")
            state<NoInternetActionPopUp>().PerformActionIfInternet(toast("Yes"), true);
        else
            state<InternetConnection>().OpenNoInternetConnectionPanel(toast("OK"));
    };
    commands["rate"] = [](const Arguments&) { state<AppRating>().RateAndReview(); };
    commands["not_enough"] = [](const Arguments& arguments) {
        if (arguments.at(1, "coins or diamonds") == "diamonds")
            return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
        NotEnoughCoinsController::instance->InitPanelData(int(arguments.number(2, "the coins owned")),
                                                          int(arguments.number(3, "the coins needed")),
                                                          int(arguments.number(4, "the diamonds for the rest")));
        NotEnoughCoinsController::instance->OpenPanel();
    };
    script.values["page"] = [](const std::string&) { return service<OutsidePages>().lastOpened; };
}

}  // namespace vantorel
