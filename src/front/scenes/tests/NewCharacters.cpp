#include "IntroTest.h"
#include "entities/CharacterManager.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/LoginEvents.h"
#include "session/GameNetworkStream.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr auto Ok = "Modal/CommonModal/Buttons/Button1";

struct NewCharacters : IntroTest
{
    // Logs in with an account whose password is its name, and waits for the screen.
    void LogIn(const std::string& account, const char* screen)
    {
        OpenLogin();
        for (const char* field : {"Username", "Password"})
            Find(fmt::format("Login/LoginPanel/Content/{}", field))->Get<InputField>()->Set(account);
        Press("Login/LoginPanel/Content/ButtonSubmit");
        ASSERT_TRUE(RunUntilOpen(screen));
    }
    bool RunUntilOpen(const char* screen)
    {
        return RunUntil([&] { return Shows(screen) && Alpha() == 0; });
    }
    void Select(std::string_view path) const { Find(path)->Get<Toggle>()->Set(true); }
    void CreateCharacter(const std::string& name) const
    {
        Press("CharacterCreate/Right/ButtonCreate");
        Find("CharacterName/CharNameModal/Background/InputName")->Get<InputField>()->Set(name);
        Press("CharacterName/CharNameModal/Buttons/Button2");
    }
    std::string TakeMessage() // waits for a message, closes it and returns its text
    {
        RunUntil([this] { return !Message().empty(); });
        const std::string message = Message();
        Press(Ok);
        return message;
    }
    DevServer::Account& Account(std::string_view name) { return *server.GameWorld.FindAccount(name); }
    static std::string PreviewedRace() // number of an EnumRace, or "none" without a preview
    {
        const Ref<IGameEntity> entity = CharacterManager::Instance().GetEntity(CharacterCreatePanel::PreviewVID);
        return entity ? std::to_string(entity->GetRace()) : "none";
    }
    size_t Selected() const { return Find("CharacterSelect")->Get<CharacterSelectPanel>()->Selected(); }
};
}

TEST_F(NewCharacters, NewAccountChoosesEmpireFirst)
{
    LogIn("newcomer", "EmpireSelect");
    Press("EmpireSelect/CloseBar/Close");
    EXPECT_TRUE(Shows("CharacterSelect"));
    Press("CharacterSelect/ButtonCreate"); // asks for the empire again
    ASSERT_TRUE(Shows("EmpireSelect"));
    Press("EmpireSelect/EmpireInfoPanel/ButtonSelect");
    ASSERT_TRUE(RunUntilOpen("CharacterCreate"));
    EXPECT_EQ(Account("newcomer").empire, EMPIRE_A);

    CreateCharacter("  ");
    EXPECT_EQ(TakeMessage(), TR::LocalizeGame("CREATE_INPUT_NAME"));
    CreateCharacter("gmWren");
    EXPECT_EQ(TakeMessage(), TR::LocalizeGame("CREATE_ERROR_GM_NAME"));
    CreateCharacter("Ωren");
    EXPECT_EQ(TakeMessage(), TR::LocalizeGame("NAME_LETTERS_LOST", "Ω"));
    CreateCharacter("Arven");
    EXPECT_EQ(TakeMessage(), TR::LocalizeGame("CREATE_EXIST_SAME_NAME"));
    CreateCharacter(" xGM ");
    ASSERT_TRUE(RunUntilOpen("CharacterSelect"));
    EXPECT_EQ(Account("newcomer").characters[0].info.Name, "xGM");
    EXPECT_EQ(Text("CharacterSelect/Slots/Slot0/Name"), "xGM");
    EXPECT_EQ(Text("CharacterSelect/Right/Empire/Name"), TR::LocalizeGame("EMPIRE_A"));
    EXPECT_EQ(PreviewedRace(), "none");
}

TEST_F(NewCharacters, ChoicesArePreviewedAndSent)
{
    // Gives a character of the account the VID that the preview of a new character uses.
    Account("corvane").characters[1].info.Id = CharacterCreatePanel::PreviewVID;
    LogIn("corvane", "CharacterSelect");
    const std::string before = PreviewedRace();
    EXPECT_NE(before, "none");
    Press("CharacterSelect/ButtonCreate");
    ASSERT_TRUE(RunUntilOpen("CharacterCreate"));
    EXPECT_EQ(PreviewedRace(), "0"); // warrior, male
    Select("CharacterCreate/Left/Genders/Female");
    EXPECT_EQ(PreviewedRace(), "4"); // warrior, female
    Select("CharacterCreate/Left/Classes/Class1");
    EXPECT_EQ(PreviewedRace(), "1"); // assassin, female
    Select("CharacterCreate/Left/Genders/Male");
    EXPECT_EQ(PreviewedRace(), "5"); // assassin, male
    Select("CharacterCreate/Left/Jobs/Job1");
    EXPECT_FALSE(Find("CharacterCreate/Left/Jobs/Job1")->Get<Toggle>()->Interactable);
    EXPECT_TRUE(Find("CharacterCreate/Left/Jobs/Job0")->Get<Toggle>()->Interactable);
    Press("CharacterCreate/CloseBar/Close");
    ASSERT_TRUE(RunUntilOpen("CharacterSelect"));
    EXPECT_EQ(PreviewedRace(), before);

    Press("CharacterSelect/ButtonCreate");
    ASSERT_TRUE(RunUntilOpen("CharacterCreate"));
    Select("CharacterCreate/Left/Classes/Class2");
    Select("CharacterCreate/Left/Shapes/Shape1");
    CreateCharacter("Mira");
    ASSERT_TRUE(RunUntilOpen("CharacterSelect"));
    const SimplePlayerInformation& created = Account("corvane").characters[2].info;
    EXPECT_EQ(created.Name, "Mira");
    EXPECT_EQ(created.Job, MAIN_RACE_SURA_M);
    EXPECT_EQ(created.MainPartId, 1) << "the second shape";
    EXPECT_EQ(Selected(), 2u) << "the new character should be selected";
}

TEST_F(NewCharacters, DeletionAsksFirst)
{
    LogIn("corvane", "CharacterSelect");
    Press("CharacterSelect/Slots/Slot1");
    const uint32_t id = CharacterSelectPanel::GetCharacterSlotId(1);
    Press("CharacterSelect/Right/ButtonDelete");
    Press("Modal/CommonModal/Buttons/Button2");
    EXPECT_EQ(Message(), "");
    API::WebSettings settings = API::WebSettings::Current();
    const std::string code = std::exchange(settings.CharacterDeleteCode, "12345");
    API::WebSettings::Use(settings);
    Press("CharacterSelect/Right/ButtonDelete");
    Press(Ok);
    EXPECT_EQ(TakeMessage(), TR::LocalizeGame("SELECT_CAN_NOT_DELETE"));
    settings.CharacterDeleteCode = code;
    API::WebSettings::Use(settings);
    Press("CharacterSelect/Right/ButtonDelete");
    Press(Ok);
    EXPECT_EQ(Message(), TR::LocalizeGame("SELECT_DELEING"));
    ASSERT_TRUE(RunUntil([this] { return Message() == TR::LocalizeGame("SELECT_DELETED"); }));
    EXPECT_FALSE(CharacterManager::Instance().HasEntity(id));
    EXPECT_TRUE(Shows("CharacterSelect/Slots/Slot1/Empty"));
    EXPECT_EQ(Selected(), 0u);
}

TEST_F(NewCharacters, LongestPlayedCharacterIsSelected)
{
    auto& characters = Account("corvane").characters;
    characters[2] = characters[1];
    characters[2].info.Id = 77;
    characters[2].info.Name = "Twin";
    characters[0].info.PlayMinutes = 0;
    characters[1].info.PlayMinutes = characters[2].info.PlayMinutes = 120;
    LogIn("corvane", "CharacterSelect");
    EXPECT_EQ(Selected(), 1u); // the first of two that were played equally long
    Press("CharacterSelect/ButtonBack");
    ASSERT_TRUE(RunUntilOpen("Login"));
    characters[3] = std::exchange(characters[2], {});
    characters[0] = {};
    characters[1].info.PlayMinutes = characters[3].info.PlayMinutes = 0;
    Press("Login/LoginPanel/Content/ButtonSubmit");
    ASSERT_TRUE(RunUntilOpen("CharacterSelect"));
    EXPECT_EQ(Selected(), 3u); // the last one, as none was played yet
}

// ---- entering the game

TEST_F(NewCharacters, PlayConnectsAfterThreeSeconds)
{
    LogIn("corvane", "CharacterSelect");
    const auto* before = server.Last<DevServer::GameConnection>();
    bool isLoading = false;
    LoginEvents::Instance().EventOnLoading.Add(*scene, [&] { isLoading = true; });
    Press("CharacterSelect/ButtonPlay");
    for (int i = 0; i < 56; ++i)
        Frames(1, 0.05);
    EXPECT_EQ(server.Last<DevServer::GameConnection>(), before);
    ASSERT_TRUE(RunUntil([] { return GameNetworkStream::Instance().DirectEnterMode_IsSet(); }, 20));
    EXPECT_TRUE(RunUntil([&] { return isLoading; }));
}

TEST_F(NewCharacters, LostConnectionOnTheWayReturnsToLogin)
{
    LogIn("corvane", "CharacterSelect");
    Press("CharacterSelect/ButtonPlay");
    Frames(10, 0.05);
    server.Last<DevServer::GameConnection>()->Disconnect();
    ASSERT_TRUE(RunUntilOpen("Login"));
    for (int i = 0; i < 200; ++i)
        Frames(1, 0.05);
    EXPECT_TRUE(Shows("Login") && !GameNetworkStream::Instance().DirectEnterMode_IsSet());

    Press("Login/LoginPanel/Content/ButtonSubmit");
    ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect"); }));
    Press("CharacterSelect/ButtonPlay"); // while it fades in
    ASSERT_TRUE(RunUntil([] { return GameNetworkStream::Instance().DirectEnterMode_IsSet(); }));
    EXPECT_EQ(Alpha(), 0);
    GameNetworkStream::Instance().Disconnect(); // the server falls silent
    ConnectionEvents::Instance().OnDisconnect(true, false);
    ASSERT_TRUE(RunUntilOpen("Login"));
    EXPECT_EQ(Message(), TR::LocalizeGame("LOGIN_CONNECT_FAILURE"));
}
