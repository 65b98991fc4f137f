#include "drawing/PathShape.h"
#include "drawing/Picture.h"
#include "drawing/PictureFile.h"
#include "drawing/QrPicture.h"
#include "testing/TestCatalogue.h"
#include "text/Crypto.h"
#include <random>

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
// 3 x 2: red, half transparent green, transparent blue; below, almost black, grey and white.
constexpr const char* Png = "iVBORw0KGgoAAAANSUhEUgAAAAMAAAACCAYAAACddGYaAAAAHklEQVR42gXBtwEAAAjDMFOWfM3nRkIQORCqZ5Oo+"
                            "mraCZ1G/fA9AAAAAElFTkSuQmCC";
constexpr const char* PackedTga =
    "AAAKAAAAAAAAAAAAAwACACAIAgMCAQQJCQn//////wIAAP//AP8AgP8AAAAAAAAAAAAAAFRSVUVWSVNJT04tWEZJTEUuAA==";
constexpr const char* Tga =
    "AAACAAAAAAAAAAAAAwACACAIAwIBBAkJCf//////AAD//wD/AID/AAAAAAAAAAAAAABUUlVFVklTSU9OLVhGSUxFLgA=";
// 8 x 8, grey: dark above, light below.
constexpr const char* Jpeg = "/9j/4AAQSkZJRgABAQAAAQABAAD/"
                             "2wBDAA0JCgsKCA0LCgsODg0PEyAVExISEyccHhcgLikxMC4pLSwzOko+"
                             "MzZGNywtQFdBRkxOUlNSMj5aYVpQYEpRUk//wAALCAAIAAgBAREA/8QAHwAAAQUBAQEB"
                             "AQEAAAAAAAAAAAECAwQFBgcICQoL/"
                             "8QAtRAAAgEDAwIEAwUFBAQAAAF9AQIDAAQRBRIhMUEGE1FhByJxFDKBkaEII0KxwRVS0fAkM2JyggkKFhcYGRolJi"
                             "coKSo0NTY3ODk6Q0RFRkdISUpTVFVWV1hZ"
                             "WmNkZWZnaGlqc3R1dnd4eXqDhIWGh4iJipKTlJWWl5iZmqKjpKWmp6ipqrKztLW2t7i5usLDxMXGx8jJytLT1NXW1"
                             "9jZ2uHi4+Tl5ufo6erx8vP09fb3+Pn6/9oACAEBAAA/AG/2L/08f+Of/Xr/2Q==";

std::string Bytes(const char* base64)
{
    const std::vector<uint8_t> bytes = *FromBase64(base64);
    return {bytes.begin(), bytes.end()};
}

struct Pictures : SceneTest
{
    void TearDown() override
    {
        Assets::ReleaseAll();
        SceneTest::TearDown();
    }
    TestCatalogue files;
};
}

TEST_F(Pictures, PngTgaAndJpegAreRead)
{
    for (const char* file : {Png, PackedTga, Tga})
    {
        const std::unique_ptr<Texture> texture = ReadPicture(Bytes(file));
        EXPECT_EQ(texture->Width(), 3);
        EXPECT_THAT(texture->Pixels(), ElementsAre(Colour(255, 0, 0), Colour(0, 255, 0, 128), Colour(0, 0, 255, 0),
                                                   Colour(1, 2, 3, 4), Colour(9, 9, 9), Colour()));
    }
    const std::unique_ptr<Texture> jpeg = ReadPicture(Bytes(Jpeg));
    ASSERT_EQ(jpeg->Pixels().size(), 64u);
    EXPECT_LT(jpeg->Pixels()[0].r + 40, jpeg->Pixels()[63].r);
}

TEST_F(Pictures, BrokenFileFailsWithOneLogLine)
{
    std::string widePng = Bytes(Png), tallTga = Bytes(Tga);
    widePng[18] = 0x20; // 8,195 pixels; its check sum is wrong as well
    tallTga[15] = 0x20; // 8,194 pixels
    const std::pair<std::string, std::string> rows[] = {{"a.png", Bytes(Png).substr(0, 50)},
                                                        {"b.jpg", Bytes(Jpeg).substr(0, 325)},
                                                        {"c.tga", Bytes(Tga).substr(0, 30)},
                                                        {"d.png", widePng},
                                                        {"e.tga", tallTga},
                                                        {"f.png", "no picture at all, but text"},
                                                        {"g.png", ""}};
    for (const auto& [address, bytes] : rows)
        files.Add(address, "image", bytes);
    files.Use();
    for (const auto& [address, bytes] : rows)
    {
        EXPECT_FALSE(Assets::LoadNow<Texture>(address)) << address;
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr(address))) << address;
    }
}

TEST_F(Pictures, ImageFileLoadsAsPicture)
{
    files.Add("icon.png", "image", Bytes(Png));
    files.Use();
    const Asset<Picture> picture = Assets::LoadNow<Picture>("icon.png");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->texture, Assets::LoadNow<Texture>("icon.png").Share());
    EXPECT_EQ(picture->Size(), glm::vec2(3.0f / 32, 2.0f / 32)); // 32 pixels per unit
    EXPECT_EQ(picture->pivot, glm::vec2(0));
}

// The sanitizers do the actual check: they have to stay silent.
TEST_F(Pictures, DamagedFilesDoNoHarm)
{
    std::mt19937 random(5);
    int readCount = 0;
    for (const char* file : {Png, PackedTga, Tga, Jpeg})
        for (int i = 0; i < 500; ++i)
        {
            std::string bytes = Bytes(file);
            for (int k = 0; k < 1 + i % 4; ++k)
                bytes[random() % bytes.size()] = char(random());
            if (i % 5 == 0) bytes.resize(random() % bytes.size());
            try
            {
                readCount += !ReadPicture(bytes)->Pixels().empty();
            }
            catch (const std::runtime_error&)
            {
            }
        }
    EXPECT_GT(readCount, 0) << "some damages shouldn't matter";
}

TEST_F(Pictures, DrawPathRejectsMalformedPaths)
{
    const Rect box{{0, 0}, {8, 8}};
    EXPECT_EQ(DrawPath("M0 0H8V8H0z", box, 2, 2)->Pixels()[0].a, 255);
    for (const char* path : {"M0 0Z5", "M0 0z 5 5", "5 5", "M0", "M0 0X", "M0 0A4 4 0 2 0 8 8"})
        EXPECT_THROW(DrawPath(path, box, 2, 2), std::runtime_error) << path;
}

TEST_F(Pictures, QrPictureHasEmptyBorder)
{
    const auto code = QrPicture("https://example.com/", Colour(0, 0, 0), Colour(255, 255, 255));
    ASSERT_TRUE(code);
    EXPECT_EQ(code->Width(), (25 + 8) * 8) << "25 dots and two borders of 4, with 8 pixels each";
    EXPECT_EQ(code->Pixels()[0], Colour());                                      // the border
    EXPECT_EQ(code->Pixels()[size_t(32 * code->Width() + 32)], Colour(0, 0, 0)); // the corner of the first finder mark
    EXPECT_FALSE(QrPicture(std::string(5000, 'x'), {}, {}));
    EXPECT_EQ(log.Take().size(), 1u);
}
