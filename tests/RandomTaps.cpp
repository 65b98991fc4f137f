#include "testing/Fakes.h"
#include <cstdlib>
#include <fstream>
#include <random>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// Returns a script of random input, while the server opens and closes windows and NPCs talk to the player.
std::string RandomInput(uint32_t seed)
{
    constexpr const char* ServerCommands[] = {"ShowMeSafeboxPassword",
                                              "item_mall",
                                              "ShowOfflineShop",
                                              "cards open",
                                              "cards end",
                                              "OpenPrivateShop",
                                              "CloseSafebox",
                                              "ObserverMode 1",
                                              "ObserverMode 0",
                                              "timer_start 5",
                                              "cube close",
                                              "closeofflineshop"};
    // An NPC may have sent the player to another map: waits until it has loaded.
    constexpr const char* WaitForMap = "until 60 no CanvasLoading/PanelLoading\n";
    constexpr int NpcIds[] = {9001, 9002, 9003, 9005, 9007, 9010, 9011, 20016};
    std::mt19937 random(seed);
    const auto position = [&] { return fmt::format("{} {}", random() % 1280, random() % 720); };
    std::string script;
    for (int i = 0; i < 800; ++i)
    {
        const uint32_t percent = random() % 100;
        if (percent < 72)
            script += fmt::format("tap {}\n", position());
        else if (percent < 82)
            script += fmt::format("drag {} {} 0.{}\n", position(), position(), 1 + random() % 4);
        else if (percent < 92)
            script += "key Back\n";
        else if (percent < 96)
            script +=
                fmt::format("{}server command {}\n", WaitForMap, ServerCommands[random() % std::size(ServerCommands)]);
        else
            script += fmt::format("{}server click {}\n", WaitForMap, NpcIds[random() % std::size(NpcIds)]);
        if (random() % 2) script += fmt::format("step 0.{}\nwait 0.01\n", 1 + random() % 4);
    }
    return script;
}
}

// Plays with one seed, or with as many as CORVANE_SEEDS says.
TEST(RandomTaps, GameSurvivesRandomTaps)
{
    const char* seedCount = std::getenv("CORVANE_SEEDS");
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
    const std::string quest = *Files::Read("tests/playthroughs/quest.txt");
    const std::string enterWorld = quest.substr(0, quest.find("# The captain")); // its first part
    for (int seed = 1; seed <= (seedCount ? std::atoi(seedCount) : 1); ++seed)
    {
        const TemporaryFolder folder;
        std::ofstream(folder / "taps.txt") << enterWorld << RandomInput(uint32_t(seed));
        const std::string command =
            fmt::format("'{}' --offscreen --language en --seed {} --server local --data '{}' --script '{}' >'{}' 2>&1",
                        program, seed, folder.path, folder / "taps.txt", folder / "output");
        const int result = std::system(command.c_str());
        const std::string output = *Files::Read(folder / "output");
        constexpr size_t MaxShown = 200'000; // characters, from the end
        EXPECT_EQ(result, 0) << "seed " << seed << "\n"
                             << output.substr(output.size() - std::min(output.size(), MaxShown));
        EXPECT_THAT(output, testing::Not(testing::HasSubstr("Exception"))) << "seed " << seed;
    }
}
