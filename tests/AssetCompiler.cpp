#include "assets/Assets.h"
#include "testing/Fakes.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::HasSubstr;

namespace
{
struct AssetCompiler : testing::Test
{
    // Answers what it prints.
    std::string Run(bool good = true)
    {
        const std::string program = std::filesystem::path(Assets::FolderBesideProgram()).parent_path() / "bin/assetc";
        const int result = std::system(fmt::format("'{}' '{}' '{}' >'{}' 2>&1", program, folder / "from", folder / "to", folder / "said").c_str());
        EXPECT_EQ(result == 0, good);
        return *Files::Read(folder / "said");
    }
    std::string Manifest() { return *Files::Read(folder / "to/manifest.txt"); }
    OwnFolder folder;
};
}

TEST_F(AssetCompiler, MakesOnlyWhatHasChanged)
{
    Files::Write(folder / "from/UI/Slot.xml", "<object name='Slot'/>");
    Files::Write(folder / "from/UI/Bag.xml", "<object name='Bag'>\n<use address='UI/Slot.xml'/></object>");
    Files::Write(folder / "from/icon/a.png", "pixels");
    Files::Write(folder / "from/README.md", "for people");
    EXPECT_THAT(Run(), HasSubstr("3 assets, 3 made"));
    EXPECT_EQ(Run(), "");

    ASSERT_TRUE(Assets::Init(folder / "to"));
    EXPECT_THAT(Manifest(), testing::StartsWith("UI/Bag.xml\ttemplate\tUI/Bag.xml\t57\t"));
    EXPECT_THAT(Manifest(), HasSubstr("\tdefault\tUI/Slot.xml\n")) << "what it needs";
    EXPECT_EQ(*Assets::LoadNow<std::string>("icon/a.png"), "pixels");

    const std::string before = Manifest();
    Files::Write(folder / "from/icon/a.png", "other pixels");
    Files::Write(folder / "from/UI/Bag.xml", "<object name='Bag'>\n<use></object>");
    EXPECT_THAT(Run(false), HasSubstr("UI/Bag.xml:2: "));
    EXPECT_EQ(Manifest(), before);
    EXPECT_EQ(Files::Read(folder / "to/icon/a.png"), "pixels") << "a failure changes nothing";

    std::filesystem::remove(folder / "from/UI/Bag.xml");
    EXPECT_THAT(Run(), HasSubstr("2 assets, 1 made"));
    EXPECT_FALSE(Files::Exists(folder / "to/UI/Bag.xml"));
}
