#include "model/MallUrlParameters.h"
#include "testing/Testing.h"

using namespace GameMain;

TEST(MallUrls, ParsesLinkFromServer)
{
    const auto read =
        MallUrlParameters::Parse("https://mall.example/shop?pid=77&c=de&sid=3&e=4000000000&sas=a%2Bb%3D&r=4");
    ASSERT_TRUE(read);
    EXPECT_EQ(fmt::format("{} {} {} {} {} {} {}", read->BaseUrl, read->PlayerId, read->CountryCode, read->ServerId,
                          read->EpochTime, read->Sas, read->Race),
              "https://mall.example/shop 77 de 3 4000000000 a+b= 4");
    EXPECT_TRUE(read->IsValid());

    const std::pair<const char*, const char*> rows[] = {
        {"https://m/?pid=0&sid=3&e=5&sas=a&r=4", "invalid"},   {"https://m/?pid=1&sid=3&e=5&r=4", "invalid"},
        {"https://m/?pid=1&sid=3&e=5&sas=%20&r=4", "invalid"}, {"https://m/?pid=1&sid=3&e=5&sas=a", "none"},
        {"https://m/?pid=1x&sid=3&e=5&sas=a&r=4", "none"},     {"file:///?pid=1&sid=3&e=5&sas=a&r=4", "none"},
    };
    for (const auto& [link, expected] : rows)
    {
        const auto parsed = MallUrlParameters::Parse(link);
        EXPECT_STREQ(!parsed ? "none" : parsed->IsValid() ? "valid" : "invalid", expected) << link;
    }
}
