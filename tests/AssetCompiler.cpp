#include "assets/Assets.h"
#include "testing/Fakes.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::HasSubstr;

namespace
{
struct AssetCompiler : testing::Test
{
    // Runs the compiler on the folder "from" and returns its output.
    std::string Run(const char* from = "from") { return RunAndExpect(true, from); }
    std::string RunAndFail() { return RunAndExpect(false, "from"); }
    std::string RunAndExpect(bool success, const char* from)
    {
        const std::string program = std::filesystem::path(Assets::FolderBesideProgram()).parent_path() / "bin/assetc";
        const int result = std::system(
            fmt::format("'{}' '{}' '{}' >'{}' 2>&1", program, folder / from, folder / "to", folder / "output").c_str());
        EXPECT_EQ(result == 0, success);
        return *Files::Read(folder / "output");
    }
    std::string Manifest() { return *Files::Read(folder / "to/manifest.txt"); }
    TemporaryFolder folder;
};
}

TEST_F(AssetCompiler, CompilerMakesOnlyChangedAssets)
{
    Files::Write(folder / "from/UI/Slot.xml", "<object name='Slot'/>");
    Files::Write(folder / "from/UI/Bag.xml", "<object name='Bag'>\n<use address='UI/Slot.xml'/></object>");
    Files::Write(folder / "from/icon/a.png", "pixels");
    Files::Write(folder / "from/README.md", "for people");
    EXPECT_THAT(Run(), HasSubstr("3 assets, 3 made"));
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(Run("to/../from"), "") << "another path to the same files";

    ASSERT_TRUE(Assets::Init(folder / "to"));
    // For the columns see AssetEntry: the file has 57 bytes, and the last column lists the templates that it uses.
    EXPECT_THAT(Manifest(), testing::StartsWith("UI/Bag.xml\ttemplate\tUI/Bag.xml\t57\t"));
    EXPECT_THAT(Manifest(), HasSubstr("\tdefault\tUI/Slot.xml\n")) << "must list the template that it uses";
    EXPECT_EQ(*Assets::LoadNow<std::string>("icon/a.png"), "pixels");

    const std::string before = Manifest();
    Files::Write(folder / "from/icon/a.png", "other pixels");
    Files::Write(folder / "from/UI/Bag.xml", "<object name='Bag'>\n<use></object>");
    EXPECT_THAT(RunAndFail(), HasSubstr("UI/Bag.xml:2: "));
    EXPECT_EQ(Manifest(), before);
    EXPECT_EQ(Files::Read(folder / "to/icon/a.png"), "pixels") << "a failure changes nothing";

    std::filesystem::remove(folder / "from/UI/Bag.xml");
    EXPECT_THAT(Run(), HasSubstr("2 assets, 1 made"));
    EXPECT_FALSE(Files::Exists(folder / "to/UI/Bag.xml"));
}

TEST_F(AssetCompiler, CompilerReportsMissingFolder) { EXPECT_THAT(RunAndFail(), HasSubstr("No such file")); }

TEST_F(AssetCompiler, NewIconSetIsDrawnAgain)
{
    const auto writeShape = [&](const char* path) {
        Files::Write(folder / "node_modules/@iconify-json/game-icons/icons.json",
                     fmt::format(R"({{"icons": {{"box": {{"body": "<path d=\"{}\"/>"}}}}}})", path));
    };
    writeShape("M9 9H90V90H9z"); // a square
    Files::Write(folder / "from/icons/shapes.txt", "");
    Files::Write(folder / "from/icons/items.txt", "icon/box.png box\n");
    Files::Write(folder / "from/theme/tokens.xml", "<tokens/>");
    EXPECT_THAT(Run(), HasSubstr("2 assets, 2 made"));
    writeShape("M9 9H400V400H9z");
    EXPECT_THAT(Run(), HasSubstr("2 assets, 1 made"));
}

TEST_F(AssetCompiler, CompilerChecksMapsAndAtlasTable)
{
    const auto writeAtlas = [&](const std::string& rows) {
        Files::Write(folder / "from/tables/AtlasInfo.csv", "name,MapName,BaseX,BaseY,SizeX,SizeY\n" + rows);
    };
    const auto writeMap = [&](const std::string& lines) {
        Files::Write(folder / "from/maps/map_wood.txt", "map seed=2\n" + lines);
    };
    const auto expectError = [&](const char* error) { EXPECT_THAT(RunAndFail(), HasSubstr(error)); };
    writeMap("ground height=20\ncottage 100 100\nplace 60 60 name=square\n");
    writeAtlas("Moor,map_moor,0,0,1,1\n");
    expectError("map_wood.txt: AtlasInfo.csv has no row for it");
    writeAtlas("Wood,ruvek2_map_wood,0,0,1,1\nMoor,map_moor,256,0,1,1\n"); // tables may have this prefix
    expectError("AtlasInfo.csv:3: there is no maps/map_moor.txt");
    writeAtlas("Wood,map_wood,0,0,2,1\nMoor,map_moor,256,0,1,1\n");
    expectError("AtlasInfo.csv:3: map_moor lies over map_wood");
    writeAtlas("Wood,map_wood,0,0,16,16\n");
    expectError("AtlasInfo.csv:2: a map has 1 to 255 sectors");

    writeAtlas("Wood,map_wood,0,0,1,1\n");
    writeMap("ground height=20\ncotage 100 100\n");
    expectError("map_wood.txt: line 3: no shape is called \"cotage\"");
    writeMap("row 40 40 70 40 of=stonewall\nrow 55 30 55 60 of=fence\n");
    expectError("map_wood.txt: line 3: fence runs through the stonewall of line 2");
    writeMap("row 40 40 70 40 of=stonewall\nrow 55 40 55 60 of=fence\n");
    expectError("map_wood.txt: line 3: an end of this fence sticks in the wall of line 2");
    writeMap("row 40 40 70 40 of=stonewall\nrow 55 40.5 55 60 of=fence\ncottage 100 100\nplace 60 60 name=square\n"
             "place 100 100 name=hall\n");
    // The fence, which now ends before the wall, is no mistake any more; the place inside a house is the next one.
    expectError("map_wood.txt: line 6: place hall");
}
