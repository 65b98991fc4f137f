#pragma once
#include "runtime/Routine.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
// A question of a quest, for a while. Who doesn't answer says no, also if another question has taken its place in the dialog.
class QuestConfirm final : public Component
{
public:
    void Ask(UI::Dialogs::PopupDialogInfo& dialog, uint32_t pid, const std::string& message, int32_t duration);

private:
    void Answer(uint32_t pid, bool accept);
    Routine QuestConfirmTimer(Ref<UI::Dialogs::PopupDialogInfo> dialog, uint32_t question, uint32_t pid, int32_t seconds);
    RoutineHandle _enumeratorQuestConfirmTimer;
};
}
