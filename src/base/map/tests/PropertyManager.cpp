#include "map/PropertyManager.h"
#include "testing/Testing.h"
#include <filesystem>
#include <fstream>

using namespace VuriZaz;
using namespace Platform::Testing;

TEST(PropertyFiles, LoaderReadsFolderOnceInOrderOfKinds)
{
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "property";
    std::filesystem::create_directories(folder / "inner");
    const auto write = [&](const char* name, const std::string& text) { std::ofstream(folder / name) << text; };
    write("inner/b.pr", "DPRT\r\n"
                        "-7\r\n"
                        "Name \"abc\"\r\n"
                        "Title  'x y'\r\n"
                        "Name \"repeated\"\r\n"
                        "NoValue \"\r\n"
                        "= 'no key'\r\n");
    write("a.prt", "DPRT\n-7\nName \"repeated ID\"\n");
    write("c.prt", "DPRT\nseven\n");
    write("d.prt", "DPRT\n8\n");
    write("a.pre", "DPRT \n9\n"); // the space makes it another kind of file, which ends the reading
    write("a.prd", "DPRT\n10\n");
    CapturedLog log;
    PropertyLoader loader;
    loader.Load(folder.string());
    ASSERT_TRUE(loader.Get(-7) && loader.Get(8));
    EXPECT_THAT(loader.Get(-7)->Values,
                testing::ElementsAre(testing::Pair("Name", "abc"), testing::Pair("Title", "x y")));
    EXPECT_FALSE(loader.Get(9) || loader.Get(10));
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("\"seven\" is no number")));
    std::filesystem::remove_all(folder);
    loader.Load(folder.string());
    EXPECT_TRUE(loader.Get(8)) << "loaded properties stay";
}
