#include "assets/AssetCatalogue.h"
#include "assets/Assets.h"
#include "machine/Files.h"
#include "testing/Testing.h"
#include <filesystem>

using namespace Platform;

namespace
{
// Returns everything that may name a sound, as one text: the built races, projectiles, templates and scenes, and the
// source code.
std::string ReadAllUsers()
{
    std::string text;
    for (const AssetEntry& entry : AssetCatalogue::Current().List().All())
        if (entry.kind == "race" || entry.kind == "fly" || entry.kind == "template" ||
            entry.address.ends_with(SceneExtension))
            text += Files::Read(fmt::format("{}/{}", Assets::FolderBesideProgram(), entry.file)).value_or("");
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src"))
        if ((entry.path().extension() == ".cpp" || entry.path().extension() == ".h") &&
            entry.path().string().find("/tests/") == std::string::npos)
            text += Files::Read(entry.path().string()).value_or("");
    return text;
}

// Some addresses are composed in the code. Returns the part that the code contains: "flesh" of sound/hit-flesh-2.ogg,
// "press" of sounds/press3.ogg.
std::string NameInCode(std::string_view address)
{
    constexpr std::string_view HitPrefix = "hit-";
    std::string name = std::filesystem::path(address).stem();
    if (name.starts_with("map_")) return name; // music of a land, whose name may end with digits
    while (std::isdigit(uint8_t(name.back())) || name.back() == '-')
        name.pop_back();
    return name.starts_with(HitPrefix) ? name.substr(HitPrefix.size()) : name;
}
}

TEST(SoundContent, EachSoundIsUsedAndEachLandHasMusic)
{
    Assets::Init();
    const std::string users = ReadAllUsers();
    for (const AssetEntry& entry : AssetCatalogue::Current().List().All())
    {
        const std::string address(entry.address);
        if (entry.kind == "sound")
        {
            const bool isComposed = !address.starts_with("sound/") || address.starts_with("sound/hit-");
            const bool isUsed = users.find(address) != std::string::npos ||
                                (isComposed && users.find('"' + NameInCode(address) + '"') != std::string::npos);
            EXPECT_TRUE(isUsed) << address;
        }
        if (entry.kind == "landscape")
        {
            const std::string music = fmt::format("bgm/{}.mp3", std::filesystem::path(address).stem().string());
            EXPECT_EQ(Assets::KindOf(music), "sound") << address;
        }
    }
}
