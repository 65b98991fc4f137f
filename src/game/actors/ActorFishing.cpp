#include "actors/Actor.h"
#include "actors/Effects.h"
#include "actors/NamedSwings.h"

// The visible parts of fishing: rings on the water, the float, and the line from the tip of the rod to the rings.
namespace GameMain
{
void Actor::StartFishEffect()
{
    EndFishEffect();
    if (_fishingPosition == glm::vec3(0)) return;
    constexpr glm::vec3 BelowWater(0, -1, 0), OnItsBack(-90, 0, 0); // the template is made for this
    _waterRings = ShowEffect("effect/Fish/FishCircle_New.xml", _fishingPosition + BelowWater, FromAngles(OnItsBack));
    Restart(_fishingRoutine, *this, ShowFishingFloat());
}

Routine Actor::ShowFishingFloat()
{
    constexpr glm::vec3 BesideRings(0.15f, 0, -0.37f); // metres from their middle
    co_await Seconds{1.2f};                            // the line is still flying
    _fishingFloat = CreateModel("effect/etc/fishing/Fishing_Float", {});
    if (_fishingFloat) _fishingFloat->SetPosition(_fishingPosition + BesideRings);
    PlayFloat("Float_Idle_Animation");
    _fishingLine = CreateModel("effect/etc/fishing/Fishing_Line", {});
}

void Actor::PlayFloat(std::string_view swing)
{
    const Ref<Object> mesh = _fishingFloat ? _fishingFloat->FindDeep("Fishing_Float_Mesh") : nullptr;
    if (const Ref<NamedSwings> swings = mesh ? mesh->Get<NamedSwings>() : nullptr) swings->Play(swing);
}

void Actor::ReachFishing() { PlayFloat("Float_Down_Animation"); }

void Actor::UpdateFishing()
{
    const bool isFishingMotion = GetMotionName() >= NAME_FISHING_THROW && GetMotionName() <= NAME_FISHING_FAIL;
    if (_fishingFloat && !isFishingMotion) EndFishEffect(); // knocked down, or walking away

    constexpr float RodLength = 2.8f, LineWidth = 0.02f; // metres
    const Ref<Object> rod = _fishingLine ? FindBoneTransform(PART_WEAPON, "Cylinder01 1") : nullptr;
    if (!rod) return;
    const glm::vec3 toTip = rod->PointToWorld({0, RodLength, 0}) - _fishingPosition;
    _fishingLine->SetPosition(_fishingPosition); // the middle of the rings; the float lies 0.4 metres beside it
    _fishingLine->SetRotation(LookRotation(toTip));
    _fishingLine->SetLocalScale({LineWidth, LineWidth, glm::length(toTip)}); // its model is one unit long, along z
}

void Actor::EndFishEffect()
{
    EndEffect(_waterRings);
    Platform::Stop(std::exchange(_fishingRoutine, {}));
    for (Ref<Object>* object : {&_fishingFloat, &_fishingLine})
        if (*object) Platform::Destroy(std::exchange(*object, {}));
}
}
