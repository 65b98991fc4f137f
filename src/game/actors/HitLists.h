#pragma once
#include "races/RaceMotionData.h"
#include "runtime/Ref.h"
#include <vector>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// Who has been hit, and until when the same blow can't hit him again.
struct HittingActor
{
    Ref<GameMain::Actor> Actor;
    double Until = 0;
};
using HittingActorList = std::vector<HittingActor>;

// The same for all blows of the motion that plays.
struct HitDataEntry : HittingActor
{
    const HitData* Window = nullptr;
};
using HitDataList = std::vector<HitDataEntry>;

// Where the search for those whom a blow hits goes on: it always begins anew.
struct HitDataScanState
{
    int32_t CurrentIndex = 0;
};

struct AreaSphere
{
    glm::vec3 Position{0};
    float Radius = 0;
};

// Where a motion hits everybody for a while.
struct SplashArea
{
    bool IsEnableHitProcess = true; // the server is told
    uint32_t Skill = 0;
    VuriZaz::MotionKey MotionKey;
    double DisappearingTime = 0;
    AttackData Attack;
    std::vector<AreaSphere> SphereInstances;
    HittingActorList HittingActors;
};
}
