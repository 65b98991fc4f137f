#include "IntroTest.h"
#include "session/GameNetworkStream.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Characters : IntroTest
{
    std::string Slot(int slot) const
    {
        const std::string path = fmt::format("CharacterSelect/Slots/Slot{}/", slot);
        std::string all = Shows(path + "Selected") ? "* " : "";
        for (const char* name : {"Name", "Level", "Guild", "PlayedTime"})
            all += Text(path + name) + "|";
        return all + (Shows(path + "Face") ? "face" : "") + (Shows(path + "Empty") ? "empty" : "");
    }
};
}

TEST_F(Characters, LoginOpensCharacterSelection)
{
    OpenLogin();
    Press("Login/LoginPanel/Content/ButtonSubmit");
    ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect") && Alpha() == 0; }));
    EXPECT_EQ(Slot(0), "* Arven|Lv. 42|Ravenmoor|3d 15h 10m|face");
    EXPECT_EQ(Slot(1), "Selka|Lv. 17||14h 30m|face");
    EXPECT_EQ(Slot(2), "||||empty");
    Press("CharacterSelect/Slots/Slot1");
    EXPECT_EQ(Slot(1).substr(0, 2) + Slot(0).substr(0, 2), "* Ar");
    Find("CharacterStage")->Get<CharacterStage>()->Tapped(0); // a tap on the figure selects it, like one on its card
    EXPECT_EQ(Slot(1).substr(0, 2) + Slot(0).substr(0, 2), "Se* ");
    Press("CharacterSelect/ButtonBack");
    EXPECT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0; }));
    EXPECT_FALSE(Shows("CharacterSelect"));
}
