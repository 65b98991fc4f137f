#include "GroupSamples.h"
#include "drawing/Backdrop.h"
#include "entities/CharacterManager.h"
#include "inspector/PlayedSession.h"
#include "model/GameChat.h"
#include "model/events/CharacterEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/RewardEvents.h"
#include "model/events/TargetEvents.h"
#include "scenes/MainWindows.h"
#include "screens/hud/PanelPkBar.h"
#include "screens/hud/TargetWindows.h"
#include "server/Console.h"
#include "server/connections/GameConnection.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

namespace
{
constexpr uint32_t Whitemane = 107;
constexpr EnumAffect Flags[] = {AFFECT_GEOMGYEONG, AFFECT_CHEONGEUN, AFFECT_MOV_SPEED_POTION, AFFECT_POISON,
                                AFFECT_SLOW};
constexpr std::pair<int32_t, int32_t> Bought[] = {{POINT_MALL_GOLDBONUS, 8049}, {POINT_MALL_EXPBONUS, 531612},
                                                  {POINT_CRITICAL_PCT, 3600},   {POINT_MALL_ITEMBONUS, 36000},
                                                  {POINT_MALL_DEFBONUS, 59},    {POINT_MAX_HP_PCT, 536870912}};

void ShowAffects()
{
    for (const EnumAffect flag : Flags)
        CharacterEvents::Instance().SetAffect(flag);
    for (const auto& [point, seconds] : Bought)
        PopupEvents::Instance().AddAffect(NEW_AFFECT_MALL, EnumPointTypes(point), 50, seconds);
    MessageEvents::Instance().ServerCommand(std::string("horse_state 1 3 2"));
}

void ShowTalkAndLoot()
{
    RewardEvents& rewards = RewardEvents::Instance();
    rewards.OnServerInfo_ReceivedItem(27001u, 5u, 0u);
    rewards.OnServerInfo_ReceivedItem(50300u, 1u, 3u);
    rewards.OnReceiveGold(1250);
    for (const char* line :
         {"Odrin: The alpha is back at the pass", "Maroun: on my way, keep it busy", "Wren: one more"})
        GameChat::Instance().AppendChat(CHAT_TYPE_TALKING, line);
    GameChat::Instance().AppendChat(CHAT_TYPE_GUILD, "Tolvar: guild hunt at nine?");
}

void ShowToasts()
{
    for (const char* name : {"Odrin", "Maroun", "Quickthorn"})
        MessageEvents::Instance().OnReceiveNoticeMessage(TR::LocalizeGame("RECEIVE_MESSAGE", name));
    PopupEvents::Instance().OnInfoMessage(std::string("PVP_MODE_NORMAL"));
    PopupEvents::Instance().OnErrorMessage(std::string("FISHING_WRONG_PLACE"));
    PopupEvents::Instance().OnInfoMessage(TR::LocalizeGame("FISHING_NOTIFY1", "Carp"));
}

// Shows festivals, a countdown and a third war, all beside the minimap.
void Crowd(DevServer::GameConnection& player)
{
    for (const char* word : {"timer_start 90", "halloween_event 1", "valentine_event 1", "lover_bonus 5 0 0 10 0 0"})
        player.SendCommand(word);
    CharacterEvents::Instance().OnLoverInfo(std::string("Ilveth"), uint8_t(60));
    SendThirdWar(player);
}

// A player on a local server, with the target, blessings and all short messages.
class HudPage final : public PlayedSession
{
public:
    std::function<void(HudPage&)> OpenWindows;
    GameEnvironment& Environment() const { return *_environment; }
    Ref<MainWindows> Windows;

private:
    Routine RunPage() override
    {
        API::RemoteConfig::Create(_operators);
        Windows = MainWindows::OpenOnly(Host(), {&AddTargetWindows});
        OpenWindows(*this);
        co_await Seconds{1};
    }
    API::RemoteConfig _operators;
};

void OpenSession(const Ref<Object>& page, std::function<void(HudPage&)> openWindows)
{
    page->Add<Backdrop>()->Show(Assets::LoadNow<Platform::Template>("Backdrop/Login.xml"));
    page->Add<HudPage>()->OpenWindows = std::move(openWindows);
}
}

// ---- the whole playing view, with everything that can be visible at once
Routine FillHud(DevServer::Server& server)
{
    constexpr float ToastSeconds = 2;
    DevServer::GameConnection& player = *server.Last<DevServer::GameConnection>();
    if (PageArguments == "night" || PageArguments == "snow") // only names
    {
        player.SendCommand(PageArguments == "night" ? "DayMode dark" : "xmas_snow 1");
        for (const char* pack : {"spawn 101 2", "spawn 107", "spawn 602 2"})
            DevServer::RunCommand(server, pack);
        co_await Seconds{3};
        co_return;
    }
    DevServer::RunCommand(server, fmt::format("spawn {}", Whitemane));
    Ref<IGameEntity> enemy;
    while (!enemy)
    {
        for (const Ref<IGameEntity>& one : CharacterManager::Instance().GetEntities())
            if (one->GetRace() == Whitemane) enemy = one;
        co_await NextFrame{};
    }
    ShowAffects();
    TargetEvents::Instance().SetHPTargetBoard(enemy->GetVID(), uint8_t(62));
    PopupEvents::Instance().OnEventShowMapName(std::string("map_a1"), 0.0f, 0.0f);
    SendParty(player);
    SendGuild(player);
    SendWars(player);
    if (PageArguments == "full") Crowd(player);
    TrackQuest();
    ShowTalkAndLoot();
    co_await Seconds{0.6f}; // received gold is shown as one sum
    ShowToasts();
    co_await Seconds{ToastSeconds / 2};
}

// ---- parts of it

void BuildTargetPlayer(Ref<Object> page)
{
    OpenSession(page, [](HudPage& game) {
        auto& odrin = game.Environment().partner;
        odrin.AnswerIsPC = true;
        odrin.AnswerGetRace = 1;
        odrin.Level = 11;
        game.Environment().character.AnswerIsSameEmpire = true;
        API::RemoteConfig::Instance().GetCurrentServer().IsViewEquipmentEnabled = true;
        TargetEvents::Instance().SetPCTargetBoard(odrin.GetVID(), odrin.GetName());
        if (PageArguments == "closed")
            PopupEvents::Instance().OnEventShowMapName(std::string("map_a1"), 0.0f, 0.0f);
        else
            game.Host()->FindDeep("Open")->Get<Button>()->Click();
    });
}

void BuildTargetEnemy(Ref<Object> page)
{
    OpenSession(page, [](HudPage& game) {
        auto& enemy = game.Environment().partner;
        enemy.Name = "Whitemane";
        enemy.AnswerGetRace = Whitemane;
        TargetEvents::Instance().SetHPTargetBoard(enemy.GetVID(), uint8_t(62));
        PopupEvents::Instance().OnEventShowMapName(std::string("map_a1"), 0.0f, 0.0f);
        MessageEvents::Instance().OnReceiveBigNoticeMessage(std::string("Lanternguard is at war with Old Harbour."));
        ShowToasts();
    });
}

void BuildAffects(Ref<Object> page)
{
    OpenSession(page, [](HudPage& game) {
        ShowAffects();
        game.Host()->FindDeep("OwnState")->Get<Button>()->Click();
    });
}

void BuildPkMode(Ref<Object> page)
{
    OpenSession(page, [](HudPage& game) {
        game.Environment().character.AnswerGetPKMode = PK_MODE_REVENGE;
        CharacterEvents::Instance().OnChangePkMode();
        game.Host()->FindInChildren<PanelPkBar>()->Host()->Get<Button>()->Click();
    });
}
