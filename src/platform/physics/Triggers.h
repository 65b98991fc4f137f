#pragma once
#include "physics/Collider.h"

namespace Platform
{
// Tells components which colliders have met and parted, see Collider.h.
class Triggers
{
public:
    static uint32_t PartnersOf(int layer); // a bit for each layer that pairs with it
    static void Step();
    static bool AreTouching(const Collider& one, const Collider& other);
    static inline Ref<Collider> Own; // while a hook hears of another one: which of its object's colliders met that
};
}
