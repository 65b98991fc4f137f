#pragma once
#include "races/Motions.h"
#include <vector>

namespace GameMain
{
using namespace VuriZaz;

// How a motion is played. EnumMotionType is something else, in spite of its names: the kind of an attack.
ENUMERATION(EnumMotionPushType, int32_t, MOTION_TYPE_NONE, MOTION_TYPE_ONCE, MOTION_TYPE_LOOP)

// The current motion of an actor. Times are game time, in seconds.
struct CurrentMotionNode
{
    EnumMotionPushType MotionType = EnumMotionPushType::MOTION_TYPE_NONE;
    VuriZaz::MotionKey MotionKey;
    double StartTime = 0;
    double EndTime = 0; // a little before the clip ends
    float SpeedRatio = 1;
    int32_t LoopCount = 0; // how often its loop section will still be played; -1 = until another motion starts
    uint32_t Skill = 0;    // to which it belongs; 0 = none
    float BlendTime = 0;
};

// A queued motion.
struct ReservingMotionNode
{
    EnumMotionPushType MotionType = EnumMotionPushType::MOTION_TYPE_NONE;
    double StartTime = 0;
    float BlendTime = 0, Duration = 0, SpeedRatio = 1;
    VuriZaz::MotionKey MotionKey;
};
using ActorMotionQueue = std::vector<ReservingMotionNode>; // has two or three entries; a deque would allocate each time
}
