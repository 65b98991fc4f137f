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
        model.EventRefreshQuest.Add(*this, [] { RecordEvent("refresh"); });
        model.EventQuestConfirm.Add(*this, [](uint32_t pid, const std::string& message, int32_t timeout) {
            RecordEvent(fmt::format("{}{}{}", pid, message, timeout));
        });
        screens.EventOpenQuestWindow.Add(*this, [](EnumQuestSkin skin, int32_t index, uint32_t vid) {
            RecordEvent(fmt::format("window:{}:{}:{}", int(skin), index, vid));
        });
        game.SetPhase(Phase_Game);
    }
    ~QuestPackets() override { DestroyNow(QuestManager::Instance().Host()); }
    std::string Listed() const
    {
        std::string all;
        for (size_t i = 0; i < quests.GetQuestCount(); ++i)
        {
            const Quest& q = quests.GetQuestData(i);
            all += fmt::format("{}{}:{}{}:{}{}:{};", q.Id, q.Title, q.ClockName, q.ClockValue, q.CounterName,
                               q.CounterValue, q.IconFileName);
        }
        return all;
    }

    GameTables tables{{}};
    GameQuest quests;
    GameMail mails;
    EventManager scripts;
};
}

TEST_F(QuestPackets, QuestPacketsChangeList)
{
    const PacketGCQuestInfo full{.Index = 7,
                                 .Flag = 127,
                                 .QuestType = QUEST_PACKET_TYPE_BEGIN,
                                 .Title = "Wolves",
                                 .ClockName = "left",
                                 .ClockValue = 60,
                                 .CounterName = "killed",
                                 .CounterValue = 2,
                                 .IconFileName = "s.png"};
    for (const auto& [packet, listed] : std::initializer_list<std::pair<PacketGCQuestInfo, std::string>>{
             {full, "7Wolves:left60:killed2:s.png;"},
             {{.Index = 7, .Flag = QUEST_SEND_TITLE, .Title = " ", .ClockValue = 5, .CounterValue = 5},
              "7Wolves:left60:killed2:s.png;"},
             {{.Index = 7,
               .Flag = QUEST_SEND_CLOCK_VALUE | QUEST_SEND_COUNTER_VALUE,
               .ClockValue = 5,
               .CounterValue = 3,
               .IconFileName = "t.png"},
              "7Wolves:left5:killed3:t.png;"},
             {{.Index = 9, .Flag = QUEST_SEND_TITLE, .Title = "Bears"}, "7Wolves:left5:killed3:t.png;9Bears:0:0:;"},
             {{.Index = 7, .QuestType = QUEST_PACKET_TYPE_END}, "9Bears:0:0:;"},
             {{.Index = 9, .QuestType = QUEST_PACKET_TYPE_NONE}, "9Bears:0:0:;"},
         })
    {
        EXPECT_EQ(Receive(packet), "refresh");
        EXPECT_EQ(Listed(), listed);
    }
}

TEST_F(QuestPackets, ScriptPacketsOpenDialogs)
{
    EXPECT_EQ(Receive(PacketGCScript{.Skin = QUEST_SKIN_CINEMATIC, .TargetVID = 5, .Message = "Hello[NEXT]"}),
              "window:5:0:5");
    EXPECT_EQ(Receive(PacketGCScript{.Message = " [ENTER]"}), "");
    EXPECT_EQ(Receive(PacketGCQuestConfirm{"Marry?", 30, 12}), "12Marry?30");

    const auto offered = [] { return QuestManager::Instance().GetQuestRewardItems().size(); };
    Receive(PacketGCScriptBinary{BinaryType_RewardItem, {{.ItemId = 1}, {.ItemId = 2}}});
    EXPECT_EQ(offered(), 2u);
    Receive(PacketGCScriptBinary{});
    EXPECT_EQ(offered(), 2u);
    Receive(PacketGCScriptBinary{BinaryType_RewardItem, {}});
    EXPECT_EQ(offered(), 0u);

    Receive(PacketGCMail{0, {{.MailId = 1}}});
    EXPECT_EQ(mails.Mails().size(), 1u);
}
}
