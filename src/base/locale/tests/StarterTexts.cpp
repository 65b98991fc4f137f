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
    for (std::vector<std::string> cells; reader.Next(cells);)
        keys.insert(cells[0]);
    return keys;
}

// Returns the text between each occurrence of `word` and the next quotation mark.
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
        for (std::string& key : Behind(text.substr(begin, end - begin), "<Label Text=\""))
            keys.push_back(std::move(key));
    }
    return keys;
}
}

// Keys that are built at run time, such as "MONTH_" and a number, aren't checked here; `client --missing-texts` finds
// them.
TEST(StarterTexts, EveryKeyInCodeHasText)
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
                if (path.find("/tests/") != path.npos ||
                    (extension != ".cpp" && extension != ".h" && extension != ".xml"))
                    continue;
                const std::string text = Files::Read(path).value_or("");
                auto keys =
                    extension == ".xml" ? KeysInLayout(text, kind) : Behind(text, fmt::format("Localize{}(\"", kind));
                for (const std::string& key : keys)
                    if (!known.contains(key) && !key.ends_with('_'))
                        missing += fmt::format("\n{}: {} has no text in Locale{}.csv", path, key, kind);
            }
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
            if (const char32_t letter = TakeCodePoint(rest); letter != '\n' && !Fonts::Have(letter))
                missing += fmt::format("\n{}: U+{:04X}", entry.path().native(), uint32_t(letter));
    }
    EXPECT_EQ(missing, "");
}

// The market's search tells items apart only by name.
TEST(StarterTexts, ItemNamesAreUnique)
{
    std::string same;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/tables"))
    {
        if (entry.path().filename() != "LocaleItem.csv") continue;
        const std::string table = Files::Read(entry.path()).value_or("");
        std::set<std::string> names;
        CsvReader reader(table);
        for (std::vector<std::string> cells; reader.Next(cells);)
            if (cells[0].size() > 1 && cells[0].find_first_not_of("0123456789") == std::string::npos &&
                !names.insert(cells[1]).second)
                same += fmt::format("\n{}: {} is {}, too", entry.path().native(), cells[0], cells[1]);
        EXPECT_GT(names.size(), 1u) << entry.path();
    }
    EXPECT_EQ(same, "");
}

TEST(StarterTexts, TranslationsKeepPlaceholdersAndTags)
{
    const Translations hats{
        "LocaleShop",
        "name,en,notes\nA,%s has %d hats,a name\nB,{0}%\nC,\"<b>Yes</b>, or no\"\nD,Old hat\nE,%.2f of {1}\n",
        {{"de", "name,de\nA,%d Hüte für %s\nB,{0}%de\nC,<b>Ja</b>\nD,Alter, Hut\nE,\n"},
         {"fr", "name,fr\nA,%s a %d\nC,Oui\nX,\nE,{1}: %.1f"}}};
    std::vector<std::string> faults;
    const std::string joined = hats.Join(faults);
    EXPECT_EQ(ShowTranslated("LocaleShop", joined), "LocaleShop: en 100 %, de 100 %, fr 60 %");
    const std::string placeholders = ": the placeholders differ from the English text";
    EXPECT_THAT(faults, testing::ElementsAre(
                            "de/LocaleShop.csv:2: A" + placeholders, "de/LocaleShop.csv:3: B" + placeholders,
                            "de/LocaleShop.csv:5: 3 cells for 2 columns", "de/LocaleShop.csv:6: E is empty",
                            "fr/LocaleShop.csv:3: C: the tags differ from the English text",
                            "fr/LocaleShop.csv:4: X has no English text", "fr/LocaleShop.csv:5: E" + placeholders,
                            "fr/LocaleShop.csv: B is missing", "fr/LocaleShop.csv: D is missing"));
    EXPECT_EQ(CheckTranslation("Gate[ENTER]", "Tor", true), "the tags differ from the English text");
    EXPECT_EQ(CheckTranslation("Gate", "ﺑﻮﺍﺑﺔ", false), "Arabic is written in joined forms");
    EXPECT_EQ(PseudoLocalize("Use <b>%s</b> {0:F2}"), "⁅ÜÜšéé <b>%s</b> {0:F2}⁆");
    EXPECT_THAT(FindUntranslatedWords(PseudoLocalize("Hp of ") + "Odrin x 3 HP, 5 " + PseudoLocalize("Go")),
                testing::ElementsAre("Odrin", "HP"));
}
}
