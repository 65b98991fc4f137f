#include "Windows.h"
#include "model/GameChat.h"
#include "model/GameMessenger.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelMessenger.h"
#include "screens/chat/WhisperChat.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

namespace
{
struct Talkers : Windows
{
    Talkers()
    {
        static const bool isKnown = (RegisterToolkit(), RegisterChatScreens(), true);
        benchmark::DoNotOptimize(isKnown);
        static API::RemoteConfig operators;
        API::RemoteConfig::Create(operators);
    }
};

// With 10,000 lines in the open chat, including the frame that shows it: at most 0.2 ms.
void HearOneLineMore(benchmark::State& state)
{
    const Talkers windows;
    const Ref<PanelChat> chat = OpenScreen<PanelChat>(windows.canvas);
    chat->AnimShow();
    for (int i = 0; i < 30; ++i)
        Frame::Run(0.016);
    const auto hear = [](int line) {
        GameChat::Instance().AppendChat(
            CHAT_TYPE_TALKING,
            fmt::format("Odrin: The alpha is back at the pass. Who has frost potions left? {}", line));
    };
    int line = 0;
    while (line < 10'000)
        hear(++line);
    for (int i = 0; i < 30; ++i)
        Frame::Run(0.016);
    const auto list = chat->Host()->InChildren<UI::Chat::ChatView>();
    if (!list || list->DataSource()->Count() < 10'000 || !list->IsAtEnd())
        return state.SkipWithError("the chat doesn't follow");
    for (auto _ : state)
    {
        hear(++line);
        Frame::Run(0.016);
    }
}
BENCHMARK(HearOneLineMore)->Unit(benchmark::kMillisecond);

void HearAWhisper(benchmark::State& state) // in the open conversation, including the frame that shows it
{
    const Talkers windows;
    GameChat& model = GameChat::Instance();
    const auto hear = [&model] {
        model.AppendWhisper(
            WHISPER_TYPE_CHAT, "", "Odrin",
            "Take the long way round, then. The deserters hold the bridge, and their captain has company.");
    };
    for (int i = 0; i < 100; ++i)
        hear();
    const Ref<PanelChat> chat = OpenScreen<PanelChat>(windows.canvas);
    chat->AnimShow();
    chat->ShowWhisper("Odrin");
    for (int i = 0; i < 60; ++i)
        Frame::Run(0.016);
    const Ref<UI::Chat::WhisperChat> open = chat->Host()->InChildren<UI::Chat::WhisperChat>();
    if (!open || open->Host()->AllInChildren<UI::Chat::WhisperChatCellView>().size() < 3)
        return state.SkipWithError("the conversation isn't shown");
    for (auto _ : state)
    {
        hear();
        Frame::Run(0.016);
    }
    model.DeleteWhisper("Odrin");
}
BENCHMARK(HearAWhisper)->Unit(benchmark::kMillisecond)->Iterations(500);

// One of 1,000 people comes online, or somebody is added, while the list is open. guild 0 = friends, 1 = guild members.
void PeopleChange(benchmark::State& state)
{
    const Talkers windows;
    GameMessenger& people = GameMessenger::Instance();
    people.Clear();
    const bool isGuild = state.range(0) == 1;
    const auto add = [&](const std::string& name) {
        isGuild ? people.AppendGuildMember(name) : people.AddFriend(name);
    };
    for (int i = 0; i < 1000; ++i)
        add(fmt::format("Odrin {}", i));
    PacketGCGuildSubInfo guild;
    guild.GuildID = uint32_t(state.range(0));
    GameGuild::Instance().SetGuildInfo(guild);
    const Ref<PanelMessenger> panel = OpenScreen<PanelMessenger>(windows.canvas);
    panel->Host()->SetActive(true);
    if (isGuild) panel->Host()->Find("Window/Tabs/Guild")->Get<Toggle>()->Set(true);
    for (int i = 0; i < 30; ++i)
        Frame::Run(0.016);
    const Ref<MessengerList> list = panel->Host()->InChildren<MessengerList>();
    if (!list || list->Host()->AllInChildren<MessengerItemCellView>().size() < 5)
        return state.SkipWithError("nobody is listed");
    for (int step = 0; auto _ : state)
    {
        if (state.range(1))
            step % 2 ? (isGuild ? people.RemoveGuildMember("Hask") : people.RemoveFriend("Hask")) : add("Hask");
        else
            isGuild ? people.GuildMemberLogin("Odrin 3") : people.FriendLogin("Odrin 3");
        ++step;
        Frame::Run(0.016);
    }
    people.Clear();
}
BENCHMARK(PeopleChange)->ArgsProduct({{0, 1}, {0, 1}})->ArgNames({"guild", "added"})->Unit(benchmark::kMillisecond);
}
