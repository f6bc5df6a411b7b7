// Lets a popup that changes balances keep the cloud save up to date:
//
//     service<PanelSnapshots>().InitPanelOpenBalance();                      // when it opens
//     service<PanelSnapshots>().InitPanelCloseBalance("StartPanel", false);  // when it closes
#pragma once
#include <string>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// The accounts module provides it. Both calls do nothing offline or for a guest.
class PanelSnapshots {
public:
    /// The name with which the upgrade screen closes. The write then includes the current truck.
    static constexpr const char* UpgradeContinueButtonPress = "UpgradeContinueButtonPress";

    virtual ~PanelSnapshots() = default;
    virtual void InitPanelOpenBalance() {}
    /// Writes the cloud save if a balance or a daily reward's mark has changed since the opening, or if forced.
    virtual void InitPanelCloseBalance(const std::string& /*FromPanel*/, bool /*ForceFullyUpdateData*/) {}
};

}  // namespace vantorel
