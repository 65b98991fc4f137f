#include "Pages.h"
#include "locale/LocalizationManager.h"
#include "machine/Application.h"
#include "runtime/Frame.h"
#include "ui/ScreenCheck.h"
#include <algorithm>
#include <cstdio>
#include <sstream>

using namespace Platform;
using GameMain::EnumGameLanguage, GameMain::LocalizationManager;

namespace
{
void PrintFaults(const std::string& page, glm::ivec2 size, bool isForDevelopers)
{
    const std::string language(LocalizationManager::Instance().GetLanguageKey());
    for (const std::string& fault : FindScreenFaults())
    {
        // Pages for developers may show names of the code, which are in no table of texts.
        if (isForDevelopers && fault.find(" has no text ") != std::string::npos) continue;
        std::printf("%s at %dx%d in %s: %s\n", page.c_str(), size.x, size.y, language.c_str(), fault.c_str());
    }
}

// Returns the arguments for all variants of a page, the first of them empty. The description has the others in quotes,
// with or without the page's name: "guild Members", "Skills" or "Grades".
std::vector<std::string> ListVariants(const Page& page)
{
    std::vector<std::string> variants{""};
    std::istringstream description(page.description);
    for (std::string text, quoted; std::getline(description, text, '"') && std::getline(description, quoted, '"');)
        variants.push_back(quoted.starts_with(page.name) ? PageRequest(quoted).arguments : quoted);
    return variants;
}

void CheckOnScreen(Ref<Object> canvas, const TestScreen& screen, EnumGameLanguage language, const PageRequest& request)
{
    const bool areAllRequested = request.name.empty();
    screen.Use();
    for (const Page& page : AllPages())
    {
        const bool isForDevelopers =
            std::string_view(page.layout).starts_with("gallery/") || std::string_view(page.name).starts_with("land-");
        // These have managers of their own, so they can only be checked alone.
        constexpr std::string_view GameLayouts[] = {"gallery/world-play.xml", "gallery/sandbox.xml",
                                                    "gallery/preview.xml"};
        const bool isWholeGame = std::ranges::find(GameLayouts, std::string_view(page.layout)) != std::end(GameLayouts);
        if (!areAllRequested && page.name != request.name) continue;
        if (isWholeGame && areAllRequested) continue;
        if (!isWholeGame && isForDevelopers && language != EnumGameLanguage::English) continue;
        // Variants are only checked in English: tests/playthroughs/windows.txt opens them in other languages.
        const bool hasVariants = areAllRequested && !isForDevelopers && language == EnumGameLanguage::English;
        for (const std::string& arguments : hasVariants ? ListVariants(page) : std::vector{request.arguments})
        {
            PageArguments = arguments;
            LocalizationManager::Instance().SetCurrent(language); // a page may have changed it
            OpenGameData();
            Show(page, canvas);
            WaitUntilStill();
            PrintFaults(arguments.empty() ? page.name : page.name + (" " + arguments), screen.size, isForDevelopers);
            while (canvas->ChildCount())
                Destroy(canvas->Child(0));
            Frame::Run(0);
        }
    }
}
}

void CheckPages(Ref<Object> canvas, const std::string& request, int part)
{
    OpenGameData();
    int round = 0; // each part takes every 20th one
    const auto check = [&](const TestScreen& screen, EnumGameLanguage language) {
        if (part == 0 || round++ % CheckParts == part - 1)
            CheckOnScreen(canvas, screen, language, PageRequest(request));
    };
    for (const TestScreen& screen : TestScreens)
        check(screen, EnumGameLanguage::English);
    for (int32_t language = 0; language < int32_t(EnumGameLanguage::MAX); ++language)
        check(TestScreens[0], EnumGameLanguage(language));
    Application::Quit();
}
