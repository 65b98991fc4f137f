#include "ChatTest.h"
#include "screens/chat/PanelMessenger.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct FriendsList : ChatTest
{
    void SetUp() override
    {
        ChatTest::SetUp();
        GameMessenger::Instance().Clear();
        for (const char* name : {"Ann", "Bob"})
            GameMessenger::Instance().FriendLogout(name); // adds a friend who is offline
        guild.Clear();
        panel = OpenScreen<PanelMessenger>(canvas);
        panel->Host()->SetActive(true);
        Frames(2);
        list = Part(*panel, "Window/Rows/List")->Get<MessengerList>();
    }
    std::string Friends() const // a plus follows the names of those who are online
    {
        std::string names;
        for (const MessengerItem& row : *list->DataSource())
            names += row.CharacterName + (row.MemberState == EnumMessengerMemberState::Online ? "+ " : " ");
        return names;
    }
    std::string AddFriend(const std::string& name) // returns what the server has received
    {
        Press(*panel, "Window/Actions/ButtonAddFriend");
        const auto input = Part(*panel, "DialogAddFriend/Dialog/InputPassword")->Get<InputField>();
        input->Limit = 0; // none
        input->Set(name);
        Press(*panel, "DialogAddFriend/Dialog/Buttons/ButtonOk");
        return TakeRequests();
    }

    Ref<PanelMessenger> panel;
    Ref<MessengerList> list;
};
}

TEST_F(FriendsList, FriendsShowTheirOnlineState)
{
    list->Select(1);
    GameMessenger::Instance().FriendLogin("Bob");
    EXPECT_EQ(Friends(), "Ann Bob+ ");
    EXPECT_EQ(list->SelectedItem()->CharacterName, "Bob") << "a friend's login should keep the selection";
    GameMessenger::Instance().GuildMemberLogin("Dara");
    GameMessenger::Instance().FriendLogout("Cole"); // the server announces new friends by their state
    EXPECT_EQ(Friends(), "Ann Bob+ Cole ");
}

TEST_F(FriendsList, PlayerAddsFriends)
{
    for (const std::string& invalidName : {std::string("X"), std::string(25, 'x'), std::string("  ")})
        EXPECT_EQ(AddFriend(invalidName), "") << invalidName;
    EXPECT_EQ(AddFriend("Xa"), "friend;");
    EXPECT_EQ(AddFriend(std::string(24, 'x') + " "), "friend;")
        << "a trailing blank from a phone keyboard should be ignored";
}

TEST_F(FriendsList, PlayerWhispersToFriendsAndRemovesThem)
{
    list->Select(1);
    Press(*panel, "Window/Actions/Buttons/ButtonWhisper");
    Part(*panel, "DialogWhisper/Dialog/InputPassword")->Get<InputField>()->Set("hi");
    Press(*panel, "DialogWhisper/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "to Bob:hi;");

    Press(*panel, "Window/Actions/Buttons/ButtonRemove");
    panel->Host()->SetActive(false); // as when the player dies
    panel->Host()->SetActive(true);
    EXPECT_FALSE(Part(*panel, "DialogInfo")->Active()) << "the question should be gone when the window opens again";
    list->Select(1);
    Press(*panel, "Window/Actions/Buttons/ButtonRemove");
    Press(*panel, "DialogInfo/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(Friends(), "Ann ");
    EXPECT_EQ(TakeRequests(), "friend;");
}

TEST_F(FriendsList, GuildTabDependsOnGuildAndRights)
{
    EXPECT_FALSE(Part(*panel, "Window/Tabs/Guild")->Active());
    guild.SetGuildInfo({.GuildID = 7});
    panel->Reload();
    EXPECT_TRUE(Part(*panel, "Window/Tabs/Guild")->Active());
    Part(*panel, "Window/Tabs/Guild")->Get<Toggle>()->PointerClick({});
    EXPECT_FALSE(Part(*panel, "Window/Actions/Buttons/ButtonRemove")->Active()) << "the player may not expel members";
    EXPECT_FALSE(Part(*panel, "Window/Actions/ButtonAddFriend")->Active());
}
