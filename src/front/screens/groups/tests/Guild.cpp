#include "GroupTest.h"
#include "testing/Fingers.h"
#include "ui/controls/StatusBoards.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct GuildWindow : GroupTest
{
    static void Submit(const Ref<Object>& dialog, std::string_view input, std::string_view text)
    {
        dialog->Find(input)->Get<InputField>()->Set(text);
        Press(dialog, "Dialog/Buttons/ButtonOk");
    }
    // The guilds on the score boards, two for each war: "One(7) 6; More(8) -1; " = One has 7 fighters and 6 points,
    // More has 8 fighters and no points yet (-1). Without known numbers of fighters: "One 6; More -1; ".
    std::string ShownWars() const
    {
        std::string all;
        for (const Ref<PanelGuildWarScoreBoard>& board :
             windows->Get<GuildWarBoards>().Host()->AllInChildren<PanelGuildWarScoreBoard>())
            for (const char* side : {"Ally", "Enemy"})
                all += Text(board->Host(), std::string(side) + "/Name") + " " +
                       Text(board->Host(), std::string(side) + "/Score") + "; ";
        return all;
    }
};
}

TEST_F(GuildWindow, HeaderShowsGuildData)
{
    const auto info = [](uint16_t maxMembers, uint32_t experience, uint8_t level) {
        return PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO,
                             .GuildInfo = {{.MemberCount = 2,
                                            .MaxMemberCount = maxMembers,
                                            .GuildID = 5,
                                            .MasterPID = 1,
                                            .Exp = experience,
                                            .Level = level,
                                            .Name = "<b>Crows",
                                            .Gold = 1234567}}};
    };
    Receive(info(32, 3000, 1));
    const Ref<Object> window = OpenGuildWindow().Host();
    EXPECT_EQ(Text(window, "Header/Name"), "&lt;b&gt;Crows");
    EXPECT_EQ(Text(window, "Header/Experience/Text"), "300000/600000"); // level 1 ends at 6000 hundreds
    EXPECT_EQ(window->Find("Header/Experience")->Get<ProgressBar>()->Value(), 0.5f);
    EXPECT_EQ(Text(window, "Header/Facts/Members/Texts/Value"), "2 / 32");
    EXPECT_EQ(Text(window, "Header/Facts/Money/Texts/Value"), "1.234.567");
    Receive(info(UINT16_MAX, 3000, 20)); // no limit; the highest level
    Frames(12, 0.1);
    EXPECT_EQ(window->Find("Header/Experience")->Get<ProgressBar>()->Value(), 1);
    EXPECT_EQ(Text(window, "Header/Facts/Members/Texts/Value"),
              "2 / " + TR::LocalizeGame("GUILD_MEMBER_COUNT_INFINITY"));
    EXPECT_TRUE(window->Find("ButtonDeclareWar")->Active());
    WaitForReplies();
    guild.Leave();
    Frames(12, 0.1);
    EXPECT_FALSE(window);
}

TEST_F(GuildWindow, DialogsAcceptOnlyValidTexts)
{
    const Ref<Object> window = OpenGuildWindow().Host();
    RecordRequests();
    const struct
    {
        const char *button, *dialog, *input, *text, *sent;
    } rows[] = {
        {"News/ButtonWrite", "Dialogs/CommentCreate", "Dialog/InputPassword", "Hi", ""},
        {"News/ButtonWrite", "Dialogs/CommentCreate", "Dialog/InputPassword", "Hey", "Hey;"},
        {"News/ButtonWrite", "Dialogs/CommentCreate", "Dialog/InputPassword", "    ", ""},
        {"News/ButtonWrite", "Dialogs/CommentCreate", "Dialog/InputPassword", "Завтра", ""}, // would arrive as ??????
        {"ButtonDeclareWar", "Dialogs/DeclareWar", "Dialog/GuildName", " Ab ", ""},
        {"ButtonDeclareWar", "Dialogs/DeclareWar", "Dialog/GuildName", "Псы", ""},
        {"ButtonDeclareWar", "Dialogs/DeclareWar", "Dialog/GuildName", " Iron Hounds ", "/war Iron Hounds 0;"},
    };
    for (const auto& row : rows)
    {
        Press(window, row.button);
        Submit(window->Find(row.dialog), row.input, row.text);
        EXPECT_EQ(TakeRequests(), row.sent) << row.text;
        const bool isRefused = !*row.sent;
        EXPECT_EQ(window->Find(row.dialog)->Active(), isRefused) << "only a refused text should stay in the dialog";
        if (isRefused) Press(window->Find(row.dialog), "Dialog/Buttons/ButtonCancel");
    }
    player.SetStatus(POINT_EXP, 70);
    Press(window, "Header/ButtonOffer");
    for (int digits = 0; digits < 2; ++digits) // types 99
        Press(window, "Dialogs/Money/Dialog/Pad/Button9");
    Press(window, "Dialogs/Money/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "offers 70;") << "the player has only 70 points of experience";
}

TEST_F(GuildWindow, GradesKeepChangedRights)
{
    const Ref<Object> window = OpenGuildWindow().Host();
    RecordRequests();
    Press(window, "Tabs/Grades");
    Frames(2, 0.01);
    const auto grades = window->Find("Grades/List")->AllInChildren<GuildGradeCellView>();
    const Ref<Object> master = grades.at(0)->Host();
    const Ref<Object> third = grades.at(2)->Host();
    EXPECT_EQ(Text(third, "Frame/TextName"), "3");
    for (const char* toggle : {"Frame/ToggleJoin", "Frame/ToggleDelete"})
        Click(ToggleAt(third, toggle));
    EXPECT_EQ(TakeRequests(), "grade 3 may 1;grade 3 may 3;");
    EXPECT_FALSE(ToggleAt(master, "Frame/ToggleJoin")->Interactable);
    EXPECT_FALSE(master->Find("Frame/ButtonGrade")->Active());

    const auto rename = [&](const char* name) { // returns what the server has received
        Press(third, "Frame/ButtonGrade");
        Submit(window->Find("Dialogs/ChangeGradeName"), "Dialog/InputPassword", name);
        return TakeRequests();
    };
    EXPECT_EQ(rename("  "), "");
    EXPECT_EQ(rename("Hundreds!"), "grade 3 is Hundreds;") << "the input field takes no ninth letter";
    EXPECT_EQ(rename("Сотня"), "") << "the server knows only Latin letters";
    EXPECT_EQ(Text(third, "Frame/TextGrade"), "Hundreds") << "a refused name shouldn't be shown";

    RunFor(4);                       // until no reply is expected any more
    guild.SetGradeName(3, "Scouts"); // changed by the master
    guild.SetGradeAuthority(3, 0);
    Frames(2, 0.01);
    EXPECT_EQ(Text(third, "Frame/TextGrade"), "Scouts");
    EXPECT_FALSE(ToggleAt(third, "Frame/ToggleJoin")->On());
}

TEST_F(GuildWindow, MemberGetsAnotherGrade)
{
    const Ref<Object> window = OpenGuildWindow().Host();
    RecordRequests();
    Press(window, "Tabs/Members");
    Frames(2, 0.01);
    const auto members = window->Find("Members/List")->AllInChildren<GuildMemberCellView>();
    ASSERT_EQ(members.size(), 2u);
    const Ref<Object> arven = members[0]->Host();
    const Ref<Object> ilveth = members[1]->Host();
    EXPECT_FALSE(arven->Find("Frame/ButtonGrade")->Get<Button>()->Interactable);
    EXPECT_EQ(Text(ilveth, "Frame/TextClass"), TR::LocalizeGame("JOB_SHAMAN"));

    const std::string oldGrade = Text(ilveth, "Frame/ButtonGrade/TextGrade");
    Press(ilveth, "Frame/ButtonGrade");
    const Ref<Object> choices = window->Find("Dialogs/SelectGrade/Dialog/Content");
    const auto isOffered = [](const std::unique_ptr<Object>& choice) {
        return choice->Active() && !choice->Find("Text")->Get<Label>()->Text().empty();
    };
    EXPECT_EQ(std::ranges::count_if(choices->Children(), isOffered), 14) << "all grades but the master's";
    choices->Child(1)->Get<Button>()->Click(); // grade 3, as the list begins with grade 2
    EXPECT_EQ(TakeRequests(), "501 gets 3;");  // 501 is Ilveth's PID
    EXPECT_EQ(Text(ilveth, "Frame/ButtonGrade/TextGrade"), guild.GetGradeName(3));
    EXPECT_FALSE(window->Find("Dialogs/SelectGrade")->Active());
    RunFor(4);
    EXPECT_EQ(Text(ilveth, "Frame/ButtonGrade/TextGrade"), oldGrade) << "a server that refuses may not reply";

    guild.ChangeGuildMemberGrade(guild.GetGuildMemberData()[0].PlayerId, 3);
    Frames(2, 0.01);
    const auto allGrades = [&] {
        std::string shownGrades;
        for (const auto& row : window->Find("Members/List")->AllInChildren<GuildMemberCellView>())
            shownGrades += Text(row->Host(), "Frame/ButtonGrade/TextGrade") + " ";
        return shownGrades;
    };
    EXPECT_THAT(allGrades(), testing::HasSubstr(guild.GetGradeName(3)))
        << "the open window should show changes by others";
    guild.SetGradeName(3, "Scouts");
    Frames(2, 0.01);
    EXPECT_THAT(allGrades(), testing::HasSubstr("Scouts"));
}

TEST_F(GuildWindow, TapCountsForPressedMember)
{
    const Ref<Object> window = OpenGuildWindow().Host();
    const uint32_t ilveth = guild.GetGuildMemberData()[1].PlayerId;
    guild.RegisterMember({.PlayerId = 601, .Name = "Bram", .Grade = 5});
    guild.RegisterMember({.PlayerId = 602, .Name = "Cay", .Grade = 5});
    Press(window, "Tabs/Members");
    Frames(2, 0.1);
    const auto rows = window->Find("Members/List")->AllInChildren<GuildMemberCellView>();
    const auto bram = std::ranges::find(rows, 2, &GuildMemberCellView::DataIndex);
    const Ref<Object> dialog = window->Find("Dialogs/SelectGrade");
    const auto tapBram = [&](auto meanwhile) { // called while the finger is down
        Finger finger;
        finger.Down(CentreOf((*bram)->Host()->Find("Frame/ButtonGrade")));
        meanwhile();
        Frames(2, 0.01);
        finger.Up();
    };
    tapBram([&] { guild.RegisterMember({.PlayerId = 601, .Name = "Bram", .Grade = 5, .Level = 9}); });
    EXPECT_TRUE(dialog->Active()) << "only Bram's level has changed";
    EXPECT_EQ(Text((*bram)->Host(), "Frame/TextLevel"), "9");
    dialog->SetActive(false);
    Frames(5, 0.1);
    tapBram([&] { guild.RemoveMember(ilveth); }); // Cay moves up
    EXPECT_FALSE(dialog->Active());
}

TEST_F(GuildWindow, EachWarHasOneBoard)
{
    for (const auto& [id, name] :
         {std::pair{1u, "One"}, {2u, "Two"}, {3u, "Three"}, {1000u, "Thousand"}, {2000u, "More"}})
        guild.RegisterGuildName(id, name);
    model.OnGuildWarStart(3, 7);
    model.OnGuildWarStart(7, 3);
    EXPECT_EQ(ShownWars(), "Three -1;  -1; "); // guild 7 has no known name
    model.OnGuildWarPoint(7, 3, 4);
    model.OnGuildWarPoint(7, 8, 5);
    EXPECT_EQ(ShownWars(), "Three -1;  4; ");
    model.OnGuildWarEnd(7, 3);
    Frames(1, 0.01);
    EXPECT_EQ(ShownWars(), "");

    model.OnGuildWarStart(1, 2000);
    model.OnGuildWarStart(2, 1000);
    model.OnGuildWarPoint(1, 2000, 6);
    windows->DispatchCommand("WarUC 2000 8 1 7 0"); // each guild with its fighters, then the number of observers
    for (const char* invalid : {"WarUC", "WarUC 1 2 3", "WarUC 2 8 x 7 0", "WarUC 2 -1 1000 7 0"})
        windows->DispatchCommand(invalid);
    EXPECT_EQ(ShownWars(), "Two -1; Thousand -1; One(7) 6; More(8) -1; ");
    for (uint32_t enemy = 3; enemy < 6; ++enemy)
        model.OnGuildWarStart(1, enemy);
    Frames(1, 0.01);
    float totalHeight = 0;
    for (const auto& board : windows->Get<GuildWarBoards>().Host()->Children())
        if (board->Active()) totalHeight += Rectangle::Of(*board)->Size().y;
    EXPECT_EQ(totalHeight, 4 * PanelGuildWarScoreBoard::ShortHeight)
        << "there is no room for a fifth board beside the small map";
    windows->NotifyMapLoading();
    Frames(1, 0.01);
    EXPECT_EQ(ShownWars(), "");
}
