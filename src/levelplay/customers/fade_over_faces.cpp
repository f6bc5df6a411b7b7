#include "levelplay/customers/fade_over_faces.h"

#include <algorithm>

#include "levelplay/customers/character_spawner.h"
#include "levelplay/customers/person.h"

namespace vantorel {

DEFINE_COMPONENT(FadeOverFaces)

namespace {

constexpr float FaintWithin = 1.2f, OpaqueBeyond = 1.7f;  // world units from the middle of a face
constexpr float FaintAlpha = .2f;

/// Returns 0 over a face and 1 away from all faces.
float clearance(Vec2 point) {
    float nearest = OpaqueBeyond;
    // Customers who are leaving are children of the pool already.
    for (const Object* parent :
         {CharacterSpawner::instance->CustomersFoundEmptyPos.get(), &CustomerPoolController::instance->object()})
        for (const Person* person : parent->allInChildren<Person>())
            nearest = std::min(nearest, (person->faceCentre() - point).length());
    return clamp01((nearest - FaintWithin) / (OpaqueBeyond - FaintWithin));
}

}  // namespace

void FadeOverFaces::onLateUpdate(float) {
    const float clear = clearance(picture->object().worldPosition());
    picture->colour.a = lerp(FaintAlpha, 1.f, clear);
    trail->rate = trailRate_ * clear;
}

}  // namespace vantorel
