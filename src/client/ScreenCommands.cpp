// The script commands that look at screens, see tests/roads/windows.txt.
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
std::set<std::string, std::less<>> seen; // classes of screens that were seen, or that nothing opens
// Texts that pseudo-localization hasn't made, and where they were seen first.
std::map<std::string, std::string> plain;
std::vector<std::string> written; // words that aren't translated

std::string NameOf(const ComponentType& type) // "UI.PopupGameSetting" is known as PopupGameSetting
{
    const std::string name(type.name());
    return name.substr(name.rfind('.') + 1);
}

void Look(const Object& object)
{
    if (!object.Active()) return;
    for (const auto& component : object.Components())
        if (!component->Type().layout.empty()) seen.insert(NameOf(component->Type()));
    for (const auto& child : object.Children())
        Look(*child);
}

void Read(const ScreenPart& part)
{
    const Ref<Label> label = part.isShown ? part.object.Get<Label>() : nullptr;
    if (!label || !label->IsActive()) return;
    const std::string text = label->ShownText(),
                      letters = label->IsRich() ? FromCodePoints(RichText::Read(text, {}).text) : text;
    if (!FindUntranslatedWords(letters).empty()) plain.emplace(letters, part.path);
}

// Checks what is shown now, once it has come to rest, on screens of all sizes and in all languages.
std::string Check(const ScriptLine& line)
{
    constexpr double Rest = 0.1;
    for (int i = 0; i < 5; ++i)
        Application::SkipFrame(Rest);
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i)
            Look(*scene->Root(i));
    if (IsPseudoLocaleActive())
    {
        WalkScreens(false, Read);
        return "";
    }
    const TestScreen before{Surface::Size(), Device::Margins};
    std::string faults;
    const auto look = [&](const TestScreen& screen, std::string_view language) {
        screen.Use();
        Application::SkipFrame(0);
        for (const std::string& fault : FindScreenFaults())
            faults += fmt::format("\n{} at {}x{} in {}: {}", line.text, screen.size.x, screen.size.y, language, fault);
    };
    for (const TestScreen& screen : TestScreens)
        look(screen, "en");
    if (LocalizationManager::Instantiated()) // not yet while the game starts
    {
        LocalizationManager& languages = LocalizationManager::Instance();
        const EnumGameLanguage spoken = languages.GetCurrent();
        for (int32_t language = 0; language < int32_t(EnumGameLanguage::MAX); ++language)
        {
            languages.SetCurrent(EnumGameLanguage(language));
            look(TestScreens[0], languages.GetLanguageKey());
        }
        languages.SetCurrent(spoken);
    }
    before.Use();
    Application::SkipFrame(0);
    return faults;
}

// "without UIActionBar: quick bars have taken its place"
std::string Without(const ScriptLine& line)
{
    const std::string name = line.text.substr(0, line.text.find(": "));
    if (name == line.text) return "there is no reason why";
    const auto isIt = [&](const ComponentType* type) { return !type->layout.empty() && NameOf(*type) == name; };
    if (std::ranges::none_of(ComponentTypes(), isIt)) return "there is no screen " + name;
    return seen.insert(name).second ? "" : name + " has been seen";
}

// "written Ilveth | Odrin: players"
std::string Written(const ScriptLine& line)
{
    const size_t end = line.text.rfind(": ");
    if (end == line.text.npos) return "there is no reason why";
    for (auto word : std::views::split(std::string_view(line.text).substr(0, end), std::string_view(" | ")))
        written.emplace_back(word.begin(), word.end());
    return {};
}

std::string LeaveOut(std::string text, std::string_view words) // removes whole words only
{
    const auto isLetter = [&](size_t at) { return at < text.size() && std::isalpha(uint8_t(text[at])); };
    for (size_t at = 0; (at = text.find(words, at)) != text.npos; ++at)
        if (!isLetter(at - 1) && !isLetter(at + words.size())) text.erase(at, words.size());
    return text;
}

std::string FindUntranslated()
{
    std::string found;
    for (const auto& [text, path] : plain)
    {
        std::string rest = text;
        for (const std::string& words : written)
            rest = LeaveOut(std::move(rest), words);
        if (!FindUntranslatedWords(rest).empty())
            found += fmt::format("\n{} shows \"{}\", which no table has", path, text);
    }
    return found;
}

std::string Complete(const ScriptLine&)
{
    std::string missing = FindUntranslated();
    for (const ComponentType* type : ComponentTypes())
        if (!type->layout.empty() && !seen.contains(NameOf(*type))) missing += "\nnobody has seen " + NameOf(*type);
    return missing;
}
}

void PlayCommands::AddForScreens()
{
    Script::AddCommand("check", Check);
    Script::AddCommand("without", Without);
    Script::AddCommand("written", Written);
    Script::AddCommand("complete", Complete);
}
