#pragma once
#include "physics/Collider.h"

namespace Platform
{
// Tells components which colliders have met and parted, see Collider.h.
class Triggers
{
public:
    static uint32_t PartnersOf(int layer); // a bit for each layer that pairs with this one
    static void Step();
    static bool AreTouching(const Collider& one, const Collider& other);
    // In TriggerEnter and TriggerExit: the collider of the component's own object that met or parted.
    static inline Ref<Collider> Own;
};
}
