#pragma once
#include "core/Namespaces.h"
#include "runtime/Object.h"

namespace GameMain
{
// Sets how far a finger may move before it counts as a drag: the same physical distance on every screen.
class DragThreshold final : public Component
{
public:
    float DragThresholdCM = 0.5f;
    void Created() override;
    static void Fields(auto& self, auto&& field) { field("DragThresholdCM", self.DragThresholdCM); }
};
}
