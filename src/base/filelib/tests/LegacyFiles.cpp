#include "filelib/Crc32.h"
#include "filelib/DXTypesHelper.h"
#include "filelib/DictionaryHelper.h"
#include "filelib/FileManager.h"
#include "filelib/MatrixHelper.h"
#include "filelib/ResourceManager.h"
#include "filelib/TextFileDeserializer.h"
#include "machine/Files.h"
#include "text/Crypto.h"
#include <glm/gtc/epsilon.hpp>
#include <gtest/gtest.h>

using namespace VuriZaz;

namespace
{
// Every file has the same text, except missing.txt, which doesn't exist.
struct OneFile : FileStore
{
    std::optional<std::string> Read(const std::string& path) override
    {
        reads++;
        return path.ends_with("missing.txt") ? std::nullopt : std::optional(text);
    }
    std::string text;
    int reads = 0;
};

bool Near(glm::vec3 a, glm::vec3 b) { return glm::all(glm::epsilonEqual(a, b, 1e-5f)); }
bool Near(glm::quat a, glm::quat b) // a quaternion and its negative are the same rotation
{
    return std::abs(glm::dot(a, b)) > 0.99999f;
}
}

TEST(LegacyFiles, PathsBecomeAddresses)
{
    const struct
    {
        const char *path, *address;
        bool removeExtension = false;
    } rows[] = {
        {"D:\\Dalvenn Work\\Effect\\Hit\\Blow_01.MDE", "effect/hit/blow_01_effect.mde"},
        {"d:/dalvenn work/monster/wolf/wolf.gr2", "monster/wolf/wolf.gr2"},
        {"d:/dalvenn work/a/d:/dalvenn work/b", "a/b"},
        {"Assets/_Art/ui/icon.DDS", "ui/icon.png"},
        {"icon/item/00010.tga", "icon/item/00010.tga"},
        {"Icon\\Item\\A.tga", "icon\\item\\a.tga"}, // backslashes are only replaced after a known folder
        {"fx/hit.mde", "fx/hit_effect.mde"},
        {"fx/hit_effect.mde", "fx/hit_effect.mde"},
        {"fx/a.mdatr", "fx/a_collider.mdatr"},
        {"fx/a.mdatr", "fx/a_collider", true},
        {"fx/xdds/a.dds", "fx/.png/a.png"}, // the dot of ".dds" stands for any character, in stored addresses, too
        {"fx/a.c++", "fx/a", true},         // extensions are no regular expressions
        {"fx/a.(1", "fx/a", true},
        {"fx.d/a", "fx.d/a", true},
        {"", ""},
    };
    for (const auto& row : rows)
    {
        EXPECT_EQ(FileManager::GetTrustPath(row.path, row.removeExtension), row.address) << row.path;
    }
    // The flags are: trusted, removeExtension, dataPath, and for art also removeAssetPath.
    EXPECT_EQ(FileManager::GetArtPath("d:/dalvenn work/monster/wolf/wolf.gr2", true, false, false, true),
              "monster/wolf/wolf.model");
    EXPECT_EQ(FileManager::GetOriginalArtPath("a.b", false, false, true, false),
              Files::CacheFolder() + "/_ArtOriginal/a.b");
    EXPECT_EQ(FileManager::GetDevPath("a", false, false, false) + FileManager::GetDataPath("b", false, false, false),
              "Assets/_Dev/aAssets/_Data/b");
    EXPECT_EQ(FileManager::GetArtPath("X.dds", false, true, false, false), "Assets/_Art/x");
    EXPECT_EQ(FileManager::GetTrustResourcePath("d:/dalvenn work/a.dds", false, true), "Assets/_Art/a.png");
    EXPECT_EQ(FileManager::GetTrustResourcePath("a.dds", false, false), Files::CacheFolder() + "/_Art/a.png");
}

TEST(LegacyFiles, GettersReadOneKey)
{
    const auto root = TextScript::Parse("Text \"a\"\nTwo 1 2\nCut 7.9\nBelow -7.9\nHuge 1" + std::string(12, '0') +
                                        "\nPosition 1 2 3\nRotation 0.1 0.2 0.3 0.9");
    const auto* group = root.DictionaryValue();
    // Sets a field that has the value `old`. Returns whether the key was found, and the field's new value.
    const auto set = [](const auto* from, std::string_view key, auto old) {
        const bool isFound = DictionaryHelper::Set(from, key, old);
        return std::pair(isFound, old);
    };
    const std::string oldText = "old";
    const glm::quat oldRotation(5, 5, 5, 5);

    EXPECT_EQ(set(group, "TEXT", oldText), std::pair(true, std::string("a")));
    EXPECT_EQ(set(group, "Text", 5.0f), std::pair(true, 0.0f)) << "a text is no number";
    EXPECT_EQ(set(group, "Two", 5.0f), std::pair(true, 0.0f)) << "two values are no number";
    EXPECT_EQ(set(group, "Cut", 5), std::pair(true, 7));
    EXPECT_EQ(set(group, "Below", 5), std::pair(true, -7));
    EXPECT_EQ(set(group, "Huge", 5), std::pair(true, INT32_MAX));
    EXPECT_EQ(set(group, "Below", false), std::pair(true, true));
    EXPECT_EQ(set(group, "Position", glm::vec3()), std::pair(true, glm::vec3(1, 2, 3)));
    EXPECT_EQ(set(group, "Rotation", oldRotation), std::pair(true, glm::quat(0.9f, -0.1f, -0.3f, -0.2f)))
        << "rotations are always converted to the axes of the scene";
    EXPECT_THROW(set(group, "Two", glm::vec3()), std::out_of_range);
    glm::vec3 converted;
    EXPECT_TRUE(DictionaryHelper::Set(group, "Position", converted, true));
    EXPECT_EQ(converted, glm::vec3(1, 3, 2));

    EXPECT_EQ(set(group, "Missing", oldText), std::pair(false, std::string()));
    EXPECT_EQ(set(group, "Missing", oldRotation), std::pair(false, glm::quat(1, 0, 0, 0)));
    EXPECT_EQ(set(static_cast<const TextScript::Dictionary*>(nullptr), "Cut", 5), std::pair(false, 0));
    int32_t unchanged = 5;
    EXPECT_FALSE(DictionaryHelper::ExistsSet(group, "Missing", unchanged));
    EXPECT_EQ(unchanged, 5);
}

namespace
{
struct Pair
{
    static void Fields(auto& self, auto&& field)
    {
        field("A", self.a);
        field("B", self.b);
    }
    float a = 0, b = 0;
};
struct Line
{
    static void Fields(auto& self, auto&& field)
    {
        field("Number", self.number);
        field("Pair", self.pair);
        field("Text", self.text);
    }
    int32_t number = 0;
    Pair pair;
    std::string text;
};
struct Sheet : TextFileData
{
    static void Fields(auto& self, auto&& field)
    {
        field("Number", self.number);
        field("Flag", self.flag);
        field("Text", self.text);
        field("Line", self.line);
        field("Lines", self.lines);
        field("Events", self.groups);
        field("Numbers", self.numbers);
        field("Counts", self.counts);
    }
    void OnDeserialized(const TextScript::Value& root) override { keys = root.DictionaryValue()->Size(); }
    int32_t number = 0;
    bool flag = false;
    std::string text = "old";
    Line line;
    std::vector<Line> lines;
    std::vector<Pair> groups;
    std::vector<float> numbers;
    std::vector<int32_t> counts;
    size_t keys = 0;
};
}

TEST(LegacyFiles, DeserializerFillsObjects)
{
    OneFile disk;
    Files::Use(disk);
    disk.text = R"(number 2.5
Flag 1
Text "a" "b"
Line 1 2 3
List Lines
{
    4 5 6 "x"
    7
}
Group Events
{
    B 8
}
Group Events
{
    A 9
}
List Numbers
{
    1
    2
})";
    const auto sheet = TextFileDeserializer::Deserialize<Sheet>(TextFileLoader("folder/sheet.txt"));
    EXPECT_EQ(sheet.LoadedFileName, "sheet.txt");
    EXPECT_EQ(sheet.keys, 7u);
    EXPECT_EQ(sheet.number, 2); // rounds half to even
    EXPECT_FALSE(sheet.flag);   // a flag isn't read by its key, only from a line of values
    EXPECT_EQ(sheet.text, "old");
    EXPECT_TRUE(sheet.line.number == 1 && sheet.line.pair.a == 2 && sheet.line.pair.b == 3);
    ASSERT_EQ(sheet.lines.size(), 2u);
    EXPECT_TRUE(sheet.lines[0].pair.b == 6 && sheet.lines[0].text == "x" && sheet.lines[1].number == 7);
    ASSERT_EQ(sheet.groups.size(), 2u);
    EXPECT_TRUE(sheet.groups[0].b == 8 && sheet.groups[1].a == 9);
    EXPECT_EQ(sheet.numbers, (std::vector<float>{1, 2}));

    disk.text = "Group Number\n{\n}\nGroup Text\n{\n}\nCounts 1.5 2.5";
    const auto groups = TextFileDeserializer::Deserialize<Sheet>(TextFileLoader("sheet.txt"));
    EXPECT_TRUE(groups.number == 0 && groups.text == "old") << "a group is no value";
    EXPECT_EQ(groups.counts, (std::vector{2, 2}));

    disk.text = "Number \"x\"";
    EXPECT_THROW(TextFileDeserializer::Deserialize<Sheet>(TextFileLoader("sheet.txt")), std::invalid_argument);
    EXPECT_THROW(TextFileLoader("missing.txt"), std::runtime_error);
    Files::UseMachine();
}

TEST(LegacyFiles, MatricesAreDecomposed)
{
    // Decompose() makes all three scales negative; half a turn around z then restores the signs of x and y.
    const glm::mat3 mirrored(2, 0, 0, 0, 3, 0, 0, 0, -4);
    const auto parts = MatrixHelper::Decompose(glm::mat4(mirrored));
    EXPECT_EQ(parts.scale, glm::vec3(-2, -3, -4));
    EXPECT_TRUE(Near(parts.rotation, glm::quat(0, 0, 0, 1)));

    const auto sheared = MatrixHelper::DecomposeRotationScale(mirrored, 0);
    ASSERT_TRUE(sheared);
    EXPECT_EQ(sheared->scale, glm::vec3(2, 3, -4));
    EXPECT_EQ(sheared->rotation, glm::mat3(1));
    EXPECT_FALSE(MatrixHelper::DecomposeRotationScale(glm::mat3(1, 0, 0, 0, 0, 0, 0, 0, 1), 0));
    EXPECT_EQ(MatrixHelper::Decompose(glm::mat4(0)).rotation, glm::quat(1, 0, 0, 0));

    glm::mat4 withBottomRow(1);
    withBottomRow[0][3] = 3;
    // The length of a whole column, with its number in the bottom row.
    EXPECT_FLOAT_EQ(MatrixHelper::ExtractScaleFromMatrix(withBottomRow).x, std::sqrt(1.0f + 3 * 3));

    const glm::quat rotation = glm::normalize(glm::quat(0.3f, 0.5f, -0.2f, 0.7f));
    const glm::mat4 whole = MatrixHelper::ComposeLocalMatrix({1, 2, 3}, rotation, glm::mat4(glm::mat3(2.0f)));
    EXPECT_TRUE(Near(MatrixHelper::ExtractTranslationFromMatrix(whole), {1, 2, 3}));
    EXPECT_TRUE(Near(MatrixHelper::ExtractRotationFromMatrix(whole), rotation));
    EXPECT_TRUE(Near(MatrixHelper::Decompose(whole).rotation, rotation));
    EXPECT_TRUE(Near(MatrixHelper::Decompose(whole).scale, glm::vec3(2)));
}

TEST(LegacyFiles, HelpersFindLineDistancesAndArcs)
{
    EXPECT_EQ(MatrixHelper::SquareDistanceBetweenLinesegmentAndPoint({0, 0, 0}, {2, 0, 0}, {1, 3, 0}), 9);
    EXPECT_EQ(MatrixHelper::SquareDistanceBetweenLinesegmentAndPoint({0, 0, 0}, {2, 0, 0}, {5, 4, 0}), 25);
    EXPECT_EQ(MatrixHelper::SquareDistanceBetweenLinesegmentAndPoint({1, 1, 1}, {1, 1, 1}, {1, 3, 1}), 4);
    const glm::vec3 directions[] = {{0, -1, 0}, {0, 1, 0},       {1, 0, 0},        {0, 0, 1},
                                    {0, 0, -1}, {0.6f, 0, 0.8f}, {-0.6f, 0, -0.8f}};
    for (const glm::vec3 from : directions)
        for (const glm::vec3 to : directions)
            EXPECT_TRUE(Near(MatrixHelper::SafeRotationNormalizedArc(from, to) * from, to));
}

TEST(LegacyFiles, DrawingSettingsAreConverted)
{
    using namespace DXTypesHelper;
    EXPECT_EQ(D3DBlendToBlendMode(0), BlendMode::One);
    EXPECT_EQ(D3DBlendToBlendMode(D3DBLEND_ZERO), BlendMode::Zero);
    EXPECT_EQ(D3DBlendToBlendMode(D3DBLEND_INVSRCALPHA), BlendMode::OneMinusSrcAlpha);
    EXPECT_EQ(D3DBlendToBlendMode(D3DBLEND_SRCALPHASAT), BlendMode::SrcAlphaSaturate);
    EXPECT_EQ(D3DBlendToBlendMode(D3DBLEND_INVSRCCOLOR2), BlendMode::One);
    EXPECT_EQ(D3DColorOpToColorMode(D3DTOP_DISABLE), 0);
    EXPECT_EQ(D3DColorOpToColorMode(D3DTOP_SUBTRACT), 2);
    EXPECT_EQ(int(D3DTOP_LERP), 26) << "the numbers are those of Direct3D";
}

namespace
{
struct TextResource : Resource
{
    using Resource::Resource;
    bool OnLoad(const std::optional<std::string>& bytes) override { return (text = bytes).has_value(); }
    void OnClear() override { text.reset(); }
    bool IsEmpty() const override { return !text; }
    std::optional<std::string> text;
};
}

TEST(LegacyFiles, ResourcesAreReadWhenNeeded)
{
    OneFile disk;
    Files::Use(disk);
    ResourceManager manager;
    for (const char* extension : {".txt", ".mdatr", ".png"})
        manager.RegisterResourceFunction(extension,
                                         [](const std::string& name) { return std::make_unique<TextResource>(name); });

    auto* resource = manager.GetResource<TextResource>("a.txt");
    EXPECT_EQ(manager.GetResource("a.txt"), resource);
    EXPECT_EQ(manager.GetResource("a.wav"), nullptr);
    EXPECT_EQ(disk.reads, 0);
    {
        const ResourceRef<TextResource> first = resource;
        const ResourceRef<TextResource> second = first; // NOLINT(performance-unnecessary-copy-initialization)
        EXPECT_EQ(resource->GetReferenceCount(), 2);
        EXPECT_EQ(disk.reads, 1);
    }
    EXPECT_EQ(resource->GetReferenceCount(), 0);
    EXPECT_TRUE(resource->text) << "the contents should stay in memory";
    EXPECT_EQ(ResourceRef(manager.GetResource("missing.txt"))->State(), EState::STATE_ERROR);

    manager.LoadStaticCache("a.txt");
    manager.LoadStaticCache("a.txt");
    EXPECT_EQ(resource->GetReferenceCount(), 1);
    manager.DestroyResourceMap();
    EXPECT_FALSE(resource->text);
    EXPECT_TRUE(ResourceRef(resource)->text) << "a new reference should read the file again";

    const int32_t picture = Resource::StringToType("Picture");
    EXPECT_EQ(manager.GetTypeResource("a", picture), nullptr);
    manager.RegisterResourceFunctionType(picture,
                                         [](const std::string& name) { return std::make_unique<TextResource>(name); });
    const ResourceRef<Resource> typed = manager.GetTypeResource("a", picture);
    ASSERT_TRUE(typed && !typed->IsEmpty());
    EXPECT_EQ(manager.GetResource("a"), typed.Get());
    manager.ReserveDeletingResource(*typed.Get());
    manager.DestroyDeletingResourceMap();
    EXPECT_TRUE(typed->IsEmpty());

    // These names have the same hash.
    EXPECT_EQ(Crc32::GetHash("tiger/sword.mdatr"), Crc32::GetHash("icon/ice.png"));
    EXPECT_NE(manager.GetResource("tiger/sword.mdatr"), manager.GetResource("icon/ice.png"));
    Files::UseMachine();
}

TEST(LegacyFiles, ChecksumsMatchKnownValues)
{
    EXPECT_EQ(Crc32::Compute(BytesOf("abc")), 0x352441C2u);
    EXPECT_EQ(Crc32::GetHashString("tiger/sword.mdatr"), "6e2b1dc5");
    EXPECT_EQ(Crc32::GetHash("abc"), 875705651); // the characters "3524", the first one in the lowest byte
}
