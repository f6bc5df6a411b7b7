#include "engine/scene/lazy_object.h"

#include <utility>

namespace engine {

DEFINE_COMPONENT(LazyObject)

void LazyObject::build() {
    if (!std::exchange(built_, true)) fill();
}

}  // namespace engine
