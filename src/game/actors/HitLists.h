#pragma once
#include "races/RaceMotionData.h"
#include "runtime/Ref.h"
#include <vector>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

using HittingActorList = std::vector<Ref<Actor>>;

// A victim of an attack with a weapon. Each window of the attack, which is one swing, can hit the same victim.
struct HitDataEntry
{
    const HitData* Window = nullptr;
    Ref<GameMain::Actor> Actor;
    double Until = 0; // game time when the same window can hit again
};
using HitDataList = std::vector<HitDataEntry>;

// The position in a search for victims. Not used yet: each search starts from the beginning.
struct HitDataScanState
{
    int32_t CurrentIndex = 0;
};

struct AreaSphere
{
    glm::vec3 Position{0};
    float Radius = 0;
};

// An area in which a motion hits everybody for a while.
struct SplashArea
{
    bool IsEnableHitProcess = true; // hits are reported to the server
    uint32_t Skill = 0;             // that opened the area; 0 = none
    VuriZaz::MotionKey MotionKey;
    double DisappearingTime = 0; // game time
    AttackData Attack;
    std::vector<AreaSphere> SphereInstances{}; // in the scene
    HittingActorList HittingActors{};          // victims so far; each is hit only once
};
}
