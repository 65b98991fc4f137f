#include "testing/Fakes.h"
#include "text/Encoding.h"

using namespace Platform;
using namespace Platform::Testing;

TEST(Devices, DeviceReportsOnlyWhatServersMayKnow)
{
    const RecordedPreferences preferences;
    EXPECT_EQ(Device::PlatformName(), "Android") << "unless the player's settings say otherwise";
    Preferences::Set("PlatformName", "Linux");
    EXPECT_EQ(Device::PlatformName(), "Linux");
    TakeEvents();

    const std::string id = Device::UniqueId().value();
    EXPECT_EQ(Device::UniqueId(), id);
    // Long enough to be unique; the packet has room for 64.
    EXPECT_TRUE(Length(id) > 15 && Length(id) <= 64) << id;
    EXPECT_EQ(Files::Read("/etc/machine-id").value_or("none").find(id), std::string::npos)
        << "the machine's own ID must not leave it";
    EXPECT_GE(Device::BatteryLevel(), -1);
    EXPECT_LE(Device::BatteryLevel(), 1);

    const std::pair<const char*, std::optional<std::string>> languages[] = {{"tr_TR.UTF-8", "Turkish"},
                                                                            {"en", "English"},
                                                                            {"de@euro", "German"},
                                                                            {"C.UTF-8", std::nullopt},
                                                                            {"xx_YY", std::nullopt}};
    const char* original = std::getenv("LC_ALL");
    const std::string originalLocale = original ? original : "";
    for (const auto& [variable, language] : languages)
    {
        setenv("LC_ALL", variable, 1);
        EXPECT_EQ(Device::Language(), language) << variable;
    }
    if (original)
        setenv("LC_ALL", originalLocale.c_str(), 1);
    else
        unsetenv("LC_ALL");
}
