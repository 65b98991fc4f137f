#include "WindowFixture.h"
#include "model/GameChat.h"
#include "model/GameMessenger.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelMessenger.h"
#include "screens/chat/WhisperChat.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

namespace
{
struct ChatFixture : WindowFixture
{
    ChatFixture()
    {
        static API::RemoteConfig remoteConfig;
        static const bool isRegistered = [] {
            RegisterToolkit();
            RegisterChatScreens();
            return true;
        }();
        benchmark::DoNotOptimize(isRegistered);
        API::RemoteConfig::Create(remoteConfig);
    }
};

// A new line in the open chat, which has 10,000 already, including the frame that shows it: at most 0.2 ms.
void ReceiveChatLine(benchmark::State& state)
{
    const ChatFixture fixture;
    const Ref<PanelChat> chat = OpenScreen<PanelChat>(fixture.canvas);
    chat->AnimShow();
    for (int i = 0; i < 30; ++i)
        Frame::Run(0.016); // until it has opened
    const auto receive = [](int line) {
        GameChat::Instance().AppendChat(
            CHAT_TYPE_TALKING,
            fmt::format("Odrin: The alpha is back at the pass. Who has frost potions left? {}", line));
    };
    int line = 0;
    while (line < 10'000)
        receive(++line);
    for (int i = 0; i < 30; ++i)
        Frame::Run(0.016);
    const auto list = chat->Host()->FindInChildren<UI::Chat::ChatView>();
    if (!list || list->DataSource()->Count() < 10'000 || !list->IsAtEnd())
        return state.SkipWithError("the chat doesn't follow");
    for (auto _ : state)
    {
        receive(++line);
        Frame::Run(0.016);
    }
}
BENCHMARK(ReceiveChatLine)->Unit(benchmark::kMillisecond);

void ReceiveWhisper(benchmark::State& state) // in the open conversation, including the frame that shows it
{
    const ChatFixture fixture;
    GameChat& model = GameChat::Instance();
    const auto receive = [&model] {
        model.AppendWhisper(
            WHISPER_TYPE_CHAT, /*from=*/"", "Odrin",
            "Take the long way round, then. The deserters hold the bridge, and their captain has company.");
    };
    for (int i = 0; i < 100; ++i)
        receive();
    const Ref<PanelChat> chat = OpenScreen<PanelChat>(fixture.canvas);
    chat->AnimShow();
    chat->ShowWhisper("Odrin");
    for (int i = 0; i < 60; ++i)
        Frame::Run(0.016);
    const Ref<UI::Chat::WhisperChat> open = chat->Host()->FindInChildren<UI::Chat::WhisperChat>();
    if (!open || open->Host()->AllInChildren<UI::Chat::WhisperChatCellView>().size() < 3)
        return state.SkipWithError("the conversation isn't shown");
    for (auto _ : state)
    {
        receive();
        Frame::Run(0.016);
    }
    model.DeleteWhisper("Odrin");
}
BENCHMARK(ReceiveWhisper)->Unit(benchmark::kMillisecond)->Iterations(500);

// A change in the open list of 1,000 friends or guild members. Arguments: 0 = friends, 1 = guild members; 0 = one comes
// online, 1 = one is added or removed.
void ChangeMessengerList(benchmark::State& state)
{
    const ChatFixture fixture;
    GameMessenger& messenger = GameMessenger::Instance();
    messenger.Clear();
    const bool isGuild = state.range(0) == 1, changesMembers = state.range(1) == 1;
    const auto add = [&](const std::string& name) {
        isGuild ? messenger.AppendGuildMember(name) : messenger.AddFriend(name);
    };
    for (int i = 0; i < 1000; ++i)
        add(fmt::format("Odrin {}", i));
    PacketGCGuildSubInfo guild;
    guild.GuildID = uint32_t(state.range(0)); // 0 = the player has no guild
    GameGuild::Instance().SetGuildInfo(guild);
    const Ref<PanelMessenger> panel = OpenScreen<PanelMessenger>(fixture.canvas);
    panel->Host()->SetActive(true);
    if (isGuild) panel->Host()->Find("Window/Tabs/Guild")->Get<Toggle>()->Set(true);
    for (int i = 0; i < 30; ++i)
        Frame::Run(0.016);
    const Ref<MessengerList> list = panel->Host()->FindInChildren<MessengerList>();
    if (!list || list->Host()->AllInChildren<MessengerItemCellView>().size() < 5)
        return state.SkipWithError("nobody is listed");
    for (int step = 0; auto _ : state)
    {
        if (!changesMembers)
            isGuild ? messenger.GuildMemberLogin("Odrin 3") : messenger.FriendLogin("Odrin 3");
        else if (step % 2 == 0)
            add("Hask");
        else
            isGuild ? messenger.RemoveGuildMember("Hask") : messenger.RemoveFriend("Hask");
        ++step;
        Frame::Run(0.016);
    }
    messenger.Clear();
}
BENCHMARK(ChangeMessengerList)
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->ArgNames({"guild", "added"})
    ->Unit(benchmark::kMillisecond);
}
