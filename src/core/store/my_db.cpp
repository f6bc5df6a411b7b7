#include "core/store/my_db.h"

#include "engine/world.h"

namespace vantorel {

void MyDB::onWake() { firstStays(instance, *this); }

}  // namespace vantorel
