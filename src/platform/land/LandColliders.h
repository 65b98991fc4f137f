#pragma once
#include "land/DrawnLand.h"

namespace Platform
{
// The colliders of a land besides its ground: decks and sides of bridges on the layer Object_Terrain; walls, trunks and
// stones on Object_Collider.
class LandColliders final : public Component
{
public:
    void Created() override;
    static void Fields(auto& self, auto&& field) { field("Land", self._land); }

private:
    Asset<DrawnLand> _land;
};
}
