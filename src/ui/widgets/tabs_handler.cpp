#include "ui/widgets/tabs_handler.h"

#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(TabsHandler)

Signal<>& TabsHandler::onTabChanged() {
    struct Told : Signal<> {};
    return state<Told>();
}

void TabsHandler::onStart() {
    for (const auto& icon : mainIcons) LastTabPos.push_back(icon->object().position);
    SelectBottomTab(CurrentTabIndex);
    MoveToCurrentTarget();
    BottomTabSequece.complete();
    slideTween.complete();
}

void TabsHandler::OpenPage(MapPage page) {
    SelectBottomTab(page);
    MoveToCurrentTarget();
    onTabChanged().raise();
}

void TabsHandler::SelectBottomTab(MapPage page) {
    BottomTabSequece.kill();
    Object& last = iconOf(CurrentTabIndex);
    last.position = LastTabPos[size_t(CurrentTabIndex)];
    last.scale = {1, 1};
    mainIcons[size_t(CurrentTabIndex)]->colour.a = 0;

    Object& icon = iconOf(page);
    BottomTabSequece = Sequence(*this)
                           .append(moveToY(icon, icon.position.y + YMoveAmount, .2f).ease(Ease::OutBack))
                           .join(scaleTo(icon, 1.2f, .2f))
                           .join(fadeTo(*mainIcons[size_t(page)], 1, .2f));
    CurrentTabIndex = page;
    for (size_t i = 0; i < iconText.size(); i++) iconText[i]->SetTheme(i == size_t(page) ? 1 : 0);
}

void TabsHandler::MoveToCurrentTarget() {
    slideTween.kill();
    Sequence sliding(*this);
    // Buttons and separators are half a step apart, those beside the open tab's button a whole one.
    int open = int(CurrentTabIndex) * 2;
    float middle = float(CurrentTabIndex) - 2;
    auto slide = [&](Object& thing, int place) {
        int away = place - open;
        float steps = middle + .5f * float(away + (away > 0) - (away < 0));
        sliding.insert(0, moveToX(thing, steps * StepWidth, .3f).ease(Ease::Linear));
    };
    for (size_t i = 0; i < buttons.size(); i++) slide(*buttons[i], int(i) * 2);
    for (size_t i = 0; i < separators.size(); i++) slide(*separators[i], int(i) * 2 + 1);
    sliding.insert(0, moveToX(*Highlight, middle * StepWidth, PageTransitionDuration).ease(Ease::OutExpo));
    slideTween = sliding;
}

}  // namespace vantorel
