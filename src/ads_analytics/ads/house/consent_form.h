// The consent form and the privacy form of the house network. They cover every scene and popup.
#pragma once
#include "ads_analytics/ads/ad_network.h"
#include "engine/ui/button.h"

namespace vantorel {

/// It destroys its object when the player has chosen.
class ConsentForm : public Component {
    COMPONENT(ConsentForm, panel, adStorage, analyticsStorage, adUserData, adPersonalization)
    ACTIONS(acceptAll, declineAll, saveSwitches)

    void open(const Consent& current, AdNetwork::FormClosed);
    void acceptAll() { close(Consent::all()); }
    void declineAll() { close({}); }
    void saveSwitches();

    Ref<Object> panel;
    Ref<Toggle> adStorage, analyticsStorage, adUserData, adPersonalization;  // only the privacy form has them

    void onLateUpdate(float) override;

private:
    void close(const Consent&);
    AdNetwork::FormClosed closed_;
    Consent unchanged_;  // the back key keeps the earlier choice
};

}  // namespace vantorel
