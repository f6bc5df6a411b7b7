// Asks the store whether a newer version of the game can be installed:
//
//     if (co_await service<GameUpdates>().find() == UpdateState::Available) offerUpdate();
#pragma once
#include "core/service.h"
#include "core/vantorel.h"
#include "engine/scene/routine.h"

namespace vantorel {

enum class UpdateState { None, Available, Unknown };  // Unknown: the store did not answer

/// The default knows of no update.
class GameUpdates {
public:
    virtual ~GameUpdates() = default;
    virtual Answer<UpdateState> find() { return Answer(UpdateState::None); }
};

}  // namespace vantorel
