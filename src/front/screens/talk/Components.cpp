#include "screens/Screens.h"
#include "screens/talk/PanelChat.h"
#include "screens/talk/PanelChatAction.h"
#include "screens/talk/PanelMessenger.h"
#include "screens/talk/PanelMiniChat.h"
#include "screens/talk/PanelReportAction.h"

namespace GameMain
{
void RegisterTalkScreens()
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
