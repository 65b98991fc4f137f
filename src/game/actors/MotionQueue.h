#pragma once
#include "races/Motions.h"
#include <vector>

namespace GameMain
{
using namespace VuriZaz;

ENUMERATION(EnumMotionPushType, int32_t, MOTION_TYPE_NONE, MOTION_TYPE_ONCE, MOTION_TYPE_LOOP)

// The motion that an actor plays now. Times are seconds of the game's clock.
struct CurrentMotionNode
{
    EnumMotionPushType MotionType = EnumMotionPushType::MOTION_TYPE_NONE;
    VuriZaz::MotionKey MotionKey;
    double StartTime = 0;
    double EndTime = 0; // a little before the clip ends
    float SpeedRatio = 1;
    int32_t LoopCount = 0; // how often its section is still seen, -1: until something else starts
    uint32_t Skill = 0;
    float BlendTime = 0;
};

// One that waits for its turn.
struct ReservingMotionNode
{
    EnumMotionPushType MotionType = EnumMotionPushType::MOTION_TYPE_NONE;
    double StartTime = 0; // when it is due
    float BlendTime = 0, Duration = 0, SpeedRatio = 1;
    VuriZaz::MotionKey MotionKey;
};
using ActorMotionQueue = std::vector<ReservingMotionNode>; // two or three: a deque would ask for memory as they pass
}
