#include "Pages.h"
#include "locale/LocalizationManager.h"
#include "machine/Application.h"
#include "runtime/Frame.h"
#include "ui/ScreenCheck.h"
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <sstream>

using namespace Platform;
using GameMain::EnumGameLanguage, GameMain::LocalizationManager;

namespace
{
// isForUs: a page for developers, who may read names of the code.
void CheckShown(const std::string& page, glm::ivec2 size, bool isForUs)
{
    const std::string language(LocalizationManager::Instance().GetLanguageKey());
    for (const std::string& fault : FindScreenFaults())
        if (!isForUs || fault.find(" has no text ") == std::string::npos)
            std::printf("%s at %dx%d in %s: %s\n", page.c_str(), size.x, size.y, language.c_str(), fault.c_str());
}

// Returns the words that open the variants of a page. Its description has them in quotes: "Members", "Skills" or
// "Grades" of a guild.
std::vector<std::string> WordsOf(const Page& page)
{
    std::vector<std::string> words{""};
    std::istringstream what(page.what);
    for (std::string text, quoted; std::getline(what, text, '"') && std::getline(what, quoted, '"');)
        words.push_back(" " + quoted.substr(quoted.starts_with(page.name) ? std::strlen(page.name) + 1 : 0));
    return words;
}

void CheckPages(Ref<Object> canvas, const TestScreen& screen, EnumGameLanguage language, std::string_view wanted)
{
    const std::string_view name = wanted.substr(0, wanted.find(' '));
    screen.Use();
    for (const Page& page : AllPages())
    {
        const bool isForUs =
            std::string_view(page.layout).starts_with("gallery/") || std::string_view(page.name).starts_with("land-");
        // These have managers of their own, so they can only be checked alone.
        constexpr std::string_view Games[] = {"gallery/world-play.xml", "gallery/sandbox.xml", "gallery/preview.xml"};
        const bool isWholeGame = std::ranges::find(Games, std::string_view(page.layout)) != std::end(Games);
        if (!wanted.empty() && page.name != name) continue;
        if (isWholeGame ? wanted.empty() : isForUs && language != EnumGameLanguage::English) continue;
        // Variants are only checked in English: tests/playthroughs/windows.txt opens them in other languages.
        const bool hasFaces = wanted.empty() && !isForUs && language == EnumGameLanguage::English;
        for (const std::string& words : hasFaces ? WordsOf(page) : std::vector{std::string(wanted.substr(name.size()))})
        {
            PageWords = words;
            LocalizationManager::Instance().SetCurrent(language); // a page may have changed it
            OpenGameData();
            Show(page, canvas);
            Settle();
            CheckShown(page.name + words, screen.size, isForUs);
            while (canvas->ChildCount())
                Destroy(canvas->Child(0));
            Frame::Run(0);
        }
    }
}
}

void CheckAll(Ref<Object> canvas, const std::string& wanted, int part)
{
    OpenGameData();
    int look = 0;
    const auto check = [&](const TestScreen& screen, EnumGameLanguage language) {
        if (part == 0 || look++ % CheckParts == part - 1) CheckPages(canvas, screen, language, wanted);
    };
    for (const TestScreen& screen : TestScreens)
        check(screen, EnumGameLanguage::English);
    for (int32_t language = 0; language < int32_t(EnumGameLanguage::MAX); ++language)
        check(TestScreens[0], EnumGameLanguage(language));
    Application::Quit();
}
