#include "IntroTest.h"
#include "session/GameNetworkStream.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Characters : IntroTest
{
    // Describes the card of a character, such as "* Arven|Lv. 42|Ravenmoor|3d|face". A star marks the selected one.
    std::string DescribeCard(int slot) const
    {
        const std::string path = fmt::format("CharacterSelect/Slots/Slot{}/", slot);
        std::string card = Shows(path + "Selected") ? "* " : "";
        for (const char* name : {"Name", "Level", "Guild", "PlayedTime"})
            card += Text(path + name) + "|";
        if (Shows(path + "Face")) card += "face";
        if (Shows(path + "Empty")) card += "empty";
        return card;
    }
    bool IsSelected(int slot) const { return DescribeCard(slot).starts_with("* "); }
};
}

TEST_F(Characters, LoginOpensCharacterSelection)
{
    OpenLogin();
    Press("Login/LoginPanel/Content/ButtonSubmit");
    ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect") && Alpha() == 0; }));
    EXPECT_EQ(DescribeCard(0), "* Arven|Lv. 42|Ravenmoor|3d 15h 10m|face");
    EXPECT_EQ(DescribeCard(1), "Selka|Lv. 17||14h 30m|face");
    EXPECT_EQ(DescribeCard(2), "||||empty");
    Press("CharacterSelect/Slots/Slot1");
    EXPECT_TRUE(IsSelected(1) && !IsSelected(0));
    Find("CharacterStage")->Get<CharacterStage>()->Tapped(0); // a tap on the figure selects it, like one on its card
    EXPECT_TRUE(IsSelected(0) && !IsSelected(1));
    Press("CharacterSelect/ButtonBack");
    EXPECT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0; }));
    EXPECT_FALSE(Shows("CharacterSelect"));
}
