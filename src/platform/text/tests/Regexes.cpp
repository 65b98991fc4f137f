#include "text/Regex.h"
#include <gtest/gtest.h>

using namespace Platform;

TEST(Regexes, PatternsMatchAndReplace)
{
    EXPECT_TRUE(Regex::Compile("B.d", {.ignoreCase = true, .dotMatchesNewline = true})->Matches("so b\nd"));
    EXPECT_FALSE(Regex::Compile("B.d", {.ignoreCase = true})->Matches("so b\nd"));
    EXPECT_TRUE(Regex::Compile("é\\w$", {.ignoreCase = true})->Matches("xÉЖ"));
    EXPECT_TRUE(Regex::Compile("z")->Matches("\xFFz")) << "an invalid byte doesn't spoil the rest of the text";
    EXPECT_FALSE(Regex::Compile("(a")) << "an invalid pattern";
    EXPECT_EQ(Regex::Compile(".MDE", {.ignoreCase = true})->Replace("a/b.mde.mde", "$1"), "a/b$1$1");
    // Also matches the empty text before a, before é and at the end.
    EXPECT_EQ(Regex::Compile("x*")->Replace("axé", "-"), "-a--é-");
}

// Without a limit, these searches would take years.
TEST(Regexes, EndlessPatternsMatchNothing)
{
    const std::string text = std::string(90, 'a') + "!";
    for (const char* pattern : {"(a+)+$", "(a|a)*$", "(.*)*x", "(?R)?a+$"})
    {
        const Regex regex = Regex::Compile(pattern).value();
        EXPECT_FALSE(regex.Matches(text)) << pattern;
        EXPECT_EQ(regex.Replace(text, ""), text);
    }
    const std::string deep = "a" + std::string(20'000, 'b') + "!";
    EXPECT_TRUE(Regex::Compile("a|(b|c)+$")->Replace(deep, "") == deep)
        << "the search after the first match runs out of memory";
}
