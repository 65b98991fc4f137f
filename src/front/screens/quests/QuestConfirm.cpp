#include "screens/quests/QuestConfirm.h"
#include "locale/TR.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"

namespace GameMain
{
using UI::Dialogs::PopupDialogInfo;

void QuestConfirm::Ask(PopupDialogInfo& dialog, uint32_t pid, const std::string& message, int32_t duration)
{
    dialog.ShowDialog(
        TR::LocalizeInterface("INFO"), LocalizationManager::Instance().ParseLocalized(message), "OK",
        [this, pid] { SendAnswer(pid, true); }, "CANCEL", [this, pid] { SendAnswer(pid, false); });
    EventSystem::Current()->CancelPresses(*dialog.Host(), EventSystem::UnexpectedContentDelay);
    Restart(_enumeratorQuestConfirmTimer, *this, QuestConfirmTimer(dialog, dialog.QuestionNumber(), pid, duration));
}

void QuestConfirm::SendAnswer(uint32_t pid, bool accept)
{
    Stop(_enumeratorQuestConfirmTimer);
    GameRequests::Instance().SendQuestConfirmPacket(pid, accept);
}

Routine QuestConfirm::QuestConfirmTimer(Ref<PopupDialogInfo> dialog, uint32_t question, uint32_t pid, int32_t seconds)
{
    for (; seconds >= 1; --seconds)
        co_await Seconds{1};
    GameRequests::Instance().SendQuestConfirmPacket(pid, false);
    if (dialog && dialog->QuestionNumber() == question) dialog->Close();
}
}
