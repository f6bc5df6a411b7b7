/*
 * Defines the component, whose own methods are all in the header.
 */
#include "levelplay/tutorial/food_container_for_hint.h"

namespace vantorel {

DEFINE_COMPONENT(Food_Container_For_Hint)

}  // namespace vantorel
