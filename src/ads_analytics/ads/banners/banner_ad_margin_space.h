// Makes room for the banner on every screen.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// It outlives scenes, and takes the banner's strip out of View::free, into which the canvases and the map fit
/// themselves. Outside levels it does so before the banner has loaded, and until the next scene if that fails. Nothing
/// then moves while the player aims at it. It also removes a banner that may no longer show.
class BannerAdMarginSpace : public Component {
    COMPONENT(BannerAdMarginSpace, extraBottomMargin)

    float extraBottomMargin = .09f;  // the share of the window's height that stays free for a banner at the bottom

    void Refresh();

    void onWake() override;

private:
    bool isExpected_ = false;  // a banner at the bottom of this scene
};

}  // namespace vantorel
