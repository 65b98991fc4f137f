#include "app/GameSetting.h"
#include "app/MainApplication.h"
#include "core/Timer.h"
#include "data/SkillTables.h"
#include "drawing/ShaderValues.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "session/GameNetworkStream.h"
#include "testing/FakeSpeakers.h"
#include "testing/GameApplication.h"
#include "testing/TestCatalogue.h"
#include "world/GameSceneManager.h"
#include <set>
#include <sstream>

using namespace GameMain;
using namespace GameMain::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

// Returns the first of `names` that is missing in the line or stands before an earlier one; "" if all are in order.
// Other names may stand between them.
static std::string FirstOutOfOrder(const std::string& line, const std::string& names)
{
    size_t position = 0;
    std::istringstream nameStream(names);
    for (std::string name; nameStream >> name;)
    {
        position = (line + " ").find(" " + name + " ", position);
        if (position == std::string::npos) return name;
    }
    return "";
}

TEST_F(GameApplication, ManagersAreCreatedAndReleasedInOrder)
{
    Start();
    EXPECT_FALSE(MainApplication::Instance().HasFailed());
    EXPECT_FALSE(TR::LocalizeItem("11200", true).empty()) << "the names of items should be loaded";
    const std::vector<std::string> lines = log.Take();
    ASSERT_EQ(lines.size(), 6u);
    EXPECT_THAT(std::span(lines).first(5),
                ElementsAre("FlyManager Initialized.", "EffectManager Initialized.", "TextTailManager Initialized.",
                            "WindowManager Initialized.", "MouseController Initialized."));
    EXPECT_EQ(
        FirstOutOfOrder(
            lines[5],
            "Made: GameDebug MapManager CharacterManager Timer GamePlayer NotificationManager GameSkill GameItem "
            "GamePlayerEventHandler AccountConnector GameNetworkStream EventManager GameSceneManager GameEventUIToUI "
            "GameEventToInGame GameEventToUI UIData GameGuild GameMail GameMessenger GameData GameChat GameShop "
            "GameSafeBox "
            "GameExchange GameCollection TouchInfo GameOfflineShop GameQuest GameSetting QuestTrackManager"),
        "");
    Start(); // loads the scene again, with a second application
    EXPECT_THAT(log.Take(), ElementsAre("Application already instantiated."));
    EXPECT_EQ(Scene::FindAll<MainApplication>().size(), 1u);

    Application::DestroyObjects();
    EXPECT_EQ(
        FirstOutOfOrder(
            log.Take().at(0),
            "Released: AccountConnector GameNetworkStream GamePlayerEventHandler GamePlayer GameItem Timer MapManager "
            "NotificationManager CharacterManager GameDebug GameSkill EventManager GameSceneManager GameEventUIToUI "
            "GameEventToUI GameEventToInGame UIData GameChat GameMail GameShop GameSafeBox GameExchange GameCollection "
            "TouchInfo GameOfflineShop GameQuest GameSetting QuestTrackManager"),
        "");
    EXPECT_FALSE(MainApplication::Instantiated() || TextureManager::Instantiated() || GameSetting::Instantiated());
    EXPECT_TRUE(LocalizationManager::Instantiated() && GameData::Instantiated()) << "these two should stay";
}

TEST_F(GameApplication, CharactersAreUpdatedAfterClocks)
{
    struct RecordedCharacters final : CharacterManager
    {
        void Update() override { RecordEvent(fmt::format("update at {}", ElapsedTimer::GetFrameTime())); }
        void LateUpdate() override { RecordEvent("late update"); }
    } characters;
    SteppedClock clock;
    CharacterManager::Create(characters);
    Start();
    TakeEvents();
    clock.Step(0.5);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "update at 0.5 late update");
}

TEST_F(GameApplication, SameMusicGoesOnInNextLand)
{
    RecordedSpeakers speakers;
    Start();
    for (const char* land : {"map_a1", "map_a1", "map_b1", "none"})
        GameNetworkStream::PlayMusic(fmt::format("bgm/{}.mp3", land), 0.5f);
    // The second map has the same music as the first, and the last has none. The numbers count the sounds.
    EXPECT_EQ(TakeEvents(), "start:1(0.50,loops) stop:1 start:2(0.50,loops) stop:2");
}

TEST_F(GameApplication, ShadersGetTexturesAndTime)
{
    Start();
    Frames(1);
    const auto value = [](const char* name) {
        return ShaderValues::Find(name) ? *ShaderValues::Find(name) : ShaderValues::Value();
    };
    for (const char* name : {"_SphereMap0", "_SphereMap1", "_DitherPattern"})
        EXPECT_TRUE(std::get<Asset<Texture>>(value(name))) << name;
    EXPECT_EQ(std::get<glm::vec4>(value("_DitherPattern_TexelSize")), glm::vec4(1.0f / 8, 1.0f / 8, 8, 8));
    const float before = std::get<float>(value("_GlobalTime"));
    Frames(1, 0.25);
    EXPECT_NEAR(std::get<float>(value("_GlobalTime")) - before, 0.25f, 1e-3f);
}

TEST_F(GameApplication, EachSkillGradeHasItsOwnPicture)
{
    Start();
    std::set<std::string_view> pictures;
    for (const MetaData::SkillGrade& grade : MetaData::SkillGrade::All())
        EXPECT_TRUE(pictures.insert(grade.ImageReference).second && Assets::Exists(grade.ImageReference))
            << grade.ImageReference;
    EXPECT_GT(pictures.size(), 100u);
}

TEST_F(GameApplication, MissingDatabaseIsReported)
{
    RecordedCrash crash;
    TestCatalogue files;
    files.Add("GameData/Corvane.bytes", "bytes", "no database");
    files.Use();
    Object::Create("Application")->Add<MainApplication>();
    EXPECT_TRUE(MainApplication::Instance().HasFailed());
    EXPECT_THAT(TakeEvents(), HasSubstr("report:std::runtime_error: The game database can't be loaded"));
}

TEST_F(GameApplication, CameraSensitivityStaysInRange)
{
    // Outside 5 to 35, the default 17 replaces the stored value.
    for (const auto& [stored, expected] : {std::pair(4.9f, 17.0f), {5, 5}, {35, 35}, {35.1f, 17}})
    {
        PreferenceStore preferences;
        Preferences::Use(preferences);
        Preferences::Set("Sensivity", stored);
        Object::Create("Application")->Add<MainApplication>();
        Frames(1);
        EXPECT_EQ(Preferences::Get("Sensivity", 0.0f), expected) << stored;
        Application::DestroyObjects();
        Preferences::UseMemory();
    }
}

TEST(MapScenes, AddressFollowsFromMapName)
{
    EXPECT_EQ(GameSceneManager::GetAssetPath("ruvek2_map_a1_rework"), "map_a1/map_a1_rework.scene");
    EXPECT_EQ(GameSceneManager::GetAssetPath("ruvek2_map_c1"), "map_c1/map_c1.scene");
    EXPECT_EQ(GameSceneManager::GetAssetPath("Map_B2_rework"), "map_b2/map_b2_rework.scene");
}

TEST(MapScenes, ScenesAreLoadedTogetherAndUnloaded)
{
    RecordedAnalytics analytics;
    CapturedLog log;
    TestCatalogue files;
    files.Add("a/a.scene", "scene", R"(<scene><object name="A"/></scene>)");
    files.Add("b/b.scene", "scene", R"(<scene><object name="B"/></scene>)");
    files.Use();
    GameData data;
    GameData::Create(data);
    GameSceneManager scenes;
    for (const char* map : {"a", "b", "c"})
        WaitFor(scenes.LoadSceneAsync(map));
    EXPECT_EQ(TakeEvents(),
              "event:level_name(user=,map=a) event:level_name(user=,map=b) event:level_name(user=,map=c)");
    EXPECT_TRUE(Scene::Find("A") && Scene::Find("B"));
    EXPECT_THAT(log.Take().back(), HasSubstr(" Failed to load map: c"));
    WaitFor(scenes.UnLoadSceneAsync("c"));
    WaitFor(scenes.UnLoadAllScenesAsync());
    EXPECT_FALSE(Scene::Find("A") || Scene::Find("B"));
}
