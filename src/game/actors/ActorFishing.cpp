#include "actors/Actor.h"
#include "actors/Effects.h"
#include "actors/NamedSwings.h"

// The visible parts of fishing: rings on the water, the float, and the line from the tip of the rod to it.
namespace GameMain
{
void Actor::StartFishEffect()
{
    EndFishEffect();
    if (_fishingPosition == glm::vec3(0)) return;
    _fishEffect = ShowEffect("effect/Fish/FishCircle_New.xml", _fishingPosition - glm::vec3(0, 1, 0),
                             FromAngles({-90, 0, 0}), false);
    Restart(_fishingFloat, *this, ShowFishingFloat());
}

Routine Actor::ShowFishingFloat()
{
    co_await Seconds{1.2f}; // the line is still flying
    _goFishingFloat = MakeModel("effect/etc/fishing/Fishing_Float", {});
    if (_goFishingFloat) _goFishingFloat->SetPosition(_fishingPosition + glm::vec3(0.15f, 0, -0.37f));
    PlayFloat("Float_Idle_Animation");
    _goFishingLine = MakeModel("effect/etc/fishing/Fishing_Line", {});
}

void Actor::PlayFloat(std::string_view animation)
{
    const Ref<Object> mesh = _goFishingFloat ? _goFishingFloat->FindDeep("Fishing_Float_Mesh") : nullptr;
    if (const Ref<NamedSwings> swings = mesh ? mesh->Get<NamedSwings>() : nullptr) swings->Play(animation);
}

void Actor::ReachFishing() { PlayFloat("Float_Down_Animation"); }

void Actor::UpdateFishing()
{
    constexpr float RodLength = 2.8f, Width = 0.02f;
    const bool isAngling = GetMotionName() >= NAME_FISHING_THROW && GetMotionName() <= NAME_FISHING_FAIL;
    if (_goFishingFloat && !isAngling) EndFishEffect(); // knocked down, or walking away
    const Ref<Object> rod = _goFishingLine ? FindBoneTransform(PART_WEAPON, "Cylinder01 1") : nullptr;
    if (!rod) return;
    // The line's model is one unit long, along its z.
    const glm::vec3 way = rod->PointToWorld({0, RodLength, 0}) - _fishingPosition;
    _goFishingLine->SetPosition(_fishingPosition);
    _goFishingLine->SetRotation(LookRotation(way));
    _goFishingLine->SetLocalScale({Width, Width, glm::length(way)});
}

void Actor::EndFishEffect()
{
    EndEffect(_fishEffect);
    Platform::Stop(std::exchange(_fishingFloat, {}));
    for (Ref<Object>* shown : {&_goFishingFloat, &_goFishingLine})
        if (*shown) Platform::Destroy(std::exchange(*shown, {}));
}
}
