/*
 * Pops up a random word of praise at a world position, lets it rise a little and removes it. Each
 * praise is an object of its own and only the index of the last one is remembered, so several can
 * float at the same time.
 */
#include "levelplay/customers/appreciation_handler.h"

#include <iterator>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/ui/text.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(AppreciationHandler)

namespace {

const char* const praises[] = {
    translatable("Yummy!"),  translatable("Delicious!"), translatable("Perfect!"), translatable("Wow!"),
    translatable("Tasty!"),  translatable("Amazing!"),   translatable("Thanks!"),  translatable("Super!"),
    translatable("Lovely!"), translatable("Great!"),     translatable("Mmm!"),
};

}  // namespace

void AppreciationHandler::onWake() { firstWins(Instance, *this); }

void AppreciationHandler::SpawnAppreciation(Vec2 where) {
    // Draws again until the praise differs from the last one. This needs at least two praises, or
    // the loop might never end.
    size_t next = LastAppreciation;
    while (next == LastAppreciation) next = size_t(game().random.range(0, int(std::size(praises))));
    LastAppreciation = next;

    Object& praise = create("levelplay/praise", object());
    praise.setWorldPosition(where);
    praise.getInChildren<Text>()->text = GetLocalizedString(praises[next]);
    praise.scale = {.3f, .3f};
    // The rise outlasts the growth it starts with, so the praise begins to shrink after 1 s and is
    // gone after 1.2 s.
    Sequence(praise)
        .append(scaleTo(praise, 1, .3f).ease(Ease::OutBack))
        .join(moveTo(praise, praise.position + Vec2{0, .15f}, 1))
        .append(scaleTo(praise, 0, .2f).ease(Ease::InBack))
        .call([&praise] { destroy(praise); });
}

}  // namespace vantorel
