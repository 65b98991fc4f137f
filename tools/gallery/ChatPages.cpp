#include "inspector/PlayedSession.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelChatAction.h"
#include "screens/chat/PanelMessenger.h"
#include "screens/chat/PanelReportAction.h"
#include "ui/Panel.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

namespace
{
// A player on a local server, with people who talk to the player. Handles the events that the playing view handles in
// the game.
class ChatPage final : public PlayedSession
{
public:
    std::function<void(ChatPage&)> OpenWindows;
    std::function<void()> Finish; // called once the window is there

    Ref<PanelChat> OpenChat()
    {
        const auto menu = OpenScreen<PanelChatAction>(Host());
        const auto chat = OpenScreen<PanelChat>(Host());
        const auto report = OpenScreen<PanelReportAction>(Host());
        ChatWindowEvents& events = ChatWindowEvents::Instance();
        menu->Closed.Add(*chat, [chat] { chat->DeselectLine(); });
        events.EventShowChatAction.Add(
            *this, [menu](const std::string& name, EnumChatType type, const std::string& text, UtcTime time,
                          uint32_t hash) { menu->ShowAction(name, type, text, time, hash); });
        events.EventReportRequestGeneral.Add(*this, [report](const std::string& name, EnumChatType type,
                                                             const std::string& text, UtcTime time, uint32_t hash) {
            report->Host()->MoveLast();
            report->ShowGeneral(name, type, text, time, hash);
        });
        events.EventReportRequestWhisper.Add(*this, [report](const std::string& name) { report->ShowWhisper(name); });
        MessageEvents::Instance().EventWhisperRequest.Add(*this, [chat](const std::string& name) {
            GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", name);
            chat->AnimShow();
            chat->ShowWhisper(name);
        });
        chat->AnimShow();
        return chat;
    }

private:
    Routine RunPage() override
    {
        static API::RemoteConfig operators;
        API::RemoteConfig::Create(operators);
        OpenWindows(*this);
        co_await Seconds{1};
        if (Finish) Finish();
    }
};

void OpenSession(const Ref<Object>& page, std::function<void(ChatPage&)> openWindows)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<ChatPage>()->OpenWindows = std::move(openWindows);
}

void Talk()
{
    GameChat& chat = GameChat::Instance();
    const std::string own = GamePlayer::Instance().GetName();
    chat.AppendChat(CHAT_TYPE_TALKING, "Odrin: Anyone selling a chain mail?", false, EMPIRE_B, MAIN_RACE_WARRIOR_M, 11);
    chat.AppendChat(CHAT_TYPE_PARTY, "Quickthorn: The alpha is back at the pass. Who has frost potions left?", false,
                    EMPIRE_A, MAIN_RACE_ASSASSIN_W, 12);
    chat.AppendChat(CHAT_TYPE_PARTY, "Maroun: Two stacks. Meet me at the bridge.", false, EMPIRE_C, MAIN_RACE_SHAMAN_M,
                    13);
    chat.AppendChat(CHAT_TYPE_NOTICE, "The hunt in Greyfen begins in ten minutes.");
    chat.AppendChat(CHAT_TYPE_TALKING, own + ": On my way!", false, EMPIRE_C, MAIN_RACE_WARRIOR_M, 14);
    chat.AppendChat(CHAT_TYPE_TALKING, "Brakka: Cheap gold! Give me your password and I double yours!!", false,
                    EMPIRE_A, MAIN_RACE_WOLFMAN_M, 15);
    chat.AppendChat(CHAT_TYPE_GUILD, "Odrin: Guild hunt at nine?", false, EMPIRE_B, MAIN_RACE_WARRIOR_M, 16);
}

void TalkInPrivate()
{
    GameChat& chat = GameChat::Instance();
    const std::string own = GamePlayer::Instance().GetName();
    const auto say = [&chat](const std::string& from, const char* text) {
        chat.AppendWhisper(WHISPER_TYPE_CHAT, from, "Quickthorn", text);
    };
    say("", "Are you at the mill already?");
    say(own, "Two minutes. Bram still has my sword.");
    say("", "Take the long way round, then. The deserters hold the bridge, and their captain has company.");
    say(own, "How many?");
    say("", "Five. Six with the dog.");
    say(own, "Then I bring Brakka.");
    for (const char* name : {"Maroun", "Odrin", "Sennet", "Brakka", "Wren", "Tolvar", "Hask", "Ilveth"})
        chat.AppendWhisper(WHISPER_TYPE_CHAT, name == std::string_view("Maroun") ? "" : own, name, "Hello!");
}
}

void BuildChat(Ref<Object> page)
{
    OpenSession(page, [](ChatPage& game) {
        TalkInPrivate();
        const Ref<PanelChat> chat = game.OpenChat();
        Talk();
        if (PageArguments == "people") chat->ShowWhisper({});
        if (PageArguments == "private") chat->ShowWhisper("Quickthorn");
        const bool isReport = PageArguments == "report";
        if (isReport || PageArguments == "menu")
            game.Finish = [host = game.Host(), isReport] {
                for (const auto& line : host->AllInChildren<UI::Chat::ChatLineComponent>())
                    if (line->Item().UserName == "Brakka") line->Host()->Find("Bubble")->Get<Button>()->Click();
                if (isReport)
                    host->FindInChildren<PanelChatAction>()
                        ->Host()
                        ->Find("Window/Actions/Report")
                        ->Get<Button>()
                        ->Click();
            };
    });
}

void BuildFriends(Ref<Object> page)
{
    OpenSession(page, [](ChatPage& game) {
        GameMessenger& friends = GameMessenger::Instance();
        for (const char* name : {"Quickthorn", "Maroun", "Odrin"})
            friends.FriendLogin(name);
        for (const char* name : {"Wren", "Sennet", "Brakka", "Tolvar", "Hask"})
            friends.FriendLogout(name);
        const auto panel = OpenScreen<PanelMessenger>(game.Host());
        panel->Host()->SetActive(true);
        panel->Host()->Find("Window/Rows/List")->Get<MessengerList>()->Select(1);
    });
}
