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

// Encrypts a text as the game's services do.
std::string Encrypted(std::string_view text)
{
    constexpr Key128 InitialisationVector{7, 7, 7};
    const Key256 key = Sha256(BytesOf("abcdefghijklmnopqrstuvwxyz12")); // the pass phrase of WebTest
    std::vector<uint8_t> bytes(InitialisationVector.begin(), InitialisationVector.end());
    std::ranges::copy(EncryptAes256Cbc(key, InitialisationVector, BytesOf(text)), std::back_inserter(bytes));
    return ToBase64(bytes);
}
std::string EncryptedReply(std::string_view text)
{
    return R"({"status":true,"encrypted":true,"data":")" + Encrypted(text) + R"("})";
}

struct RemoteConfigs : WebTest
{
    RemoteConfigs() { ResetConfig(); }
    void ResetConfig() { RemoteConfig::Create(config.emplace()); } // as after a start of the program
    const RemoteGameConfig& Server(int32_t id) { return config->GetServerConfig(id, /*isCreate=*/false); }
    // Returns "x" or "-" for attendance at each of the servers 3, 5 and 7, then "c" if server 3 has collections.
    std::string Switches()
    {
        std::string text;
        for (const int32_t id : {3, 5, 7})
            text += Server(id).IsAttendanceEnabled ? 'x' : '-';
        return text + (Server(3).IsCollectionEnabled ? "c" : "");
    }
    RecordedPreferences preferences;
    std::optional<RemoteConfig> config;
};
}

TEST_F(RemoteConfigs, ServerSettingsAreCachedForNextStart)
{
    config->Global.ReviveTime = 5;
    RunWithReply<ConfigService>(EncryptedReply(Settings));
    EXPECT_EQ(Switches(), "x-xc");
    EXPECT_EQ(&Server(5), &config->Global);
    EXPECT_NE(&Server(9), &config->Global) << "an unknown setting should create its servers, too";
    EXPECT_EQ(Server(3).ReviveTime, 120) << "this value should not be copied from the global one";

    OwnGameData data;
    EXPECT_FALSE(config->GetCurrentServer().IsAttendanceEnabled);
    data.SetGameServer(std::make_shared<GameServer>());
    data.GetGameServer()->InternalId = 7;
    EXPECT_TRUE(config->GetCurrentServer().IsAttendanceEnabled);

    for (const std::string& broken :
         {EncryptedReply("{}"),
          EncryptedReply(R"({"settings":[{"key":"Collection.IsEnabled","value":"yes","serverOverrides":null}]})"),
          std::string("<html>"), std::string(R"({"status":false,"encrypted":false,"data":null})")})
    {
        RunWithReply<ConfigService>(broken);
        ResetConfig();
        EXPECT_EQ(Switches(), "---");
        EXPECT_EQ(config->LoadCache(), Settings);
        EXPECT_EQ(Switches(), "x-xc");
    }
    RunWithReply<ConfigService>(R"({"status":true,"encrypted":false,"data":{"settings":[]}})");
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
    http.Answer(EncryptedReply(Settings));
    EXPECT_EQ(Switches(), "x-xc");
    EXPECT_EQ(Server(3).ChatTextLimit, 96); // the default: this setting isn't copied from the global ones
    EXPECT_EQ(Server(3).ReviveTime, 120);

    ResetConfig();
    fetch(
        R"({"mallEnabled":false,"linkHelp":"https://a","attackRange":0.5,"reviveTime":9,"chatRegex":["YSs=","?",7,"Yis="]})");
    EXPECT_FALSE(global.IsMallEnabled);
    EXPECT_EQ(fmt::format("{} {} {}", global.LinkHelp, global.AttackRange, global.ReviveTime), "https://a 0.5 9");
    EXPECT_THAT(global.ChatRegex, testing::ElementsAre("a+", "b+")); // sent as Base64; invalid ones are left out
    EXPECT_EQ(Switches(), "---");
    http.Fail("no connection");
    EXPECT_EQ(Switches(), "x-xc") << "the game server's last settings should be used";
    for (const std::string& useless :
         {std::string(R"({"status":true,"errorCode":5001,"encrypted":false,"data":{"settings":[]}})"),
          std::string(R"({"status":true,"encrypted":false,"data":null})"), EncryptedReply(R"({"settings":7})")})
    {
        ResetConfig();
        fetch("{}");
        http.Answer(useless);
        EXPECT_EQ(Switches(), "x-xc") << useless;
    }
}

TEST_F(RemoteConfigs, UnusableCachesAreEmptied)
{
    // Not encrypted; not an object; a setting without "serverOverrides".
    for (const std::string& cached :
         {std::string("no Base64"), Encrypted("[]"), Encrypted(R"({"settings":[{"key":"a","value":"b"}]})")})
    {
        RemoteConfig::SaveCache(cached);
        EXPECT_EQ(config->LoadCache(), "");
        EXPECT_EQ(Preferences::Get("RemoteConfigCache", "?"), "");
    }
}
