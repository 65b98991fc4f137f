#include "locale/Languages.h"
#include "locale/TextChecks.h"
#include "machine/Files.h"
#include "tables/Csv.h"
#include "testing/Testing.h"
#include <filesystem>
#include <fmt/format.h>
#include <set>

using namespace Platform::Testing;

namespace GameMain
{
namespace
{
std::set<std::string> KeysOf(std::string_view table)
{
    std::set<std::string> keys;
    const std::string text = Files::Read(fmt::format("assets/tables/Locale{}.csv", table)).value_or("");
    CsvReader reader(text);
    for (std::vector<std::string> cells; reader.Next(cells);) keys.insert(cells[0]);
    return keys;
}

// What stands between a word and the next quotation mark, for each place of the word.
std::vector<std::string> Behind(std::string_view text, std::string_view word)
{
    std::vector<std::string> found;
    for (size_t at = 0; (at = text.find(word, at)) != text.npos;)
    {
        at += word.size();
        found.emplace_back(text.substr(at, text.find('"', at) - at));
    }
    return found;
}

// In layout files the key is the text of the label beside the component that names its kind.
std::vector<std::string> KeysInLayout(std::string_view text, std::string_view kind)
{
    std::vector<std::string> keys;
    const std::string component = fmt::format("<LocalizedLabel Kind=\"{}\"", kind);
    for (size_t at = 0; (at = text.find(component, at)) != text.npos; ++at)
    {
        const size_t begin = text.rfind("<object", at), end = text.find("object", at);
        for (std::string& key : Behind(text.substr(begin, end - begin), "<Label Text=\"")) keys.push_back(std::move(key));
    }
    return keys;
}
}

// Keys that are put together at run time, as "MONTH_" and a number, show with `client --missing-texts`.
TEST(StarterTexts, ExistForEveryKeyThatTheCodeNames)
{
    std::string missing;
    for (const std::string kind : {"Game", "Interface", "Skill", "Quest", "System"})
    {
        const std::set<std::string> known = KeysOf(kind);
        ASSERT_GT(known.size(), 1u) << kind;
        for (const char* folder : {"src", "assets", "tools"})
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
            {
                const std::string path = entry.path(), extension = entry.path().extension();
                if (path.find("/tests/") != path.npos || (extension != ".cpp" && extension != ".h" && extension != ".xml")) continue;
                const std::string text = Files::Read(path).value_or("");
                auto keys = extension == ".xml" ? KeysInLayout(text, kind) : Behind(text, fmt::format("Localize{}(\"", kind));
                for (const std::string& key : keys)
                    if (!known.contains(key) && !key.ends_with('_')) missing += fmt::format("\n{}: {} has no text in Locale{}.csv", path, key, kind);
            }
    }
    EXPECT_EQ(missing, "");
}

TEST(StarterTexts, HavePlaceholdersLikeTheEnglishOnes)
{
    EXPECT_EQ(ShowTranslated("Shop", "name,en,de,fr\nA,Yes,Ja,\nB,No,,\nC,\"A, b\",x,\n"), "Shop: en 100 %, de 66 %, fr 0 %");
    EXPECT_EQ(ShowTranslated("ItemData", "name,Id\nA,1\n"), "");
    EXPECT_THAT(
        CheckTranslations("Shop", "name,en,de,fr\nA,%s has {1},\"{1} hat\n%s\",{0}\nB,{0}%,%{0},{0:F2}%\nC,Yes,,%d\n"),
        testing::ElementsAre("Shop.csv:2: fr: the placeholders differ from the English text", "Shop.csv:5: fr: the placeholders differ from the English text"));
}
}
