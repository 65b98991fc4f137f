#include "GroupTest.h"
#include "testing/Fingers.h"
#include "ui/controls/StatusBoards.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct GuildWindow : GroupTest
{
    static void Answer(const Ref<Object>& dialog, std::string_view input, std::string_view text)
    {
        dialog->Find(input)->Get<InputField>()->Set(text);
        Press(dialog, "Dialog/Buttons/ButtonOk");
    }
    std::string Boards() const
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
    const auto info = [](uint16_t most, uint32_t experience, uint8_t level) {
        return PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO,
                             .GuildInfo = {{2, most, 5, 1, experience, level, "<b>Crows", 1234567}}};
    };
    Receive(info(32, 3000, 1));
    const Ref<Object> shown = OpenGuild().Host();
    EXPECT_EQ(Text(shown, "Header/Name"), "&lt;b&gt;Crows");
    EXPECT_EQ(Text(shown, "Header/Experience/Text"), "300000/600000");
    EXPECT_EQ(shown->Find("Header/Experience")->Get<ProgressBar>()->Value(), 0.5f);
    EXPECT_EQ(Text(shown, "Header/Facts/Members/Texts/Value") + Text(shown, "Header/Facts/Money/Texts/Value"),
              "2 / 321.234.567");
    Receive(info(65535, 3000, 20));
    Frames(12, 0.1);
    EXPECT_EQ(shown->Find("Header/Experience")->Get<ProgressBar>()->Value(), 1);
    EXPECT_EQ(Text(shown, "Header/Facts/Members/Texts/Value"),
              "2 / " + TR::LocalizeGame("GUILD_MEMBER_COUNT_INFINITY"));
    EXPECT_TRUE(shown->Find("ButtonDeclareWar")->Active());
    WaitForReplies();
    guild.Leave();
    Frames(12, 0.1);
    EXPECT_FALSE(shown);
}

TEST_F(GuildWindow, DialogsAcceptOnlyValidTexts)
{
    const Ref<Object> shown = OpenGuild().Host();
    OnlyNote();
    const struct
    {
        const char *button, *dialog, *input, *text, *asked;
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
        Press(shown, row.button);
        Answer(shown->Find(row.dialog), row.input, row.text);
        EXPECT_EQ(TakeRequests(), row.asked) << row.text;
        const bool isRefused = !*row.asked;
        EXPECT_EQ(shown->Find(row.dialog)->Active(), isRefused) << "a refused text stays in the dialog";
        if (isRefused) Press(shown->Find(row.dialog), "Dialog/Buttons/ButtonCancel");
    }
    player.SetStatus(POINT_EXP, 70);
    Press(shown, "Header/ButtonOffer");
    for (const char* key : {"Button9", "Button9"})
        Press(shown->Find("Dialogs/Money/Dialog/Pad"), key);
    Press(shown, "Dialogs/Money/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "offers 70;");
}

TEST_F(GuildWindow, GradesKeepChangedRights)
{
    const Ref<Object> shown = OpenGuild().Host();
    OnlyNote();
    Press(shown, "Tabs/Grades");
    Frames(2, 0.01);
    const auto grades = shown->Find("Grades/List")->AllInChildren<GuildGradeCellView>();
    const Ref<Object> master = grades.at(0)->Host(), third = grades.at(2)->Host();
    EXPECT_EQ(Text(third, "Frame/TextName"), "3");
    for (const char* toggle : {"Frame/ToggleJoin", "Frame/ToggleDelete"})
        Touch(ToggleAt(third, toggle));
    EXPECT_EQ(TakeRequests(), "grade 3 may 1;grade 3 may 3;");
    EXPECT_FALSE(ToggleAt(master, "Frame/ToggleJoin")->Interactable || master->Find("Frame/ButtonGrade")->Active());

    for (const auto& [name, asked] :
         {std::pair{"  ", ""}, {"Hundreds!", "grade 3 is Hundreds;"}}) // the input field takes no ninth letter
    {
        Press(third, "Frame/ButtonGrade");
        Answer(shown->Find("Dialogs/ChangeGradeName"), "Dialog/InputPassword", name);
        EXPECT_EQ(TakeRequests(), asked);
    }
    Press(third, "Frame/ButtonGrade");
    Answer(shown->Find("Dialogs/ChangeGradeName"), "Dialog/InputPassword", "Сотня");
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_EQ(Text(third, "Frame/TextGrade"), "Hundreds") << "a refused name isn't shown";

    Frames(40, 0.1);
    guild.SetGradeName(3, "Scouts"); // changed by the master
    guild.SetGradeAuthority(3, 0);
    Frames(2, 0.01);
    EXPECT_EQ(Text(third, "Frame/TextGrade"), "Scouts");
    EXPECT_FALSE(ToggleAt(third, "Frame/ToggleJoin")->On());
}

TEST_F(GuildWindow, MemberGetsAnotherGrade)
{
    const Ref<Object> shown = OpenGuild().Host();
    OnlyNote();
    Press(shown, "Tabs/Members");
    Frames(2, 0.01);
    const auto members = shown->Find("Members/List")->AllInChildren<GuildMemberCellView>();
    ASSERT_EQ(members.size(), 2u);
    const Ref<Object> arven = members[0]->Host(), ilveth = members[1]->Host();
    EXPECT_FALSE(arven->Find("Frame/ButtonGrade")->Get<Button>()->Interactable);
    EXPECT_EQ(Text(ilveth, "Frame/TextClass"), TR::LocalizeGame("JOB_SHAMAN"));

    const std::string before = Text(ilveth, "Frame/ButtonGrade/TextGrade");
    Press(ilveth, "Frame/ButtonGrade");
    const Ref<Object> choices = shown->Find("Dialogs/SelectGrade/Dialog/Content");
    size_t named = 0;
    for (const auto& choice : choices->Children())
        named += choice->Active() && !Text(choice->Child(0)->Parent(), "Text").empty();
    EXPECT_EQ(named, 14u);
    choices->Child(1)->Get<Button>()->Click();
    EXPECT_EQ(TakeRequests(), "501 gets 3;");
    EXPECT_EQ(Text(ilveth, "Frame/ButtonGrade/TextGrade"), guild.GetGradeName(3));
    EXPECT_FALSE(shown->Find("Dialogs/SelectGrade")->Active());
    Frames(40, 0.1);
    EXPECT_EQ(Text(ilveth, "Frame/ButtonGrade/TextGrade"), before) << "a server that refuses may say nothing";

    guild.ChangeGuildMemberGrade(guild.GetGuildMemberData()[0].PlayerId, 3);
    Frames(2, 0.01);
    const auto grades = [&] {
        std::string shownGrades;
        for (const auto& row : shown->Find("Members/List")->AllInChildren<GuildMemberCellView>())
            shownGrades += Text(row->Host(), "Frame/ButtonGrade/TextGrade") + " ";
        return shownGrades;
    };
    EXPECT_THAT(grades(), testing::HasSubstr(guild.GetGradeName(3))) << "the open window shows changes by others";
    guild.SetGradeName(3, "Scouts");
    Frames(2, 0.01);
    EXPECT_THAT(grades(), testing::HasSubstr("Scouts"));
}

TEST_F(GuildWindow, TapOnGradeIsDroppedWhenRowsMove)
{
    const Ref<Object> shown = OpenGuild().Host();
    const uint32_t ilveth = guild.GetGuildMemberData()[1].PlayerId;
    guild.RegisterMember({.PlayerId = 601, .Name = "Bram", .Grade = 5});
    guild.RegisterMember({.PlayerId = 602, .Name = "Cay", .Grade = 5});
    Press(shown, "Tabs/Members");
    Frames(2, 0.1);
    const auto rows = shown->Find("Members/List")->AllInChildren<GuildMemberCellView>();
    const auto bram = std::ranges::find(rows, 2, &GuildMemberCellView::DataIndex);
    Finger finger;
    finger.Down(CentreOf((*bram)->Host()->Find("Frame/ButtonGrade")));
    guild.RemoveMember(ilveth); // Cay moves up
    Frames(2, 0.01);
    finger.Up();
    EXPECT_FALSE(shown->Find("Dialogs/SelectGrade")->Active());
}

TEST_F(GuildWindow, EachWarHasOneBoard)
{
    for (const auto& [id, name] :
         {std::pair{1u, "One"}, {2u, "Two"}, {3u, "Three"}, {1000u, "Thousand"}, {2000u, "More"}})
        guild.RegisterGuildName(id, name);
    model.OnGuildWarStart(3, 7);
    model.OnGuildWarStart(7, 3);
    EXPECT_EQ(Boards(), "Three -1;  -1; ");
    model.OnGuildWarPoint(7, 3, 4);
    model.OnGuildWarPoint(7, 8, 5);
    EXPECT_EQ(Boards(), "Three -1;  4; ");
    model.OnGuildWarEnd(7, 3);
    Frames(1, 0.01);
    EXPECT_EQ(Boards(), "");

    model.OnGuildWarStart(1, 2000);
    model.OnGuildWarStart(2, 1000);
    model.OnGuildWarPoint(1, 2000, 6);
    windows->DispatchCommand("WarUC 2000 8 1 7 0");
    for (const char* wrong : {"WarUC", "WarUC 1 2 3", "WarUC 2 8 x 7 0", "WarUC 2 -1 1000 7 0"})
        windows->DispatchCommand(wrong);
    EXPECT_EQ(Boards(), "Two -1; Thousand -1; One(7) 6; More(8) -1; ");
    for (uint32_t enemy = 3; enemy < 6; ++enemy)
        model.OnGuildWarStart(1, enemy);
    Frames(1, 0.01);
    float taken = 0;
    for (const auto& board : windows->Get<GuildWarBoards>().Host()->Children())
        if (board->Active()) taken += Rectangle::Of(*board)->Size().y;
    EXPECT_EQ(taken, 4 * PanelGuildWarScoreBoard::ShortHeight) << "there is no room for more beside the small map";
    windows->NotifyMapLoading();
    Frames(1, 0.01);
    EXPECT_EQ(Boards(), "");
}
