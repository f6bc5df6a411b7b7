#include "levelplay/serving/combo_look.h"

#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/serving/combo_handler.h"

namespace vantorel {

DEFINE_COMPONENT(ComboBar)
DEFINE_COMPONENT(ComboPrize)

void ComboBar::onStart() {
    ComboHandler& combo = *ComboHandler::instance;
    combo.changed.listen(*this, [this] { showCount(); });
    combo.prizePaid.listen(*this, [this, &combo](int dishes, int coins, Object& entry) {
        Object& prize = create("levelplay/combo_prize", combo.object());
        const auto* customer = entry.getInParents<CustomerMaster>();
        prize.setWorldPosition(customer ? customer->chest() : entry.worldPosition());
        prize.need<ComboPrize>().show(dishes, coins);
        if (dishes < 5) return;
        confetti->setActive(false);  // restarts the particles
        confetti->setActive(true);
    });
    showCount();
}

void ComboBar::showCount() {
    int count = ComboHandler::instance->boostCount;
    panel->setActive(count > 0);
    if (count == 0) return;
    ComboCountText->text = "x" + std::to_string(count);
    badge->picture = comboSprites.at(size_t(count - 1));
    jump_.complete();
    jump_ = punch(badge->object(), badge->object().scale, Vec2{.12f, .12f} * float(count), .45f, 3);
}

void ComboBar::onLateUpdate(float) {
    ProgressFiller->amount = ComboHandler::instance->progressValue / ComboHandler::ComboSpeed;
}

void ComboPrize::show(int comboDishes, int prize) {
    dishes->text = "x" + std::to_string(comboDishes);
    coins->text = "+" + std::to_string(prize);
    for (int i = 0; i < int(sparks.size()); i++) sparks[size_t(i)]->setActive(i <= comboDishes - 3);

    float size = .8f + .15f * float(comboDishes - 3);
    object().scale = {};
    Sequence(*this)
        .append(scaleTo(object(), size, .3f).ease(Ease::OutBack))
        .wait(.6f)
        .append(moveToY(object(), object().position.y + .9f, .5f).ease(Ease::InQuad))
        .join(scaleTo(object(), 0, .5f).ease(Ease::InBack))
        .call([this] { destroy(object()); });
}

}  // namespace vantorel
