#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// The files of a text table. LocaleGame.csv has the English texts, with notes for translators. Each other language has
// a file of its own, such as de/LocaleGame.csv, with a key and its text on each line.
struct Translations
{
    std::string name;                         // "LocaleGame"
    std::string english;                      // contents of the English file
    std::map<std::string, std::string> texts; // contents of the other files, by language code

    // Returns one table with a column for each language. Adds a line to `faults` for each mistake in a translation.
    std::string Join(std::vector<std::string>& faults) const;
};

// Checks that a translation keeps the placeholders and tags of the English text. Returns the mistake, or an empty text.
std::string CheckTranslation(std::string_view english, std::string_view translation, bool isQuest);

// Returns how much of a joined table is translated: "LocaleGame: en 100 %, ae 12 %, cz 7 %".
std::string DescribeProgress(std::string_view name, std::string_view joined);

// Reads all tables of the game and returns their CSV texts by name. Files in the folder "tables" are tables, and those
// in its subfolders translations, which are joined.
std::map<std::string, std::string, std::less<>> ReadTables(const std::vector<std::filesystem::path>& files,
                                                           std::vector<std::string>& errors);
}
