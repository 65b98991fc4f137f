#include "screens/Screens.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelChatAction.h"
#include "screens/chat/PanelMessenger.h"
#include "screens/chat/PanelMiniChat.h"
#include "screens/chat/PanelReportAction.h"

namespace GameMain
{
void RegisterChatScreens()
{
    using namespace UI::Chat;
    RegisterComponent<ChatView>("ChatView");
    RegisterComponent<ChatLineIncoming>("ChatLineIncoming");
    RegisterComponent<ChatLineOutgoing>("ChatLineOutgoing");
    RegisterComponent<PopupWhisper>("PopupWhisper");
    RegisterComponent<WhisperPersonList>("WhisperPersonList");
    RegisterComponent<WhisperPersonCellView>("WhisperPersonCellView");
    RegisterComponent<UI::Chat::WhisperChat>("WhisperChat");
    RegisterComponent<WhisperChatCellView>("WhisperChatCellView");
    RegisterComponent<WhisperSpacer>("WhisperSpacer");
    RegisterComponent<PanelChat>("PanelChat");
    RegisterComponent<PanelMiniChat>("PanelMiniChat");
    RegisterComponent<ChatCellView>("ChatCellView");
    RegisterComponent<PanelChatAction>("PanelChatAction");
    RegisterComponent<PanelReportAction>("PanelReportAction");
    RegisterComponent<PanelMessenger>("PanelMessenger");
    RegisterComponent<MessengerList>("MessengerList");
    RegisterComponent<MessengerItemCellView>("MessengerItemCellView");
}
}
