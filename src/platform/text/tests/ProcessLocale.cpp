#include "text/Encoding.h"
#include "text/Expression.h"
#include "text/Format.h"
#include "text/Json.h"
#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>

using namespace Platform;

// The locale of the process must not matter: the Turkish one writes 1,5 and has two kinds of i.
TEST(ProcessLocale, TurkishLocaleChangesNoText)
{
    const auto folder = std::filesystem::path(testing::TempDir()) / fmt::format("locale-{}", getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "source")
        << "LC_CTYPE\ncopy \"tr_TR\"\nEND LC_CTYPE\nLC_NUMERIC\ncopy \"tr_TR\"\nEND LC_NUMERIC\n";
    // Hides warnings about the categories that are left out.
    (void)std::system(fmt::format("cd {} && localedef --no-archive -c -i source -f UTF-8 ./turkish.UTF-8 2>/dev/null",
                                  folder.string())
                          .c_str());
    setenv("LOCPATH", folder.c_str(), 1);
    const bool numbers = setlocale(LC_NUMERIC, "turkish.UTF-8"), letters = setlocale(LC_CTYPE, "turkish.UTF-8");
    unsetenv("LOCPATH");
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(numbers && letters);
    ASSERT_EQ(std::strtod("1,5", nullptr), 1.5);

    EXPECT_EQ(Format("{0} {1:n1}", 1.5, 1234.5), "1.5 1,234.5");
    EXPECT_EQ(Json::Parse("[1.5, 2e3]")->Write(), "[1.5,2000.0]");
    EXPECT_EQ(Expression("1.5 * 3").Evaluate(), 4.5);
    EXPECT_EQ(Lower("TITLE") + Upper("title"), "titleTITLE");
    EXPECT_TRUE(ParseIso("2026-01-02T03:04:05.5"));
    setlocale(LC_ALL, "C");
}
