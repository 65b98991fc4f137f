#include "assets/Assets.h"
#include "testing/Fakes.h"
#include <fstream>
#include <random>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
const auto HasNoErrors = testing::Not(testing::AnyOf(testing::HasSubstr("Error"), testing::HasSubstr("Exception")));

struct Gallery : testing::Test
{
    // Runs the program and returns its output, which lists what has failed.
    std::string Run(const std::string& arguments)
    {
        const std::string program = std::filesystem::path(Assets::FolderBesideProgram()).parent_path() / "bin/gallery";
        const int result = std::system(
            fmt::format("'{}' --data '{}' {} >'{}' 2>&1", program, folder / "data", arguments, folder / "output")
                .c_str());
        EXPECT_EQ(result, 0);
        return *Files::Read(folder / "output");
    }
    TemporaryFolder folder;
};
}

// The parameter chooses one of 20 combinations of a screen size and a language.
struct EveryScreen : Gallery, testing::WithParamInterface<int>
{
};
TEST_P(EveryScreen, PagesFitOnScreen) { EXPECT_EQ(Run(fmt::format("--check --part {}", GetParam())), ""); }
INSTANTIATE_TEST_SUITE_P(Part, EveryScreen, testing::Range(1, 21));

struct PlayingView : EveryScreen
{
};
TEST_P(PlayingView, HudWidgetsFit)
{
    // Faults are lines such as "hud at 1280x720 in en: ...". The game on this page may log others.
    EXPECT_THAT(Run(fmt::format("--check --page hud --part {}", GetParam())),
                testing::Not(testing::HasSubstr("hud at ")));
}
// A small screen, a phone, a tablet, Arabic and German.
INSTANTIATE_TEST_SUITE_P(Part, PlayingView, testing::Values(1, 3, 4, 5, 7));

// ---- playing by script
TEST_F(Gallery, BagWorksWithServer)
{
    EXPECT_EQ(Run("--page items --offscreen --seed 1 --script tests/gallery/items.txt"), "");
}
TEST_F(Gallery, CharacterWorksWithServer)
{
    EXPECT_EQ(Run("--page character --offscreen --seed 1 --script tests/gallery/character.txt"), "");
}
TEST_F(Gallery, ActionBarAcceptsDrags)
{
    EXPECT_EQ(Run("--page action-bar --offscreen --seed 1 --script tests/gallery/action-bar.txt"), "");
}

TEST_F(Gallery, WorldScriptsRunWithoutErrors)
{
    for (const auto& [page, script] : {std::pair{"world newcomer", "world"}, {"hud", "hud"}})
        EXPECT_THAT(Run(fmt::format("--page '{}' --offscreen --seed 1 --script tests/gallery/{}.txt", page, script)),
                    HasNoErrors);
}

// ---- random input. Positions are pixels on a screen of 1280 x 720
namespace
{
std::string RandomPosition(std::mt19937& random) { return fmt::format("{} {}", random() % 1280, random() % 720); }
}

// The server of the page answers late. In the end, the client has to show the same items as the server has.
TEST_F(Gallery, BagMatchesServerAfterRandomTaps)
{
    std::mt19937 random(17);
    const auto position = [&] { // three of five are in the bag
        return random() % 5 < 3 ? fmt::format("{} {}", 866 + random() % 384, 105 + random() % 384)
                                : RandomPosition(random);
    };
    std::string script = "until 20 PanelInventory/Window\nstep 0.3\n";
    for (int i = 0; i < 1000; ++i)
    {
        script += random() % 3 ? fmt::format("tap {}\n", position())
                               : fmt::format("drag {} {} 0.{}\n", position(), position(), 1 + random() % 6);
        script += fmt::format("step 0.{}\nwait 0.002\n", random() % 5);
        // Leaves a window that covers everything, and opens the first page of the bag again.
        if (i % 25 == 24) script += "key Back\ntap 115 604\ntap 894 527\n";
    }
    std::ofstream(folder / "taps.txt") << script << "until 20 Items/Same\n";
    EXPECT_EQ(Run(fmt::format("--page 'items slow' --offscreen --seed 1 --script '{}'", folder / "taps.txt")), "");
}

TEST_F(Gallery, WorldSurvivesRandomTapsAndKeys)
{
    std::mt19937 random(19);
    constexpr const char* Keys[] = {"W", "A", "S", "D", "Space", "D1", "D2", "H", "Back", "Enter", "Tab"};
    std::string script = "until 60 Story/in peace\n"; // the page shows this once the player is in the safe village
    for (int i = 0; i < 500; ++i)
    {
        if (const uint32_t kind = random() % 5; kind < 3)
            script += fmt::format("tap {}\n", RandomPosition(random));
        else if (kind == 3)
            script +=
                fmt::format("drag {} {} 0.{}\n", RandomPosition(random), RandomPosition(random), 1 + random() % 4);
        else
            script += fmt::format("key {}\n", Keys[random() % std::size(Keys)]);
        if (i % 10 == 9) script += "step 0.3\nwait 0.01\n";
    }
    std::ofstream(folder / "taps.txt") << script;
    std::istringstream output(
        Run(fmt::format("--page 'world newcomer' --offscreen --seed 1 --script '{}'", folder / "taps.txt")));
    for (std::string line; std::getline(output, line);)
        if (line.find("ApiServerCommand") == line.npos) // the page has no web services
            EXPECT_THAT(line, HasNoErrors);
}

TEST_F(Gallery, CharacterMatchesServerAfterRandomTaps)
{
    std::mt19937 random(18);
    // Positions of buttons: those of the windows, the quick bar and its pages.
    constexpr const char* Buttons[] = {"115 604", "321 604", "115 668", "321 668", "1060 404", "1023 620", "1043 540"};
    std::string script = "until 30 CharacterPlay/Same\nstep 0.3\n";
    for (int i = 0; i < 1000; ++i)
    {
        script +=
            fmt::format("tap {}\n", random() % 3 ? RandomPosition(random) : Buttons[random() % std::size(Buttons)]);
        script += fmt::format("step 0.{}\nwait 0.002\n", random() % 5);
        if (i % 15 == 14) script += "key Back\n";
    }
    std::ofstream(folder / "taps.txt") << script << "until 20 CharacterPlay/Same\n";
    EXPECT_EQ(Run(fmt::format("--page 'character slow' --offscreen --seed 1 --script '{}'", folder / "taps.txt")), "");
}

// ---- pictures and texts
TEST_F(Gallery, SamePageGivesSamePicture)
{
    Run(fmt::format("--page widgets --picture '{}' --dump '{}'", folder / "a.png", folder / "a.txt"));
    Run(fmt::format("--page widgets --picture '{}'", folder / "b.png"));
    EXPECT_TRUE(*Files::Read(folder / "a.png") == *Files::Read(folder / "b.png"));
    EXPECT_THAT(
        *Files::Read(folder / "a.txt"),
        testing::HasSubstr(
            R"({"path":"Canvas/Widgets/Focused","rectangle":[452,564,380,56],"shown":true,"interactable":true})"));
}

TEST_F(Gallery, TextsPageShowsAllLanguages)
{
    Run(fmt::format("--page texts --dump '{}'", folder / "texts.txt"));
    const std::string texts = *Files::Read(folder / "texts.txt");
    for (const char* text : {"1d 1h 1m1s", "Ilveth: 1250 altın (%12.35)", "Новое умение: Аура клинка.", "ﺍﻟﻌﺮﺑﻴﺔ"})
        EXPECT_THAT(texts, testing::HasSubstr(text));
}
