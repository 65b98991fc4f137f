#pragma once
#include "runtime/Routine.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
// Asks the player a yes/no question for a quest. If the time runs out, the answer is no, even if another question has
// replaced this one in the dialog. A second Ask() stops the time of the first one, as silence also means no.
class QuestConfirm final : public Component
{
public:
    // `pid` identifies the question for the server. `duration` is in seconds.
    void Ask(UI::Dialogs::PopupDialogInfo& dialog, uint32_t pid, const std::string& message, int32_t duration);

private:
    void SendAnswer(uint32_t pid, bool accept);
    Routine QuestConfirmTimer(Ref<UI::Dialogs::PopupDialogInfo> dialog, uint32_t question, uint32_t pid,
                              int32_t seconds);
    RoutineHandle _enumeratorQuestConfirmTimer;
};
}
