#include "SessionTest.h"
#include "model/EventManager.h"
#include "model/GameMail.h"
#include "model/GameQuest.h"
#include "model/QuestManager.h"
#include "testing/GameTables.h"

namespace GameMain
{
using namespace Testing;

namespace
{
struct QuestPackets : SessionTest
{
    QuestPackets()
    {
        tables.Use();
        GameQuest::Create(quests);
        GameMail::Create(mails);
        EventManager::Create(scripts);
        Object::Create("Quests")->Add<QuestManager>();
        RecordOn(model.EventRefreshQuest, "refresh");
        RecordOn(model.EventQuestConfirm, "confirm");
        screens.EventOpenQuestWindow.Add(*this, [](EnumQuestSkin skin, int32_t index, uint32_t vid) {
            RecordEvent(fmt::format("window:{}:{}:{}", int(skin), index, vid));
        });
        game.SetPhase(Phase_Game);
    }
    ~QuestPackets() override { DestroyNow(QuestManager::Instance().Host()); }
    std::string QuestList() const // such as "7 Wolves, left 60, killed 2, s.png; "
    {
        std::string list;
        for (size_t i = 0; i < quests.GetQuestCount(); ++i)
        {
            const Quest& quest = quests.GetQuestData(i);
            list += fmt::format("{} {}, {} {}, {} {}, {}; ", quest.Id, quest.Title, quest.ClockName, quest.ClockValue,
                                quest.CounterName, quest.CounterValue, quest.IconFileName);
        }
        return list;
    }

    GameTables tables{{}};
    GameQuest quests;
    GameMail mails;
    EventManager scripts;
};
}

TEST_F(QuestPackets, QuestPacketsChangeList)
{
    constexpr uint16_t Wolves = 7, Bears = 9;
    const struct
    {
        PacketGCQuestInfo packet;
        std::string list; // afterwards
    } rows[] = {
        {{.Index = Wolves,
          .QuestType = QUEST_PACKET_TYPE_BEGIN,
          .Title = "Wolves",
          .ClockName = "left",
          .ClockValue = 60,
          .CounterName = "killed",
          .CounterValue = 2,
          .IconFileName = "s.png"},
         "7 Wolves, left 60, killed 2, s.png; "},
        // Blank texts, and numbers without their flags, change nothing. Other texts need no flag.
        {{.Index = Wolves, .Flag = QUEST_SEND_TITLE, .Title = " ", .ClockValue = 5, .CounterValue = 5},
         "7 Wolves, left 60, killed 2, s.png; "},
        {{.Index = Wolves,
          .Flag = QUEST_SEND_CLOCK_VALUE | QUEST_SEND_COUNTER_VALUE,
          .ClockValue = 5,
          .CounterValue = 3,
          .IconFileName = "t.png"},
         "7 Wolves, left 5, killed 3, t.png; "},
        {{.Index = Bears, .Flag = QUEST_SEND_TITLE, .Title = "Bears"},
         "7 Wolves, left 5, killed 3, t.png; 9 Bears,  0,  0, ; "},
        {{.Index = Wolves, .QuestType = QUEST_PACKET_TYPE_END}, "9 Bears,  0,  0, ; "},
        {{.Index = Bears, .QuestType = QUEST_PACKET_TYPE_NONE}, "9 Bears,  0,  0, ; "},
    };
    for (const auto& row : rows)
    {
        EXPECT_EQ(Receive(row.packet), "refresh");
        EXPECT_EQ(QuestList(), row.list);
    }
}

TEST_F(QuestPackets, ScriptPacketsOpenDialogs)
{
    EXPECT_EQ(Receive(PacketGCScript{.Skin = QUEST_SKIN_CINEMATIC, .TargetVID = 5, .Message = "Hello[NEXT]"}),
              "window:5:0:5"); // QUEST_SKIN_CINEMATIC, the first script, and the VID
    EXPECT_EQ(Receive(PacketGCScript{.Message = " [ENTER]"}), "") << "a blank script should open nothing";
    EXPECT_EQ(Receive(PacketGCQuestConfirm{.Message = "Marry?", .Timeout = 30, .RequestPID = 12}),
              "confirm:12:Marry?:30");
}

TEST_F(QuestPackets, RewardsAreOfferedAndCleared)
{
    const auto rewardCount = [] { return QuestManager::Instance().GetQuestRewardItems().size(); };
    Receive(PacketGCScriptBinary{BinaryType_RewardItem, {{.ItemId = 1}, {.ItemId = 2}}});
    EXPECT_EQ(rewardCount(), 2u);
    Receive(PacketGCScriptBinary{});
    EXPECT_EQ(rewardCount(), 2u) << "other types should be ignored";
    Receive(PacketGCScriptBinary{BinaryType_RewardItem, {}});
    EXPECT_EQ(rewardCount(), 0u);
}

TEST_F(QuestPackets, MailsArrive)
{
    Receive(PacketGCMail{0, {{.MailId = 1}}});
    EXPECT_EQ(mails.Mails().size(), 1u);
}
}
