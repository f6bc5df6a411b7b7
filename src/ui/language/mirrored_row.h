// Lays a row out from right to left in the languages that are written so.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Put it on a row that is read from one side to the other, such as a picture, a name and a switch. It mirrors the
/// positions of the row's children, the alignment of their texts, and the row's Layout. Only the children in `arrows`
/// are flipped, because they point along the row. A child that is a row itself needs its own MirroredRow.
class MirroredRow : public Component {
    COMPONENT(MirroredRow, arrows, isMirrored)

    std::vector<Ref<Object>> arrows;
    bool isMirrored = false;  // a field, so that a copy of a mirrored row isn't mirrored back

    void onEnable() override;
    void onDisable() override;

private:
    void followLanguage();
};

}  // namespace vantorel
