#pragma once
#include "actors/Outfit.h"

namespace GameMain
{
// An actor in a template. It repeats one motion and looks along -z:
//
//     <ActorView Race="0" Armor="3" Hair="1" Weapon="10" Mode="MODE_ONEHAND_SWORD" Motion="NAME_WAIT"/>
class ActorView final : public Component
{
public:
    void SetOutfit(const Outfit& outfit); // replaces the actor
    Ref<Actor> GetActor() const { return _actor; }

    static constexpr int Order = -1; // updated before the parts that follow its bones

    void Created() override;
    void Update(float) override; // keeps the actor in place during its motion
    void LateUpdate(float) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Race", self._outfit.Race);
        field("Armor", self._outfit.Armor);
        field("Hair", self._outfit.Hair);
        field("Weapon", self._outfit.Weapon);
        field("Acce", self._outfit.Acce);
        field("Mode", self._mode);
        field("Motion", self._motion);
    }

private:
    Outfit _outfit;
    EnumAnimationMode _mode = MODE_GENERAL;
    EnumAnimationName _motion = NAME_WAIT;
    Ref<Actor> _actor;
};
}
