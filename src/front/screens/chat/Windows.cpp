#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "scenes/MainWindows.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelChatAction.h"
#include "screens/chat/PanelMessenger.h"
#include "screens/chat/PanelMiniChat.h"
#include "screens/chat/PanelReportAction.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/Input.h"

namespace GameMain
{
namespace
{
using UI::Dialogs::PopupDialogInfo;
using UI::Dialogs::PopupDialogPassword;

// Opens the chat for writing when Enter is pressed.
class ChatKey final : public Component
{
public:
    void Update(float) override
    {
        if (!Input::Pressed(Key::Enter)) return;
        if (MainWindows::IsModalWindowOpen()) return; // the chat would cover the open dialog, or open behind it
        const Ref<MainWindows> main = Host()->Get<MainWindows>();
        const Ref<Object> canvas = main->GetCanvas(MainCanvas::Canvas1);
        if (canvas->ActiveInTree() && canvas->Get<Canvas>()->Enabled() && GroupState::TakesInput(*canvas))
            main->Get<PanelChat>().Write();
    }
};

// Opens the chat with a private conversation.
void OpenWhisper(MainWindows& main, const std::string& typedName)
{
    if (IsBlank(typedName) || Length(typedName) > CHARACTER_NAME_MAX_LEN) return;
    if (!GameRequests::ValidateName(typedName)) return;
    const std::string name = GameRequests::ToServerName(typedName);
    // Creates the conversation. An empty sender also adds it to a list that is open already, where it must exist.
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", name);
    PanelChat& chat = main.Get<PanelChat>();
    chat.AnimShow(); // must come first: when the chat opens, it shows the list of conversations
    chat.ShowWhisper(name);
    chat.Write();
}

// Opens a dialog for the name of the player to whisper to. `dialog` keeps it for the next time.
void OpenNameDialog(MainWindows& main, Ref<PopupDialogPassword>& dialog)
{
    if (!dialog) dialog = OpenScreen<PopupDialogPassword>(main.GetCanvas(MainCanvas::Canvas3));
    const Ref<InputField> input = dialog->GetInputPassword();
    input->SetMasked(false);
    input->Limit = CHARACTER_NAME_MAX_LEN;
    const std::string hint = TR::LocalizeGame("GUILDWINDOW_LIST_CHRACTER_NAME");
    dialog->SetPlaceholder(hint);
    const auto openConversation = [&main, dialog, input] {
        if (GameRequests::ValidateName(input->Value()))
            OpenWhisper(main, input->Value());
        else
            dialog->StayOpen();
    };
    dialog->ShowDialog(TR::LocalizeInterface("MESSENGER_WHISPER"), hint, "OK", openConversation, "CANCEL", {});
}

void ShowFriendRequest(MainWindows& main, const std::string& name)
{
    const auto answer = [name](bool isAccepted) {
        GameRequests::SendCommand(fmt::format("/messenger_auth {} {}", isAccepted ? "y" : "n", name));
    };
    main.Get<PopupDialogInfo>().ShowRequest(
        TR::LocalizeGame("MESSENGER_DO_YOU_ACCEPT_ADD_FRIEND_2"),
        TR::LocalizeGame("MESSENGER_DO_YOU_ACCEPT_ADD_FRIEND_1", GameChat::RemoveRichText(name)), answer);
}

// Opens the sender menu above the HUD but behind the chat, so that it neither covers nor dims the chat.
void ShowChatAction(MainWindows& main, const std::string& name, EnumChatType type, const std::string& message,
                    UtcTime time, uint32_t hash)
{
    PanelChat& chat = main.Get<PanelChat>();
    PanelChatAction& menu = main.Get<PanelChatAction>();
    menu.Closed.Remove(chat);
    menu.Closed.Add(chat, [&chat] { chat.DeselectLine(); });
    chat.Closed.Remove(menu);
    chat.Closed.Add(menu, [&menu] { menu.OnButtonCloseClick(); }); // the chat line is no longer visible
    menu.ShowAction(name, type, message, time, hash);
    menu.Host()->MoveLast();
    chat.Host()->MoveLast();
}
}

void CloseChat(MainWindows& main)
{
    if (main.IsOpen<PanelChat>()) main.Get<PanelChat>().AnimHide();
}

void AddChatWindows(MainWindows& main)
{
    main.Add<PanelChat>(MainCanvas::Canvas1);
    main.Add<PanelChatAction>(MainCanvas::Canvas1);
    main.Add<PanelMessenger>(MainCanvas::Canvas1);
    main.Add<PanelReportAction>(MainCanvas::Canvas2);
    main.Add<PanelMiniChat>(MainCanvas::Canvas, "Talk"); // drawn behind the buttons and the menu
    main.Host()->Add<ChatKey>();
    const Ref<Object> miniChat = main.Get<PanelMiniChat>().Host();
    miniChat->SetActive(GamePlayer::Instance().EnableMiniChat);
    main.On(&GameEventUIToUI::EventMiniChatEnableChanged, [miniChat](bool isOn) { miniChat->SetActive(isOn); });

    main.OnButton("ButtonChat", [&main] { main.Get<PanelChat>().AnimShow(); });
    main.OnButton("ButtonMessenger", [&main] {
        const Ref<Object> messenger = main.Get<PanelMessenger>().Host();
        messenger->SetActive(true);
        messenger->MoveLast();
    });
    main.OnMapLoading([&main] { CloseChat(main); });

    main.On(&GameEventToUI::EventWhisperRequest, [&main](const std::string& name) { OpenWhisper(main, Trim(name)); });
    main.On(&GameEventToUI::EventWhisper,
            [&main, dialog = Ref<PopupDialogPassword>()]() mutable { OpenNameDialog(main, dialog); });
    main.On(&GameEventToUI::EventMessengerAddFriendQuestion,
            [&main](const std::string& name) { ShowFriendRequest(main, name); });
    main.On(&GameEventUIToUI::EventShowChatAction,
            [&main](const std::string& name, EnumChatType type, const std::string& message, UtcTime time,
                    uint32_t hash) { ShowChatAction(main, name, type, message, time, hash); });
    main.On(&GameEventUIToUI::EventReportRequestGeneral,
            [&main](const std::string& name, EnumChatType type, const std::string& message, UtcTime time,
                    uint32_t hash) { main.Get<PanelReportAction>().ShowGeneral(name, type, message, time, hash); });
    main.On(&GameEventUIToUI::EventReportRequestWhisper,
            [&main](const std::string& name) { main.Get<PanelReportAction>().ShowWhisper(name); });
}
}
