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
constexpr uint32_t Whitemane = 107; // race of a boss
constexpr EnumAffect Affects[] = {AFFECT_GEOMGYEONG, AFFECT_CHEONGEUN, AFFECT_MOV_SPEED_POTION, AFFECT_POISON,
                                  AFFECT_SLOW};
// Bonuses from the mall: the point that they raise, and the seconds left. The last one has no end.
constexpr std::pair<int32_t, int32_t> MallBonuses[] = {{POINT_MALL_GOLDBONUS, 8049}, {POINT_MALL_EXPBONUS, 531612},
                                                       {POINT_CRITICAL_PCT, 3600},   {POINT_MALL_ITEMBONUS, 36000},
                                                       {POINT_MALL_DEFBONUS, 59},    {POINT_MAX_HP_PCT, 536870912}};

void ShowAffects()
{
    constexpr int32_t Value = 50; // of each bonus
    for (const EnumAffect affect : Affects)
        CharacterEvents::Instance().SetAffect(affect);
    for (const auto& [point, seconds] : MallBonuses)
        PopupEvents::Instance().AddAffect(NEW_AFFECT_MALL, EnumPointTypes(point), Value, seconds);
    MessageEvents::Instance().ServerCommand(std::string("horse_state 1 3 2")); // level, health and strength
}

void ShowChatAndReceivedItems()
{
    RewardEvents& rewards = RewardEvents::Instance();
    rewards.OnServerInfo_ReceivedItem(27001u, 5u, 0u);
    rewards.OnServerInfo_ReceivedItem(50300u, 1u, 3u); // a book of skill 3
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
    // These messages may be texts or their keys.
    PopupEvents::Instance().OnInfoMessage(std::string("PVP_MODE_NORMAL"));
    PopupEvents::Instance().OnErrorMessage(std::string("FISHING_WRONG_PLACE"));
    PopupEvents::Instance().OnInfoMessage(TR::LocalizeGame("FISHING_NOTIFY1", "Carp"));
}

// Shows seasonal events, a countdown and a third war, all beside the minimap.
void ShowEverythingElse(DevServer::GameConnection& player)
{
    // lover_bonus: six bonuses for a couple, in percent; 0 = hidden.
    for (const char* command : {"timer_start 90", "halloween_event 1", "valentine_event 1", "lover_bonus 5 0 0 10 0 0"})
        player.SendCommand(command);
    CharacterEvents::Instance().OnLoverInfo(std::string("Ilveth"), uint8_t(60));
    SendThirdWar(player);
}

// A player on a local server, with the part of the HUD that shows the target, affects and short messages.
class HudPage final : public PlayedSession
{
public:
    std::function<void(HudPage&)> OpenWindows;
    GameEnvironment& Environment() const { return *_environment; }
    Ref<MainWindows> Windows;

private:
    Routine RunPage() override
    {
        API::RemoteConfig::Create(_remoteConfig);
        Windows = MainWindows::OpenOnly(Host(), {&AddTargetWindows});
        OpenWindows(*this);
        co_await Seconds{1};
    }
    API::RemoteConfig _remoteConfig;
};

void OpenSession(const Ref<Object>& page, std::function<void(HudPage&)> openWindows)
{
    page->Add<Backdrop>()->Show(Assets::LoadNow<Platform::Template>("Backdrop/Login.xml"));
    page->Add<HudPage>()->OpenWindows = std::move(openWindows);
}
}

// ---- the whole HUD, with everything that can be visible at once

static Ref<IGameEntity> FindWhitemane() // null until the client knows it
{
    for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
        if (entity->GetRace() == Whitemane) return entity;
    return {};
}

// Only name plates, at night or in snow.
static Routine ShowNamesOnly(DevServer::Server& server, bool isNight)
{
    server.Last<DevServer::GameConnection>()->SendCommand(isNight ? "DayMode dark" : "xmas_snow 1");
    for (const char* command : {"spawn 101 2", "spawn 107", "spawn 602 2"}) // of different ranks
        DevServer::RunCommand(server, command);
    co_await Seconds{3};
}

Routine FillHud(DevServer::Server& server)
{
    constexpr float ToastSeconds = 2; // a message is visible for so long
    DevServer::GameConnection& player = *server.Last<DevServer::GameConnection>();
    const bool isNight = PageArguments == "night";
    if (isNight || PageArguments == "snow")
    {
        co_await ShowNamesOnly(server, isNight);
        co_return;
    }
    DevServer::RunCommand(server, fmt::format("spawn {}", Whitemane));
    co_await Until{[] { return bool(FindWhitemane()); }};
    const Ref<IGameEntity> enemy = FindWhitemane();
    ShowAffects();
    TargetEvents::Instance().SetHPTargetBoard(enemy->GetVID(), uint8_t(62));
    PopupEvents::Instance().OnEventShowMapName(std::string("map_a1"), 0.0f, 0.0f);
    SendParty(player);
    SendGuild(player);
    SendWars(player);
    if (PageArguments == "full") ShowEverythingElse(player);
    TrackQuest();
    ShowChatAndReceivedItems();
    co_await Seconds{0.6f}; // gold only appears half a second after the last sum, as a total
    ShowToasts();
    co_await Seconds{ToastSeconds / 2};
}

// ---- parts of it

void BuildTargetPlayer(Ref<Object> page)
{
    OpenSession(page, [](HudPage& game) {
        auto& odrin = game.Environment().partner;
        odrin.AnswerIsPC = true;
        odrin.AnswerGetRace = 1; // MAIN_RACE_ASSASSIN_W
        odrin.Level = 11;
        game.Environment().character.AnswerIsSameEmpire = true;
        API::RemoteConfig::Instance().GetCurrentServer().IsViewEquipmentEnabled = true;
        TargetEvents::Instance().SetPCTargetBoard(odrin.GetVID(), odrin.GetName());
        if (PageArguments == "closed") // the name of the land stands below the card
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
