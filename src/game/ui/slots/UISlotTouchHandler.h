#pragma once
#include "core/Delegate.h"
#include "core/UpdateManager.h"
#include "runtime/Clock.h"
#include "runtime/Routine.h"
#include "ui/Input.h"
#include "ui/PointerEvents.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// Distinguishes a tap on a slot from a hold of one second, and shows the progress of the hold. Only one handler at a
// time follows a finger.
class UISlotTouchHandler final : public UpdateableBehaviour, public HoverHandler, public PressHandler
{
public:
    static constexpr float HoldTime = 1; // seconds
    Delegate<> OnClickEvent, OnHoldEvent;

    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void PointerExit(const PointerEvent& event) override;
    void OnUpdate(float time) override;
    void OnDisabled() override { ForceCleanup(); }
    static void Fields(auto& self, auto&& field) { field("ProgressBar", self._progressBar); }

private:
    Routine HoldDetection();
    void ShowProgress(bool isShown);
    void ForceCleanup();

    static inline Ref<UISlotTouchHandler> _activeHandler; // the one that follows a finger; null = none
    Ref<ProgressBar> _progressBar;                        // its parent is shown and hidden
    double _touchStartTime = 0;
    int _activePointerId = -1;      // ID of the finger; -1 = none
    bool _touchOutOfBounds = false; // the finger has left the slot, so this is neither a tap nor a hold
    bool _hasHeld = false;          // the hold is complete
    RoutineHandle _holdRoutine;
};
}
