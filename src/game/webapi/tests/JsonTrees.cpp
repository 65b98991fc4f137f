#include "testing/Testing.h"
#include "text/Format.h"
#include "webapi/JsonRecord.h"
#include <ctime>

using namespace GameMain;
using namespace GameMain::API;

namespace
{
const Json tree = *Json::Parse(
    R"({"half": 2.5, "more": 3.5, "text": "3", "long": 3000000000, "huge": 1e300, "null": null, "object": {}, "list": [], "yes": true})");

template<class T> std::string Found(const char* name)
{
    T value;
    const bool found = JsonTreeUtil::TryGetProperty<T>(tree, name, value);
    return fmt::format("{} {}", found, value);
}
}

TEST(JsonTrees, NumbersAreRoundedAndKeptInRange)
{
    const std::tuple<const char*, const char*, const char*, const char*> rows[] = {
        {"half", "true 2", "true 2", "true 2.5"},      {"more", "true 4", "true 4", "true 3.5"},
        {"text", "false 0", "false 0", "false 0"},     {"long", "false 0", "true 3000000000", "true 3000000000"},
        {"huge", "false 0", "false 0", "true 1e+300"}, {"null", "false 0", "false 0", "false 0"},
        {"yes", "false 0", "false 0", "false 0"},      {"missing", "false 0", "false 0", "false 0"},
    };
    for (const auto& [name, asInt, asLong, asDouble] : rows)
    {
        EXPECT_EQ(Found<int32_t>(name), asInt) << name;
        EXPECT_EQ(Found<int64_t>(name), asLong) << name;
        EXPECT_EQ(Found<double>(name), asDouble) << name;
    }
}

TEST(JsonTrees, NullCountsAsTextOrListButNotAsBool)
{
    const std::string* text;
    EXPECT_TRUE(JsonTreeUtil::TryGetProperty<std::string>(tree, "null", text));
    EXPECT_EQ(text, nullptr);
    bool yes;
    EXPECT_FALSE(JsonTreeUtil::TryGetProperty<bool>(tree, "null", yes));
    const Json::Array* list;
    EXPECT_FALSE(JsonTreeUtil::TryGetProperty<Json::Array>(tree, "object", list));
    EXPECT_TRUE(JsonTreeUtil::TryGetProperty<Json::Array>(tree, "list", list));
    EXPECT_NE(list, nullptr);

    EXPECT_EQ(JsonTreeUtil::GetProperty<Json::Array>(tree, "null"), nullptr);
    EXPECT_ANY_THROW(JsonTreeUtil::GetProperty<int32_t>(tree, "null"));
    EXPECT_ANY_THROW(JsonTreeUtil::GetProperty<int32_t>(tree, "long"));
    EXPECT_ANY_THROW(JsonTreeUtil::GetProperty<std::string>(tree, "missing"));
    EXPECT_ANY_THROW(JsonTreeUtil::TryGetProperty<std::string>(Json(3), "text", text)) << "a number has no members";
}

namespace
{
// Returns the processor time, in seconds, for refusing a wrong "status" with this many members. A busy machine hardly
// changes it.
double CostOfRefusing(int members)
{
    std::string text = R"({"status":{"a":1)";
    for (int i = 0; i < members; ++i)
        text += fmt::format(R"(,"{}":1)", i);
    text += "}}";
    const Json reply = *Json::Parse(text);
    const std::clock_t start = std::clock();
    try
    {
        bool status = false;
        const JsonRecord record(reply);
        record("status", status);
        ADD_FAILURE();
    }
    catch (const std::exception& failure)
    {
        EXPECT_STREQ(failure.what(), R"("status" can't be object)");
    }
    EXPECT_ANY_THROW(JsonTreeUtil::GetProperty<bool>(reply, "status"));
    EXPECT_EQ(reply.Write(), text);
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}
}

TEST(JsonTrees, LargeWrongRepliesAreRefusedInLinearTime)
{
    EXPECT_LT(CostOfRefusing(240'000), 10); // about 0.1 s; quadratic time would be half a minute
    std::string fault;
    EXPECT_FALSE(Json::Parse("\"" + std::string(4'000'000, 'a'), &fault));
    EXPECT_LT(fault.size(), 300u);
}

TEST(JsonTrees, DatesKeepServerTime)
{
    struct Dates
    {
        LocalTime sent{};
        std::optional<LocalTime> ends;
    };
    const std::pair<const char*, const char*> rows[] = {
        {"2025-03-01T08:30:00", "03/01/2025 08:30:00"},
        {"2025-03-01 08:30:00.5Z", "03/01/2025 08:30:00"},
        {"2025-03-01T08:30:00+05:00", "03/01/2025 08:30:00"},
        {"2025-03-01", "03/01/2025 00:00:00"},
        {"soon", ""},
        {"2025-03-01T08:30:00-x", ""},
    };
    for (const auto& [text, shown] : rows)
    {
        Dates dates;
        const Json json = Json::Object{{"sent", text}};
        const JsonRecord record(json);
        record.OptionalDate("sent", dates.ends);
        EXPECT_EQ(dates.ends ? Format("{0}", *dates.ends) : "", shown) << text;
        if (*shown)
            record("sent", dates.sent);
        else
            EXPECT_ANY_THROW(record("sent", dates.sent));
    }
}
