#include "inspector/PlayedSession.h"
#include "model/QuestTrackManager.h"
#include "model/events/QuestEvents.h"
#include "net/packets/GCQuest.h"
#include "scenes/MainWindows.h"
#include "screens/quests/PanelQuestTrack.h"
#include "screens/quests/QuestLists.h"
#include "server/Console.h"
#include "server/connections/GameConnection.h"
#include "ui/Panel.h"

using namespace GameMain;

namespace
{
constexpr uint32_t Trader = 7001; // VID

// Quest windows for a player on a local server.
class QuestPage final : public PlayedSession
{
public:
    std::function<void(QuestPage&)> OpenWindows;
    Ref<MainWindows> Windows;
    void OpenDialog(std::string script) const // of the trader
    {
        Connection().Send(PacketGCScript{QUEST_SKIN_NORMAL, Trader, std::move(script)});
    }

private:
    Routine RunPage() override
    {
        _environment->world.Add(_trader);
        Windows = MainWindows::OpenOnly(Host(), {&AddQuestWindows});
        OpenWindows(*this);
        for (int i = 0; i < 20; ++i) // until the dialog's packet has arrived
            co_await NextFrame{};
    }
    GameMain::Testing::FakeEntity _trader{Trader, "Maren the Trader"};
};

void OpenSession(const Ref<Object>& page, std::function<void(QuestPage&)> openWindows)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<QuestPage>()->OpenWindows = std::move(openWindows);
}
}

void BuildQuestDialog(Ref<Object> page)
{
    OpenSession(page, [](QuestPage& game) {
        // EVENT_REWARD: the required item and its count, the required gold, then the given item and its count.
        if (PageArguments == "trade")
            return game.OpenDialog(
                "[DELAY value;0]The festival ends tonight.[EVENT_REWARD "
                "r;27001|rc;5|g;100|i;50010|ic;1][EVENT_REWARD r;80017|rc;1|g;0|i;70024|ic;2][NEXT]");
        if (PageArguments == "input") return game.OpenDialog("[DELAY value;0]Ask the smith. What is your name?[INPUT]");
        game.OpenDialog(
            "[DELAY value;0]You came through the pass alone? Then you have seen them. The pack has a new leader, "
            "and my carts stay where they are until "
            "it is gone.[LETTER value;Bring me its mane, and the road is yours:][MOB value;107][COLOR "
            "r;0.73|g;0.76|b;0.82]You will receive[/COLOR]"
            "[INSERT_IMAGE idx;16225][INSERT_IMAGE idx;27001|total;50]"
            "[QUESTION 1;I will hunt the Alpha.|2;What do you know about the pack?|3;Not today.]");
    });
}

void BuildQuests(Ref<Object> page)
{
    OpenSession(page, [](QuestPage& game) {
        PanelQuest& quests = game.Windows->Get<PanelQuest>();
        for (int32_t id = 100;
             const char* name : {"A Letter from Bram", "The Old Stair", "Wolves at the Mill", "A Purse Too Many",
                                 "The Festival Trader", "First Ride", "What the River Took"})
            QuestEvents::Instance().OnQuestReceive(id++, std::string(name), std::string(), std::string());
        const Quest activeQuests[] = {
            {.CounterValue = 3, .CounterName = "Pelts", .Title = "The Cold Forge"},
            {.CounterValue = 7, .CounterName = "Stones", .Title = "Names for the Wall"},
            {.Title = "The Captain's Seal"},
            {.ClockValue = 840, .ClockName = "Time left", .Title = "Night Watch"},
            {.CounterValue = 12,
             .CounterName = "Roots",
             .ClockValue = 600,
             .ClockName = "Time left",
             .Title = "Fernroot for Maren"},
            {.Title = "The Drowned Bell"},
            {.ClockValue = 3600, .ClockName = "Time left", .Title = "A Toll for the Bridge"},
            {.CounterValue = 4, .CounterName = "Carp", .Title = "Carp for the Abbot"},
            {.Title = "What Ravens Keep"},
            {.CounterValue = 9, .CounterName = "Coins", .Title = "The Ferryman's Due"},
            {.Title = "Salt for Silverbrook"},
            {.CounterValue = 1, .CounterName = "Rings", .Title = "Lost at the Barrow"},
            {.Title = "The Last Candle"},
        };
        for (uint32_t id = 1; Quest quest : activeQuests)
        {
            quest.Id = id++;
            GameQuest::Instance().RegisterQuest(quest);
        }
        quests.ToggleQuestList();
        quests.Host()->Find("Window/Body/New/Toggle")->Get<Toggle>()->Set(true);
    });
}

void TrackQuest()
{
    QuestTrack forge(1, "The Cold Forge", "Bram needs pelts for his bellows.");
    // The tracker shows "three" and "one" after the names of the item and the monster.
    forge.AddObjective({1, QuestTrackType_CollectItem, "", "three"});
    forge.GetObjective(1)->SetItem(90021); // wolf hides
    forge.GetObjective(1)->Complete();
    forge.AddObjective({2, QuestTrackType_KillEnemy, "", "one"});
    forge.GetObjective(2)->SetNpc(107); // Whitemane, a wolf
    QuestTrackManager::Instance().RegisterQuestTrack(forge);
    constexpr float LongTime = 60; // seconds; a tracker updates its text only after some seconds
    for (const Ref<PanelQuestTrack>& tracker : Scene::FindAll<PanelQuestTrack>())
        tracker->Update(LongTime);
}

void BuildQuestTracker(Ref<Object> page)
{
    static QuestTrackManager tracks;
    tracks.Clear();
    QuestTrackManager::Create(tracks);
    OpenSession(page, [](QuestPage&) { TrackQuest(); });
}

Routine OpenGuildBuildings(DevServer::Server& server)
{
    DevServer::RunCommand(server, "warp map_a1/guild-1");
    const auto findButton = [] { // null until it is visible, which it is on the guild's land
        const Ref<Object> main = Scene::Find("MainUI");
        const Ref<Object> button = main ? main->FindDeep("ButtonGuildBuilding") : Ref<Object>();
        return button && button->ActiveInTree() ? button->Get<Button>() : Ref<Button>();
    };
    co_await Until{[findButton] { return bool(findButton()); }};
    findButton()->Click();
    co_await Seconds{1};
}
