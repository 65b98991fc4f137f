#include "locale/Languages.h"
#include "locale/PseudoLocalization.h"
#include "locale/Translations.h"
#include "machine/Files.h"
#include "tables/Csv.h"
#include "testing/Testing.h"
#include "text/Encoding.h"
#include "text/Fonts.h"
#include <filesystem>
#include <fmt/format.h>
#include <map>
#include <set>

using namespace Platform::Testing;

// Checks the texts that the game comes with, in assets/tables, and the tools for their translation.
namespace GameMain
{
namespace
{
std::set<std::string> KeysOf(std::string_view table)
{
    std::set<std::string> keys;
    const std::string text = Files::Read(fmt::format("assets/tables/Locale{}.csv", table)).value_or("");
    CsvReader reader(text);
    for (std::vector<std::string> cells; reader.Next(cells);)
        keys.insert(cells[0]);
    return keys;
}

// Returns the text between each occurrence of `prefix` and the next quotation mark.
std::vector<std::string> FindQuoted(std::string_view text, std::string_view prefix)
{
    std::vector<std::string> quoted;
    size_t position = text.find(prefix);
    while (position != text.npos)
    {
        position += prefix.size();
        quoted.emplace_back(text.substr(position, text.find('"', position) - position));
        position = text.find(prefix, position);
    }
    return quoted;
}

std::vector<std::string> KeysInCode(std::string_view text, std::string_view kind)
{
    return FindQuoted(text, fmt::format("Localize{}(\"", kind));
}

// In layout files the key is the text of the label beside the component that names its kind.
std::vector<std::string> KeysInLayout(std::string_view text, std::string_view kind)
{
    std::vector<std::string> keys;
    const std::string component = fmt::format("<LocalizedLabel Kind=\"{}\"", kind);
    for (size_t found = text.find(component); found != text.npos; found = text.find(component, found + 1))
    {
        const size_t begin = text.rfind("<object", found), end = text.find("object", found);
        for (std::string& key : FindQuoted(text.substr(begin, end - begin), "<Label Text=\""))
            keys.push_back(std::move(key));
    }
    return keys;
}

// Returns the sources and layouts that may contain keys.
std::vector<std::filesystem::path> FindFilesWithKeys()
{
    std::vector<std::filesystem::path> files;
    for (const char* folder : {"src", "assets", "tools"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        {
            const std::string path = entry.path(), extension = entry.path().extension();
            const bool isTest = path.find("/tests/") != path.npos;
            if (!isTest && (extension == ".cpp" || extension == ".h" || extension == ".xml"))
                files.push_back(entry.path());
        }
    return files;
}
}

// Keys that are built at run time, such as "MONTH_" and a number, aren't checked here; `client --missing-texts` finds
// them.
TEST(StarterTexts, EveryKeyInCodeHasText)
{
    const std::vector<std::string> kinds{"Game", "Interface", "Skill", "Quest", "System"};
    std::map<std::string, std::set<std::string>> knownKeys;
    for (const std::string& kind : kinds)
    {
        knownKeys[kind] = KeysOf(kind);
        ASSERT_GT(knownKeys[kind].size(), 1u) << kind; // 1 = only the header
    }
    std::string missing;
    for (const std::filesystem::path& file : FindFilesWithKeys())
    {
        const std::string text = Files::Read(file).value_or("");
        for (const std::string& kind : kinds)
            for (const std::string& key :
                 file.extension() == ".xml" ? KeysInLayout(text, kind) : KeysInCode(text, kind))
                if (!knownKeys[kind].contains(key) && !key.ends_with('_'))
                    missing += fmt::format("\n{}: {} has no text in Locale{}.csv", file.native(), key, kind);
    }
    EXPECT_EQ(missing, "");
}

TEST(StarterTexts, FontsHaveAllLetters)
{
    std::string missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/tables"))
    {
        if (!entry.path().filename().native().starts_with("Locale")) continue;
        const std::string table = Files::Read(entry.path()).value_or("");
        for (std::string_view rest = table; !rest.empty();)
            if (const char32_t letter = TakeCodePoint(rest); letter != '\n' && !Fonts::HasCharacter(letter))
                missing += fmt::format("\n{}: U+{:04X}", entry.path().native(), uint32_t(letter));
    }
    EXPECT_EQ(missing, "");
}

// The market's search distinguishes items only by name.
TEST(StarterTexts, ItemNamesAreUnique)
{
    std::string repeated;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/tables"))
    {
        if (entry.path().filename() != "LocaleItem.csv") continue;
        const std::string table = Files::Read(entry.path()).value_or("");
        std::set<std::string> names;
        CsvReader reader(table);
        for (std::vector<std::string> cells; reader.Next(cells);)
        {
            // The key of a name is the item's ID. Descriptions have "_DESC" after it.
            const bool isName = cells[0].size() > 1 && cells[0].find_first_not_of("0123456789") == std::string::npos;
            if (isName && !names.insert(cells[1]).second)
                repeated += fmt::format("\n{}: {} is {}, too", entry.path().native(), cells[0], cells[1]);
        }
        EXPECT_GT(names.size(), 1u) << entry.path();
    }
    EXPECT_EQ(repeated, "");
}

TEST(StarterTexts, TranslationsKeepPlaceholdersAndTags)
{
    const Translations hats{"LocaleShop",
                            "name,en,notes\n"
                            "A,%s has %d hats,a name\n"
                            "B,{0}%\n"
                            "C,\"<b>Yes</b>, or no\"\n"
                            "D,Old hat\n"
                            "E,%.2f of {1}\n",
                            {{"de", "name,de\n"
                                    "A,%d Hüte für %s\n"
                                    "B,{0}%de\n"
                                    "C,<b>Ja</b>\n"
                                    "D,Alter, Hut\n"
                                    "E,\n"},
                             {"fr", "name,fr\n"
                                    "A,%s a %d\n"
                                    "C,Oui\n"
                                    "X,\n"
                                    "E,{1}: %.1f"}}};
    std::vector<std::string> faults;
    const std::string joined = hats.Join(faults);
    // German has 100 %, as the English text replaces the empty one of E.
    EXPECT_EQ(DescribeProgress("LocaleShop", joined), "LocaleShop: en 100 %, de 100 %, fr 60 %");
    const std::string placeholders = ": the placeholders differ from the English text";
    EXPECT_THAT(faults, testing::ElementsAre(
                            "de/LocaleShop.csv:2: A" + placeholders, "de/LocaleShop.csv:3: B" + placeholders,
                            "de/LocaleShop.csv:5: 3 cells for 2 columns", "de/LocaleShop.csv:6: E is empty",
                            "fr/LocaleShop.csv:3: C: the tags differ from the English text",
                            "fr/LocaleShop.csv:4: X has no English text", "fr/LocaleShop.csv:5: E" + placeholders,
                            "fr/LocaleShop.csv: B is missing", "fr/LocaleShop.csv: D is missing"));
    EXPECT_EQ(CheckTranslation("Gate[ENTER]", "Tor", /*isQuest*/ true), "the tags differ from the English text");
    EXPECT_EQ(CheckTranslation("Gate", "ﺑﻮﺍﺑﺔ", /*isQuest*/ false), "Arabic is written in joined forms");
    EXPECT_EQ(CheckTranslation("Level <", "Stufe <", /*isQuest*/ false), "") << "the last tag isn't closed";
    EXPECT_EQ(PseudoLocalize("Use <b>%s</b> {0:F2}"), "⁅ÜÜšéé <b>%s</b> {0:F2}⁆");
    EXPECT_THAT(FindUntranslatedWords(PseudoLocalize("Hp of ") + "Odrin x 3 HP, 5 " + PseudoLocalize("Go")),
                testing::ElementsAre("Odrin", "HP"));
}
}
