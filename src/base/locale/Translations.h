#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// People write English in LocaleGame.csv, with notes for translators, and each other language in a file of its own:
// de/LocaleGame.csv, a key and its text a line.
struct Translations
{
    std::string name;                         // "LocaleGame"
    std::string english;                      // the table as it is written
    std::map<std::string, std::string> texts; // those of the other languages, by their codes

    // One table with a column for each language. What is wrong with a translation is added to the faults, a line each.
    std::string Join(std::vector<std::string>& faults) const;
};

// What a translation may not change: what is filled in, and how it is marked. None if nothing is wrong.
std::string CheckTranslation(std::string_view english, std::string_view translation, bool isQuest);

// How much of a joined table each language has: "LocaleGame: ae 12 %, cz 7 %, ...".
std::string ShowTranslated(std::string_view name, std::string_view joined);

// The tables of such files by name; those of texts have a column for each language.
std::map<std::string, std::string, std::less<>> ReadTables(const std::vector<std::filesystem::path>& files, std::vector<std::string>& errors);
}
