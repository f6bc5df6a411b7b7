// What the player sees of the lives: the heart above the map, and the panels that fill them up.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/action.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Outlives scenes: lives come back wherever the player is.
class LivesClock : public Component {
    COMPONENT(LivesClock)
    static inline Ref<LivesClock> instance;
    void onWake() override;
    void onUpdate(float) override;
};

/// The number in the heart, beside it the time until the next one. A tap leads to the lives panel.
class HeartCounter : public Component {
    COMPONENT(HeartCounter, number, infinite, time, plus)
    ACTIONS(Open)

    Ref<Text> number, time;
    Ref<Object> infinite, plus;

    void Open();
    void onEnable() override { onUpdate(0); }
    void onUpdate(float) override;

private:
    int shown_ = -1;
};

/// Opens by itself when somebody wants to play without a life.
class MainHeartPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(MainHeartPanel, PopOpenCloseAnim, heart, number, time, price, refill, watchAd)
    ACTIONS(AddLifesWithGems, WatchAdsForEnergy)

    static inline const PopupRef<MainHeartPanel> instance;

    Ref<Object> heart, refill, watchAd;
    Ref<Text> number, time, price;

    /// Handles AlwaysAliveScript::NoLifeLeft. Does nothing in a scene without this popup.
    static void noLifeLeft();
    void OpenMainHeartPanel();
    void AddLifesWithGems();
    void WatchAdsForEnergy();

    void onCreated() override;
    void onShown() override;
    void onHidden() override;
    void onUpdate(float) override;

private:
    double nextTap_ = 0;
};

class EnergyAlreadyFullPop : public PopOpenCloseAnim {
    COMPONENT_FROM(EnergyAlreadyFullPop, PopOpenCloseAnim, lifeText, infinite, start)
    ACTIONS(StartClick)

    static inline const PopupRef<EnergyAlreadyFullPop> instance;

    Ref<Text> lifeText;
    Ref<Object> infinite;
    Action start;  // plays the level that is due

    void OpenEnergyAlreadyFullPanel();
    void StartClick();
};

}  // namespace vantorel
