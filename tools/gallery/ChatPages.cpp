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
// The chat or the friends list for a player on a local server. Handles the events that the HUD handles in the game.
class ChatPage final : public PlayedSession
{
public:
    std::function<void(ChatPage&)> OpenWindows;
    std::function<void()> Finish; // called a second later, when the window has its contents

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
        static API::RemoteConfig remoteConfig;
        API::RemoteConfig::Create(remoteConfig);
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

void AddChatLines()
{
    // hash: any number that no other line has; the server would know a reported line by it.
    auto add = [hash = 11u](EnumChatType type, const std::string& line, EnumEmpire empire, EnumRace race) mutable {
        GameChat::Instance().AppendChat(type, line, /*isSilent=*/false, empire, race, hash++);
    };
    const std::string ownName = GamePlayer::Instance().GetName();
    add(CHAT_TYPE_TALKING, "Odrin: Anyone selling a chain mail?", EMPIRE_B, MAIN_RACE_WARRIOR_M);
    add(CHAT_TYPE_PARTY, "Quickthorn: The alpha is back at the pass. Who has frost potions left?", EMPIRE_A,
        MAIN_RACE_ASSASSIN_W);
    add(CHAT_TYPE_PARTY, "Maroun: Two stacks. Meet me at the bridge.", EMPIRE_C, MAIN_RACE_SHAMAN_M);
    GameChat::Instance().AppendChat(CHAT_TYPE_NOTICE, "The hunt in Greyfen begins in ten minutes.");
    add(CHAT_TYPE_TALKING, ownName + ": On my way!", EMPIRE_C, MAIN_RACE_WARRIOR_M);
    add(CHAT_TYPE_TALKING, "Brakka: Cheap gold! Give me your password and I double yours!!", EMPIRE_A,
        MAIN_RACE_WOLFMAN_M);
    add(CHAT_TYPE_GUILD, "Odrin: Guild hunt at nine?", EMPIRE_B, MAIN_RACE_WARRIOR_M);
}

void AddWhispers()
{
    GameChat& chat = GameChat::Instance();
    const std::string ownName = GamePlayer::Instance().GetName();
    const auto receive = [&chat](const char* name, const char* text) {
        chat.AppendWhisper(WHISPER_TYPE_CHAT, "", name, text);
    };
    const auto reply = [&](const char* name, const char* text) {
        chat.AppendWhisper(WHISPER_TYPE_CHAT, ownName, name, text);
    };
    receive("Quickthorn", "Are you at the mill already?");
    reply("Quickthorn", "Two minutes. Bram still has my sword.");
    receive("Quickthorn",
            "Take the long way round, then. The deserters hold the bridge, and their captain has company.");
    reply("Quickthorn", "How many?");
    receive("Quickthorn", "Five. Six with the dog.");
    reply("Quickthorn", "Then I bring Brakka.");
    receive("Maroun", "Hello!");
    for (const char* name : {"Odrin", "Sennet", "Brakka", "Wren", "Tolvar", "Hask", "Ilveth"})
        reply(name, "Hello!");
}
}

void BuildChat(Ref<Object> page)
{
    OpenSession(page, [](ChatPage& game) {
        AddWhispers();
        const Ref<PanelChat> chat = game.OpenChat();
        AddChatLines();
        if (PageArguments == "people") chat->ShowWhisper({}); // the list of conversations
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
