// The script commands that look at screens, see tests/playthroughs/windows.txt.
#include "PlayCommands.h"
#include "drawing/Surface.h"
#include "locale/LocalizationManager.h"
#include "locale/PseudoLocalization.h"
#include "machine/Application.h"
#include "machine/Device.h"
#include "machine/Script.h"
#include "runtime/Scene.h"
#include "text/RichText.h"
#include "ui/Label.h"
#include "ui/ScreenCheck.h"
#include "ui/ScreenPart.h"
#include <fmt/format.h>
#include <map>
#include <ranges>
#include <set>

using namespace Platform;
using namespace GameMain;

namespace
{
// All commands return an empty text, or why they failed.

std::set<std::string, std::less<>> seenScreens; // classes of screens that `check` has seen, or that nothing opens
// Texts that pseudo-localization hasn't made, with the path of the part that showed them first.
std::map<std::string, std::string> untranslatedTexts;
std::vector<std::string> allowedWords; // words that are the same in each language

std::string GetClassName(const ComponentType& type) // "UI.PopupGameSetting" is known as PopupGameSetting
{
    const std::string name(type.name());
    return name.substr(name.rfind('.') + 1);
}
bool IsScreen(const ComponentType& type) { return !type.layout.empty(); }

// ---- check

void AddSeenScreens(const Object& object)
{
    if (!object.Active()) return;
    for (const auto& component : object.Components())
        if (IsScreen(component->Type())) seenScreens.insert(GetClassName(component->Type()));
    for (const auto& child : object.Children())
        AddSeenScreens(*child);
}

void AddUntranslatedText(const ScreenPart& part)
{
    const Ref<Label> label = part.isShown ? part.object.Get<Label>() : nullptr;
    if (!label || !label->IsActive()) return;
    const std::string text = label->ShownText();
    const std::string letters = label->IsRich() ? FromCodePoints(RichText::Read(text, {}).text) : text;
    if (!FindUntranslatedWords(letters).empty()) untranslatedTexts.emplace(letters, part.path);
}

// Returns a line for each fault of the current screens on a screen of this size.
std::string FindFaults(const TestScreen& screen, std::string_view language, const std::string& name)
{
    screen.Use();
    Application::SkipFrame(0);
    std::string faults;
    for (const std::string& fault : FindScreenFaults())
        faults += fmt::format("\n{} at {}x{} in {}: {}", name, screen.size.x, screen.size.y, language, fault);
    return faults;
}

std::string FindFaultsInAllLanguages(const std::string& name)
{
    if (!LocalizationManager::Instantiated()) return {}; // the game is still starting
    LocalizationManager& localization = LocalizationManager::Instance();
    const EnumGameLanguage playersLanguage = localization.GetCurrent();
    std::string faults;
    for (int32_t language = 0; language < int32_t(EnumGameLanguage::MAX); ++language)
    {
        localization.SetCurrent(EnumGameLanguage(language));
        faults += FindFaults(TestScreens[0], localization.GetLanguageKey(), name); // only on the usual screen
    }
    localization.SetCurrent(playersLanguage);
    return faults;
}

std::string Check(const ScriptLine& line)
{
    for (int i = 0; i < 5; ++i)
        Application::SkipFrame(0.1); // until animations have ended
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i)
            AddSeenScreens(*scene->Root(i));
    if (IsPseudoLocaleActive())
    {
        WalkScreens(/*withHidden=*/false, AddUntranslatedText);
        return "";
    }
    const TestScreen playersScreen{Surface::Size(), Device::Margins};
    std::string faults;
    for (const TestScreen& screen : TestScreens) // in English, as tests/Playthroughs.cpp starts the game
        faults += FindFaults(screen, "en", line.text);
    faults += FindFaultsInAllLanguages(line.text);
    playersScreen.Use();
    Application::SkipFrame(0);
    return faults;
}

// ---- exceptions

// "without UIActionBar: quick bars have taken its place"
std::string LeaveOutScreen(const ScriptLine& line)
{
    const std::string name = line.text.substr(0, line.text.find(": "));
    if (name == line.text) return "there is no reason why";
    const auto hasName = [&](const ComponentType* type) { return IsScreen(*type) && GetClassName(*type) == name; };
    if (std::ranges::none_of(ComponentTypes(), hasName)) return "there is no screen " + name;
    return seenScreens.insert(name).second ? "" : name + " has been seen";
}

// "written Ilveth | Odrin: players"
std::string AllowWords(const ScriptLine& line)
{
    const size_t end = line.text.rfind(": ");
    if (end == line.text.npos) return "there is no reason why";
    for (auto words : std::views::split(std::string_view(line.text).substr(0, end), std::string_view(" | ")))
        allowedWords.emplace_back(words.begin(), words.end());
    return {};
}

// ---- complete

std::string RemoveWords(std::string text, std::string_view words) // only whole ones
{
    // False outside the text, also before its start: there, `i - 1` is the largest number.
    const auto isLetter = [&](size_t i) { return i < text.size() && std::isalpha(uint8_t(text[i])); };
    for (size_t i = 0; (i = text.find(words, i)) != text.npos; ++i)
        if (!isLetter(i - 1) && !isLetter(i + words.size())) text.erase(i, words.size());
    return text;
}

std::string ListUntranslatedTexts()
{
    std::string list;
    for (const auto& [text, path] : untranslatedTexts)
    {
        std::string rest = text;
        for (const std::string& words : allowedWords)
            rest = RemoveWords(std::move(rest), words);
        if (!FindUntranslatedWords(rest).empty())
            list += fmt::format("\n{} shows \"{}\", which no table has", path, text);
    }
    return list;
}

std::string CheckCompleteness(const ScriptLine&)
{
    std::string missing = ListUntranslatedTexts();
    for (const ComponentType* type : ComponentTypes())
        if (IsScreen(*type) && !seenScreens.contains(GetClassName(*type)))
            missing += "\nnobody has seen " + GetClassName(*type);
    return missing;
}
}

void PlayCommands::AddForScreens()
{
    Script::AddCommand("check", Check);
    Script::AddCommand("without", LeaveOutScreen);
    Script::AddCommand("written", AllowWords);
    Script::AddCommand("complete", CheckCompleteness);
}
