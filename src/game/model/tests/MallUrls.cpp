#include "model/MallUrlParameters.h"
#include "testing/Testing.h"

using namespace GameMain;

TEST(MallUrls, ParsesLinkFromServer)
{
    const auto link =
        MallUrlParameters::Parse("https://mall.example/shop?pid=77&c=de&sid=3&e=4000000000&sas=a%2Bb%3D&r=4");
    ASSERT_TRUE(link);
    EXPECT_EQ(link->BaseUrl, "https://mall.example/shop");
    EXPECT_EQ(link->PlayerId, 77);
    EXPECT_EQ(link->CountryCode, "de");
    EXPECT_EQ(link->ServerId, 3);
    EXPECT_EQ(link->EpochTime, 4000000000u);
    EXPECT_EQ(link->Sas, "a+b=");
    EXPECT_EQ(link->Race, 4u);
    EXPECT_TRUE(link->IsValid());
}

TEST(MallUrls, RejectsIncompleteLinks)
{
    for (const char* link : {
             "https://m/?pid=0&sid=3&e=5&sas=a&r=4",   // no player
             "https://m/?pid=1&sid=3&e=5&r=4",         // no signature
             "https://m/?pid=1&sid=3&e=5&sas=%20&r=4", // a blank signature
         })
    {
        const auto parameters = MallUrlParameters::Parse(link);
        EXPECT_TRUE(parameters && !parameters->IsValid()) << link;
    }
    for (const char* link : {
             "https://m/?pid=1&sid=3&e=5&sas=a",      // no race
             "https://m/?pid=1x&sid=3&e=5&sas=a&r=4", // not a number
             "file:///?pid=1&sid=3&e=5&sas=a&r=4",    // not a web address
         })
        EXPECT_FALSE(MallUrlParameters::Parse(link)) << link;
}
