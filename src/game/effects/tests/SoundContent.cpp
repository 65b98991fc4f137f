#include "assets/Assets.h"
#include "assets/Edition.h"
#include "machine/Files.h"
#include "testing/Testing.h"
#include <filesystem>

using namespace Platform;

namespace
{
// Returns all text that may name a sound: the built races, projectiles, templates and scenes, and the source code.
std::string WhoPlays()
{
    std::string all;
    for (const AssetEntry& entry : Edition::Now().List().All())
        if (entry.kind == "race" || entry.kind == "fly" || entry.kind == "template" ||
            entry.address.ends_with(SceneExtension))
            all += Files::Read(fmt::format("{}/{}", Assets::FolderBesideProgram(), entry.file)).value_or("");
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src"))
        if ((entry.path().extension() == ".cpp" || entry.path().extension() == ".h") &&
            entry.path().string().find("/tests/") == std::string::npos)
            all += Files::Read(entry.path().string()).value_or("");
    return all;
}

// Returns the word from which the code builds an address: "flesh" of sound/hit-flesh-2.ogg, "press" of
// sounds/press3.ogg.
std::string WordOf(std::string_view address)
{
    std::string word = std::filesystem::path(address).stem();
    if (word.starts_with("map_")) return word;
    while (std::isdigit(uint8_t(word.back())) || word.back() == '-')
        word.pop_back();
    return word.substr(word.starts_with("hit-") ? 4 : 0);
}
}

TEST(SoundContent, EachSoundIsUsedAndEachLandHasMusic)
{
    Assets::Init();
    const std::string all = WhoPlays();
    for (const AssetEntry& entry : Edition::Now().List().All())
    {
        const std::string address(entry.address);
        const bool isPutTogether = !address.starts_with("sound/") || address.starts_with("sound/hit-");
        if (entry.kind == "sound")
            EXPECT_TRUE(all.find(address) != std::string::npos ||
                        (isPutTogether && all.find('"' + WordOf(address) + '"') != std::string::npos))
                << address;
        if (entry.kind == "landscape")
            EXPECT_EQ(Assets::KindOf(fmt::format("bgm/{}.mp3", std::filesystem::path(address).stem().string())),
                      "sound")
                << address;
    }
}
