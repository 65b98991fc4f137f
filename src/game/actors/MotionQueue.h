#pragma once
#include "races/Motions.h"
#include <vector>

namespace GameMain
{
using namespace VuriZaz;

ENUMERATION(EnumMotionPushType, int32_t, MOTION_TYPE_NONE, MOTION_TYPE_ONCE, MOTION_TYPE_LOOP)

// The current motion of an actor. Times are game time, in seconds.
struct CurrentMotionNode
{
    EnumMotionPushType MotionType = EnumMotionPushType::MOTION_TYPE_NONE;
    VuriZaz::MotionKey MotionKey;
    double StartTime = 0;
    double EndTime = 0; // a little before the clip ends
    float SpeedRatio = 1;
    int32_t LoopCount = 0; // remaining plays of its section; -1 = until another motion starts
    uint32_t Skill = 0;
    float BlendTime = 0;
};

// A queued motion.
struct ReservingMotionNode
{
    EnumMotionPushType MotionType = EnumMotionPushType::MOTION_TYPE_NONE;
    double StartTime = 0; // when it starts
    float BlendTime = 0, Duration = 0, SpeedRatio = 1;
    VuriZaz::MotionKey MotionKey;
};
// Two or three entries, for which a deque would keep allocating.
using ActorMotionQueue = std::vector<ReservingMotionNode>;
}
