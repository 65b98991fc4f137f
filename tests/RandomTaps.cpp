#include "testing/Fakes.h"
#include <cstdlib>
#include <fstream>
#include <random>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// Returns a script of random input, while windows open and close.
std::string WildFingers(uint32_t seed)
{
    constexpr const char* Words[] = {"ShowMeSafeboxPassword",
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
    // An NPC may have led the player to another land.
    constexpr const char* Arrived = "until 60 no CanvasLoading/PanelLoading\n";
    constexpr int People[] = {9001, 9002, 9003, 9005, 9007, 9010, 9011, 20016};
    std::mt19937 random(seed);
    const auto place = [&] { return fmt::format("{} {}", random() % 1280, random() % 720); };
    std::string script;
    for (int i = 0; i < 800; ++i)
    {
        const uint32_t what = random() % 100;
        if (what < 72)
            script += fmt::format("tap {}\n", place());
        else if (what < 82)
            script += fmt::format("drag {} {} 0.{}\n", place(), place(), 1 + random() % 4);
        else if (what < 92)
            script += "key Back\n";
        else if (what < 96)
            script += fmt::format("{}server command {}\n", Arrived, Words[random() % std::size(Words)]);
        else
            script += fmt::format("{}server click {}\n", Arrived, People[random() % std::size(People)]);
        if (random() % 2) script += fmt::format("step 0.{}\nwait 0.01\n", 1 + random() % 4);
    }
    return script;
}
}

// Plays one seed, or as many as CORVANE_SEEDS says.
TEST(RandomTaps, GameSurvivesRandomTaps)
{
    const char* wanted = std::getenv("CORVANE_SEEDS");
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client",
                      road = *Files::Read("tests/roads/quest.txt");
    for (int seed = 1; seed <= (wanted ? std::atoi(wanted) : 1); ++seed)
    {
        const TemporaryFolder folder;
        std::ofstream(folder / "taps.txt") << road.substr(0, road.find("# The captain")) << WildFingers(uint32_t(seed));
        const std::string command =
            fmt::format("'{}' --offscreen --language en --seed {} --server local --data '{}' --script '{}' >'{}' 2>&1",
                        program, seed, folder.path, folder / "taps.txt", folder / "said");
        const int result = std::system(command.c_str());
        const std::string said = *Files::Read(folder / "said");
        EXPECT_EQ(result, 0) << "seed " << seed << "\n"
                             << said.substr(said.size() - std::min<size_t>(said.size(), 200'000));
        EXPECT_THAT(said, testing::Not(testing::HasSubstr("Exception"))) << "seed " << seed;
    }
}
