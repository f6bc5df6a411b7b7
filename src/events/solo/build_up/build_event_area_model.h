// One area of the build-up event's street: its dusty look, and the three models that the player can choose from.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// BuildupEventStreet stores the player's choice. This only shows it, or another model while the player chooses.
class BuildEventAreaModel : public Component {
    COMPONENT(BuildEventAreaModel, models, clips, animationController, hasDustyAnimation, lights, visitors)

    std::vector<Ref<Object>> models;  // the dusty look, and the models 1 to 3
    std::vector<std::string> clips;   // the dust clears, and each model is built
    Ref<Animator> animationController;
    /// False: it has no clip for the dust, and the dusty look stays visible below the models.
    bool hasDustyAnimation = true;
    std::vector<Ref<Object>> lights;  // shown only while it is built
    Ref<Object> visitors;             // these are lights too, and arrive when it is built

    int currentStatus() const { return currentStatus_; }  // the model on show
    void ChangeModel(int index);
    /// Shows a model and plays its clip. Ends when the clip does.
    Routine PlayModelAnimation(int index);
    /// Clears the dust and builds model 1, to which visitors come.
    Routine RemoveDustyArea();

private:
    int currentStatus_ = 0;
};

}  // namespace vantorel
