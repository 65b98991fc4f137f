#pragma once
#include "core/Names.h"
#include "runtime/Object.h"

namespace GameMain
{
// Fingers may tremble that far before it counts as a drag, on every screen alike.
class DragThreshold final : public Component
{
public:
    float DragThresholdCM = 0.5f;
    void Created() override;
    static void Fields(auto& self, auto&& field) { field("DragThresholdCM", self.DragThresholdCM); }
};
}
