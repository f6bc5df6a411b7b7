// The desktop store's question whether to buy a product.
#pragma once
#include "core/services/store.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class CheckoutPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(CheckoutPopup, PopOpenCloseAnim, product, price, quantity, several)
    ACTIONS(more, fewer, confirm)

    Ref<Text> product, price, quantity;
    Ref<Object> several;  // the buttons that choose a quantity

    /// Opens the popup, and answers with the quantity, or with 0 when the player cancels.
    Answer<int> ask(const StoreProduct&);

    void more() { choose(quantity_ + 1); }
    void fewer() { choose(quantity_ - 1); }
    void confirm();

    void onClosed() override { answer_.give(confirmed_ ? quantity_ : 0); }
    void onDestroyed() override { answer_.give(0); }

private:
    void choose(int quantity);

    StoreProduct asked_;
    int quantity_ = 1;
    bool confirmed_ = false;
    Answer<int> answer_;
};

}  // namespace vantorel
