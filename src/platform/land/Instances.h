#pragma once
#include "drawing/World.h"

// Functions for the instances of plants and props.
namespace Platform::Instances
{
inline constexpr float MaxOccluderDistance = 30; // units; nearer trees and sails may hide the player

inline glm::vec3 ScenePosition(const RenderQueue::Instance& instance)
{
    return {instance.rows[0].w, instance.rows[1].w, instance.rows[2].w};
}
inline glm::vec2 MapPosition(const RenderQueue::Instance& instance)
{
    return {-instance.rows[0].w, instance.rows[2].w};
}
inline RenderQueue::Instance WithOpacity(RenderQueue::Instance instance, float opacity)
{
    instance.tint = Faded(instance.tint, opacity);
    return instance;
}
inline RenderQueue::Instance Scaled(RenderQueue::Instance instance, glm::vec3 scale)
{
    for (glm::vec4& row : instance.rows)
        row *= glm::vec4(scale, 1);
    return instance;
}
}
