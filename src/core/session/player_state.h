// Memory of a run that belongs to the player. Use it like state<T>(); it starts afresh when the save is reset, so that
// a player who has deleted their data begins as a new one.
//
//     playerState<LastSeen>().level = 4;
#pragma once
#include "core/store/my_db.h"
#include "engine/scene/game.h"

namespace vantorel {

template <class T>
T& playerState() {
    struct Remembered : Mortal {
        T value{};
        Remembered() {
            MyDB::wasReset().listen(*this, [this] { value = T(); });
        }
    };
    return state<Remembered>().value;
}

}  // namespace vantorel
