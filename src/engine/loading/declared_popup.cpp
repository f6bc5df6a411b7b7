/*
 * Fills a popup by handing it to Scenes, which builds it from the kept parts.
 */
#include "engine/loading/declared_popup.h"

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(DeclaredPopup)

void DeclaredPopup::fill() { state<Scenes>().build(*this); }

}  // namespace engine
