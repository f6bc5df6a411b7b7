// Asks the player's opinion of the newest truck. Nothing in the game opens it yet; a script does so with
// `popup FeedbackPopupController`.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// What a customer of the truck says, in English.
struct FeedbacData {
    int TruckNo = 0;
    std::string Header, Quote;
    RECORD(FeedbacData, TruckNo, Header, Quote)
};

class FeedbackPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(FeedbackPopupController, PopOpenCloseAnim, HeaderText, QuoteText, truck)
    ACTIONS(YesClick, NoClick)

    Ref<Text> HeaderText, QuoteText;
    Ref<Image> truck;

    void YesClick();  // opens the store page for rating
    void NoClick();   // opens the community's page

    void onOpening() override;
};

}  // namespace vantorel
