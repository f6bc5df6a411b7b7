// The spinner for requests to the document store. It comes down after 20 seconds even if the request never answers.
#pragma once
#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// state<LoaderController>()
class LoaderController : public Mortal {
public:
    static constexpr float MaxLoadSeconds = 20;

    void On();  // does nothing while it is shown
    void Off();

    bool isActive = false;

private:
    Routine hiding_;
};

}  // namespace vantorel
