/*
 * Switches an area between its looks and plays the clip and sound that belong to each.
 * RemoveDustyArea() chains two of these steps, the dust first and then model 1.
 */
#include "events/solo/build_up/build_event_area_model.h"

#include "events/solo/build_up/build_up_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(BuildEventAreaModel)

void BuildEventAreaModel::ChangeModel(int index) {
    currentStatus_ = index;
    for (int i = 0; i < int(models.size()); i++)
        models[size_t(i)]->setActive(i == index || (i == 0 && !hasDustyAnimation));
    for (const auto& light : lights) light->setActive(index > 0);
}

Routine BuildEventAreaModel::PlayModelAnimation(int index) {
    ChangeModel(index);
    // Without a dust clip the list begins with model 1, so index 1 reads clip 0. Index 0 has no
    // clip then, which is why RemoveDustyArea() checks the flag first.
    const std::string& clip = clips.at(size_t(hasDustyAnimation ? index : index - 1));
    animationController->play(clip);
    SoundManager::PlayGameplayAudios(index == 0 ? BuildUpSounds::BuildUpClean : BuildUpSounds::BuildUpBuilt);
    co_await seconds(animationController->length(clip));
}

Routine BuildEventAreaModel::RemoveDustyArea() {
    if (hasDustyAnimation) co_await PlayModelAnimation(0);
    Routine building = PlayModelAnimation(1);
    for (Animator* visitor : visitors->allInChildren<Animator>()) visitor->play("Arrive");
    // Awaited only now, so that the visitors needn't wait for the building to end.
    co_await building;
}

}  // namespace vantorel
