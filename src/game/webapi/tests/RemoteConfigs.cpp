#include "WebFixture.h"
#include "webapi/ConfigService.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::API;
using namespace GameMain::API::Testing;

namespace
{
constexpr std::string_view Settings =
    R"({"settings":[{"key":"Collection.IsEnabled","value":" TRUE ","serverOverrides":null},)"
    R"({"key":"Attendance.IsEnabled","value":"false","serverOverrides":{"3":true,"7":"True"}},)"
    R"({"key":"Other","value":"x","serverOverrides":{"9":"y"}}]})";

std::string Encrypted(std::string_view text)
{
    const std::vector<uint8_t> start(16, 7);
    const auto secret = EncryptAes256Cbc(Sha256(BytesOf("abcdefghijklmnopqrstuvwxyz12")),
                                         {7, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7, 7}, BytesOf(text));
    std::vector<uint8_t> all = start;
    all.insert(all.end(), secret.begin(), secret.end());
    return ToBase64(all);
}
std::string Secret(std::string_view text)
{
    return R"({"status":true,"encrypted":true,"data":")" + Encrypted(text) + R"("})";
}

struct RemoteConfigs : WebTest
{
    RemoteConfigs() { Start(); }
    void Start() { RemoteConfig::Create(config.emplace()); }
    // Attendance of the servers 3, 5 and 7, and whether collections are on at 3
    std::string Now()
    {
        std::string now;
        for (const int server : {3, 5, 7})
            now += config->GetServerConfig(server, false).IsAttendanceEnabled ? 'x' : '-';
        return now + (config->GetServerConfig(3, false).IsCollectionEnabled ? "c" : "");
    }
    RecordedPreferences preferences;
    std::optional<RemoteConfig> config;
};
}

TEST_F(RemoteConfigs, ServerSettingsAreCachedForNextStart)
{
    config->Global.ReviveTime = 5;
    Ask<ConfigService>(Secret(Settings));
    EXPECT_EQ(Now(), "x-xc");
    EXPECT_EQ(&config->GetServerConfig(5, false), &config->Global);
    EXPECT_NE(&config->GetServerConfig(9, false), &config->Global)
        << "an unknown setting should create its servers, too";
    EXPECT_EQ(config->GetServerConfig(3, false).ReviveTime, 120)
        << "this value should not be copied from the global one";

    OwnGameData data;
    EXPECT_FALSE(config->GetCurrentServer().IsAttendanceEnabled);
    data.SetGameServer(std::make_shared<GameServer>());
    data.GetGameServer()->InternalId = 7;
    EXPECT_TRUE(config->GetCurrentServer().IsAttendanceEnabled);

    for (const std::string& broken :
         {Secret("{}"), Secret(R"({"settings":[{"key":"Collection.IsEnabled","value":"yes","serverOverrides":null}]})"),
          std::string("<html>"), std::string(R"({"status":false,"encrypted":false,"data":null})")})
    {
        Ask<ConfigService>(broken);
        Start();
        EXPECT_EQ(Now(), "---");
        EXPECT_EQ(config->LoadCache(), Settings);
        EXPECT_EQ(Now(), "x-xc");
    }
    Ask<ConfigService>(R"({"status":true,"encrypted":false,"data":{"settings":[]}})");
    EXPECT_EQ(config->LoadCache(), "") << "a plain reply should empty the cache";
}

TEST_F(RemoteConfigs, CloudValuesComeBeforeServerSettings)
{
    RecordedFiles files;
    const auto fetch = [&](std::string_view cloud) {
        if (!cloud.empty()) files.files[Folders::Settings() + "/cloud-production.json"] = cloud;
        const auto ready = CloudConfig::Init("production");
        const auto fetched =
            CloudConfig::Fetch({}, {}, *config, [this](ConfigOrigin origin) { config->ApplyRemoteConfig(origin); });
        Frames(2);
        EXPECT_TRUE(fetched.Ended());
    };
    log.Take();
    fetch("");
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("using default values.")));
    const RemoteGameConfig& global = config->Global;
    EXPECT_TRUE(global.IsMallEnabled && global.EnableTutorial);
    EXPECT_FALSE(global.HighlightEffect || global.CloudShadowEffect || global.EnableGrabPet);
    EXPECT_EQ(global.ChatTextLimit, 32);
    http.Answer(Secret(Settings));
    EXPECT_EQ(Now(), "x-xc");
    EXPECT_EQ(config->GetServerConfig(3, false).ChatTextLimit, 96);
    EXPECT_EQ(config->GetServerConfig(3, false).ReviveTime, 120);

    Start();
    fetch(
        R"({"mallEnabled":false,"linkHelp":"https://a","attackRange":0.5,"reviveTime":9,"chatRegex":["YSs=","?",7,"Yis="]})");
    EXPECT_FALSE(global.IsMallEnabled);
    EXPECT_EQ(fmt::format("{} {} {}", global.LinkHelp, global.AttackRange, global.ReviveTime), "https://a 0.5 9");
    EXPECT_THAT(global.ChatRegex, testing::ElementsAre("a+", "b+"));
    EXPECT_EQ(Now(), "---");
    http.Fail("no line");
    EXPECT_EQ(Now(), "x-xc") << "the game server's last settings should be used";
    for (const std::string& useless :
         {std::string(R"({"status":true,"errorCode":5001,"encrypted":false,"data":{"settings":[]}})"),
          std::string(R"({"status":true,"encrypted":false,"data":null})"), Secret(R"({"settings":7})")})
    {
        Start();
        fetch("{}");
        http.Answer(useless);
        EXPECT_EQ(Now(), "x-xc") << useless;
    }
}

TEST_F(RemoteConfigs, UnusableCachesAreEmptied)
{
    for (const std::string& cached :
         {std::string("no Base64"), Encrypted("[]"), Encrypted(R"({"settings":[{"key":"a","value":"b"}]})")})
    {
        RemoteConfig::SaveCache(cached);
        EXPECT_EQ(config->LoadCache(), "");
        EXPECT_EQ(Preferences::Get("RemoteConfigCache", "?"), "");
    }
}
