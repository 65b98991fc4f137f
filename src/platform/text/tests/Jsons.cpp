#include "text/Json.h"
#include <gtest/gtest.h>

using namespace Platform;

namespace
{
// Parses the text and writes it again; "error" if it is invalid.
std::string ParseAndWrite(std::string_view text)
{
    std::string error;
    const auto json = Json::Parse(text, &error);
    if (json) return json->Write();
    return error.empty() ? "the reason is missing" : "error";
}
}

TEST(Jsons, ParseKeepsKindsOfNumbers)
{
    const struct
    {
        const char* text;
        Json value;
    } rows[] = {
        {"2147483647", int32_t(2147483647)},
        {"-2147483648", INT32_MIN},
        {"2147483648", int64_t(2147483648)},
        {"9223372036854775807", INT64_MAX},
        {"9223372036854775808", 9223372036854775808.0},
        {"2.0", 2.0},
        {"true", true},
        {"null", Json()},
        {R"("2")", "2"},
    };
    for (const auto& row : rows)
    {
        EXPECT_EQ(Json::Parse(row.text), row.value) << row.text;
    }
}

TEST(Jsons, WriteGivesParsedTextBack)
{
    EXPECT_EQ(ParseAndWrite(R"( {"z": [1, {}, [], -2.5], "a": {"b": null}, "text": "\u00e9\n\"" } )"),
              R"({"z":[1,{},[],-2.5],"a":{"b":null},"text":"é\n\""})");
    EXPECT_EQ(ParseAndWrite("\"a\xFF\""), "\"a\xEF\xBF\xBD\"");
    EXPECT_EQ(ParseAndWrite(std::string(100, '[') + std::string(100, ']')),
              std::string(100, '[') + std::string(100, ']'));
    for (const std::string& wrong : {std::string(), std::string("{"), std::string("{} x"), std::string("{'a':1}"),
                                     std::string("[1,]"), std::string(101, '[') + std::string(101, ']')})
    {
        EXPECT_EQ(ParseAndWrite(wrong), "error") << wrong;
    }
}

TEST(Jsons, ObjectsAreBuiltMemberByMember)
{
    Json json;
    json["name"] = "Ada";
    json["level"] = 7;
    json["name"] = "Eva";
    json["bag"].Add(1);
    json["bag"].Add("x");
    EXPECT_EQ(json.Write(), R"({"name":"Eva","level":7,"bag":[1,"x"]})");
    EXPECT_EQ(json.Find("missing"), nullptr);
    EXPECT_EQ(json.Find("level")->As<double>(), nullptr);
    EXPECT_EQ(*Json::Parse(R"({"a":1,"a":2})")->Find("a"), Json(2));
}
