#pragma once
#include "races/RaceMotionData.h"
#include "runtime/Ref.h"
#include <vector>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// A victim, and the time until which the same attack can't hit it again.
struct HittingActor
{
    Ref<GameMain::Actor> Actor;
    double Until = 0;
};
using HittingActorList = std::vector<HittingActor>;

// The same for each attack window of the current motion.
struct HitDataEntry : HittingActor
{
    const HitData* Window = nullptr;
};
using HitDataList = std::vector<HitDataEntry>;

// The position in a search for victims. So far, each search starts from the beginning.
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
    uint32_t Skill = 0;
    VuriZaz::MotionKey MotionKey;
    double DisappearingTime = 0;
    AttackData Attack;
    std::vector<AreaSphere> SphereInstances;
    HittingActorList HittingActors;
};
}
