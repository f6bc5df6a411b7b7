// The shop's list of packs and diamond bundles.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/scroll_view.h"

namespace vantorel {

struct PackageData;
struct Purchase;

class PackagePanelHandler : public Component {
    COMPONENT(PackagePanelHandler, MyPackageScroller)

    Ref<ScrollView> MyPackageScroller;

    void SetPanel(bool shown) { object().setActive(shown); }
    void OpenPanel() { SetPanel(true); }
    void ClosePanel() { SetPanel(false); }
    /// Scrolls until the card is at the left edge.
    void SnapTo(const Object& card, float seconds);
};

/// state<TappedPackage>(): the button from which bought diamonds fly, unless it is gone by then.
struct TappedPackage {
    Ref<Object> button;
};

/// Stores what a pack grants, and counts the pack.
void storePackage(const std::vector<RewardDataType>&);

/// Registers the grants of all cards.
void sellPackages();

}  // namespace vantorel
