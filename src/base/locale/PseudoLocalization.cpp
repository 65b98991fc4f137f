#include "locale/PseudoLocalization.h"
#include "core/TextExtensions.h"
#include "locale/LocalizationProvider.h"
#include "machine/Options.h"
#include "tables/TableFile.h"
#include "text/Encoding.h"
#include <array>

namespace GameMain
{
namespace
{
constexpr std::array<std::pair<char, std::string_view>, 12> Letters{{{'a', "áá"},
                                                                     {'e', "éé"},
                                                                     {'i', "íí"},
                                                                     {'o', "öö"},
                                                                     {'u', "üü"},
                                                                     {'y', "ýý"},
                                                                     {'A', "ÁÁ"},
                                                                     {'E', "ÉÉ"},
                                                                     {'I', "ÍÍ"},
                                                                     {'O', "ÖÖ"},
                                                                     {'U', "ÜÜ"},
                                                                     {'s', "š"}}};

// Returns the length of the placeholder, tag or quest command at the start of the text; 0 without one.
size_t MarkLength(std::string_view text)
{
    constexpr std::string_view First = "{<[", Last = "}>]";
    if (const size_t length = PlaceholderLength(text)) return length;
    const size_t kind = First.find(text[0]);
    const size_t end = kind == First.npos ? text.npos : text.find(Last[kind]);
    return end == text.npos ? 0 : end + 1;
}
}

std::string PseudoLocalize(std::string_view english)
{
    if (IsBlank(english)) return std::string(english);
    std::string text = "⁅";
    while (!english.empty())
    {
        const size_t mark = MarkLength(english);
        const auto letter = std::ranges::find(Letters, english[0], &std::pair<char, std::string_view>::first);
        text += mark || letter == Letters.end() ? english.substr(0, std::max<size_t>(mark, 1)) : letter->second;
        english.remove_prefix(std::max<size_t>(mark, 1));
    }
    return text + "⁆";
}

std::string PseudoLocalizeTables(std::string_view file)
{
    const TableFileReader english(file);
    TableFileWriter localized;
    const std::array column{std::string("text")};
    for (const TableType& type : TableDatabase::Types())
        if (type.setText && !english.NameOf(type.id).empty())
        {
            localized.BeginTable(type, std::array{std::string_view(column[0])});
            english.Read(type.name, column, [&](std::span<const TableCell> row) {
                const std::string text = PseudoLocalize(row[1].text);
                localized.AddRow(std::array{row[0], TableCell{0, text}});
            });
        }
    return localized.Finish();
}

bool IsPseudoLocaleActive() { return Options::Given.language == PseudoLocale; }

std::vector<std::string> FindUntranslatedWords(std::string_view shown)
{
    constexpr char32_t Begin = U'⁅', End = U'⁆', FirstAccent = 0xC0;
    constexpr std::string_view Vowels = "aeiouyAEIOU";
    std::vector<std::string> words;
    std::string word;
    bool isMade = false, hasVowel = false;
    int depth = 0;
    const auto endWord = [&] {
        if (hasVowel || (!isMade && depth <= 0 && word.size() > 1)) words.push_back(word);
        word.clear();
        isMade = hasVowel = false;
    };
    while (!shown.empty())
    {
        const char32_t letter = TakeCodePoint(shown);
        const bool isPlain = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
        if (!isPlain && (letter < FirstAccent || letter == Begin || letter == End))
            endWord();
        else
            AppendCodePoint(word, letter);
        isMade |= !word.empty() && !isPlain;
        hasVowel |= isPlain && Vowels.find(char(letter)) != Vowels.npos;
        depth += letter == Begin ? 1 : letter == End ? -1 : 0;
    }
    endWord();
    return words;
}
}
