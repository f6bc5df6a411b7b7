/*
 * Mirrors a row in place when the writing direction changes. Both mirror() functions undo
 * themselves when applied twice, so followLanguage() only compares isMirrored with the direction
 * of the fonts and flips the row when they differ. It relies on LocalizationManager setting the
 * fonts' language before it raises LanguageChanged.
 */
#include "ui/language/mirrored_row.h"

#include <utility>

#include "engine/assets/media.h"
#include "engine/scene/game.h"
#include "engine/ui/text.h"
#include "engine/view/layout.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MirroredRow)

namespace {

void mirror(Object& child) {
    // exchange() returns the old maximum, so anchors .1 and .4 become .6 and .9, still in order.
    child.anchorMin.x = 1 - std::exchange(child.anchorMax.x, 1 - child.anchorMin.x);
    child.pivot.x = 1 - child.pivot.x;
    child.position.x = -child.position.x;
    // A text that wraps mirrors its alignment by itself.
    if (auto* text = child.get<Text>(); text && !text->wrap) text->align = 1 - text->align;
}

void mirror(Layout& layout) {
    // A column runs downwards, so its order stays.
    if (layout.kind != Layout::Kind::Column) layout.backwards = !layout.backwards;
    layout.align = 1 - layout.align;
    std::swap(layout.padding.min.x, layout.padding.max.x);
    layout.forget();
}

}  // namespace

void MirroredRow::onEnable() {
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { followLanguage(); });
    // The language may have changed while the row was disabled and not listening.
    followLanguage();
}

void MirroredRow::onDisable() { state<LocalizationManager>().LanguageChanged.leave(*this); }

void MirroredRow::followLanguage() {
    if (isMirrored == fonts().isRightToLeft()) return;
    isMirrored = !isMirrored;
    for (Object* child : object().children()) mirror(*child);
    for (const Ref<Object>& arrow : arrows) {
        arrow->rotation = -arrow->rotation;
        arrow->scale.x = -arrow->scale.x;
    }
    if (auto* layout = object().get<Layout>()) mirror(*layout);
}

}  // namespace vantorel
