#include "Windows.h"
#include "model/GameChat.h"
#include "screens/talk/PanelChat.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

namespace
{
void HearOneLineMore(benchmark::State& state) // with 10,000 in the open chat, and the frame in which it comes: at most 0.2 ms
{
    const Windows windows;
    static API::RemoteConfig operators;
    API::RemoteConfig::Create(operators);
    static const bool isKnown = (RegisterToolkit(), RegisterTalkScreens(), true);
    benchmark::DoNotOptimize(isKnown);
    const Ref<PanelChat> chat = OpenScreen<PanelChat>(windows.canvas);
    chat->AnimShow();
    for (int i = 0; i < 30; ++i) Frame::Run(0.016);
    const auto hear = [](int line) {
        GameChat::Instance().AppendChat(CHAT_TYPE_TALKING, fmt::format("Odrin: The alpha is back at the pass. Who has frost potions left? {}", line));
    };
    int line = 0;
    while (line < 10'000) hear(++line);
    for (int i = 0; i < 30; ++i) Frame::Run(0.016);
    const auto list = chat->Host()->InChildren<UI::Chat::ChatView>();
    if (!list || list->DataSource()->Count() < 10'000 || !list->IsAtEnd()) return state.SkipWithError("the chat doesn't follow");
    for (auto _ : state)
    {
        hear(++line);
        Frame::Run(0.016);
    }
}
BENCHMARK(HearOneLineMore)->Unit(benchmark::kMillisecond);
}
