#include "testing/Fakes.h"
#include "web/CloudConfig.h"

using namespace Platform;
using namespace Platform::Testing;

TEST(CloudConfigs, ValuesComeFromFileAndStayWhenItBreaks)
{
    const TemporaryFolder folder;
    RecordedFiles files;
    CapturedLog log;
    const struct
    {
        Lifetime Life;
    } owner;
    const auto fetch = [&] { // records the origin of the values
        const auto task = CloudConfig::Fetch(/*user=*/{}, /*app=*/{}, owner,
                                             [](ConfigOrigin origin) { RecordEvent(std::string(EnumName(origin))); });
        EXPECT_FALSE(task.Ended());
        Frames(1);
        EXPECT_TRUE(task.Ended());
    };
    const std::string path = Folders::Settings() + "/cloud-test.json";
    const auto initialised = CloudConfig::Init("test");
    const auto signedIn = CloudConfig::SignIn();
    Frames(1);
    EXPECT_TRUE(initialised.Ended() && signedIn.Ended() && CloudConfig::SignedIn());
    EXPECT_FALSE(CloudConfig::Reachable());

    fetch();
    EXPECT_EQ(TakeEvents(), "read:" + path + " Default");
    EXPECT_TRUE(CloudConfig::Get("mallEnabled", true));

    files.files[path] =
        R"({"mallEnabled": false, "chatTextLimit": 96, "attackRange": 0.5, "sensivity": 2, "linkHelp": "https://a", "chatRegex": ["YQ=="]})";
    fetch();
    EXPECT_TRUE(CloudConfig::Reachable());
    files.files[path] = "{";
    fetch();
    EXPECT_EQ(TakeEvents(), "read:" + path + " Remote read:" + path + " Cached");
    EXPECT_EQ(log.Take().size(), 1u) << "the broken file is reported once";

    EXPECT_FALSE(CloudConfig::Get("mallEnabled", true));
    EXPECT_EQ(CloudConfig::Get("chatTextLimit", 32), 96);
    EXPECT_EQ(CloudConfig::Get("attackRange", 0.2f), 0.5f);
    EXPECT_EQ(CloudConfig::Get("sensivity", 1.0f), 2);
    EXPECT_EQ(CloudConfig::Get("linkHelp", ""), "https://a");
    EXPECT_EQ(CloudConfig::GetJson("chatRegex", "[]"), R"(["YQ=="])");
    EXPECT_EQ(CloudConfig::Get("chatTextLimit", "default"), "default") << "a number is no text";

    CloudConfig::Use(R"({"chatTextLimit": 7})");
    fetch();
    EXPECT_EQ(TakeEvents(), "Remote") << "the file isn't read";
    EXPECT_EQ(CloudConfig::Get("chatTextLimit", 32), 7);
    CloudConfig::Use("");
}
