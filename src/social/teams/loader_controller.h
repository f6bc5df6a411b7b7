// The spinner for requests to the document store. It comes down after 20 seconds even if the request never answers.
#pragma once
#include "core/vantorel.h"
#include "engine/base/ref.h"

namespace vantorel {

/// state<LoaderController>()
class LoaderController : public Mortal {
public:
    static constexpr double MaxLoadSeconds = 20;

    void On();  // does nothing while it is shown
    void Off();

    bool isActive = false;
};

}  // namespace vantorel
