#pragma once
#include "physics/Collider.h"

namespace Platform
{
// Calls TriggerEnter and TriggerExit when colliders begin and stop touching, see Collider.h.
class Triggers
{
public:
    static uint32_t PartnersOf(int layer); // a bit for each layer that pairs with this one
    static void Step();
    static bool AreTouching(const Collider& one, const Collider& other); // at the last step
    // In TriggerEnter and TriggerExit: the collider of the component's own object.
    static inline Ref<Collider> Own;
};
}
